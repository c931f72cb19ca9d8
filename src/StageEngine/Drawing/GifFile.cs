/*
 * Turns the bytes of a GIF into textures, one whole picture a frame, with the seconds each is
 * shown. Decode checks the format and the total size before it reserves any pixels, then has the
 * codec render frame after frame, and throws InvalidDataException for what it refuses.
 */
using SkiaSharp;

namespace StageEngine;

public sealed record GifFrame(Texture Texture, float Seconds);

/// <summary>All frames of a GIF, each one complete.</summary>
/// <param name="LoopCount">0 for ever.</param>
public sealed record GifFile(List<GifFrame> Frames, int LoopCount, int Width, int Height)
{
    /// <summary>Of all frames together; a file may promise any size.</summary>
    const long MostPixels = 256 << 20;

    public static unsafe GifFile Decode(byte[] file)
    {
        using var codec = SKCodec.Create(new MemoryStream(file));
        if (codec?.EncodedFormat != SKEncodedImageFormat.Gif) throw new InvalidDataException("The file is not a GIF.");
        var info = new SKImageInfo(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        SKCodecFrameInfo[] facts = codec.FrameInfo;
        int count = Math.Max(1, facts.Length);
        // 1000 x 1000 pixels pass with 268 frames and are refused with 269. The cast keeps the
        // product from overflowing an int.
        if ((long)info.Width * info.Height * count > MostPixels) throw new InvalidDataException("The GIF is too large.");

        List<GifFrame> frames = [];
        for (int i = 0; i < count; i++)
        {
            var rows = new Color32[info.Width * info.Height];
            fixed (Color32* to = rows)
            {
                SKCodecResult result = codec.GetPixels(info, (nint)to, new SKCodecOptions(i));
                if (result != SKCodecResult.Success) throw new InvalidDataException($"Frame {i} of the GIF cannot be decoded: {result}.");
            }
            // The codec writes the top row first, while rows of a texture begin at the bottom.
            Texture.FlipRows(rows, info.Width);
            frames.Add(new GifFrame(new Texture(info.Width, info.Height, rows), i < facts.Length ? facts[i].Duration / 1000f : 0));
        }
        // Skia reports endless repetition as -1, which becomes 0 here.
        return new GifFile(frames, Math.Max(0, codec.RepetitionCount), info.Width, info.Height);
    }
}
