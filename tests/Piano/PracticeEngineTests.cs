/*
 * Drives MusicPracticeManager frame by frame and taps at computed times, to see which beat or mark
 * of the metre it reports for a tap. Load writes a small score, adds the engine to a scene object
 * and hands it the file. Tests then call Play and wait on curPlayTime; a callback result of 1
 * means a hit, which the tests note by its beat, and -1 stands for a miss.
 */
using CSAppScripts;
using StageEngine;
using Tests.App;
using Xunit;

namespace Tests.Piano;

/// <summary>The engine that rhythm games tap to, with songs as teachers bring them.</summary>
[Collection("stage")]
public sealed class PracticeEngineTests
{
    /// <summary>
    /// Three bars of four beats. The opening backtick is left out and added where the text is
    /// repeated.
    /// </summary>
    const string Minute = "4 4 8 8 4 `,b b b b b; `16 16 16 16 8 8 4 8 8 `,b b b b b b b b b; `4 4 4 4 `,b b b b; ";

    /// <param name="strokes">Seconds, as a reader of the score counts them.</param>
    [Theory]
    // Dots, a triplet, a rest, a tie over the bar; an upbeat after one whole rest; a note at once, and another tempo.
    [InlineData("\\tempo 60", "`4. 8 8:3 8:3 8:3 4 `,b b b b b o; `2 2 `,b b; `4 4 2 `,~b b b;", "0 1.5 2 2.333 2.667 4 6 9 10")]
    [InlineData("\\tempo 120", "`1 `,o; `4. 8 4 16 16 16 16 `,b b b b b b b;", "2 2.75 3 3.5 3.625 3.75 3.875")]
    [InlineData("\\tempo 160", "`4 8 8 4 4 `,b b b b b; @M{\\tempo 60} `2 2 `,b b;", "0 0.375 0.5625 0.75 1.125 1.5 3.5")]
    public void EachNoteIsStruckOnceExactlyEarlyOrLate(string tempo, string notes, string strokes)
    {
        // The invariant culture keeps "1.5" readable on a machine that writes decimals with a
        // comma.
        float[] times = [.. strokes.Split(' ').Select(time => float.Parse(time, System.Globalization.CultureInfo.InvariantCulture))];
        using AppRun app = new();
        MusicPracticeManager engine = Load(app, tempo, notes);
        List<int> hits = [];
        engine.onBeatTapCallback = (result, beat) => hits.Add(result == 1 ? beat : -1);
        // Taps exactly on time, then 40 ms early and 40 ms late; Reset lets the same engine begin
        // each round from the start.
        foreach (float off in (float[])[0, -0.04f, 0.04f])
        {
            hits.Clear();
            engine.Reset();
            engine.Play();
            // Nobody taps before the music begins.
            foreach (float time in times.Where(time => time + off >= 0))
            {
                while (engine.curPlayTime < time + off - StageFixture.Frame / 2) app.Frames(1);
                // The loop ended within half a frame of the wanted time, the nearest that whole
                // frames allow.
                engine.onBeatTap();
            }
            Assert.DoesNotContain(-1, hits);
            // Distinct beats are counted, so two taps answered by the same note would fail here.
            Assert.Equal(times.Count(time => time + off >= 0), hits.Distinct().Count());
        }
        // The strokes have been used up, so one more tap must miss.
        engine.onBeatTap();
        Assert.Equal(-1, hits[^1]);
    }

    [Fact]
    public void StrokesMidwayBetweenMarksOfTheMetreAreWrongAndTheFirstIsNoException()
    {
        using AppRun app = new();
        MusicPracticeManager engine = Load(app, "\\tempo 97", "`1 `,o; `4 4 4 4 `,b b b b;");
        string marks = "";
        engine.onTempoTapCallback = (_, mark) => marks += $"{mark} ";
        engine.Play();
        // A tenth of a beat beside a mark still counts, 3.9 as 4 and 5.1 as 5, while half a beat
        // does not. Mark 0 is accepted although the bar is a rest.
        foreach (float beat in (float[])[0, 0.5f, 3.9f, 4.5f, 5.1f])
        {
            while (engine.curPlayTime < beat * 60 / 97) app.Frames(1);
            engine.onTempoTap();
        }
        Assert.Equal("0 -1 4 -1 5 ", marks);
    }

    [Fact]
    public void LongSongsKeepTheirTime()
    {
        using AppRun app = new();
        // Sixteen times twelve beats at tempo 97 last about 118.8 s, so the song is still running
        // at 110.
        MusicPracticeManager engine = Load(app, "\\tempo 97", string.Concat(Enumerable.Repeat("`" + Minute, 16)));
        engine.Play();
        app.Frames(60 * 110);
        Assert.Equal(110, engine.curPlayTime, 0.02f);
    }

    static MusicPracticeManager Load(AppRun app, string tempo, string notes)
    {
        Directory.CreateDirectory(Platform.DataFolder);
        string score = Platform.DataFolder + "/song.bgt";
        File.WriteAllText(score, $"@Stave{{\\name \"a\"}} @M{{\\time 4/4 {tempo} \\key C}},{notes}");
        var engine = new SceneObject("Engine").Add<MusicPracticeManager>();
        app.Frames(2);
        engine.setData(PlayMode.BeatMode, 0, int.MaxValue, score, "", false);
        return engine;
    }
}
