using CSAppScripts;
using StageEngine;

namespace CSNotation;

// The keyboard moves sideways to keep the coming notes in view.
public abstract partial class BlockStream
{
    /// <summary>How far above the line a point is looked at.</summary>
    const float LookAhead = 400;
    const float LeftMargin = 20, RightMargin = 50, Speed = 300;
    /// <summary>Seconds before a note is due by which the keys have come to rest, and from which on nothing keeps them waiting.</summary>
    const float Ready = 0.4f, Urgent = 1;
    /// <summary>Seconds for which the keys of a note that has arrived stay in view, if the next ones can wait so long.</summary>
    const float Stay = 0.25f;

    public bool isShowMoveAnimtion = true;
    /// <summary>False while the child drags the keyboard.</summary>
    public bool isPlayMoveAnim = true;
    /// <summary>Least milliseconds between moves in opposite directions, unless a note is due.</summary>
    public int animTimeSpace = 2500;

    bool isFirstMoveCenter = true, isAnimMoveCenter;
    Tween _tweener;
    /// <summary>True towards the high keys.</summary>
    bool preMoveDirection;
    double preAnimTime;

    /// <summary>False leaves the keyboard where the host has put it at the start and after a change of hands.</summary>
    protected virtual bool CentersKeyboard => true;

    /// <summary>The keys move under a finger that rests.</summary>
    public bool IsMovingKeys => _tweener is { IsRunning: true };

    float ContentX => contentRt.AnchoredPosition.x;

    float CenterOn(PointBean point) => MathF.Min(0, (ScreenSize.x - point.minPositionX - point.maxPositionX) / 2);

    bool IsInView(PointBean point) => point.minPositionX >= -ContentX && point.maxPositionX + WhiteBlock <= ScreenSize.x - ContentX;

    void moveToCenter(PointBean point)
    {
        isFirstMoveCenter = false;
        if (!CentersKeyboard) return;
        Tween.Kill(contentRt);
        contentRt.Object.setPositionX(CenterOn(point));
    }

    void animMoveToCenter(PointBean point)
    {
        isAnimMoveCenter = false;
        if (!CentersKeyboard || handMode == BothHands && IsInView(point)) return;
        float target = CenterOn(point);
        MoveContent(target, MathF.Abs(target - ContentX) / Speed);
    }

    void MoveContent(float x, float seconds)
    {
        pauseMoveAnim();
        _tweener = Tween.MoveAnchoredX(contentRt, x, seconds);
    }

    public void pauseMoveAnim() => _tweener?.Kill();

    void showMovePointAnimation(float offset)
    {
        if (!isShowMoveAnimtion || !isPlayMoveAnim || IsMovingKeys) return;
        PointBean[] coming = [.. usePointList.Where(point => point.isActive)];
        if (coming.Length == 0) return;
        // The one that has just arrived may still be struck.
        if (isCollidedPointList is [.., { isActive: true } last] && IsStillStruck(last, coming[0])) coming = [last, .. coming];

        (float left, float right) = (coming[0].minPositionX, coming[0].maxPositionX);
        PointBean unseen = null;
        foreach (PointBean point in coming)
        {
            (float lower, float higher) = (MathF.Min(left, point.minPositionX), MathF.Max(right, point.maxPositionX));
            // As many of them as there is room for, so that the keys move seldom.
            if (point != coming[0] && higher - lower > ScreenSize.x - WhiteBlock - LeftMargin - RightMargin) break;
            (left, right) = (lower, higher);
            if (!IsInView(point)) unseen ??= point;
        }
        if (unseen == null || offset < unseen.startPiont - LookAhead) return;
        showAnim(left, right, clock.TimeAt(unseen.startPiont) - curPlayTime);
    }

    bool IsStillStruck(PointBean arrived, PointBean next)
    {
        float time = clock.TimeAt(arrived.startPiont);
        return curPlayTime < MathF.Min(time + Stay, (time + clock.TimeAt(next.startPiont)) / 2);
    }

    /// <param name="due">Seconds until a note between these places is due.</param>
    void showAnim(float left, float right, float due)
    {
        float last = MathF.Min(0, LeftMargin - left), first = MathF.Min(last, ScreenSize.x - right - WhiteBlock - RightMargin);
        float target = Math.Clamp(ContentX, first, last);
        bool direction = target < ContentX;
        bool isTooSoon = direction != preMoveDirection && (Time.Now - preAnimTime) * 1000 < animTimeSpace;
        if (target == ContentX || isTooSoon && due > Urgent) return;
        MoveContent(target, MathF.Max(0.1f, MathF.Min(due - Ready, MathF.Abs(target - ContentX) / Speed)));
        (preAnimTime, preMoveDirection) = (Time.Now, direction);
    }
}
