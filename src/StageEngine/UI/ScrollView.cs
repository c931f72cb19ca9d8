namespace StageEngine;

public enum ScrollMovement { Unrestricted, Elastic, Clamped }

/// <summary>
/// Lets a finger push a content that is larger than its window. Whoever moves or resizes the content, the change
/// is reported once, late in the same frame.
/// </summary>
[Requires(typeof(UiRect))]
public class ScrollView : Component, IBeginDrag, IDrag, IEndDrag, IDragAhead
{
    /// <summary>Seconds in which most of the way back over the edge is done.</summary>
    const float ReturnTime = 0.1f;
    static readonly List<ScrollView> all = [];
    static readonly List<ScrollView> stepping = [];

    UiRect content, viewport;
    ScrollBar horizontalBar, verticalBar;
    bool isDragged;
    /// <summary>The newest one leads: others may rest or play on the same content.</summary>
    int finger;
    Vector2 dragFrom, contentFrom, lastPosition;
    (Vector2, Vector2, Vector2, UiRect) reported;

    public UiRect Content { get => content; set => content = value; }
    /// <summary>The window; the object's own rect unless set.</summary>
    public UiRect Viewport { get => viewport; set => viewport = value; }
    public bool Horizontal { get; set; } = true;
    public bool Vertical { get; set; } = true;
    public ScrollMovement Movement { get; set; } = ScrollMovement.Elastic;
    public bool Inertia { get; set; } = true;
    /// <summary>The part of the speed that is left after a second.</summary>
    public float Deceleration { get; set; } = 0.135f;
    /// <summary>UI units a second.</summary>
    [NotCopied] public Vector2 Velocity { get; set; }
    public ScrollBar HorizontalBar
    {
        get => horizontalBar;
        set => Join(ref horizontalBar, value, part => NormalizedPosition = NormalizedPosition with { x = part });
    }
    public ScrollBar VerticalBar
    {
        get => verticalBar;
        set => Join(ref verticalBar, value, part => NormalizedPosition = NormalizedPosition with { y = part });
    }
    public UiEvent<Vector2> Changed { get; } = new();

    UiRect Window => viewport != null ? viewport : Rect;

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled()
    {
        all.Remove(this);
        isDragged = false;
        Velocity = Vector2.zero;
    }
    internal static void Reset() => all.Clear();

    internal static void StepAll()
    {
        stepping.Clear();
        stepping.AddRange(all);
        foreach (ScrollView view in stepping)
        {
            if (!view.IsRunning) continue;
            try { view.LateStep(); }
            catch (Exception fault) { Platform.Log(LogKind.Exception, $"The scroll view '{view.Name}' failed: {fault.Message}", fault); }
        }
    }

    static void Join(ref ScrollBar place, ScrollBar bar, Action<float> moved)
    {
        if (place is not null) place.Moved = null;
        place = bar;
        if (bar is not null) bar.Moved = moved;
    }

    /// <summary>x 0 left to 1 right, y 0 bottom to 1 top.</summary>
    [NotCopied]
    public Vector2 NormalizedPosition
    {
        get
        {
            if (content == null) return Vector2.zero;
            Area window = WindowArea, area = ContentArea(window);
            return new(Part(window.Left, window.Right, area.Left, area.Right), Part(window.Bottom, window.Top, area.Bottom, area.Top));
        }
        set
        {
            if (content == null) return;
            Area window = WindowArea, area = ContentArea(window);
            MoveContent(
                content.AnchoredPosition
                    + new Vector2(Shift(value.x, window.Left, window.Right, area.Left, area.Right),
                        Shift(value.y, window.Bottom, window.Top, area.Bottom, area.Top)),
                true);
        }
    }

    static float Part(float window, float windowEnd, float area, float areaEnd)
    {
        float hidden = areaEnd - area - (windowEnd - window);
        return hidden <= 0.01f ? (window > area ? 1 : 0) : (window - area) / hidden;
    }

    /// <summary>Reckoned from the nearer edge: in a long list the numbers at the far one are too coarse.</summary>
    static float Shift(float part, float window, float windowEnd, float area, float areaEnd)
    {
        float hidden = areaEnd - area - (windowEnd - window);
        return part > 0.5f ? windowEnd + (1 - part) * hidden - areaEnd : window - part * hidden - area;
    }

    public void StopMovement() => Velocity = Vector2.zero;

    Area WindowArea => Area.Of(Window.LocalRect);

    /// <summary>The content seen from the window, and never smaller than it.</summary>
    Area ContentArea(in Area window)
    {
        Area area = ReferenceEquals(content.Parent, Window) && content.LocalRotation == Quaternion.identity ? Near() : Far();
        Vector2 pivot = content.Pivot;
        float spareX = window.Right - window.Left - (area.Right - area.Left),
            spareY = window.Top - window.Bottom - (area.Top - area.Bottom);
        if (spareX > 0) area = area with { Left = area.Left - spareX * pivot.x, Right = area.Right + spareX * (1 - pivot.x) };
        if (spareY > 0) area = area with { Bottom = area.Bottom - spareY * pivot.y, Top = area.Top + spareY * (1 - pivot.y) };
        return area;
    }

    /// <summary>Straight from the local values, each edge by itself: exact also for very long lists.</summary>
    Area Near()
    {
        Vector2 size = content.Size * (Vector2)content.LocalScale, pivot = content.Pivot;
        Vector3 at = content.LocalPosition;
        return new(at.x - size.x * pivot.x, at.y - size.y * pivot.y, at.x + size.x * (1 - pivot.x), at.y + size.y * (1 - pivot.y));
    }

    Area Far() => Area.Of(content.LocalRect).Through(content.ToWorld * Window.ToLocal);

    /// <summary>What would bring the content back to its limits if it were moved by this much.</summary>
    Vector2 WayBack(Vector2 by)
    {
        if (Movement == ScrollMovement.Unrestricted) return Vector2.zero;
        Area window = WindowArea, area = ContentArea(window);
        return new(Horizontal ? Back(window.Left, window.Right, area.Left + by.x, area.Right + by.x, false) : 0,
            Vertical ? Back(window.Bottom, window.Top, area.Bottom + by.y, area.Top + by.y, true) : 0);
    }

    static float Back(float windowFrom, float windowTo, float from, float to, bool endFirst)
    {
        float atStart = windowFrom - from, atEnd = windowTo - to;
        bool startOpen = atStart < -0.001f, endOpen = atEnd > 0.001f;
        if (endFirst ? endOpen : endOpen && !startOpen) return atEnd;
        return startOpen ? atStart : 0;
    }

    void MoveContent(Vector2 to, bool everyAxis = false)
    {
        Vector2 now = content.AnchoredPosition;
        if (!Horizontal && !everyAxis) to.x = now.x;
        if (!Vertical && !everyAxis) to.y = now.y;
        if (to != now) content.AnchoredPosition = to;
    }

    /// <summary>A finger on a gliding content holds it, and means nothing else.</summary>
    public void OnDragAhead(PointerEvent e)
    {
        if (Velocity.Length > 100) (e.canClick, e.HasStopped) = (false, true);
        Velocity = Vector2.zero;
    }

    public virtual void OnBeginDrag(PointerEvent e)
    {
        e.CarriesNothing = true;
        if (!IsRunning || content == null || !UiSpace.ScreenToLocal(Window, e.Position, e.PressCamera, out dragFrom)) return;
        contentFrom = lastPosition = content.AnchoredPosition;
        (isDragged, finger) = (true, e.Id);
    }

    public virtual void OnDrag(PointerEvent e)
    {
        if (!isDragged || e.Id != finger || content == null) return;
        if (!UiSpace.ScreenToLocal(Window, e.Position, e.PressCamera, out Vector2 at)) return;
        Vector2 to = contentFrom + at - dragFrom;
        Vector2 back = WayBack(to - content.AnchoredPosition);
        to += back;
        if (Movement == ScrollMovement.Elastic) to -= new Vector2(Stretch(back.x, Window.Size.x), Stretch(back.y, Window.Size.y));
        MoveContent(to);
    }

    /// <summary>Beyond the edge the content follows ever more slowly.</summary>
    static float Stretch(float beyond, float size) =>
        size <= 0 ? 0 : (1 - 1 / (MathF.Abs(beyond) * 0.55f / size + 1)) * size * MathF.Sign(beyond);

    public virtual void OnEndDrag(PointerEvent e) => isDragged = false;

    /// <summary>While true the content neither glides nor springs back; its changes are still reported.</summary>
    protected virtual bool HoldsStill => false;

    /// <summary>Once a frame after all callbacks: glides, springs back, then reports.</summary>
    protected virtual void LateStep()
    {
        if (content == null) return;
        float seconds = Time.RealDelta;
        if (seconds > 0 && !HoldsStill)
        {
            if (!isDragged) Glide(seconds);
            else if (Inertia) Velocity = Vector2.Lerp(Velocity, (content.AnchoredPosition - lastPosition) / seconds, seconds * 10);
        }
        lastPosition = content.AnchoredPosition;
        Report();
    }

    void Glide(float seconds)
    {
        Vector2 back = WayBack(Vector2.zero), speed = Velocity, to = content.AnchoredPosition;
        if (back == Vector2.zero && speed == Vector2.zero) return;
        Glide(ref to.x, ref speed.x, back.x, seconds);
        Glide(ref to.y, ref speed.y, back.y, seconds);
        // At its end a list stands still, and a tap there is a tap.
        Vector2 beyond = Movement == ScrollMovement.Clamped ? WayBack(to - content.AnchoredPosition) : Vector2.zero;
        Velocity = new(beyond.x == 0 ? speed.x : 0, beyond.y == 0 ? speed.y : 0);
        MoveContent(to + beyond);
    }

    void Glide(ref float at, ref float speed, float back, float seconds)
    {
        if (Movement == ScrollMovement.Elastic && back != 0)
        {
            // A spring without overshoot, solved for the length of this frame.
            float stiffness = 2 / ReturnTime, target = at + back, fade = MathF.Exp(-stiffness * seconds), push = speed - stiffness * back;
            at = target + (-back + push * seconds) * fade;
            speed = (speed - stiffness * push * seconds) * fade;
            if (MathF.Abs(at - target) < 0.05f && MathF.Abs(speed) < 5) (at, speed) = (target, 0);
            return;
        }
        speed = Inertia ? speed * MathF.Pow(Deceleration, seconds) : 0;
        if (MathF.Abs(speed) < 1) speed = 0;
        at += speed * seconds;
    }

    void Report()
    {
        var now = (content.AnchoredPosition, content.Size, Window.Size, content);
        if (now == reported) return;
        reported = now;
        Vector2 position = NormalizedPosition;
        Show(horizontalBar, position.x, Window.Size.x, content.Size.x * content.LocalScale.x);
        Show(verticalBar, position.y, Window.Size.y, content.Size.y * content.LocalScale.y);
        Changed.Raise(position);
    }

    static void Show(ScrollBar bar, float position, float window, float area)
    {
        if (bar == null) return;
        bar.HandleSize = area > 0 ? Math.Clamp(window / area, 0.05f, 1) : 1;
        bar.SetSilently(position);
    }
}
