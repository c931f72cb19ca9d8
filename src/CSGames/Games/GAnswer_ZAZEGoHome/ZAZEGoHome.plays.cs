namespace Games;

sealed class ZAZEGoHome : IGamePlays
{
    static readonly int[] meadow = [0, 1, 2, 1, 1, 1], snow = [1, 0, 2, 1, 0, 1, 2, 1, 2];

    public IEnumerable<GamePlay> Plays =>
    [
        new(55, "finds every answer", child => Answer(child, meadow, 0, true), "completed=0 getStar=3 integral=3 isCanNextQuestion=False"),
        new(55, "guesses wrong each time", child => Answer(child, meadow, 2, true),
            "completed=0 getStar=1 integral=1 isCanNextQuestion=False"),
        new(55, "does better the second time", DoBetter, "completed=0 getStar=3"),
        new(66, "finds every answer", child => Answer(child, snow, 0, false),
            "completed=0 getStar=-1 result_data={\"status\":0,\"score\":90,\"gemCount\":1}"),
        new(
            66,
            "guesses wrong each time",
            child => Answer(child, snow, 1, false),
            "completed=0 getStar=-1 result_data={\"status\":0,\"score\":90,\"gemCount\":1}"),
    ];

    static void DoBetter(Child child)
    {
        Answer(child, meadow, 2, true);
        child.Wait(1.5f);
        child.Tap("View/Again");
        child.Find("PanelOptions/Option0");
        child.Wait(0.7f);
        child.Tap("PanelOptions/Option" + meadow[0]);
        child.AwaitPost("getStar=3 isCanNextQuestion=True");
        child.GoOn();
        Answer(child, meadow[1..], 0, true);
    }

    static void Answer(Child child, int[] answers, int mistakes, bool hasPanels)
    {
        for (int i = 0; i < answers.Length; i++)
        {
            child.Find("PanelOptions/Option0");
            child.Wait(0.7f);
            if (child.Sees("Option0/Letter")) child.Pose("sounds to choose from");
            for (int k = 0; k < mistakes; k++)
            {
                child.Tap("PanelOptions/Option" + (answers[i] == 0 ? 1 : 0));
                child.Wait(0.5f);
                Xunit.Assert.Equal("回答错误", child.Read("PanelMessage"));
            }
            child.Tap("PanelOptions/Option" + answers[i]);
            if (hasPanels && i < answers.Length - 1) child.GoOn();
        }
        // ZAZE walks home, then the last result is sent.
        child.Wait(5);
    }
}
