namespace Games;

sealed class ChoiceGame : IGamePlays
{
    static readonly int[] right = [1, 0, 1, 0, 2];

    public IEnumerable<GamePlay> Plays =>
    [
        new(63, "knows every answer", child => Answer(child, right), "completed=0 integral=3 show_integral_time=1"),
        // Two of five wrong is too much: the two are asked again.
        new(63, "errs and is asked again", child => Answer(child, [1, 1, 1, 1, 2, 0, 0]), "completed=0 integral=3 show_integral_time=1"),
    ];

    public static void Answer(Child child, int[] options)
    {
        foreach (int option in options)
        {
            child.Find("options/Option" + option);
            child.Wait(0.6f);
            child.Tap("options/Option" + option);
            child.Wait(0.4f);
            if (child.Sees("ChoiceGameLayer/Next")) child.Tap("ChoiceGameLayer/Next");
            else child.Wait(0.7f);
        }
    }
}
