namespace Games;

sealed class Lamps : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(22, "sings the lanterns alight", Sing, "completed=0 getStar=3"),
        new(22, "says nothing", Hush, "completed=1 getStar=0"),
        new(32, "sings to the fireflies", Sing, "completed=0 getStar=3"),
        new(32, "says nothing", Hush, "completed=1 getStar=0"),
    ];

    static void Hush(Child child)
    {
        child.Wait(5);
        child.Pose("silent");
        child.Wait(25.5f);
    }

    static void Sing(Child child)
    {
        child.Wait(1);
        child.Sing(loudness: 0.012);
        child.Wait(1);
        child.Pose("soft");
        child.Sing(loudness: 0.5);
        child.Wait(1);
        child.Pose("loud");
        child.Hush();
        child.Wait(28);
    }
}
