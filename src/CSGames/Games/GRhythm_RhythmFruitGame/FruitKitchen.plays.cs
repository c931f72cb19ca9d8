namespace Games;

sealed class FruitKitchen : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(58, "catches all fruit", child => StripTaps.InTime(child, _ => true), "completed=0 getStar=3"),
        new(58, "lets all fruit pass", child => StripTaps.InTime(child, _ => false), "completed=0 getStar=1"),
        new(94, "catches cherries and pears", child => StripTaps.InTime(child, _ => true, 0.04f), "completed=0 getStar=3"),
        new(94, "catches every third fruit", child => StripTaps.InTime(child, beat => beat % 3 == 0), "completed=0 getStar=2"),
        new(95, "fills the basket", child => StripTaps.InTime(child, _ => true), "completed=0 getStar=3"),
        new(95, "catches every second fruit", child => StripTaps.InTime(child, beat => beat % 2 == 0), "completed=0 getStar=2"),
    ];
}
