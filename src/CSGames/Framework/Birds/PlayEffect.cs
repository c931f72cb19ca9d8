namespace CSGames;

/// <summary>The star and the flash of a picture that is struck.</summary>
public sealed class PlayEffect : Component
{
    [TemplateField] Image starIma, effectIma;

    /// <summary>After a tap it is brief; what the ear has heard is shown for longer.</summary>
    public void PlayAni(float seconds = 0.5f)
    {
        Transform star = starIma.Transform;
        Tween.Kill(star);
        Tween.Kill(starIma);
        Tween.Kill(effectIma);
        star.LocalScale = Vector3.zero;
        starIma.Color = effectIma.Color = Color.white;
        Tween.Scale(star, 2, seconds);
        Tween.Fade(starIma, 0, seconds + 0.1f);
        Tween.Fade(effectIma, 0, 0.1f).SetDelay(seconds);
    }
}
