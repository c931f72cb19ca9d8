using com.quorble.Audio;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class DictationPitch : IGamePlays
{
    // The sixth note of each melody does not fit on the staff.
    static readonly int[] steps = [1, 2, 3, 2, 1], leaps = [5, 3, 5, 7, 8];

    public IEnumerable<GamePlay> Plays =>
    [
        new(120, "writes both melodies down, with a pause and a second hearing", WriteBoth, "completed=0"),
        new(120, "errs twice and is shown the answer", ErrTwice, "completed=0"),
    ];

    static GRhythm_DictationPitch Game => SceneObject.FindComponent<GRhythm_DictationPitch>();
    static DictationNoteItem Note(Child child, int index) => child.Find($"BeatParent/Note{index}").Get<DictationNoteItem>();

    static void WriteBoth(Child child)
    {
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
        List<string> sung = [];
        AudioManager.Instance.OnMp3PlayCall = clip => sung.Add(Path.GetFileNameWithoutExtension(clip.Name));
        Put(child, 0, 1);
        Put(child, 1, 7, 2);
        AudioManager.Instance.OnMp3PlayCall = null;
        Assert.Equal("voice71", sung[^1]);
        foreach ((int note, int step) in ((int, int)[])[(2, 4), (3, 2), (4, 1)]) Put(child, note, step);
        AwaitWords(child, "再试一次吧");
        AwaitTurn(child);
        Assert.Equal([1, -1, -1, 2, 1], StepsShown(child));
        // The half note and the quarter change places.
        Put(child, 2, 2);
        Put(child, 1, 3);
        AwaitWords(child, "一起来看正确答案");
        AwaitWords(child, "全对了，真棒！");
        child.Pose("answer");
        Assert.Equal(steps, StepsShown(child));
        WriteSecond(child);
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

    static int[] StepsShown(Child child) => [.. steps.Select((_, index) => Note(child, index).placeNumbered)];
    static void AwaitWords(Child child, string words) => child.WaitUntil(() => child.Read("Ask/Text") == words, words, 40);

    static void AwaitTurn(Child child)
    {
        child.WaitUntil(() => !Game.isPause && !Game.isDragComplete, "turn for the child", 40);
        child.Wait(1.1f);
    }

    static void Write(Child child, int[] melody)
    {
        for (int i = 0; i < melody.Length; i++) Put(child, i, melody[i]);
    }

    static void Put(Child child, int note, int step, float seconds = 0.3f)
    {
        SceneObject grip = child.Find($"BeatParent/Note{note}/Grip");
        Vector2 origin = Child.PlaceOf(child.Find("BeatParent")), below = Child.PlaceOf(child.Find("DropPoint"));
        float unit = (below.y - origin.y) / child.Find("DropPoint").Rect.AnchoredPosition.y;
        child.Drag(grip, new(Child.PlaceOf(grip).x, origin.y + (-190 + (step - 1) * 45) * unit), seconds);
    }
}
