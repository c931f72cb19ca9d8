namespace Games;

sealed class LittleTrain : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(62, "catches every instrument", child => StripTaps.InTime(child, _ => true), "completed=0 getStar=3 score=280"),
        new(62, "catches one in four", child => StripTaps.InTime(child, beat => beat % 4 == 0), "completed=0 getStar=2"),
        new(97, "taps a little early", child => StripTaps.InTime(child, _ => true, -0.05f), "completed=0 getStar=3"),
        new(97, "only listens", child => StripTaps.InTime(child, _ => false), "completed=0 getStar=1 score=0"),
    ];
}
