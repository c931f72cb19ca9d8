using StageEngine;

namespace Games;

sealed class TiTaGame : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(33, "taps every animal in time", child => Play(child, early: 0.02f), "completed=0 getStar=3"),
        new(33, "can't wait", child => Play(child, early: 0.6f), "completed=0 getStar=1"),
    ];

    static void Play(Child child, float early)
    {
        CSGames.TiTaGameMain game = child.Find("Content/NodeContent").GetInParents<CSGames.TiTaGameMain>();
        while (game.Pending is (float time, SceneObject node))
        {
            child.WaitUntil(() => game.timer >= time - early, "animal");
            child.Tap(node.Transform.Child(1).Child(1).Object);
        }
    }
}
