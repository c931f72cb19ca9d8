namespace AppScripts;

/// <summary>Plays the score of the <see cref="BgtTest"/> that stands before it on the same object.</summary>
public sealed class MidiPlayerTest : ScoreTestPlayer
{
    BgtTest _bgtTest;

    protected override void OnFirstFrame()
    {
        _bgtTest = Object.Get<BgtTest>();
        MidiInit();
        DebugTrack();
    }

    public void MidiInit() => CreatePlayer(_bgtTest.musicScorePtr);
    public void DebugTrack() => DumpTracks(_bgtTest.Score);
}
