using StageEngine;

namespace Games;

sealed class PeckerGame : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(27, "taps each rhythm back", child => Play(child, game => game.Rhythm), "completed=0 getStar=3"),
        new(27, "taps as fast as possible", child => Play(child, game => [.. game.Rhythm.Select((_, i) => i * 0.21f)]), "completed=0 getStar=2"),
    ];

    static void Play(Child child, Func<CSGames.PeckerGameMain, IReadOnlyList<float>> times)
    {
        var game = child.Find("TreeTrunk").GetInParents<CSGames.PeckerGameMain>();
        for (int round = 0; round < 4; round++)
        {
            if (round > 0) child.GoOn();
            if (round == 1) child.Tap("TipButton");
            child.Find("ClickImage");
            child.Pose($"round {round}");
            float begin = Time.Now;
            foreach (float time in times(game))
            {
                child.WaitUntil(() => Time.Now >= begin + time, "beat");
                child.Tap("ClickImage");
            }
            child.Pose($"answered {round}");
        }
    }
}
