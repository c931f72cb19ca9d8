using com.quorble.Midi;
using MusicEngine.Chords;

namespace CSNotation;

/// <summary>One way to play a chord. Strings run from the first, the highest, on; fret -1 is a silent string, 0 an open one.</summary>
public struct ChordNodeInfor
{
    public string name;
    public int baseFret;
    public int[] fretArr, fingerArr;
}

/// <summary>The words and sounds of chords.</summary>
public static class ChordUtil
{
    /// <summary>A kind of chord and its tones in semitones above the root.</summary>
    public readonly record struct ChordRuleBuildIn(string ruleName, int[] ruleArr);

    const int Velocity = 95;

    public static string[] baseName => ChordNamer.Tones;
    public static readonly ChordRuleBuildIn[] chordRuleBuildInArr =
    [
        .. ChordNamer.Kinds.Select(kind => new ChordRuleBuildIn(kind.Suffix == "" ? "M" : kind.Suffix, kind.Intervals))
    ];

    /// <summary>The open strings of a guitar or a ukulele, the lowest place first.</summary>
    public static int[] reversedTuneArr(int strings) => strings == 6 ? [40, 45, 50, 55, 59, 64] : [67, 60, 64, 69];

    /// <summary>Strums it, last string first.</summary>
    public static void PlayChordSound(ChordNodeInfor chord)
    {
        int[] pitches = Pitches(chord);
        MidiToolbox.midiToolbox_playArpeggio(pitches, [.. pitches.Select(_ => Velocity)], 0, -1, 2);
    }

    public static int[] Pitches(ChordNodeInfor chord)
    {
        int[] tuning = reversedTuneArr(chord.fretArr.Length);
        return [.. chord.fretArr.Reverse().Select((fret, s) => fret < 0 ? -1 : tuning[s] + fret).Where(pitch => pitch >= 0)];
    }
}
