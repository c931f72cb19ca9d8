using StageEngine;

namespace Games;

sealed class WhiteBlock : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(30, "taps the whole melody", Play, "completed=0 score=0"),
        new(30, "only watches, three times", child =>
        {
            for (int i = 0; i < 2; i++)
            {
                child.Find("ButtonParent/PlayBtn");
                child.Wait(0.5f);
                child.Tap("ButtonParent/PlayBtn");
            }
        }, "completed=2 score=0"),
    ];

    static void Play(Child child)
    {
        CSGames.WhiteBlockGameManager game = child.Find("WhiteBlockBeatParent").GetInParents<CSGames.WhiteBlockGameManager>();
        child.Wait(4);
        while (game.NextTile is SceneObject tile)
        {
            child.WaitUntil(() => Child.PlaceOf(tile).y < Platform.ScreenHeight * 0.8f, "tile");
            child.Tap(tile);
        }
    }
}
