using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Greets a test server on this machine; five attempts.</summary>
public sealed class CSocketConnectDemo : Component
{
    const ushort Port = 9001;
    const int MostRetries = 4;

    public CTcpConnectT2L4 tcpConnect2T4L;
    int connectCount;

    protected override void OnFirstFrame() => StartConnect();

    public void StartConnect() =>
        CTcpConnectT2L4.BeginConnect(new("127.0.0.1", Port, false) { onConnectResultCallBack = _ConnectResultCallBack });

    void _ConnectResultCallBack(CTcpConnectT2L4 connection, CTcpConnectT2L4.CParameter para)
    {
        if (connection != null)
        {
            tcpConnect2T4L = connection;
            connection.SendMessageObs(LogFrames.Hello, LogFrames.Hello, "链接成功");
            return;
        }
        Platform.Log(LogKind.Warning, CLogCat.NoServer);
        if (++connectCount <= MostRetries && this != null) StartConnect();
    }
}
