/*
 * Checks how scores are drawn, from bare geometry up to whole strips. The first two tests feed
 * made beats to TabRhythm and BallPath and compare numbers, with no screen open. The third enters
 * the shared Classroom, opens a scene and hangs a tablature strip and then a numbered score in its
 * canvas. Leaf moves such a strip to three places and takes pictures, after which PiecesOf reads
 * the nodes of single beats. The menu has to be in front again at the end, with no faults gathered
 * in the room.
 */
using com.quorble.BGT.structs;
using CSAppScripts;
using CSNotation;
using Games;
using StageEngine;
using StgComm;
using Xunit;

namespace Tests.Tablature;

[Collection("stage")]
public sealed class TabDrawingTests(Classroom room) : IClassFixture<Classroom>
{
    /// <summary>Beats 100 apart that last half a second; a negative duration is a rest.</summary>
    static BeatRender[] Beats(params int[] durations) =>
    [
        .. durations.Select((duration, i) => new BeatRender
        {
            duration = Math.Abs(duration),
            isEmpty = (byte)(duration < 0 ? 1 : 0),
            noteRenderArr = duration < 0 ? null : [new NoteRender { index = (byte)i }],
            beatOffsetMeasureWidth = 100 * i,
            beatOffsetWidth = 100 * i,
            beatWidth = 100,
            beatTime = 0.5f,
        }),
    ];

    /// <summary>
    /// Each box reads x+width@y. In 16,16,16,8 the first beam spans three gaps of 100, and the
    /// second, at y 8, joins only the sixteenths. A sixteenth with no such neighbour gets a stub of
    /// 15, with a negative width where it points back to the left, as in 8,16.
    /// </summary>
    [Theory]
    [InlineData(new[] { 16, 16, 16, 8 }, "0+300@0 0+100@8 100+100@8")]
    [InlineData(new[] { 16, 8 }, "0+100@0 0+15@8")]
    [InlineData(new[] { 8, 16 }, "0+100@0 100+-15@8")]
    [InlineData(new[] { -8, 8, 8 }, "100+100@0")]
    [InlineData(new[] { 16, -16 }, "0+15@0 0+15@8")]
    public void Beams_join_a_run_and_leave_out_the_rests_at_its_ends(int[] durations, string beams)
    {
        BeatRender[] beats = Beats(durations);
        List<(int First, int Count)> groups = [];
        List<Rect> boxes = [];
        TabRhythm.Group(new MeasureRender { lineGroupArr = [beats.Length], lineGroupLength = 1 }, beats, groups);
        // Trace gives other boxes too, so only those as high as a beam are compared.
        foreach ((int first, int count) in groups)
            new TabRhythm(beats, TabRhythm.StringRows(4, 32), 0, 0, 0, 15).Trace(first, count, boxes);
        Assert.Equal(beams,
            string.Join(' ', boxes.Where(box => box.height == TabRhythm.BeamHeight).Select(box => $"{box.x}+{box.width}@{box.y}")));
    }

    [Fact]
    public void The_ball_rises_by_its_arc_and_lands_on_the_next_note()
    {
        var path = new BallPath(Beats(4, 4), 32, 4, 15);
        // Samples x from 0 to 100 in steps of 0.1, which makes 1001 heights; the last is exactly
        // on the second note.
        float[] heights = [.. Enumerable.Range(0, 1001).Select(tenth => path._calBallYTT(tenth / 10f, 0, out _))];
        // The ball starts at 113, peaks 32 higher at 145 and ends 32 below its start at 81. The
        // last sample but one must already be within 0.5 of 81, so a jump onto the note at the
        // very end would fail.
        Assert.Equal(113, heights[0], 0.01f);
        Assert.Equal(145, heights.Max(), 0.01f);
        Assert.Equal(81, heights[^2], 0.5f);
        Assert.Equal(81, heights[^1], 0.01f);
    }

    [Fact]
    public void A_score_with_every_sign_is_drawn_and_a_missing_one_says_so()
    {
        room.Enter();
        CSceneManager.Open("StaveFragmentScene", []);
        room.Child.WaitUntil(() => room.Child.Sees("QuestionText"), "a wide screen");
        room.Child.Wait(0.5f);
        SceneObject canvas = SceneObject.FindComponent<StaveFragmentScene>().Object;
        string file = Platform.PackagedFolder + "/bgt/tabSigns.bgt";
        CCStaveLayer tab = CCStaveLayer.Create(isGuitar: true);
        tab.Object.setParent(canvas);
        tab.Object.Active = true;
        tab.initData("gone", file + ".gone", MusicScoreUtil.DefaultRenderInfor);
        Assert.True(room.Child.Sees("staveLayer/failureNode"));
        // A lesson's score of the same name is another one.
        BITParse.initRenderInfor();
        // Puts a score with the same file name but another address into the parser first; the
        // strip must still show the one from its own path.
        BITParse.parseAndSaveMusicScoreRender("http://elsewhere.example/tabSigns.bgt", 0, 0, 0, false);
        tab.initData("tabSigns.bgt", file, MusicScoreUtil.DefaultRenderInfor);
        Leaf(tab, "tab signs");
        // Counts from the end, so signs can be added at the front of the score without changing
        // this. The names are compared in child order.
        Assert.Equal(["backNode", "noteNumNode-1", "noteNumNode-5"], PiecesOf(tab, tab.beatCount - 3));
        // Nor is the score before played in its place.
        tab.initData("gone", file + ".gone", MusicScoreUtil.DefaultRenderInfor);
        // Starting after a failed load must leave isRun at 0, although a good score was loaded
        // just before.
        tab.StartRun();
        room.Child.Wait(0.1f);
        room.TakePicture("tab gone");
        Assert.Equal((true, 0), (room.Child.Sees("staveLayer/failureNode"), tab.isRun));
        EngineObject.DestroyNow(tab.Object);

        NumberedScorePractice view = NumberedScorePractice.Create();
        view.Object.setParent(canvas);
        view.Object.Active = true;
        view.initData(file, "", "");
        Leaf(view.numberedScoreLayer, "numbered signs");
        // A dotted half note has two dashes.
        int beats = view.numberedScoreLayer.musicScoreRender.trackRenderArr[0].beatRenderLength;
        Assert.Equal(2, PiecesOf(view.numberedScoreLayer, beats - 4).Count("unitBarNode"));
        CSceneManager.BackScene();
        room.Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// Goes by the node path contentNode/beatContentNode/ccNode-N; renaming any of these nodes
    /// breaks the tests that use it.
    /// </summary>
    static string[] PiecesOf(JudgedStrip strip, int beat) =>
        [.. strip.Transform.Find($"contentNode/beatContentNode/ccNode-{beat}").Object.getChildren().Select(piece => piece.Name)];

    void Leaf(JudgedStrip strip, string picture)
    {
        foreach (float progress in new[] { 0, 0.4f, 0.78f })
        {
            strip.setPlayProgress(progress);
            room.Child.Wait(0.1f);
            room.TakePicture($"{picture} {progress}");
        }
    }
}
