namespace Games;

sealed class DragAnim : IGamePlays
{
    static readonly (string Animal, string Keys)[] home = [("hippo", "bassArea"), ("sheep", "altoArea"), ("bird", "highArea")];

    public IEnumerable<GamePlay> Plays =>
    [
        new(75, "hears who sings", child => Carry(child, false, 0, 1, 2), "completed=0 score=30 getStar=3"),
        new(75, "sends the sheep first", child => Carry(child, true, 0, 1, 2), "completed=0 score=30 getStar=3"),
        new(75, "hears the hippo twice", child => Carry(child, false, 0, 2, 0), "completed=0 score=30 getStar=3", "低高低"),
    ];

    static void Carry(Child child, bool errs, params int[] registers)
    {
        for (int i = 0; i < registers.Length; i++)
        {
            if (errs && i == 0) child.Drag("Anims/sheep", "Piano/altoArea");
            child.Wait(0.6f);
            child.Drag("Anims/" + home[registers[i]].Animal, "Piano/" + home[registers[i]].Keys);
            if (errs && i == 0) child.WaitUntil(() => Classroom.HasPosted("getStar=2"), "two stars for the first question");
            if (i < registers.Length - 1) child.GoOn();
        }
    }
}
