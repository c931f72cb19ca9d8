using MusicEngine.Chords;

namespace com.quorble.Chord;

/// <summary>Sorts the fingerings last found into four difficulties, in each of which every inversion has its group.</summary>
public static class ChordClassify
{
    static readonly int[][][] classes = new int[4][][];
    static int groups;

    public static void create()
    {
        Array.Clear(classes);
        groups = 0;
    }

    public static void exec(IntPtr chordFretboardPtr)
    {
        var found = chordFretboardPtr == 0 ? [] : ChordFretboard.Found;
        groups = found.Count == 0 ? 0 : found.Max(f => f.Inversion) + 1;
        for (int i = 0; i < classes.Length; i++)
            classes[i] = [.. Enumerable.Range(0, groups)
                .Select(inversion =>
                    Enumerable.Range(0, found.Count)
                        .Where(f => found[f].Inversion == inversion && found[f].Difficulty == (Difficulty)i)
                        .ToArray())];
    }

    /// <summary>
    /// For each class its groups of fingering numbers and their lengths. An empty group
    /// is null, and so are the lengths when there are no groups.
    /// </summary>
    public static int getClassifyData(out int[][] simpleIndexArrArr, out int[] simpleLenArr, out int[][] middleIndexArrArr,
        out int[] middleLenArr, out int[][] highIndexArrArr, out int[] highLenArr, out int[][] complexIndexArrArr,
        out int[] complexLenArr)
    {
        (simpleIndexArrArr, simpleLenArr) = Read(0);
        (middleIndexArrArr, middleLenArr) = Read(1);
        (highIndexArrArr, highLenArr) = Read(2);
        (complexIndexArrArr, complexLenArr) = Read(3);
        return groups;
    }

    static (int[][], int[]) Read(int index)
    {
        if (groups == 0) return ([], null);
        return (Array.ConvertAll(classes[index], group => group.Length == 0 ? null : group),
            Array.ConvertAll(classes[index], group => group.Length));
    }
}
