namespace CSGames;

/// <summary>The star and the flash of a picture that is struck.</summary>
public sealed class PlayEffect : Component
{
    const float Moment = 0.1f, TapTime = 0.3f, Pale = 0.6f;

    [TemplateField] Image starIma, effectIma;

    Transform Star => starIma.Transform;

    /// <param name="seconds">For which the star grows.</param>
    /// <param name="flash">Seconds for which the flash stays.</param>
    public void PlayAni(float seconds = 0.5f, float flash = 0.5f)
    {
        Begin(0);
        Tween.Fade(effectIma, 1, Moment).OnEnd(() => Tween.Fade(effectIma, 0, Moment).SetDelay(flash));
        Tween.Fade(starIma, Pale, seconds);
        Tween.Scale(Star, 2, seconds).OnEnd(() =>
        {
            Tween.Scale(Star, 0, Moment);
            Tween.Fade(starIma, 1, Moment);
        });
    }

    /// <summary>After a tap it is brief.</summary>
    public void PlayTap()
    {
        Begin(1);
        Tween.Fade(effectIma, 0, Moment).SetDelay(TapTime);
        Tween.Fade(starIma, 0, TapTime + Moment);
        Tween.Scale(Star, 2, TapTime);
    }

    void Begin(float flashAlpha)
    {
        Tween.Kill(Star);
        Tween.Kill(starIma);
        Tween.Kill(effectIma);
        Star.LocalScale = Vector3.zero;
        (starIma.Color, effectIma.Color) = (Color.white, Color.white.WithAlpha(flashAlpha));
    }
}
