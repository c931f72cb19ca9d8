using com.quorble.Chord;
using CSAppScripts;
using CSNotation;
using Games;
using MusicEngine.Audio;
using StageEngine;
using Xunit;

namespace Tests.Chords;

/// <summary>Chords are found by name and by frets, seen and heard.</summary>
[Collection("stage")]
public sealed class ChordLibraryTests(Classroom room) : IClassFixture<Classroom>
{
    Child child;

    [Theory]
    [InlineData("M", "", "C", "4 7")]
    [InlineData("5", "5-", "C5(b5)", "6")]
    [InlineData("9", "9+", "C9(#9)", "4 7 10 3")]
    [InlineData("9", "add 9-", "Caddb9", "4 7 1")]
    [InlineData("13", "add", "Cadd13", "4 7 9")]
    [InlineData("7", "add 11+", "C7add#11", "4 7 10 6")]
    [InlineData("7", "add 11+ 5-", "C7(b5)add#11", "4 6 10 6")]
    [InlineData("6", "add 9+ 11-", "C6addb11", "4 7 9 4")]
    [InlineData("dim7", "add 5-", "Cdim7", "3 6 9")]
    [InlineData("m", "9+", "Cm", "3 7")]
    public void Chords_are_put_together(string rule, string steps, string name, string intervals)
    {
        var choice = new ChordChoice();
        choice.Choose(Array.FindIndex(ChordUtil.Instance.chordRuleBuildInArr, r => r.ruleName == rule));
        foreach (string step in steps.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            if (step == "add") choice.ToggleAdd();
            else choice.ToggleAltered(int.Parse(step[..^1]), step[^1] == '+' ? 1 : -1);
        Assert.Equal(name, choice.Name);
        Assert.Equal(intervals, string.Join(' ', choice.Intervals));
    }

    [Theory]
    [InlineData(6, 9, "3 7", "0 1 2 2 0 0")]
    [InlineData(6, 0, "4 7 10", "0 1 3 2 3 -1")]
    [InlineData(6, 4, "3 7", "0 0 0 2 2 0")]
    [InlineData(4, 5, "4 7", "0 1 0 2")]
    public void The_shape_that_everybody_learns_comes_first(int strings, int root, string intervals, string frets)
    {
        room.Enter();
        ChordFretboard.create();
        var shapes = new ChordShapes("", strings, root, [.. intervals.Split(' ').Select(int.Parse)]);
        Assert.Contains(frets, Enumerable.Range(0, 4).Where(i => shapes.Of(i).Count > 0).Select(i => string.Join(' ', shapes.Of(i)[0].fretArr)));
    }

    [Fact]
    public void Silent_strings_are_not_strummed() =>
        Assert.Equal([48, 52, 55, 60, 64], ChordUtil.Pitches(new ChordNodeInfor { fretArr = [0, 1, 0, 2, 3, -1] }));

    sealed class Loudness : ISampleTap
    {
        public float Peak { get; set; }
        public void Hear(ReadOnlySpan<float> stereo) { foreach (float x in stereo) Peak = Math.Max(Peak, Math.Abs(x)); }
    }

    [Fact]
    public void A_child_looks_a_chord_up_and_finds_its_name_by_frets()
    {
        room.Enter();
        child = room.Child;
        ApplicationData.Instance.instrumentType = InstrumentType.guitar;
        room.TapTool("和弦");
        child.WaitUntil(() => child.Sees("ChordName") && child.Read("ChordName") == "C", "chord");
        child.Wait(0.5f);
        room.TakePicture("chords 0");
        child.Tap("Roots/A");
        child.Tap("List/m");
        Assert.Equal("Am", child.Read("ChordName"));
        child.Wait(3);
        var sound = new Loudness();
        AudioSystem.Mixer.AddTap(sound);
        child.Tap("01➜Shape(Clone)");
        child.Wait(0.5f);
        AudioSystem.Mixer.RemoveTap(sound);
        Assert.True(sound.Peak > 0.03f, $"The chord sounds at {sound.Peak}.");
        room.TakePicture("chords 1 am");
        child.Tap("Difficulties/4");
        room.TakePicture("chords 2 hard");

        child.Tap("Switch");
        child.Wait(0.3f);
        room.TakePicture("chords 3 frets");
        // C: the second string from the bottom at 3, then 2, open, 1, open.
        Press(0, 0);
        Press(1, 3);
        Press(2, 2);
        Press(4, 1);
        Assert.Equal("C", child.Read("ChordName"));
        room.TakePicture("chords 4 found");
        // No hand reaches from the first fret to the sixth; the tap is told all the same.
        string told = null;
        child.Find("Plate").Get<DrawGuitarPlate>().onClickCall += (frets, point) => told = $"{string.Join(' ', frets)} at {point.x} {point.y}";
        Press(3, 6);
        Assert.Equal("-1 3 2 0 1 0 at 4 6", told);
        child.Tap("Clear");
        Assert.Equal("", child.Read("ChordName"));

        child.Tap("Instrument");
        Press(3, 3, 4);
        Assert.Equal("C", child.Read("ChordName"));
        room.TakePicture("chords 5 ukulele");
        child.Tap("Switch");
        room.TakePicture("chords 6 ukulele");
        child.Tap("BackButton");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    void Press(int s, int fret, int strings = 6)
    {
        UiRect plate = child.Find("Plate").Rect;
        float x = 60 + (plate.Size.x - 100) * s / (strings - 1), y = fret == 0 ? 35 : 70 + 76 * (fret - 0.5f);
        child.Tap("Plate", x / plate.Size.x, 1 - y / plate.Size.y);
    }
}
