/*
 * Plays game 19 through four instruments, with or without wrong drops, and checks the reported
 * clicks and errors. PutTogether does the whole round; in the play with errors it leaves the first
 * Next to TapTwice, which checks that two taps give one result.
 */
namespace Games;

sealed class Puzzle : IGamePlays
{
    /// <summary>
    /// Number of pieces of each instrument, in the order the game brings them.
    /// </summary>
    static readonly int[] pieces = [4, 3, 3, 4];

    public IEnumerable<GamePlay> Plays =>
    [
        new(19, "puts four instruments together", child => PutTogether(child, false), "completed=0 pass_cut=4 getStar=3"),
        new(19, "tries a wrong place first", child => PutTogether(child, true), "completed=0 pass_cut=4 getStar=3"),
    ];

    static void PutTogether(Child child, bool errs)
    {
        for (int instrument = 0; instrument < pieces.Length; instrument++)
        {
            // One wrong drop per instrument makes the 4 of dragErrorCount.
            if (errs) child.Drag("Tray/1", "Places/_0");
            for (int i = 0; i < pieces[instrument]; i++)
            {
                if (i == 0) child.Tap("Tray/" + i);
                child.Wait(0.5f);
                child.Drag("Tray/" + i, "Places/_" + i);
                // The first piece is tapped once in the tray and once in place: 2 taps for each of
                // 4 instruments make the 8 of clickImageCount.
                if (i == 0) child.Tap("Places/_0/0");
            }
            child.Wait(1);
            if (errs && instrument == 0) TapTwice(child);
            else child.Tap("Whole/Next");
            if (instrument == pieces.Length - 1) break;
            child.GoOn();
            Xunit.Assert.True(child.Sees("CurrentCustom(Clone)/Done"));
        }
        child.AwaitPost("isCanNextQuestion=False");
        child.Reports($"clickImageCount=8 dragErrorCount={(errs ? 4 : 0)}");
    }
    /// <summary>Before the host has answered.</summary>
    static void TapTwice(Child child)
    {
        var game = child.Find("Whole/Next").GetInParents<CSGames.LittleGameBase>();
        var host = game.onResultCallback_2021;
        List<CSAppScripts.GameResultInfo> results = [];
        game.onResultCallback_2021 = results.Add;
        child.Tap("Whole/Next");
        child.Tap("Whole/Next");
        game.onResultCallback_2021 = host;
        // Passes the one held result on to the real host, so that the round can continue.
        host(Xunit.Assert.Single(results));
    }
}
