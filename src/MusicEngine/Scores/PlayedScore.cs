namespace MusicEngine.Scores;

/// <summary>A score with its measures in the order of playing: what a layout and a player start from.</summary>
public sealed class PlayedScore
{
    public readonly ScoreDocument Document;
    public readonly List<PlayedMeasure> Measures;
    public readonly int HeadMeasures;
    /// <summary>Repeats are written, not played out.</summary>
    public readonly bool AsPrinted;
    /// <summary>Beam groups asked of the app, in metre beats; bars that are missing here are grouped by the pulse.</summary>
    public readonly Dictionary<Bar, int[]> Groups = [];
    readonly Bar[] headBars;
    const int MaxBeats = 1_000_000;

    public PlayedScore(ScoreDocument document, int headMeasures = 0, bool asPrinted = false)
    {
        Document = document;
        AsPrinted = asPrinted;
        HeadMeasures = Math.Clamp(headMeasures, 0, 8);
        Measures = PlayOrder.Unroll(document, HeadMeasures, asPrinted);
        long beats = Measures.Sum(m => m.Source < 0 ? 0L : document.Tracks.Sum(t => (long)t.Bars[m.Source].Beats.Count));
        if (beats > MaxBeats) throw new ScoreException($"with its repeats the score has {beats} beats; {MaxBeats} are possible");
        headBars = document.Tracks.Select(t => ScoreText.RestBar(document.Measures[0], t.Bars[0].Clef)).ToArray();
    }

    public double Seconds => Measures[^1].Start + Measures[^1].Seconds;
    public Bar BarOf(int track, PlayedMeasure measure) =>
        measure.Source < 0 ? headBars[track] : Document.Tracks[track].Bars[measure.Source];
}
