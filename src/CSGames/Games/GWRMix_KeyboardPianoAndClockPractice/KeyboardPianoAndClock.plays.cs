using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class KeyboardPianoAndClock : IGamePlays
{
    const string Panel = "LessonCompleteNewPanel3/View";

    public IEnumerable<GamePlay> Plays =>
    [
        new(138, "finds each key while the staff waits", PlayOnKeys, "getStar=3 lesson_id=13901", "钢琴陪练", Leaves: true),
        new(138, "is waited for at a real piano", PlayRealPiano, "getStar=3", "钢琴陪练", Leaves: true),
        new(138, "clicks the keys of both hands while the staff waits", ClickBothHands, "getStar=3", "双手陪练", Leaves: true),
        new(138, "plays the right hand in time", PlayRightHand, "getStar=3", "双手陪练", Leaves: true),
        new(138, "rings one bell only and tries again slowly", RingOneBell, "getStar=2", "按钟陪练", Leaves: true),
        new(138, "is waited for at real bells", RingRealBells, "getStar=3", "按钟陪练", Leaves: true),
    ];

    static void PlayOnKeys(Child child)
    {
        NoteByNote(child, child.Press);
        child.Tap("LessonCompleteNewPanel2/View/Step");
        AwaitStart(child);
        Assert.Equal("全曲练习", child.Read("Title"));
        // It rests while another window is in front.
        SceneObject.FindComponent<KeyboardPianoAndClockScene>().Follow(false);
        Assert.NotEqual(1, LittleStar.Staff.IsRun);
        SceneObject.FindComponent<KeyboardPianoAndClockScene>().Follow(true);
        AwaitStart(child);
        child.Tap("PauseButton");
        child.Pose("menu");
        child.Tap("BackBtn");
    }

    static void PlayRealPiano(Child child)
    {
        child.Tap("SwitchInstrumentBtn");
        NoteByNote(child, child.Sound);
        child.Tap("LessonCompleteNewPanel2/View/Close");
    }

    static void ClickBothHands(Child child)
    {
        child.Tap("PauseButton");
        child.Tap("SwitchGameModeBtn");
        AwaitStart(child);
        foreach ((float beat, int pitch) in LittleStar.Melody)
        {
            child.WaitUntil(() => LittleStar.Staff.IsRun == 0, "stop at a note");
            child.Press(pitch);
            foreach ((_, int low) in LittleStar.LeftHand.Where(note => note.Beat == beat)) child.Press(low);
        }
        child.AwaitPanel();
        child.Wait(1);
        child.Tap("LessonCompleteNewPanel2/View/Close");
    }

    static void RingRealBells(Child child)
    {
        child.Tap("SwitchInstrumentBtn");
        child.Tap("PauseButton");
        child.Tap("SwitchGameModeBtn");
        NoteByNote(child, pitch =>
        {
            child.Wait(0.3f);
            child.Sound(pitch + 24);
        });
        child.Tap("LessonCompleteNewPanel2/View/Close");
    }

    static void PlayRightHand(Child child)
    {
        child.Pose("both");
        child.Tap("HandBtn");
        child.Tap("RightHand");
        InTime(child, child.Press);
        Finish(child, stars: 5);
    }

    static void RingOneBell(Child child)
    {
        InTime(child, _ => child.Tap("Clock_Sol"));
        Assert.Equal("30", child.Points());
        InTime(child, _ => child.Tap("Clock_Sol"));
        Assert.Equal(0.75f, LittleStar.Staff.speedValue);
        Finish(child, stars: 2);
    }

    static void AwaitStart(Child child) =>
        child.WaitUntil(() => LittleStar.Staff.IsRun == 1 && LittleStar.Staff.CurPlayTime < 2, "start", 40);

    static void InTime(Child child, Action<int> play)
    {
        AwaitStart(child);
        LittleStar.AlongTheStaff(child, play);
    }

    static void NoteByNote(Child child, Action<int> play)
    {
        AwaitStart(child);
        LittleStar.AtEachStop(child, play);
        child.AwaitPanel();
        child.Wait(1);
    }

    static void Finish(Child child, int stars)
    {
        child.WaitUntil(() => child.Sees(Panel), "result", 30);
        child.Wait(1.5f);
        child.Pose("ratings");
        Assert.Equal(stars, Enumerable.Range(1, 5).Count(star => child.Sees($"Rating1/Star{star}/Full")));
        child.Tap(Panel + "/Listen");
        child.WaitUntil(() => AudioManager.Instance.isPlaying, "recording");
        child.Tap(Panel + "/Again");
        Assert.False(AudioManager.Instance.isPlaying);
        AwaitStart(child);
        child.Tap("Canvas/Back");
    }
}
