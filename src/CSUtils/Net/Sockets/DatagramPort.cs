using System.Net;
using System.Net.Sockets;
using System.Text;

namespace CSUtils;

/// <summary>A bound UDP port with a thread that receives. One datagram is one message; there is no frame around it.</summary>
public sealed class DatagramPort
{
    volatile bool isClosed;

    /// <summary>Fails when the port cannot be had.</summary>
    public DatagramPort(int port, IPAddress address = null) =>
        Client = new UdpClient(new IPEndPoint(address ?? Acceptor.ListenAddress(), port));

    public UdpClient Client { get; }
    public int Port => ((IPEndPoint)Client.Client.LocalEndPoint).Port;

    /// <summary>The leading bytes, then the text as UTF-8.</summary>
    public static byte[] Message(string text, params ReadOnlySpan<byte> head) => [.. head, .. Encoding.UTF8.GetBytes(text)];

    public static IPEndPoint At(string ip, int port) => new(IPAddress.Parse(ip), port);

    public void Send(byte[] bytes, IPEndPoint to) => Client.Send(bytes, to);

    /// <summary>Neither kind of error ends the receiving; closing does, quietly.</summary>
    public void Receive(string threadName, Action<byte[], IPEndPoint> onDatagram, Action<Exception> onHandlerError,
        Action<Exception> onReceiveError)
    {
        void Run()
        {
            while (!isClosed)
            {
                IPEndPoint sender = null;
                byte[] bytes = null;
                try
                {
                    bytes = Client.Receive(ref sender);
                    // Closing ends a waiting receive with an empty datagram from nobody.
                    if (!isClosed) onDatagram(bytes, sender);
                }
                catch (Exception e)
                {
                    if (!isClosed) (bytes == null ? onReceiveError : onHandlerError)(e);
                }
            }
        }
        new Thread(Run) { IsBackground = true, Name = threadName }.Start();
    }

    public void Close()
    {
        isClosed = true;
        Client.Dispose();
    }
}
