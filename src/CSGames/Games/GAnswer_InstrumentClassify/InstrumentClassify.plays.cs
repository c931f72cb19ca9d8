using CSGames;

namespace Games;

sealed class InstrumentClassify : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(20, "knows the string instruments", child => Load(child, 0), "completed=0 getStar=3", "弦乐器小火车"),
        new(20, "sends the wrong instruments", child => Load(child, 2), "completed=0 getStar=1", "打击乐小火车"),
        new(20, "loads the trains of a mini-game", child => Load(child, 0), "completed=0 getStar=3",
            "弦乐器小火车", Mode: LittleGameMode.MiniGame),
        new(20, "loads group after group in an institution", InOneGo, "completed=0", "弦乐器小火车",
            Edition: CSAppScripts.Appersion.InstitutionEdition),
    ];

    /// <param name="mistakes">In the last group.</param>
    static void Load(Child child, int mistakes)
    {
        for (int group = 0; group < 3; group++)
        {
            child.Wait(1.2f);
            for (int i = 0; group == 2 && i < mistakes; i++)
            {
                Carry(child, false);
                child.Wait(1.1f);
            }
            Carry(child, true);
            // A full train has to leave first.
            child.Wait(2.2f);
            Carry(child, true);
            if (group == 2) return;
            child.GoOn();
            Xunit.Assert.True(child.Sees($"status{group}/Done"));
        }
    }

    static void InOneGo(Child child)
    {
        for (int i = 0; i < 6; i++)
        {
            child.Wait(1.2f);
            Xunit.Assert.False(Classroom.HasPosted("completed=0"));
            Carry(child, true);
            if (i == 1) PauseBeforeQuestion(child);
        }
        child.Reports("dragNum=6 wrongNum=0 percentage=100 game_type=25");
    }

    static void PauseBeforeQuestion(Child child)
    {
        static bool IsAsked() => StgComm.AudioManager.Instance.isPlaying;
        child.Pause(LittleGameBase.GetCurrGame(20), 1, () => Xunit.Assert.False(IsAsked(), "The next question sounds in the pause."));
        child.WaitUntil(IsAsked, "next question");
    }

    internal static void Carry(Child child, bool isRight) =>
        child.Drag(
            child.Find("InstrumentGroups").GetAllInChildren<AIGameInstrument>().First(i => i.isCorrect == isRight).Object,
            Child.PlaceOf(child.Find("Train/CompartmentGroup")));
}
