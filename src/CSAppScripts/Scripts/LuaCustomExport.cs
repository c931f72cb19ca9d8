using CSAppScripts.ScriptApi;

namespace CSAppScripts;

/// <summary>
/// All that scripts can reach. A class that is added here hands them every public
/// method it declares, so it must offer no files and no processes.
/// </summary>
public static partial class LuaCustomExport
{
    public static readonly Dictionary<string, Type> Classes = new()
    {
        ["Node"] = typeof(Nodes),
        ["Screen"] = typeof(Screens),
        ["Web"] = typeof(Web),
        ["User"] = typeof(Users),
        ["App"] = typeof(App),
        ["Event"] = typeof(Events),
        ["Store"] = typeof(Store),
        ["Sound"] = typeof(Sounds),
        ["QuestionFiles"] = typeof(QuestionFiles),
        ["Video"] = typeof(Videos),
        ["Catalog"] = typeof(Catalog),
        ["Lesson"] = typeof(Lessons),
        ["Behaviour"] = typeof(Behaviours),
    };

    /// <summary>Classes of the games, which this assembly cannot name, whose objects scripts make.</summary>
    public static readonly Dictionary<string, ScriptClass> Offered = [];

    internal static void BindAll(ScriptEngine engine)
    {
        foreach ((string name, Type functions) in Classes) engine.Bind(name, functions);
        foreach (ScriptClass listed in Listed.Concat(Offered.Values)) engine.Bind(listed);
    }
}
