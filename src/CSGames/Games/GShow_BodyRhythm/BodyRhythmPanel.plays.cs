/*
 * Lists scripted plays of game 108, each with a name, a child's taps and the values its result
 * should show. Move is the common path, which the other two reach by a detour or disturb with an
 * extra tap.
 */
namespace Games;

sealed class BodyRhythmPanel : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(108, "moves along", Move, "completed=0 getStar=3 score=-1"),
        new(108, "stops in the countdown and begins anew", child =>
        {
            child.Tap("RecordBegin");
            // Still in the countdown, so RecordEnd finds nothing filmed and goes back to the tip
            // panel.
            child.Tap("LeftButtons/Complete");
            child.Wait(5);
            Move(child);
        }, "completed=0 getStar=3"),
        new(108, "taps once more while the film is being finished", child => Move(child, isImpatient: true), "completed=0 getStar=3"),
    ];

    public static void Move(Child child) => Move(child, isImpatient: false);

    static void Move(Child child, bool isImpatient)
    {
        child.Tap("RecordBegin");
        child.Wait(5);
        child.Tap("LeftButtons/Complete");
        // The button to film anew comes under the finger.
        if (isImpatient) child.Tap("Result/Buttons/Replay");
        child.Wait(2);
        child.Tap("Result/Buttons/Complete");
    }
}
