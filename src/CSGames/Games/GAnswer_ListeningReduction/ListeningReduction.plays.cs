namespace Games;

sealed class ListeningReduction : IGamePlays
{
    static readonly bool[] answers = [true, false, true, false];

    public IEnumerable<GamePlay> Plays =>
    [
        new(121, "hears what is written wrong", child => Play(child, errs: false), "completed=0 getStar=3"),
        new(121, "believes the wrong animal", child => Play(child, errs: true), "completed=0 getStar=2"),
    ];

    static void Play(Child child, bool errs)
    {
        var game = child.Find("Stembg").GetInParents<CSGames.GAnswe_ListeningReductionGame>();
        for (int i = 0; i < answers.Length; i++)
        {
            if (i > 0) child.GoOn();
            Choose(!errs ^ !answers[i]);
            if (errs) Choose(answers[i]);
            child.Wait(3);
            child.Pose($"solved {i}");
        }

        void Choose(bool right)
        {
            child.WaitUntil(() => game.IsOpen, "question");
            child.Wait(0.5f);
            child.Tap(right ? "CorrectBtn" : "ErrorBtn");
            child.Wait(0.8f);
        }
    }
}
