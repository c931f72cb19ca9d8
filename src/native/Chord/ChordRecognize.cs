using MusicEngine.Chords;
using StageEngine;

namespace com.quorble.Chord;

/// <summary>Tells which chords some frets may mean.</summary>
public static class ChordRecognize
{
    static bool isCreated;
    static int[] tuning = [];
    static List<NamedChord> found = [];

    public static void create()
    {
        (isCreated, found) = (true, []);
        Platform.Log(LogKind.Log, "chordRecognize_new result=0");
    }

    public static void setTune(int[] tuneArr) => tuning = tuneArr;

    /// <param name="searchArr">A fret for each string in the order of the tuning, -1 for a silent one.</param>
    /// <param name="transformFlag">Callers send 0; the root may lie in any voice either way.</param>
    public static void search(int[] searchArr, int transformFlag)
    {
        Platform.Log(LogKind.Log, "search Arr= " + List(searchArr));
        found = isCreated ? ChordNamer.Find(tuning, searchArr) : [];
    }

    public static int getSearchData(int stringNum, out string[] searchNameArr, out int[][] searchArrArr, out int[] searchRootArr,
        out int[] searchLenArr)
    {
        searchNameArr = [.. found.Select(chord => chord.Name)];
        searchArrArr = [.. found.Select(chord => chord.Intervals)];
        searchRootArr = found.Count == 0 ? null : [.. found.Select(chord => chord.Root)];
        searchLenArr = found.Count == 0 ? null : [.. found.Select(chord => chord.Intervals.Length)];
        Platform.Log(LogKind.Log, "etSearchData len = " + found.Count);
        Platform.Log(LogKind.Log, "etSearchData test = " + List(searchNameArr));
        return found.Count;
    }

    static string List<T>(T[] values) => string.Concat(values.Select(value => value + ","));
}
