namespace Games;

sealed class ListenPitchGame : IGamePlays
{
    const int Groups = 4;

    public IEnumerable<GamePlay> Plays =>
    [
        new(124, "names every flower", child => Play(child, mistakes: 0), "completed=0 getStar=3"),
        new(124, "takes one flower for another", child => Play(child, mistakes: 1), "completed=0 getStar=2"),
    ];

    static void Play(Child child, int mistakes)
    {
        var game = child.Find("PitchList").GetInParents<CSGames.ListenPitchGame>();
        for (int group = 0; group < Groups; group++)
        {
            if (group > 0) child.GoOn();
            if (group == Groups - 1)
                for (int i = 0; i < mistakes; i++) Name(child, game, group, numbered => numbered == 1 ? 2 : 1);
            Name(child, game, group, numbered => numbered);
        }
    }

    static void Name(Child child, CSGames.ListenPitchGame game, int group, Func<int, int> choose)
    {
        child.WaitUntil(() => game.IsOpen, "end of the song");
        child.Pose($"group {group}");
        int[] answers = game.Answers;
        for (int i = 0; i < answers.Length; i++) child.Drag($"Bottom/{choose(answers[i])}", $"Pitch_{i}/Pot");
        child.Wait(1.3f);
        child.Pose($"judged {group}");
    }
}
