using StageEngine;
using Xunit;

namespace Games;

sealed class TaikoExpertPlays : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(42, "strikes every lantern in time", child =>
        {
            Drum(child, late: -0.03f, "SSS");
            child.Reports("goodCount=0 missCount=0 comboCount=48 greatCount=0 replayTimes=0 perfectCount=48 percentage=100 "
                + "goodPercentage=0% missPercentage=0% greatPercentage=0% perfectPercentage=100%");
        }, "completed=0"),
        new(42, "is always a little late in a round of mini-games", child =>
        {
            Drum(child, late: 0.09f, "A");
            child.Reports("missCount=0 perfectCount=0 goodCount=0 greatCount=48 greatPercentage=100% replayTimes=-1");
        }, "completed=0", Mode: CSGames.LittleGameMode.MiniGame),
        new(42, "strikes all three drums", child =>
        {
            CSGames.TaikoExpert game = child.Find("BeatOriPos").GetInParents<CSGames.TaikoExpert>();
            float first = game.Pending.Value.Time;
            child.WaitUntil(() => game.timer >= first - 0.06f, "note");
            StrikeTogether(child, ["Bass", "Tone", "Slap"]);
            Assert.Equal("0", child.Read("Slider/Score"));
            StrikeTogether(child, ["Bass"]);
            Assert.Equal("x1", child.Read("ComboCount"));
            child.Wait(0.3f);
            child.Pose("badge");
            child.Reports("missCount=47 comboCount=1 percentage=2");
        }, "completed=0"),
    ];

    static void Drum(Child child, float late, string grade)
    {
        CSGames.TaikoExpert game = child.Find("BeatOriPos").GetInParents<CSGames.TaikoExpert>();
        while (game.Pending is (float time, string[] strokes))
        {
            child.WaitUntil(() => game.timer >= time + late, "note");
            if (strokes.Length == 1) child.Tap($"Parts/{strokes[0]}Part");
            else StrikeTogether(child, strokes);
            Assert.NotEqual(time, game.Pending?.Time);
        }
        Assert.Equal(grade, child.Read("ScorePanel/Level"));
    }

    /// <summary>Two drums at once need two fingers, or two keys.</summary>
    static void StrikeTogether(Child child, string[] strokes)
    {
        foreach (bool isDown in (bool[])[true, false])
        {
            foreach (string stroke in strokes) Keys.Feed(stroke switch { "Slap" => "F", "Bass" => "Space", _ => "J" }, isDown);
            child.Wait(isDown ? 0.08f : 0.02f);
        }
    }
}
