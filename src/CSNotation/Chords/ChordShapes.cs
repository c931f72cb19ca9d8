using com.quorble.Chord;

namespace CSNotation;

/// <summary>The ways to play a chord, from easy to hard, those at the nut first.</summary>
public sealed class ChordShapes
{
    static readonly int[] usualC7 = [-1, 3, 2, 3, 1, 0], usualC7Fingers = [-1, 3, 2, 4, 1, 0];

    /// <summary>Shapes that everybody learns first, as the engine lists them, the lowest place first.</summary>
    static readonly (int Strings, int Root, int[] Intervals, int[] Frets)[] standard =
    [
        (4, 4, [4, 7], [4, 4, 4, 2]), (4, 4, [3, 7], [0, 4, 3, 2]), (4, 5, [4, 7], [2, 0, 1, 0]), (4, 5, [3, 7], [1, 0, 1, 3]),
        (6, 5, [4, 7], [1, 3, 3, 2, 1, 1]), (6, 7, [4, 7], [3, 2, 0, 0, 0, 3]),
        (6, 9, [3, 7], [0, 0, 2, 2, 1, 0]), (6, 4, [3, 7], [0, 2, 2, 0, 0, 0]),
        (6, 1, [3, 7, 10], [-1, 4, 6, 4, 5, 4]),
        (6, 1, [3, 7], [-1, 4, 6, 6, 5, 4]),
        (6, 11, [3, 7], [-1, 2, 4, 4, 3, 2]),
        (6, 11, [4, 7], [-1, 2, 4, 4, 4, 2]),
        (6, 9, [2, 7], [-1, 0, 2, 2, 0, 0]), (6, 0, [4, 7, 10], usualC7), (6, 0, [4, 7, 11], [-1, 3, 2, 0, 0, 0]),
        (6, 4, [3, 7, 10], [0, 2, 2, 0, 3, 0]),
        (6, 6, [3, 7], [2, 4, 4, 2, 2, 2]), (6, 5, [4, 7, 11], [-1, -1, 3, 2, 1, 0]),
        (6, 7, [3, 7], [3, 5, 5, 3, 3, 3]), (6, 8, [3, 7], [4, 6, 6, 4, 4, 4]),
    ];

    readonly List<ChordNodeInfor>[] classes = new List<ChordNodeInfor>[4];

    public IReadOnlyList<ChordNodeInfor> Of(int difficulty) => classes[difficulty];

    public ChordShapes(string name, int strings, int root, int[] intervals)
    {
        ChordFretboard.setTune(ChordUtil.ReverseArr(ChordUtil.TuningOf(strings)));
        ChordFretboard.setRule(root, intervals);
        ChordFretboard.enableTransform(true);
        ChordFretboard.exec();
        ChordFretboard.getChordData(strings, out int[][] frets, out int[][] fingers, out _, out _, out _);
        ChordClassify.create();
        ChordClassify.exec(ChordFretboard.chordFretboardPtr);
        ChordClassify.getClassifyData(out int[][] simple, out _, out int[][] middle, out _,
            out int[][] high, out _, out int[][] complex, out _);

        int[] first = standard.FirstOrDefault(shape => shape.Strings == strings
            && shape.Root == root && shape.Intervals.SequenceEqual(intervals)).Frets;
        int[][][] groups = [simple, middle, high, complex];
        for (int i = 0; i < classes.Length; i++)
        {
            var shapes = groups[i].SelectMany(group => group ?? []).Select(shape => (Frets: frets[shape], Fingers: fingers[shape]));
            classes[i] = [.. SortAndTop([.. shapes.Where(shape => shape.Frets.Any(fret => fret > 0))], first)
                .Select((shape, place) => new ChordNodeInfor
            {
                name = $"{place} - {name}",
                baseFret = 1,
                fretArr = ChordUtil.ReverseArr(shape.Frets),
                fingerArr = ChordUtil.ReverseArr(shape.Fingers),
            })];
        }
    }

    /// <param name="first">The shape to begin with, if it is among them.</param>
    static List<(int[] Frets, int[] Fingers)> SortAndTop(List<(int[] Frets, int[] Fingers)> shapes, int[] first)
    {
        // Shapes at the same fret change places on the way: this order is the one that children know from the library.
        List<int> places = [.. shapes.Select(shape => ChordUtil.FretRange(shape.Frets).Lowest)];
        for (int i = 0; i < shapes.Count - 1; i++)
        {
            int lowest = i;
            for (int j = i + 1; j < shapes.Count; j++)
                if (places[j] < places[lowest]) lowest = j;
            (shapes[i], shapes[lowest]) = (shapes[lowest], shapes[i]);
            (places[i], places[lowest]) = (places[lowest], places[i]);
        }
        // The usual C7 leaves out a tone, so the engine doesn't know it. It takes the second place before it goes to the top.
        if (first == usualC7 && shapes.Count > 1) shapes[1] = (usualC7, usualC7Fingers);
        else if (first == usualC7 && shapes.Count == 1) shapes.Add((usualC7, usualC7Fingers));
        int place = first == null ? -1 : shapes.FindIndex(shape => shape.Frets.SequenceEqual(first));
        if (place <= 0) return shapes;
        var usual = shapes[place];
        shapes.RemoveAt(place);
        shapes.Insert(0, usual);
        return shapes;
    }
}
