using System.Globalization;
using SkiaSharp;

namespace ContentBuild;

/// <summary>
/// Pictures of characters: white on clear ground, trimmed to the glyph. One a
/// line: name, code point or text in quotes, options.
/// </summary>
public sealed class GlyphList(string file, Func<string, string> findFont)
{
    /// <summary>One staff space, in canvas units: a music font's size is four of them.</summary>
    float space = 30;

    public sealed record Glyph(
        string Name, string Text, string Font, float Size, float Turn, float Wide, float High, float Gap, SKColor Color,
        bool Slanted, float Box, int Dots)
    {
        public string Recipe =>
            FormattableString.Invariant($"{Text}|{Font}|{Size}|{Turn}|{Wide}|{High}|{Gap}|{Color}|{Slanted}|{Box}|{Dots}");
    }

    public List<Glyph> Read()
    {
        var glyphs = new List<Glyph>();
        int at = 0;
        foreach (string raw in File.ReadLines(file))
        {
            at++;
            string line = raw.Trim();
            if (line == "" || line.StartsWith("//")) continue;
            try
            {
                if (line.StartsWith("space ")) space = Number(line[6..]);
                else glyphs.Add(ReadLine(line));
            }
            catch (Exception e) when (e is FormatException or ArgumentException or IndexOutOfRangeException)
            {
                throw new BuildException($"{file}({at}): {e.Message}");
            }
        }
        return glyphs;
    }

    Glyph ReadLine(string line)
    {
        string name = line.Split(' ')[0], rest = line[name.Length..].Trim(), text;
        bool isText = rest.StartsWith('"');
        if (isText) { int end = rest.IndexOf('"', 1); text = rest[1..end]; rest = rest[(end + 1)..]; }
        else
        {
            string codes = rest.Split(' ')[0];
            rest = rest[codes.Length..];
            text = string.Concat(codes.Split('+').Select(c => char.ConvertFromUtf32(int.Parse(c, NumberStyles.HexNumber))));
        }
        var glyph = new Glyph(name, text, isText ? "Noto Sans SC Bold" : "Bravura", isText ? 40 : space * 4, 0, 0, 0, 0,
            SKColors.White, false, 0, 0);
        string[] words = rest.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        for (int i = 0; i < words.Length; i++)
            glyph = words[i] switch
            {
                "size" => glyph with { Size = Number(words[++i]) },
                "turn" => glyph with { Turn = Number(words[++i]) },
                "width" => glyph with { Wide = Number(words[++i]) },
                "height" => glyph with { High = Number(words[++i]) },
                "gap" => glyph with { Gap = Number(words[++i]) },
                "color" => glyph with { Color = SKColor.Parse(words[++i]) },
                "font" => glyph with { Font = words[++i].Replace('_', ' ') },
                "slanted" => glyph with { Slanted = true },
                // In the middle of a square of this side, not trimmed.
                "box" => glyph with { Box = Number(words[++i]) },
                "dotted" => glyph with { Dots = glyph.Dots + 1 },
                _ => throw new FormatException(
                    $"'{words[i]}' is none of size, turn, width, height, gap, color, font, slanted, box, dotted"),
            };
        return glyph;
    }

    static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);

    /// <summary>The outline at its size in canvas units; a given width or height scales it as a whole, both stretch it.</summary>
    public byte[] Render(Glyph glyph, int density)
    {
        using var path = Outline(glyph);
        var bounds = path.TightBounds;
        if (glyph.Box > 0) bounds = SKRect.Create(bounds.MidX - glyph.Box / 2, bounds.MidY - glyph.Box / 2, glyph.Box, glyph.Box);
        float sx = glyph.Wide > 0 ? glyph.Wide / bounds.Width : 0, sy = glyph.High > 0 ? glyph.High / bounds.Height : 0;
        if (sx == 0) sx = sy > 0 ? sy : 1;
        if (sy == 0) sy = glyph.Wide > 0 ? sx : 1;
        var (width, height) = (MathF.Max(1, MathF.Round(bounds.Width * sx)), MathF.Max(1, MathF.Round(bounds.Height * sy)));

        using var surface = SKSurface.Create(
            new SKImageInfo((int)width * density, (int)height * density, SKColorType.Rgba8888, SKAlphaType.Premul));
        var canvas = surface.Canvas;
        canvas.Scale(width * density / bounds.Width, height * density / bounds.Height);
        canvas.Translate(-bounds.Left, -bounds.Top);
        using var paint = new SKPaint { Color = glyph.Color, IsAntialias = true };
        canvas.DrawPath(path, paint);
        using var image = surface.Snapshot();
        return image.Encode(SKEncodedImageFormat.Png, 100).ToArray();
    }

    SKPath Outline(Glyph glyph)
    {
        string fontFile = findFont(glyph.Font) ?? throw new BuildException($"{file}: there is no font file '{glyph.Font}'");
        using var typeface = SKTypeface.FromFile(fontFile);
        using var font = new SKFont(typeface, glyph.Size)
        {
            SkewX = glyph.Slanted ? -0.25f : 0,
            Hinting = SKFontHinting.None,
            Subpixel = true,
        };
        using var path = new SKPathBuilder();
        float x = 0;
        for (int i = 0; i < glyph.Text.Length; i += char.IsSurrogate(glyph.Text[i]) ? 2 : 1)
        {
            ushort id = font.GetGlyph(char.ConvertToUtf32(glyph.Text, i));
            if (id == 0)
                throw new BuildException(
                    $"{file}: '{glyph.Name}': {glyph.Font} has no character {char.ConvertToUtf32(glyph.Text, i):X4}");
            using var one = font.GetGlyphPath(id);
            if (one != null) path.AddPath(one, x, 0);
            x += font.GetGlyphWidths([id])[0] + glyph.Gap;
        }
        for (int i = 0; i < glyph.Dots; i++) path.AddCircle(x / 2, -glyph.Size * (0.9f + 0.2f * i), glyph.Size * 0.07f);
        var outline = path.Detach();
        if (glyph.Turn != 0) outline.Transform(SKMatrix.CreateRotationDegrees(glyph.Turn));
        return outline;
    }
}
