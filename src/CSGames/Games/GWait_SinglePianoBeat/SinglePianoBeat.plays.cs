/*
 * Plays a six-note tune through the game, either without an error or with set mistakes. Both ways
 * give AnswerNotes a test for when the game takes an answer, an action for each note and the stars
 * each note should bring, and then check the score. Err also takes the whole result from the
 * game's own callback.
 */
using StageEngine;
using Xunit;

namespace Games;

sealed class SinglePianoBeat : IGamePlays
{
    const string Forgiven = "A note that comes in again after a pause forgets its mistakes.";
    static readonly int[] tune = [60, 64, 67, 69, 62, 60];

    public IEnumerable<GamePlay> Plays =>
    [
        new(110, "plays a real piano that rings on", Perform, "completed=0 getStar=3"),
        new(110, "errs and waits", Err, "completed=0 getStar=2", Undisturbed: Forgiven),
        new(135, "plays a real piano that rings on", Perform, "completed=0 getStar=3"),
        new(135, "errs and waits", Err, "completed=0 getStar=2", Undisturbed: Forgiven),
    ];

    static CSGames.SinglePianoBeat Game => SceneObject.FindComponent<CSGames.SinglePianoBeat>();

    static void Perform(Child child)
    {
        child.Tap("PianoToggle");
        child.AnswerNotes(() => Game.IsBeatCanCheck, note => child.Strike(tune[note], 0.5), 3, 3, 3, 3, 3, 3);
        Assert.Equal("60", child.Read("Score/Value"));
    }

    static void Err(Child child)
    {
        int[] mistakes = [0, 1, 2, 0, 0, 1];
        child.AnswerNotes(() => Game.IsBeatCanCheck, note =>
        {
            if (note == 0)
            {
                child.Wait(3.1f);
                child.Pose("hint");
                Assert.True(child.IsLit(60));
            }
            // 65 is not in the tune, so it is wrong for every note: one slip leaves two stars, two
            // leave one.
            for (int i = 0; i < mistakes[note]; i++) Press(65);
            // This note gets no key at all, and the time that passes brings it down to one star.
            if (note == 3) child.Wait(14);
            else Press(tune[note]);
        }, 3, 2, 1, 1, 3, 2);

        void Press(int key)
        {
            child.WaitUntil(() => Game.IsBeatCanCheck, "note that still waits");
            child.PressKey(key);
        }

        (int Status, int Score)? whole = null;
        Game.onResultCallback = (status, score, _, _, _, _, _, _, _, _) => whole = (status, score);
        Game.CalculateScore();
        // Five of the six notes were played, and 500 / 6 without its fraction is 83.
        Assert.Equal((0, 83), whole);
    }
}
