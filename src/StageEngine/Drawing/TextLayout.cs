using System.Text;

namespace StageEngine;

public enum TextAlign { UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter, LowerRight }

/// <summary>
/// A line spacing of 0 counts as 1. Text wraps at the box's width; truncating leaves out lines that do not fit its height.
/// </summary>
public record struct TextSettings(
    Font Font, int Size, FontStyle Style, Color Color, TextAlign Align, float LineSpacing, bool RichText, bool Wrap,
    bool Truncate);

/// <summary>Breaks, places and draws text for the widget and for world text alike.</summary>
public sealed class TextLayout
{
    struct Glyph
    {
        public FontFace Face;
        public int Rune, Source;
        public float X, Advance;
        public RichText.Look Look;
    }

    record struct Line(int First, int End, float Width, float Left, float Base, int Size);

    // Closing marks stay with what precedes them, opening ones with what follows.
    const string NeverFirst = "，。！？；：、）》」』】”’…—·%,.!?;:)]}％～", NeverLast = "（《「『【“‘([{";

    static readonly TextLayout ruler = new();

    readonly List<Glyph> glyphs = [];
    readonly List<Line> lines = [];
    readonly List<GlyphImage> images = [];
    readonly Stack<(string, RichText.Look)> open = [];
    TextSettings settings;
    string text;
    Vector2 box;

    /// <summary>Grows when glyphs built before can no longer be drawn as they are: build all texts anew.</summary>
    public static int Generation { get; internal set; }
    /// <summary>Texts built since the start; stands still while a screen does.</summary>
    public static int BuildCount { get; private set; }

    public void MakeRoom(int letters)
    {
        glyphs.EnsureCapacity(letters);
        lines.EnsureCapacity(1);
        images.EnsureCapacity(letters);
    }

    /// <summary>The widest line, and all lines, as last set.</summary>
    public Vector2 Size { get; private set; }
    public int LineCount => lines.Count;
    /// <summary>Some word was too long for the box and goes on in the next line.</summary>
    public bool PartsWord { get; private set; }
    internal string Text => text;
    internal Color Color => settings.Color;
    /// <summary>Some part has a colour of its own, so the whole cannot be tinted from outside.</summary>
    public bool HasOwnColors { get; private set; }

    public void Set(string text, in TextSettings settings, Vector2 box)
    {
        text ??= "";
        if (this.text == text && this.settings == settings && this.box == box) return;
        this.text = text;
        this.settings = settings;
        this.box = box;
        Measure();
        Break();
        Place();
    }

    /// <summary>Unwrapped width of the widest line.</summary>
    public static float PreferredWidth(string text, in TextSettings settings)
    {
        ruler.Set(text, settings with { Wrap = false, Truncate = false }, default);
        return ruler.Size.x;
    }

    void Measure()
    {
        glyphs.Clear();
        open.Clear();
        HasOwnColors = false;
        Font font = settings.Font is null ? Font.Default : settings.Font;
        var look = new RichText.Look(settings.Style, Math.Max(1, settings.Size), null);
        for (int i = 0; i < text.Length;)
        {
            if (settings.RichText && text[i] == '<' && RichText.Read(text, i, ref look, open) is > 0 and int length)
            {
                i += length;
                continue;
            }
            if (Rune.DecodeFromUtf16(text.AsSpan(i), out Rune rune, out int units) != System.Buffers.OperationStatus.Done)
                rune = Rune.ReplacementChar;
            int value = rune.Value == '\u00A0' ? ' ' : rune.Value;
            // In the fonts it is as wide as a Chinese character, and "you’re" would fall apart.
            if (value == '’' && glyphs.Count > 0 && IsLetter(glyphs[^1].Rune) && i + 1 < text.Length && IsLetter(text[i + 1]))
                value = '\'';
            FontFace face = font.FaceFor(value == '\t' ? ' ' : value, look.Style);
            float advance = value == '\t' ? face.Advance(' ') * 4 : face.Advance(value);
            // Of a hand with a colour of its own only the hand is drawn.
            if (value is not ('\r' or >= 0x1F3FB and <= 0x1F3FF))
                glyphs.Add(new Glyph { Face = face, Rune = value, Source = i, Advance = advance * look.Size, Look = look });
            HasOwnColors |= look.Color != null;
            i += units;
        }
    }

    static bool IsLetter(int rune) => rune < 0x2E80 && char.IsLetter((char)rune);

    void Break()
    {
        lines.Clear();
        PartsWord = false;
        float limit = settings.Wrap && box.x > 0 ? box.x + 0.01f : float.MaxValue;
        int first = 0, lastBreak = -1;
        float width = 0;
        for (int i = 0; i < glyphs.Count; i++)
        {
            int rune = glyphs[i].Rune;
            if (rune == '\n')
            {
                AddLine(first, i);
                first = i + 1;
                lastBreak = -1;
                width = 0;
                continue;
            }
            if (i > first && MayBreak(glyphs[i - 1].Rune, rune)) lastBreak = i;
            width += glyphs[i].Advance;
            if (width <= limit || i == first || rune == ' ') continue;

            bool isBetweenWords = lastBreak > first;
            int end = isBetweenWords ? lastBreak : i;
            PartsWord |= !isBetweenWords;
            AddLine(first, end, wrapped: true);
            first = end;
            lastBreak = -1;
            i = end - 1;
            width = 0;
        }
        AddLine(first, glyphs.Count);
    }

    static bool MayBreak(int left, int right)
    {
        if (right == ' ') return false;
        if (left == ' ' || left == '-') return true;
        if (left < 0x2E80 && right < 0x2E80) return false;
        return !(right < 0xFFFF && NeverFirst.Contains((char)right)) && !(left < 0xFFFF && NeverLast.Contains((char)left));
    }

    void AddLine(int first, int end, bool wrapped = false)
    {
        int last = end;
        while (wrapped && last > first && glyphs[last - 1].Rune == ' ') last--;
        float width = 0;
        int size = first < end ? 0 : Math.Max(1, settings.Size);
        for (int i = first; i < last; i++) width += glyphs[i].Advance;
        for (int i = first; i < end; i++) size = Math.Max(size, glyphs[i].Look.Size);
        lines.Add(new Line(first, end, width, 0, 0, size));
    }

    void Place()
    {
        float spacing = settings.LineSpacing == 0 ? 1 : settings.LineSpacing;
        float height = 0, widest = 0;
        for (int i = 0; i < lines.Count; i++)
        {
            float next = height + (Font.Ascent + Font.Descent) * lines[i].Size * (i == 0 ? 1 : spacing);
            if (settings.Truncate && i > 0 && next > box.y + 0.5f)
            {
                lines.RemoveRange(i, lines.Count - i);
                break;
            }
            height = next;
            widest = MathF.Max(widest, lines[i].Width);
        }
        Size = new Vector2(widest, height);

        float alongX = (int)settings.Align % 3 * 0.5f, fromTop = (int)settings.Align / 3 * 0.5f;
        float y = box.y - (box.y - height) * fromTop;
        Span<Glyph> all = System.Runtime.InteropServices.CollectionsMarshal.AsSpan(glyphs);
        for (int i = 0; i < lines.Count; i++)
        {
            Line line = lines[i];
            y -= (Font.Ascent + Font.Descent) * line.Size * (i == 0 ? 1 : spacing);
            float x = (box.x - line.Width) * alongX;
            lines[i] = line with { Left = x, Base = y + Font.Descent * line.Size };
            for (int g = line.First; g < line.End; g++)
            {
                all[g].X = x;
                x += all[g].Advance;
            }
        }
    }

    /// <summary>Where a text mark stands before this character, on the base line; seen from the box's lower left.</summary>
    public Vector2 CaretAt(int index)
    {
        foreach (Line line in lines)
        {
            for (int g = line.First; g < line.End; g++)
                if (glyphs[g].Source >= index) return new Vector2(glyphs[g].X, line.Base);
            bool isLast = line == lines[^1];
            if (isLast || line.End < glyphs.Count && glyphs[line.End].Rune == '\n' && glyphs[line.End].Source >= index)
                return new Vector2(line.First < line.End ? glyphs[line.End - 1].X + glyphs[line.End - 1].Advance : line.Left, line.Base);
        }
        return default;
    }

    /// <summary>The character before which a tap at this point puts the text mark.</summary>
    public int IndexAt(Vector2 point)
    {
        if (lines.Count == 0) return 0;
        Line line = lines[^1];
        foreach (Line one in lines)
            if (point.y >= one.Base - Font.Descent * one.Size) { line = one; break; }
        for (int g = line.First; g < line.End; g++)
            if (point.x < glyphs[g].X + glyphs[g].Advance / 2) return glyphs[g].Source;
        return line.End < glyphs.Count ? glyphs[line.End].Source : text.Length;
    }

    /// <summary>Adds the glyphs, the box's lower left at this point. Pixels per unit decides how sharp they are made.</summary>
    public void Build(MeshBuilder mesh, Vector2 lowerLeft, float pixelsPerUnit)
    {
        BuildCount++;
        float sharp = MathF.Max(0.01f, pixelsPerUnit * Drawing.Density);
        images.Clear();
        foreach (Line line in lines)
            for (int g = line.First; g < line.End; g++)
                images.Add(glyphs[g].Rune <= ' '
                    ? default
                    : GlyphStore.Get(
                        glyphs[g].Face,
                        glyphs[g].Rune,
                        MathF.Min(GlyphStore.LargestSize, glyphs[g].Look.Size * sharp),
                        glyphs[g].Look.Style));

        // Glyphs of one page together: usually there is one.
        Texture page = images.Find(i => i.Page is not null).Page;
        while (page is not null)
        {
            Texture next = null;
            mesh.Use(page);
            int at = 0;
            foreach (Line line in lines)
            {
                float baseY = MathF.Round((lowerLeft.y + line.Base) * sharp);
                for (int g = line.First; g < line.End; g++, at++)
                {
                    GlyphImage image = images[at];
                    if (image.Page is null) continue;
                    if (!ReferenceEquals(image.Page, page)) { next = image.Page; continue; }
                    images[at] = default;
                    AddGlyph(mesh, glyphs[g], image, lowerLeft.x, baseY, sharp);
                }
            }
            page = next;
        }
    }

    void AddGlyph(MeshBuilder mesh, in Glyph glyph, in GlyphImage image, float left, float baseY, float sharp)
    {
        // Whole pixels between glyphs keep each as crisp as it was drawn.
        float penX = MathF.Round((left + glyph.X) * sharp);
        float grow = MathF.Max(1, glyph.Look.Size * sharp / GlyphStore.LargestSize), unit = 1 / sharp;
        var at = new Rect((penX + image.Left * grow) * unit, (baseY + image.Bottom * grow) * unit, image.Width * grow * unit,
            image.Height * grow * unit);
        Color32 color = settings.Color;
        if (glyph.Look.Color is { } own) color = own with { a = (byte)(own.a * color.a / 255) };
        mesh.AddQuad(at, image.Uv, color);
    }
}
