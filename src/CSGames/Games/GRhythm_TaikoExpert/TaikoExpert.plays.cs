using StageEngine;
using Xunit;

namespace Games;

sealed class TaikoExpertPlays : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(42, "strikes every lantern in time", child => Drum(child, late: -0.02f, "SSS"), "completed=0"),
        new(42, "is always a little late", child => Drum(child, late: 0.06f, "A"), "completed=0"),
    ];

    static void Drum(Child child, float late, string grade)
    {
        CSGames.TaikoExpert game = child.Find("BeatOriPos").GetInParents<CSGames.TaikoExpert>();
        while (game.Pending is (float time, string[] strokes))
        {
            child.WaitUntil(() => game.timer >= time + late, "note");
            if (strokes.Length == 1) child.Tap($"Parts/{strokes[0]}Part");
            else StrikeTogether(child, strokes);
        }
        Assert.Equal(grade, child.Read("ScorePanel/Level"));
    }

    /// <summary>Two drums at once need two fingers, or two keys.</summary>
    static void StrikeTogether(Child child, string[] strokes)
    {
        foreach (bool isDown in (bool[])[true, false])
        {
            foreach (string stroke in strokes) Keys.Feed(stroke switch { "Slap" => "F", "Bass" => "Space", _ => "J" }, isDown);
            child.Wait(0.05f);
        }
    }
}
