namespace Games;

sealed class ListenSingGame : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(113, "sings every bubble", child => Play(child, 1), "completed=0 getStar=3"),
        new(113, "sings too high", child => Play(child, 1.2f), "completed=0 getStar=2"),
    ];

    static void Play(Child child, float off)
    {
        var game = child.Find("Bubbles").GetInParents<CSGames.ListenSingGameLayer>();
        for (int i = 0; !child.Sees("LessonCompleteNewPanel2"); i++)
        {
            if (game.Wanted is float pitch) child.Sing(pitch * off);
            child.Wait(0.5f);
            if (i % 12 == 0) child.Pose($"{i}");
            child.Hush();
            child.Wait(0.5f);
        }
    }
}
