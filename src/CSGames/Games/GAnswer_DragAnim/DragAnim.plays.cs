namespace Games;

sealed class DragAnim : IGamePlays
{
    static readonly (string Animal, string Keys)[] home = [("hippo", "bassArea"), ("sheep", "altoArea"), ("bird", "highArea")];

    public IEnumerable<GamePlay> Plays =>
    [
        new(75, "hears who sings", child => Carry(child, false, 0, 1, 2), "completed=0 score=30 getStar=3"),
        new(75, "sends two astray first", child => Carry(child, true, 0, 1, 2), "completed=0 score=30 getStar=3"),
        new(75, "hears the hippo twice", child => Carry(child, false, 0, 2, 0), "completed=0 score=30 getStar=3", "低高低"),
    ];

    static void Carry(Child child, bool errs, params int[] registers)
    {
        for (int i = 0; i < registers.Length; i++)
        {
            if (errs && i == 0) child.Drag("Anims/sheep", "Piano/altoArea");
            child.Wait(0.6f);
            if (errs && i == 0) child.Drag("Anims/hippo", "Piano/highArea");
            // So fast that it still shakes from the wrong place.
            child.Drag(child.Find("Anims/" + home[registers[i]].Animal), Child.PlaceOf(child.Find("Piano/" + home[registers[i]].Keys)), 0.1f);
            if (errs && i == 0)
            {
                child.Wait(0.5f);
                float away = child.Find("Anims/hippo").Transform.Position.x - child.Find("Piano/bassArea").Transform.Position.x;
                Xunit.Assert.Equal(0, away, 0.1f);
                child.WaitUntil(() => Classroom.HasPosted("getStar=1"), "one star for the first question");
            }
            if (i < registers.Length - 1) child.GoOn();
        }
    }
}
