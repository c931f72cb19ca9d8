using com.quorble.BGT;
using MusicEngine.Scores;
using MusicEngine.Synth;

namespace com.quorble.common;

/// <summary>
/// Reads the instruments and runs a short score through the whole machinery, so
/// that the first lesson opens as fast as the next.
/// </summary>
public static class MusicWarmUp
{
    public static Task Begin(string soundPath) => Task.Run(() =>
    {
        var score = new PlayedScore(ScoreFile.Parse("""@M{\time 2/4}`8 8:3 8:3 8:3 8`,c e ~e g+c' o;@L "a b" """));
        LayOut(score);
        // A missing file is reported by whoever wants to play.
        try { _ = new ScorePlayer(score, Instruments.Load(soundPath)); }
        catch (IOException) { }
    });

    static unsafe void LayOut(PlayedScore score)
    {
        using var memory = new NativeArena();
        BGTParse_Internal.MusicScoreRender layout;
        ScoreLayout.Write(score, new(), memory, &layout);
        BGTParse.convertMusicScoreRender((IntPtr)(&layout));
    }
}
