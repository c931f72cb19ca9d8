using com.quorble.BGT;
using com.quorble.BGT.structs;
using CSAppScripts;
using Xunit;

namespace Tests.Music;

/// <summary>What a score asks a child to strike, and which stroke a tap means.</summary>
[Collection("stage")]
public class StrokeTests
{
    const string Middle = "@M{\\time 4/4 \\tempo 60}";

    /// <summary>Each stroke as its time, its length and its pitches, with the beats behind it.</summary>
    [Theory]
    [InlineData("`4 4 2 `,o c d;", "1+1:60(1) 2+2:62(2)")]
    [InlineData("`4 4 4 4 `,c ~c d o; `2 2 `,e ~e;", "0+2:60(0,1) 2+1:62(2) 4+4:64(4,5)")]
    [InlineData("`2 2 `,c+e ~c+g;", "0+2:60,64(0) 2+2:67(1)")]
    [InlineData("`8:3 8:3 8:3 4. 8 4 `,c c c d e f;",
        "0+0.333:60(0) 0.333+0.333:60(1) 0.667+0.333:60(2) 1+1.5:62(3) 2.5+0.5:64(4) 3+1:65(5)")]
    [InlineData("`4 4 2 `,c d e; @M{\\tempo 120}`2 2 `,f g;", "0+1:60(0) 1+1:62(1) 2+2:64(2) 4+1:65(3) 5+1:67(4)")]
    public void NotesThatBeginTogetherAreOneStrokeAndRestsAndTiesNone(string notes, string expected) =>
        Assert.Equal(expected, Write(Stroke.Of(LayOut(Middle + notes).trackRenderArr[0])));

    [Fact]
    public void BothHandsStrikeTogetherWhatBeginsTogether()
    {
        TrackRender[] hands = LayOut("@Stave{\\program 0}" + Middle + "`4 4 2 `,c d e; @Stave{\\program 0 \\clef 2}`2 2 `,c, ~c,;",
            0, 1).trackRenderArr;
        Stroke[] strokes = Stroke.Of(hands, 0, 1);
        Assert.Equal("0+4:60,48(0,0,1) 1+1:62(1) 2+2:64(2)", Write(strokes));
        Assert.Equal([0, 1, 1], strokes[0].Beats.Select(beat => beat.Track));
    }

    static MusicScoreRender LayOut(string text, params int[] tracks)
    {
        BGTParse.parseStr(text, new(0));
        return BGTParse.render(new RenderInfor { spaceHeight = 10, baseNoteWidth = 20, type = 1 }, tracks.Length > 0 ? tracks : null, null);
    }

    static string Write(IEnumerable<Stroke> strokes) => string.Join(' ', strokes.Select(s =>
        FormattableString.Invariant($"{s.Time:0.###}+{s.Length:0.###}:{string.Join(',', s.Pitches)}({string.Join(',', s.Beats.Select(beat => beat.Beat))})")));

    /// <summary>Taps in the order of their times: the stroke that each means, "-" for none. Then those that were missed.</summary>
    [Theory]
    // Exactly, early and late, from the first on; twice on one note the second tap is in vain.
    [InlineData("1 2 3", "0.96 2.04 2.05 3", "0 1 - 2", "")]
    [InlineData("0 0.155 0.31", "0.04 0.115 0.35", "0 1 2", "")]
    [InlineData("0 0.094 0.188", "0.04 0.134 0.228", "0 1 2", "")]
    // Midway between slow notes and far from all.
    [InlineData("1 2 3", "0.5 1.5 2.5 3.4", "- - - -", "0 1 2")]
    // A tenth of a second off among eighths, and midway between them.
    [InlineData("0 0.3 0.6 0.9", "0.1 0.2 0.7 0.75 1", "0 1 2 - 3", "")]
    // Who leaves one out plays the next all the same.
    [InlineData("0 0.5 1", "0.01 0.96", "0 2", "1")]
    public void TapMeansTheNearestOpenStroke(string times, string taps, string meant, string missed)
    {
        var judge = new StrokeJudge(Numbers(times), StrokeWindow.Around(0.2f));
        List<string> answers = [], lost = [];
        foreach (float tap in Numbers(taps))
        {
            while (judge.TryMiss(tap, out int passed)) lost.Add($"{passed}");
            answers.Add(judge.TryStrike(tap, out int stroke, out _) ? $"{stroke}" : "-");
        }
        while (judge.TryMiss(100, out int passed)) lost.Add($"{passed}");
        Assert.Equal((meant, missed), (string.Join(' ', answers), string.Join(' ', lost)));
    }

    /// <summary>What each tap hits, or with a minus what it loses; "." for nothing.</summary>
    [Theory]
    // A second tap on a note loses the next; the tap at the time of that one costs nothing more.
    [InlineData("0.6 1.2 1.8 2.4", "0.6 0.7 1.2 1.8 2.4", "0 -1 . 2 3")]
    // Too late for a note that nobody has struck loses that one alone, and what is far ahead was not meant.
    [InlineData("0.6 1.2 3", "0.85 1.2 1.5 2.9", "-0 1 . 2")]
    public void ATapInVainLosesTheNextStroke(string times, string taps, string expected)
    {
        var judge = new StrokeJudge(Numbers(times), StrokeWindow.Around(0.15f));
        string Answer(float tap) =>
            judge.TryStrike(tap, out int hit, out _) ? $"{hit}" : judge.TrySpoil(tap, ahead: 0.6f, out int lost) ? $"-{lost}" : ".";
        Assert.Equal(expected, string.Join(' ', Numbers(taps).Select(Answer)));
    }

    [Fact]
    public void KeysAndLanesMeanOnlyWhatFitsThem()
    {
        int[] lanes = [0, 1, 1, 0];
        var judge = new StrokeJudge([1, 1, 1.2f, 1.4f], StrokeWindow.Around(0.2f));
        Assert.True(judge.TryStrike(0.95f, out int stroke, out float late, i => lanes[i] == 1));
        Assert.Equal((1, -0.05f), (stroke, MathF.Round(late, 3)));
        Assert.False(judge.TryStrike(1.05f, out _, out _, i => lanes[i] == 1));
        Assert.Equal(0, judge.Meant(1.05f));

        judge.Begin(1.1f);
        Assert.Equal((false, true), (judge.IsOpen(0), judge.IsOpen(2)));
    }

    static float[] Numbers(string list) =>
        [.. list.Split(' ').Select(number => float.Parse(number, System.Globalization.CultureInfo.InvariantCulture))];
}
