using com.quorble.MusicalNotation;
using MusicEngine.Audio;
using StageEngine;
using Xunit;

namespace Games;

sealed class Band : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(64, "taps the drum on the screen", Drum, "completed=0 getStar=3"),
        new(64, "claps in time", Clap, "completed=0 getStar=3"),
        new(101, "claps in time", Clap, "completed=0 getStar=3"),
        new(101, "only listens", child => child.WaitUntil(() => Strip(child).IsRun == 0, "end", 40), "completed=0 getStar=1"),
        new(136, "claps in time", Clap, "completed=0 getStar=3"),
        new(136, "taps the drum on the screen", Drum, "completed=0 getStar=3"),
        new(136, "is silent in the one bar that is the child's", Silent, "completed=0 getStar=1", "沙蛋接龙"),
        new(64, "drums for fruit in place of instruments", Market, "completed=0 getStar=3", "水果市场"),
    ];

    /// <summary>The material brings a background, a picture for each pitch and one for rests, and wants no boxes.</summary>
    static void Market(Child child)
    {
        Start(child);
        child.WaitUntil(() => child.Find("MaskBg").Get<Image>() is { Enabled: true, Sprite: not null }, "background");
        child.WaitUntil(() => Strip(child).GetCurBeatIndex(0) == 4, "first peach");
        // Peach, cherry, peach; the rest after them has no tip.
        Image[] boxes = [.. Strip(child).Object.GetAllInChildren<Image>()
            .Where(image => image.Transform.ChildCount == 2 && image.Transform.Child(0).Name == "CurrentTips(Clone)").Take(3)];
        Assert.All(boxes, box => Assert.Equal(0, box.Color.a));
        Assert.Equal(2, boxes.Select(box => box.Transform.Child(1).Get<Image>().Sprite).Distinct().Count());
        child.Pose("market");
        Drum(child);
    }

    /// <summary>The other beats are the band's and do not count. A tap is nothing to who has a real instrument.</summary>
    static void Silent(Child child)
    {
        Start(child);
        Assert.False(child.Sees("MusicalInstruments/drum"));
        child.WaitUntil(() => Strip(child).GetCurBeatIndex(0) == 6, "second bar");
        child.Pose("bar");
        child.Tap("mnPractice/mnLayer", 0.6f, 0.2f);
        child.Wait(0.1f);
        Assert.Equal("0", child.Read("ScorePanel/Text"));
        Assert.False(child.Sees("CurrentTips(Clone)"));
        child.WaitUntil(() => Strip(child).IsRun == 0, "end", 40);
    }

    static MusicalNotationGameLayer Strip(Child child) => child.Find("mnPractice/mnLayer").Get<MusicalNotationGameLayer>();

    static void Start(Child child) => child.WaitUntil(() => Strip(child).IsRun == 1, "music");

    static void Drum(Child child)
    {
        Start(child);
        MusicalNotationGameLayer strip = Strip(child);
        SceneObject game = strip.Object.GetInParents<CSGames.LittleGameBase>().Object;
        Assert.False(child.Sees("CurrentTips(Clone)"));
        bool hasLit = false;
        while (strip.IsRun == 1)
        {
            int beat = strip.GetCurBeatIndex(0);
            child.WaitUntil(() => strip.IsRun == 0 || strip.GetCurBeatIndex(0) != beat, "next beat");
            if (strip.IsRun == 0) break;
            child.Tap("MusicalInstruments/drum");
            Assert.True(StgComm.AudioManager.Instance.isPlaying
                || game.GetAllInChildren<AudioSource>().Any(source => source.IsPlayingOnce));
            hasLit |= child.Sees("CurrentTips(Clone)");
        }
        Assert.True(hasLit, "No tap has lit its beat.");
    }

    /// <summary>Hands before the microphone, at each beat of the score.</summary>
    static void Clap(Child child)
    {
        Start(child);
        MusicalNotationGameLayer strip = Strip(child);
        var device = (ManualAudioDevice)AudioSystem.Device;
        double start = device.Seconds - strip.CurPlayTime;
        double[] claps = [.. strip.getTrackRender(0).beatRenderArr.Where(beat => beat.isEmpty != 1)
            .Select(beat => start + beat.beatOffsetTime)];
        var noise = new Random(1);
        int next = 0;
        device.Microphone = time =>
        {
            while (next + 1 < claps.Length && time >= claps[next + 1]) next++;
            double since = time - claps[next];
            return since < 0 ? 0 : (float)((noise.NextDouble() - 0.5) * Math.Exp(-since * 40));
        };
        child.WaitUntil(() => strip.IsRun == 0, "end", 40);
        device.Microphone = null;
    }
}
