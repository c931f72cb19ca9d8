using System.Net;
using System.Net.Sockets;
using CSUtils;

namespace CServer;

/// <summary>The one UDP endpoint of a developer server. Its messages begin with a module byte and a message type.</summary>
public static class CUdpServerT2L0
{
    const string tag = "CS.UdpClientT2L0";

    static DatagramPort port;

    /// <summary>Called on the receiving thread; may be replaced at any time.</summary>
    public static volatile Action<byte[], IPEndPoint> onMsgHandleEvent;

    public static UdpClient udpClient => port?.Client;

    /// <summary>Takes the place of an endpoint that runs. A taken port is the caller's error.</summary>
    public static void StartListener(ushort port, Action<byte[], IPEndPoint> onMsgHandleEvent)
    {
        CloseListener();
        CUdpServerT2L0.onMsgHandleEvent = onMsgHandleEvent;
        CUdpServerT2L0.port = new DatagramPort(port);
        CLog.i(tag, $"  ---Udp服务器:{port} 已启动");
        CUdpServerT2L0.port.Receive(
            "CUdpServerT2L0.StartListener",
            (bytes, sender) => CUdpServerT2L0.onMsgHandleEvent?.Invoke(bytes, sender),
            e => CLog.Ex(tag, "Udp消息处理出错", e),
            e => CLog.Ex(tag, "Udp消息处理出错2", e));
    }

    public static void SendMessage(byte moduleType, byte msgType, string msg, IPEndPoint address) =>
        SendMessage(DatagramPort.Message(msg, moduleType, msgType), address);

    public static void SendMessage(byte moduleType, byte msgType, string msg, string address) =>
        SendMessage(moduleType, msgType, msg, IPEndPoint.Parse(address));

    public static void SendMessage(byte moduleType, byte msgType, string msg, string IP, int port) =>
        SendMessage(moduleType, msgType, msg, DatagramPort.At(IP, port));

    public static void SendMessage(byte moduleType, byte msgType, byte[] msg, IPEndPoint address) =>
        SendMessage([moduleType, msgType, .. msg], address);

    public static void SendMessage(byte[] bytes, string address0) => SendMessage(bytes, IPEndPoint.Parse(address0));
    public static void SendMessage(byte[] bytes, IPEndPoint address) => port.Send(bytes, address);

    public static void CloseListener() => Interlocked.Exchange(ref port, null)?.Close();
}
