namespace StageEngine;

/// <summary>Text in a box. Widths are measured at once and without wrapping, with the glyphs that will be drawn.</summary>
public sealed class Text : Graphic
{
    const float Endless = 1e6f;
    /// <summary>Rich colours stand in the mesh, so the text's own colour has to as well.</summary>
    static bool HasTags(string text) => text.Contains('<');

    readonly TextLayout layout = new();
    string value = "";
    Font font;
    int size = 24, minSize = 10, maxSize = 40;
    FontStyle style;
    TextAlign align;
    bool wrap = true, truncate, bestFit, richText = true;
    float lineSpacing = 1;
    int generation;

    public string Value
    {
        get => value;
        set
        {
            value ??= "";
            if (this.value == value) return;
            this.value = value;
            Changed();
        }
    }
    public Font Font { get => font; set { if (ReferenceEquals(font, value)) return; font = value; Changed(); } }
    public int Size { get => size; set { if (size == value) return; size = value; Changed(); } }
    public FontStyle Style { get => style; set { if (style == value) return; style = value; Changed(); } }
    public TextAlign Align { get => align; set { if (align == value) return; align = value; MarkDirty(); } }
    public bool Wrap { get => wrap; set { if (wrap == value) return; wrap = value; Changed(); } }
    public bool Truncate { get => truncate; set { if (truncate == value) return; truncate = value; MarkDirty(); } }
    /// <summary>
    /// Draws at the largest size from <see cref="MaxSize"/> down to <see cref="MinSize"/> that fits without parting a word;
    /// <see cref="Size"/> stays as set.
    /// </summary>
    public bool BestFit { get => bestFit; set { if (bestFit == value) return; bestFit = value; MarkDirty(); } }
    public int MinSize { get => minSize; set { minSize = value; MarkDirty(); } }
    public int MaxSize { get => maxSize; set { maxSize = value; MarkDirty(); } }
    public float LineSpacing { get => lineSpacing; set { if (lineSpacing == value) return; lineSpacing = value; Changed(); } }
    public bool RichText { get => richText; set { if (richText == value) return; richText = value; Changed(); } }

    /// <summary>Of the widest line, were nothing wrapped.</summary>
    public float PreferredWidth => TextLayout.PreferredWidth(value, Settings(size));
    internal float WidthOf(string part) => TextLayout.PreferredWidth(part, Settings(size));
    /// <summary>Of all lines at the present width.</summary>
    public float PreferredHeight => HeightAt(Rect.Size.x);

    /// <summary>Of all lines, were the box that wide.</summary>
    public float HeightAt(float width)
    {
        layout.Set(value, Settings(size) with { Truncate = false }, new Vector2(wrap ? width : Endless, Endless));
        return layout.Size.y;
    }

    internal override Vector2 Preferred => new(PreferredWidth, PreferredHeight);

    /// <summary>The lower end of the text mark before this character, and the reverse; in local space.</summary>
    internal Vector2 CaretAt(int index)
    {
        Rect box = Rect.LocalRect;
        layout.Set(value, Settings(size), box.Size);
        return layout.CaretAt(index) + new Vector2(box.x, box.y);
    }
    internal int IndexAt(Vector2 local)
    {
        Rect box = Rect.LocalRect;
        layout.Set(value, Settings(size), box.Size);
        return layout.IndexAt(local - new Vector2(box.x, box.y));
    }

    protected override bool BuildsInColor => richText && HasTags(value);
    private protected override bool IsStale => generation != TextLayout.Generation;

    /// <summary>No character is wider than two of the usual ones.</summary>
    private protected override Area Room
    {
        get
        {
            Rect box = Rect.LocalRect;
            float letter = MathF.Max(size, bestFit ? maxSize : 0) * 2, all = value.Length * letter;
            float wide = wrap ? letter : all;
            float high = truncate
                ? letter
                : (value.AsSpan().Count('\n') + 2 + (wrap ? all / MathF.Max(letter, box.width) : 0)) * letter * lineSpacing;
            return new(box.xMin - wide, box.yMin - high, box.xMax + wide, box.yMax + high);
        }
    }

    TextSettings Settings(int atSize) =>
        new(font != null ? font : Font.Get("default"), atSize, style, BuildsInColor ? Color : Color.white, align, lineSpacing,
            richText, wrap, truncate);

    void Changed()
    {
        MarkDirty();
        if (Rect is not null) Layout.Changed(Rect);
    }

    public override void MakeRoom()
    {
        const int WordLength = 4;
        MakeRoom(WordLength);
        layout.MakeRoom(WordLength);
    }

    protected override void BuildMesh(MeshBuilder mesh)
    {
        generation = TextLayout.Generation;
        if (value.Length == 0) return;
        Rect box = Rect.LocalRect;
        layout.Set(value, Settings(bestFit ? FittingSize(box.Size) : size), box.Size);
        layout.Build(mesh, new Vector2(box.xMin, box.yMin), PixelsPerUnit());
    }

    int FittingSize(Vector2 box)
    {
        int low = Math.Max(1, minSize), high = Math.Max(low, maxSize);
        LayOut(low);
        // Only a word that is too long at every size.
        bool mayPartWords = layout.PartsWord;
        while (low < high)
        {
            int middle = (low + high + 1) / 2;
            LayOut(middle);
            bool fits = layout.Size.y <= box.y + 0.5f && layout.Size.x <= box.x + 0.5f;
            if (fits && (mayPartWords || !layout.PartsWord)) low = middle;
            else high = middle - 1;
        }
        return low;

        void LayOut(int atSize) =>
            layout.Set(value, Settings(atSize) with { Truncate = false }, new Vector2(wrap ? box.x : Endless, Endless));
    }

    /// <summary>An enlarged text gets finer glyphs; one that is just popping up from nothing must not get coarse ones.</summary>
    float PixelsPerUnit()
    {
        if (Canvas.Above(Rect) is not { } canvas) return 1;
        float own = MathF.Abs(Rect.WorldScale.y), whole = canvas.RootCanvas.Rect.WorldScale.y;
        float enlarged = whole > 0 ? Math.Clamp(own / whole, 1, 4) : 1;
        return canvas.ScaleFactor * enlarged;
    }
}
