using System.Text.Json.Nodes;
using CSUtils;

namespace CSGames;

/// <summary>Birds that are put in their places, called by singing, or shot at.</summary>
public sealed class BirdGameLayer : BirdGame
{
    const int MoreAttempts = 2;
    const float ShortestLimit = 5, UsualLimit = 60;

    readonly Queue<int> ahead = [];
    readonly List<int> failed = [];
    int repeatNum;

    protected override void _InitData(JsonNode node)
    {
        passPercentage = (float)node.Number("passRate") / 100;
        float countdown = (float)node.At("game_data").At(0).Number("countdown");
        if (task.IsLimited) TimeLimit = countdown < ShortestLimit ? UsualLimit : countdown;
        repeatNum = 0;
        failed.Clear();
        ahead.Clear();
        base._InitData(node);
        for (int i = 1; i < stages.Length; i++) ahead.Enqueue(i);
    }

    /// <summary>One or two scores may be tried three times each. Of more, those that failed come again until enough are passed.</summary>
    public override void GameOver()
    {
        Pause();
        bool isPassed = ScoreStage(), isShort = stages.Length < 3;
        if (IsTimeOver)
        {
            ReportGame(1, 0);
            return;
        }
        if (!isPassed && isShort && repeatNum++ < MoreAttempts)
        {
            EnterNextGame(stage);
            return;
        }
        repeatNum = 0;
        if (!isPassed) failed.Add(stage);
        if (ahead.Count == 0 && !isShort && (float)passCut / stages.Length < passPercentage)
        {
            failed.ForEach(ahead.Enqueue);
            failed.Clear();
        }
        if (ahead.TryDequeue(out int next)) EnterNextGame(next);
        else ReportGame(passCut > 0 ? 0 : 2, task.Rate <= 0.2f ? 1 : task.Rate <= 0.6f ? 2 : 3);
    }
}
