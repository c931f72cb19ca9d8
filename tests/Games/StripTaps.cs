using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;

namespace Games;

/// <summary>How a child plays the games in which pictures pass a mark on the staff strip.</summary>
static class StripTaps
{
    /// <param name="wanted">Which beats are tapped, by their place in the score.</param>
    /// <param name="late">Seconds behind the music.</param>
    /// <param name="on">Where to tap; anywhere without it.</param>
    public static void InTime(Child child, Func<int, bool> wanted, float late = 0, string on = null)
    {
        var strip = child.Find("mnPractice/mnLayer").Get<MusicalNotationGameLayer>();
        child.WaitUntil(() => strip.IsRun == 1, "music", 30);
        foreach (BeatRender beat in strip.getTrackRender(0).beatRenderArr)
        {
            if (beat.isEmpty == 1) continue;
            child.WaitUntil(() => strip.IsRun == 0 || strip.CurPlayTime >= beat.beatOffsetTime + late, "beat");
            if (wanted(beat.beatRenderIndex))
            {
                if (on == null) child.Tap("mnPractice/mnLayer", 0.6f, 0.2f);
                else child.Tap(on);
            }
            else if (beat.beatRenderIndex % 6 == 0) child.Pose("beat " + beat.beatRenderIndex);
        }
        child.WaitUntil(() => strip.IsRun == 0, "end");
        child.Wait(1.2f);
        child.Pose("end");
    }
}
