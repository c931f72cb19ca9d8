using StageEngine;

namespace CSAppScripts;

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

    protected override void OnDestroyed()
    {
        // Else the last drag would keep its whole screen in memory.
        if (pointEventData?.Dragged == Object) pointEventData = null;
    }

    void Tell(EventHandler handler, PointerEvent e)
    {
        pointEventData = e;
        handler?.Invoke(Object);
        e.Used = false;
    }
}
