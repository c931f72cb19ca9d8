/*
 * Plays the crab game as a child would, on both instruments, and checks the posted result. Defend
 * answers each group in turn and must win; Lose plays a wrong chord or nothing and must lose
 * twice.
 */
using Xunit;

namespace Games;

sealed class BounceOffMaster : IGamePlays
{
    /// <summary>
    /// One word for each group and one character for each string: a digit is the fret, x a string
    /// left alone.
    /// </summary>
    const string Beach = "xx0x x0xx x3xx 3000 0xxx x0xx 0002 x1xx xx2x 2120 3000";
    const string Shore = "01023x xx0xxx x1xxxx 01220x xx2xxx 0xxxxx 1320xx x3xxxx x0xxxx 300023 01023x";

    public IEnumerable<GamePlay> Plays =>
    [
        new(48, "answers every crab on a ukulele", child => Defend(child, Beach), "completed=0 getStar=3", "保卫家园"),
        new(48, "answers every crab on a guitar", child => Defend(child, Shore), "completed=0 getStar=3", "吉他保卫家园"),
        new(48, "strums Am for C", child => Lose(child, "0 1 2 2 0 x"), "getStar=1", "吉他保卫家园"),
        new(48, "stays silent", child => Lose(child, null), "getStar=1", "保卫家园"),
    ];

    static void Defend(Child child, string piece)
    {
        child.Wait(3);
        foreach ((int i, string frets) in piece.Split(' ').Index())
        {
            child.Find("masters_" + i);
            child.Strum(string.Join(' ', frets.ToCharArray()));
            child.Find("bullets_" + i);
            child.Hush();
            // More than one digit makes a chord, which gets a longer pause before the next strum.
            child.Wait(frets.Count(char.IsDigit) > 1 ? 2.1f : 1.1f);
            if (i == 3) child.Pose("playing");
        }
        child.WaitUntil(() => child.Sees("View/Continue"), "result", 40);
    }

    static void Lose(Child child, string chord)
    {
        for (int i = 0; i < 60 && !child.Sees("View/Next"); i++)
        {
            if (chord != null) child.Strum(chord);
            child.Wait(1);
            if (i == 8) child.Pose("marching");
            // Neither silence nor a wrong chord may release a volley.
            Assert.False(child.Sees("bullets_0"));
        }
        Assert.Equal("再试一次", child.Read("View/Next"));
        child.GoOn();
        // The first loss posts 0 stars and offers another try; the second must end the game.
        Assert.Equal("0", Classroom.Posted("getStar"));
        child.WaitUntil(() => child.Sees("View/Continue"), "second loss", 40);
    }
}
