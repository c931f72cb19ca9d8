/*
 * Scripts two rounds of the bell game: one wins the medal and plays again to show that it is not
 * offered twice, the other strikes wrong bells after five.
 */
using StageEngine;
using Xunit;

namespace Games;

sealed class ClassicBells : IGamePlays
{
    const string Medal = "MedalDialogPanel";

    public IEnumerable<GamePlay> Plays =>
    [
        new(70, "taps a little early and wins the medal once", WinTwice, "completed=0 getStar=3 score=130"),
        new(70, "strikes the wrong bells after five", child => child.TapBells(right: 5), "completed=0 getStar=2 score=50"),
    ];

    static void WinTwice(Child child)
    {
        // The game offers the medal only while this preference is 1, and sets it to 0 once
        // offered.
        Preferences.Set("isFirstEnterRhythmPressClock", 1);
        child.TapBells(late: -0.2);
        child.Find(Medal);
        child.Wait(1);
        child.Tap(Medal + "/View/Only");
        child.Find("LessonCompleteNewPanel2");
        child.Wait(1.5f);
        child.Tap("LessonCompleteNewPanel2/View/Again");

        child.RingBells();
        child.Wait(10);
        child.Find("LessonCompleteNewPanel2");
        child.Hush();
        Assert.False(child.Sees(Medal));
    }
}
