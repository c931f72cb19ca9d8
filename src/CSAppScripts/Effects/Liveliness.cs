using StageEngine;

namespace CSAppScripts;

/// <summary>Small movements that every screen shares: of those who wait, and of an answer that is right or wrong.</summary>
public static class Liveliness
{
    /// <summary>Sinks and rises a little for ever. Stand the pivot at the feet.</summary>
    public static Tween Breathe(Transform somebody, float seconds = 0.9f) =>
        Tween.Scale(somebody, new Vector3(1.025f, 0.965f, 1), seconds).SetEase(Ease.InOutSine).Loops(-1, LoopKind.ThereAndBack);

    /// <summary>Yes, that is right.</summary>
    public static Tween Hop(Transform somebody) =>
        Anew(somebody, nameof(Hop), () => Tween.PunchScale(somebody, new Vector3(0.12f, 0.12f, 0), 0.35f, 6));

    /// <summary>A short no, left and right.</summary>
    public static Tween Shake(Transform somebody) =>
        Anew(somebody, nameof(Shake), () => Tween.ShakePosition(somebody, 0.35f, new Vector3(12, 0, 0), 24, 0));

    /// <summary>One that is still under way ends first, or the next would begin, and end, in the middle of it.</summary>
    static Tween Anew(Transform somebody, string movement, Func<Tween> begin)
    {
        object id = (somebody, movement);
        Tween.Complete(id);
        return begin().SetId(id);
    }
}
