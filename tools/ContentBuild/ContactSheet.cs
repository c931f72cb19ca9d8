using SkiaSharp;
using StageEngine;

namespace ContentBuild;

/// <summary>All shared pictures on one page, to see whether one hand drew them; those of one folder larger.</summary>
sealed class ContactSheet(Workshop shop, string folder)
{
    const int Width = 1800, Head = 44, Label = 42;
    readonly int Cell = folder == null ? 150 : 450;
    int Picture => Cell - Label;
    int Columns => Width / Cell;

    public void Save(string file)
    {
        var groups = shop.Bundles.Where(b => folder != null || b.Plan.Name is "art" or "main" or "common")
            .SelectMany(b => b.Index.Entries)
            .Where(e => e.Kind == BundleKind.Picture
                && (folder == null || e.LoadPath.StartsWith(folder, StringComparison.OrdinalIgnoreCase)))
            .GroupBy(e => Path.GetDirectoryName(e.LoadPath).Replace('\\', '/')).OrderBy(g => g.Key, StringComparer.Ordinal).ToList();
        int height = groups.Sum(g => Head + (g.Count() + Columns - 1) / Columns * Cell) + 20;
        using var surface = SKSurface.Create(new SKImageInfo(Width + 40, height));
        var canvas = surface.Canvas;
        canvas.Clear(SKColor.Parse("#CFE6F5"));
        using var ink = new SKPaint { Color = SKColor.Parse("#33415C"), IsAntialias = true };
        using var head = new SKFont(SKTypeface.Default, 22) { Embolden = true };
        using var label = new SKFont(SKTypeface.Default, 12);

        int top = 10;
        foreach (var group in groups)
        {
            canvas.DrawText($"{group.Key}  ({group.Count()})", 20, top + 30, SKTextAlign.Left, head, ink);
            top += Head;
            int at = 0;
            foreach (var entry in group)
            {
                Draw(canvas, entry, 20 + at % Columns * Cell, top + at / Columns * Cell, label, ink);
                at++;
            }
            top += (at + Columns - 1) / Columns * Cell;
        }
        using var image = surface.Snapshot();
        using var to = File.Create(file);
        image.Encode(SKEncodedImageFormat.Png, 100).SaveTo(to);
        Console.WriteLine($"{groups.Sum(g => g.Count())} pictures in {file}");
    }

    /// <summary>Large ones are shrunk to the cell; small ones keep their size.</summary>
    void Draw(SKCanvas canvas, BundleEntry entry, int x, int y, SKFont label, SKPaint ink)
    {
        using var image = SKImage.FromEncodedData(entry.Data);
        var size = entry.Pictures[0].Place;
        float scale = Math.Min(folder == null ? 1 : 2, Math.Min(Picture / size.width, Picture / size.height));
        float w = size.width * scale, h = size.height * scale, left = x + (Cell - w) / 2, above = y + (Picture - h) / 2;
        canvas.DrawImage(image, new SKRect(left, above, left + w, above + h),
            new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        string name = entry.Title.Length > 22 ? entry.Title[..21] + "…" : entry.Title;
        canvas.DrawText(name, x + Cell / 2f, y + Picture + 18, SKTextAlign.Center, label, ink);
        canvas.DrawText($"{size.width:0} × {size.height:0}", x + Cell / 2f, y + Picture + 33, SKTextAlign.Center, label, ink);
    }
}
