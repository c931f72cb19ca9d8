using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using CSUtils;

namespace StgUtils;

/// <summary>The app's UDP endpoint. Its messages begin with a module byte and a type, and reach the app on the main thread.</summary>
public sealed class CUdpConnectT2L0
{
    const string tag = "Stg.Udp";
    const int MostPortsTried = 100, MostWaiting = 1024;

    static readonly ConcurrentQueue<(byte[] Bytes, IPEndPoint Sender)> tempMessageQueue = new();

    /// <summary>The one that was made last.</summary>
    public static CUdpConnectT2L0 instance;
    public static Action<byte[], IPEndPoint> onUdpMessageHandleEvent;

    readonly DatagramPort port;

    /// <summary>Takes the next free port when this one is taken.</summary>
    public CUdpConnectT2L0(ushort listenerPort)
    {
        CSocketConnectMono.GetInstance();
        port = Bind(listenerPort);
        instance = this;
        CLog.i(tag, $"udp监听端口__{port.Port}", false, "00ff88");
        port.Receive("Stg.Udp监听", Keep, Report, Report);
    }

    public UdpClient udpClient => port.Client;

    static DatagramPort Bind(ushort number)
    {
        for (int tried = 1; ; tried++)
        {
            try { return new DatagramPort(number); }
            catch (SocketException) when (tried < MostPortsTried) { CLog.Ee(tag, $"端口__{++number}_被占用，端口++"); }
        }
    }

    static void Keep(byte[] bytes, IPEndPoint sender)
    {
        if (tempMessageQueue.Count < MostWaiting) tempMessageQueue.Enqueue((bytes, sender));
    }

    static void Report(Exception e) => CLog.Ee(tag, e);

    internal static void DeliverDatagrams()
    {
        for (int left = tempMessageQueue.Count; left > 0 && tempMessageQueue.TryDequeue(out var datagram); left--)
        {
            try { onUdpMessageHandleEvent?.Invoke(datagram.Bytes, datagram.Sender); }
            catch (Exception e) { CLog.Ex(tag, "Udp处理消息错误:___" + string.Join('-', datagram.Bytes.Take(2)), e); }
        }
    }

    internal static void CloseAll()
    {
        instance?.CloseListener();
        tempMessageQueue.Clear();
    }

    public void SendMessageObs(byte moduleType, byte msgType, string msg, IPEndPoint to) =>
        _SendMessage(DatagramPort.Message(msg, moduleType, msgType), to);

    public void SendMessageObs(byte moduleType, byte msgType, byte[] data, IPEndPoint to) =>
        _SendMessage([moduleType, msgType, .. data], to);
    public void SendMessage(string msg, string ipAddress) => SendMessage(msg, IPEndPoint.Parse(ipAddress));
    public void SendMessage(string msg, string ip, int port) => SendMessage(msg, DatagramPort.At(ip, port));
    public void SendMessage(string msg, IPEndPoint to) => _SendMessage(DatagramPort.Message(msg), to);
    public void SendMessage(byte[] bytes, IPEndPoint to) => _SendMessage(bytes, to);
    public void _SendMessage(byte[] data, IPEndPoint to) => port.Send(data, to);

    public void CloseListener() => port.Close();
}
