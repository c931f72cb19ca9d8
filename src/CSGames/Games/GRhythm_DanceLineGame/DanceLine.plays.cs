/*
 * Plays the dance line by script and states the result expected of each run. Dance taps at each
 * change of note length, timed by the game's own clock, and so reaches the end; the falling runs
 * never tap, so the line leaves the path. Fall then checks the result page and that the retry
 * starts from 0%.
 */
using DanceLineGame;
using Xunit;

namespace Games;

sealed class DanceLine : IGamePlays
{
    /// <summary>
    /// Seconds in a quarter at 88 to the minute, about 0.68.
    /// </summary>
    const float Quarter = 60f / 88;
    /// <summary>In quarters: the measure that counts in, then the tune but for its last note.</summary>
    static readonly float[] lengths =
    [
        1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 2, 1, 1, 2,
        0.5f, 0.5f, 0.5f, 0.5f, 1, 1, 0.5f, 0.5f, 0.5f, 0.5f, 1, 1, 1, 1, 2, 1, 1,
    ];

    public IEnumerable<GamePlay> Plays =>
    [
        new(37, "turns on every beat, with a pause between", Dance, "completed=0 score=100"),
        new(37, "falls and tries again", Fall, "completed=0 score=5", Leaves: true),
        new(36, "turns on every beat of the older type", Dance, "completed=0 score=100"),
        new(36, "falls in the older type", _ => { }, "completed=2 score=5"),
    ];

    static void Dance(Child child) => Dance(child, "Canvas/PlayCtrl");

    public static void Dance(Child child, string pauseButton)
    {
        DanceLineGameController game = DanceLineGameController.Instance;
        float due = 0;
        for (int beat = 0; beat < lengths.Length; beat++)
        {
            // Summed from the start of the run, so a late tap does not shift the ones after it.
            // Waiting on gameTime also makes the pause harmless, as that clock stands still
            // meanwhile.
            due += lengths[beat] * Quarter;
            child.WaitUntil(() => game.gameTime >= due - 0.03f, "beat");
            // The tolerance leaves room for the 0.05 seconds by which the controller starts the
            // sound ahead.
            Assert.Equal(game.gameTime, com.quorble.Midi.MidiPlayer.curTime, 0.1f);
            child.Tap("Touch", 0.5f, 0.2f);
            if (beat != 5 || pauseButton == null) continue;
            child.Tap(pauseButton);
            child.Wait(1);
            child.Tap(pauseButton);
        }
        child.Wait(1);
        child.Pose("gate");
    }

    static void Fall(Child child)
    {
        Assert.Equal("5%", child.Read("ResultPage/CorrectText"));
        child.Wait(1);
        child.Pose("fallen");
        child.Tap("ResultPage/ResultButton");
        Assert.Equal("3", child.Read("countdown/Text"));
        Assert.Equal("当前进度：0%", child.Read("TotalScoreTxt"));
        child.Tap("Canvas/Back");
    }
}
