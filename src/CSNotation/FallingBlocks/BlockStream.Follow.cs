using CSAppScripts;
using StageEngine;

namespace CSNotation;

// The keyboard moves sideways to keep the coming notes in view.
public abstract partial class BlockStream
{
    /// <summary>How far above the line a point is looked at.</summary>
    const float LookAhead = 400;
    const float LeftMargin = 20, RightMargin = 50, MoveSeconds = 2.5f, CenteringSpeed = 300;

    public bool isShowMoveAnimtion = true;
    /// <summary>False while the child drags the keyboard.</summary>
    public bool isPlayMoveAnim = true;
    /// <summary>Least milliseconds between moves in opposite directions.</summary>
    public int animTimeSpace = 2500;

    int currAnimtionIndex, notMoveCount = -1;
    bool isFirstMoveCenter = true, isAnimMoveCenter;
    Tween _tweener;
    /// <summary>True towards the high keys.</summary>
    bool preMoveDirection;
    float preMoveValue, preAnimTime;

    /// <summary>False leaves the keyboard where the host has put it at the start and after a change of hands.</summary>
    protected virtual bool CentersKeyboard => true;

    float ContentX => contentRt.AnchoredPosition.x;

    float CenterOn(PointBean point) => MathF.Min(0, (ScreenSize.x - point.minPositionX - point.maxPositionX) / 2);

    /// <summary>The move that brings a point into view; null when it is in view.</summary>
    (float Target, bool Direction)? MoveTo(PointBean point)
    {
        float left = MathF.Abs(ContentX), rightEdge = point.maxPositionX + WhiteBlock;
        if (point.minPositionX < left) return (MathF.Min(0, LeftMargin - point.minPositionX), false);
        if (left + ScreenSize.x < rightEdge) return (ScreenSize.x - rightEdge - RightMargin, true);
        return null;
    }

    void moveToCenter(PointBean point)
    {
        isFirstMoveCenter = false;
        if (!CentersKeyboard) return;
        Tween.Kill(contentRt);
        contentRt.Object.setPositionX(CenterOn(point));
    }

    void animMoveToCenter(PointBean point)
    {
        if (!CentersKeyboard || (handMode == BothHands ? MoveTo(point)?.Target : CenterOn(point)) is not { } target) return;
        isAnimMoveCenter = false;
        MoveContent(target, MathF.Abs(target - ContentX) / CenteringSpeed);
    }

    void MoveContent(float x, float seconds)
    {
        pauseMoveAnim();
        _tweener = Tween.MoveAnchoredX(contentRt, x, seconds);
    }

    public void pauseMoveAnim() => _tweener?.Kill();

    /// <summary>The places that they were measured at hold no more.</summary>
    void SkipMovesOfLoadedPoints() => notMoveCount = usePointList.Count - (isShowMoveAnimtion ? currAnimtionIndex : 0);

    void showMovePointAnimation(float offset)
    {
        if (!isShowMoveAnimtion || currAnimtionIndex >= usePointList.Count) return;
        PointBean point = usePointList[currAnimtionIndex];
        if (offset < point.startPiont - LookAhead) return;
        currAnimtionIndex++;
        if (notMoveCount > 0) notMoveCount--;
        else if (isPlayMoveAnim && MoveTo(point) is var (target, direction)) showAnim(target, direction);
    }

    void showAnim(float endValue, bool direction)
    {
        if (_tweener != null)
        {
            bool goesFurther = direction ? endValue < preMoveValue : endValue > preMoveValue;
            bool isTooSoon = (Time.Now - preAnimTime) * 1000 < animTimeSpace;
            bool mustWait = direction == preMoveDirection ? _tweener.IsRunning && !goesFurther : _tweener.IsRunning || isTooSoon;
            if (mustWait) return;
        }
        MoveContent(endValue, MoveSeconds);
        (preMoveValue, preAnimTime, preMoveDirection) = (endValue, Time.Now, direction);
    }
}
