/*
 * Plays the chord fishing game as a child would and checks what it reports. Each play pairs a
 * script with the result text expected of it: Fish strums until the fish are caught, Miss lets the
 * time run out twice, and HandIn records a short catch and submits it. The scripts follow the game
 * through the score and the countdown on the screen.
 */
using Xunit;

namespace Games;

sealed class ChordFishing : IGamePlays
{
    const string Won = "completed=0 getStar=3", Lost = "getStar=1";
    /// <summary>
    /// Frets from the first string to the last, so C on the ukulele, usually written 0003, stands
    /// here as "3 0 0 0"; x is a string that is not played.
    /// </summary>
    static readonly string[] ukulele = ["3 0 0 0", "0 0 0 2", "0 1 0 2"], guitar = ["0 1 0 2 3 x", "0 1 2 2 0 x", "1 3 2 0 x x"];

    public IEnumerable<GamePlay> Plays =>
    [
        new(53, "strums each chord at the fish", child => Fish(child, ukulele), Won),
        new(53, "strums Am for C", child => Miss(child, ukulele[1]), Lost),
        new(53, "stays silent", child => Miss(child, null), Lost),
        new(140, "fishes with a guitar", child => Fish(child, guitar), Won, "吉他捕鱼"),
        new(140, "strums Am for C", child => Miss(child, guitar[1]), Lost, "吉他捕鱼"),
        new(140, "stays silent", child => Miss(child, null), Lost, "吉他捕鱼"),
        new(140, "records the catch and hands it in", HandIn, Won, "捕鱼交作业", Leaves: true),
    ];

    static void Fish(Child child, string[] chords)
    {
        // Two fish for each chord: with three chords, fish 0 to 5 take the chords 0, 0, 1, 1, 2,
        // 2.
        for (int fish = 0; fish < 2 * chords.Length; fish++)
        {
            // A strum counts only while a fish is in the catch zone, so it is repeated until the
            // score leaves the old number.
            for (int tries = 0; child.Read("FishTank/Score") == fish.ToString(); tries++)
            {
                Assert.True(tries < 12, "No fish is caught.");
                child.Strum(chords[fish / 2]);
                child.Wait(1);
            }
            if (fish == 1) child.Pose("caught");
            child.Hush();
            child.Wait(fish % 2 == 0 ? 1 : 3);
            if (fish == 1) child.Pose("lifted");
            // Together with the 3 seconds above this makes 6, the length of the net's trip: 0.5 +
            // 2 + 1 + 2 + 0.5.
            if (fish % 2 == 1) child.Wait(3);
        }
    }

    /// <summary>The first failure earns no star, but a second try.</summary>
    static void Miss(Child child, string chord)
    {
        LetTimeRunOut(child, chord);
        child.GoOn();
        Assert.Equal("0", Classroom.Posted("getStar"));
        LetTimeRunOut(child, null);
    }

    static void LetTimeRunOut(Child child, string chord)
    {
        // Without a chord the loop is skipped and the time passes in silence.
        for (int i = 0; i < 8 && chord != null; i++)
        {
            child.Strum(chord);
            child.Wait(1.5f);
        }
        child.WaitUntil(() => child.Read("CountDown/Text") == "00:00", "end of the time", 70);
        // Still 0 after eight strums, which shows that the wrong chord caught nothing.
        Assert.Equal("0", child.Read("FishTank/Score"));
    }

    static void HandIn(Child child)
    {
        child.Tap("RecordTipPanel/View/Right");
        child.Wait(4);
        Fish(child, ukulele[..1]);
        child.WaitUntil(() => child.Sees("btns/Btn_SubmitB"), "preview", 600);
        child.Tap("btns/Btn_SubmitB");
        child.WaitUntil(() => child.Sees("View/Continue"), "accepted homework", 600);
        child.Wait(1.5f);
        child.Tap("View/Continue");
    }
}
