using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Brings what the app's sockets have received, and what became of them, to the main thread once a frame.</summary>
public sealed class CSocketConnectMono : Component
{
    const string tag = "Stg.SocketConnect.Mono";

    static CSocketConnectMono instance;

    static CSocketConnectMono() => FrameLoop.Beginning += () =>
    {
        CloseAll();
        (CUdpConnectT2L0.instance, CUdpConnectT2L0.onUdpMessageHandleEvent) = (null, null);
    };

    /// <summary>Main thread only.</summary>
    public static CSocketConnectMono GetInstance()
    {
        if (instance != null) return instance;
        instance = CMono.New<CSocketConnectMono>("CSocketConnect.Mono");
        instance.Close("初始化.清理");
        return instance;
    }

    /// <summary>Closes every socket of the app; nobody is told.</summary>
    public void Close(string callLog)
    {
        CLog.E(tag, "关闭通信..._____" + callLog);
        CloseAll();
    }

    static void CloseAll()
    {
        CUdpConnectT2L0.CloseAll();
        CTcpServerT2L4.CloseAll();
    }

    protected override void OnFrame()
    {
        IReadOnlyList<CTcpConnectT2L4> connections = CTcpServerT2L4.tcpConnectList;
        for (int i = 0; i < connections.Count; i++)
        {
            try
            {
                connections[i].DeliverPayloads();
                connections[i]._MainThread_ConnectStateRefresh();
            }
            catch (Exception e) { CLog.Ex(tag, "tcp状态刷新 出错", e); }
        }
        CUdpConnectT2L0.DeliverDatagrams();
    }
}
