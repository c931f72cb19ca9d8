using System.Collections;
using System.Globalization;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;

namespace CSGames;

/// <summary>
/// A hotel desk full of bells: a measure sounds behind the shutter, then the child
/// rings it back note by note, on the bells or on a small keyboard.
/// </summary>
public sealed class PlayBellSpiritZAZE : LittleGameBase
{
    const int Loud = 127, HighDo = 8, Passed = 3;
    const float Patience = 10, AfterWrong = 0.9f, ShutterTime = 0.5f, BeforeMeasure = 0.8f, BeforeReport = 1;
    static readonly int[] bellPitches = [60, 84, 86, 88, 89, 91, 93, 95, 96];

    static readonly Color black = Color.Parse("#33415C"), greyBlack = Color.Parse("#8791A5"), greyWhite = Color.Parse("#CDD3DD");

    sealed record Note(float Start, float Length, int Pitch, int Key);
    sealed record MeasureRenderData(int measureIndex, float Length, Note[] Notes);

    // Set by the template
    [TemplateField] SceneObject clocks, piano, mask;
    [TemplateField] Text text_Score, progress, prompt;
    [TemplateField] Companion companion;
    [TemplateField] AudioSource voice;
    [TemplateField] AudioClip youTurn, thinkAgain, youAreGreat, tryAgain;

    MeasureRenderData[] list_MeasureTime = [];
    readonly Dictionary<int, int[]> mixed = [];
    bool isPiano, isPause = true, isBegun, isSecond, hasAnswered, isRepeated, isHinted;
    int NodeCount, RenderCount, Score, eggCoins;
    float idle;
    Vector2 shutterHome;
    CountIn countIn;

    SceneObject Keys => isPiano ? piano : clocks;
    MeasureRenderData Measure => list_MeasureTime[NodeCount];

    /// <summary>Answers are taken.</summary>
    public bool IsCanCheck { get; private set; }
    /// <summary>The bell or key whose turn it is.</summary>
    public SceneObject Wanted => KeyOf(Measure.Notes[RenderCount].Key);

    protected override void OnCreated()
    {
        shutterHome = mask.Rect.AnchoredPosition;
        foreach (SceneObject row in new[] { clocks, piano })
            foreach (SceneObject key in row.GetChilds()) key.Get<StrokePad>().Down = _ => Answer(key);
    }

    // The material

    protected override void _InitData(JsonNode node)
    {
        StopAllRoutines();
        JsonNode settings = node.At("game_data").At(0).At("material_data").At(0);
        isPiano = settings.Int("gameType") != 0;
        mixed.Clear();
        foreach (JsonNode one in settings.At("mixRenderArr").Items()) mixed.TryAdd(one.Int("index"), [.. one.At("mixData").Items().Select(key => key.AsInt())]);
        ReadMeasures(settings.Text("bgt"));
        SharedEngine.Notes.Claim(this);
        MidiToolbox.create(SoundFonts.Default, isPiano ? 0 : 1, isPiano ? 0 : 1);

        (clocks.Active, piano.Active) = (!isPiano, isPiano);
        (NodeCount, RenderCount, Score, isSecond, IsCanCheck, isPause, isBegun) = (0, 0, 0, false, false, true, false);
        text_Score.Value = "0";
        Tween.Kill(mask.Transform);
        mask.Rect.AnchoredPosition = shutterHome;
        SetIsHidePauseButton(false);
        ShowProgress();
    }

    void ReadMeasures(string url)
    {
        string path = url == "" ? Platform.PackagedFolder + "/bgt/piano.bgt" : LessonUtil.URLtoLessonPath(url, false);
        SharedEngine.Scores.Claim(this);
        TrackRender track = ScoreLayout.Make(path, 0, 60.090088f, 30, 1334, 750, 0, [0]).trackRenderArr[0];
        BeatRender[] beats = [.. track.beatRenderArr.Where(beat => beat.isEmpty == 0)];
        int lowest = beats.Length == 0 ? 0 : beats.Min(beat => beat.pitchArr[0]);
        list_MeasureTime =
        [
            .. beats.GroupBy(beat => beat.measureRenderIndex).Select(group =>
            {
                MeasureRender measure = track.measureRenderArr[group.Key];
                return new MeasureRenderData(group.Key, measure.measureTime, [.. group.Select(beat => NoteOf(beat, measure.measureOffsetTime, lowest))]);
            }),
        ];
    }

    Note NoteOf(BeatRender beat, float measureStart, int lowest)
    {
        int pitch = beat.pitchArr[0], number = beat.noteRenderArr[0].numbered;
        // The upper do has a bell of its own.
        if (number == 1 && pitch - lowest >= 12) number = HighDo;
        return new(beat.beatOffsetTime - measureStart, beat.beatTime, isPiano ? pitch : bellPitches[number], isPiano ? pitch : number);
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Scores.Release(this);
        SharedEngine.Notes.Release(this);
        base.OnDestroyed();
    }

    // The host

    protected override void _BranchPlay() => (countIn ??= new CountIn(this, Begin)).Start();

    void Begin()
    {
        isPause = false;
        if (isBegun || list_MeasureTime.Length == 0) return;
        isBegun = true;
        StartRoutine(PlayMeasure(true));
    }

    protected override void _BranchPause()
    {
        countIn?.Stop();
        isPause = true;
    }

    protected override void _BranchBack() => voice.Stop();

    IEnumerator Rest(float seconds) => Unpaused(seconds, () => isPause);

    void Say(string words, AudioClip clip)
    {
        prompt.Value = words;
        if (clip != null) voice.PlayOnce(clip);
    }

    void ShowProgress() => progress.Value = string.Create(CultureInfo.InvariantCulture, $"{NodeCount + 1}/{list_MeasureTime.Length}");

    // Listening

    IEnumerator PlayMeasure(bool isNew)
    {
        IsCanCheck = false;
        RenderCount = 0;
        if (isNew) (hasAnswered, isRepeated) = (false, false);
        HideClockTip();
        ShowProgress();
        Say(isPiano ? "听一听，琴声怎么响？" : "听一听，铃声怎么响？", null);
        MoveShutter(shutterHome.y);
        yield return Rest(BeforeMeasure);
        SetClockStateByMeasure();

        float played = 0;
        foreach (Note note in Measure.Notes)
        {
            yield return Rest(note.Start - played);
            played = note.Start;
            Sound(note.Pitch, note.Length);
        }
        yield return Rest(Measure.Length - played);
        Say("轮到你啦，照样敲出来！", youTurn);
        MoveShutter(shutterHome.y - 520);
        yield return Rest(ShutterTime);
        (IsCanCheck, idle, isHinted) = (true, 0, false);
    }

    void MoveShutter(float y)
    {
        Tween.Kill(mask.Transform);
        Tween.MoveAnchoredY(mask.Rect, y, ShutterTime).SetEase(Ease.InOutQuad);
    }

    static void Sound(int pitch, float seconds) => MidiToolbox.midiToolbox_playNode([pitch], [Loud], 0, seconds);

    SceneObject KeyOf(int key) => Keys.getChildByName(key.ToString(CultureInfo.InvariantCulture));

    /// <summary>Only what the measure needs can be played, and what the material mixes in.</summary>
    void SetClockStateByMeasure()
    {
        int[] allowed = [.. Measure.Notes.Select(note => note.Key), .. mixed.GetValueOrDefault(Measure.measureIndex, [])];
        foreach (SceneObject key in Keys.GetChilds())
        {
            bool isOn = allowed.Contains(NumberOf(key));
            key.Get<CanvasGroup>().BlocksHits = isOn;
            if (isPiano) key.Get<Image>().Color = IsBlack(NumberOf(key)) ? isOn ? black : greyBlack : isOn ? Color.white : greyWhite;
            else key.Get<CanvasGroup>().Alpha = isOn ? 1 : 0.35f;
        }
    }

    static bool IsBlack(int pitch) => pitch % 12 is 1 or 3 or 6 or 8 or 10;
    static int NumberOf(SceneObject key) => int.Parse(key.Name, CultureInfo.InvariantCulture);

    void HideClockTip()
    {
        foreach (SceneObject key in Keys.GetChilds()) key.getChildByName("Tip").Active = false;
    }

    // Answers

    void Answer(SceneObject key)
    {
        int number = NumberOf(key);
        if (isPause || !IsCanCheck || !key.Get<CanvasGroup>().BlocksHits) return;
        Sound(isPiano ? number : bellPitches[number], 1);
        hasAnswered = true;
        if (number != Measure.Notes[RenderCount].Key)
        {
            StartRoutine(BeginAgain(key));
            return;
        }
        HideClockTip();
        (idle, isHinted) = (0, false);
        if (++RenderCount < Measure.Notes.Length) return;
        Score += 10;
        text_Score.Value = Score.ToString(CultureInfo.InvariantCulture);
        companion.Cheer();
        Say("太棒了！", youAreGreat);
        End(Passed);
    }

    IEnumerator BeginAgain(SceneObject key)
    {
        IsCanCheck = false;
        RenderCount = 0;
        HideClockTip();
        companion.Wonder();
        Tween.ShakeRotation(key.Transform, 0.4f, new Vector3(0, 0, 10));
        Say("再想一想，从头敲！", thinkAgain);
        yield return Rest(AfterWrong);
        IsCanCheck = true;
    }

    protected override void OnFrame()
    {
        if (isPause || !IsCanCheck) return;
        idle += Time.Delta;
        if (isHinted)
        {
            if (idle >= Patience) Fail();
        }
        else if (idle >= Patience && !hasAnswered && !isRepeated)
        {
            isRepeated = true;
            StartRoutine(PlayMeasure(false));
        }
        else if (idle >= (RenderCount > 0 || isRepeated ? Patience : 2 * Patience)) Hint();
    }

    void Hint()
    {
        (isHinted, idle) = (true, 0);
        Wanted.getChildByName("Tip").Active = true;
        Say("试试这一个！", tryAgain);
    }

    void Fail()
    {
        HideClockTip();
        companion.Wonder();
        Say("没关系，加油！", tryAgain);
        End(isSecond ? 1 : 0);
    }

    // A measure is over

    void End(int coins)
    {
        IsCanCheck = false;
        eggCoins = coins;
        StartRoutine(Report());
    }

    IEnumerator Report()
    {
        yield return Rest(BeforeReport);
        bool isLast = NodeCount + 1 == list_MeasureTime.Length && eggCoins > 0;
        GameResultInfo result = ResultOf(0, isLast ? null : GoOn);
        if (isLast && ApplicationData.Instance.isChallenge) result.mode = 10;
        result.getStar = result.integral = eggCoins;
        GameEnd(result);
    }

    /// <summary>A measure that failed comes a second time, and then no more.</summary>
    void GoOn()
    {
        isSecond = eggCoins == 0;
        if (!isSecond) NodeCount++;
        StartRoutine(PlayMeasure(true));
    }
}
