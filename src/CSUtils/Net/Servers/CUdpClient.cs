using System.Net;
using System.Net.Sockets;
using CSUtils;

namespace CServer;

/// <summary>A UDP endpoint whose messages begin with a single type byte. Its handler runs on the receiving thread.</summary>
public sealed class CUdpClient
{
    const string tag = "CUdpClient";

    readonly DatagramPort port;

    public Action<CUdpClient, IPEndPoint, byte[]> o_消息处理;

    /// <summary>A taken port is the caller's error.</summary>
    public CUdpClient(int z端口, Action<CUdpClient, IPEndPoint, byte[]> z消息处理)
    {
        o_消息处理 = z消息处理;
        port = new DatagramPort(z端口);
        CLog.i(tag, $"  ---Udp服务器:{z端口} 已启动");
        S_接收消息();
    }

    public UdpClient o_通信对象 => port.Client;

    public static CUdpClient S_StartListener(int z端口, Action<CUdpClient, IPEndPoint, byte[]> z消息处理) => new(z端口, z消息处理);

    void S_接收消息() => port.Receive(
        null,
        (bytes, sender) => o_消息处理?.Invoke(this, sender, bytes),
        e => Report("Udp消息处理出错0: ", e),
        e => Report("Udp消息处理出错1: ", e));

    public void S_发送消息(byte z消息类型, string msg, IPEndPoint z地址) => S_发送消息(DatagramPort.Message(msg, z消息类型), z地址);
    public void S_发送消息(byte z消息类型, string msg, string s地址) => S_发送消息(z消息类型, msg, IPEndPoint.Parse(s地址));
    public void S_发送消息(byte z消息类型, string msg, string IP, int z端口) => S_发送消息(z消息类型, msg, DatagramPort.At(IP, z端口));
    public void S_发送消息(byte[] zData, string z地址0) => S_发送消息(zData, IPEndPoint.Parse(z地址0));

    public void S_发送消息(byte[] data, IPEndPoint z地址)
    {
        try { port.Send(data, z地址); }
        catch (Exception e) { Report("Udp发送消息出错55: ", e); }
    }

    public void S_关闭监听() => port.Close();

    static void Report(string what, Exception e) => CLog.i(tag, what + e.Message + "\n" + e.StackTrace);
}
