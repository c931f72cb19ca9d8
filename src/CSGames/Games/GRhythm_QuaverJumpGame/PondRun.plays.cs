using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;

namespace Games;

sealed class PondRun : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(45, "sings over every pond", Sing, "completed=0"),
        new(45, "says nothing and gets wet", child => child.Wait(9), "completed=1"),
    ];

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
