namespace Games;

sealed class PlayBell : IGamePlays
{
    const int Measures = 4;

    public IEnumerable<GamePlay> Plays =>
    [
        new(114, "rings every measure back", child => Play(child, Measures), "completed=0 getStar=3", "听音按铃"),
        new(114, "plays every measure on the keys", child => Play(child, Measures), "completed=0 getStar=3", "听音弹琴"),
        new(114, "forgets the last measure twice", child => Play(child, Measures - 1), "completed=0 getStar=1", "听音按铃"),
    ];

    static void Play(Child child, int known)
    {
        var game = child.Find("Desk").GetInParents<CSGames.PlayBellSpiritZAZE>();
        for (int measure = 0; measure < known; measure++)
        {
            if (measure > 0) child.GoOn();
            child.WaitUntil(() => game.IsCanCheck, "turn");
            child.Pose($"measure {measure}");
            while (game.IsCanCheck) child.Tap(game.Wanted);
        }
        if (known == Measures) return;
        child.GoOn();
        child.Wait(3);
        child.Pose("listening");
        child.Wait(32);
        child.Pose("hint");
        child.GoOn();
        child.Wait(45);
    }
}
