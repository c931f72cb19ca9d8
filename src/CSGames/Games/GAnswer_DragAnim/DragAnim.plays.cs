namespace Games;

sealed class DragAnim : IGamePlays
{
    static readonly (string Animal, string Keys)[] home = [("hippo", "bassArea"), ("sheep", "altoArea"), ("bird", "highArea")];

    public IEnumerable<GamePlay> Plays =>
    [
        new(75, "hears who sings", child => Carry(child, false), "completed=0 score=30 getStar=3"),
        new(75, "sends the sheep first", child => Carry(child, true), "completed=0 score=30 getStar=3"),
    ];

    static void Carry(Child child, bool errs)
    {
        for (int i = 0; i < home.Length; i++)
        {
            if (errs && i == 0) child.Drag("Anims/sheep", "Piano/altoArea");
            child.Wait(0.6f);
            child.Drag("Anims/" + home[i].Animal, "Piano/" + home[i].Keys);
            if (i < home.Length - 1) child.GoOn();
            // The mistakes of a question are forgotten when the next one has been heard.
            child.Wait(3);
        }
    }
}
