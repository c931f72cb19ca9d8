using System.Net.Sockets;
using CServer;
using CSUtils;

namespace CSWeb;

/// <summary>What the hand-made web requests share: connect, write one request, and log whatever comes back.</summary>
public abstract class TcpProbe(string tag)
{
    /// <summary>A failure is never told sooner, so that a caller who tries again does not spin.</summary>
    static readonly TimeSpan shortestFailure = TimeSpan.FromSeconds(2);

    private protected readonly SocketLink link = new(new TcpClient(AddressFamily.InterNetwork));

    public volatile EConnectState connectState;
    public string remoteEndPoint;

    public TcpClient tcpClient => link.Client;

    private protected abstract void Received(byte[] bytes, int count);
    private protected abstract void ReadingEnded(Exception error);

    /// <summary>Blocks for so many milliseconds at most; the attempt goes on after that.</summary>
    private protected void Connect(string ip, int port, int waitTimeout, Action sendRequest)
    {
        connectState = EConnectState.e01_wait;
        ConnectAsync(ip, port, sendRequest).Wait(waitTimeout);
    }

    async Task ConnectAsync(string ip, int port, Action sendRequest)
    {
        Task earliestFailure = Task.Delay(shortestFailure, CSWait.Clock);
        try
        {
            await tcpClient.ConnectAsync(ip, port).ConfigureAwait(false);
            CLog.E(tag, $"tcp链接成功__________Connected=={link.IsConnected}_______{ip}__{port}");
            connectState = EConnectState.e02_Success;
            remoteEndPoint = tcpClient.Client.RemoteEndPoint.ToString();
            sendRequest();
            link.Read(Received, error =>
            {
                ReadingEnded(error);
                CloseConnect();
            });
        }
        catch (Exception e)
        {
            CLog.Ee(tag, $"tcp链接失败了__________Connected=={link.IsConnected}______{ip}__{port}", e);
            CloseConnect();
            await earliestFailure.ConfigureAwait(false);
            connectState = EConnectState.e03_Fail;
        }
    }

    private protected bool _SendMessage(byte[] bytes)
    {
        if (!link.IsConnected)
        {
            connectState = EConnectState.e03_Fail;
            return false;
        }
        try
        {
            link.Write(bytes);
            return true;
        }
        catch (Exception e)
        {
            CLog.Ex(tag, "发送消息错误", e);
            return false;
        }
    }

    public void CloseConnect() => link.Close();
}
