/*
 * Shuffles in place: each position, from the last down, swaps with a random one not above it.
 */
namespace CSGames;

public static class RandomDraw
{
    /// <summary>The numbers from 0 to count - 1 in any order.</summary>
    public static List<int> Order(int count)
    {
        List<int> order = [.. Enumerable.Range(0, count)];
        for (int i = count - 1; i > 0; i--)
        {
            // With i + 1 a number may also stay put.
            int other = RandomSource.Range(0, i + 1);
            (order[i], order[other]) = (order[other], order[i]);
        }
        return order;
    }
}
