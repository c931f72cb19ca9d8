using com.quorble.Midi;
using CSAppScripts;
using CSUtils;
using MusicEngine.Chords;
using StageEngine;

namespace CSNotation;

/// <summary>The words and sounds of chords.</summary>
public sealed class ChordUtil : Singleton<ChordUtil>
{
    /// <summary>A kind of chord and its tones in semitones above the root.</summary>
    public readonly record struct ChordRuleBuildIn(string ruleName, int[] ruleArr);

    const int Velocity = 95;

    /// <summary>The thumb, then the index to the little finger.</summary>
    public static readonly Color[] FingerColors = [.. new[] { "#4E5791", "#9A2ABA", "#00C6FF", "#CE7424", "#D94990" }.Select(Color.Parse)];

    public readonly string[] baseName = ChordNamer.Tones;
    /// <summary>Semitones from each root to the next letter.</summary>
    public readonly int[] baseWidth = [2, 2, 2, 2, 1, 2, 2, 2, 2, 2, 2, 1];
    public readonly ChordRuleBuildIn[] chordRuleBuildInArr =
    [
        .. ChordNamer.Kinds.Select(kind => new ChordRuleBuildIn(kind.Suffix == "" ? "M" : kind.Suffix, kind.Intervals))
    ];

    public string getToneName(int index) => baseName[index];
    public string[] getBaseNameArr() => baseName;
    public ChordRuleBuildIn[] getRulesArr() => chordRuleBuildInArr;

    /// <param name="addWidth">Counted like an interval: 3 is a third.</param>
    public int toneAddWidth(int toneIndex, int addWidth)
    {
        for (int step = 1; step < addWidth; step++) toneIndex = (toneIndex + baseWidth[toneIndex]) % 12;
        return toneIndex;
    }

    /// <summary>The open strings of the child's instrument, the lowest place first.</summary>
    public static int[] reversedTuneArr => ReverseArr(ApplicationData.GetGuitarTune());

    /// <summary>The usual open strings of a guitar (6) or a ukulele, the first string first.</summary>
    public static int[] TuningOf(int strings) => strings == 6 ? [64, 59, 55, 50, 45, 40] : [69, 64, 60, 67];

    public static T[] ReverseArr<T>(T[] values) => [.. Enumerable.Reverse(values)];

    /// <summary>The highest fret and the lowest that is pressed; without a pressed one that is the first.</summary>
    public static (int Lowest, int Highest) FretRange(IEnumerable<int> frets) =>
        (frets.Where(fret => fret > 0).DefaultIfEmpty(1).Min(), frets.DefaultIfEmpty(0).Max());

    /// <summary>Strums it, last string first.</summary>
    public static void PlayChordSound(ChordNodeInfor chord)
    {
        CLog.i(nameof(ChordUtil), "PlayChordSound fretArr= " + string.Join(',', chord.fretArr));
        int[] pitches = Pitches(chord);
        MidiToolbox.midiToolbox_playArpeggio(pitches, [.. pitches.Select(_ => Velocity)], 0, -1, 2);
    }

    public static int[] Pitches(ChordNodeInfor chord)
    {
        int[] tuning = TuningOf(chord.fretArr.Length);
        return [.. chord.fretArr.Select((fret, s) => fret < 0 ? -1 : tuning[s] + fret).Where(pitch => pitch >= 0).Reverse()];
    }
}
