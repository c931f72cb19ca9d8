/*
 * Plays the musical puzzle as a child would, for three whole instruments and one that lacks a bar,
 * and checks what can be seen. Build drags the pieces in, tries two pauses on the piano, and waits
 * for the closing panel. The expected completed value is the game's status: 0 for a whole
 * instrument, 1 for an unfinished one.
 */
using StageEngine;

namespace Games;

sealed class PuzzleMusical : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(28, "builds a xylophone", child => Build(child, "Xylophone", 8), "completed=0", "拼木琴"),
        new(28, "builds a piano", child => Build(child, "Piano", 8), "completed=0", "拼钢琴"),
        new(28, "builds a guitar", child => Build(child, "Guitar", 4), "completed=0", "拼吉他"),
        new(28, "leaves a bar out", child => Build(child, "Xylophone", 7), "completed=1", "拼木琴"),
    ];

    static void Build(Child child, string instrument, int pieces)
    {
        PutTogether(child, instrument, pieces);
        if (instrument == "Piano")
        {
            // The tune starts only after the panels have slid in for a second, so a pause right
            // after the last piece comes before it.
            PauseTheTune(child, hasBegun: false);
            child.Wait(0.5f);
            PauseTheTune(child, hasBegun: true);
        }
        child.Wait(3);
        child.Pose("whole");
        child.WaitUntil(() => child.Sees("LessonCompleteNewPanel2"), "end of the time", 70);
    }

    public static void PutTogether(Child child, string instrument, int pieces)
    {
        // The pieces fall for a second and should lie still before the first drag.
        child.Wait(1.2f);
        string group = instrument == "Guitar" ? "/Other" : "";
        for (int i = 0; i < pieces; i++)
        {
            // The one on top of the heap.
            SceneObject heap = child.Find(instrument + "Pieces" + group),
                piece = heap.Transform.Child(heap.Transform.ChildCount - 1).Object;
            Vector2 place = Child.PlaceOf(child.Find($"{instrument}Operation{group}/{piece.Name}"));
            child.Drag(piece, place);
            // A finished instrument moves on; one that lacks a bar stays where it was built.
            if (pieces != 7) continue;
            child.Wait(0.6f);
            // A piece that had not snapped in would have fallen away by now.
            Xunit.Assert.InRange((Child.PlaceOf(piece) - place).Length, 0, 2);
        }
    }

    /// <summary>A tune that had not begun yet is heard after the pause. One that the child has cut short is over.</summary>
    static void PauseTheTune(Child child, bool hasBegun)
    {
        // A playing chip grows to 1.1 and shrinks back, so anything above 1.05 shows a note being
        // played.
        bool IsPlaying() =>
            child.Find("PanelData/Scroll View/Viewport/Content").GetAllInChildren<Image>().Any(chip => chip.Transform.LocalScale.x > 1.05f);
        child.Tap("Canvas/PlayCtrl");
        child.Wait(1.5f);
        Xunit.Assert.False(IsPlaying());
        child.Tap("Canvas/PlayCtrl");
        if (!hasBegun) child.WaitUntil(IsPlaying, "tune", 1);
        // Looks 20 times, a tenth of a second apart, so about two seconds have to pass in silence.
        for (int i = 0; hasBegun && i < 20; i++, child.Wait(0.1f)) Xunit.Assert.False(IsPlaying());
    }
}
