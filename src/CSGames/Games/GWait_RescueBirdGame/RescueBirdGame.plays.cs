namespace Games;

sealed class RescueBirdGame : IGamePlays
{
    const int Birds = 5;

    public IEnumerable<GamePlay> Plays =>
    [
        new(119, "sings every bird into the sky", child => Play(child, Birds), "completed=0 getStar=3"),
        new(119, "is silent at last", child => Play(child, Birds - 1), "completed=0 getStar=1"),
    ];

    static void Play(Child child, int sung)
    {
        var game = child.Find("Birds").GetInParents<CSGames.GWait_RescueBirdGameLayer>();
        for (int bird = 0; bird < Birds; bird++)
        {
            if (bird > 0) child.GoOn();
            child.WaitUntil(() => game.Wanted != null, "bird that waits");
            child.Wait(0.5f);
            child.Pose($"bird {bird}");
            if (bird >= sung)
            {
                child.Wait(31);
                return;
            }
            child.Sing(game.Wanted.Value * 0.94f);
            child.Wait(0.5f);
            child.Pose($"low {bird}");
            child.Sing(game.Wanted.Value);
            child.WaitUntil(() => game.Wanted == null, "flight");
            child.Hush();
        }
    }
}
