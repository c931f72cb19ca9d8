namespace CSGames;

/// <summary>Thirteen lanterns over a harbour. Light comes in from the side as the voice grows.</summary>
public sealed class PitchGameCtrl : LampVoiceGame
{
    /// <summary>Set in a template for playing without an end.</summary>
    [TemplateField] bool isMiniGame;

    protected override int GameType => 22;
    protected override int Darkness => 105;
    protected override bool IsTimeless => isMiniGame;

    public static PitchGameCtrl Create() => CreateHidden<PitchGameCtrl>(22);

    protected override void OnCreated()
    {
        base.OnCreated();
        ((UiRect)maskTrans).SetSize(new(3 * Rect.Size.x, Rect.Size.y));
        Glow(0, 0);
    }

    // The picture is three screens wide: night on its right, day on its left.
    protected override void Glow(float part, float seconds)
    {
        var place = new Vector3(part > 0 ? part * Rect.Size.x : -Rect.Size.x, 0, 0);
        Tween.Kill(maskTrans);
        if (seconds == 0) maskTrans.LocalPosition = place;
        else Tween.MoveLocal(maskTrans, place, seconds);
    }
}
