/*
 * Runs the chord rhythm practice inside a mini-game, passing play and pause on to it and turning
 * its share of right chords into stars when the child goes on.
 */
using CSNotation;

namespace CSGames;

/// <summary>The lessons' chord rhythm practice as a mini-game, whose material holds the practice.</summary>
public sealed class ChordPracticeRhythmGame : LittleGameBase
{
    ChordPracticeRhythm practice;

    protected override void _InitData(JsonNode node)
    {
        // The practice is made once and kept, so later data only initialises it again.
        if (practice == null) practice = ChordPracticeRhythm.Create();
        practice.Transform.SetParent(Transform, false);
        practice.Object.Active = true;
        practice.Init(GameMaterial.EntryOf(node)?.ToJsonString());
        if (!practice.Data.IsPlayable) throw new InvalidDataException("The practice needs chords, a measure and a tempo.");
        // Multiplying before dividing keeps the share in whole percent: 4 of 8 gives 50.
        practice.onNextCallback = () => EndWithStars(StarsFor(practice.totalRightChordNum * 100 / practice.Data.totalChordNum), "");
    }

    protected override void _BranchPlay() => practice.BranchPlay();
    protected override void _BranchPause() => practice.BranchPause();
}
