/*
 * Turns pointer events into clicks, double clicks, long presses and slides for the handlers set on
 * an object. OnPointerClick serves the click handlers and passes to CountClick when a double click
 * is listened for. OnPointerDown starts the long-press wait and notes where a slide begins, and
 * PressEnds closes both. Handlers run through Guard, also those delayed by Later, so a failing one
 * is logged and the rest still run.
 */
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>
/// The click of most screens: with a guard against repeats, single or double, long press and slide. It hears no
/// drags, so lists of such objects still scroll.
/// </summary>
public sealed class ClickListener : Component, IPointerClick, IPointerDown, IPointerExit, IPointerUp
{
    public delegate void EventHandler(SceneObject go);
    public delegate void EventHandler2(SceneObject go, PointerEvent eventData);
    public delegate void EventHandler3(SceneObject go, Vector2 way);

    /// <summary>A click, unless it follows the last one within <see cref="safeTime"/>.</summary>
    public EventHandler onClick;
    /// <summary>Every click.</summary>
    public Action onClickAction;
    public EventHandler2 onClickCarryEventData;
    /// <summary>Two clicks within <see cref="clickedInterval"/>; and one that stayed alone, heard only by who listens for two.</summary>
    public Action<SceneObject> onDoubleClickAction, onOnceClickAction;
    /// <summary>After <see cref="pressTime"/>. The click follows all the same.</summary>
    public EventHandler onLongPress;
    /// <summary>The way of the finger from its press until it is lifted or leaves the object.</summary>
    public EventHandler3 onSlider;
    public float pressTime = 1.5f;
    public float safeTime;
    public float clickedInterval = 0.5f;

    double lastClickTime = double.NegativeInfinity;
    /// <summary>
    /// Kept in real time, unlike lastClickTime, and used only to tell double clicks.
    /// </summary>
    double lastClickedTime;
    int clickCount;
    /// <summary>
    /// Static, so a counted click on another object in between breaks a pair.
    /// </summary>
    static SceneObject lastClickObject;
    /// <summary>
    /// Null while no slide is being measured.
    /// </summary>
    Vector2? startSliderPos;
    CDelay singleClick, longPress;

    public static ClickListener Get(SceneObject go, float safeTime = 0)
    {
        ClickListener listener = go.GetOrAdd<ClickListener>();
        listener.safeTime = safeTime;
        // Puts the last click safeTime back, so the next click passes at once. Calling Get again
        // on the same object therefore also restarts the guard.
        listener.lastClickTime = Time.Now - safeTime;
        return listener;
    }

    public static ClickListener Get(Component component, float safeTime = 0) => Get(component.Object, safeTime);

    public static ClickListener SetPressTime(SceneObject go, float pressTime)
    {
        ClickListener listener = go.GetOrAdd<ClickListener>();
        listener.pressTime = pressTime;
        return listener;
    }

    public void OnDoubleClick(Action<SceneObject> onDoubleClick, Action<SceneObject> onClick)
    {
        onDoubleClickAction = onDoubleClick;
        onOnceClickAction = onClick;
    }

    public void OnPointerClick(PointerEvent e)
    {
        // A refused click does not extend the wait: with a safeTime of 1, clicks at 0, 0.6 and 1.1
        // seconds let the first and third through.
        if (onClick != null && Time.Now - lastClickTime >= safeTime)
        {
            lastClickTime = Time.Now;
            Guard(() => onClick(Object));
        }
        if (onClickAction != null) Guard(onClickAction);
        if (onClickCarryEventData != null) Guard(() => onClickCarryEventData(Object, e));
        if (onDoubleClickAction != null) CountClick();
    }

    void CountClick()
    {
        bool soon = Time.RealNow - lastClickedTime <= clickedInterval && ReferenceEquals(lastClickObject, Object);
        // With an interval of 0.5, clicks at 0 and 0.3 seconds make a double click and set the
        // count to 0; a third at 0.5 counts as 1 and begins a new pair.
        clickCount = soon ? clickCount + 1 : 1;
        lastClickObject = Object;
        lastClickedTime = Time.RealNow;
        // The earlier click may still be waiting to be reported as single; it must not be once a
        // second one has come.
        Cancel(ref singleClick);
        if (clickCount >= 2)
        {
            clickCount = 0;
            CLog.i("ClickListener", "ClickListener 触发双击", false);
            Guard(() => onDoubleClickAction(Object));
            return;
        }
        // A single click is known only after the interval has passed without another, so it is
        // reported that much later.
        singleClick = Later(clickedInterval, () =>
        {
            clickCount = 0;
            CLog.i("ClickListener", "ClickListener 触发单击", false);
            onOnceClickAction?.Invoke(Object);
        });
    }

    public void OnPointerDown(PointerEvent e)
    {
        if (onLongPress != null)
        {
            Cancel(ref longPress);
            longPress = Later(pressTime, () => onLongPress?.Invoke(Object));
        }
        if (onSlider != null) startSliderPos = Touches.PointerPosition;
    }

    public void OnPointerUp(PointerEvent e) => PressEnds();
    public void OnPointerExit(PointerEvent e) => PressEnds();

    void PressEnds()
    {
        // Lifting or leaving before pressTime is over calls off the long press.
        Cancel(ref longPress);
        if (startSliderPos is not Vector2 start) return;
        // Cleared before the report, so a finger that leaves the object and is then lifted gives
        // one slide, not two. A tap without movement reports a way of zero.
        startSliderPos = null;
        Vector2 way = (Vector2)Touches.PointerPosition - start;
        Guard(() => onSlider?.Invoke(Object, way));
    }

    CDelay Later(float seconds, Action call)
    {
        CDelay delay = CDelay.Delay(seconds);
        delay.SetCallGo(Object);
        delay.onDelayCallback = _ => Guard(call);
        return delay;
    }

    static void Cancel(ref CDelay delay)
    {
        // Stops the wait through its flag; the field is then emptied so that the next press or
        // click starts a fresh one.
        if (delay != null) delay.isStopDelay = true;
        delay = null;
    }

    void Guard(Action call)
    {
        try { call(); }
        catch (Exception e) { CLog.Ex(Object.Name, "错误", e); }
    }

    protected override void OnDestroyed()
    {
        // The delayed calls test their handler for null, so one that fires after this reaches
        // nobody.
        onClickAction = null;
        onDoubleClickAction = onOnceClickAction = null;
        onClick = onLongPress = null;
        onClickCarryEventData = null;
        onSlider = null;
    }
}
