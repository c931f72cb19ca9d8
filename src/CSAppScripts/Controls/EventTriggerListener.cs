/*
 * Turns the pointer events of one object into callbacks that also receive the object itself. A
 * press arms checkScrollClick, the start of a drag disarms it, and both click callbacks ask for
 * it, so a scroll gesture that begins on the object doesn't count as a click.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>Pointer events of one object as callbacks; a press that turned into a drag is no click.</summary>
public sealed class EventTriggerListener : EventTrigger
{
    public delegate void EventHandler(SceneObject go, PointerEvent eventData);

    public EventHandler onClick, onScrollClick, onPointerDown, onPointerUp, onBeginDrag, onDrag, onEndDrag, onEnter, onExit;
    public EventHandler onSelect, onUpdateSelect;
    bool checkScrollClick;

    /// <summary>
    /// Callers share one listener per object, so assigning a handler with = replaces the one set
    /// before.
    /// </summary>
    public static EventTriggerListener Get(SceneObject go) => go.GetOrAdd<EventTriggerListener>();

    public override void OnPointerDown(PointerEvent e)
    {
        checkScrollClick = !e.HasStopped;
        onPointerDown?.Invoke(Object, e);
    }

    public override void OnPointerUp(PointerEvent e)
    {
        // The release of an undragged press is enough here; onClick waits for the click event.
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
