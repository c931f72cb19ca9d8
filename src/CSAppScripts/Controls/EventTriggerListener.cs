using StageEngine;

namespace CSAppScripts;

/// <summary>Pointer events of one object as callbacks; a press that turned into a drag is no click.</summary>
public sealed class EventTriggerListener : EventTrigger
{
    public delegate void EventHandler(SceneObject go, PointerEvent eventData);

    public EventHandler onClick, onScrollClick, onPointerDown, onPointerUp, onBeginDrag, onDrag, onEndDrag, onEnter, onExit;
    public EventHandler onSelect, onUpdateSelect;
    bool checkScrollClick;

    public static EventTriggerListener Get(SceneObject go) => go.GetOrAdd<EventTriggerListener>();

    public override void OnPointerDown(PointerEvent e)
    {
        checkScrollClick = true;
        onPointerDown?.Invoke(Object, e);
    }

    public override void OnPointerUp(PointerEvent e)
    {
        if (checkScrollClick) onScrollClick?.Invoke(Object, e);
        onPointerUp?.Invoke(Object, e);
    }

    public override void OnPointerClick(PointerEvent e)
    {
        if (checkScrollClick) onClick?.Invoke(Object, e);
    }

    public override void OnBeginDrag(PointerEvent e)
    {
        checkScrollClick = false;
        onBeginDrag?.Invoke(Object, e);
    }

    public override void OnDrag(PointerEvent e) => onDrag?.Invoke(Object, e);
    public override void OnEndDrag(PointerEvent e) => onEndDrag?.Invoke(Object, e);
    public override void OnPointerEnter(PointerEvent e) => onEnter?.Invoke(Object, e);
    public override void OnPointerExit(PointerEvent e) => onExit?.Invoke(Object, e);
    public override void OnSelect(PointerEvent e) => onSelect?.Invoke(Object, e);
    public override void OnUpdateSelected(PointerEvent e) => onUpdateSelect?.Invoke(Object, e);
}

/// <summary>Drags of one object; the event itself stands in one field that all listeners share.</summary>
public sealed class DragListener : Component, IBeginDrag, IDrag, IEndDrag
{
    public delegate void EventHandler(SceneObject go);

    public static PointerEvent pointEventData;
    public EventHandler onBeginDrag, onDrag, onEndDrag;

    public static DragListener Get(SceneObject go) => go.GetOrAdd<DragListener>();

    public void OnBeginDrag(PointerEvent e)
    {
        pointEventData = e;
        onBeginDrag?.Invoke(Object);
    }

    public void OnDrag(PointerEvent e) => Tell(onDrag, e);
    public void OnEndDrag(PointerEvent e) => Tell(onEndDrag, e);

    void Tell(EventHandler handler, PointerEvent e)
    {
        pointEventData = e;
        handler?.Invoke(Object);
        e.Used = false;
    }
}

/// <summary>Forwards pointer events with the object they belong to.</summary>
public sealed class ButtonEventManager : EventTrigger
{
    public delegate void VoidDelegate(SceneObject go, string name);
    public delegate void ButtonEvent(SceneObject go);

    public VoidDelegate onUp, onDown;
    public ButtonEvent onEnter, onExit, onBeginDrag, onDrag, onEndDrag;

    public static ButtonEventManager Get(SceneObject go) => go.GetOrAdd<ButtonEventManager>();
    public static ButtonEventManager Get(SceneObject go, int index) => Get(go);

    static string NameOf(SceneObject go) => go == null ? "" : go.Name;

    public override void OnPointerEnter(PointerEvent e) => onEnter?.Invoke(Object);
    public override void OnPointerExit(PointerEvent e) => onExit?.Invoke(Object);
    public override void OnBeginDrag(PointerEvent e) => onBeginDrag?.Invoke(Object);
    public override void OnDrag(PointerEvent e) => onDrag?.Invoke(Object);
    public override void OnEndDrag(PointerEvent e) => onEndDrag?.Invoke(Object);
    public override void OnPointerDown(PointerEvent e) => onDown?.Invoke(Object, NameOf(e.Under));
    public override void OnPointerUp(PointerEvent e) => onUp?.Invoke(Object, NameOf(e.Pressed));
}

/// <summary>Either a long press or a click, never both.</summary>
public class LongPressClickHandle : Component, IPointerDown, IPointerUp, IPointerExit, IPointerClick
{
    [TemplateField] float _pressHoldTime = 1;
    public UiEvent OnLongPress { get; } = new();
    public UiEvent OnClick { get; } = new();

    bool _isPointerDown, _longPressFlag;
    float _timePressStart;

    public void OnPointerDown(PointerEvent e)
    {
        _timePressStart = Time.Now;
        _isPointerDown = true;
        _longPressFlag = false;
    }

    public void OnPointerUp(PointerEvent e) => _isPointerDown = false;
    public void OnPointerExit(PointerEvent e) => _isPointerDown = false;

    public void OnPointerClick(PointerEvent e)
    {
        if (!_longPressFlag) OnClick.Raise();
    }

    protected override void OnFrame()
    {
        if (!_isPointerDown || _longPressFlag || Time.Now - _timePressStart <= _pressHoldTime) return;
        _longPressFlag = true;
        OnLongPress.Raise();
    }
}

/// <summary>Cuts what its text widget shows to a length.</summary>
public sealed class TextLengthLimit : Component
{
    [TemplateField] Text text;
    [TemplateField] int limitLength;

    protected override void OnLateFrame()
    {
        if (text != null && text.Value != null && text.Value.Length > limitLength) text.Value = text.Value[..limitLength];
    }
}
