using CSAppScripts;

namespace Tests.App;

/// <summary>A host that answers from a table and keeps the first argument of each call.</summary>
sealed class MadeHost : Dictionary<string, object>, IHost
{
    public readonly List<(string Method, object First)> Calls = [];

    public MadeHost() => NativeBridgeHelper.Host = this;

    public string OpenedPage => (string)Calls.FindLast(call => call.Method == "nativeBridge_openURL").First;

    public object Call(string method, object[] arguments)
    {
        lock (Calls) Calls.Add((method, arguments.FirstOrDefault()));
        return this.GetValueOrDefault(method);
    }
}
