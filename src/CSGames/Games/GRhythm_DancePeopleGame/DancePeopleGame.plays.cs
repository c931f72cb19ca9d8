/*
 * Scripted runs of game 43, each with the report text expected at its end. Dance strikes the steps
 * that a predicate picks and checks the grade; FailThreeTimes strikes once in each of three
 * mini-game rounds. Both time their taps by the game's Pending step and timer.
 */
using Xunit;

namespace Games;

sealed class DancePeopleGame : IGamePlays
{
    const string HostAgain = "LessonCompleteNewPanel2/View/Again";

    /// <summary>
    /// The scores fit 3 points for a perfect strike: 49 steps make 147, the 25 even ones 75, a
    /// single one 3.
    /// </summary>
    public IEnumerable<GamePlay> Plays =>
    [
        new(43, "dances every step in time", child => Dance(child, step => true, "SSS"), "completed=0 score=147"),
        new(43, "leaves out every other step", child => Dance(child, step => step % 2 == 0, "B"), "completed=0 score=75"),
        new(43, "fails three rounds of mini-games and may go on", FailThreeTimes,
            "completed=0 score=3", Mode: CSGames.LittleGameMode.MiniGame),
    ];

    static void FailThreeTimes(Child child)
    {
        var game = child.Find("BeatOriPos").GetInParents<CSGames.DancePeopleGameMain>();
        for (int round = 1; round <= 3; round++)
        {
            float first = game.Pending.Value.Time;
            child.WaitUntil(() => game.timer >= first - 0.02f, "step");
            child.Tap("Buttons/Clap");
            child.WaitUntil(() => child.Sees("ResultPanel"), "end of the round", 60);
            // One step of 49 is 2.04 percent, the 48 missed are 97.96.
            Assert.Equal(("2%", "98%", "1"), (child.Read("Perfect/Percentage"), child.Read("Miss/Percentage"), child.Read("MaxCombo")));
            Assert.Equal(round == 3, child.Sees("Panel/ContinueBtn"));
            child.Wait(0.4f);
            if (round == 3) break;
            // In a mini-game this only hands over the result; the host's own button starts the
            // next round.
            child.Tap("Panel/RestartBtn");
            child.Find(HostAgain);
            child.Wait(1.5f);
            child.Tap(HostAgain);
            child.WaitUntil(() => !child.Sees("ResultPanel"), "next round");
        }
        child.Pose("panel");
        child.Tap("Panel/ContinueBtn");
        child.Find(HostAgain);
        // Three finished rounds are two replays.
        child.Reports("replayTimes=2 perfectCount=1 missCount=48");
    }

    static void Dance(Child child, Func<int, bool> isDanced, string grade)
    {
        CSGames.DancePeopleGameMain game = child.Find("BeatOriPos").GetInParents<CSGames.DancePeopleGameMain>();
        for (int step = 0; game.Pending is (float time, string[] strokes); step++)
        {
            child.WaitUntil(() => game.timer >= time - 0.02f, "step");
            // A step left out is over once Pending is empty, holds another time, or lies a second
            // back.
            if (isDanced(step)) child.Tap("Buttons/" + strokes[0]);
            else child.WaitUntil(() => game.Pending is not (float next, _) || next != time || game.timer > time + 1, "next step");
            // Ends the run even if the step is still pending, so the loop cannot hang on it.
            if (game.timer > time + 1) break;
        }
        Assert.Equal(grade, child.Read("ScorePanel/Level"));
    }
}
