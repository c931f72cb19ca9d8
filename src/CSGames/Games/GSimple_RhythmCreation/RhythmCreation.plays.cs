/*
 * Plays the rhythm game as a child would and checks what is seen on the stage. Compose changes the
 * speed, fills the grid, listens, pauses and goes on; ChangeMind empties the grid in both possible
 * ways. Both let the time run out, which ends the game with three stars.
 */
using StageEngine;
using Xunit;

namespace Games;

sealed class RhythmCreation : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(56, "lets the animals play until the time is up", Compose, "completed=0 getStar=3",
            Undisturbed: "A pause closes the panel in which it reads the speed."),
        new(56, "takes everything off again", ChangeMind, "completed=0 getStar=3"),
    ];

    static void Compose(Child child)
    {
        child.Tap("ButtonSpeed");
        string speed = child.Read("ArcSlider/Speed");
        child.Drag("ArcSlider/Handle", "SliderSpeed/Rabbit");
        Assert.NotEqual(speed, child.Read("ArcSlider/Speed"));
        child.Pose("speed");
        child.Tap("SliderSpeed/Button");
        Put(child, "Triangle", "0", 1);
        Put(child, "HandDrum", "2", 2);
        Put(child, "EggShaker", "2", 3);
        Put(child, "HandDrum", "4", 2);
        Put(child, "EggShaker", "6", 3);
        child.Tap("TogglePlay");
        // A filled slot is renamed from Slot_1 to the card's place and its instrument, here
        // 1_Triangle.
        child.WaitUntil(() => child.Sees("0/1_Triangle/HighLight"), "light on the triangle");
        child.WaitUntil(() => child.Sees("2/2_HandDrum/HighLight") && child.Sees("2/3_EggShaker/HighLight"), "light on drum and shaker");
        child.Pose("playing");
        child.Tap("Canvas/PlayCtrl");
        child.Wait(0.5f);
        Assert.False(child.Sees("HighLight"));
        child.Tap("Canvas/PlayCtrl");
        // A pause the child has chosen leaves the piece stopped when the game goes on, so five
        // seconds pass without a light until the toggle is tapped again.
        child.Wait(5);
        Assert.False(child.Sees("HighLight"));
        child.Tap("TogglePlay");
        child.WaitUntil(() => child.Sees("0/1_Triangle/HighLight"), "light after the pause", 10);
        LetTimePass(child);
    }

    static void ChangeMind(Child child)
    {
        Put(child, "Triangle", "1", 1);
        // A tap on a filled slot frees it. It was the only one, so the hint comes back.
        child.Tap("1/1_Triangle");
        child.WaitUntil(() => child.Sees("Hint"), "hint over the empty grid");
        Put(child, "HandDrum", "3", 2);
        child.Tap("TogglePlay");
        child.Tap("ButtonClear");
        child.WaitUntil(() => child.Sees("Hint"), "hint over the empty grid");
        LetTimePass(child);
    }

    static void Put(Child child, string instrument, string cell, int slot) =>
        child.Drag("PanelInstruments/" + instrument, $"{cell}/Slot_{slot}");

    static void LetTimePass(Child child)
    {
        // The countdown runs thirty times as fast; the normal scale is restored for the closing
        // half second and for later plays.
        Time.Scale = 30;
        child.WaitUntil(() => child.Read("TextCountDown") == "00:00", "end of the time", 200);
        Time.Scale = 1;
        child.Wait(0.5f);
    }
}
