using Xunit;

namespace Games;

sealed class DancePeopleGame : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(43, "dances every step in time", child => Dance(child, step => true, "SSS"), "completed=0 score=147"),
        new(43, "leaves out every other step", child => Dance(child, step => step % 2 == 0, "B"), "completed=0 score=75"),
    ];

    static void Dance(Child child, Func<int, bool> isDanced, string grade)
    {
        CSGames.DancePeopleGameMain game = child.Find("BeatOriPos").GetInParents<CSGames.DancePeopleGameMain>();
        for (int step = 0; game.Pending is (float time, string[] strokes); step++)
        {
            child.WaitUntil(() => game.timer >= time - 0.02f, "step");
            if (isDanced(step)) child.Tap("Buttons/" + strokes[0]);
            else child.WaitUntil(() => game.Pending is not (float next, _) || next != time || game.timer > time + 1, "next step");
            if (game.timer > time + 1) break;
        }
        Assert.Equal(grade, child.Read("ScorePanel/Level"));
    }
}
