using StageEngine;

namespace Games;

sealed class ExchangePuzzle : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(44, "puts the picture together", child => PutTogether(child, 3), "completed=0 pass_cut=1 getStar=-1 score_level=0"),
        new(44, "taps on and on", child => PutTogether(child, 3, taps: 4), "completed=0 pass_cut=1"),
        new(44, "lets the time run out", child => child.Wait(181), "completed=1 pass_cut=0 getStar=-1 score_level=0"),
        new(44, "goes away from the finished picture", child => PutTogether(child, 3, () => StayAway(child)), "completed=0 pass_cut=1"),
    ];

    static void StayAway(Child child)
    {
        var game = child.Find("Buttons/ContinueBtn").GetInParents<CSGames.LittleGameBase>();
        game.BranchPause();
        game.BranchPlay();
        child.Wait(181);
        Xunit.Assert.False(Classroom.HasPosted("completed=1"));
    }

    /// <summary>Tile by tile, each walks home, first along its row, then up, until the picture is whole.</summary>
    /// <param name="side">Tiles in a row.</param>
    /// <param name="tiles">In the order in which the child wants them to lie.</param>
    public static void PutTogether(Child child, int side, Action whenDone = null, int rows = 0, int[] tiles = null, int taps = 1)
    {
        int count = side * (rows > 0 ? rows : side);
        for (int home = 0; home < count; home++)
        {
            int tile = tiles?[home] ?? home;
            while (!child.Sees("Splash") && CellOf(child, tile, side) is int cell && cell != home)
            {
                int next = cell % side > home % side ? cell - 1 : cell % side < home % side ? cell + 1 : cell - side;
                string neighbour = "Puzzle" + Enumerable.Range(0, count).First(other => CellOf(child, other, side) == next);
                foreach (string tapped in (string[])["Puzzle" + tile, neighbour])
                    for (int i = 0; i < taps; i++) child.Tap(tapped);
                child.Wait(0.6f);
            }
        }
        whenDone?.Invoke();
        child.Tap("Buttons/ContinueBtn");
    }

    static int CellOf(Child child, int tile, int side)
    {
        const float Gap = 3;
        UiRect rect = child.Find("Puzzle" + tile).Rect;
        Vector2 place = rect.AnchoredPosition;
        return (int)MathF.Round(place.x / (rect.Size.x + Gap)) + side * ((int)MathF.Round(-place.y / (rect.Size.y + Gap)) - 1);
    }
}
