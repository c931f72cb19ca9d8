using CSNotation;

namespace CSGames;

// For a lesson that drives the score by its timed events and its buttons.
public sealed partial class MNModeSingLayer
{
    const int NobodyIsHeard = 2;

    [NotCopied] public onScrollCallBack scrollCallback;
    [NotCopied] public onStaveDataCallBack staveDataCallback;
    [NotCopied] public OnPlayEventCallback onPlayEventCallback;
    [NotCopied] public OnPauseEventCallback onPauseEventCallback;

    onResRemoveCallBack removeCallback;
    onRecognizeClickCallback recognizeClickCallback;
    ItemOperate curItemOperate;
    ScrollReplay replay;
    int playStatus, recongnizeMode = NobodyIsHeard;

    /// <summary>What the lesson knows the game as.</summary>
    BITMusicalBasisGame View => Object.GetInParents<BITMusicalBasisGame>();

    public void BITPlay(BITEvent bitEvent, int curTime, bool isPlay, float speed)
    {
        if (!IsRunning || bitEvent.obj is not BITEvent_Play play) return;
        onPlayEventCallback?.Invoke(View, bitEvent, curTime, isPlay, speed);
        float since = curTime < 0 ? 0 : (curTime - bitEvent.absoluteTime) / 1000f;
        float progress = play.x + MathF.Max(0, since - play.countdown) / staff.totalTime;
        BITPlayMode mode = play.mode;
        if (!isPlay) setPlayProgress(mode == BITPlayMode.BITPlayMode_FreePlay ? play.x : progress);
        else if (since < play.countdown) CountdonwStart((int)(play.countdown - since));
        else if (mode == BITPlayMode.BITPlayMode_FreePlay)
        {
            setSpeed(1);
            setEnableScroll(true);
            setRecognizeEnable(true);
        }
        else if (mode is BITPlayMode.BITPlayMode_TeacherPlay or BITPlayMode.BITPlayMode_ModelPlay or BITPlayMode.BITPlayMode_StudentPlay)
        {
            if (isGameEnd) Reset();
            setPlayProgress(progress);
            Play();
            setSpeed(speed);
        }
    }

    public void BITPause(BITEvent? bitEvent, bool userPaused)
    {
        if (!IsRunning) return;
        Pause();
        float x = bitEvent?.obj is BITEvent_Pause given ? given.x : 0;
        if (bitEvent?.obj is BITEvent_Pause) setPlayProgress(x);
        const BITEventType pause = BITEventType.BITEventType_Pause;
        int id = curBitResource?.id ?? 0;
        var record = new BITEvent_Pause { type = pause, resourceId = id, x = x };
        onPauseEventCallback?.Invoke(View, new BITEvent { type = pause, resourceId = id, obj = record }, x);
    }

    public void DoEvent(BITEvent bitEvent, int curTime)
    {
        if (bitEvent.obj is BITEvent_SetRecognize recognize) setRecognizeEnable(recognize.isTurn == 1);
    }

    public void doMove(BITEvent bitEvent, int curTime, bool isPlay)
    {
        if (!IsRunning || bitEvent.obj is not BITEvent_Scroll { children: { Length: > 0 } moves }) return;
        if (!isPlay) scrollToTime(moves, bitEvent.absoluteTime, curTime);
        else if (curTime >= 0) StartScrollDataMove(moves, bitEvent.absoluteTime, curTime);
        else
        {
            CountdownStop();
            StartRoutine(replay.doScrollMove(moves));
        }
    }

    /// <summary>Replays recorded scrolling on the lesson's clock, for as long as the score stands.</summary>
    public void StartScrollDataMove(BITEventData_Move[] moves, int eventTime, int curTime) => replay.Start(moves, eventTime, curTime);
    public void scrollToTime(BITEventData_Move[] moves, int eventTime, int curTime) =>
        setPlayProgress(ScrollReplay.ProgressAt(moves, eventTime, curTime));

    public void Hidden() => Pause();

    public void onClose()
    {
        BITMusicalBasisGame view = View;
        setPlayStatus(0);
        setInSyncFlag(false);
        (recongnizeMode, isGameEnd) = (NobodyIsHeard, false);
        setRecognizeEnable(false);
        Object.Active = false;
        if (Transform.Parent != null) Transform.Parent.Object.Active = false;
        removeCallback?.Invoke(view);
    }

    // The buttons of the lesson's item

    public void registerOpreateCallback(SceneObject operateObj, ItemOperate bar,
        onResRemoveCallBack removed, onRecognizeClickCallback recognizeClicked)
    {
        (removeCallback, recognizeClickCallback) = (removed, recognizeClicked);
        if (bar == null) return;
        if (curItemOperate != null && curItemOperate != bar) curItemOperate.Object.removeFromParent();
        curItemOperate = bar;
        bar.setPlayStatus(0);
        bar.addToItem(Object, ResourceType.ResourceType_Stave, 1, 1, 1, 1, 0, 0);
        ClickListener.Get(bar.removeObj).onClick = _ => onClose();
        ClickListener.Get(bar.playObj).onClick = _ => onPlayClick();
        ClickListener.Get(bar.recognizeObj).onClick = _ => onRecognizeClick();
    }

    public void onPlayClick()
    {
        if (staff.IsMoving) Pause();
        else Play();
        if (curItemOperate != null) curItemOperate.setPlayStatus(IsRun);
    }

    public void onRecognizeClick()
    {
        log($"MNModeSingLayer onRecognizeClick isRun: {IsRun} isGameEnd: {isGameEnd} recongnizeMode: {recongnizeMode} playStatus: {playStatus}");
        bool isBusy = recongnizeMode == 1 ? playStatus == 1 : recongnizeMode == 0 && staff.IsMoving;
        if (isBusy && !isGameEnd) log("MNModeSingLayer 不可切换识别状态！！！");
        else recognizeClickCallback?.Invoke(View, ResourceType.ResourceType_MusicalBasisGame, recongnizeMode);
    }

    // What a host sets

    public float getPlayProgress() => staff.getPlayProgress();
    public void setHiddenCursor() => staff.setHiddenCursor();

    public void setPlayProgress(float progress)
    {
        setEnableScroll(false);
        if (progress == getPlayProgress()) return;
        log("========= setModelPlay progress=" + progress);
        ScrollTo(progress);
    }

    /// <summary>For a slider: the standing score goes there.</summary>
    public void OnSliderChange(float value)
    {
        if (!staff.IsMoving && value != getPlayProgress()) ScrollTo(value);
    }

    void ScrollTo(float progress)
    {
        staff.GoTo(Math.Clamp(progress, 0, 1) * staff.totalWidth);
        if (!staff.IsMoving) OnDragged(new Vector2(progress, 0));
    }

    void OnDragged(Vector2 point)
    {
        if (isMoveMusicScore) return;
        isGameEnd = point.x > NotationItem.Through;
        scrollCallback?.Invoke(View, point.x, point.y);
    }

    public void setGameOver(bool isOver)
    {
        logError("MNModeSingLayer setGameOver_________________" + isOver);
        isGameEnd = isOver;
    }

    /// <summary>While the view follows another device, it cannot be dragged.</summary>
    public void setInSyncFlag(bool isInSync)
    {
        logError("MNModeSingLayer setInSyncFlag_________________" + isInSync);
        setEnableScroll(!isInSync);
    }

    public void setPlayStatus(int status)
    {
        logError("MNModeSingLayer setPlayStatus____________________" + status);
        playStatus = status;
        if (curItemOperate != null) curItemOperate.setPlayStatus(status);
    }

    public void setRecognizeMode(int mode)
    {
        logError("MNModeSingLayer setRecognizeMode____________________" + mode);
        recongnizeMode = mode;
    }

    public void setStaveData(PracticeStaveData data)
    {
        addStaveData(data.beatIndex, data.status, data.trackIndex);
        staff.changeBeatNodeColor(data.status, data.beatIndex, data.trackIndex);
    }

    public void addStaveData(int beatIndex, int status, int trackIndex)
    {
        staff.beatStatusResultDict[trackIndex == 0 ? 0 : 1][beatIndex] = status;
        staff.showPlaybackData = true;
    }

    public void clearStaveData(bool isClearStave)
    {
        staff.ClearResults();
        if (isClearStave) staff.resetBeatsColor();
    }
}
