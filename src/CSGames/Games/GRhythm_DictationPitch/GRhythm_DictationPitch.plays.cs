using com.quorble.Audio;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class DictationPitch : IGamePlays
{
    // The sixth note of each melody fits on the staff of a long screen only.
    static readonly int[] steps = [1, 2, 3, 2, 1, 1], leaps = [5, 3, 5, 7, 8, 8];

    public IEnumerable<GamePlay> Plays =>
    [
        new(120, "writes both melodies down, with a pause and a second hearing", WriteBoth, "completed=0",
            Undisturbed: "The place in the music is measured."),
        new(120, "errs twice and is shown the answer", ErrTwice, "completed=0"),
    ];

    internal static GRhythm_DictationPitch Game => SceneObject.FindComponent<GRhythm_DictationPitch>();
    static DictationNoteItem Note(Child child, int index) => child.Find($"BeatParent/Note{index}").Get<DictationNoteItem>();

    /// <summary>It shows its own melodies, though the other was under way.</summary>
    static void ComeFromAnotherMelody(Child child)
    {
        string own = Game.jsonDataStr;
        child.Wait(8);
        foreach (string next in (string[])[own.Replace("steps.", "leaps."), own])
        {
            LittleGameBase.SetData(120, next, Game.Transform.Parent.Object, Game.littleGameMode);
            Assert.Equal(OnStaff(next == own ? steps : leaps), StepsShown(child));
            LittleGameBase.BranchPlay(120);
            child.Wait(8);
        }
    }

    static void WriteBoth(Child child)
    {
        ComeFromAnotherMelody(child);
        AwaitTurn(child);
        child.Wait(6);
        child.Tap("PlayAudioFrequency");
        child.Wait(1);
        Assert.InRange(AudioProcess.TrackTime(0) ?? -1, 0.5f, 1.5f);
        Write(child, steps);
        Game.BranchPause();
        child.Wait(20);
        Assert.Equal(0, Game.resultJudgmentNum);
        Game.BranchPlay();
        AwaitWords(child, "全对了，真棒！");
        Assert.Equal(1, Game.resultJudgmentNum);
        WriteSecond(child);
    }

    static void ErrTwice(Child child)
    {
        AwaitTurn(child);
        Write(child, [1, 7, 4, 2, 1, 1]);
        AwaitWords(child, "再试一次吧");
        AwaitTurn(child);
        Assert.Equal(OnStaff([1, -1, -1, 2, 1, 1]), StepsShown(child));
        AskHelper(child);
        // The half note and the quarter change places.
        Put(child, 2, 2);
        Put(child, 1, 3);
        AwaitWords(child, "一起来看正确答案");
        AwaitWords(child, "正确答案是这样的");
        child.Pose("answer");
        Assert.Equal(OnStaff(steps), StepsShown(child));
        WriteSecond(child);
    }

    /// <summary>A held note sings its step, and the helper comes down only where it belongs.</summary>
    static void AskHelper(Child child)
    {
        UiRect helper = child.Find("CorrectRolePoint/CorrectRole").Rect;
        Vector2 home = Child.PlaceOf(child.Find("BeatParent/Note1/Grip"));
        Touches.Feed(0, home, TouchPhase.Began);
        child.Wait(0.1f);
        foreach ((int step, string voice) in ((int, string)[])[(4, "voice65"), (2, "voice62"), (-3, "")])
        {
            string sung = "";
            AudioManager.Instance.OnMp3PlayCall = clip => sung = Path.GetFileNameWithoutExtension(clip.Name);
            Touches.Feed(0, new(home.x, HeightOf(child, step)), TouchPhase.Moved);
            child.Wait(0.7f);
            child.WaitUntil(() => sung == voice, voice);
            Assert.Equal(step == 2, helper.AnchoredPosition.y < -1);
        }
        AudioManager.Instance.OnMp3PlayCall = null;
        Touches.Feed(0, new(home.x, HeightOf(child, -3)), TouchPhase.Ended);
        child.Wait(1.2f);
        Assert.False(AudioManager.Instance.isPlaying);
    }

    static void WriteSecond(Child child)
    {
        child.WaitUntil(() => Game.currentStemCount == 2, "second melody");
        child.Wait(1);
        child.Pose("listening");
        AwaitTurn(child);
        Write(child, leaps);
        AwaitWords(child, "全对了，真棒！");
        Assert.Equal(1, Game.resultJudgmentNum);
    }

    static IEnumerable<int> OnStaff(int[] melody) => melody.Take(Game.beatPosDataList.Count);
    static IEnumerable<int> StepsShown(Child child) => OnStaff(steps).Select((_, index) => Note(child, index).placeNumbered);
    internal static void AwaitWords(Child child, string words) => child.WaitUntil(() => child.Read("Ask/Text") == words, words, 40);

    internal static void AwaitTurn(Child child)
    {
        child.WaitUntil(() => !Game.isPause && !Game.isDragComplete, "turn for the child", 40);
        child.Wait(1.1f);
    }

    static void Write(Child child, int[] melody)
    {
        foreach ((int i, int step) in OnStaff(melody).Index()) Put(child, i, step);
    }

    internal static void Put(Child child, int note, int step)
    {
        SceneObject grip = child.Find($"BeatParent/Note{note}/Grip");
        child.Drag(grip, new(Child.PlaceOf(grip).x, HeightOf(child, step)));
    }

    static float HeightOf(Child child, int step)
    {
        Vector2 origin = Child.PlaceOf(child.Find("BeatParent")), below = Child.PlaceOf(child.Find("DropPoint"));
        float unit = (below.y - origin.y) / child.Find("DropPoint").Rect.AnchoredPosition.y;
        return origin.y + (-190 + (step - 1) * 45) * unit;
    }
}
