namespace Games;

sealed class BodyPercussion : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(21, "catches every step", child => Play(child, step => true), "completed=0 getStar=3"),
        new(21, "catches one step in three", child => Play(child, step => step % 3 == 0), "completed=0 getStar=2"),
    ];

    static void Play(Child child, Func<int, bool> isCaught)
    {
        CSGames.BodyPercussionController game = child.Find("BeatOriPos").GetInParents<CSGames.BodyPercussionController>();
        for (int step = 0; game.Pending is (float time, int column); step++)
        {
            child.WaitUntil(() => game.timer >= time - 0.02f, "step");
            if (isCaught(step)) child.Tap("Buttons/Button" + column);
            else child.WaitUntil(() => game.timer > time + 0.21f, "next step");
        }
    }
}
