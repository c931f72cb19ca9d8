/*
 * Turns the pointer events of one object into callbacks and keeps the matching state flags. Get
 * attaches or reuses the component; each handler then stores the event, checks the mute, updates
 * its flag and calls the callbacks, the general one before the one for the button. Muting works
 * through pairs: a beginning met while muted clears the flag that would let its ending through.
 */
using CSUtils;
using StageEngine;

namespace StgUtils;

public enum EFingerEvent { e00_null, e01_press, e02_drag, e03_lift, e04_click }

/// <summary>
/// All pointer events of one object as callbacks, with the state they leave. While muted nothing new begins,
/// but what had begun before still ends once.
/// </summary>
public sealed class CStgUI : EventTrigger
{
    public static bool isShowLog = CLogCat.isShowTestLog;

    public Action<CStgUI, int> onClick;
    public Action<CStgUI> onClickLeft, onClickRight, onClickMiddle;
    public Action<CStgUI> onPress, onPressLeft, onPressRight, onPressMiddle;
    public Action<CStgUI> onLift, onLiftLeft, onLiftRight, onLiftMiddle;
    public Action<CStgUI> onInto, onleave, onSelect, onUpdateSelect;
    public Action<CStgUI> onDragBeginEvent, onDragEvent, onDragEndEvent;

    /// <summary>
    /// These count only while muted, where each says whether the ending of something begun earlier
    /// may still be reported.
    /// </summary>
    public bool liftIsResp = true, leaveIsResp = true, selectIsResp = true, dragEndIsResp = true;
    bool _isDisableEvent;
    public bool isPress { get; set; }
    public bool isDrag { get; set; }
    /// <summary>
    /// True from a reported enter to the next reported exit.
    /// </summary>
    public bool isInfo { get; set; }
    public bool isSelect { get; set; }
    /// <summary>Told of drags as well.</summary>
    public Transform o_dragRoot { get; set; }
    public int index;
    public PointerEvent o_PointerEventData, o_BaseEventData;
    public int clickCount;
    public double lastClickTime;
    public bool isDraging;

    public static CStgUI Get(SceneObject go, int index = 0)
    {
        // An object has one such component, so a second call returns the same one and overwrites
        // its index, with 0 if none is given.
        CStgUI found = go.GetOrAdd<CStgUI>();
        found.index = index;
        return found;
    }

    public static CStgUI Get(Transform transform, int index = 0) => Get(transform.Object, index);

    public bool isDisableEvent
    {
        set
        {
            // Muting sets all four to true, so a press made before still gets its lift. The next
            // press while muted turns liftIsResp off, and the lift belonging to it is dropped.
            _isDisableEvent = liftIsResp = leaveIsResp = selectIsResp = dragEndIsResp = value;
            CLog.i(Object.Name, $"{Object.Name}..设置CStgUI..是否禁用..._isDisableEvent={value}", false);
        }
    }

    void Note(string what, PointerEvent e)
    {
        // Stored even while muted and before any callback runs, so a callback can read the event
        // from here.
        o_PointerEventData = e;
        if (isShowLog) CLog.i(Object.Name, $"{what}..{Object.Name}.._isDisableEvent={_isDisableEvent}", false);
    }

    void Tell(PointerEvent e, Action<CStgUI> left, Action<CStgUI> right, Action<CStgUI> middle) =>
        (e.Button switch { 0 => left, 1 => right, _ => middle })?.Invoke(this);

    public override void OnPointerClick(PointerEvent e)
    {
        base.OnPointerClick(e);
        Note("Click", e);
        if (_isDisableEvent) return;
        // The gap is measured from the previous click, not the first: clicks at 10.0, 10.3 and
        // 10.7 seconds count 1, 2, 3, and one at 11.3 starts again at 1.
        clickCount = Time.RealNow - lastClickTime > 0.5f ? 1 : clickCount + 1;
        lastClickTime = Time.RealNow;
        onClick?.Invoke(this, clickCount);
        Tell(e, onClickLeft, onClickRight, onClickMiddle);
    }

    public override void OnPointerDown(PointerEvent e)
    {
        base.OnPointerDown(e);
        Note("Down", e);
        if (_isDisableEvent)
        {
            liftIsResp = false;
            return;
        }
        isPress = true;
        onPress?.Invoke(this);
        Tell(e, onPressLeft, onPressRight, onPressMiddle);
    }

    public override void OnPointerUp(PointerEvent e)
    {
        base.OnPointerUp(e);
        Note("Up", e);
        // Passes a lift whose press came before the mute, so isPress does not stay true.
        if (_isDisableEvent && !liftIsResp) return;
        isPress = false;
        onLift?.Invoke(this);
        Tell(e, onLiftLeft, onLiftRight, onLiftMiddle);
    }

    public override void OnPointerEnter(PointerEvent e)
    {
        base.OnPointerEnter(e);
        o_PointerEventData = e;
        if (_isDisableEvent)
        {
            leaveIsResp = false;
            return;
        }
        isInfo = true;
        onInto?.Invoke(this);
    }

    public override void OnPointerExit(PointerEvent e)
    {
        base.OnPointerExit(e);
        o_PointerEventData = e;
        if (_isDisableEvent && !leaveIsResp) return;
        isInfo = false;
        onleave?.Invoke(this);
    }

    public override void OnSelect(PointerEvent e)
    {
        base.OnSelect(e);
        o_BaseEventData = e;
        if (_isDisableEvent)
        {
            selectIsResp = false;
            return;
        }
        isSelect = true;
        onSelect?.Invoke(this);
    }

    public override void OnUpdateSelected(PointerEvent e)
    {
        base.OnUpdateSelected(e);
        o_BaseEventData = e;
        if (_isDisableEvent && !selectIsResp) return;
        isSelect = false;
        onUpdateSelect?.Invoke(this);
    }

    public override void OnBeginDrag(PointerEvent e)
    {
        base.OnBeginDrag(e);
        Note("BeginDrag", e);
        // isDraging follows the pointer even while muted, whereas isDrag changes only with drags
        // that are reported.
        isDraging = true;
        if (_isDisableEvent)
        {
            dragEndIsResp = false;
            return;
        }
        isDrag = true;
        Pass("OnBeginDrag", e);
        onDragBeginEvent?.Invoke(this);
    }

    public override void OnDrag(PointerEvent e)
    {
        base.OnDrag(e);
        o_PointerEventData = e;
        // A drag begun before the mute goes on being reported until it ends; one begun during it
        // stays silent as long as the mute lasts.
        if (!isDraging || (_isDisableEvent && !dragEndIsResp)) return;
        Pass("OnDrag", e);
        onDragEvent?.Invoke(this);
    }

    public override void OnEndDrag(PointerEvent e)
    {
        base.OnEndDrag(e);
        Note("EndDrag", e);
        isDraging = false;
        if (_isDisableEvent && !dragEndIsResp) return;
        isDrag = false;
        Pass("OnEndDrag", e);
        onDragEndEvent?.Invoke(this);
    }

    void Pass(string message, PointerEvent e)
    {
        // The drag root gets the message before this object's own callback, and only for drags
        // that pass the mute check.
        if (o_dragRoot != null) o_dragRoot.Object.Deliver(message, e);
    }
}
