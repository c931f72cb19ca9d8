namespace StageEngine;

/// <summary>A canvas takes hits only with one of these on it.</summary>
[Requires(typeof(Canvas))]
public sealed class PointerCaster : Component
{
    /// <summary>What shows its back takes none.</summary>
    public bool IgnoresBacks { get; set; }
}

public record struct PointerHit(SceneObject Object, Graphic Graphic, Canvas Canvas);

/// <summary>
/// Brings fingers to the objects under them. Each kind of event goes to the nearest object upwards that handles
/// this kind, so what only listens for clicks lets a list below the finger scroll.
/// One per run of the program; scenes bring their own and the extra ones are removed.
/// </summary>
public sealed class PointerDispatcher : Component
{
    /// <summary>Pixels at 160 dots per inch; less is still a tap.</summary>
    const float DragThreshold = 10;
    /// <summary>On a card in a list, which a tap that slides still means.</summary>
    const float ListThreshold = 18;
    /// <summary>Seconds and pixels between the two presses of a double click.</summary>
    const float DoubleClick = 0.35f, DoubleClickDistance = 30;
    /// <summary>A click that loads something holds up the second press, which then comes right after it.</summary>
    internal const int HeldUpFrames = 3;
    /// <summary>Seconds and pixels between two fingertips of one tap. Hands that take turns are slower.</summary>
    const float FingertipDelay = 0.06f, FingertipDistance = 100;
    /// <summary>Seconds; a shorter drag is a tap that slides, or a stroke.</summary>
    const float ShortestCarrying = 0.2f;
    /// <summary>A little more than two frames of a slow computer, which sees 30 a second.</summary>
    const float TwoSlowFrames = 0.07f;

    static readonly List<PointerDispatcher> all = [];
    static readonly List<PointerHit> hits = [];
    readonly Dictionary<int, PointerEvent> fingers = [];
    SceneObject selected;
    /// <summary>What was clicked last, and what it lay on.</summary>
    SceneObject lastClicked, lastSurface;
    Vector2 lastClickAt;
    double lastClickTime;
    int lastClickFrame;

    public static PointerDispatcher Current => all.Count > 0 ? all[0] : null;

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled()
    {
        all.Remove(this);
        Selected = null;
    }
    internal static void Reset() => all.Clear();

    /// <summary>Front to back.</summary>
    public void CastAll(Vector2 screenPoint, List<PointerHit> into) => HitTest.Cast(screenPoint, into);

    /// <summary>Something that is no part of the screen lies over its middle.</summary>
    public bool IsUnderPanel(Component screen) =>
        TopAt(new Vector2(Platform.ScreenWidth, Platform.ScreenHeight) / 2) is { } top && !top.Transform.IsChildOf(screen.Transform);

    [NotCopied]
    public SceneObject Selected
    {
        get => selected != null ? selected : null;
        set
        {
            if (value == null) value = null;
            if (ReferenceEquals(selected, value)) return;
            SceneObject old = selected;
            selected = value;
            if (old != null) Send<IDeselected>(old, null, static (h, _) => h.OnDeselected());
            if (value is not null && ReferenceEquals(selected, value))
                Send<ISelect>(value, new PointerEvent { Selected = value }, static (h, e) => h.OnSelect(e));
        }
    }

    internal void Step()
    {
        // Before anything hears of the first fingertip, the second no longer counts.
        for (int i = 0; i < Touches.All.Count; i++)
            if (Touches.All[i] is { Phase: TouchPhase.Began } touch && !DevGui.Covers(touch.Position)) ComeDown(touch);

        for (int i = 0; i < Touches.All.Count; i++)
        {
            Touch touch = Touches.All[i];
            if (!fingers.TryGetValue(touch.Id, out PointerEvent e)) continue;
            // Small children tap on and on.
            if (touch.Phase == TouchPhase.Began && IsSecondOfDoubleClick(touch.Position))
                (lastClickTime, lastClickFrame, e.isIgnored) = (Time.RealNow, Time.Frame, true);
            if (e.isIgnored)
            {
                if (touch.Phase is TouchPhase.Ended or TouchPhase.Cancelled) fingers.Remove(touch.Id);
                continue;
            }
            e.Position = touch.Position;
            e.Delta = touch.Delta;
            Look(e);
            switch (touch.Phase)
            {
                case TouchPhase.Began: Press(e); break;
                case TouchPhase.Ended:
                    if (touch.Delta != Vector2.zero) Drag(e);
                    Release(e, true);
                    break;
                case TouchPhase.Cancelled: Release(e, false); break;
                default:
                    // What it pressed made way for something else, as a film does for a game.
                    if (IsGone(e.Pressed) && (e.Dragged == null || IsGone(e.Dragged))) Touches.Rest(e.Id);
                    if (touch.Delta != Vector2.zero) Drag(e);
                    break;
            }
        }
        if (Selected is { } chosen)
            Send<IUpdateSelected>(chosen, new PointerEvent { Selected = chosen }, static (h, e) => h.OnUpdateSelected(e));
    }

    /// <summary>Small hands on a large screen often tap with two fingertips, which are one tap. Two keys are two.</summary>
    void ComeDown(Touch touch)
    {
        var e = new PointerEvent { Id = touch.Id, Position = touch.Position, PressPosition = touch.Position };
        Cast(e);
        (e.pressedOn, e.pressTime, e.pressFrame) = (e.Under, Time.RealNow, Time.Frame);
        // It is remembered as the first one's, so that a third, beside the second only, belongs to the tap too.
        if (fingers.Values.FirstOrDefault(first => IsSameTap(first, e)) is { } tap)
        {
            (e.isIgnored, e.pressTime, e.pressFrame) = (true, tap.pressTime, tap.pressFrame);
            Touches.Rest(e.Id);
        }
        fingers[e.Id] = e;
    }

    static bool IsSameTap(PointerEvent first, PointerEvent second) =>
        AreFingertips(
            (float)(second.pressTime - first.pressTime), second.pressFrame - first.pressFrame, second.PressPosition - first.PressPosition)
        && second.pressedOn != null && ReferenceEquals(first.pressedOn, second.pressedOn);

    /// <summary>By what lies between the two presses.</summary>
    public static bool AreFingertips(float seconds, int frames, Vector2 way) =>
        (seconds < FingertipDelay || frames <= 1 || frames == 2 && seconds < TwoSlowFrames)
        && way.LengthSquared < FingertipDistance * FingertipDistance;

    /// <summary>
    /// Who clicks twice, as on the desktop, does not mean what comes to light when the first click closes its panel or screen, nor what
    /// comes up over it. Buttons of a game may take each other's place: there each press counts.
    /// </summary>
    bool IsSecondOfDoubleClick(Vector2 at) =>
        (Time.RealNow - lastClickTime < DoubleClick || Time.Frame - lastClickFrame <= HeldUpFrames)
        && IsAtLastClick(at)
        && (IsGone(lastClicked) && IsGone(lastSurface) || IsCovered());

    /// <summary>Or a little beside it on the same thing, as a fingertip lands.</summary>
    bool IsAtLastClick(Vector2 at)
    {
        float distance = (at - lastClickAt).LengthSquared;
        return distance < DragThreshold * DragThreshold
            || distance < DoubleClickDistance * DoubleClickDistance && TopAt(at) is { } top && ReferenceEquals(top, TopAt(lastClickAt));
    }

    static bool IsGone(SceneObject former) => former is not null && (former == null || !former.ActiveInScene);

    /// <summary>
    /// What was clicked, or its panel, lies there still, but below a panel that was not there before. Over a control nothing else comes up
    /// either, while play may move one figure over another.
    /// </summary>
    bool IsCovered()
    {
        hits.Clear();
        // Where the first click was. A little beside it a neighbour may overlap, as a black key does a white one.
        CastAll(lastClickAt, hits);
        int former = hits.FindIndex(hit => ReferenceEquals(hit.Object, lastSurface) || IsIn(hit, lastClicked));
        if (former <= 0) return false;

        SceneObject top = hits[0].Object, target = Nearest<IPointerDown>(top) ?? Nearest<IPointerClick>(top) ?? top;
        bool isOnPanel = hits.Take(former).Any(hit => !IsIn(hit, target));
        return isOnPanel || IsIn(hits[former], lastClicked) && lastClicked.Get<Selectable>() != null;
    }

    static bool IsIn(PointerHit hit, SceneObject whole) => whole != null && hit.Object.Transform.IsChildOf(whole.Transform);

    /// <summary>The panel of a button. Other things may be taken away by the play, as long as their screen is there.</summary>
    SceneObject SurfaceOf(SceneObject clicked)
    {
        if (clicked.Get<Button>() == null) return clicked.Transform.Root.Object;
        foreach (PointerHit hit in hits)
            if (!hit.Object.Transform.IsChildOf(clicked.Transform)) return hit.Object;
        return clicked.GetInParents<Canvas>()?.Object;
    }

    void Press(PointerEvent e)
    {
        if (hits.Count > 0) e.PressCamera = hits[0].Canvas.Viewer;
        SceneObject under = e.Under;
        e.Pressed = Nearest<IPointerDown>(under) ?? Nearest<IPointerClick>(under);
        e.clickTarget = Nearest<IPointerClick>(under);
        e.surface = e.clickTarget == null ? null : SurfaceOf(e.clickTarget);
        e.Dragged = Nearest<IDrag>(under);
        e.canClick = true;
        if (e.Pressed == null && e.Dragged == null) Touches.Rest(e.Id);

        SceneObject choice = e.Pressed != null && e.Pressed.Get<Selectable>() is { CanBeUsed: true } ? e.Pressed : null;
        if (choice is not null || !ReferenceEquals(Nearest<ISelect>(under), Selected)) Selected = choice;
        e.Selected = Selected;
        Send<IDragAhead>(e.Dragged, e, static (h, e) => h.OnDragAhead(e));
        Send<IPointerDown>(e.Pressed, e, static (h, e) => h.OnPointerDown(e));
    }

    void Drag(PointerEvent e)
    {
        if (e.Dragged == null) return;
        if (!e.isDragging)
        {
            float threshold = e.Pressed != null && e.Pressed != e.Dragged ? ListThreshold : DragThreshold;
            threshold *= MathF.Max(1, Platform.Dpi / 160);
            if (e.waitsForThreshold && (e.Position - e.PressPosition).LengthSquared < threshold * threshold) return;
            if (IsCarriedByAnother(e))
            {
                e.Dragged = null;
                return;
            }
            e.isDragging = true;
            if (e.Pressed != e.Dragged)
            {
                Send<IPointerUp>(e.Pressed, e, static (h, e) => h.OnPointerUp(e));
                e.Pressed = null;
                e.canClick = false;
            }
            Send<IBeginDrag>(e.Dragged, e, static (h, e) => h.OnBeginDrag(e));
            // What is carried may have let go of the pointer just now, so that the place below it is found.
            Look(e);
        }
        Send<IDrag>(e.Dragged, e, static (h, e) => h.OnDrag(e));
    }

    /// <summary>Something that is put down where the finger is lifted.</summary>
    internal bool IsCarrying(int finger) =>
        fingers.TryGetValue(finger, out PointerEvent e)
        && e is { isDragging: true, CarriesNothing: false }
        && Time.RealNow - e.pressTime >= ShortestCarrying;

    /// <summary>A list follows each finger.</summary>
    bool IsCarriedByAnother(PointerEvent e) =>
        e.Dragged.Get<ScrollView>() == null && fingers.Values.Any(other => other.isDragging && other.Dragged == e.Dragged);

    void Release(PointerEvent e, bool mayClick)
    {
        fingers.Remove(e.Id);
        Send<IPointerUp>(e.Pressed, e, static (h, e) => h.OnPointerUp(e));
        if (mayClick && e.canClick && e.clickTarget is not null)
        {
            bool isClick = e.clickTarget != null && Nearest<IPointerClick>(e.Under) == e.clickTarget;
            // What answers the press may have brought something over its target.
            if (isClick || (e.Position - e.PressPosition).LengthSquared < DragThreshold * DragThreshold)
            {
                (lastClicked, lastSurface) = (e.clickTarget, e.surface);
                (lastClickAt, lastClickTime, lastClickFrame) = (e.Position, Time.RealNow, Time.Frame);
            }
            if (isClick) Send<IPointerClick>(e.clickTarget, e, static (h, e) => h.OnPointerClick(e));
        }
        if (e.isDragging)
        {
            Cast(e);
            Send<IEndDrag>(e.Dragged, e, static (h, e) => h.OnEndDrag(e));
        }
        e.isDragging = false;
        Enter(e, null);
    }

    /// <summary>
    /// A wheel or touchpad pushes the nearest list that goes its way, as a short drag would, so that pages snap as they do for a finger.
    /// Where all lists lie sideways, the wheel moves the nearest of them.
    /// </summary>
    public void TurnWheel(Vector2 at, Vector2 by)
    {
        var e = new PointerEvent { Position = at, PressPosition = at };
        Cast(e);
        if (e.Under == null || fingers.Count > 0) return;
        e.PressCamera = hits[0].Canvas.Viewer;
        if (Nearest<IWheel>(e.Under) is { } scrolling)
        {
            (e.Position, e.Delta) = (at + by, by);
            Send<IWheel>(scrolling, e, static (h, e) => h.OnWheel(e));
            return;
        }
        bool isSideways = MathF.Abs(by.x) > MathF.Abs(by.y);
        ScrollView nearest = null, list = null;
        for (Transform t = e.Under.Transform; t is not null && list is null; t = t.Parent)
        {
            if (t.Object.Get<ScrollView>() is not { IsRunning: true } view) continue;
            nearest ??= view;
            if (isSideways ? view.Horizontal : view.Vertical) list = view;
        }
        if (list is null && !isSideways) (list, by) = (nearest, new Vector2(-by.y, 0));
        if (list is null) return;

        (e.Dragged, e.Delta) = (list.Object, by);
        list.StopMovement();
        Send<IBeginDrag>(e.Dragged, e, static (h, e) => h.OnBeginDrag(e));
        e.Position += by;
        Send<IDrag>(e.Dragged, e, static (h, e) => h.OnDrag(e));
        Send<IEndDrag>(e.Dragged, e, static (h, e) => h.OnEndDrag(e));
    }

    void Look(PointerEvent e)
    {
        Cast(e);
        Enter(e, e.Under);
    }

    void Cast(PointerEvent e)
    {
        e.Under = TopAt(e.Position);
        e.Selected = Selected;
    }

    SceneObject TopAt(Vector2 at)
    {
        hits.Clear();
        CastAll(at, hits);
        return hits.Count > 0 ? hits[0].Object : null;
    }

    /// <summary>Leaves what the finger is no longer inside of, and enters the rest. A parent is not left for its child.</summary>
    static void Enter(PointerEvent e, SceneObject now)
    {
        List<SceneObject> inside = e.entered;
        if (inside.Count > 0 && ReferenceEquals(inside[0], now)) return;
        for (int i = 0; i < inside.Count;)
        {
            SceneObject old = inside[i];
            if (old != null && now != null && now.Transform.IsChildOf(old.Transform)) { i++; continue; }
            inside.RemoveAt(i);
            Send<IPointerExit>(old, e, static (h, e) => h.OnPointerExit(e));
        }
        int at = 0;
        for (Transform t = now?.Transform; t is not null && !inside.Contains(t.Object); t = t.Parent)
        {
            inside.Insert(at++, t.Object);
            Send<IPointerEnter>(t.Object, e, static (h, e) => h.OnPointerEnter(e));
        }
    }

    static SceneObject Nearest<T>(SceneObject from) where T : class
    {
        if (from == null) return null;
        List<T> found = Lists<T>.Take();
        SceneObject answer = null;
        for (Transform t = from.Transform; t is not null && answer is null; t = t.Parent)
        {
            t.Object.GetAll(found);
            foreach (T handler in found) if (Hears(handler)) { answer = t.Object; break; }
            found.Clear();
        }
        Lists<T>.Return(found);
        return answer;
    }

    static bool Hears(object handler) => handler is not Component c || c.IsRunning;

    /// <summary>To every component that handles the kind, in their order. One that fails does not keep it from the others.</summary>
    static void Send<T>(SceneObject target, PointerEvent e, Action<T, PointerEvent> call) where T : class
    {
        if (target == null || !target.ActiveInScene) return;
        List<T> handlers = Lists<T>.Take();
        target.GetAll(handlers);
        foreach (T handler in handlers)
        {
            if (!Hears(handler)) continue;
            try { call(handler, e); }
            catch (Exception fault)
            {
                Platform.Log(LogKind.Exception,
                    $"{handler.GetType().Name} on '{target.Name}' failed to handle {typeof(T).Name[1..]}: {fault.Message}",
                    fault);
            }
        }
        Lists<T>.Return(handlers);
    }

    /// <summary>Handlers may cause further events, so each sending has a list of its own.</summary>
    static class Lists<T>
    {
        static readonly Stack<List<T>> free = new();
        public static List<T> Take() => free.TryPop(out List<T> list) ? list : [];
        public static void Return(List<T> list)
        {
            list.Clear();
            free.Push(list);
        }
    }
}
