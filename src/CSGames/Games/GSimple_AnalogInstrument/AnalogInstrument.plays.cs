using StageEngine;
using Xunit;

namespace Games;

sealed class AnalogInstrument : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(69, "bows the erhu", child => Play(child, "Instrument_erhu/Bow"), "completed=0 getStar=3", "拉二胡"),
        new(69, "strokes the guzheng", child => Play(child, "Instrument_guzheng/Touch"), "completed=0 getStar=3", "弹古筝"),
        new(69, "strokes the guzheng with both hands", TakeTurns, "completed=0 getStar=3", "弹古筝"),
        new(69, "only looks at it", child => child.Wait(31), "completed=0 getStar=3", "拉二胡"),
    ];

    /// <summary>The first two strike together. Then the next hand is on the strings before the last one is off.</summary>
    static void TakeTurns(Child child)
    {
        Vector2 strings = Child.PlaceOf(child.Find("Instrument_guzheng/Touch"));
        Touches.Feed(0, strings, TouchPhase.Began);
        for (int hand = 1; hand <= 4; hand++)
        {
            Touches.Feed(hand, strings + new Vector2(hand % 2 * 120, 0), TouchPhase.Began);
            child.Wait(0.2f);
            Touches.Feed(hand - 1, strings, TouchPhase.Ended);
            child.Wait(0.2f);
            Assert.Equal("mascot-sing", child.Find("ZAZE").Get<Image>().Sprite.Name);
        }
        Touches.Feed(4, strings, TouchPhase.Ended);
        child.Wait(0.2f);
        Assert.Equal("mascot-listen", child.Find("ZAZE").Get<Image>().Sprite.Name);
        child.WaitUntil(() => child.Sees("LessonCompleteNewPanel2"), "end of the time", 40);
    }

    static void Play(Child child, string area)
    {
        child.WaitUntil(() => child.Sees("Highlight"), "light after the turn");
        child.Wait(1);
        child.Pose("touch me");
        for (int i = 0; i < 3; i++)
        {
            SceneObject strings = child.Find(area);
            child.Drag(strings, Child.PlaceOf(strings) + new Vector2(i % 2 == 0 ? 60 : -60, 0), 1);
        }
        child.Pose("played");
        child.WaitUntil(() => child.Sees("LessonCompleteNewPanel2"), "end of the time", 40);
    }
}
