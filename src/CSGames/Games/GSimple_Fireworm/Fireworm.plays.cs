using CSGames;
using StageEngine;
using Xunit;
using static CSGames.FirewormDataModel;

namespace Games;

sealed class Fireworm : IGamePlays
{
    static readonly int[] voices = [200, 140, 100];

    public IEnumerable<GamePlay> Plays =>
    [
        new(118, "sings the fireworms to their fruits", Sing, "completed=0 getStar=3 score=5"),
        new(118, "says nothing", child => child.WaitUntil(() => child.Sees("LessonCompleteNewPanel2"), "end", 200), "completed=1 getStar=0 score=1"),
    ];

    static SceneObject Worm(Child child, int lane) => child.Find($"Worms/Worm{lane + 1}");
    static FirewormState StateOf(Child child, int lane) => Worm(child, lane).Get<FirewormDataModel>().firewormState;

    static void AwaitTurn(Child child)
    {
        child.Hush();
        Image ring = child.Find("TimeRing").Get<Image>();
        child.WaitUntil(() => ring.FillAmount == 1, "pause");
        child.WaitUntil(() => ring.FillAmount < 1, "turn", 60);
    }

    static void Sing(Child child)
    {
        AwaitTurn(child);
        for (int lane = 0; lane < 3; lane++)
        {
            Assert.Equal(FirewormState.Sleep, StateOf(child, lane));
            child.Sing(voices[lane]);
            child.WaitUntil(() => StateOf(child, lane) == FirewormState.WeakUp, "waking", 2);
            if (lane == 1) child.Pose("waking");
        }

        AwaitTurn(child);
        child.Sing(voices[0]);
        child.Wait(0.6f);
        child.Hush();
        child.Wait(0.6f);
        Assert.Equal(FirewormState.Freeze, StateOf(child, 0));
        for (int lane = 0; lane < 3; lane++) Fly(child, lane, FirewormState.RoundTwoSuccess);
        child.Pose("arrived");

        AwaitTurn(child);
        FlyIntoWeb(child);
        for (int lane = 0; lane < 3; lane++) FlyToFruit(child, lane);
        child.Wait(2.4f);
        child.Pose("eating");

        AwaitTurn(child);
        for (int lane = 0; lane < 3; lane++) FlyToFruit(child, lane);
        child.Hush();
    }

    static void FlyIntoWeb(Child child)
    {
        float height = child.Find("Web").Rect.AnchoredPosition.y;
        int lane = Enumerable.Range(0, 3).First(i => Worm(child, i).Rect.AnchoredPosition.y == height);
        Fly(child, lane, FirewormState.ZhengZha);
        child.Pose("caught");
        child.Wait(3.9f);
        Assert.Equal(FirewormState.ZhengZha, StateOf(child, lane));
        child.WaitUntil(() => StateOf(child, lane) == FirewormState.Moving, "flight after the web", 0.5f);
        child.WaitUntil(() => StateOf(child, lane) == FirewormState.RoundThreeSuccess, "arrival", 2);
    }

    static void FlyToFruit(Child child, int lane)
    {
        if (child.Sees($"Fruit{lane + 1}")) Fly(child, lane, FirewormState.RoundThreeSuccess);
    }

    static void Fly(Child child, int lane, FirewormState until)
    {
        child.Sing(voices[lane]);
        child.WaitUntil(() => StateOf(child, lane) == until, $"{until} in lane {lane + 1}", 8);
    }
}
