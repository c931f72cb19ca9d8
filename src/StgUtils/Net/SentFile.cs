using System.Net;

namespace StgUtils;

/// <summary>A file in a request, read from the disk while it is sent.</summary>
/// <param name="progress">Each further hundredth, on any thread.</param>
sealed class SentFile(string path, Action<float> progress) : HttpContent
{
    protected override bool TryComputeLength(out long length)
    {
        length = new FileInfo(path).Length;
        return true;
    }

    protected override Task SerializeToStreamAsync(Stream stream, TransportContext context) =>
        SerializeToStreamAsync(stream, context, default);

    protected override async Task SerializeToStreamAsync(Stream stream, TransportContext context, CancellationToken stop)
    {
        await using FileStream file = File.OpenRead(path);
        var block = new byte[1 << 16];
        long length = file.Length, told = 0;
        for (int count; (count = await file.ReadAsync(block, stop).ConfigureAwait(false)) > 0;)
        {
            await stream.WriteAsync(block.AsMemory(0, count), stop).ConfigureAwait(false);
            long percent = file.Position * 100 / length;
            if (percent > told) progress?.Invoke((told = percent) / 100f);
        }
    }
}
