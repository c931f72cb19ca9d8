namespace CSGames;

/// <summary>Playing along on keys with names and pictures. It begins with the microphone.</summary>
public sealed class NewKeyboardPianoGameMusicPlay : KeyPlayGame
{
    protected override TempoTable Tempos => TempoChoice.Keyboard;
    protected override Color Ink => LineBlue;
    protected override bool? StartsOnKeys => null;
    protected override float LineHeight => 373;

    protected override void OnScoreLoaded() => DressKeys(hasMasks: false);
}
