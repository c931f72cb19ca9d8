/*
 * Moves a floating window with the pointer and tells single from double clicks. Drag steps go
 * through DragRangeLimit, which keeps the window in its area. The release then decides: after a
 * drag it reports no click, otherwise it goes straight to Click or, when a double-click handler is
 * set, to CountClick, which holds the single click back. Drags rely on the canvas measures that
 * OnFirstFrame takes.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>
/// A floating window that can be dragged about inside its area, and clicked once or twice.
/// One that fills the screen stays where it is.
/// </summary>
public sealed class OnScreenUIDrag : Component, IPointerDown, IPointerUp, IBeginDrag, IDrag, IEndDrag
{
    const float WideScreen = 1.7777778f;

    public bool isInLiveMode;
    public Action<SceneObject> onClick, onDoubleClickAction;
    public float clickedInterval = 0.5f;

    /// <summary>
    /// Shared by all windows, so that a click on another one in between breaks up a double click.
    /// </summary>
    static SceneObject lastClicked;
    /// <summary>The whole canvas, unless the owner gives another area.</summary>
    Vector2? maxRect;
    Vector2 offset, screenSize, unitsPerPixel;
    bool isDrag;
    double lastClickedTime;
    int clickCount;

    protected override void OnFirstFrame()
    {
        Vector2 size = screenSize = Object.GetInParents<Canvas>().Rect.Size;
        // An area set before the first frame is kept.
        maxRect ??= size;
        // Live mode takes the largest 16:9 part of the canvas as the full screen: 1600 x 1200
        // gives 1600 x 900, and so does 2400 x 900.
        if (isInLiveMode)
            screenSize = size.x / size.y < WideScreen ? new Vector2(size.x, size.x / WideScreen) : new Vector2(size.y * WideScreen, size.y);
        unitsPerPixel = new Vector2(size.x / Platform.ScreenWidth, size.y / Platform.ScreenHeight);
    }

    public void SetMaxRectAndOffset(Vector2 size, Vector2 areaOffset)
    {
        maxRect = size;
        offset = areaOffset;
    }

    public void SetMaxRect(Vector2 size) => maxRect = size;
    public void SetOffset(Vector2 areaOffset) => offset = areaOffset;

    public void OnDoubleClick(Action<SceneObject> onDoubleClick, Action<SceneObject> onSingleClick)
    {
        onDoubleClickAction = onDoubleClick;
        onClick = onSingleClick;
    }

    /// <summary>The area extends right and down from the window's anchor.</summary>
    public void DragRangeLimit(Vector2 position)
    {
        Vector2 half = Rect.Size / 2, area = maxRect ?? Object.GetInParents<Canvas>().Rect.Size;
        // The limits hold for a window placed by its middle: 200 wide in an area of 1000 without
        // offset, x stays within 100 to 900.
        float x = Limit(position.x, half.x + offset.x, offset.x + area.x - half.x);
        // y falls downwards, hence the negative range: 100 high in an area of 500 gives -450 to
        // -50.
        float y = Limit(position.y, half.y - area.y - offset.y, -half.y - offset.y);
        Rect.AnchoredPosition = new Vector2(x, y);
    }

    // A window larger than its area has no room to move; it stays at the near edge.
    static float Limit(float value, float low, float high) => Math.Max(low, Math.Min(value, high));

    bool FillsScreen => Vector2.Distance(Object.getContentRectSize(), screenSize) < 0.00001f;

    public void OnPointerDown(PointerEvent e) { }

    public void OnBeginDrag(PointerEvent e)
    {
        if (FillsScreen) return;
        Log("Drag Begin");
        Transform.SetLast();
    }

    public void OnDrag(PointerEvent e)
    {
        if (FillsScreen) return;
        Log("Drag OnDrag");
        isDrag = true;
        // The pointer moves in screen pixels but the window in canvas units, so the step is scaled
        // first.
        DragRangeLimit(Rect.AnchoredPosition + e.Delta * unitsPerPixel);
    }

    public void OnEndDrag(PointerEvent e) => Log("Drag OnEndDrag");

    public void OnPointerUp(PointerEvent e)
    {
        if (isDrag)
        {
            Log("OnScreenUIDrag OnPointerUp 过滤单双击事件");
            isDrag = false;
        }
        else if (onDoubleClickAction != null) CountClick();
        else
        {
            Click();
            CSUtils.CLog.E(nameof(OnScreenUIDrag), "OnScreenUIDrag 没有注册onDoubleClickAction");
        }
    }

    static void Log(string text) => Platform.Log(LogKind.Log, text);

    void Click()
    {
        if (onClick == null) return;
        Log("OnScreenUIDrag OnPointerUp 触发单击事件");
        onClick(Object);
    }

    void CountClick()
    {
        double now = Time.RealNow;
        bool soon = now - lastClickedTime <= clickedInterval, same = ReferenceEquals(lastClicked, Object);
        // A quick click after one on another window starts a new count at 1.
        clickCount = soon && !same ? 1 : clickCount + 1;
        if (soon && same && clickCount >= 2)
        {
            DropWaits();
            clickCount = 0;
            Log("OnScreenUIDrag OnPointerUp 触发双击");
            onDoubleClickAction(Object);
        }
        else
        {
            // A single click is told only when the interval has passed without a second one; a
            // double click drops this wait before it can fire.
            After(clickedInterval, () =>
            {
                if (clickCount == 1) Click();
                clickCount = 0;
            });
        }
        lastClicked = Object;
        lastClickedTime = now;
    }
}
