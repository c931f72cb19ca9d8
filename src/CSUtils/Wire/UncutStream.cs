/*
 * Wraps a stream for reading and turns its end into an exception. OpenBlob puts it around the
 * source before reading a container, because the plain readers would take the end for zeros and go
 * on. Writing and seeking are refused, and disposing of the wrapper leaves the inner stream open.
 */
namespace common.miniproto;

/// <summary>Reads bytes that a length has promised: the end of the stream beneath is an error.</summary>
sealed class UncutStream(Stream inner) : Stream
{
    /// <summary>
    /// A stream already wrapped is returned as it is, so nested containers do not pile up layers.
    /// </summary>
    public static Stream Over(Stream stream) => stream as UncutStream ?? new UncutStream(stream);

    public override bool CanRead => true;
    public override bool CanSeek => false;
    public override bool CanWrite => false;
    public override long Length => throw new NotSupportedException();
    public override long Position { get => throw new NotSupportedException(); set => throw new NotSupportedException(); }

    public override int ReadByte() => inner.ReadByte() is >= 0 and var next ? next : throw Cut();
    public override int Read(byte[] buffer, int offset, int count) => Read(buffer.AsSpan(offset, count));

    public override int Read(Span<byte> buffer)
    {
        int count = inner.Read(buffer);
        // Zero bytes mean the end, except when none were asked for.
        return count > 0 || buffer.IsEmpty ? count : throw Cut();
    }

    public override void Flush() => inner.Flush();
    public override long Seek(long offset, SeekOrigin origin) => throw new NotSupportedException();
    public override void SetLength(long value) => throw new NotSupportedException();
    public override void Write(byte[] buffer, int offset, int count) => throw new NotSupportedException();

    static EndOfStreamException Cut() => new("The stream ends inside a message.");
}
