using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class PondRun : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(45, "sings over every pond", Sing, "completed=0"),
        new(45, "says nothing and gets wet", StaySilent, "completed=1"),
        new(45, "gets wet in a mini-game and starts afresh", Afresh, "completed=0 pass_cut=1", Mode: LittleGameMode.MiniGame),
    ];

    /// <summary>The microphone gives nothing at all, which is no fault of the child.</summary>
    static void StaySilent(Child child)
    {
        child.Wait(9);
        Assert.Contains("麦克风", child.Read("LessonCompleteNewPanel2/View/Content"));
    }

    static void Afresh(Child child)
    {
        child.WaitUntil(() => Classroom.HasPosted("completed=2 pass_cut=0 score=0"), "failure");
        child.Wait(1.5f);
        SceneObject.FindComponent<QuaverJumpMain>().BranchPlay();
        Assert.Equal("00:00", child.Read("TimePanel/Text"));
        child.Tap("LessonCompleteNewPanel2/View/Again");
        Sing(child);
        child.WaitUntil(() => Classroom.HasPosted("completed=0"), "success");
    }

    static void Sing(Child child)
    {
        var strip = child.Find("mnPractice/mnLayer").Get<MusicalNotationGameLayer>();
        child.WaitUntil(() => strip.IsRun == 1, "start");
        int sung = 0;
        foreach (BeatRender beat in strip.getTrackRender(0).beatRenderArr.Where(beat => beat.isEmpty != 1))
        {
            child.WaitUntil(() => strip.CurPlayTime >= beat.beatOffsetTime, "note");
            child.Sing();
            child.Wait(0.3f);
            if (sung == 2) child.Pose("up");
            child.Hush();
            if (sung++ % 4 == 1) child.Pose("jump " + sung);
        }
        child.WaitUntil(() => strip.IsRun == 0, "end");
    }
}
