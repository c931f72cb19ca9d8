/*
 * Decides for each drag whether it scrolls the list or is reported as a sideways swipe.
 * OnBeginDrag locks both axes and looks up the row under the pointer; the first OnDrag past a
 * threshold either unlocks scrolling or calls horizontalDragAct, and OnEndDrag unlocks again. The
 * row lookup uses the paddings and cell height that OnFirstFrame copies once from the
 * UIWarpContent, so it needs rows of equal height.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>A vertical recycled list in which a swipe sideways does not scroll, but is told with the row it began on.</summary>
public sealed class ScrollRectSi : ScrollView
{
    /// <summary>The row is -1 beside the rows.</summary>
    public delegate void DragDelegate(int itemId, Vector2 distance);

    /// <summary>The pixels that decide what a drag is.</summary>
    public float minDisX = 1, minDisY = 2;
    public float paddingTop, paddingBottom, ceilHeightSpace, ceilHeight;
    public DragDelegate dragAct, horizontalDragAct;

    Vector2 beginPos;
    bool beginHorizontalType, beginVerticalType, isFirst = true;
    int dragItemId = -1;

    public UiRect grid => Content;

    protected override void OnFirstFrame()
    {
        (beginHorizontalType, beginVerticalType) = (Horizontal, Vertical);
        UIWarpContent list = Get<UIWarpContent>();
        if (list == null) return;
        (paddingTop, paddingBottom, ceilHeight, ceilHeightSpace) =
            (list.paddingTop, list.paddingBottom, list.cellHeight, list.cellHeightSpace);
    }

    public void DownScroll() => Horizontal = Vertical = false;
    /// <summary>
    /// Gives back the axes noted in OnFirstFrame; before that both count as off.
    /// </summary>
    public void OpenScroll() => (Horizontal, Vertical) = (beginHorizontalType, beginVerticalType);

    public override void OnBeginDrag(PointerEvent e)
    {
        base.OnBeginDrag(e);
        DownScroll();
        (beginPos, isFirst) = (e.Position, true);
        if (UiSpace.ScreenToLocal(Content, e.Position, e.PressCamera, out Vector2 at)) dragItemId = RowAt(-at.y);
    }

    public override void OnDrag(PointerEvent e)
    {
        base.OnDrag(e);
        Vector2 way = e.Position - beginPos;
        // Height is tested first, so a way of (5, 3) scrolls although it is mostly sideways. Once
        // isFirst is cleared neither branch runs again in this drag, and a sideways one stays
        // locked until its end.
        if (isFirst && Math.Abs(way.y) > minDisY)
        {
            isFirst = false;
            OpenScroll();
        }
        else if (isFirst && Math.Abs(way.x) > minDisX)
        {
            isFirst = false;
            horizontalDragAct?.Invoke(dragItemId, way);
        }
        dragAct?.Invoke(dragItemId, way);
    }

    public override void OnEndDrag(PointerEvent e)
    {
        base.OnEndDrag(e);
        e.Reset();
        isFirst = true;
        OpenScroll();
    }

    /// <summary>The gap below a row counts as that row.</summary>
    int RowAt(float depth)
    {
        if (Content.ChildCount == 0 || depth <= paddingTop || depth >= Content.Size.y - paddingBottom) return -1;
        float pitch = ceilHeight + ceilHeightSpace;
        // With padding 20, height 100 and space 10, a depth of 135 gives ceil(115 / 110) = 2, so
        // row 1.
        int line = (int)MathF.Ceiling((depth - paddingTop) / pitch);
        return depth - pitch * line <= ceilHeight ? line - 1 : -1;
    }
}
