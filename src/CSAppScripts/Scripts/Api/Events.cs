using CSUtils;

namespace CSAppScripts.ScriptApi;

public static class Events
{
    /// <summary>The function goes on hearing as long as the program runs.</summary>
    public static void on(string name, LuaFunction function) =>
        CEventManager.Instance.Register(name, arguments => function.Run(arguments ?? []));
    public static void send(string name, params object[] arguments) => CEventManager.Instance.Send(name, arguments);
}
