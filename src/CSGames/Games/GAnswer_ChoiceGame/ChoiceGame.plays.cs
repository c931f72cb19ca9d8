/*
 * Plays the quiz, game 63, in two ways: once with right answers around a pause, and once with
 * errors, so that missed questions come up again.
 */
namespace Games;

sealed class ChoiceGame : IGamePlays
{
    /// <summary>
    /// The index of the right option for each question, as in the object names Option0 and Option1,
    /// whatever letter the card shows.
    /// </summary>
    static readonly int[] right = [1, 0, 1, 0, 2];

    public IEnumerable<GamePlay> Plays =>
    [
        new(63, "knows every answer", HearAgainAndAnswer, "completed=0 integral=3 show_integral_time=1"),
        // Two of five wrong is too much: the two are asked again.
        new(63, "errs and is asked again", child => Answer(child, [1, 1, 1, 1, 2, 0, 0]), "completed=0 integral=3 show_integral_time=1"),
    ];

    /// <summary>What a pause has cut off is asked once more.</summary>
    static void HearAgainAndAnswer(Child child)
    {
        static bool IsAsked() => StgComm.AudioManager.Instance.isPlaying;
        child.WaitUntil(IsAsked, "question");
        child.Pause(CSGames.LittleGameBase.GetCurrGame(63), 1);
        child.WaitUntil(IsAsked, "question after the pause", 1);
        Answer(child, right);
    }

    public static void Answer(Child child, int[] options)
    {
        foreach (int option in options)
        {
            child.Find("options/Option" + option);
            child.Wait(0.6f);
            child.Tap("options/Option" + option);
            // Options without the button move on after 1 second; 0.4 here and 0.7 below outlast
            // that.
            child.Wait(0.4f);
            if (child.Sees("ChoiceGameLayer/Next")) child.Tap("ChoiceGameLayer/Next");
            else child.Wait(0.7f);
        }
    }
}
