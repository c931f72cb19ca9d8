namespace Games;

sealed class LearnStave : IGamePlays
{
    static readonly string[] few = ["line2", "room2", "line3"];

    public IEnumerable<GamePlay> Plays =>
    [
        new(12, "hangs all lamps", HangAll, "completed=0 getStar=3", "挂灯泡"),
        new(12, "mixes up lines and spaces", child =>
        {
            Hang(child, few[0], few[1]);
            foreach (string place in few) Hang(child, place, place);
        }, "completed=0 getStar=3", "线和间"),
        new(12, "is too late twice", RunOutTwice, "completed=0 getStar=1", "线和间"),
        new(29, "is too late twice", RunOutTwice, "completed=0 getStar=1"),
        new(106, "is too late twice", RunOutTwice, "completed=0 getStar=1"),
        new(106, "is too late in an institution", child => child.Wait(91), "completed=1 result_data=10*60 pass_cut=1",
            Edition: CSAppScripts.Appersion.InstitutionEdition),
        new(29, "reads where the elves live", child => Call(child, 2, 4, 1, 6, 0, 5, 3), "completed=0 getStar=3"),
        new(29, "knocks at a wrong window", child => Call(child, 2, 5, 4, 1, 6, 0, 5, 3), "completed=0 getStar=3"),
        new(106, "hears where the elves live", child => Call(child, 0, 4, 2, 4, 0, 2), "completed=0 getStar=3"),
        new(106, "hears it the second time", child => Call(child, 4, 0, 4, 2, 4, 0, 2), "completed=0 getStar=3"),
    ];

    static void RunOutTwice(Child child)
    {
        child.Wait(90);
        child.WaitUntil(() => Classroom.HasPosted("completed=1 getStar=0"), "first failure");
        child.Wait(1);
        child.Pose("late");
        child.GoOn();
        child.Wait(91);
    }

    internal static void HangAll(Child child)
    {
        for (int i = 1; i <= 5; i++)
        {
            Hang(child, "line" + i, "line" + i);
            if (i < 5) Hang(child, "room" + i, "room" + i);
        }
    }

    static void Hang(Child child, string lamp, string place)
    {
        child.Drag(lamp + "/Lamp", place + "_");
        child.Wait(0.3f);
    }

    internal static void Call(Child child, params int[] windows)
    {
        foreach (int window in windows)
        {
            child.Tap($"window{window}/{window}");
            child.Wait(0.4f);
        }
    }
}
