using SkiaSharp;

namespace StageEngine;

/// <summary>A glyph's picture in a page, in pixels from the pen on the base line.</summary>
readonly record struct GlyphImage(Texture Page, Vector4 Uv, int Left, int Bottom, int Width, int Height);

/// <summary>Glyphs drawn once for each pixel size in which they appear, side by side with the pictures.</summary>
static class GlyphStore
{
    /// <summary>Larger text is drawn from pictures of this size.</summary>
    public const float LargestSize = 220;
    const int Border = 2;
    /// <summary>About 16,000 characters of size 32; then all are dropped and those in use are drawn again.</summary>
    const int MostPixels = 5 * AtlasPage.Size * AtlasPage.Size;

    readonly record struct Key(FontFace Face, int Rune, int QuarterPixels, FontStyle Style);

    static readonly Dictionary<Key, GlyphImage> images = [];
    static readonly List<(AtlasPage Page, int X, int Y, int Width)> cells = [];
    static int usedPixels;

    public static bool IsFull => usedPixels > MostPixels;

    public static GlyphImage Get(FontFace face, int rune, float pixelSize, FontStyle style)
    {
        var key = new Key(face, rune, Math.Max(4, (int)MathF.Round(pixelSize * 4)), style);
        if (images.TryGetValue(key, out GlyphImage image)) return image;
        return images[key] = Draw(key);
    }

    /// <summary>Texts draw theirs again when they are next seen.</summary>
    public static void Clear()
    {
        TextLayout.Generation++;
        images.Clear();
        foreach ((AtlasPage page, int x, int y, int width) in cells) page.Free(x, y, width, Border);
        cells.Clear();
        usedPixels = 0;
    }

    static GlyphImage Draw(Key key)
    {
        float size = key.QuarterPixels / 4f;
        using SKPath path = key.Face.Outline(key.Rune, size);
        if (path == null || path.IsEmpty) return default;
        using var paint = new SKPaint { IsAntialias = true, Color = SKColors.White };
        SKRect box = path.Bounds;
        if ((key.Style & FontStyle.Italic) != 0)
        {
            path.Transform(SKMatrix.CreateSkew(-0.21f, 0));
            box = path.Bounds;
        }
        if ((key.Style & FontStyle.Bold) != 0 && !key.Face.IsBold)
        {
            paint.Style = SKPaintStyle.StrokeAndFill;
            paint.StrokeWidth = size / 24;
            box.Inflate(size / 48, size / 48);
        }

        int left = (int)MathF.Floor(box.Left), top = (int)MathF.Floor(box.Top);
        int width = (int)MathF.Ceiling(box.Right) - left, height = (int)MathF.Ceiling(box.Bottom) - top;
        using var bitmap = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        using (var canvas = new SKCanvas(bitmap))
        {
            // Upside down, because rows of a page begin at the bottom.
            canvas.Scale(1, -1, 0, height / 2f);
            canvas.Translate(-left, -top);
            canvas.DrawPath(path, paint);
        }

        AtlasPage page = TextureStore.Place(width, height, Border, false, out int x, out int y);
        page.Write(x, y, width, height, Border, bitmap.GetPixelSpan(), repeatEdge: false);
        cells.Add((page, x, y, width));
        usedPixels += (width + 2 * Border) * (height + 2 * Border);

        const float texel = 1f / AtlasPage.Size;
        float u = (x + Border) * texel, v = (y + Border) * texel;
        return new GlyphImage(page.Surface, new Vector4(u, v, u + width * texel, v + height * texel), left, -(top + height), width, height);
    }
}
