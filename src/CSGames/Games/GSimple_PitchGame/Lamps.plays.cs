/*
 * Plays both lamp games, 22 and 32, with a singing and a silent child; the four rounds expect the
 * same stars, since the voice does not change the result.
 */
using CSGames;
using Xunit;

namespace Games;

sealed class Lamps : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(22, "sings the lanterns alight", Sing, "completed=0 getStar=3"),
        new(22, "says nothing", Hush, "completed=0 getStar=3"),
        new(32, "sings to the fireflies", Sing, "completed=0 getStar=3"),
        new(32, "says nothing", Hush, "completed=0 getStar=3"),
    ];

    static double LitPart(Child child) => child.Find("lampTrans").GetChilds().Average(lamp => lamp.GetChilds()[0].Active ? 1 : 0);

    static void Hush(Child child)
    {
        child.Wait(5);
        child.Pose("silent");
        Assert.Equal(0, LitPart(child));
        // With the five seconds above this makes 30.5, just past the 30 of a round.
        child.Wait(25.5f);
    }

    static void Sing(Child child)
    {
        child.Wait(1);
        child.Sing(loudness: 0.04);
        child.Wait(1);
        child.Pose("soft");
        // Neither dark nor full, so the lights must follow the loudness in steps.
        Assert.InRange(LitPart(child), 0.05, 0.95);
        child.Sing(loudness: 0.5);
        child.Wait(1);
        child.Pose("loud");
        Assert.Equal(1, LitPart(child));
        child.Hush();
        child.Wait(28);
    }
}
