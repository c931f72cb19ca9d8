using System.Collections;
using com.quorble.Audio;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSNotation;

/// <summary>Chords pass a mark, one to a measure, and are to be strummed on its first beat. A metronome keeps the time.</summary>
public sealed partial class ChordPracticeRhythm : ResourceView, IBranchPractice
{
    /// <summary>Seconds by which a click is started before its beat, to be heard on it.</summary>
    const float ClickLead = 0.07f;
    const int PlainBeat = 1;

    [NotCopied] public Action onEndCallback, onNextCallback;

    [TemplateField] SceneObject countTimeMask;
    [TemplateField] Text countTitle, countText, capoText, rightlb;
    [TemplateField] Image pbBar;
    [TemplateField] ChordPracticeRResultPanel resultPanel;

    [NotCopied] readonly StripEar ear = new();
    [NotCopied] AudioClip[] clicks = [];
    int[] metronomeRuleArr;
    /// <summary>For each chord of the whole sequence.</summary>
    bool[] wasHeard = [];
    int nextBeat, nextClick, sentChords;
    bool isPlaying, isFristInit, hasEnded;

    [NotCopied] public ChordRhythmData Data { get; private set; }
    /// <summary>Seconds since the measure that counts in began.</summary>
    [NotCopied] public float currTime { get; private set; }
    public int totalRightChordNum => wasHeard.Count(isRight => isRight);
    public bool issuccess => Enumerable.Range(0, Data.chordNum).All(chord => Data.Passes(chord, PercentOf(chord)));

    public int PercentOf(int chord) => wasHeard.Where((isRight, i) => isRight && i % Data.chordNum == chord).Count() * 100 / Data.repeat;

    public static ChordPracticeRhythm Create() => Make<ChordPracticeRhythm>("Prefabs/Chords/ChordPracticeRhythm");

    // In a lesson

    public void OpenBranch(BranchVisit visit)
    {
        (onEndCallback, onNextCallback) = (visit.Succeed, visit.Leave);
        Show(visit.Parent, visit.Resource, BITShowMode.BITShowMode_Branch);
        if (Data.IsPlayable)
        {
            setRecognizeEnable(visit.Event == null);
            return;
        }
        PanelManager.ShowToast(1, "这个练习的内容有问题，先玩别的吧");
        After(0.1f, visit.Finish);
    }

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        base.Show(parent, bitResource, mode);
        Object.setPositionZ(-1);
        Init(UrlOf(bitResource));
    }

    public void Init(string json)
    {
        BranchPause();
        Data = new ChordRhythmData(JsonReading.Parse(json));
        (isFristInit, hasEnded, resultPanel.Object.Active) = (true, false, false);
        if (!Data.IsPlayable) return;
        if (!StripEar.Exists)
            ear.Open(APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_Chord | APMode.APMode_RecordVolume, audioCallBack);
        capoText.Value = Data.capo < 1 ? "" : "变调夹:" + Data.capo;
        countTitle.Value = Data.describe;
        string set = Metronome.nameArr.ElementAtOrDefault(Data.metronomeIndex) ?? Metronome.nameArr[0];
        clicks = [.. Enumerable.Range(1, 3).Select(weight => MainAssetsManager.Load<AudioClip>($"Audios/Metronome/{set}{weight}"))];
        metronomeRuleArr = Metronome.getTempoRule(Data.numerator);
        Rewind();
    }

    public override void Hidden() => Hide();

    public void Hide()
    {
        BranchPause();
        ear.Release();
        resultPanel.Object.Active = Object.Active = false;
    }

    protected override void OnDestroyed() => ear.Release();

    public override void BITPause(BITEvent? bitEvent, bool userPaused) => BranchPause();
    public void BranchPlay() => ContinuePlay();

    public void BranchPause()
    {
        isPlaying = countTimeMask.Active = false;
        StopAllRoutines();
    }

    public void setRecognizeEnable(bool enable)
    {
        if (enable) ContinuePlay();
        else BranchPause();
    }

    public void Next()
    {
        onNextCallback?.Invoke();
        if (this != null) Hide();
    }

    public void RePlay()
    {
        (isFristInit, hasEnded, resultPanel.Object.Active) = (true, false, false);
        ContinuePlay();
    }

    // The clock

    void Rewind()
    {
        ear.BeginRun();
        (currTime, nextBeat, nextClick, sentChords, rightlb.Value) = (0, 0, 0, 0, "0");
        wasHeard = new bool[Data.totalChordNum];
        FillLists();
    }

    void ContinuePlay()
    {
        if (Data is not { IsPlayable: true } || hasEnded || !Object.ActiveInScene) return;
        BranchPause();
        if (isFristInit) Rewind();
        isFristInit = false;
        StripEar.Listen(audioCallBack);
        AudioProcess.setRecognizeType(0);
        AudioProcess.enableCal(1);
        StartRoutine(CountIn());
    }

    IEnumerator CountIn()
    {
        countTimeMask.Active = true;
        foreach (string number in (string[])["3", "2", "1"])
        {
            countText.Value = number;
            for (float left = 1; left > 0; left -= Time.Delta) yield return null;
        }
        (countTimeMask.Active, isPlaying) = (false, true);
    }

    protected override void OnFrame()
    {
        if (!isPlaying) return;
        currTime += Time.Delta;
        if (currTime >= nextBeat * Data.tempoSpeed) OnBeat(nextBeat++);
        if (isPlaying && currTime + ClickLead >= nextClick * Data.tempoSpeed) Click(nextClick++);
        MoveLists();
    }

    int WeightOf(int beat) => metronomeRuleArr[beat % Data.numerator];

    void Click(int beat) => Get<AudioSource>().PlayOnce(clicks[(beat < Data.numerator ? CountInWeight : WeightOf(beat)) - 1]);

    int CountInWeight => metronomeRuleArr.Length > 3 ? metronomeRuleArr[3] : PlainBeat;

    void OnBeat(int beat)
    {
        if (beat == 0 || beat % Data.numerator != 0) return;
        if (sentChords < Data.totalChordNum)
        {
            Expect(sentChords++);
            return;
        }
        onEndCallback?.Invoke();
        if (issuccess) ILessonScreen.Open?.KeepPass();
        (isPlaying, hasEnded) = (false, true);
        resultPanel.Show(this);
    }

    // The ear

    void Expect(int index)
    {
        int[] frets = Data.ChordAt(index).fretArr;
        byte[] tuning = Data.tuneArr.Length > 0 ? Data.tuneArr : [.. ChordUtil.TuningOf(frets.Length).Select(pitch => (byte)pitch)];
        ear.Event = StripEar.ChordEvent(index, 1, frets, tuning, Data.capo);
        ear.Send();
    }

    void audioCallBack(int status, int index, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        if (this == null || index < 0 || index >= sentChords) return;
        wasHeard[index] = status >= 1;
        rightlb.Value = UploadChain.Text(totalRightChordNum);
        Outline(index, Color.Parse(wasHeard[index] ? "#3DC98A" : "#FF6B6B"));
    }
}
