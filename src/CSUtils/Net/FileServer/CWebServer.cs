using System.Net;
using System.Net.Sockets;
using CSUtils;

namespace CSWeb;

/// <summary>
/// Lets a developer browse one folder, and read and write its files, over HTTP. Who may do what is decided by
/// <see cref="WebAccess"/>.
/// </summary>
public static class CWebServer
{
    const string tag = "CWebServer";

    static Acceptor listener;

    public static bool isListener => listener != null;
    /// <summary>Logs every read and every response.</summary>
    public static bool isTest { get; private set; }
    public static string urlRoot { get; private set; }
    /// <summary>The folder that is browsed; nothing outside it is read or written.</summary>
    public static string webRootDir { get; private set; }
    /// <summary>The front end's scripts, icons and pages; only read.</summary>
    public static string webSrcDir { get; private set; }

    public static void __StartupWebListener(Dictionary<string, object> paraDic)
    {
        string Folder(string name, string otherwise) =>
            Path.TrimEndingDirectorySeparator(
                SafePath.Full(FieldGet_DictionarySO.GetStr(paraDic, name) is { Length: > 0 } dir ? dir : otherwise));

        int port = FieldGet_DictionarySO.GetInt(paraDic, "port", 0, true);
        if (port == 0)
        {
            CLog.Ee(tag, "port==0..无法启动CWebServer.......");
            return;
        }
        webRootDir = Folder("webRootDir", ".");
        webSrcDir = Folder("webSrcDir", webRootDir);
        isTest = FieldGet_DictionarySO.GetBool(paraDic, "isTest");
        WebAccess.Code = FieldGet_DictionarySO.GetStr(paraDic, "accessCode", CSConfig.GetStr("webServer_accessCode"));
        StartupWebListener(port);
    }

    /// <summary>As a console program it does not return once it listens.</summary>
    public static void StartupWebListener(int port)
    {
        Interlocked.Exchange(ref listener, null)?.Stop();
        IPAddress address = Acceptor.ListenAddress();
        if (!IPAddress.IsLoopback(address) && WebAccess.Code == "")
        {
            CLog.Ee(tag, "错误: beyond this machine the server needs the setting webServer_accessCode.");
            return;
        }
        try { listener = new Acceptor(port); }
        catch (Exception e) when (e is SocketException or ArgumentOutOfRangeException)
        {
            ReportPort(e);
            return;
        }
        WebReq_Register.Register();
        urlRoot = $"http://{(address.Equals(IPAddress.Any) ? LocalIP.GetLocalIP() : address.ToString())}:{listener.EndPoint.Port}";
        listener.Run(client => _ = new CWebClient(client), ReportPort);

        string started = "......CWebServer..已启动....." + urlRoot;
        CLog.E(tag, CSConfig.isStage3d ? started : $"\n\n{started}\n\n");
        if (CSConfig.isStage3d) return;
        if (!Console.IsOutputRedirected) Console.Title = "CWebServer " + urlRoot;
        Thread.Sleep(Timeout.Infinite);
    }

    static void ReportPort(Exception e) => CLog.Ee(tag, "WebServer...端口出错", e);

    /// <summary>Connections that are open live on until their own end.</summary>
    public static void CloseCWebListener(Dictionary<string, object> paraDic = null)
    {
        CLog.i(tag, "关闭监听......" + urlRoot);
        Interlocked.Exchange(ref listener, null)?.Stop();
    }

    /// <summary>Adds or replaces the handler of a path. It fills the response, which is then sent for it.</summary>
    public static void Register(string interfaceName, Action<CReqInfo> callback) =>
        CWebClient_MsgHandle._eventMap[interfaceName] = callback;
}
