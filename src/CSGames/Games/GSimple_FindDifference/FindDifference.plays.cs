/*
 * Plays a find-the-differences game as a scripted child and names the result expected of each
 * play: differences found by tapping, differences found by listening, and a run that ends by
 * itself after a wrong tap.
 */
using Xunit;

namespace Games;

sealed class FindDifference : IGamePlays
{
    const string Left = "Mask (1)/RawImage", Right = "Mask (2)/RawImage";

    public IEnumerable<GamePlay> Plays =>
    [
        new(38, "finds all differences", FindAll, "completed=0 getStar=-1"),
        new(38, "hears what differs", Hear, "completed=0 getStar=-1", "听音找不同"),
        new(38, "misses and lets the time run out", Miss, "completed=1 getStar=-1"),
    ];

    static void FindAll(Child child)
    {
        child.Tap($"{Left}/0");
        child.Tap($"{Right}/3");
        child.Tap($"{Right}/4");
        child.Tap("PanelTipsNum/ButtonTip");
        child.Tap("PanelTipsNum/ButtonTip");
    }

    static void Hear(Child child)
    {
        child.Tap($"{Left}/Tune");
        child.Wait(3);
        child.Tap($"{Right}/Tune");
        child.Wait(3);
        child.Tap(child.Find("PanelOptions").Transform.Child(2).Object);
        child.Wait(0.5f);
        child.Tap(child.Find("PanelOptions").Transform.Child(1).Object);
    }

    static void Miss(Child child)
    {
        child.Tap($"{Left}/0");
        child.Wait(0.6f);
        Assert.Equal("100", child.Read("TextCurScore"));
        // This tap goes to the picture itself rather than to a numbered difference, and it takes
        // the 100 points just won back to 0 on the display.
        child.Tap(Left, 0.5f, 0.9f);
        child.Wait(0.6f);
        Assert.Equal("0", child.Read("TextCurScore"));
        child.Reports("score=100", status: 1);
    }
}
