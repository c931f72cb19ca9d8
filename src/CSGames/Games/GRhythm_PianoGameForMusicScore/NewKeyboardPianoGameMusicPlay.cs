namespace CSGames;

/// <summary>Playing along on keys with names and pictures. It begins with the microphone, and each reset changes the input.</summary>
public sealed class NewKeyboardPianoGameMusicPlay : KeyPlayGame
{
    /// <summary>It would stick out at the left edge.</summary>
    const int HalfBlackKey = 12;

    protected override TempoTable Tempos => TempoChoice.Keyboard;
    protected override Color Ink => LineBlue;
    protected override bool? StartsOnKeys => null;
    protected override float LineHeight => 373;

    protected override void OnScoreLoaded()
    {
        keys.keyboardManager.SetBlackKeyShowHide(HalfBlackKey, false, false);
        DressKeys(hasMasks: false);
    }
}
