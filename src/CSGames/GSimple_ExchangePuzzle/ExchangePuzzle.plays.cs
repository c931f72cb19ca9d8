/*
 * Scripts two plays of a three by three picture puzzle with the result expected of each: one
 * solves it by swapping neighbouring tiles, the other only waits.
 */
using StageEngine;

namespace Games;

sealed class ExchangePuzzle : IGamePlays
{
    const int Side = 3;

    public IEnumerable<GamePlay> Plays =>
    [
        new(44, "puts the picture together", PutTogether, "completed=0 pass_cut=1 getStar=-1 score_level=0"),
        new(44, "lets the time run out", child => child.Wait(181), "completed=1 pass_cut=0 getStar=-1 score_level=0"),
    ];

    /// <summary>Tile by tile, each walks home: first along its row, then up.</summary>
    static void PutTogether(Child child)
    {
        for (int tile = 0; tile < Side * Side; tile++)
            while (CellOf(child, tile) is int cell && cell != tile)
            {
                // Tile 0 in cell 5 goes 4, 3, 0. Each cell passed is above the tile's own number,
                // so tiles already home stay put.
                int next = cell % Side > tile % Side ? cell - 1 : cell % Side < tile % Side ? cell + 1 : cell - Side;
                child.Tap("Puzzle" + tile);
                child.Tap("Puzzle" + Enumerable.Range(0, Side * Side).First(other => CellOf(child, other) == next));
                child.Wait(0.6f);
            }
        child.Tap("Buttons/ContinueBtn");
    }

    static int CellOf(Child child, int tile)
    {
        Vector2 place = child.Find("Puzzle" + tile).Rect.AnchoredPosition;
        // Cells are 200 apart and the first row lies at y -200: (400, -400) is cell 5.
        return (int)MathF.Round(place.x / 200) + Side * ((int)MathF.Round(-place.y / 200) - 1);
    }
}
