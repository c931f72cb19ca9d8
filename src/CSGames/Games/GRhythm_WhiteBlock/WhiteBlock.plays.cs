/*
 * Scripted plays that drive the tile game by touch, each with the result it expects. Most go
 * through TapTiles, which waits for the run to start and then follows the game's NextTile, so no
 * script needs to know the randomly chosen lanes. A finished game hands on status 0 and score 0
 * whatever was tapped; its points appear only in the reported JSON.
 */
using StageEngine;

namespace Games;

sealed class WhiteBlock : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(30, "taps the whole melody", child => TapTiles(child, 100), "completed=0 score=0"),
        new(30, "only watches, three times", child =>
        {
            // Two replays are enough: the third miss uses up the last try and ends the game.
            for (int i = 0; i < 2; i++)
            {
                child.Find("ButtonParent/PlayBtn");
                // The button takes 0.3 seconds to slide in.
                child.Wait(0.5f);
                child.Tap("ButtonParent/PlayBtn");
                child.WaitUntil(() => !child.Sees("ButtonParent/PlayBtn"), "count-down");
            }
        }, "completed=2 score=0"),
        new(30, "touches a white place in a mini-game", child =>
        {
            SceneObject tile = TapTiles(child, 1);
            SceneObject cells = tile.Transform.Parent.Find("EmptyCheck").Object;
            // Tiles in the two left lanes have a negative x, so the finger goes to the far right
            // cell, otherwise to the far left one, away from this tile.
            child.Tap(cells.Transform.Child(tile.Rect.AnchoredPosition.x < 0 ? 3 : 0).Object);
            child.Reports("completed_status=2 score=30", status: 2);
        }, "completed=2 score=30", Mode: CSGames.LittleGameMode.MiniGame),
        new(30, "holds a long tile to its end", child =>
        {
            TapTiles(child, 6);
            SceneObject tile = child.Find("WhiteBlockBeatParent").GetInParents<CSGames.WhiteBlockGameManager>().NextTile;
            child.WaitUntil(() => Child.PlaceOf(tile).y < Platform.ScreenHeight * 0.8f, "long tile");
            // The place is read once and the finger stays there while the board moves on. The hold
            // still counts, because filling depends on the tile first pressed.
            Vector2 place = Child.PlaceOf(tile);
            Touches.Feed(0, place, TouchPhase.Began);
            child.Wait(0.9f);
            child.Pose("held");
            Touches.Feed(0, place, TouchPhase.Ended);
            child.Wait(0.1f);
            TapTiles(child, 100);
            // 44 taps at 30 points and one completed hold at 40.
            child.Reports("completed_status=1 score=1360");
        }, "completed=0"),
        new(30, "misses a tile and goes on from there", child =>
        {
            TapTiles(child, 2);
            child.Find("GoOnBtn");
            child.Wait(0.5f);
            // Two taps at 30 points. They outlast the miss because Fail stops the run before
            // restarting, and only a running game is cleared.
            Xunit.Assert.Equal("60", child.Read("ScoreText"));
            child.Tap("GoOnBtn");
            TapTiles(child, 100);
            child.Reports("completed_status=1 score=1230");
        }, "completed=0"),
    ];

    /// <summary>Answers the last tile that was tapped.</summary>
    static SceneObject TapTiles(Child child, int most)
    {
        CSGames.WhiteBlockGameManager game = child.Find("WhiteBlockBeatParent").GetInParents<CSGames.WhiteBlockGameManager>();
        child.WaitUntil(() => game.isRun, "start");
        SceneObject last = null;
        for (int i = 0; i < most && game.NextTile is SceneObject tile; i++)
        {
            // The next row is built before it comes into view, so its tile may not be reachable
            // yet.
            child.WaitUntil(() => Child.PlaceOf(tile).y < Platform.ScreenHeight * 0.8f, "tile");
            child.Tap(last = tile);
        }
        return last;
    }
}
