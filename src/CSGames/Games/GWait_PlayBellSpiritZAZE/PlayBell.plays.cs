using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class PlayBell : IGamePlays
{
    const string Bells = "听音敲按钟", Anew = "After a pause the measure is heard and answered anew.";
    static readonly string[] bells = ["1 3 1", "5 3 5", "1 2 3 1", "5 7 8"];
    static readonly string[] keys = ["60_do 62_re 64_mi 60_do", "64_mi 65_fa 67_sol", "67_sol 69_la 67_sol 65_fa 64_mi 60_do"];

    public IEnumerable<GamePlay> Plays =>
    [
        new(114, "rings every measure back and hears one again", RingAll, "completed=0 getStar=3", Bells),
        new(114, "plays every measure on the keys", child => Play(child, "Keys/whiteKey_", keys), "completed=0 getStar=3", "听音弹琴",
            Undisturbed: Anew),
        new(114, "errs in every measure and begins again at once",
            child => Play(child, "Item_Clocks/", ["1 1 1 3 1", "3 5 3 5", "1 2 1 1 2 3 1", "5 7 5 5 7 8"]), "completed=0 getStar=3", Bells,
            Undisturbed: Anew),
        new(114, "forgets the last measure twice", Forget, "completed=0 getStar=1", Bells),
        new(114, "is heard in another octave", Hear, "completed=0 getStar=3", Bells,
            Undisturbed: Anew),
    ];

    static PlayBellSpiritZAZE Game => PlayBellSpiritZAZE.Instance;

    static void WaitForTurn(Child child)
    {
        child.WaitUntil(() => Game.IsCanCheck, "turn");
        child.Wait(0.8f);
    }

    static void Play(Child child, string row, string[] measures)
    {
        foreach ((int index, string measure) in measures.Index())
        {
            if (index > 0) child.GoOn();
            WaitForTurn(child);
            child.Pose($"measure {index}");
            foreach (string key in measure.Split(' ')) child.Tap(row + key);
        }
    }

    static void RingAll(Child child)
    {
        Play(child, "Item_Clocks/", bells[..2]);
        child.GoOn();
        WaitForTurn(child);
        child.Tap("Item_Clocks/1");
        child.Tap("Btn_RePlay");
        child.WaitUntil(() => com.quorble.Midi.MidiPlayer.isPlaying, "the measure again");
        List<Image> marks = [.. child.Find("Image_Progress").GetAllInChildren<Image>()];
        Assert.Equal(2, marks.Count(mark => mark.Object.Name == "Image_Correct"));

        WaitForTurn(child);
        child.Tap("Item_Clocks/1");
        child.Tap("Item_Clocks/3");
        Assert.False(Game.IsCanCheck);
        Play(child, "Item_Clocks/", bells[2..]);
        Assert.Equal("40", child.Read("Text_Score"));
    }

    static void Forget(Child child)
    {
        Play(child, "Item_Clocks/", bells[..3]);
        child.GoOn();
        child.WaitUntil(() => child.Sees("Item_Clocks/5/Tip"), "hint", 40);
        child.Pose("hint");
        Assert.Equal("再试一次", child.Read("LessonCompleteNewPanel2/View/Next"));
        child.GoOn();
        Assert.Equal("0", Classroom.Posted("getStar"));
        child.Wait(35);
    }

    static void Hear(Child child)
    {
        WaitForTurn(child);
        PlayBellSpiritZAZE.audioEventCallBack(5, 0, 0, 0, 0, 0);
        Game.JudgeCurFre(523);
        Game.JudgeCurFre(540);
        Assert.False(Game.IsCanCheck);

        WaitForTurn(child);
        Game.JudgeCurFre(262);
        Game.JudgeCurFre(660);
        PlayBellSpiritZAZE.recordVolumeCallback(60);
        PlayBellSpiritZAZE.audioEventCallBack(5, 0, 0, 0, 0, 0);
        child.GoOn();
        Play(child, "Item_Clocks/", bells[1..]);
    }
}
