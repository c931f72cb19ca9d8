namespace Games;

sealed class CampFire : IGamePlays
{
    const string Drum = "Touch/Skin";

    public IEnumerable<GamePlay> Plays =>
    [
        new(15, "drums along", child => StripTaps.InTime(child, _ => true, on: Drum), "completed=0 getStar=3"),
        new(15, "drums too early", child => StripTaps.InTime(child, _ => true, -0.3f, Drum), "completed=2 getStar=1"),
        new(15, "drums now and then", NowAndThen, "completed=2"),
        new(15, "needs a second try for the first of two rhythms", TwoRhythms, "completed=0 pass_cut=2", "小鼓两段"),
    ];

    static void NowAndThen(Child child)
    {
        StripTaps.InTime(child, beat => beat % 4 == 0, on: Drum);
        Xunit.Assert.NotEqual("0", child.Read("ScorePanel"));
    }

    static void TwoRhythms(Child child)
    {
        StripTaps.InTime(child, beat => beat % 4 == 0, on: Drum);
        StripTaps.InTime(child, _ => true, on: Drum);
        StripTaps.InTime(child, _ => true, on: Drum);
    }
}
