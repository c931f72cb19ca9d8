using System.Net;

namespace StgUtils;

/// <summary>The body of a request, sent in blocks.</summary>
/// <param name="sent">After each of them, on any thread.</param>
sealed class SentBody : HttpContent
{
    const int BlockSize = 1 << 16;

    readonly HttpContent body;
    readonly Action sent;

    public SentBody(HttpContent body, Action sent)
    {
        (this.body, this.sent) = (body, sent);
        foreach ((string name, IEnumerable<string> values) in body.Headers) Headers.TryAddWithoutValidation(name, values);
    }

    protected override bool TryComputeLength(out long length)
    {
        length = body.Headers.ContentLength ?? -1;
        return length >= 0;
    }

    protected override Task SerializeToStreamAsync(Stream stream, TransportContext context) =>
        SerializeToStreamAsync(stream, context, default);

    protected override Task SerializeToStreamAsync(Stream stream, TransportContext context, CancellationToken stop) =>
        body.CopyToAsync(new Blocks(stream, sent), context, stop);

    protected override void Dispose(bool disposing)
    {
        if (disposing) body.Dispose();
        base.Dispose(disposing);
    }

    sealed class Blocks(Stream to, Action sent) : Stream
    {
        public override async ValueTask WriteAsync(ReadOnlyMemory<byte> bytes, CancellationToken stop = default)
        {
            for (; bytes.Length > 0; bytes = bytes[Math.Min(BlockSize, bytes.Length)..])
            {
                await to.WriteAsync(bytes[..Math.Min(BlockSize, bytes.Length)], stop).ConfigureAwait(false);
                sent();
            }
        }

        public override Task WriteAsync(byte[] buffer, int offset, int count, CancellationToken stop) =>
            WriteAsync(buffer.AsMemory(offset, count), stop).AsTask();

        public override Task FlushAsync(CancellationToken stop) => to.FlushAsync(stop);
        public override void Flush() => to.Flush();
        public override void Write(byte[] buffer, int offset, int count) => to.Write(buffer, offset, count);

        public override bool CanWrite => true;
        public override bool CanRead => false;
        public override bool CanSeek => false;
        public override long Length => throw new NotSupportedException();
        public override long Position { get => throw new NotSupportedException(); set => throw new NotSupportedException(); }
        public override int Read(byte[] buffer, int offset, int count) => throw new NotSupportedException();
        public override long Seek(long offset, SeekOrigin origin) => throw new NotSupportedException();
        public override void SetLength(long value) => throw new NotSupportedException();
    }
}
