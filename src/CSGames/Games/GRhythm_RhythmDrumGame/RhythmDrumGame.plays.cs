namespace Games;

sealed class RhythmDrumGame : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(18, "catches every coconut", child => Drum(child, (time, drum) => drum), "completed=0 getStar=3"),
        new(18, "always beats the drum beside it", child =>
        {
            child.Tap("RestartBtn");
            Drum(child, (time, drum) => (drum + 1) % 5);
            child.Reports("corrent_beat=0 wrong_beat=43 retry_times=1");
        }, "completed=0 getStar=1"),
    ];

    static void Drum(Child child, Func<float, int, int> choose)
    {
        CSGames.GRhythm_RhythmDrumGame game = child.Find("NoteContent").GetInParents<CSGames.GRhythm_RhythmDrumGame>();
        while (game.Pending is (float time, int drum))
        {
            child.WaitUntil(() => game.timer >= time - 0.02f, "coconut");
            child.Tap("Drum/Area" + choose(time, drum));
            child.WaitUntil(() => game.timer > time + 0.2f, "next one");
        }
    }
}
