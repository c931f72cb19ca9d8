using StageEngine;

namespace Games;

sealed class BalanceGame : IGamePlays
{
    // By round, the notes that weigh as much as the given ones, as the samples number them.
    internal static readonly int[][] apples = [[1, 2], [2], [1, 3], [2, 3]], fish = [[1, 2], [1, 2], [3], [1, 2]];
    static readonly int[][] planets = [[2], [1, 2], [2, 3], [2, 3, 4]];

    public IEnumerable<GamePlay> Plays =>
    [
        new(4, "finds notes that last equally long", child => Balance(child, apples), "completed=0 getStar=3"),
        new(4, "lets a note go at the upper edge", LetGoHigh, "completed=0 getStar=3"),
        new(4, "lets the clock run out twice", RunOut, "completed=0 getStar=1"),
        new(4, "balances a round at the second try", SecondTry, "completed=0 getStar=3 score=40"),
        new(4, "goes on by the scales' own buttons", ByButtons, "completed=0 score=40 pass_cut=4",
            Edition: CSAppScripts.Appersion.InstitutionEdition),
        new(4, "balances the scales of a mini-game", child => Balance(child, apples), "completed=0 getStar=3",
            Mode: CSGames.LittleGameMode.MiniGame),
        new(103, "balances the fish", BalanceFish, "completed=0 getStar=3"),
        new(103, "takes a fish back that is too heavy", child => Balance(child, fish, tooHeavy: 3), "completed=0 getStar=3"),
        new(34, "balances the planets", child => Balance(child, planets), "completed=0 getStar=3"),
        new(34, "takes a planet back that is too heavy", child => Balance(child, planets, tooHeavy: 3), "completed=0 getStar=3"),
    ];

    static void Balance(Child child, int[][] rounds, int tooHeavy = 0)
    {
        for (int i = 0; i < rounds.Length; i++)
        {
            child.Wait(1.8f);
            if (i == 0 && tooHeavy > 0)
            {
                Lay(child, tooHeavy);
                child.Drag("discright/Place1/" + Ball(tooHeavy), "Scales/Alldasheds");
                child.Wait(1.6f);
            }
            foreach (int note in rounds[i]) Lay(child, note);
            child.Pose("even");
            if (i < rounds.Length - 1) child.GoOn();
        }
    }

    static void BalanceFish(Child child)
    {
        Balance(child, fish);
        child.WaitUntil(() => child.Read("score/Value") == "10", "points for a quick round");
    }

    static string Ball(int note) => (CSGames.NewBalanceLoadDash.instance == null ? "dashedBG" : "NewdashedBG") + note;

    static void LetGoHigh(Child child)
    {
        child.Wait(1.8f);
        child.Drag(child.Find(Ball(1)), new(Platform.ScreenWidth / 2, Platform.ScreenHeight - 5));
        Balance(child, apples);
    }

    static void ByButtons(Child child)
    {
        foreach (int[] round in apples)
        {
            Balance(child, [round]);
            if (round == apples[^1]) return;
            child.Wait(1);
            child.Tap("NextGame");
        }
    }

    static void SecondTry(Child child)
    {
        child.Wait(31);
        child.WaitUntil(() => Classroom.HasPosted("completed=1 getStar=0 isCanNextQuestion=False"), "first failure");
        child.GoOn();
        child.Wait(3);
        Balance(child, apples);
        child.WaitUntil(() => Classroom.HasPosted("score=40"), "last round");
        Xunit.Assert.Contains("\"resultArr\":[1,1,1,1]", Classroom.Posted("result_data"));

        child.Wait(1.5f);
        child.Tap("LessonCompleteNewPanel2/View/Again");
        Balance(child, apples[..1]);
        child.WaitUntil(() => Classroom.Posted("result_data").Contains("\"resultArr\":[1],"), "a result without the old rounds");
        child.GoOn();
        Balance(child, apples[1..]);
    }

    /// <summary>All rounds, the first one at the second try. Nothing is asked between them.</summary>
    internal static void BalanceLate(Child child)
    {
        child.Find("Scales/Alldasheds");
        child.Wait(36);
        foreach (int[] round in apples)
        {
            child.Wait(2);
            foreach (int note in round) Lay(child, note);
            child.Wait(2);
        }
    }

    internal static void Lay(Child child, int note)
    {
        child.Drag(Ball(note), "Cube2/discright");
        child.Wait(1.6f);
    }

    static void RunOut(Child child)
    {
        Balance(child, apples[..^1]);
        child.GoOn();
        child.Wait(31);
        child.GoOn();
        child.Wait(38);
    }
}
