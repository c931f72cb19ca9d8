using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace com.quorble.Tuner;

// A tuner in a lesson: shown for a resource, steered by events, and asked to have certain strings tuned.
public abstract partial class TunerView
{
    protected const int DefaultRecognizeMode = 2;

    /// <summary>Lies over the instrument while the tuner does not listen.</summary>
    [TemplateField] SceneObject coverObj;

    /// <summary>All strings that were asked for are in tune.</summary>
    [NotCopied] public Action successCallback;
    /// <summary>In a live class there is no success.</summary>
    [NotCopied] public bool isOnLive;

    protected TunerData tunerData;
    /// <summary>One flag for each string; those with 0 take no part.</summary>
    protected int[] practiceRuleArr;
    protected int recongnizeMode = DefaultRecognizeMode;
    onTunerDataCallBack tunerDataCallback;
    onSetIndexCallBack setIndexCallback;
    readonly Queue<(int Time, float Fre)> recorded = new();
    int _bitPlayTime;

    protected override ResourceType BarKind => ResourceType.ResourceType_Tuner;
    protected virtual string LogName => GetType().Name;
    /// <summary>The mode in the reports of readings; null for a tuner that reports none.</summary>
    protected abstract int? ReportMode { get; }

    /// <summary>Takes the instrument and the usual rules of <see cref="tunerData"/>.</summary>
    protected abstract void SetUpInstrument();

    protected static T MakeTuner<T>(string name) where T : TunerView =>
        Make<T>(MainAssetsManager.LittleGame.Load<SceneObject>(Templates + name));

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        bool isSame = _curBITResource?.id == bitResource.id;
        base.Show(parent, bitResource, mode);
        setInTunerScene(false);
        tunerData = bitResource.data as TunerData? ?? default;
        if (isSame)
        {
            clearButtonsStatus();
            resetCursor();
            return;
        }
        if (mode is BITShowMode.BITShowMode_Branch or BITShowMode.BITShowMode_Master or BITShowMode.BITShowMode_Record)
            setRecognizeEnable(mode == BITShowMode.BITShowMode_Branch);
        SetUpInstrument();
        setTunerInfo(tunerData.tunerInfo);
    }

    public override void Hidden()
    {
        if (!Object.Active) return;
        StopAllRoutines();
        DropWaits();
        recorded.Clear();
        if (hasLessonVoice) AudioManager.Instance.StopMp3();
        Tween.Kill(match_flag);
        Tween.Kill(match_flag.Transform);
        isShowMatch = hasLessonVoice = false;
        lastClip = null;
        tunedBefore = -1;
        setRecognizeEnable(false);
        clearButtonsStatus();
        removePracticeRule();
        base.Hidden();
        BLEHelper.instance.TurnOffAllLight();
    }

    public override void BITPause(BITEvent? bitEvent, bool userPaused) => recorded.Clear();

    public override void DoEvent(BITEvent bitEvent, int curTime)
    {
        if (bitEvent.obj is BITEvent_SetRecognize recognize) setRecognizeEnable(recognize.isTurn == 1);
        else if (bitEvent.obj is BITEvent_SetIndex choice && Object.Active) OnIndexEvent(choice.index);
    }

    protected virtual void OnIndexEvent(int index) => checkString(index, true);

    public virtual void setRecognizeEnable(bool enable)
    {
        CLog.i(GetType().Name, $"_____{LogName} setRecognizeEnable={enable}");
        if (enable) startTune();
        else stopTune();
    }

    public void setRecognizeMode(int mode) => recongnizeMode = mode;
    public void setSuccessCallback(Action callback) => successCallback = callback;
    public void registerTunerDataCallback(onTunerDataCallBack callback) => tunerDataCallback = callback;
    public void registerSetIndexCallback(onSetIndexCallBack callback) => setIndexCallback = callback;

    public override void registerOpreateCallback(
        SceneObject oprateObj, ItemOperate itemOperate, onResRemoveCallBack callback, onRecognizeClickCallback callback1)
    {
        base.registerOpreateCallback(oprateObj, itemOperate, callback, callback1);
        if (itemOperate != null)
            ClickListener.Get(itemOperate.recognizeObj).onClick = _ => callback1?.Invoke(this, BarKind, recongnizeMode);
    }

    public void holdUpClick(bool needHold)
    {
        if (coverObj != null) coverObj.Active = needHold;
    }

    void onCoverClick(SceneObject cover) => Tipsmanager.ShowTips(TipType.TipType_none, Object, "请等待老师讲完...");

    void Report(float fre, int off)
    {
        if (ReportMode is not { } mode) return;
        string name = HasString ? stringNameBtns[currentIndex].getStringName() : $"{currentIndex}";
        tunerDataCallback?.Invoke(this, fre, isAutoMode ? -1 : currentIndex, off, currentIndex, name, mode);
    }

    /// <summary>What a pupil elsewhere has played.</summary>
    public void setTunerData(PracticeTunerData data)
    {
        setAutoMode(data.index < 0, data.index);
        updateCursor(data.fre, ReportMode == 1);
    }

    // The strings that are asked for

    public void setPracticeRuleArr(int[] tunerRuleArr)
    {
        removePracticeRule();
        practiceRuleArr = tunerRuleArr;
        updateStringByPracticeRule(tunerRuleArr);
    }

    void updateStringByPracticeRule(int[] tunerRuleArr)
    {
        if (tunerRuleArr?.Length != stringNameBtns.Count) return;
        for (int i = 0; i < stringNameBtns.Count; i++) stringNameBtns[i].setEnable(tunerRuleArr[i] != 0);
        if (autoSwitch == null) return;
        autoSwitch.Object.Active = !tunerRuleArr.Contains(0);
        if (Array.FindLastIndex(tunerRuleArr, flag => flag != 0) is >= 0 and var last) checkString(currentIndex = last, true);
    }

    public void removePracticeRule()
    {
        practiceRuleArr = null;
        if (autoSwitch != null) autoSwitch.Object.Active = true;
        foreach (TunerKey key in stringNameBtns) key.setEnable(true);
    }

    /// <summary>A rule of another length counts for nothing.</summary>
    bool IsAskedFor(int[] rule, int index) => rule?.Length != stringNameBtns.Count || rule[index] != 0;

    protected bool AreTuned(int[] rule) =>
        stringNameBtns.Count > 0 && stringNameBtns.TrueForAll(key => key.getIsSelected() || !IsAskedFor(rule, key.index));

    /// <summary>-1 when all that are asked for are in tune.</summary>
    protected int LastOutOfTune => stringNameBtns.FindLastIndex(key => !key.getIsSelected() && IsAskedFor(practiceRuleArr, key.index));

    public bool checkTunerSuccess() => !isOnLive && AreTuned(practiceRuleArr);

    /// <summary>Where a guide begins.</summary>
    public int getMaxStringIndex() => StringBelow(stringNameBtns.Count);

    /// <summary>The next string that is asked for, or -1.</summary>
    protected int StringBelow(int index)
    {
        do index--;
        while (index >= 0 && !IsAskedFor(practiceRuleArr, index));
        return index;
    }

    // Recorded readings

    public override void PlaybackData(BITEvent bitEvent, int curTime, bool isPlay)
    {
        if (!Object.Active || bitEvent.obj is not BITEvent_TunerData { children: { } readings }) return;
        int time = bitEvent.absoluteTime;
        List<(int Time, float Fre)> points = [.. readings.Select(reading => (time += reading.time, reading.fre))];
        recorded.Clear();
        if (isPlay) StartPlaybackData(points, curTime);
        else palybackDataToTime(points, curTime);
    }

    protected virtual void palybackDataToTime(List<(int Time, float Fre)> points, int curTime)
    {
        foreach ((_, float fre) in points.TakeWhile(point => curTime < 0 || point.Time <= curTime)) updateUIForDragPos(fre);
    }

    void StartPlaybackData(List<(int Time, float Fre)> points, int curTime)
    {
        _bitPlayTime = curTime;
        foreach (var point in points.Skip(points.FindLastIndex(point => point.Time < curTime))) recorded.Enqueue(point);
    }

    void Replay()
    {
        if (recorded.Count == 0) return;
        _bitPlayTime += (int)(Time.Delta * 1000);
        if (_bitPlayTime >= recorded.Peek().Time) updateCursor(recorded.Dequeue().Fre, ReportMode == 1);
    }

    void updateUIForDragPos(float fre)
    {
        if (fre <= 0) return;
        if (isAutoMode) checkString(currentIndex = getMatchPos(fre, null), true);
        if (HasString && MathF.Abs(fre - ruleArr[currentIndex].fre) < ToleranceOf(currentIndex)) matchOne(currentIndex);
    }
}
