/*
 * Lets a lesson drive the strip: Show loads a stave resource, and the lesson's play, pause and
 * scroll events then set where it stands and whether it runs. BITPlay turns lesson time into
 * progress through the score, from 0 to 1, while Move hands recorded scrolling to replay. The
 * strip's own buttons take the other way and report to the lesson through the registered
 * callbacks, naming Host as the sender. Most events are dropped until the strip is running and its
 * score loaded.
 */
using CSNotation;
using static CSAppScripts.BITEventType;
using static CSAppScripts.BITPlayMode;

namespace CSGames;

// The strip as a view on a lesson's timeline.
public sealed partial class CourseFishDemoGameLayer : IBITResourceStaveObject
{
    [NotCopied] public OnPlayEventCallback onPlayEventCallback;
    [NotCopied] public OnPauseEventCallback onPauseEventCallback;
    [NotCopied] public onPlayCallBack playCallback;
    [NotCopied] public onPauseCallBack pauseCallback;
    [NotCopied] public onStaveDataCallBack staveDataCallback;
    /// <summary>From 2 on a live class drives the strip.</summary>
    [NotCopied] public int inLiveMode;
    /// <summary>
    /// isGameEnd makes the next start from the beginning rewind first, through RewindIfOver.
    /// </summary>
    [NotCopied] public bool isGameEnd, showPlaybackData;
    /// <summary>The results of a live class, by track and beat.</summary>
    [NotCopied] public Dictionary<int, int>[] beatStatusResultDict { get; } = [[], []];

    onSetIndexCallBack setIndexCallback;
    onResRemoveCallBack removeCallback;
    onRecognizeClickCallback recognizeClickCallback;
    BITResource _curBITResource;
    ItemOperate curItemOperate;

    /// <summary>
    /// Read from the laid-out score, so one must be loaded; BITPlay divides by it.
    /// </summary>
    public float totalTime => musicScoreRender.totalTime;
    /// <summary>Whom the lesson knows: the games' host when the strip stands in it.</summary>
    IBITResourceObject Host => Object.GetInParents<BITMusicalBasisGame>() is { } games ? games : this;
    bool IsShown => IsRunning && IsLoaded;

    public bool isShowing() => Object.Active;
    public SceneObject GetGameObject() => Object;
    public BITResource GetBITResource() => _curBITResource;
    public void registerStaveDataCallback(onStaveDataCallBack callback) => staveDataCallback = callback;
    public void registerSetIndexCallback(onSetIndexCallBack callback) => setIndexCallback = callback;
    // A demonstration hears nobody.
    public void setRecognizeEnable(bool enable) { }
    public void setRecognizeMode(int mode) { }

    // Showing

    public void ShowEvent(SceneObject parent, BITResource bitResource, BITShowMode mode, BITEvent showEvent) =>
        Show(parent, bitResource, mode);

    public void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        if (bitResource == null) return;
        // Must be read before Active is set below, or it would be true in each case.
        bool wasShown = Object.Active;
        Object.setParent(parent);
        (isGameEnd, Object.Active) = (false, true);
        // The same resource is not loaded again; a strip that stayed visible keeps its place.
        if (_curBITResource?.id == bitResource.id)
        {
            // Another view may have put its own accompaniment in the meantime.
            if (!wasShown) Restart();
            return;
        }
        _curBITResource = bitResource;
        ScoreMedia media = ScoreMedia.Of(bitResource);
        // DoEvent answers only for a guitar score.
        isGuitar = media.Remark == "isGuitar";
        string path = LessonUtil.findBgtPath(media.Score);
        CLog.i(_tag, "BgtFile___________" + path);
        // Stops what still runs on the earlier score before the next one is loaded.
        Halt();
        try
        {
            AccessController(path, media.Backing);
            setBackAudioEnable(true);
        }
        catch (IOException fault)
        {
            // A score that can't be read hides the strip instead of passing the fault to the
            // lesson.
            CLog.Ee(_tag, fault.Message);
            Object.Active = false;
        }
    }

    public void Hidden()
    {
        if (IsRunning) Pause();
        replay.Stop();
        Object.Active = false;
    }

    public void onClose()
    {
        // One lookup serves both uses below. The lesson is told last, when everything is already
        // switched off.
        IBITResourceObject host = Host;
        setPlayStatus(0);
        setEnableScroll(true);
        isGameEnd = false;
        Hidden();
        host.GetGameObject().Active = false;
        removeCallback?.Invoke(host);
    }

    // The lesson's events

    public void BITPlay(BITEvent bitEvent, int curTime, bool isPlay, float bitSpeed)
    {
        if (!IsShown || bitEvent.obj is not BITEvent_Play play) return;
        onPlayEventCallback?.Invoke(Host, bitEvent, curTime, isPlay, bitSpeed);
        // Seconds since the event, less its countdown; a negative curTime counts as the event's
        // very start. With absoluteTime 10000, curTime 13000 and a countdown of 2, played is 3 - 2
        // = 1. If CountFrom were 0.5, run would be 0.5, and from x = 0.2 in a score of 50 seconds
        // progress would be 0.2 + 0.5 / 50 = 0.21.
        float played = (curTime < 0 ? 0 : (curTime - bitEvent.absoluteTime) / 1000f) - play.countdown;
        // After a pause or a move, too, it stands where the lesson is, which has also counted down.
        float run = played - CountFrom, progress = play.x + MathF.Max(run, 0) / totalTime;
        var mode = (BITPlayMode)play.mode;
        // Free play doesn't advance with time, so it stands at the event's own x.
        if (!isPlay) setPlayProgress(mode == BITPlayMode_FreePlay ? play.x : progress);
        if (!isPlay || played < 0) return;

        // Only frees the strip for scrolling by hand; the next check returns, so nothing starts to
        // run.
        if (mode == BITPlayMode_FreePlay)
        {
            setSpeed(1);
            setEnableScroll(true);
        }
        if (mode is not (BITPlayMode_TeacherPlay or BITPlayMode_ModelPlay or BITPlayMode_StudentPlay)) return;
        // Progress is 0 only for a start from the very beginning; one from the middle doesn't
        // rewind.
        if (mode != BITPlayMode_StudentPlay && progress == 0) RewindIfOver();
        setPlayProgress(progress);
        setSpeed(bitSpeed);
        // A negative run means the count is still going: -0.5 leaves half a second of it. At
        // progress 1 or more the score is over, and nothing starts.
        if (run < 0) CountDown(-run);
        else if (progress < 1) Run();
    }

    void RewindIfOver()
    {
        if (isGameEnd) Restart();
        isGameEnd = false;
    }

    /// <summary>
    /// Without a pause event the strip stays where it stopped, and the callback is told progress 0.
    /// A host without a resource is reported as id 0.
    /// </summary>
    public void BITPause(BITEvent? bitEvent, bool userPaused)
    {
        if (!IsShown) return;
        Pause();
        replay.Stop();
        float progress = 0;
        if (bitEvent?.obj is BITEvent_Pause pause) setPlayProgress(progress = pause.x);
        int id = Host.GetBITResource()?.id ?? 0;
        var payload = new BITEvent_Pause { type = BITEventType_Pause, resourceId = id, x = progress };
        onPauseEventCallback?.Invoke(Host, new BITEvent { type = BITEventType_Pause, resourceId = id, obj = payload }, progress);
    }

    public void Move(BITEvent bitEvent, int curTime, bool isPlay)
    {
        // Lets through only a scroll event with at least one move.
        if (!IsShown || bitEvent is not { type: BITEventType_Scroll, obj: BITEvent_Scroll { children: [_, ..] moves } }) return;
        // A standing lesson jumps to the place for curTime; a running one replays from there; a
        // negative curTime plays the moves as a routine of this object.
        if (!isPlay) scrollToTime(moves, bitEvent.absoluteTime, curTime);
        else if (curTime >= 0) StartScrollDataMove(moves, bitEvent.absoluteTime, curTime);
        else
        {
            // An earlier scroll routine would otherwise move the strip at the same time.
            StopAllRoutines();
            StartRoutine(replay.doScrollMove(moves));
        }
    }

    public void StartScrollDataMove(BITEventData_Move[] moves, int eventTime, int curTime) => replay.Start(moves, eventTime, curTime);
    public void scrollToTime(BITEventData_Move[] moves, int eventTime, int curTime) =>
        setPlayProgress(ScrollReplay.ProgressAt(moves, eventTime, curTime));

    /// <summary>
    /// Selecting a beat needs a shown strip; switching the audio process doesn't.
    /// </summary>
    public void DoEvent(BITEvent bitEvent, int curTime)
    {
        if (!isSingCreat || !isGuitar) return;
        if (bitEvent.obj is BITEvent_SetIndex choice && IsShown) _setSelectedBeatIndex(choice.beatIndex);
        if (bitEvent.obj is BITEvent_SetRecognize recognize) enableAudioProcess = recognize.isTurn == 1;
    }

    /// <summary>
    /// The speed is also kept in speedValue, which onPlayClick reports to the lesson.
    /// </summary>
    public void setSpeed(float speed) => this._setMidiSpeed(speedValue = speed);

    // Live classes

    public void PlaybackData(BITEvent bitEvent, int curTime, bool isPlay)
    {
        // Results count only while a live class drives the strip.
        if (!IsShown || inLiveMode <= 1 || bitEvent.obj is not BITEvent_StaveData { children: { } results }) return;
        foreach (BITEventData_StaveData result in results)
            setStaveData(new PracticeStaveData { beatIndex = result.beatIndex, status = result.status, trackIndex = result.trackIndex });
    }

    public void setStaveData(PracticeStaveData data)
    {
        addStaveData(data.beatIndex, data.status, data.trackIndex);
        ChangeNoteColor(data.status, data.beatIndex);
    }

    public void addStaveData(int beatIndex, int status, int trackIndex)
    {
        // Track 1 has its own results, and any other index goes to the first set. A later status
        // for the same beat replaces the earlier one.
        beatStatusResultDict[trackIndex == 1 ? 1 : 0][beatIndex] = status;
        showPlaybackData = true;
    }

    public void clearStaveData()
    {
        showPlaybackData = false;
        foreach (Dictionary<int, int> results in beatStatusResultDict) results.Clear();
    }

    /// <summary>
    /// While in sync, the strip can't be scrolled by hand.
    /// </summary>
    public void setInSyncFlag(bool inSync) => setEnableScroll(!inSync);

    public void setGameOver(bool isOver)
    {
        CLog.E(_tag, "MNModeSingLayer setGameOver_________________" + isOver);
        isGameEnd = isOver;
    }

    // An editor's buttons

    public void registerRemoveCallback(SceneObject closeObj, onResRemoveCallBack callback)
    {
        // Kept even without a close button, since onClose can also be reached through
        // onRemoveClick.
        removeCallback = callback;
        if (closeObj == null) return;
        closeObj.setAnchorsPoint(new Vector2(0, 1));
        closeObj.setParent(Object);
        closeObj.Get<Button>().Clicked.Add(onClose);
    }

    public void registerOpreateCallback(SceneObject oprateObj, ItemOperate itemOperate,
        onResRemoveCallBack callback, onRecognizeClickCallback callback1)
    {
        (removeCallback, recognizeClickCallback) = (callback, callback1);
        // Without a bar only the callbacks change, and the present bar stays.
        if (itemOperate == null) return;
        // A different earlier bar is taken off; the same one may be registered again.
        if (curItemOperate != null && curItemOperate != itemOperate) curItemOperate.Object.removeFromParent();
        curItemOperate = itemOperate;
        setPlayStatus(0);
        itemOperate.addToItem(Object, ResourceType.ResourceType_Stave, 1, 1, 1, 1, 0, 0);
        ClickListener.Get(itemOperate.removeObj).onClick = _ => onRemoveClick();
        ClickListener.Get(itemOperate.playObj).onClick = _ => onPlayClick();
        ClickListener.Get(itemOperate.recognizeObj).onClick = _ => onRecognizeClick();
    }

    /// <param name="status">0 shows the play sign, 1 the pause sign, 2 the loading sign.</param>
    public void setPlayStatus(int status)
    {
        // Does nothing as long as no bar is registered.
        if (curItemOperate != null) curItemOperate.setPlayStatus(status);
    }

    public void onPlayClick()
    {
        // The button is dead while a live class drives the strip.
        if (inLiveMode > 1) return;
        if (IsBusy)
        {
            // Paused first, so that Progress is the place where it stopped.
            Pause();
            pauseCallback?.Invoke(Host, Progress);
        }
        else
        {
            // Rewinds before the callback, so that a finished score reports its start and not its
            // end.
            RewindIfOver();
            playCallback?.Invoke(Host, speedValue, 1, Progress, 0);
            Play();
        }
        // Asks again rather than flipping the sign, so the bar shows what the strip really does
        // after the click.
        setPlayStatus(IsBusy ? 1 : 0);
    }

    public void onRemoveClick() => onClose();
    public void onRecognizeClick() => recognizeClickCallback?.Invoke(Host, ResourceType.ResourceType_MusicalBasisGame, 0);
}
