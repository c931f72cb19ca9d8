/*
 * Keeps an index into Options and shows that option's text in the caption. A click builds the list
 * anew under the root canvas: a transparent button over the whole area that closes it, a shadow, a
 * scrolling panel and a button for each option. A chosen row closes the list and sets Value, which
 * raises Changed if the index differs. Closing destroys the list, so changed Options appear in it
 * only at the next opening.
 */
namespace StageEngine;

/// <summary>One of several choices. A tap opens the list over everything else; a tap beside it closes it.</summary>
public sealed class Dropdown : Selectable, IPointerClick
{
    /// <summary>
    /// A longer list is cut to this height and scrolls.
    /// </summary>
    const float LongestList = 420;
    int value;
    Text caption;
    /// <summary>
    /// Set only while the list is open; this is how a click knows whether to open or close.
    /// </summary>
    SceneObject list;

    public List<string> Options { get; } = [];
    public Text Caption { get => caption; set { caption = value; ShowChoice(); } }
    public int Value { get => value; set => Set(value, true); }
    public UiEvent<int> Changed { get; } = new();

    public void SetSilently(int value) => Set(value, false);

    void Set(int wanted, bool tell)
    {
        // Without options the number is kept as it is, so a value may be set before the options
        // are filled in.
        if (Options.Count > 0) wanted = Math.Clamp(wanted, 0, Options.Count - 1);
        // The caption is written even when the index stays, since the text behind it may have
        // changed; nobody is told.
        if (value == wanted) { ShowChoice(); return; }
        // Stored before Changed is raised, so that handlers read the new Value.
        value = wanted;
        ShowChoice();
        if (tell) Changed.Raise(wanted);
    }

    /// <summary>After <see cref="Options"/> changed.</summary>
    public void ShowChoice() { if (caption != null && value >= 0 && value < Options.Count) caption.Value = Options[value]; }

    protected override void OnFirstFrame() => ShowChoice();

    protected override void OnDisabled()
    {
        base.OnDisabled();
        // The list hangs under the root canvas, not under this object, and would stay on the
        // screen without this.
        Close();
    }

    public void OnPointerClick(PointerEvent e)
    {
        if (!CanBeUsed || Options.Count == 0) return;
        if (list == null) Open(); else Close();
    }

    public void Close()
    {
        if (list != null) Destroy(list);
        list = null;
    }

    void Open()
    {
        UiRect root = Canvas.Above(Transform).RootCanvas.Rect;
        list = Part("Dropdown list", root, typeof(Canvas), typeof(PointerCaster), typeof(Image), typeof(Button));
        Stretch(list.Rect);
        Canvas canvas = list.Get<Canvas>();
        canvas.OverrideSorting = true;
        canvas.SortingLayer = Canvas.Above(Transform).SortingLayer;
        // The list sorts on its own, high in the field's layer, so it does not depend on where the
        // field stands in the tree.
        canvas.Order = 30000;
        // Invisible, but a graphic is touched all the same, so taps beside the panel reach the
        // closing button.
        list.Get<Image>().Color = Color.clear;
        list.Get<Button>().Clicked.Add(Close);

        float row = MathF.Max(Rect.Size.y, 48);
        // The 16 are the viewport's insets of 8 above and below: three rows of 48 ask for 160.
        UiRect panel = PlacePanel(row * Options.Count + 16);
        ScrollView view = panel.Get<ScrollView>();
        view.Horizontal = false;
        view.Movement = ScrollMovement.Clamped;
        view.Viewport = Part("Viewport", panel, typeof(RectMask)).Rect;
        Stretch(view.Viewport);
        (view.Viewport.OffsetMin, view.Viewport.OffsetMax) = (new(8, 8), new(-8, -8));

        UiRect content = view.Content = Part("Content", view.Viewport).Rect;
        (content.AnchorMin, content.AnchorMax, content.Pivot) = (new(0, 1), new(1, 1), new(0.5f, 1));
        content.SizeDelta = new(0, row * Options.Count);
        // Starts with the chosen row at the top, as far as the content reaches. With ten rows of
        // 48 in a viewport of 404, row 5 asks for 240 but gets 76, the end of the list.
        content.AnchoredPosition = new(0, Math.Clamp(value * row, 0, MathF.Max(0, content.SizeDelta.y - view.Viewport.Size.y)));
        for (int i = 0; i < Options.Count; i++) AddRow(content, i, row);
    }

    /// <summary>Under the field, or over it where there is more room.</summary>
    UiRect PlacePanel(float height)
    {
        Span<Vector3> corners = stackalloc Vector3[4];
        Rect.WorldCorners(corners);
        // The field's lower left and upper right corners, in the list's own space, where the panel
        // is placed.
        Vector2 low = list.Transform.ToLocalPoint(corners[0]), high = list.Transform.ToLocalPoint(corners[2]);
        Rect screen = list.Rect.LocalRect;
        // Of the 12, 4 are the gap to the field and 8 stay free at the edge of the screen.
        float below = low.y - screen.yMin - 12, above = screen.yMax - high.y - 12;
        // Below is preferred if the capped height fits or there is no more room above. A wish of
        // 600 counts as 420: with 300 below and 500 above it opens above at 420; with 300 below
        // and 200 above it opens below, cut to 300.
        bool isBelow = below >= MathF.Min(height, LongestList) || below >= above;
        height = MathF.Min(MathF.Min(height, LongestList), isBelow ? below : above);

        UiRect panel = Part("Panel", list.Rect, typeof(Image), typeof(ScrollView)).Rect;
        // The pivot lies on the edge next to the field, so the position fixes that edge and the
        // panel grows away from it.
        panel.Pivot = new(0, isBelow ? 1 : 0);
        panel.SizeDelta = new(high.x - low.x, height);
        panel.LocalPosition = new(low.x, isBelow ? low.y - 4 : high.y + 4);
        Dress(panel.Get<Image>(), Color.white);
        Image shadow = Part("Shadow", list.Rect, typeof(Image)).Get<Image>();
        Dress(shadow, new Color(0.2f, 0.25f, 0.36f, 0.25f));
        shadow.CatchesPointer = false;
        (shadow.Rect.Pivot, shadow.Rect.SizeDelta) = (panel.Pivot, panel.SizeDelta);
        shadow.Rect.LocalPosition = panel.LocalPosition - new Vector3(0, 6);
        // Made after the panel, but it has to be drawn before it to lie underneath.
        shadow.Transform.SetFirst();
        return panel;
    }

    /// <summary>In the shape of the field itself.</summary>
    void Dress(Image image, Color color)
    {
        image.Color = color;
        if (TargetGraphic is Image own) (image.Sprite, image.Type) = (own.Sprite, own.Type);
    }

    void AddRow(UiRect content, int index, float height)
    {
        SceneObject row = Part(Options[index], content, typeof(Image), typeof(Button));
        UiRect rect = row.Rect;
        (rect.AnchorMin, rect.AnchorMax, rect.Pivot) = (new(0, 1), new(1, 1), new(0.5f, 1));
        rect.SizeDelta = new(0, height);
        rect.AnchoredPosition = new(0, -height * index);
        // Rows other than the chosen one are fully transparent and still take the tap.
        Dress(row.Get<Image>(), new Color(0.3f, 0.64f, 1, index == value ? 0.25f : 0));
        // Closed first, so that handlers of Changed find the list already gone.
        row.Get<Button>().Clicked.Add(() => { Close(); Value = index; });

        Text text = Part("Text", rect, typeof(Text)).Get<Text>();
        Stretch(text.Rect);
        (text.Rect.OffsetMin, text.Rect.OffsetMax) = (new(16, 0), new(-16, 0));
        text.Value = Options[index];
        text.Align = TextAlign.MiddleLeft;
        // Otherwise the text would lie over the row's button and catch the pointer itself.
        text.CatchesPointer = false;
        if (caption == null) text.Color = Color.black;
        else (text.Font, text.Size, text.Color, text.Style) = (caption.Font, caption.Size, caption.Color, caption.Style);
    }

    SceneObject Part(string name, UiRect parent, params Type[] components)
    {
        var part = new SceneObject(name, [typeof(UiRect), .. components]) { Layer = Object.Layer };
        part.Transform.SetParent(parent, false);
        return part;
    }

    /// <summary>
    /// With the anchors in the parent's corners and no extra size, the rect follows its parent.
    /// Insets have to be set after this call, which resets them.
    /// </summary>
    static void Stretch(UiRect rect)
    {
        (rect.AnchorMin, rect.AnchorMax) = (Vector2.zero, Vector2.one);
        rect.SizeDelta = rect.AnchoredPosition = Vector2.zero;
    }
}
