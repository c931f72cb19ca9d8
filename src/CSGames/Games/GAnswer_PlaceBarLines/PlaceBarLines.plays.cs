namespace Games;

sealed class PlaceBarLines : IGamePlays
{
    // By question, the places between two notes where a bar ends.
    static readonly int[][] desk = [[1, 2], [2, 4], [2, 3]], kitchen = [[1, 2], [1, 4], [2, 4]], road = [[0, 3], [1, 2], [0, 3]];

    public IEnumerable<GamePlay> Plays =>
    [
        new(16, "finds every bar", child => DivideAll(child, desk, () => child.Tap("Result/Card/Next")), "completed=0 score=300 pass_cut=3"),
        new(16, "thinks for too long", child => TimeRunsOut(child, desk), "completed=1 score=0 pass_cut=0"),
        new(35, "shares out the sausages", child => DivideAll(child, kitchen, child.GoOn), "completed=0 getStar=3"),
        new(35, "runs out of time at the last sausages, twice", RunOut, "completed=0 getStar=1"),
        new(104, "loads the trucks", child => DivideAll(child, road, child.GoOn), "completed=0 getStar=3 pass_cut=3"),
        new(104, "loads a truck too full", LoadTooMuch, "completed=0 getStar=3 pass_cut=3"),
    ];

    static void DivideAll(Child child, int[][] questions, Action goOn)
    {
        foreach (int[] bars in questions)
        {
            Divide(child, bars);
            child.Wait(1.5f);
            if (bars != questions[^1]) goOn();
        }
        if (child.Sees("Result/Card/Next")) child.Tap("Result/Card/Next");
    }

    static void Divide(Child child, int[] bars)
    {
        child.Find("Marks/hint0");
        for (int i = 0; i < bars.Length; i++) child.Drag($"line{i}/line", $"Marks/hint{bars[i]}");
        child.Tap("Sheet/Submit");
    }

    static void TimeRunsOut(Child child, int[][] questions)
    {
        child.Drag("line0/line", $"Marks/hint{questions[0][0]}");
        child.Wait(181);
    }

    static void RunOut(Child child)
    {
        DivideAll(child, kitchen[..^1], child.GoOn);
        child.GoOn();
        child.Wait(121);
        child.GoOn();
        child.Wait(121);
    }

    static void LoadTooMuch(Child child)
    {
        Divide(child, [1, 3]);
        child.Wait(2);
        DivideAll(child, road, child.GoOn);
    }
}
