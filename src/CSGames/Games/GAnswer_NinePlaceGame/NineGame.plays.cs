/*
 * Plays the nine-place game from start to end on boards of four, four and nine pairs, once without
 * errors and once with wrong tries. Both plays expect the same result.
 */
using StageEngine;
using Xunit;

namespace Games;

sealed class NineGame : IGamePlays
{
    static readonly int[] boards = [4, 4, 9];

    public IEnumerable<GamePlay> Plays =>
    [
        new(7, "finds all pairs", child => Match(child, false), "completed=0 score=300"),
        new(7, "tries the wrong places too", child => Match(child, true), "completed=0 score=300"),
    ];

    /// <summary>
    /// Carries a piece to the next pair's place and checks that the score digit stays the same.
    /// </summary>
    static void Miss(Child child, int piece)
    {
        Image digit = child.Find("ScoreImg/Image (2)").Get<Image>();
        Sprite before = digit.Sprite;
        child.Drag($"Bubble/{piece}", $"_{piece + 1}");
        child.Wait(0.4f);
        Assert.Same(before, digit.Sprite);
    }

    static void Match(Child child, bool errs)
    {
        // The pictures come one after the other.
        child.Wait(5);
        foreach (int pairs in boards)
        {
            for (int i = 0; i < pairs; i++)
            {
                // Pieces are laid in order, so place i + 1 is still empty.
                if (errs && i < 2) Miss(child, i);
                child.Drag($"Bubble/{i}", $"_{i}");
            }
            child.Wait(1.2f);
        }
        child.Tap("game3(Clone)/Next");
    }
}
