using SkiaSharp;

namespace StageEngine;

[Flags] public enum FontStyle { Normal = 0, Bold = 1, Italic = 2 }

/// <summary>A font with a fallback for what it lacks, so no glyph is missing and every name answers.</summary>
public sealed class Font : EngineObject
{
    const string TextFamily = "Noto Sans SC", HappyFamily = "ZCOOL KuaiLe";
    /// <summary>
    /// For the digits and Latin letters of headings: round, clear, and all digits equally wide, so that clocks stand still.
    /// </summary>
    const string RoundFamily = "Nunito";
    /// <summary>Notes and rests inside a line of text; asked for by name.</summary>
    const string NoteFamily = "VandrelFont";
    /// <summary>The whole font comes last: in it ♮, ★ and → have other widths than in the parts before it.</summary>
    static readonly string[] SymbolFamilies =
        ["Noto Sans SC Notes", "Noto Sans Latin", "Noto Sans Symbols", "Noto Sans Symbols 2", "Noto Sans Arabic Star", "Noto Music",
        "Noto Emoji", "Noto Sans SC Whole"];

    // One line box for all fonts, in parts of the size: mixed text shares a line, and a Chinese character sits in its middle.
    internal const float Ascent = 0.98f, Descent = 0.22f;

    static readonly Dictionary<string, Font> byName = new(StringComparer.OrdinalIgnoreCase);
    static readonly Dictionary<string, FontFace> faces = [];
    static string folder;

    readonly FontFace[] normal, bold;
    readonly Dictionary<int, FontFace> chosen = [], chosenBold = [];

    Font(string family)
    {
        Name = family;
        string[] chain = [family == HappyFamily ? RoundFamily : family, family, TextFamily, .. SymbolFamilies];
        normal = [.. chain.Distinct().Select(FontFace (f) => Face(f)).Where(f => f != null)];
        bold = [.. chain.Distinct().Select(f => Face(f + " Bold") ?? Face(f)).Where(f => f != null)];
    }

    /// <summary>Throws when a font of the app's texts is missing or can't be read here: those texts would be invisible.</summary>
    public static void RequireFiles()
    {
        FollowPackagedFolder();
        foreach (string family in (string[])[TextFamily, HappyFamily, RoundFamily, NoteFamily, .. SymbolFamilies])
            if (Face(family) == null)
                throw new FileNotFoundException(
                    $"The font \"{family}\" is missing or damaged in {Path.Combine(folder, "Font")}.");
    }

    /// <summary>The font of the app's plain texts.</summary>
    public static Font Default => Get(TextFamily);

    /// <summary>By file name, with or without folder and ending. Unknown names give the plain font.</summary>
    public static Font Get(string name)
    {
        name ??= "";
        FollowPackagedFolder();
        if (byName.TryGetValue(name, out Font font)) return font;
        string bare = Path.GetFileNameWithoutExtension(name.Replace('\\', '/'));
        string family = bare.Contains("快乐") || bare.Contains("kuaile", StringComparison.OrdinalIgnoreCase) ? HappyFamily
            : Face(bare) != null ? bare : TextFamily;
        if (family == name) font = new Font(family);
        else font = Get(family);
        return byName[name] = font;
    }

    static void FollowPackagedFolder()
    {
        if (folder == Platform.PackagedFolder || Platform.PackagedFolder == null) return;
        folder = Platform.PackagedFolder;
        byName.Clear();
        faces.Clear();
    }

    public float Advance(char c, int size, FontStyle style = FontStyle.Normal) => FaceFor(c, style).Advance(c) * size;
    public float LineHeight(int size) => (Ascent + Descent) * size;

    /// <summary>Of the ink alone; 0 for a blank.</summary>
    public float GlyphHeight(char c, int size, FontStyle style = FontStyle.Normal)
    {
        using SKPath outline = FaceFor(c, style).Outline(c, size);
        return outline?.TightBounds.Height ?? 0;
    }

    internal FontFace FaceFor(int rune, FontStyle style)
    {
        bool isBold = (style & FontStyle.Bold) != 0;
        Dictionary<int, FontFace> known = isBold ? chosenBold : chosen;
        if (known.TryGetValue(rune, out FontFace face)) return face;
        return known[rune] = FirstWith(rune, isBold ? bold : normal);
    }

    // Apart from its caller, which would else allocate the closure for every glyph.
    static FontFace FirstWith(int rune, FontFace[] chain) =>
        Array.Find(chain, f => f.Has(rune)) ?? (chain.Length > 0 ? chain[0] : FontFace.None);

    static FontFace Face(string family)
    {
        if (faces.TryGetValue(family, out FontFace face)) return face;
        string place = Path.Combine(folder ?? "", "Font", family);
        string file = Array.Find([place + ".ttf", place + ".otf"], File.Exists);
        SKTypeface typeface = file == null ? null : SKTypeface.FromFile(file);
        return faces[family] = typeface == null ? null : new FontFace(typeface, family.EndsWith(" Bold"));
    }
}

/// <summary>One font file: its glyphs, how wide they are and how they look.</summary>
sealed class FontFace(SKTypeface typeface, bool isBold)
{
    const int MeasureSize = 1000;

    /// <summary>Stands in where a tool or a test runs without font files: text keeps its room, but shows nothing.</summary>
    public static readonly FontFace None = new(null, false);

    readonly SKFont measure = typeface == null
        ? null
        : new SKFont(typeface, MeasureSize) { Hinting = SKFontHinting.None, Subpixel = true, LinearMetrics = true };
    readonly Dictionary<int, float> advances = [];

    public bool IsBold => isBold;
    public bool Has(int rune) => measure != null && measure.GetGlyph(rune) != 0;

    /// <summary>In parts of the font size.</summary>
    public float Advance(int rune)
    {
        if (advances.TryGetValue(rune, out float advance)) return advance;
        if (rune < ' ') advance = 0;
        else if (measure == null) advance = rune < 0x2E80 ? 0.55f : 1;
        else advance = measure.GetGlyphWidths([measure.GetGlyph(rune)])[0] / MeasureSize - 2 * Spare(rune);
        return advances[rune] = advance;
    }

    /// <summary>Accidentals are as wide as a Chinese character, with nothing on both sides; "F♯m" would fall apart.</summary>
    float Spare(int rune) =>
        rune is '♯' or '♭' or '♮' && measure.GetGlyphWidths([measure.GetGlyph(rune)])[0] > 0.9f * MeasureSize ? 0.21f : 0;

    /// <summary>The outline with its origin on the base line, y down; null for blanks.</summary>
    public SKPath Outline(int rune, float pixelSize)
    {
        if (typeface == null) return null;
        using var font = new SKFont(typeface, pixelSize) { Hinting = SKFontHinting.None, Subpixel = true, LinearMetrics = true };
        SKPath path = font.GetGlyphPath(font.GetGlyph(rune));
        if (Spare(rune) is > 0 and float spare) path.Transform(SKMatrix.CreateTranslation(-spare * pixelSize, 0));
        return path;
    }
}
