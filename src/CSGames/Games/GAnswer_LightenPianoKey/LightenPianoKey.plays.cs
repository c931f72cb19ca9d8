using StageEngine;
using Xunit;

namespace Games;

sealed class LightenPianoKey : IGamePlays
{
    static readonly string[] two = ["41-C#-小字1组", "53-C#-小字2组", "65-C#-小字3组"], three = ["48-G#-小字1组", "60-G#-小字2组", "72-G#-小字3组"];

    public IEnumerable<GamePlay> Plays =>
    [
        new(76, "wakes all groups", child => Groups(child, false), "completed=0 score=60 getStar=3"),
        new(76, "looks for three too early", child => Groups(child, true), "completed=0 score=60 getStar=3"),
        new(76, "wakes only the groups of two", child => Array.ForEach(two, child.Tap), "completed=0 score=30 getStar=3", "两个黑键"),
        new(76, "finds each Do", child =>
        {
            child.Wait(8);
            child.Tap("44-E  -小字1组", 0.5f, 0.1f);
            foreach (string key in new[] { "40-C  -小字1组", "52-C  -小字2组", "64-C  -小字3组" }) child.Tap(key, 0.5f, 0.1f);
        }, "completed=0 score=30 getStar=2", "Do 在哪里"),
    ];

    static void Groups(Child child, bool errs)
    {
        child.Wait(1);
        if (errs) child.Tap(three[0]);
        foreach (string key in two[..2]) child.Tap(key);
        PressBoth(child, two[2], "67-D#-小字3组");
        child.WaitUntil(() => Classroom.HasPosted(errs ? "getStar=2" : "getStar=3"), "stars of the first half");
        child.GoOn();
        if (errs)
        {
            // After a pause the child sees the half once more.
            child.Tap("Canvas/PlayCtrl");
            child.Wait(0.5f);
            child.Tap("Canvas/PlayCtrl");
            child.GoOn();
            Assert.False(Classroom.HasPosted("getStar=3"));
            // Long enough for ZAZE to help.
            child.Wait(9);
        }
        foreach (string key in three) child.Tap(key);
    }

    static void PressBoth(Child child, params string[] keys)
    {
        Vector2[] places = [.. keys.Select(key => Child.PlaceOf(child.Find(key)))];
        foreach (TouchPhase phase in (TouchPhase[])[TouchPhase.Began, TouchPhase.Ended])
        {
            for (int finger = 0; finger < places.Length; finger++) Touches.Feed(finger, places[finger], phase);
            child.Wait(0.1f);
        }
    }
}
