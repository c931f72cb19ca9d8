using System.Net;
using System.Net.Sockets;
using System.Text;

namespace StgUtils;

sealed class ConnectTimeoutException(string host) : IOException("No connection to " + host);

/// <summary>The connections that all calls share. Certificates are always checked, against the name in the address.</summary>
static class WebConnections
{
    public static readonly HttpRequestOptionsKey<double> ConnectTimeout = new("connect timeout");
    public static readonly HttpRequestOptionsKey<string> DialAddress = new("dial address");

    /// <summary>
    /// Bytes that the system takes before they leave. Left to itself it takes megabytes: on a slow line a film would count as sent long
    /// before it is, and be given up while it still goes out.
    /// </summary>
    const int MostOnTheWay = 1 << 17;

    public static readonly HttpClient Client = new(new SocketsHttpHandler
    {
        AllowAutoRedirect = false,
        AutomaticDecompression = DecompressionMethods.None,
        PooledConnectionIdleTimeout = TimeSpan.FromSeconds(30),
        UseCookies = false,
        Proxy = new AppProxy(),
        RequestHeaderEncodingSelector = (_, _) => Encoding.UTF8,
        ConnectCallback = ConnectAsync,
    })
    { Timeout = Timeout.InfiniteTimeSpan };

    static async ValueTask<Stream> ConnectAsync(SocketsHttpConnectionContext context, CancellationToken stop)
    {
        HttpRequestOptions options = context.InitialRequestMessage.Options;
        using var limited = CancellationTokenSource.CreateLinkedTokenSource(stop);
        if (options.TryGetValue(ConnectTimeout, out double seconds) && seconds > 0) limited.CancelAfter(TimeSpan.FromSeconds(seconds));

        var socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true, SendBufferSize = MostOnTheWay };
        try
        {
            // A proxy is dialled in place of the host whose address was looked up.
            DnsEndPoint goal = context.DnsEndPoint;
            bool isChosen = options.TryGetValue(DialAddress, out string dial) && IPAddress.TryParse(dial, out _)
                && goal.Host == context.InitialRequestMessage.RequestUri.IdnHost;
            IPAddress[] addresses = await Dns.GetHostAddressesAsync(isChosen ? dial : goal.Host, limited.Token).ConfigureAwait(false);
            // An IPv6 that leads nowhere, as some lines have one, would take all the time.
            IPAddress[] sorted = [.. addresses.OrderBy(address => address.AddressFamily == AddressFamily.InterNetworkV6)];
            await socket.ConnectAsync(sorted, goal.Port, limited.Token).ConfigureAwait(false);
            return new NetworkStream(socket, true);
        }
        catch (OperationCanceledException) when (!stop.IsCancellationRequested)
        {
            socket.Dispose();
            throw new ConnectTimeoutException(context.DnsEndPoint.Host);
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }
}
