namespace CSGames;

/// <summary>Small movements of those who wait, so that nobody looks like a stone.</summary>
public static class Liveliness
{
    /// <summary>Sinks and rises a little for ever. Stand the pivot at the feet.</summary>
    public static Tween Breathe(Transform somebody, float seconds = 0.9f) =>
        Tween.Scale(somebody, new Vector3(1.025f, 0.965f, 1), seconds).SetEase(Ease.InOutSine).Loops(-1, LoopKind.ThereAndBack);
}
