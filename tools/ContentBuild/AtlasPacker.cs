using SkiaSharp;
using StageEngine;

namespace ContentBuild;

/// <summary>Puts pictures on one page, the tallest first, row by row.</summary>
static class AtlasPacker
{
    const int Gap = 4;

    /// <summary>The page as PNG, and each picture's place from the lower left in the order given.</summary>
    public static (byte[] Page, Rect[] Places) Pack(List<byte[]> pictures)
    {
        var images = pictures.ConvertAll(p => SKImage.FromEncodedData(p));
        long area = images.Sum(i => (long)(i.Width + Gap) * (i.Height + Gap));
        int width = Math.Max(images.Max(i => i.Width + Gap), (int)Math.Ceiling(Math.Sqrt(area * 1.15))), x = 0, y = 0, row = 0;
        var corners = new (int X, int Y)[images.Count];
        foreach (int i in Enumerable.Range(0, images.Count).OrderByDescending(i => images[i].Height))
        {
            if (x + images[i].Width + Gap > width) { y += row; x = 0; row = 0; }
            corners[i] = (x, y);
            x += images[i].Width + Gap;
            row = Math.Max(row, images[i].Height + Gap);
        }
        int height = (y + row + 1) / 2 * 2;
        width = (width + 1) / 2 * 2;

        using var surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        for (int i = 0; i < images.Count; i++) surface.Canvas.DrawImage(images[i], corners[i].X, corners[i].Y, SKSamplingOptions.Default);
        using var page = surface.Snapshot();
        var places = corners.Select((c, i) => new Rect(c.X, height - c.Y - images[i].Height, images[i].Width, images[i].Height)).ToArray();
        images.ForEach(i => i.Dispose());
        return (page.Encode(SKEncodedImageFormat.Png, 100).ToArray(), places);
    }
}
