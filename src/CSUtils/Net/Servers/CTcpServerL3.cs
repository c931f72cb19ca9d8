using System.Net.Sockets;
using CSUtils;

namespace CServer;

/// <summary>The framed TCP server of a developer tool: a listener for each address family, a handler for each connection.</summary>
public static class CTcpServerL3
{
    const string tag = "CS.TcpServerL3";

    static Acceptor tcpListenerV4, tcpListenerV6;

    /// <param name="callback">Family, success, port: when it listens, and when it has stopped or could not begin.</param>
    public static void StartListener(bool isIpv6, int port, CTcpClientL3.C2t4lLogic logicCode, Action<bool, bool, int> callback = null)
    {
        if (!(isIpv6 ? Socket.OSSupportsIPv6 : Socket.OSSupportsIPv4))
        {
            CLog.E(tag, isIpv6 ? $"当前设备不支持 ipv6.....{port}" : $"当前设备不支持 ipv4.....{port}");
            return;
        }
        string family = isIpv6 ? "IpV6" : "IpV4";
        void End(Exception e)
        {
            CLog.Ee(tag, $"端口出错..{family}服务器.....{port}", e);
            callback?.Invoke(isIpv6, false, port);
        }

        ref Acceptor listener = ref isIpv6 ? ref tcpListenerV6 : ref tcpListenerV4;
        listener?.Stop();
        try { listener = new Acceptor(port, isIpv6); }
        catch (SocketException e)
        {
            End(e);
            return;
        }
        CLog.i(tag, $"________TCP__2T4L__{family}服务器:post=={port}________已启动________作者:Tolvek----");
        callback?.Invoke(isIpv6, true, port);
        listener.Run(client => _ = new CTcpClientL3(client, logicCode), End);
    }

    public static void StartListenerIpV4(int port, CTcpClientL3.C2t4lLogic logicCode, Action<bool, bool, int> callback = null) =>
        StartListener(false, port, logicCode, callback);

    public static void StartListenerIpV6(int port, CTcpClientL3.C2t4lLogic logicCode, Action<bool, bool, int> callback = null) =>
        StartListener(true, port, logicCode, callback);

    public static void CloseListener()
    {
        CLog.E(tag, "服务器监听....停止......");
        tcpListenerV4?.Stop();
        tcpListenerV6?.Stop();
    }
}
