using StageEngine;

namespace Games;

sealed class EatRainbowSugar : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(59, "holds each candy until it is eaten", child => Play(child, 0.9f), "completed=0 getStar=3"),
        new(59, "only bites, and is too slow for short candies", child =>
        {
            Play(child, 0.1f);
            Xunit.Assert.Equal("100", child.Read("Score/Value"));
        }, "completed=0 getStar=2"),
        new(59, "lets all candies fall", child =>
        {
            Transform fallen = child.Find("DownSugarContent").Transform;
            child.WaitUntil(() => fallen.ChildCount > 0, "a falling candy");
            Vector3 from = fallen.Child(0).LocalPosition;
            child.Wait(0.5f);
            child.Pose("falling");
            Vector3 way = fallen.Child(0).LocalPosition - from;
            Xunit.Assert.InRange(way.x, 25, 60);
            Xunit.Assert.InRange(way.y, -150, -70);
            Play(child, 0);
        }, "completed=0 getStar=1"),
    ];

    static void Play(Child child, float part)
    {
        const float Short = 0.4f;
        var game = child.Find("Belt").GetInParents<CSGames.EatRainbowSugarMain>();
        Vector2 place = Child.PlaceOf(child.Find("TouchImg"));
        for (int i = 0; game.Pending is (float start, float length); i++)
        {
            child.WaitUntil(() => game.timer >= start, "candy");
            if (i % 6 == 2) child.Pose($"arrives {i}");
            bool eats = part > (length < Short ? 0.5f : 0);
            if (eats) Touches.Feed(0, place, TouchPhase.Began);
            child.WaitUntil(() => game.timer >= start + length * MathF.Min(part, 0.5f), "candy");
            if (i % 6 == 2) child.Pose($"eaten {i}");
            child.WaitUntil(() => game.timer >= start + length * (eats ? part : 0.9f), "candy");
            if (eats) Touches.Feed(0, place, TouchPhase.Ended);
            child.Wait(0.02f);
        }
    }
}
