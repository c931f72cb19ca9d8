using System.Net.Sockets;

namespace CSUtils;

/// <summary>
/// One TCP connection as all our channels use it: one read at a time on the thread pool, and whole writes from any thread
/// that never mix.
/// </summary>
public sealed class SocketLink(TcpClient client)
{
    const int BlockSize = 1 << 16;
    /// <summary>A peer that stops reading must not hold a sender for ever.</summary>
    const int WriteMilliseconds = 20_000;

    readonly Lock writing = new();
    volatile bool isClosed;

    public TcpClient Client => client;
    public bool IsConnected => !isClosed && client.Client is { Connected: true };
    /// <summary>Closed from this side.</summary>
    public bool IsClosed => isClosed;

    /// <param name="onBytes">Gets a buffer that is used again, and how much of it counts.</param>
    /// <param name="onEnd">Called once: without an error when either side has closed.</param>
    public void Read(Action<byte[], int> onBytes, Action<Exception> onEnd) => _ = Task.Run(async () =>
    {
        Exception error = null;
        try
        {
            Socket socket = client.Client;
            // A silent peer costs no buffer.
            await socket.ReceiveAsync(Memory<byte>.Empty).ConfigureAwait(false);
            var block = new byte[BlockSize];
            for (int count; (count = await socket.ReceiveAsync(block.AsMemory()).ConfigureAwait(false)) > 0;) onBytes(block, count);
        }
        catch (Exception e) { error = isClosed ? null : e; }
        onEnd(error);
    });

    /// <summary>Reads T2L4 frames. A payload whose handler fails does not cost the ones behind it.</summary>
    public void ReadFrames(Action<byte[]> onPayload, Action<Exception> onHandlerError, Action<Exception> onEnd)
    {
        byte[] oldData = null;
        void Deliver(byte[] payload)
        {
            try { onPayload(payload); }
            catch (Exception e) { onHandlerError(e); }
        }
        Read((block, count) => CBytes.RecvCuttingBytes(block, count, ref oldData, Deliver), onEnd);
    }

    public void Write(byte[] bytes)
    {
        lock (writing)
        {
            NetworkStream stream = client.GetStream();
            stream.WriteTimeout = WriteMilliseconds;
            stream.Write(bytes);
        }
    }

    /// <summary>False when it was closed before.</summary>
    public bool Close()
    {
        if (Interlocked.Exchange(ref isClosed, true)) return false;
        // Without it a read that still waits would turn the close into a reset, and the peer could lose what was sent.
        try { client.Client?.Shutdown(SocketShutdown.Both); }
        catch (Exception e) when (e is SocketException or ObjectDisposedException) { }
        client.Dispose();
        return true;
    }
}
