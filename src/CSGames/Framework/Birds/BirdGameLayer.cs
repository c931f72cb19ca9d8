namespace CSGames;

/// <summary>Birds that are put in their places, called by singing, or shot at.</summary>
public sealed class BirdGameLayer : BirdGame
{
    const float ShortestLimit = 5, UsualLimit = 60;

    StageOrder order;

    protected override void _InitData(JsonNode node)
    {
        passPercentage = (float)node.Number("passRate") / 100;
        float countdown = (float)node.At("game_data").At(0).Number("countdown");
        if (task.IsLimited) TimeLimit = countdown < ShortestLimit ? UsualLimit : countdown;
        base._InitData(node);
        order = new(stages.Length, passPercentage);
    }

    public override void GameOver()
    {
        Pause();
        bool isPassed = ScoreStage();
        if (IsTimeOver) ReportGame(1, 0);
        else if (order.GoOn(isPassed))
        {
            order.Announce(Object);
            EnterNextGame(order.Current);
        }
        else ReportGame(passCut > 0 ? 0 : 2, task.Rate <= 0.2f ? 1 : task.Rate <= 0.6f ? 2 : 3);
    }
}
