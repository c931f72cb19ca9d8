/*
 * Strums chords at the moments the practice expects them and checks the stars. Strum follows the
 * practice's own clock up to the result panel; Pass then takes the right button, and FailFirst
 * first spoils a try, checks its percentages and starts another.
 */
using CSNotation;
using StageEngine;
using Xunit;

namespace Games;

sealed class ChordRhythm : IGamePlays
{
    public const string Right = "3000 0002 0102 2120";

    public IEnumerable<GamePlay> Plays =>
    [
        new(127, "strums every chord on its beat", child => Pass(child, Right + " " + Right), "getStar=3"),
        new(127, "strums Am and then the open strings for C, and then gets half", FailFirst, "getStar=2"),
    ];

    public static void Strum(Child child, string chords, int tempo = 90)
    {
        var practice = SceneObject.FindComponent<ChordPracticeRhythm>();
        foreach ((int i, string frets) in chords.Split(' ').Index())
        {
            // One measure of four beats passes before the first chord. At tempo 90 a measure lasts
            // 2.67 seconds, so the chords fall at 2.67, 5.33, 8 and so on, each strummed up to
            // 0.02 early.
            child.WaitUntil(() => practice.currTime >= (i + 1) * 4 * 60f / tempo - 0.02f, "first beat", 20);
            child.Strum(string.Join(' ', frets.ToCharArray()));
            child.Wait(0.6f);
            if (i == 1) child.Pose("playing");
        }
        child.WaitUntil(() => child.Sees("PracticeResultPanel"), "result", 30);
        child.Wait(2.1f);
    }

    static void Pass(Child child, string chords)
    {
        Strum(child, chords);
        child.Tap("buttom/right");
    }

    static void FailFirst(Child child)
    {
        // Only the second strum matches Right, so one chord of eight is right: 12.5, shown as 12%.
        Strum(child, "0002 0002 xxxx xxxx 0000");
        Assert.Equal("0% 50% 0% 12%", string.Join(' ',
            new[] { "Row0/rightLb", "Row1/rightLb", "Row2/rightLb", "percent" }.Select(child.Read)));
        Assert.False(child.Sees("buttom/right"));
        child.Tap("buttom/left");
        // Right holds half of the eight chords, which is enough for the right button and two
        // stars.
        Pass(child, Right);
    }
}
