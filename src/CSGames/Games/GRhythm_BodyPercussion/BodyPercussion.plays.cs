namespace Games;

sealed class BodyPercussion : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(21, "catches every step", child =>
        {
            child.Tap("Buttons/Button0");
            child.WaitUntil(() => child.Find("BeatOriPos").GetInParents<CSGames.BodyPercussionController>().timer > 0, "start");
            child.Tap("Buttons/Button0");
            child.Tap("VoiceTips");
            Play(child, step => true);
            child.Reports("wrongNoteNum=1 missNote=0 tipsAmount=1 retryAmount=0 game_type=21 mode=0 percentage=1");
        }, "completed=0 getStar=3"),
        new(21, "catches one step in three", child => Play(child, step => step % 3 == 0), "completed=0 getStar=2"),
        new(21, "catches quick steps on one button",
            child => Catch(child, 104, "`8 8 8 8 8 8 8 8 `,c c c c c c c c;", late: 0.03f), "completed=0 getStar=3"),
        new(21, "catches the slow steps of a slow song late",
            child => Catch(child, 60, "`4 4 4 4 `,c c c c; `4 4 4 4 `,c c c c;", late: 0.3f), "completed=0 getStar=3"),
    ];

    static void Catch(Child child, int tempo, string steps, float late)
    {
        CSGames.BodyPercussionController game = child.Find("BeatOriPos").GetInParents<CSGames.BodyPercussionController>();
        game.PlayOther($@"@Stave{{}} @M{{\time 4/4 \tempo {tempo} \key C}}, `1 `,o; {steps}");
        while (game.Pending is (float time, int column))
        {
            child.WaitUntil(() => game.timer >= time + late, "step");
            child.Tap("Buttons/Button" + column);
        }
        child.Reports("correctNoteNum=8 wrongNoteNum=0 missNote=0");
    }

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
