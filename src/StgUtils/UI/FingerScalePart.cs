/*
 * Turns a two-finger pinch into a signed step per frame. Run takes only the direction from
 * FingerScaleJudge, so the step depends on frame time and scaleSpeed, not on how fast the fingers
 * move.
 */
using StageEngine;

namespace StgUtils;

/// <summary>Whether two fingers move apart or together.</summary>
public sealed class FingerScalePart
{
    public float scaleSpeed = 1;
    Vector2 lastFinger1, lastFinger2;

    public static bool IsEditor => CCanvas.IsEditor;

    public float Run(float frameTime)
    {
        if (Touches.Count < 2 || (Touches.At(0).Phase != TouchPhase.Moved && Touches.At(1).Phase != TouchPhase.Moved)) return 0;
        return FingerScaleJudge(ref lastFinger1, ref lastFinger2) * frameTime * scaleSpeed;
    }

    public static float FingerScaleJudge(ref Vector2 last1, ref Vector2 last2)
    {
        Vector2 now1 = Touches.At(0).Position, now2 = Touches.At(1).Position;
        // A distance of 100 before and 120 now gives 1, 80 gives -1.
        int growth = MathF.Sign(Vector2.Distance(now1, now2) - Vector2.Distance(last1, last2));
        (last1, last2) = (now1, now2);
        return growth;
    }
}
