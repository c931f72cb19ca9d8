/*
 * Plays an HTTP server by hand over a loopback socket, so that a test decides when bytes are read
 * and answered. Accept waits for a connection and wraps it in a Peer, whose constructor has
 * already read the start of the request. The test then calls Take, Promise and Send in the order
 * its case needs.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using Xunit;

namespace Tests.Web;

/// <summary>Answers as slowly as the test wants, while frames go by.</summary>
sealed class SlowServer : IDisposable
{
    const int Patience = 20_000;

    readonly TcpListener listener = new(IPAddress.Loopback, 0);

    public SlowServer()
    {
        // Little waits on the way, so that what was sent was also taken.
        listener.Server.ReceiveBufferSize = 1 << 16;
        listener.Start();
    }

    public string Address => $"http://{listener.LocalEndpoint}";
    public bool IsAskedAgain => listener.Pending();

    /// <summary>The next who asks, once its request has come.</summary>
    public Peer Accept()
    {
        Assert.True(SpinWait.SpinUntil(listener.Pending, Patience), "Nobody asks.");
        return new(listener.AcceptTcpClient());
    }

    public void Dispose() => listener.Dispose();

    public sealed class Peer : IDisposable
    {
        readonly TcpClient client;
        readonly NetworkStream stream;

        public Peer(TcpClient client)
        {
            (this.client, stream) = (client, client.GetStream());
            client.ReceiveTimeout = Patience;
            var block = new byte[4096];
            Request = Encoding.UTF8.GetString(block, 0, stream.Read(block));
        }

        /// <summary>Its beginning.</summary>
        public string Request { get; }

        public void Take(int bytes)
        {
            var block = new byte[1 << 16];
            // Zero bytes mean the other side has closed, so the test fails here instead of looping
            // forever. Take(100_000) needs at least two reads, as a block holds 65,536.
            for (int n; bytes > 0; bytes -= n) Assert.NotEqual(0, n = stream.Read(block, 0, Math.Min(bytes, block.Length)));
        }

        /// <summary>
        /// Announces length bytes without sending them. A given header replaces Connection: close
        /// and may hold several lines joined by \r\n.
        /// </summary>
        public void Promise(int length, string status = "200 OK", string header = "Connection: close") =>
            stream.Write(Encoding.ASCII.GetBytes($"HTTP/1.1 {status}\r\n{header}\r\nContent-Length: {length}\r\n\r\n"));

        public void Send(byte[] bytes) => stream.Write(bytes);
        public void Dispose() => client.Dispose();
    }
}
