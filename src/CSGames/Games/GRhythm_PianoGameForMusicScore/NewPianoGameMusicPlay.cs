namespace CSGames;

/// <summary>Playing along on two octaves of a plain piano. The material says whether the keys or the microphone come first.</summary>
public sealed class NewPianoGameMusicPlay : KeyPlayGame
{
    protected override TempoTable Tempos => TempoChoice.Piano;
    protected override Color Ink => Color.black;
    protected override bool IsNewLook => false;
}
