using MusicEngine.Chords;

namespace com.quorble.Chord;

/// <summary>Lists the fingerings of a chord. Without <see cref="create"/> every call does nothing.</summary>
public static class ChordFretboard
{
    static int[] tuning = [], intervals = [];
    static int root;
    static bool withInversions;

    /// <summary>Handed to <see cref="ChordClassify.exec"/>.</summary>
    public static IntPtr chordFretboardPtr { get; private set; }
    internal static List<Fingering> Found { get; private set; } = [];

    public static void create()
    {
        chordFretboardPtr += 1;
        Found = [];
    }

    /// <param name="tuneArr">Open strings, the lowest first.</param>
    public static void setTune(int[] tuneArr) => tuning = tuneArr;

    /// <param name="chordBase">0 for C to 11 for B.</param>
    /// <param name="ruleArr">Semitones above the root.</param>
    public static void setRule(int chordBase, int[] ruleArr) => (root, intervals) = (chordBase, ruleArr);

    public static void enableTransform(int flag) => withInversions = flag != 0;
    public static void enableTransform(bool flag) => withInversions = flag;

    public static void exec() => Found = chordFretboardPtr == 0 ? [] : FingeringFinder.Find(tuning, root, intervals, withInversions);

    /// <summary>Frets, fingers, tone names, effort and inversion of each fingering; the last two are null when there is none.</summary>
    public static int getChordData(
        int stringNum, out int[][] chordArrArr, out int[][] fingerArrArr, out string[][] chordNameArrarr,
        out int[] chordCoefArr, out int[] chordTransformArr)
    {
        chordArrArr = [.. Found.Select(f => f.Frets)];
        fingerArrArr = [.. Found.Select(f => f.Fingers)];
        chordNameArrarr = [.. Found.Select(f =>
            f.Frets.Select((fret, s) => fret < 0 ? null : ChordNamer.Tones[(tuning[s] + fret) % 12]).ToArray())];
        chordCoefArr = Found.Count == 0 ? null : [.. Found.Select(f => f.Effort)];
        chordTransformArr = Found.Count == 0 ? null : [.. Found.Select(f => f.Inversion)];
        return Found.Count;
    }

    /// <summary>How many different tones the chord has.</summary>
    public static int getMusicalLength() => intervals.Length + 1;
    public static int getStringNum() => tuning.Length;
    public static void debug() { }
}
