using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>A list that asks for fresh data when it is pulled down, and for more when it is pulled up past its end.</summary>
public sealed class MyDragScrollRect : ScrollView
{
    public enum Direction { Horizontal, Vertical, None }

    const string tag = "MyDragScrollRect";
    const int FromTop = 0, AtBottom = 1, Past = 0, NotPast = 1;

    public Action<Vector2> onScrollValueChanged;
    public Action onScrollBeginDrag, onScrollEndDrag, onDoRefrushComplete;
    /// <summary>0 to refresh from the top, 1 to load more. The list waits for <see cref="DoRefrushComplete"/>.</summary>
    public Action<int> onDoRefrushData;
    /// <summary>0 when it is pulled past the threshold, else 1; and by how much it is pulled.</summary>
    public Action<int, float> onScrollOverOffsetUp, onScrollOverOffsetBottom;
    public float OffsetDragTop = 140, OffsetDragBottom = 170, MoveOffsetTime = 0.2f;
    [NotCopied] public bool IsDrag, IsRequestData, IsStop;
    [NotCopied] public bool IsMorethanDragOffsetUp, IsMorethanDragOffsetBottom, IsMorethanContentHeight;
    [NotCopied] public float contentY, scrollHeight;

    /// <summary>From a release past a threshold until the data have come.</summary>
    bool isHeld;

    public Direction m_Direction => Vertical ? Direction.Vertical : Horizontal ? Direction.Horizontal : Direction.None;

    protected override bool HoldsStill => IsStop;
    float EndY => Content.Size.y - scrollHeight;

    public void Init()
    {
        StopMovement();
        Changed.Remove(OnChanged);
        Changed.Add(OnChanged);
        scrollHeight = (Viewport != null ? Viewport : Rect).Size.y;
    }

    void OnChanged(Vector2 position)
    {
        onScrollValueChanged?.Invoke(position);
        contentY = Content.AnchoredPosition.y;
        if (isHeld) return;

        // Only a finger arms the list: a fling that overshoots has no release that would free it again.
        float pastEnd = contentY - EndY;
        IsMorethanContentHeight = EndY > 0;
        IsMorethanDragOffsetUp = IsDrag && contentY < -OffsetDragTop;
        IsMorethanDragOffsetBottom = IsDrag && pastEnd > OffsetDragBottom;
        IsStop = IsMorethanDragOffsetUp || IsMorethanDragOffsetBottom && IsMorethanContentHeight;
        if (IsStop)
        {
            CLog.E(tag, IsMorethanDragOffsetUp ? "下拉刷新" : "上拉刷新");
            StopMovement();
            if (IsMorethanDragOffsetUp) onScrollOverOffsetUp?.Invoke(Past, contentY);
            else onScrollOverOffsetBottom?.Invoke(Past, pastEnd);
            return;
        }
        if (IsMorethanContentHeight) onScrollOverOffsetBottom?.Invoke(NotPast, pastEnd);
        onScrollOverOffsetUp?.Invoke(NotPast, contentY);
    }

    public override void OnBeginDrag(PointerEvent e)
    {
        Direction drag = Math.Abs(e.Delta.x) > Math.Abs(e.Delta.y) ? Direction.Horizontal : Direction.Vertical;
        IsDrag = drag == m_Direction;
        if (!IsDrag) return;
        LetGo();
        base.OnBeginDrag(e);
        onScrollBeginDrag?.Invoke();
    }

    public override void OnDrag(PointerEvent e)
    {
        if (IsDrag) base.OnDrag(e);
    }

    public override void OnEndDrag(PointerEvent e)
    {
        if (!IsDrag) return;
        IsDrag = false;
        if (IsStop && IsMorethanDragOffsetUp) HoldAt(-OffsetDragTop, FromTop);
        else if (IsStop) HoldAt(EndY + OffsetDragBottom, AtBottom);
        base.OnEndDrag(e);
        onScrollEndDrag?.Invoke();
    }

    void HoldAt(float y, int type)
    {
        isHeld = true;
        Tween.MoveAnchoredY(Content, y, MoveOffsetTime).SetId(this).OnEnd(() => Request(type));
    }

    void Request(int type)
    {
        if (IsRequestData) return;
        if (onDoRefrushData == null)
        {
            LetGo();
            return;
        }
        IsRequestData = true;
        CLog.E(tag, type == FromTop ? "下拉刷新数据onDorRefrushData" : "上拉加载数据onDorRefrushData");
        onDoRefrushData(type);
    }

    public void DoRefrushComplete()
    {
        LetGo();
        IsRequestData = false;
        CLog.E(tag, "刷新数据完成DoRefrushComplete");
        onDoRefrushComplete?.Invoke();
    }

    void LetGo()
    {
        Tween.Kill(this);
        IsStop = isHeld = false;
    }
}
