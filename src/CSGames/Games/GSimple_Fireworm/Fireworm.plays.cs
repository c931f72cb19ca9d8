/*
 * Drives the fireworm game by voice, and in one play by keys, and checks the worms' states on the
 * way and the score at the end. A play awaits its turn, sings and watches the lanes, or lets the
 * time run until the end panel shows. AwaitTurn has to come before the singing, since the game
 * does not let the voice steer outside a turn. A sung pitch goes on until Hush, and Wake and Fly
 * leave it sounding when they return.
 */
using CSGames;
using StageEngine;
using Xunit;
using static CSGames.FirewormDataModel;

namespace Games;

sealed class Fireworm : IGamePlays
{
    /// <summary>
    /// Without a child's voice 200, 140 and 100 fall into lanes 0, 1 and 2. A first 440 is halved
    /// to 220 for lane 0 and shifts the bands for the turn, so that 277 counts as 138.5 and 200 as
    /// 100, lanes 1 and 2.
    /// </summary>
    static readonly int[] voices = [200, 140, 100], childVoices = [440, 277, 200];

    /// <summary>
    /// Two levels passed give 2 + 3 = 5 points and 1 + 5 / 2 = 3 stars. Two levels failed give 1
    /// point, worth one star if a lane was ever steered and none otherwise.
    /// </summary>
    public IEnumerable<GamePlay> Plays =>
    [
        new(118, "sings the fireworms to their fruits", Sing, "completed=0 getStar=3 score=5"),
        new(118, "says nothing", AwaitEnd, "completed=1 getStar=0 score=1"),
        new(118, "wakes them with a high voice", WakeAndRest, "completed=0 getStar=1 score=1"),
        new(118, "steers with a developer's keys", UseKeys, "completed=0 score=1"),
        new(118, "sings one into a web", FlyIntoWeb, "completed=0 getStar=1 score=1"),
    ];

    static void AwaitEnd(Child child) => child.WaitUntil(() => child.Sees("LessonCompleteNewPanel2"), "end", 200);

    static SceneObject Worm(Child child, int lane) => child.Find($"Worms/Worm{lane + 1}");
    static FirewormState StateOf(Child child, int lane) => Worm(child, lane).Get<FirewormDataModel>().firewormState;

    static void AwaitTurn(Child child)
    {
        child.Hush();
        Image ring = child.Find("TimeRing").Get<Image>();
        // The ring is full between turns and drains during one. Seeing it full first keeps the
        // rest of the last turn from passing for the new one.
        child.WaitUntil(() => ring.FillAmount == 1, "pause");
        child.WaitUntil(() => ring.FillAmount < 1, "turn", 60);
    }

    static void Wake(Child child, int[] pitches)
    {
        AwaitTurn(child);
        for (int lane = 0; lane < 3; lane++)
        {
            Assert.Equal(FirewormState.Sleep, StateOf(child, lane));
            // Where a low voice changes, the ear may take it for a child's for a moment.
            if (lane == 1 && pitches == voices) FirewormMainScript.tuneCallBack(206, 0.1f);
            child.Sing(pitches[lane]);
            child.WaitUntil(() => StateOf(child, lane) == FirewormState.WeakUp, "waking", 2);
            if (lane == 1) child.Pose("waking");
        }
    }

    static void WakeAndRest(Child child)
    {
        Wake(child, childVoices);
        child.Hush();
        AwaitEnd(child);
    }

    static void Sing(Child child)
    {
        Wake(child, voices);

        AwaitTurn(child);
        child.Sing(voices[0]);
        child.Wait(0.6f);
        child.Hush();
        child.Wait(0.6f);
        Assert.Equal(FirewormState.Freeze, StateOf(child, 0));
        for (int lane = 0; lane < 3; lane++) Fly(child, lane, FirewormState.RoundTwoSuccess);
        child.Pose("arrived");

        AwaitTurn(child);
        for (int lane = 0; lane < 3; lane++) FlyToFruit(child, lane);
        child.Wait(2.4f);
        child.Pose("eating");

        AwaitTurn(child);
        for (int lane = 0; lane < 3; lane++) FlyToFruit(child, lane);
        child.Hush();
    }

    static void UseKeys(Child child)
    {
        PlatformCode platform = Platform.Code;
        // The game reads the keys on this platform only.
        Platform.Code = PlatformCode.MacEditor;
        Press("W", 0.1f);
        AwaitTurn(child);
        Press("2", 2.5f);
        Assert.Equal(FirewormState.RoundTwoSuccess, StateOf(child, 1));
        Press("Q", 0.1f);
        Assert.Equal(FirewormState.Sleep, StateOf(child, 1));
        Press("E", 0.1f);
        Assert.Equal(FirewormState.Freeze, StateOf(child, 1));
        Platform.Code = platform;
        AwaitEnd(child);

        void Press(string key, float seconds)
        {
            Keys.Feed(key, true);
            child.Wait(seconds);
            Keys.Feed(key, false);
        }
    }

    static void FlyIntoWeb(Child child)
    {
        child.WaitUntil(() => child.Sees("Background/Web"), "web", 120);
        float height = child.Find("Web").Rect.AnchoredPosition.y;
        // Web spots are built from the lanes' own heights, so the exact comparison finds the lane.
        int lane = Enumerable.Range(0, 3).First(i => Worm(child, i).Rect.AnchoredPosition.y == height);
        Fly(child, lane, FirewormState.ZhengZha);
        child.Pose("caught");
        child.Wait(3.9f);
        // The web holds for 4 s. The voice is still sounding, and that is what sets the worm
        // moving once it is free.
        Assert.Equal(FirewormState.ZhengZha, StateOf(child, lane));
        child.WaitUntil(() => StateOf(child, lane) == FirewormState.Moving, "flight after the web", 0.5f);
        child.WaitUntil(() => StateOf(child, lane) == FirewormState.RoundThreeSuccess, "arrival", 2);
        child.Hush();
        AwaitEnd(child);
    }

    static void FlyToFruit(Child child, int lane)
    {
        if (!child.Sees($"Fruit{lane + 1}")) return;
        UiRect worm = Worm(child, lane).Rect;
        bool wasClear = false;
        for (int step = 0; step < 100 && StateOf(child, lane) != FirewormState.RoundThreeSuccess; step++)
        {
            Vector2? web = child.Look("Background/Web")?.Rect.AnchoredPosition;
            // With no web both comparisons are false and the way is clear; a web already passed is
            // no hindrance either.
            bool isClear = !(web?.y == worm.AnchoredPosition.y && web?.x > worm.AnchoredPosition.x);
            if (!isClear) child.Hush();
            else if (!wasClear) child.Sing(voices[lane]);
            wasClear = isClear;
            child.Wait(0.1f);
        }
        child.Hush();
    }

    static void Fly(Child child, int lane, FirewormState until)
    {
        child.Sing(voices[lane]);
        child.WaitUntil(() => StateOf(child, lane) == until, $"{until} in lane {lane + 1}", 8);
    }
}
