/*
 * Fits the chord-fishing base class to the ukulele: the diagram is made without reading the
 * material entry, and play and replay both start the round directly.
 */
using CSNotation;

namespace CSGames;

/// <summary>Chord fishing on the ukulele.</summary>
public sealed class GWait_FishingGame : ChordFishingGame
{
    protected override int[] Tuning => ChordUtil.TuningOf(4);
    protected override float RowHeight => -80;

    protected override ChordNode MakeDiagram(JsonNode entry, Transform holder) => MakeUkuleleDiagram(holder);
    protected override void _BranchPlay() => StartPlayGame();
    protected override void PlayAgain() => StartPlayGame();
}
