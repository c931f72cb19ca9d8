namespace Games;

sealed class BodyRhythmPanel : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(108, "moves along", Move, "completed=0 getStar=3 score=-1"),
        new(108, "stops in the countdown and begins anew", child =>
        {
            child.Tap("RecordBegin");
            child.Tap("LeftButtons/Complete");
            child.Wait(5);
            Move(child);
        }, "completed=0 getStar=3"),
    ];

    static void Move(Child child)
    {
        child.Tap("RecordBegin");
        child.Wait(5);
        child.Tap("LeftButtons/Complete");
        child.Wait(2);
        child.Tap("Result/Buttons/Complete");
    }
}
