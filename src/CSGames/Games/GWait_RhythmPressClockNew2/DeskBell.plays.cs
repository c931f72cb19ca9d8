using System.Text.Json.Nodes;
using StageEngine;
using Xunit;

namespace Games;

sealed class DeskBell : IGamePlays
{
    const string Panel = "PianoResultRankPanel/View/Buttons/", Song = "小钟叮当";
    static readonly (int Quarters, int Bell)[] answers = [(8, 6), (9, 6), (10, 5), (16, 2), (17, 2), (18, 1)];

    public IEnumerable<GamePlay> Plays =>
    [
        new(91, "taps every bell a little early",
            child => Play(child, () => child.TapBells(late: -0.15), 130), "getStar=3 score=100", Song, true),
        new(91, "taps three right and plays again", Err, "getStar=2", Song, true),
        new(91, "taps nothing, after a stage in turns with the same music", TapNothing, "getStar=1 score=0", Song, true),
        new(91, "rings real bells", child => Play(child, () => child.RingBells(), 130), "getStar=3 score=100", Song, true),
        new(91, "is heard tapping", child => Play(child, () => TapAloud(child), 130), "getStar=3", Song, true),
        new(91, "rings and then taps", child => Play(child, () => RingAndTap(child), 130), "getStar=3 score=100", Song, true,
            Undisturbed: "The bells are rung ahead by a clock of their own."),
        new(91, "taps once and then rings", child => Play(child, () => TapAndRing(child), 130), "getStar=3", Song, true),
        new(91, "answers the teacher's little star",
            child => Play(child, () => child.RingBells(notes: answers, quarter: 0.625), 60), "getStar=3 score=100", "跟老师按钟", true),
        new(91, "plays a piece with chords twice", Twice, "getStar=3", "按钟两遍", true),
        new(91, "rings bells and sings one measure", RingAndSing, "getStar=3", "按钟和唱歌", true),
        new(96, "blows the melodica", child => Play(child, () => child.RingBells(-12), 130), "getStar=3", Leaves: true),
        new(96, "blows the melodica as it is written", child => Play(child, () => child.RingBells(-24), 130), "getStar=3", Leaves: true),
        new(96, "blows every note late", child => Play(child, () => child.RingBells(-12, late: 0.25), 130), "getStar=3 score=65", Leaves: true),
        new(96, "blows the wrong notes", child => Play(child, () => child.RingBells(-18), 0), "getStar=1", Leaves: true),
    ];

    static void TapAloud(Child child)
    {
        child.RingBells();
        child.TapBells();
    }

    static void RingAndTap(Child child)
    {
        child.RingBells();
        child.TapBells(late: 0.25);
    }

    static void TapAndRing(Child child)
    {
        child.WaitUntil(() => child.Strip().CurPlayTime >= 3, "the first note");
        child.Tap("clocks/Clock_Do");
        child.WaitUntil(() => child.Strip().CurPlayTime >= 3.65, "shortly before the second");
        child.RingBells();
    }

    static void Finish(Child child, Action perform, int points)
    {
        child.WaitForMusic();
        perform();
        child.WaitUntil(() => child.Strip().CurPlayTime > 7, "middle");
        child.Pose("playing");
        SceneObject shown = child.Find("scoreObj/scoreTxt");
        child.WaitUntil(() => child.Sees(Panel + "Next"), "result", 40);
        child.Hush();
        child.Wait(1);
        Assert.Equal(points.ToString(), shown.Get<Text>().Value);
    }

    static void Play(Child child, Action perform, int points)
    {
        Finish(child, perform, points);
        child.Tap(Panel + "Next");
    }

    static void TapNothing(Child child)
    {
        CSGames.LittleGameBase game = CSGames.LittleGameBase.GetCurrGame(91);
        string alone = game.jsonDataStr;
        JsonNode inTurns = JsonNode.Parse(alone);
        inTurns["property"]["is_show_section_bg"] = 1;
        foreach (string stage in (string[])[inTurns.ToJsonString(), alone])
        {
            CSGames.LittleGameBase.SetData(91, stage, game.Transform.Parent.Object, game.littleGameMode);
            Assert.Equal(stage != alone, child.Strip().isHaveSectionTip);
        }
        CSGames.LittleGameBase.BranchPlay(91);
        Play(child, () => { }, 0);
    }

    static void Err(Child child)
    {
        Finish(child, () => child.TapBells(right: 3), 30);
        bool IsGreen(int beat) => child.Find($"beatContentNode/ccNode-{beat}/imageNode-doColor").Get<SpriteRenderer>().Color == Color.green;
        Assert.Equal([true, true, true, false], Enumerable.Range(1, 4).Select(IsGreen));
        child.Pose("review");
        child.Tap(Panel + "Again");
        Play(child, () => child.TapBells(right: 7), 70);
    }

    static void RingAndSing(Child child) => Play(child, () =>
    {
        child.RingBells(sung: 3..6);
        Assert.True(child.Sees("clocks"));
        child.WaitUntil(() => !child.Sees("clocks"), "the sung measure");
        Assert.Equal(4, child.Strip().GetCurBeatIndex(0));
        child.WaitUntil(() => child.Sees("clocks"), "the bells again");
        Assert.Equal(7, child.Strip().GetCurBeatIndex(0));
    }, 130);

    static void Twice(Child child)
    {
        child.TapBells(right: 0);
        child.WaitUntil(() => child.Strip().IsRun == 0, "end");
        child.WaitUntil(() => StgComm.AudioManager.Instance.isPlaying, "voice");
        child.Pause(CSGames.LittleGameBase.GetCurrGame(91), 6, () => Assert.Equal(0, child.Strip().IsRun));
        Play(child, () => child.TapBells(late: -0.1), 130);
    }
}
