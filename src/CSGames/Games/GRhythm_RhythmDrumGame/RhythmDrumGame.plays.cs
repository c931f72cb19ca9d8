/*
 * Plays the drum game with scripted taps and checks its report. Drum follows the game's Pending
 * note and lets a function choose which drum to beat, while Newer brings its own score to get two
 * notes onto one drum.
 */
namespace Games;

sealed class RhythmDrumGame : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(18, "catches every coconut", child => Drum(child, (time, drum) => drum), "completed=0 getStar=3"),
        new(18, "always beats the drum beside it", child =>
        {
            // The restart accounts for retry_times=1. The drum beside is one further, and 4 wraps
            // round to 0, so none of the 43 notes is caught.
            child.Tap("RestartBtn");
            Drum(child, (time, drum) => (drum + 1) % 5);
            child.Reports("corrent_beat=0 wrong_beat=43 retry_times=1");
        }, "completed=0 getStar=1"),
        new(18, "catches the newer of two coconuts on a drum", Newer, "completed=0 getStar=2"),
    ];

    static void Newer(Child child)
    {
        CSGames.GRhythm_RhythmDrumGame game = child.Find("NoteContent").GetInParents<CSGames.GRhythm_RhythmDrumGame>();
        game.PlayOther(@"@Stave{} @M{\time 4/4 \tempo 104 \key C}, `1 `,o; `16 16 8 4 2 `,c c o o o;");
        (float time, int drum) = game.Pending.Value;
        // Sixteenths at tempo 104 lie about 0.144 seconds apart. At 0.1 after the first, the
        // second is only 0.044 away, so the tap must take the second and leave the first.
        child.WaitUntil(() => game.timer >= time + 0.1f, "coconuts");
        child.Tap("Drum/Area" + drum);
        Xunit.Assert.True(child.Sees("NoteContent/AIGameNote0") && !child.Sees("NoteContent/AIGameNote1"));
    }

    static void Drum(Child child, Func<float, int, int> choose)
    {
        CSGames.GRhythm_RhythmDrumGame game = child.Find("NoteContent").GetInParents<CSGames.GRhythm_RhythmDrumGame>();
        while (game.Pending is (float time, int drum))
        {
            child.WaitUntil(() => game.timer >= time - 0.02f, "coconut");
            child.Tap("Drum/Area" + choose(time, drum));
            // Gives a note that was not caught time to go by, so that Pending names the next one.
            child.WaitUntil(() => game.timer > time + 0.2f, "next one");
        }
    }
}
