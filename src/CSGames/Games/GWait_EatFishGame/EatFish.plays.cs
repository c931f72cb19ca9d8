/*
 * Tests the fish game by playing it: each play sings at a certain moment or stays silent, waits
 * for the result panel and names the stars it expects. Call does the singing for the plays that
 * need it.
 */
namespace Games;

sealed class EatFish : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(49, "calls the fish into the shell", child => Call(child, 3), "completed=0 getStar=3"),
        new(49, "calls when most are eaten", child => Call(child, 21), "completed=0 getStar=2"),
        new(49, "never calls, as its microphone is dead", child =>
        {
            child.WaitUntil(() => child.Sees("LessonCompleteNewPanel2"), "end", 60);
            Xunit.Assert.Equal("继续努力呦！", child.Read("LessonCompleteNewPanel2/View/Title"));
            Xunit.Assert.Equal(!Classroom.HearsItself, child.Read("LessonCompleteNewPanel2/View/Content").Contains("麦克风"));
        }, "completed=0 getStar=1"),
        new(49, "calls in the first round and is silent in the second", child =>
        {
            // The expected star is that of the silent second round, so the calls of the first must
            // not count in it.
            Call(child, 3);
            child.Wait(1.5f);
            child.Tap("LessonCompleteNewPanel2/View/Again");
            child.Wait(1);
            child.WaitUntil(() => child.Sees("LessonCompleteNewPanel2"), "second end", 60);
        }, "completed=0 getStar=1"),
    ];

    static void Call(Child child, float after)
    {
        child.Wait(after);
        child.Sing();
        child.Wait(1);
        child.Pose("calling");
        child.WaitUntil(() => child.Sees("LessonCompleteNewPanel2"), "end", 40);
        child.Hush();
    }
}
