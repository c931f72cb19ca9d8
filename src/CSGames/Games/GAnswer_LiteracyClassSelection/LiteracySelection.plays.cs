/*
 * Plays four questions without an error, also as a mini-game, and once with errors in the first
 * and third, which must then come again as turns 4 and 5.
 */
namespace Games;

sealed class LiteracySelection : IGamePlays
{
    static readonly int[] right = [1, 2, 1, 2];

    public IEnumerable<GamePlay> Plays =>
    [
        new(25, "hears who it is", child => Choose(child, right, []), "completed=0 getStar=3 isCanNextQuestion=False"),
        new(25, "hears who it is in a mini-game", child => Choose(child, right, []),
            "completed=0 getStar=3", Mode: CSGames.LittleGameMode.MiniGame),
        new(25, "errs twice and is asked again", child => Choose(child, [2, 2, 2, 2, 1, 1], [0, 2]),
            "completed=0 getStar=2 isCanNextQuestion=False"),
    ];

    /// <param name="missed">These turns end without a panel.</param>
    static void Choose(Child child, int[] options, int[] missed)
    {
        for (int turn = 0; turn < options.Length; turn++)
        {
            child.Wait(0.6f);
            child.Tap("Offer" + options[turn]);
            child.Tap("OkBtn");
            // After a miss the game goes on by itself 1 s later, so GoOn is needed only after a
            // right answer.
            if (missed.Contains(turn)) child.Wait(1.2f);
            else if (turn < options.Length - 1) child.GoOn();
        }
        child.Wait(1.5f);
    }
}
