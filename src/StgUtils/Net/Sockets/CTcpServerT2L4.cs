using System.Collections.Immutable;
using System.Net.Sockets;
using CSUtils;

namespace StgUtils;

/// <summary>The app's one listener for framed connections, and the list of all that live, accepted or our own.</summary>
public static class CTcpServerT2L4
{
    const string tag = "Stg.TcpServer";

    static ImmutableList<CTcpConnectT2L4> connections = [];
    static Acceptor listener;

    public static IReadOnlyList<CTcpConnectT2L4> tcpConnectList => connections;

    /// <summary>The host of the app's own address, the setting "app_url"; without one that of "fallback_server_ip".</summary>
    public static string o_webIp
    {
        get
        {
            if (Uri.TryCreate(AppConfig.GetStr("app_url"), UriKind.Absolute, out Uri own)) return own.Authority;
            CLog.E(tag, "获取网络IP出错");
            return AppConfig.GetStr("fallback_server_ip", "127.0.0.1");
        }
    }

    public static bool OSSupportsIPv4() => Socket.OSSupportsIPv4;
    public static bool OSSupportsIPv6() => Socket.OSSupportsIPv6;

    /// <param name="onAccepted">Gets each new connection on the main thread, to give it its callbacks through its "para".</param>
    public static void StartupTcpListener(ushort port, Action<CTcpConnectT2L4> onAccepted = null)
    {
        CSocketConnectMono.GetInstance();
        CloseListener();
        try
        {
            listener = new Acceptor(port);
            listener.Run(client => _ = new CTcpConnectT2L4(client, onAccepted), _ => CLog.i(tag, "端口出错"));
        }
        catch (SocketException e) { CLog.Ex(tag, "端口出错", e); }
    }

    public static void CloseListener() => Interlocked.Exchange(ref listener, null)?.Stop();

    internal static void Add(CTcpConnectT2L4 connection) => ImmutableInterlocked.Update(ref connections, list => list.Add(connection));
    internal static void Remove(CTcpConnectT2L4 connection) =>
        ImmutableInterlocked.Update(ref connections, list => list.Remove(connection));

    internal static void CloseAll()
    {
        CloseListener();
        foreach (CTcpConnectT2L4 connection in Interlocked.Exchange(ref connections, [])) connection.CloseConnect();
    }
}
