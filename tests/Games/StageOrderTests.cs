/*
 * Feeds StageOrder a row of passes and failures and compares the stages it plays.
 */
using CSGames;
using Xunit;

namespace Games;

public class StageOrderTests
{
    [Theory]
    [InlineData(1, "---+", "0 0 0")]
    [InlineData(2, "-++", "0 0 1")]
    [InlineData(2, "---+", "0 0 0 1")]
    [InlineData(3, "+-++", "0 1 2")]
    [InlineData(4, "-+--+", "0 1 2 3 0 2 3")]
    public void Scores_that_fail_come_again(int count, string results, string played)
    {
        StageOrder order = new(count, 0.6f);
        List<int> stages = [0];
        // With two stages "-++" plays 0, 0 again, then 1, and ends. Beyond the row every attempt
        // passes, and the limit of 20 stops an order that never ends.
        for (int i = 0; order.GoOn(i < results.Length && results[i] == '+' || i >= results.Length) && stages.Count < 20; i++)
            stages.Add(order.Current);
        Assert.Equal(played, string.Join(' ', stages));
    }
}
