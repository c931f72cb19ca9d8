using System.Net;
using System.Net.Sockets;

namespace CSUtils;

/// <summary>A listening TCP port. Like every port of ours it is open to this machine only, unless "listenAddress" is set.</summary>
public sealed class Acceptor
{
    const string tag = "Acceptor";

    readonly TcpListener listener;
    volatile bool isStopped;

    /// <summary>Fails when the port cannot be had.</summary>
    public Acceptor(int port, bool isIPv6 = false)
    {
        listener = new TcpListener(ListenAddress(isIPv6), port);
        listener.Start();
        EndPoint = (IPEndPoint)listener.LocalEndpoint;
    }

    public IPEndPoint EndPoint { get; }

    /// <summary>The setting's address; "0.0.0.0" or "::" mean all addresses, of either family.</summary>
    public static IPAddress ListenAddress(bool isIPv6 = false)
    {
        IPAddress loopback = isIPv6 ? IPAddress.IPv6Loopback : IPAddress.Loopback;
        if (!IPAddress.TryParse(CSConfig.GetStr("listenAddress"), out IPAddress wanted)) return loopback;
        if (wanted.Equals(IPAddress.Any) || wanted.Equals(IPAddress.IPv6Any)) return isIPv6 ? IPAddress.IPv6Any : IPAddress.Any;
        return wanted.AddressFamily == loopback.AddressFamily ? wanted : loopback;
    }

    /// <summary>Hands over each connection on the thread pool until it is stopped; then tells what ended it.</summary>
    public void Run(Action<TcpClient> onAccepted, Action<Exception> onEnd) => _ = Task.Run(async () =>
    {
        while (true)
        {
            try
            {
                TcpClient client = await listener.AcceptTcpClientAsync().ConfigureAwait(false);
                _ = Task.Run(() => HandOver(client, onAccepted));
            }
            catch (SocketException) when (!isStopped)
            {
                // A peer that left before its turn, or no handles to spare just now.
                await Task.Delay(10).ConfigureAwait(false);
            }
            catch (Exception e)
            {
                onEnd(e);
                return;
            }
        }
    });

    void HandOver(TcpClient client, Action<TcpClient> onAccepted)
    {
        try
        {
            if (isStopped) client.Dispose();
            else onAccepted(client);
        }
        catch (Exception e)
        {
            CLog.Ee(tag, "消息出错__", e);
            client.Dispose();
        }
    }

    public void Stop()
    {
        isStopped = true;
        listener.Stop();
    }
}
