using Xunit;

namespace Games;

sealed class PianoGameForMusicScore : IGamePlays
{
    public string PauseButtons => "PauseButton";

    public IEnumerable<GamePlay> Plays =>
    [
        LittleStar.Posting(134, "learns the notes on a real piano, then plays them on the keys",
            LearnThenPlay, "getStar=3 score=335", "跟着谱子弹"),
        new(134, "has no piano and taps the covered keys", PlayCoveredKeys, null, "跟着谱子弹", Leaves: true),
        new(134, "declines the film and touches no key", Decline, null, "录下我的演奏", Leaves: true),
        LittleStar.Posting(109, "plays both hands a little early, each key twice", PlayEarly, "getStar=3 score=475", "双手弹小星星"),
        LittleStar.Posting(109, "plays the left hand alone, and half of it late", PlayLeftHand, "getStar=2", "双手弹小星星"),
        new(88, "plays on a real piano", child => PlayGrandStaff(child), "getStar=3", "钢琴大谱表"),
        new(88, "plays on a recorder, an octave higher", child => PlayGrandStaff(child, higher: 12), "getStar=3", "钢琴大谱表"),
        new(88, "lets the notes pass and taps the keys, which do not count", TapOnly, "getStar=2", "钢琴大谱表"),
    ];

    static void LearnThenPlay(Child child)
    {
        child.NoteByNote(pitch => child.Sound(pitch + 12));
        child.WaitUntil(() => child.Sees("MaskPanel"), "prompt");
        child.Pose("prompt");
        child.AwaitStart();
        child.Tap("SwitchType/bg");
        child.InTime(child.Press);
        Assert.Equal("140", child.Points());
    }

    static void PlayCoveredKeys(Child child)
    {
        child.AwaitStart();
        child.Tap("KeyboardMask");
        child.NoteByNote(child.Press);
        child.Tap("Canvas/Back");
    }

    static void Decline(Child child)
    {
        // The child's picture, while there is one, stands in the title's place.
        const string Picture = "Record/Camera", Title = "NewKeyboardPianoGameForMusicScore(Clone)/Title";
        child.Find("RecordTipPanel");
        Assert.Equal((true, false), (child.Sees(Picture), child.Sees(Title)));
        child.Tap("RecordTipPanel/View/Left");
        child.AwaitStart();
        Assert.Equal((false, true), (child.Sees(Picture), child.Sees(Title)));
        // Who begins anew plays on the same instrument.
        child.Tap("AgainButton");
        Assert.True(child.Sees("KeyboardMask"));
        child.AwaitPost("getStar=1 score=0");
        child.AwaitPanel();
        child.Wait(1);
        child.Tap("PianoResultRankPanel/View/Buttons/Next");
    }

    static void PlayEarly(Child child)
    {
        child.InTime(late: -0.28f, play: pitch =>
        {
            child.Press(pitch);
            child.Press(pitch);
        });
        Assert.Equal("140", child.Points());
    }

    static void PlayLeftHand(Child child)
    {
        child.AwaitStart();
        child.Wait(3);
        child.Tap("LeftHand");
        Assert.Equal((false, true), (LittleStar.Staff.GetbeatContentNode(0).Active, LittleStar.Staff.GetbeatContentNode(1).Active));
        child.InTime(child.Press, LittleStar.LeftHand.Select((note, i) => i < 4 ? note : (note.Beat + 0.4f, note.Pitch)));
        Assert.Equal("40", child.Points());
    }

    static void PlayGrandStaff(Child child, int higher = 0)
    {
        child.NoteByNote(child.Sound);
        child.AwaitStart();
        child.Tap("RightHand");
        child.Wait(1);
        child.InTime(pitch => child.Sound(pitch + higher));
    }

    static void TapOnly(Child child)
    {
        child.AwaitStart();
        child.WaitUntil(() => child.Points() == "140", "end of the waiting", 70);
        child.InTime(child.Press);
        Assert.Equal("0", child.Points());
    }
}
