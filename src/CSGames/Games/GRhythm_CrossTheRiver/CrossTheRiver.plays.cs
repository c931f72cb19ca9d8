/*
 * Plays the river lesson as a scripted child and checks what comes of it. CrossTwice solves the
 * pitch scene and then the rhythm scene, with one wrong try in each, while PauseUntil keeps
 * pausing and resuming. RunOutOfTime touches no box and lets the time limit pass.
 */
using CrossTheRiver;
using StageEngine;
using Xunit;

namespace Games;

sealed class RiverCrossing : IGamePlays
{
    const string Panel = "LessonCompleteNewPanel2";

    public IEnumerable<GamePlay> Plays =>
    [
        new(122, "crosses by pitch and by rhythm, pausing all the time", CrossTwice, "completed=0 getStar=3"),
        new(122, "lets the time at the river run out", RunOutOfTime, "completed=0 getStar=1", Name: "限时过河"),
    ];

    public static void CrossTwice(Child child)
    {
        PauseUntil(child, "box_0_0");
        child.Pose("tray");
        child.Tap("m_tipsAudioBtn");
        Assert.True(AudioManager.Instance.isPlaying);
        // Box 0 does not belong on place 1, so it has to be back in the tray afterwards.
        DragTo(child, 0, "boxBg_1_0");
        Assert.Equal("m_selectBottom", child.Find("box_0_0").Transform.Parent.Name);
        // The lowest first: the tray cannot show all at once.
        foreach (int box in Enumerable.Range(0, 7).OrderBy(i => Child.PlaceOf(child.Find($"box_{i}_0")).y).ToArray())
            DragTo(child, box, $"boxBg_{box}_0");
        child.Wait(2);
        child.Pose("hops");
        PauseUntil(child, Panel);
        child.GoOn();
        child.Wait(5);
        Assert.Equal("2/2", child.Read("m_gameProgressText"));

        PauseUntil(child, "box_0_0");
        child.Wait(1);
        child.Pose("column");
        // The first two are thrown in the wrong order.
        int[] thrown = [1, 0, 2, 3, 4, 5];
        for (int place = 0; place < thrown.Length; place++) DragTo(child, thrown[place], $"boxBg_{place}_0", above: 70);
        child.Wait(8);
        child.Pose("afloat");
        // With the first two boxes swapped the scene must not count as solved, though the boxes
        // have come to rest: upright to within about 8 degrees and no longer moving.
        Assert.False(child.Sees(Panel));
        Assert.All(CrossTheRiverBox.boxList, box => Assert.True(box.dragIsEnd && box.root.Up.y > 0.99f));
        // Box 0 is dropped on box 1 to put the first two in order; the panel can then come.
        DragTo(child, 0, "box_1_0");
        PauseUntil(child, Panel);
    }

    public static void DragTo(Child child, int box, string target, float above = 0)
    {
        SceneObject node = child.Find($"box_{box}_0");
        child.Drag(node, Child.PlaceOf(child.Find(target)) + Vector2.up * above);
        child.Wait(1.5f);
    }

    static void PauseUntil(Child child, string path)
    {
        // Gives up after 80 rounds of 0.9 seconds without failing, so the caller's next step has
        // to notice.
        for (int i = 0; i < 80 && !child.Sees(path); i++)
        {
            child.Tap("Canvas/PlayCtrl");
            child.Wait(0.5f);
            // The second tap ends the pause; it is left out when the panel has come up meanwhile.
            if (!child.Sees(Panel)) child.Tap("Canvas/PlayCtrl");
            child.Wait(0.4f);
        }
    }

    static void RunOutOfTime(Child child)
    {
        for (int attempt = 0; attempt < 4; attempt++)
        {
            child.WaitUntil(() => child.Sees("box_0_0"), "box", 30);
            // Attempts 0 and 1 see the first scene, 2 and 3 the second: after two time-outs the
            // lesson moves on.
            Assert.Equal(attempt < 2 ? "1/2" : "2/2", child.Read("m_gameProgressText"));
            child.Wait(10);
            // Hints start only after more than 10 whole seconds of dragging, so none may show yet.
            Assert.False(child.Sees("boxBg_0_0/m_tips"));
            child.Find("boxBg_0_0/m_tips");
            child.Pose("hints" + attempt);
            if (attempt == 3) return;
            child.GoOn();
            child.Wait(5);
        }
    }
}
