namespace Games;

sealed class ChoiceGameOld : IGamePlays
{
    const int Questions = 4;

    public IEnumerable<GamePlay> Plays =>
    [
        new(8, "carries every answer to the ship", child => Answer(child, 0), "completed=0 getStar=3 score=400 pass_cut=4"),
        new(8, "answers in a mini-game", child => Answer(child, 0), "completed=0 getStar=3 score=400 pass_cut=4",
            Mode: CSGames.LittleGameMode.MiniGame),
        new(8, "needs two attempts each time", child => Answer(child, 1), "completed=0 getStar=2 score=400 pass_cut=4"),
        new(8, "ends by the verdict's button", EndByButton, "completed=0 getStar=3 score=400 pass_cut=4"),
    ];

    static void EndByButton(Child child)
    {
        for (int i = 1; i <= Questions; i++)
        {
            child.Wait(0.5f);
            child.Drag("Answer/Answer", "Response");
            CSGames.ChoiceGameCtrl.instance.Open.Verdict.Object.Active = true;
            child.Tap("Verdict");
        }
        Xunit.Assert.False(child.Sees("Topic"));
    }

    static void Answer(Child child, int mistakes)
    {
        for (int i = 1; i <= Questions; i++)
        {
            child.Wait(0.5f);
            for (int k = 0; k < mistakes; k++)
            {
                child.Drag("Slot/OtherAnswer", "Response");
                child.Wait(1.5f);
            }
            child.Drag("Answer/Answer", "Response");
            if (i < Questions) child.GoOn();
        }
        child.Wait(2);
    }
}
