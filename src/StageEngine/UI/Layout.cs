namespace StageEngine;

/// <summary>Arranges what has changed: late in each frame, deepest first, or at once on request.</summary>
public static class Layout
{
    /// <summary>Sizes settle in two or three rounds; two fitters that contradict each other never would.</summary>
    const int MostRounds = 12;
    static List<UiRect> queue = [], batch = [];

    /// <summary>A row that is longer than its room becomes smaller as a whole, any other gets its full size. Returns the scale.</summary>
    public static float Shrink(Transform row, float length, float room)
    {
        float scale = length > room ? room / length : 1;
        row.LocalScale = new Vector3(scale, scale, 1);
        return scale;
    }

    /// <summary>Arranges this rect and all below it now, so that sizes can be read in the same call.</summary>
    public static void RebuildNow(UiRect rect)
    {
        if (rect == null) return;
        QueueTree(rect);
        RebuildQueued();
    }

    static void QueueTree(UiRect rect)
    {
        Queue(rect);
        for (int i = 0; i < rect.ChildCount; i++) if (rect.Child(i) is UiRect child) QueueTree(child);
    }

    static void Queue(UiRect rect)
    {
        if (rect.layoutQueued || rect.layout is null && rect.fitter is null && rect.aspect is null) return;
        rect.layoutQueued = true;
        queue.Add(rect);
    }

    /// <summary>The rect or what it shows has another size: it may have to be fitted, and those above arranged.</summary>
    internal static void Changed(UiRect rect)
    {
        Queue(rect);
        for (Transform t = rect.Parent; t is UiRect above && (above.layout is not null || above.fitter is not null); t = t.Parent)
            Queue(above);
    }

    internal static void RebuildQueued()
    {
        for (int round = 0; round < MostRounds && queue.Count > 0; round++)
        {
            (queue, batch) = (batch, queue);
            if (batch.Count > 1) batch.Sort(static (a, b) => Depth(b) - Depth(a));
            foreach (UiRect rect in batch) rect.layoutQueued = false;
            foreach (UiRect rect in batch)
            {
                if (rect == null) continue;
                rect.aspect?.Apply();
                rect.fitter?.Apply();
                rect.layout?.Arrange();
            }
            batch.Clear();
        }
        foreach (UiRect rect in queue) rect.layoutQueued = false;
        queue.Clear();
    }

    internal static void Reset()
    {
        queue.Clear();
        batch.Clear();
    }

    static int Depth(Transform t)
    {
        int depth = 0;
        for (; t is not null; t = t.Parent) depth++;
        return depth;
    }

    /// <summary>What it asks for itself, else what its layout or its picture or text needs.</summary>
    public static Vector2 Preferred(UiRect rect)
    {
        Vector2 size =
            rect.layout is not null ? rect.layout.Preferred
            : rect.graphic is not null ? rect.graphic.Preferred
            : rect.WishedSize;
        if (rect.item is { } item)
        {
            if (item.Preferred.x > 0) size.x = item.Preferred.x;
            if (item.Preferred.y > 0) size.y = item.Preferred.y;
        }
        return size;
    }

    /// <summary>
    /// The least it can do with: what it says itself, else what its layout needs. A picture or a text can do with nothing.
    /// </summary>
    public static Vector2 Least(UiRect rect)
    {
        Vector2 size = rect.layout is not null ? rect.layout.Preferred : Vector2.zero;
        if (rect.item is not { } item) return size;
        return new Vector2(item.Least.x > 0 ? item.Least.x : size.x, item.Least.y > 0 ? item.Least.y : size.y);
    }
}

public enum LayoutAxis { Horizontal, Vertical }

/// <summary>Places its active children, whatever scale they play with. Switched off, it leaves them where they are.</summary>
[Requires(typeof(UiRect))]
public abstract class LayoutGroup : Component
{
    static readonly Stack<List<UiRect>> lists = new();
    Vector4 padding;
    TextAlign align;
    bool shrinks, isTooWide, isTooHigh;

    /// <summary>
    /// Children that need more room than there is become smaller together. A grid that may choose its columns takes those that keep them
    /// largest.
    /// </summary>
    public bool Shrinks { get => shrinks; set { shrinks = value; Refresh(); } }
    /// <summary>Left, bottom, right, top.</summary>
    public Vector4 Padding { get => padding; set { padding = value; Refresh(); } }
    /// <summary>Where the children stand when there is room to spare.</summary>
    public TextAlign Align { get => align; set { align = value; Refresh(); } }

    protected override void OnEnabled()
    {
        Rect.layout = this;
        Refresh();
    }
    protected override void OnDisabled() { if (ReferenceEquals(Rect.layout, this)) Rect.layout = null; }

    private protected void Refresh() { if (Rect is { } rect) Layout.Changed(rect); }

    /// <summary>From the left or the top: 0, 0.5 or 1. What has to shrink does so towards the pivot.</summary>
    private protected Vector2 AlignPart =>
        new(isTooWide ? Rect.Pivot.x : (int)align % 3 * 0.5f, isTooHigh ? 1 - Rect.Pivot.y : (int)align / 3 * 0.5f);
    private protected Vector2 PaddingSize => new(padding.x + padding.z, padding.y + padding.w);

    internal Vector2 Preferred
    {
        get
        {
            List<UiRect> children = Children();
            Vector2 size = Measure(children) + PaddingSize;
            Return(children);
            return size;
        }
    }

    internal void Arrange()
    {
        List<UiRect> children = Children();
        if (shrinks)
        {
            Vector2 part = PartsOfRoom(Measure(children));
            (isTooWide, isTooHigh) = (part.x > 1, part.y > 1);
            Layout.Shrink(Rect, MathF.Max(part.x, part.y), 1);
        }
        if (children.Count > 0) Arrange(children);
        Return(children);
    }

    /// <summary>More than 1 when the content needs more than there is.</summary>
    private protected Vector2 PartsOfRoom(Vector2 content)
    {
        Vector2 needed = content + PaddingSize, room = Rect.Size;
        return new(needed.x / room.x, needed.y / room.y);
    }

    private protected abstract Vector2 Measure(List<UiRect> children);
    private protected abstract void Arrange(List<UiRect> children);

    List<UiRect> Children()
    {
        if (!lists.TryPop(out List<UiRect> children)) children = [];
        UiRect rect = Rect;
        for (int i = 0; i < rect.ChildCount; i++)
            if (rect.Child(i) is UiRect child && child.Object.Active && child.item is not { Ignore: true }) children.Add(child);
        return children;
    }

    static void Return(List<UiRect> children)
    {
        children.Clear();
        lists.Push(children);
    }

    /// <summary>Measured from the upper left corner.</summary>
    private protected static void Put(UiRect child, float left, float top, Vector2 size)
    {
        Vector2 pivot = child.Pivot;
        child.Place(new Vector2(0, 1), new Vector2(left + size.x * pivot.x, -top - size.y * (1 - pivot.y)), size);
    }
}

public sealed class GridLayout : LayoutGroup
{
    Vector2 cellSize = new(100, 100), spacing;
    LayoutAxis startAxis;
    int columns;

    public Vector2 CellSize { get => cellSize; set { cellSize = value; Refresh(); } }
    public Vector2 Spacing { get => spacing; set { spacing = value; Refresh(); } }
    /// <summary>Which way the cells are filled first.</summary>
    public LayoutAxis StartAxis { get => startAxis; set { startAxis = value; Refresh(); } }
    /// <summary>0 for as many as fit.</summary>
    public int Columns { get => columns; set { columns = value; Refresh(); } }

    (int Columns, int Rows) Shape(int count)
    {
        if (count == 0) return (0, 0);
        if (columns > 0) return (Math.Min(columns, count), Rounded(count, columns));
        Vector2 room = Rect.Size - PaddingSize;
        int across = Fitting(room.x, cellSize.x, spacing.x, count), down = Fitting(room.y, cellSize.y, spacing.y, count);
        (int, int) shape = startAxis == LayoutAxis.Horizontal ? (across, Rounded(count, across)) : (Rounded(count, down), down);
        if (!Shrinks || Needed(shape) <= 1) return shape;
        return Enumerable.Range(1, count).Select(i => (i, Rounded(count, i))).MinBy(Needed);

        float Needed((int, int) any)
        {
            Vector2 part = PartsOfRoom(SizeOf(any));
            return MathF.Max(part.x, part.y);
        }
    }

    static int Rounded(int count, int by) => (count + by - 1) / by;
    static int Fitting(float room, float cell, float gap, int count) =>
        cell + gap <= 0 ? count : Math.Clamp((int)MathF.Floor((room + gap + 0.001f) / (cell + gap)), 1, count);

    Vector2 SizeOf((int Columns, int Rows) shape) =>
        new(MathF.Max(0, shape.Columns * (cellSize.x + spacing.x) - spacing.x),
            MathF.Max(0, shape.Rows * (cellSize.y + spacing.y) - spacing.y));

    private protected override Vector2 Measure(List<UiRect> children) => SizeOf(Shape(children.Count));

    private protected override void Arrange(List<UiRect> children)
    {
        var shape = Shape(children.Count);
        Vector2 spare = (Rect.Size - PaddingSize - SizeOf(shape)) * AlignPart;
        for (int i = 0; i < children.Count; i++)
        {
            (int row, int column) = startAxis == LayoutAxis.Horizontal ? Math.DivRem(i, shape.Columns) : (i % shape.Rows, i / shape.Rows);
            Put(children[i], Padding.x + spare.x + column * (cellSize.x + spacing.x),
                Padding.w + spare.y + row * (cellSize.y + spacing.y), cellSize);
        }
    }
}

public sealed class LineLayout : LayoutGroup
{
    LayoutAxis axis;
    float spacing;
    bool controlsSize, expands;

    public LayoutAxis Axis { get => axis; set { axis = value; Refresh(); } }
    public float Spacing { get => spacing; set { spacing = value; Refresh(); } }
    /// <summary>Children get the size they prefer along the line and the whole width across it; else they keep their own.</summary>
    public bool ControlsSize { get => controlsSize; set { controlsSize = value; Refresh(); } }
    /// <summary>Shares room that is left among the children.</summary>
    public bool Expands { get => expands; set { expands = value; Refresh(); } }

    bool IsRow => axis == LayoutAxis.Horizontal;
    float Along(Vector2 v) => IsRow ? v.x : v.y;
    float Across(Vector2 v) => IsRow ? v.y : v.x;
    Vector2 Both(float along, float across) => IsRow ? new(along, across) : new(across, along);

    Vector2 Wanted(UiRect child) => controlsSize ? Layout.Preferred(child) : child.Size;

    private protected override Vector2 Measure(List<UiRect> children)
    {
        float along = MathF.Max(0, children.Count - 1) * spacing, across = 0;
        foreach (UiRect child in children)
        {
            Vector2 size = Wanted(child);
            along += Along(size);
            across = MathF.Max(across, Across(size));
        }
        return Both(along, across);
    }

    private protected override void Arrange(List<UiRect> children)
    {
        Vector2 room = Rect.Size - PaddingSize, part = AlignPart;
        float spare = Along(room) - Along(Measure(children));
        float share = expands && spare > 0 ? spare / children.Count : 0;
        float at = IsRow ? Padding.x : Padding.w;
        if (share == 0) at += spare * Along(part);
        float side = IsRow ? Padding.w : Padding.x;

        foreach (UiRect child in children)
        {
            Vector2 wanted = Wanted(child);
            float length = Along(wanted), slot = length + share;
            float across = controlsSize ? Across(room) : Across(wanted);
            Vector2 size = controlsSize ? Both(slot, across) : child.Size;
            float start = controlsSize ? at : at + share * Along(part), off = side + (Across(room) - across) * Across(part);
            Put(child, IsRow ? start : off, IsRow ? off : start, size);
            at += slot + spacing;
        }
    }
}

/// <summary>Tells the layout above what this child wants.</summary>
[Requires(typeof(UiRect))]
public sealed class LayoutItem : Component
{
    Vector2 preferred, least;
    bool ignore;

    /// <summary>0 leaves an axis to the content.</summary>
    public Vector2 Preferred { get => preferred; set { preferred = value; Refresh(); } }
    public Vector2 Least { get => least; set { least = value; Refresh(); } }
    /// <summary>The layout passes over it.</summary>
    public bool Ignore { get => ignore; set { ignore = value; Refresh(); } }

    protected override void OnEnabled()
    {
        Rect.item = this;
        Refresh();
    }
    protected override void OnDisabled()
    {
        if (ReferenceEquals(Rect.item, this)) Rect.item = null;
        Refresh();
    }
    void Refresh() { if (Rect is { } rect) Layout.Changed(rect); }
}

/// <summary>Gives a rect the size that its content needs.</summary>
[Requires(typeof(UiRect))]
public sealed class SizeFitter : Component
{
    bool width, height;
    public bool Width { get => width; set { width = value; Refresh(); } }
    public bool Height { get => height; set { height = value; Refresh(); } }

    public Vector2 Wanted => Layout.Preferred(Rect);

    protected override void OnEnabled()
    {
        Rect.fitter = this;
        Refresh();
    }
    protected override void OnDisabled() { if (ReferenceEquals(Rect.fitter, this)) Rect.fitter = null; }
    void Refresh() { if (Rect is { } rect) Layout.Changed(rect); }

    internal void Apply()
    {
        // The height of a text depends on its width, so that comes first.
        if (width) Rect.SetSize(Rect.Size with { x = Wanted.x });
        if (height) Rect.SetSize(Rect.Size with { y = Wanted.y });
    }
}

public enum AspectMode { None, WidthFromHeight, HeightFromWidth, FitInParent, FillParent }

/// <summary>Keeps width to height in one ratio.</summary>
[Requires(typeof(UiRect))]
public sealed class AspectFitter : Component
{
    AspectMode mode;
    float ratio = 1;
    public AspectMode Mode { get => mode; set { mode = value; Apply(); } }
    public float Ratio { get => ratio; set { ratio = value; Apply(); } }

    protected override void OnEnabled()
    {
        Rect.aspect = this;
        Apply();
    }
    protected override void OnDisabled() { if (ReferenceEquals(Rect.aspect, this)) Rect.aspect = null; }

    internal void Apply()
    {
        if (mode == AspectMode.None || !(ratio > 0) || Rect is not { } rect) return;
        Vector2 size = rect.Size;
        if (mode == AspectMode.WidthFromHeight) rect.SetSize(new Vector2(size.y * ratio, size.y));
        else if (mode == AspectMode.HeightFromWidth) rect.SetSize(new Vector2(size.x, size.x / ratio));
        else if (rect.Parent is UiRect parent)
        {
            // Stretched anchors, so that it hears when the parent changes.
            rect.AnchorMin = Vector2.zero;
            rect.AnchorMax = Vector2.one;
            rect.AnchoredPosition = Vector2.zero;
            Vector2 room = parent.Size;
            bool byHeight = room.x / room.y > ratio == (mode == AspectMode.FitInParent);
            rect.SetSize(byHeight ? new Vector2(room.y * ratio, room.y) : new Vector2(room.x, room.x / ratio));
        }
    }
}
