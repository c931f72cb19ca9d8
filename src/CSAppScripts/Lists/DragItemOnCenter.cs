using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>Moves a vertical recycled list by one item for each drag, however long that was.</summary>
public sealed class DragItemOnCenter : Component, IBeginDrag, IEndDrag
{
    const string tag = "DragItemOnCenter";
    /// <summary>The share of the way that a frame covers at least, so that every target is reached.</summary>
    const float LeastShare = 0.1f;

    public UIWarpContent warp;
    public Action<SceneObject, int> onCenterItemAction;
    /// <summary>A shorter drag falls back.</summary>
    public float dragOffset = 40;

    readonly List<float> itemPosDic = [];
    ScrollView scrollRect;
    float interval, startDragPos, targetAnchorPos;
    /// <summary>Kept apart from the content, which the scroll view pulls back at its ends.</summary>
    float easedY;
    bool isMove;

    public int centerIndex { get; private set; }

    float ContentY
    {
        get => warp.content.AnchoredPosition.y;
        set => warp.content.AnchoredPosition = warp.content.AnchoredPosition with { y = value };
    }

    /// <summary>After the list has its count.</summary>
    public void Init()
    {
        scrollRect = warp.scrollRect;
        interval = Math.Max(1, warp.cellHeight - warp.cellHeightSpace);
        itemPosDic.Clear();
        for (int i = 0; i < warp.SetCount; i++) itemPosDic.Add(-warp.paddingTop - i * (warp.cellHeight + warp.cellHeightSpace));
    }

    public float FindTargetPos(int index) => itemPosDic[index];

    /// <summary>The resting position nearest to this one, whose item becomes the centre.</summary>
    public float FindTargetPos(float position)
    {
        if (itemPosDic.Count == 0) return 0;
        centerIndex = Enumerable.Range(0, itemPosDic.Count).MinBy(i => Math.Abs(itemPosDic[i] - position));
        return itemPosDic[centerIndex];
    }

    public void OnBeginDrag(PointerEvent e) => (isMove, startDragPos) = (false, ContentY);

    public void OnEndDrag(PointerEvent e)
    {
        if (itemPosDic.Count == 0) return;
        float way = ContentY - startDragPos;
        int step = Math.Abs(way) > dragOffset ? Math.Sign(way) : 0;
        centerIndex = Math.Clamp(centerIndex + step, 0, itemPosDic.Count - 1);
        targetAnchorPos = FindTargetPos(centerIndex);
        GetCurCenterInindex(centerIndex);
        (isMove, easedY) = (true, ContentY);
        scrollRect.StopMovement();
    }

    protected override void OnFrame()
    {
        if (!isMove) return;
        float target = -targetAnchorPos, left = Math.Abs(target - easedY);
        float share = 1 - (left > interval ? left - interval : left) / interval;
        easedY += (target - easedY) * Math.Clamp(share, LeastShare, 1);
        isMove = Math.Abs(target - easedY) >= 0.1f;
        ContentY = easedY;
        scrollRect.StopMovement();
    }

    /// <summary>Reports the item, if it has an object now.</summary>
    public void GetCurCenterInindex(int index)
    {
        UIWarpContentItem item = warp.GetListItem.Find(shown => shown.Index == index);
        if (item == null) return;
        centerIndex = index;
        CLog.E(tag, $"当前是第几个 {index + 1}");
        onCenterItemAction?.Invoke(item.Object, index);
    }

    /// <summary>At once.</summary>
    public void MoveByIndex(int index)
    {
        if (index >= warp.SetCount)
        {
            CLog.E(tag, $"要移动的索引{index}, 超过总条目{warp.SetCount}");
            return;
        }
        isMove = false;
        ContentY = -warp.getLocalPositionByIndex(index).y;
        warp.refreshCurrentItem();
        GetCurCenterInindex(index);
    }
}
