/*
 * Runs a chord practice and counts its rounds, while ChordScrollFull listens, judges the chords
 * and moves the row on. OnFirstFrame starts it on a screen of its own from practiceData, which
 * must be set by then; OpenBranch or Show starts it inside a lesson. The row reports back through
 * the callbacks hooked up in OnCreated. They raise playedTimes towards needPracticeTimes, and
 * Succeed ends the set by swapping the row for the result panel. In a lesson the last round goes
 * instead to chordDataCallback, whose receiver decides what follows.
 */
using System.Collections;
using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSNotation;

/// <summary>A row of chords that is played through so many times: where a lesson stops for it, or on a screen of its own.</summary>
public sealed class ChordPractice : ResourceView, IRestartablePractice, IInterruptible
{
    const string tag = nameof(ChordPractice);
    const int UsualTimes = 10, SecondsToMoveOn = 5;

    /// <summary>The chords of the screen of its own.</summary>
    public static ChordGroupData practiceData { get; private set; }

    /// <summary>
    /// The chords are static and would outlast the screen, so they are dropped whenever FrameLoop
    /// raises Beginning.
    /// </summary>
    static ChordPractice() => FrameLoop.Beginning += () => practiceData = default;

    public ChordGameMode gameMode;
    [NotCopied] public Action successCallback, playNextCallback;
    [NotCopied] public onChordDataCallBack chordDataCallback;

    [TemplateField] ChordScrollFull chordScrollFull;
    [TemplateField] DivProgressBar progressBar;
    [TemplateField] Text currentValueText, totalValueText, nextButtonText, capoText;
    [TemplateField] SceneObject resultPanel, handImageObj, actionbarObj;

    /// <summary>
    /// Set by Create and again by Show. While it is false the practice opens the ear itself, posts
    /// its run-throughs and goes back a scene at the end.
    /// </summary>
    bool inBranchTimeLine;
    int inLiveMode;

    public int needPracticeTimes { get; private set; } = UsualTimes;
    /// <summary>
    /// In Practice it counts finished run-throughs, in Rhythm the chords that were hit, which is
    /// why onGetScoreCallback shows it against the chord count.
    /// </summary>
    public int playedTimes { get; private set; }
    /// <summary>
    /// Asked before the current run-through is counted, hence the + 1: with 10 needed it turns true
    /// when 9 are done.
    /// </summary>
    internal bool IsLastRunThrough => playedTimes + 1 >= needPracticeTimes;

    public static ChordPractice Create()
    {
        var practice = Make<ChordPractice>("Prefabs/Chords/ChordPractice");
        practice.inBranchTimeLine = true;
        return practice;
    }

    /// <summary>Takes the chords for the screen of its own from one material of a service's answer.</summary>
    public static void SetPracticeData(string document, int index)
    {
        JsonNode material = JsonNode.Parse(document).At("data").At("materials").At(index);
        // Anything that does not convert to a chord group becomes an empty one, and Begin then
        // leaves the row empty.
        practiceData = BITParse.ConvertAPIResourceData(material, material.Text("lesson_id")) as ChordGroupData? ?? default;
    }

    protected override void OnCreated()
    {
        chordScrollFull.gameMode = gameMode;
        chordScrollFull.setChordDataCallback(onChordData);
        chordScrollFull.onGetScoreCallback = onGetScoreCallback;
        chordScrollFull.onPlayEndCallback = onPlayEndCallback;
    }

    protected override void OnLeft() => playedTimes = 0;

    protected override void OnFirstFrame()
    {
        if (inBranchTimeLine) return;
        CLog.i(tag, " Start not in inBranchTimeLine , initAudioProcess");
        ScreenResolution.setOrientation(false);
        chordScrollFull.Ear.Open();
        chordScrollFull.Ear.WatchMicrophone(this);
        actionbarObj.Active = true;
        Tune(practiceData);
        Begin(practiceData);
    }

    public ChordScrollFull getChordScroll() => chordScrollFull;
    public void setInLiveMode(int mode) => inLiveMode = mode;
    public void registerChordDataCallback(onChordDataCallBack callback) => chordDataCallback = callback;
    public void setRecognizeEnable(bool enable) => chordScrollFull.setRecognizeEnable(enable);

    /// <summary>It waits for each chord anyway.</summary>
    void IInterruptible.Interrupt() { }

    /// <summary>Chords that sound in another window are not the child's. A lesson sees to its practices itself.</summary>
    void IInterruptible.Follow(bool isInFront)
    {
        if (!inBranchTimeLine && !resultPanel.Active) setRecognizeEnable(isInFront);
    }

    // In a lesson

    public void OpenBranch(BranchVisit visit)
    {
        (successCallback, playNextCallback) = (visit.Succeed, visit.Leave);
        // The row calls this once per finished run-through. isCanNextQuestion is false on the last
        // one; otherwise nextQusetion counts the run-through and glides back to the first chord,
        // so whoever takes the result has to call it for the practice to go on.
        chordDataCallback = (_, _, _, _, _, _, _, _, _, _, result) =>
        {
            bool isLast = !result.isCanNextQuestion;
            if (UserHelper.Instance.isLogin)
            {
                visit.ChordResult(result);
                // Whoever leads from practice to practice reports this one.
                if (isLast && visit.Event == null) visit.Succeed();
            }
            // A guest's result is kept nowhere and opens no panel, but the practice goes on.
            else if (isLast) Conclude();
            else result.nextQusetion();
        };
        // Show has to come before the switch at the end: for a new resource it runs Begin, which
        // turns listening on, and the last line turns it off again if visit.Event is set.
        Show(visit.Parent, visit.Resource, BITShowMode.BITShowMode_Branch);
        setPracticeRuleArr(visit.Rules);
        chordScrollFull.Ear.WatchMicrophone(this);
        // The lesson's own practices wait until the lesson starts them.
        setRecognizeEnable(visit.Event == null);
    }

    public void BranchPlay() => setRecognizeEnable(true);
    public void BranchPause() => setRecognizeEnable(false);

    /// <summary>The run-through from its first chord.</summary>
    public void Reset() => OnPlayAgainClick();

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        // Taken before base.Show, so that it compares with the resource shown until now. The same
        // one keeps its cells and its count; a different one is built anew and counted from 0.
        bool isSame = _curBITResource?.id == bitResource.id;
        inBranchTimeLine = chordScrollFull.inBranchTimeline = true;
        base.Show(parent, bitResource, mode);
        if (!StripEar.Exists) chordScrollFull.Ear.Open();
        ChordGroupData group = bitResource.data as ChordGroupData? ?? default;
        Tune(group);
        ShowResult(false);
        if (!isSame) Begin(group);
        else if (chordScrollFull.IsBetweenRuns) chordScrollFull.RestartGame();
        setProgress(playedTimes, needPracticeTimes);
    }

    /// <summary>Entry 1 is the number of run-throughs.</summary>
    public void setPracticeRuleArr(int[] ruleArr)
    {
        // A missing or short array leaves the number as it is. Entry 1 is raised to at least 1: {
        // 0, 3 } asks for three run-throughs, { 0, 0 } for one.
        if (ruleArr is not { Length: >= 2 }) return;
        needPracticeTimes = Math.Max(1, ruleArr[1]);
        setProgress(playedTimes, needPracticeTimes);
    }

    /// <summary>What a pupil elsewhere has played.</summary>
    public void setChordData(PracticeChordData data)
    {
        // A negative time leaves both counts alone, a negative needTime just the target; the chord
        // itself is passed on in either case.
        if (data.time >= 0)
        {
            playedTimes = data.time;
            if (data.needTime >= 0) needPracticeTimes = data.needTime;
            setProgress(playedTimes, needPracticeTimes);
        }
        chordScrollFull.setChordData(data);
    }

    public override void Hidden()
    {
        if (!Object.Active) return;
        // A chord that comes up next is lit, so it must not come up behind the film.
        Tween.Complete(chordScrollFull);
        // Comes after Tween.Complete, because finishing the glide selects the next chord and
        // lights it; the other way round that light would stay on.
        BLEHelper.instance.TurnOffAllLight();
        StopAllRoutines();
        base.Hidden();
        setRecognizeEnable(false);
    }

    public override void onClose() => CLog.E(tag, " onClose ________________");
    public override void registerRemoveCallback(SceneObject closeObj, onResRemoveCallBack callback) => onClose();
    public override void registerOpreateCallback(SceneObject oprateObj, ItemOperate bar,
        onResRemoveCallBack remove, onRecognizeClickCallback click) =>
        onClose();
    public override void BITPlay(BITEvent bitEvent, int curTime, bool isPlay, float bitSpeed) => CLog.E(tag, "BITPlay________________");
    public override void Move(BITEvent bitEvent, int curTime, bool isPlay) => CLog.E(tag, "BIT Move ________________");
    public override void PlaybackData(BITEvent bitEvent, int curTime, bool isPlay) => CLog.E(tag, "PlaybackData ________________");
    public override void DoEvent(BITEvent bitEvent, int curTime) => CLog.E(tag, " DoEvent ________________");

    // Practising

    void Tune(in ChordGroupData group)
    {
        capoText.Value = group.capo < 1 ? "" : "请将你的变调夹夹到第" + group.capo + "品";
        chordScrollFull.initAudioWarp(ChordEar.TuningOf(group), group.capo, (int)group.addKey);
    }

    void Begin(in ChordGroupData group)
    {
        // addChords returns at once on null or no chords, so without this the previous row would
        // stay.
        chordScrollFull.Row.clearChord();
        chordScrollFull.addChords(group.type, group.chordInforArr);
        playedTimes = 0;
        setProgress(0, needPracticeTimes);
        chordScrollFull.RestartGame();
        setRecognizeEnable(true);
        chordScrollFull.Play();
    }

    public void setProgress(int current, int total)
    {
        progressBar.setProgress(current, total);
        (currentValueText.Value, totalValueText.Value) = (current.ToString(), "/" + total);
    }

    /// <summary>In a lesson the last run-through is answered by the lesson's own result panel.</summary>
    internal void ShowAllDone()
    {
        // Shows the full count, say 10/10, and then goes back to 0 so that Reset begins a fresh
        // set. onPlayEndCallback is not called for this run-through.
        setProgress(needPracticeTimes, needPracticeTimes);
        playedTimes = 0;
    }

    void onChordData(int status, int[] statusArr, float[] freArr, int validStatus, int index, GameResultInfo info) =>
        chordDataCallback?.Invoke(
            this, status, statusArr, freArr, validStatus, index, chordScrollFull.getChordName(index),
            playedTimes, needPracticeTimes, 1, info);

    void onGetScoreCallback()
    {
        CLog.i(tag, "onGetScoreCallback");
        setProgress(++playedTimes, chordScrollFull.Row.chordCount);
    }

    void onPlayEndCallback()
    {
        // A Rhythm row is played once: its end is the end of the practice, and the tip needs
        // playedTimes before Succeed clears it.
        if (gameMode == ChordGameMode.Rhythm)
        {
            Tipsmanager.ShowTips(TipType.TipType_none, Object, "弹对" + playedTimes + "个");
            Succeed();
            return;
        }
        setProgress(++playedTimes, needPracticeTimes);
        if (playedTimes >= needPracticeTimes) Conclude();
        if (!inBranchTimeLine) PostRunThrough();
    }

    static void PostRunThrough() => GameDataUnUploadManager.Get(
        "students/play_score/" + Uri.EscapeDataString(CSceneManager.GetStrParams("practiceId")),
        new() { ["score"] = "0", ["is_pass"] = "1", ["lesson_id"] = CSceneManager.GetStrParams("lessonId") });

    // The end

    void Conclude()
    {
        Succeed();
        // Starts after Succeed, whose plain button text the countdown replaces. With live mode 1
        // there is no countdown.
        if (inBranchTimeLine && inLiveMode != 1) StartRoutine(MoveOnSoon());
    }

    void Succeed()
    {
        playedTimes = 0;
        successCallback?.Invoke();
        // The row glides back to its first chord even after the last run-through; this flag keeps
        // the end of that glide from selecting it.
        chordScrollFull.isGamePlayEnd = true;
        setRecognizeEnable(false);
        nextButtonText.Value = "往下学";
        ShowResult(true);
    }

    void ShowResult(bool isShown)
    {
        resultPanel.Active = isShown;
        chordScrollFull.Object.Active = handImageObj.Active = !isShown;
    }

    IEnumerator MoveOnSoon()
    {
        // Counts 5, 4, 3, 2, 1, a second each, and then does what the button does.
        for (int left = SecondsToMoveOn; left > 0; left--)
        {
            nextButtonText.Value = $"往下学 ({left})";
            yield return Wait.Seconds(1);
        }
        OnPlayNextClick();
    }

    public void OnPlayNextClick()
    {
        // Ends the countdown too, so that a click during it does not lead on a second time when it
        // runs out.
        StopAllRoutines();
        ShowResult(false);
        playNextCallback?.Invoke();
        if (!inBranchTimeLine) onBackClick();
    }

    public void OnPlayAgainClick()
    {
        StopAllRoutines();
        setProgress(playedTimes, needPracticeTimes);
        ShowResult(false);
        chordScrollFull.RestartGame();
        setRecognizeEnable(true);
    }

    public void OnPlayButtonClick()
    {
        if (chordScrollFull.isGameRunning) chordScrollFull.Pause();
        else chordScrollFull.Play();
    }

    public void onTunerClick() => CLog.i(tag, "Tuner______________________");

    public void onBackClick()
    {
        chordScrollFull.Pause();
        chordScrollFull.Ear.Close();
        BLEHelper.instance.TurnOffAllLight();
        CSceneManager.BackScene();
    }
}
