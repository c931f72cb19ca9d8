/*
 * Draws a small tile with a picture's name on it and returns it as a PNG bundle entry under the
 * full name, so that a lookup by that name has something to show.
 */
using SkiaSharp;
using StageEngine;

namespace ContentBuild;

/// <summary>Stands in for a picture that is still to be drawn.</summary>
static class Placeholder
{
    const int Width = 160, Height = 120;

    public static BundleEntry For(string name, string path)
    {
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        var canvas = surface.Canvas;
        using var fill = new SKPaint { Color = SKColor.Parse("#FFE3C2"), IsAntialias = true };
        using var ink = new SKPaint { Color = SKColor.Parse("#33415C"), IsAntialias = true };
        using var font = new SKFont(SKTypeface.Default, 18);
        canvas.DrawRoundRect(1, 1, Width - 2, Height - 2, 16, 16, fill);
        // Only what follows the last slash is shown: "Animals/cat" gives "cat". Without a slash
        // LastIndexOf is -1, so the whole name is drawn. The height given is the baseline, hence 6
        // pixels below the middle.
        canvas.DrawText(name[(name.LastIndexOf('/') + 1)..], Width / 2f, Height / 2f + 6, SKTextAlign.Center, font, ink);
        using var image = surface.Snapshot();
        return new()
        {
            Path = path,
            Kind = BundleKind.Picture,
            Data = image.Encode(SKEncodedImageFormat.Png, 100).ToArray(),
            Pictures = [new(name, new(0, 0, Width, Height), default, new(0.5f, 0.5f))],
        };
    }
}
