using System.Net;
using System.Net.Sockets;
using System.Text;
using CSUtils;

namespace CServer;

/// <summary>
/// The older endpoint: accepted, or connecting by itself with a watchdog that connects again. It reads T2L4 frames but sends
/// with a head of its own: two bytes of type and four of total length.
/// </summary>
public sealed class CTcpClient
{
    const string tag = "CTcpClient";
    const int HeadLength = 6;
    /// <summary>A peer that says goodbye has used up the usual number of attempts.</summary>
    const byte CountAfterGoodbye = 5;

    static readonly TimeSpan connectWait = TimeSpan.FromSeconds(2), pause = TimeSpan.FromSeconds(3);

    /// <summary>Handles one endpoint's payloads; each endpoint gets a copy of the one that is given.</summary>
    public class CLogic : ICloneable
    {
        public CTcpClient TcpClient;

        public virtual object Clone() => MemberwiseClone();
        public virtual CLogic GetNewObj() => (CLogic)MemberwiseClone();
        public virtual void _MessageHandle(byte[] payload) => CLog.i(tag, "拷贝失败____TCP——收到-- _____");

        public virtual void Close()
        {
            TcpClient?.Close();
            TcpClient = null;
        }

        public CLogic GetNewObj(CTcpClient tcpClient)
        {
            CLogic copy = GetNewObj();
            copy.TcpClient = tcpClient;
            return copy;
        }
    }

    readonly CancellationTokenSource closed = new();
    readonly SemaphoreSlim lost = new(0);
    readonly Action<CLogic> onConnectEndCallback;
    readonly bool z是否主动链接;
    volatile SocketLink link;

    public readonly CIPPort o_IpPort;
    public readonly CLogic logic;
    /// <summary>0 for no limit.</summary>
    public readonly byte reconnectCount = 5;
    public volatile int currCount;
    public volatile bool isConnectSuccess;

    public TcpClient m_tcpClient => link?.Client;

    /// <summary>Null when the port cannot be had.</summary>
    public static Acceptor StartUpListener(int port, CLogic logicCode) =>
        Listen(tag, port, client => _ = new CTcpClient(client, logicCode), e => CLog.E(tag, "端口出错uuuuuuuuuuuuuuuuu：" + e.Message));

    internal static Acceptor Listen(string tag, int port, Action<TcpClient> onAccepted, Action<Exception> onEnd)
    {
        try
        {
            var listener = new Acceptor(port);
            CLog.i(tag, $"  ---TCP服务器:{port} 已启动");
            listener.Run(onAccepted, onEnd);
            return listener;
        }
        catch (SocketException e)
        {
            onEnd(e);
            return null;
        }
    }

    public CTcpClient(TcpClient tcp, CLogic logicCode)
    {
        var peer = (IPEndPoint)tcp.Client.RemoteEndPoint;
        o_IpPort = new CIPPort(peer.Address.ToString(), (ushort)peer.Port);
        link = new SocketLink(tcp);
        isConnectSuccess = true;
        logic = logicCode.GetNewObj(this);
        CLog.i(tag, o_IpPort + PeerLog.Accepted);
        Read(link);
    }

    /// <summary>Makes the first attempt before it returns.</summary>
    public CTcpClient(string zIP, ushort port, byte reconnectCount, CLogic logic, Action<CLogic> connectEndCall)
    {
        this.logic = logic.GetNewObj(this);
        this.reconnectCount = reconnectCount;
        o_IpPort = new CIPPort(zIP, port);
        onConnectEndCallback = connectEndCall;
        z是否主动链接 = true;
        S_主动链接_初始化().GetAwaiter().GetResult();
        _ = Task.Run(_LoopConnect);
    }

    async Task S_主动链接_初始化()
    {
        CLog.i(tag, "发起主动链接___" + o_IpPort);
        SocketLink attempt = link = new SocketLink(new TcpClient());
        try
        {
            using var limit = CancellationTokenSource.CreateLinkedTokenSource(closed.Token);
            limit.CancelAfter(connectWait);
            await attempt.Client.ConnectAsync(o_IpPort.o_ip, o_IpPort.o_port, limit.Token).ConfigureAwait(false);
        }
        catch (Exception e) when (e is SocketException or OperationCanceledException or ObjectDisposedException)
        {
            _FailReconnect(attempt, 0, "链接失败了____", null);
            return;
        }
        isConnectSuccess = true;
        onConnectEndCallback?.Invoke(logic);
        CLog.i(tag, "链接成功___" + o_IpPort);
        Read(attempt);
    }

    /// <summary>The watchdog. It ends when it has given up, or when the endpoint is closed.</summary>
    async Task _LoopConnect()
    {
        while (true)
        {
            await lost.WaitAsync(closed.Token).ConfigureAwait(false);
            currCount = reconnectCount == 0 ? 0 : currCount + 1;
            CLog.i(tag, "断线重连___" + currCount + "___________" + o_IpPort);
            if (currCount > reconnectCount) return;

            await Task.Delay(pause, CSWait.Clock, closed.Token).ConfigureAwait(false);
            await S_主动链接_初始化().ConfigureAwait(false);
        }
    }

    void Read(SocketLink from) => from.ReadFrames(logic._MessageHandle, e => CLog.Ee(tag, "消息处理出错4244: ", e), error =>
    {
        if (error == null) _FailReconnect(from, CountAfterGoodbye, "信息长度没有超过2", null);
        else _FailReconnect(from, 0, "接收链接异常", error);
    });

    void _FailReconnect(SocketLink failed, byte count, string error, Exception ex)
    {
        // Reader and writer may both notice the same loss.
        if (!failed.Close()) return;
        isConnectSuccess = false;
        if (!z是否主动链接) return;

        currCount = count;
        if (ex == null) CLog.E(tag, "主动链接出错_" + error);
        else CLog.Ee(tag, "主动链接出错_" + error, ex);
        lost.Release();
    }

    public void SendMessage(int msgType, string msg)
    {
        CLog.i(tag, "==>>Tcp发送__" + msgType + "____" + o_IpPort.o_ip + "___" + msg);
        SendMessage(msgType, Encoding.UTF8.GetBytes(msg));
    }

    public void SendMessage(int msgType, byte[] bytes) =>
        SendMessage([.. CBytes.S_10进制到256进制(msgType, 2), .. CBytes.S_10进制到256进制(bytes.Length + HeadLength, 4), .. bytes]);

    public void SendMessage(byte[] data)
    {
        if (!isConnectSuccess)
        {
            CLog.i(tag, PeerLog.NotConnected);
            return;
        }
        SocketLink to = link;
        try { to.Write(data); }
        catch (Exception e) { _FailReconnect(to, 0, "发送出错", e); }
    }

    public void Close()
    {
        CLog.i(tag, PeerLog.Closing);
        closed.Cancel();
        isConnectSuccess = false;
        link.Close();
    }
}
