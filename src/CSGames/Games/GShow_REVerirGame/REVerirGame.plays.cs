/*
 * Lists scripted plays of the stage show under the numbers 80 and 105, with the steps they have in
 * common. Record waits for a running recording and stops it with the given button, while the two
 * plays that wait for an automatic end do without it. Each script closes with Finish, which looks
 * at the preview, taps the button that completes the show and goes on.
 */
namespace Games;

sealed class REVerirGame : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(80, "performs and is done", child => Perform(child, again: false), null, Leaves: true),
        new(80, "records once more", child => Perform(child, again: true), null, Leaves: true),
        new(80, "performs to the end of the tune", UntilTheTuneEnds, null, Leaves: true),
        new(105, "performs until the limit", UntilTheLimit, null, "限时舞台秀", Leaves: true,
            Undisturbed: "A countdown that was broken off begins again at the button; the recording itself goes on."),
        new(105, "follows the demonstration twice", FollowTwice, null, "跟着示范表演", Leaves: true),
    ];

    /// <summary>From the countdown to the preview.</summary>
    static void Record(Child child, string stop)
    {
        child.Find("userState");
        child.Wait(1);
        child.Tap(stop);
    }

    static void Perform(Child child, bool again)
    {
        child.Wait(1);
        child.Pose("intro");
        child.Tap("Widgets/play");
        Record(child, "Widgets/play");
        if (again)
        {
            // The first film is discarded from its preview, and the second is completed. Again
            // then opens another round from the result, so three recordings are made in all.
            child.Tap("Widgets/re");
            child.Find("Canvas/Back");
            Record(child, "Widgets/play");
            child.Tap("Widgets/ok");
            child.Wait(2);
            child.Tap("View/Again");
            child.Tap("Widgets/play");
            Record(child, "Widgets/play");
        }
        Finish(child, "Widgets/ok");
    }

    static void UntilTheTuneEnds(Child child)
    {
        child.Wait(1);
        child.Tap("Widgets/play");
        child.Find("userState");
        // Nobody taps stop here: the recording has to end by itself within 60 seconds.
        child.WaitUntil(() => !child.Sees("userState"), "end of the tune", 60);
        Finish(child, "Widgets/ok");
    }

    static void UntilTheLimit(Child child)
    {
        child.Tap("Widgets/play");
        child.Find("userState");
        // Brackets the limit: userState must still be there after about 7.9 seconds and be gone by
        // about 8.2.
        child.Wait(7.9f);
        child.Find("userState");
        child.WaitUntil(() => !child.Sees("userState"), "end at the limit", 0.3f);
        Finish(child, "Widgets/ok");
    }

    static void FollowTwice(Child child)
    {
        child.Tap("RecordBegin");
        Record(child, "RecordComplete");
        child.Tap("Btn_Replay");
        child.Wait(0.5f);
        child.Tap("RecordBegin");
        Record(child, "RecordComplete");
        Finish(child, "Btn_Complete");
    }

    static void Finish(Child child, string button)
    {
        child.Find(button);
        child.Wait(0.5f);
        child.Pose("preview");
        child.Tap(button);
        child.GoOn("Continue");
    }
}
