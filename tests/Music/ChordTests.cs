/*
 * Checks the chord engine's static classes on a guitar and a ukulele: which shapes are found for a
 * chord, which fingers lie on them, how they are sorted, and which names are read back from frets.
 * Find drives ChordFretboard and leaves the result there, where ChordClassify picks it up through
 * chordFretboardPtr. The engine classes need their calls in order: create first, then settings,
 * then the run, and the data last.
 */
using com.quorble.Chord;
using MusicEngine.Chords;
using Xunit;

namespace Tests.Music;

/// <summary>
/// xUnit runs the tests of one collection one after another. These need that, as the engine's calls
/// are static and a second test would change the tuning or rule between setTune and exec.
/// </summary>
[Collection("stage")]
public class ChordTests
{
    /// <summary>
    /// MIDI pitches of the open strings, in the order in which shapes list their frets. Ukulele 0 4
    /// 3 2 sounds 67, 64, 67, 71, which is G, E, G, B: E minor.
    /// </summary>
    static readonly int[] guitar = [40, 45, 50, 55, 59, 64], ukulele = [67, 60, 64, 69];

    /// <summary>
    /// The root is a pitch class from 0 for C to 11 for B. The intervals are semitones above it and
    /// leave out the root itself, so 9 with 3 and 7 is A minor.
    /// </summary>
    static List<int[]> Find(int[] tuning, int root, int[] intervals)
    {
        ChordFretboard.create();
        ChordFretboard.setTune(tuning);
        ChordFretboard.setRule(root, intervals);
        ChordFretboard.enableTransform(1);
        ChordFretboard.exec();
        ChordFretboard.getChordData(tuning.Length, out int[][] frets, out _, out _, out _, out _);
        return [.. frets];
    }

    /// <summary>The shapes that every book shows, from the lowest string on.</summary>
    [Theory]
    [InlineData(4, 4, "4 7", "4 4 4 2")]
    [InlineData(4, 4, "3 7", "0 4 3 2")]
    [InlineData(4, 5, "4 7", "2 0 1 0")]
    [InlineData(4, 5, "3 7", "1 0 1 3")]
    [InlineData(6, 5, "4 7", "1 3 3 2 1 1")]
    [InlineData(6, 7, "4 7", "3 2 0 0 0 3")]
    [InlineData(6, 9, "3 7", "0 0 2 2 1 0")]
    [InlineData(6, 4, "3 7", "0 2 2 0 0 0")]
    [InlineData(6, 1, "3 7 10", "-1 4 6 4 5 4")]
    [InlineData(6, 1, "3 7", "-1 4 6 6 5 4")]
    [InlineData(6, 11, "3 7", "-1 2 4 4 3 2")]
    [InlineData(6, 11, "4 7", "-1 2 4 4 4 2")]
    [InlineData(6, 9, "2 7", "-1 0 2 2 0 0")]
    [InlineData(6, 0, "4 7 11", "-1 3 2 0 0 0")]
    [InlineData(6, 4, "3 7 10", "0 2 2 0 3 0")]
    [InlineData(6, 6, "3 7", "2 4 4 2 2 2")]
    [InlineData(6, 5, "4 7 11", "-1 -1 3 2 1 0")]
    [InlineData(6, 7, "3 7", "3 5 5 3 3 3")]
    [InlineData(6, 8, "3 7", "4 6 6 4 4 4")]
    public void UsualShapesAreFound(int strings, int root, string intervals, string shape)
    {
        int[] Numbers(string text) => [.. text.Split(' ').Select(int.Parse)];
        // xUnit compares the arrays by content here, so a found shape matches when its frets agree
        // string by string, with -1 for a string that is not played.
        Assert.Contains(Numbers(shape), Find(strings == 4 ? ukulele : guitar, root, Numbers(intervals)));
    }

    /// <summary>Near the nut a finger has the fret of its number, as books show it; further up the hand moves along.</summary>
    [Theory]
    [InlineData("0 0 0 3", "0 0 0 3", Difficulty.Simple)]
    [InlineData("2 0 0 0", "2 0 0 0", Difficulty.Simple)]
    [InlineData("2 0 1 0", "2 0 1 0", Difficulty.Simple)]
    [InlineData("0 4 3 2", "0 3 2 1", Difficulty.Simple)]
    [InlineData("-1 -1 0 2 3 2", "-1 -1 0 1 3 2", Difficulty.Simple)]
    [InlineData("0 2 2 0 0 0", "0 2 3 0 0 0", Difficulty.Simple)]
    [InlineData("2 4 4 2 2 2", "1 3 4 1 1 1", Difficulty.Middle)]
    [InlineData("2 2 3 2", "1 1 2 1", Difficulty.Middle)]
    [InlineData("7 6 8 0", "2 1 3 0", Difficulty.Middle)]
    public void FingersLieWhereTeachersPutThem(string frets, string fingers, Difficulty difficulty)
    {
        // TakeInHand has to succeed before the fingers are read. A finger may lie on several
        // strings: 2 4 4 2 2 2 gives finger 1 four times, as a barre.
        var shape = new Fingering([.. frets.Split(' ').Select(int.Parse)], 0);
        Assert.True(shape.TakeInHand());
        Assert.Equal((fingers, difficulty), (string.Join(' ', shape.Fingers), shape.Difficulty));
    }

    [Fact]
    public void EveryKindOfChordCanBePlayedAndNamedAgain()
    {
        foreach (int[] tuning in new[] { guitar, ukulele })
            foreach (int[] intervals in new int[][] { [4, 7], [3, 6, 9], [7], [4, 7, 10, 2], [3, 7, 11, 2, 5], [4, 7, 10, 2, 5, 9] })
                for (int root = 0; root < 12; root++)
                {
                    var shapes = Find(tuning, root, intervals);
                    Assert.NotEmpty(shapes);
                    ChordClassify.create();
                    // Reads the shapes that Find has just left in ChordFretboard, so no other
                    // search may come between the two.
                    ChordClassify.exec(ChordFretboard.chordFretboardPtr);
                    int groups = ChordClassify.getClassifyData(
                        out int[][] simple, out int[] a, out _, out int[] b, out _, out int[] c, out int[][] complex,
                        out int[] d);
                    // The four arrays of counts together must come to the number of shapes found.
                    Assert.Equal(shapes.Count, a.Sum() + b.Sum() + c.Sum() + d.Sum());
                    Assert.Equal((groups, groups), (simple.Length, complex.Length));
                }

        ChordRecognize.create();
        ChordRecognize.setTune(guitar);
        ChordRecognize.search([-1, 0, 2, 0, 1, 0], 0);
        ChordRecognize.getSearchData(6, out string[] names, out int[][] rules, out int[] roots, out _);
        // The strings sound A, E, G, C, E, which are the notes of both chords, so two names with
        // two roots come back.
        Assert.Equal(["Am7", "C6"], names);
        Assert.Equal([3, 7, 10], rules[0]);
        Assert.Equal([9, 0], roots);

        // The first C7 that everybody learns has no fifth.
        foreach ((string name, int[] frets) in new[] { ("C7", new[] { -1, 3, 2, 3, 1, 0 }), ("Cadd9", [-1, 3, 2, 0, 3, 0]) })
        {
            ChordRecognize.search(frets, 0);
            ChordRecognize.getSearchData(6, out names, out _, out _, out _);
            Assert.Equal([name], names);
        }

        // This sounds 40, 46, 52, 58: just E and A sharp in two octaves. Without a match the names
        // are empty but roots and lengths are null, so look at the count first.
        ChordRecognize.search([0, 1, 2, 3, -1, -1], 0);
        Assert.Equal(0, ChordRecognize.getSearchData(6, out names, out _, out roots, out int[] lengths));
        Assert.Empty(names);
        Assert.Null(roots);
        Assert.Null(lengths);
    }
}
