using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using CServer;
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>
/// A TCP connection of the app that carries T2L4 frames. It reads on other threads; payloads and changes of state reach
/// the app on the main thread. Sending works from any thread.
/// </summary>
public sealed class CTcpConnectT2L4
{
    const string tag = "Stg.Tcp客户端";
    const int lenLimit = 65_535;
    /// <summary>Seconds. A caller that tries again at once must not spin.</summary>
    const float ShortestFailure = 2;

    public sealed class CParameter(string ip, ushort port, bool IsIPV6)
    {
        public string ip = ip;
        public bool isIPV6 = IsIPV6;
        public ushort port = port;
        /// <summary>How many milliseconds a made clock waits for the attempt. The attempt itself goes on.</summary>
        public int waitTimeout = 2000;
        /// <summary>Without a connection when the attempt has failed or the connection is lost.</summary>
        public Action<CTcpConnectT2L4, CParameter> onConnectResultCallBack;
        public Action<byte[]> onTcpMessageHandleEvent;
    }

    readonly SocketLink link;
    readonly ConcurrentQueue<byte[]> _tempMessageQueue = new();
    readonly double begunAt;
    readonly bool isAccepted;
    volatile bool isRefused;
    EConnectState lastConnectState;

    public volatile EConnectState connectState;

    public TcpClient tcpClient => link.Client;
    public string remoteEndPoint { get; private set; }
    /// <summary>An accepted connection is given one by whoever listens.</summary>
    public CParameter para { get; set; }
    /// <summary>Called before anything else is told of an accepted connection.</summary>
    internal Action<CTcpConnectT2L4> onAccepted;

    /// <summary>One attempt, begun on the main thread; its outcome comes later.</summary>
    public static void BeginConnect(CParameter para)
    {
        CSocketConnectMono.GetInstance();
        _ = new CTcpConnectT2L4(para);
    }

    /// <summary>The attempt begins at once; <see cref="BeginConnect"/> also makes sure that somebody reports it.</summary>
    public CTcpConnectT2L4(CParameter para)
    {
        this.para = para;
        link = new SocketLink(new TcpClient(para.isIPV6 ? AddressFamily.InterNetworkV6 : AddressFamily.InterNetwork));
        begunAt = Time.RealNow;
        connectState = EConnectState.e01_wait;
        CTcpServerT2L4.Add(this);
        CLog.i(tag, $"tcp开始链接________________{para.ip}:{para.port}");
        BackgroundWork.Run(() => Task.WhenAny(ConnectAsync(), Task.Delay(para.waitTimeout)));
    }

    /// <summary>Around a connection that was accepted. Who is not told of it here gives it its "para".</summary>
    public CTcpConnectT2L4(TcpClient accepted, Action<CTcpConnectT2L4> onAccepted = null)
    {
        this.onAccepted = onAccepted;
        isAccepted = true;
        link = new SocketLink(accepted);
        BeginReading();
        CTcpServerT2L4.Add(this);
    }

    async Task ConnectAsync()
    {
        try
        {
            await tcpClient.ConnectAsync(para.ip, para.port).ConfigureAwait(false);
            CLog.E(tag, $"tcp链接成功__________是否完成=True___同步完成=False_______{para.ip}__{para.port}");
            BeginReading();
        }
        catch (Exception e)
        {
            CLog.Ee(tag, $"tcp链接失败了_________{para.ip}__{para.port}", e);
            CloseConnect();
            isRefused = true;
        }
    }

    void BeginReading()
    {
        EndPoint peer = tcpClient.Client.RemoteEndPoint;
        remoteEndPoint = peer.ToString();
        connectState = EConnectState.e02_Success;
        link.ReadFrames(_tempMessageQueue.Enqueue, e => CLog.Ex(tag, "消息处理失败235:", e), ReadingEnded);
    }

    void ReadingEnded(Exception error)
    {
        // A peer's failure is no fault of this program, so it neither pops up nor marks the logs.
        if (error != null) CLog.Ee(tag, "链接中断4992 ", error);
        else if (!link.IsClosed) CLog.E(tag, "玩家>...." + (para?.ip ?? remoteEndPoint) + "....离开....信息长度没有超过2");
        CloseConnect();
        // Our own connection learns of it with its next send. To a stranger there may never be one.
        if (isAccepted) connectState = EConnectState.e03_Fail;
    }

    public bool SendMessageObs(byte moduleType, byte msgType, string msg) =>
        _SendMessage(CBytes.MessageSerialize(moduleType, msgType, msg));
    public bool SendMessageObs(byte moduleType, byte msgType, byte[] bytes) =>
        _SendMessage(CBytes.MessageSerialize(moduleType, msgType, bytes));
    public bool SendMessage(string msg) => _SendMessage(CBytes.MessageSerialize(msg));
    /// <summary>A finished frame goes out as it is.</summary>
    public bool SendMessage(byte[] bytes) => _SendMessage(CBytes.Framed(bytes));

    /// <summary>False when the connection is gone, which the next frame reports.</summary>
    public bool _SendMessage(byte[] bytes)
    {
        if (bytes.Length > lenLimit) CLog.E(tag, "数据太长...被限制了.........");
        if (!link.IsConnected)
        {
            connectState = EConnectState.e03_Fail;
            return false;
        }
        link.Write(bytes);
        return true;
    }

    public void CloseConnect() => link.Close();

    internal void DeliverPayloads()
    {
        Action<CTcpConnectT2L4> welcome = onAccepted;
        onAccepted = null;
        welcome?.Invoke(this);

        // Only what waits now: a quick peer must not hold the frame.
        for (int left = _tempMessageQueue.Count; left > 0 && _tempMessageQueue.TryDequeue(out byte[] payload); left--)
        {
            try { para?.onTcpMessageHandleEvent?.Invoke(payload); }
            catch (Exception e) { CLog.Ex(tag, $"tcp处理消息错误:___{payload}", e); }
        }
    }

    internal void _MainThread_ConnectStateRefresh()
    {
        if (isRefused && Time.RealNow - begunAt >= ShortestFailure) connectState = EConnectState.e03_Fail;
        EConnectState state = connectState;
        if (state == lastConnectState) return;

        lastConnectState = state;
        if (state == EConnectState.e03_Fail)
        {
            // What came with the last breath.
            DeliverPayloads();
            CloseConnect();
            CTcpServerT2L4.Remove(this);
            para?.onConnectResultCallBack?.Invoke(null, para);
        }
        else if (state == EConnectState.e02_Success && !link.IsConnected) connectState = EConnectState.e03_Fail;
        else if (state == EConnectState.e02_Success) para?.onConnectResultCallBack?.Invoke(this, para);
    }
}
