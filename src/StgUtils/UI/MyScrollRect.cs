/*
 * Shares one drag between this view and otherRect. Both receive the begin, and both move until
 * Decide sees a clear direction; from then on only the chosen one gets OnDrag. Both also receive
 * the end, so neither is left in a drag it has begun.
 */
using StageEngine;

namespace StgUtils;

/// <summary>A scroll view inside another one: the first pixels of a drag decide which of them moves.</summary>
public sealed class MyScrollRect : ScrollView
{
    enum DragStatus { Idle, Undecided, Mine, Handed }

    public Action<SceneObject> onBeginDrag, onDrag, onEndDrag;
    public ScrollView otherRect;
    public float damping = 5;
    Vector2 startPos;
    DragStatus dragStatus;

    public override void OnBeginDrag(PointerEvent e)
    {
        dragStatus = DragStatus.Undecided;
        startPos = e.Position;
        if (otherRect != null) otherRect.OnBeginDrag(e);
        base.OnBeginDrag(e);
        onBeginDrag?.Invoke(Object);
    }

    public override void OnDrag(PointerEvent e)
    {
        if (dragStatus == DragStatus.Undecided) Decide(e.Position - startPos);
        if (dragStatus is DragStatus.Undecided or DragStatus.Mine) base.OnDrag(e);
        if (dragStatus is not (DragStatus.Undecided or DragStatus.Handed)) return;

        onDrag?.Invoke(Object);
        if (otherRect != null) otherRect.OnDrag(e);
    }

    void Decide(Vector2 way)
    {
        float across = Math.Abs(way.x), along = Math.Abs(way.y);
        // Up to the damping distance, or on an exact diagonal, the drag stays undecided and the
        // next event tries again.
        if (way.Length <= damping || across == along) return;

        bool flat = across > along;
        // Sideways wins for a view that scrolls both ways, and its upright drags are handed on.
        // For a horizontal view, a way of (3, 9) is longer than 5 and upright, so it is handed to
        // otherRect.
        if (flat ? Horizontal : Vertical && !Horizontal) dragStatus = DragStatus.Mine;
        else if (flat ? Vertical : Horizontal) dragStatus = DragStatus.Handed;
    }

    public override void OnEndDrag(PointerEvent e)
    {
        dragStatus = DragStatus.Idle;
        if (otherRect != null) otherRect.OnEndDrag(e);
        base.OnEndDrag(e);
        onEndDrag?.Invoke(Object);
        e.Used = false;
    }
}
