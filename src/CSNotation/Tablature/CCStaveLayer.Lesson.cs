/*
 * Lets a lesson show the strip and lead it. Show loads a resource, or rewinds the one already
 * loaded, and resetShowMode then decides what the user may do with it. After that the lesson's
 * events arrive through BITPlay, BITPause, Move and PlaybackData, which ignore them unless
 * HearsLesson holds, and through DoEvent, which checks less. Hidden ends the showing and puts the
 * way of playing back to practice. The callbacks are kept in Item, apart from the one after a
 * countdown, and _curBITResource remembers what is loaded.
 */
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgUtils;
using static CSAppScripts.BITPlayMode;
using static CSAppScripts.BITShowMode;

namespace CSNotation;

// The strip as a view of a lesson.
public sealed partial class CCStaveLayer
{
    /// <summary>Teacher and students share the strip; this is the teacher's.</summary>
    [NotCopied] public bool inLiveFlag, inBITTeacher;

    /// <summary>
    /// Null until the first Show. Hidden leaves it in place, so showing the same resource again can
    /// skip the loading.
    /// </summary>
    BITResource _curBITResource;

    [NotCopied] public NotationItem Item { get; }
    public bool isGameOver => Item.isGameOver;
    bool INotationView.IsLive => inLiveFlag;
    bool INotationView.IsPlaying => isRun == 1;
    float INotationView.Progress => getPlayProgress();
    float INotationView.Speed => speedValue;

    public bool isShowing() => Object.Active;
    public SceneObject GetGameObject() => Object;
    public BITResource GetBITResource() => _curBITResource;
    /// <summary>
    /// Assigning replaces the earlier listener; the scroll callback below adds to them instead.
    /// </summary>
    public void registerStaveDataCallback(onStaveDataCallBack callback) => Item.staveDataCallback = callback;
    public void registerSetIndexCallback(onSetIndexCallBack callback) => Item.setIndexCallback = callback;
    public void registerPlayAfterCountdownCallback(onPlayCallBack callback) => playAfterCountdownCallback = callback;

    /// <summary>Behind the earlier ones, and each only once.</summary>
    public void registerScrollCallback(onScrollCallBack callback) => Item.scrollCallback = Item.scrollCallback - callback + callback;

    public void registerOpreateCallback(SceneObject oprateObj, ItemOperate itemOperate,
        onResRemoveCallBack callback, onRecognizeClickCallback callback1) =>
        Item.Attach(itemOperate, callback, callback1);

    /// <summary>
    /// With a null closeObj no button is hung, but the callback is still stored for onClose.
    /// </summary>
    public void registerRemoveCallback(SceneObject closeObj, onResRemoveCallBack callback)
    {
        HangCloseButton(closeObj, new Vector2(0, 1));
        Item.removeCallback = callback;
    }

    public void setOperaterObj(SceneObject closeObj)
    {
        HangCloseButton(closeObj, Vector2.one);
        if (closeObj != null) closeObj.setPosition(0, 0);
    }

    void HangCloseButton(SceneObject closeObj, Vector2 corner)
    {
        if (closeObj == null) return;
        closeObj.setAnchorsPoint(corner);
        closeObj.setParent(Object);
        Button button = closeObj.Get<Button>();
        if (button != null) button.Clicked.Add(onClose);
    }

    /// <summary>With the close button alone, which only hides the strip.</summary>
    public void setOperater(ItemOperate itemOperate)
    {
        if (itemOperate == null) return;
        Item.Replace(itemOperate);
        // The old controls go first, or they would stay beneath the new ones.
        Object.removeChildByName("itemOprateObj");
        itemOperate.addCloseToItem(Object, 1, 1, 1, 0, 0, 0);
        // Leads to Hidden and not to onClose, so Item.removeCallback is not invoked.
        ClickListener.Get(itemOperate.removeObj).onClick = _ => Hidden();
    }

    public void setRecognizeMode(int mode)
    {
        CLog.i(tag, "CCStaveLayer setRecognizeMode____________________" + mode);
        Item.recongnizeMode = mode;
    }

    public void setInBITTeacher(bool isTeacher)
    {
        CLog.i(tag, "setInBITTeacher _________________" + isTeacher);
        inBITTeacher = isTeacher;
    }
    public void setInLiveFlag(bool isLive)
    {
        CLog.i(tag, "setInLiveFlag_______________" + isLive);
        inLiveFlag = isLive;
    }

    public void setInSyncFlag(bool followsStudent)
    {
        CLog.i(tag, "setInSyncFlag_________________" + followsStudent);
        Item.inSyncByStudentFlag = followsStudent;
        // Whoever follows the student cannot scroll; ending the sync gives scrolling back.
        SetScrollEnable(!followsStudent);
    }

    // Showing

    public void ShowEvent(SceneObject parent, BITResource bitResource, BITShowMode mode, BITEvent showEvent) =>
        Show(parent, bitResource, mode);

    public void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        CLog.i(tag, "CCStaveLayer Show BITShowMode" + mode);
        if (bitResource == null) return;
        Item.isGameOver = false;
        // Read before the object is switched on, because afterwards it would be true in every
        // case.
        bool wasShowing = Object.Active;
        Object.setParent(parent);
        Object.Active = true;

        ScoreMedia media = ScoreMedia.Of(bitResource);
        // Without a remark isGuitar keeps its former value.
        if (media.Remark != null) isGuitar = media.Remark == "isGuitar";
        // The same resource is not loaded twice, except in a live lesson or at the teacher's,
        // where every Show loads afresh.
        if (_curBITResource?.id == bitResource.id && !inLiveFlag && !inBITTeacher)
        {
            // If it is already on screen nothing is reset, and the new mode is not applied either.
            if (!wasShowing) ShowAgain(parent, mode, media);
            return;
        }
        _curBITResource = bitResource;
        (MeasureStartIndex, MeasureEndIndex) = (media.StartIndex, media.EndIndex);
        string file = LessonUtil.findBgtPath(media.Score);
        CLog.i(tag, "BgtFile___________" + file);
        initData(media.Score, file, renderInfor);
        TakeBacking(media);
        resetShowMode(mode, parent, bitResource.type);
        setStaveShowStyle(StaveShowStyle.BottomHalfScreen);
        InitUIByGuitar(true);
    }

    void ShowAgain(SceneObject parent, BITShowMode mode, ScoreMedia media)
    {
        // Does by rewinding and clearing what a fresh load would do, without reading the score
        // again.
        setPlayProgress(0);
        clearBeatNodeStatus();
        // Another view may have put its own recording into the engine since.
        TakeBacking(media);
        resetShowMode(mode, parent, _curBITResource.type);
        // A practice without a film had the whole screen, clouds and all.
        setStaveShowStyle(StaveShowStyle.BottomHalfScreen);
        InitUIByGuitar(true);
    }

    void TakeBacking(ScoreMedia media)
    {
        // Cleared first, so that the former recording does not play along with the new one.
        clearAllTracks();
        addAudioTrackName(media.Backing, TrackAudioType.Accompaniment);
        setBackAudioEnable(true);
    }

    public void resetShowMode(BITShowMode mode, SceneObject parent, ResourceType resourceType)
    {
        clearStaveData(false);
        setSelectedBeatIndex(-1);
        // These two modes stop after the clearing above and keep the settings for scrolling, sound
        // and listening as they were.
        if (mode is BITShowMode_Player or BITShowMode_Reserve1) return;

        bool isEdited = mode is BITShowMode_Record or BITShowMode_Editor;
        // The video of such a resource leads the score.
        bool isLed = resourceType == ResourceType.ResourceType_VideoStaveInternal && mode != BITShowMode_Branch;
        SetScrollEnable(mode != BITShowMode_Master && !isLed);
        enableMIDIPlay = mode != BITShowMode_Reserve0;
        enableSelectBeat = isEdited && !isLed;
        // An edited score is listened to when a video leads it, and then it can be neither
        // scrolled nor selected in. Without such a video the editor is the other way round:
        // scrolling and selecting on, listening off.
        setRecognizeEnable(mode is BITShowMode_Record or BITShowMode_Branch || (mode == BITShowMode_Editor && isLed));
        if (mode != BITShowMode_Master) TurnOffAllTrack();
        if (mode == BITShowMode_Record) Item.recongnizeMode = 0;
        controlContentNode.Active = isEdited;
        // Full width and two fifths of the height: 432 on a screen 1080 high.
        setStaveContentSize(new Vector2(ScreenResolution.width, 2f * ScreenResolution.height / 5));
    }

    public void Hidden()
    {
        Item.Forget();
        // This also turns scrolling on again.
        setInSyncFlag(false);
        inLiveFlag = false;
        // Must run before the object is switched off below, as it is skipped for an inactive
        // strip.
        if (Object.Active) Pause();
        // A practice has its own way of playing, and perhaps a metronome; the lesson's score goes on without them.
        curGameMode = GameMode.GameMode_Practice;
        sound.TurnMetronome(isMetronomeOn);
        enableAudioProcess = false;
        Object.Active = false;
    }

    public void onClose()
    {
        Hidden();
        // Comes after Hidden, so the listener finds the strip already off the screen.
        Item.removeCallback?.Invoke(this);
    }

    // The lesson's events

    bool HearsLesson => Object.Active && IsLoaded;

    public void BITPlay(BITEvent bitEvent, int curTime, bool isPlay, float bitSpeed)
    {
        if (!HearsLesson || bitEvent.obj is not BITEvent_Play play) return;
        Item.onPlayEventCallback?.Invoke(this, bitEvent, curTime, isPlay, bitSpeed);
        // Times are in milliseconds, the countdown in seconds; a negative result means the
        // countdown still runs. An event at 5000 with a countdown of 3 gives -2 at 6000 and 2 at
        // 10000. A negative curTime stands for the moment of the event itself.
        float played = (curTime < 0 ? 0 : (curTime - bitEvent.absoluteTime) / 1000f) - play.countdown;
        // The countdown does not move the strip. With x 0.25, 2 seconds played and a totalTime of
        // 100 it stands at 0.27.
        float progress = play.x + MathF.Max(0, played) / totalTime;

        // When the lesson stands still the strip is merely placed; in free play the time passed
        // says nothing about the position, so x alone counts.
        if (!isPlay) setPlayProgress(play.mode == BITPlayMode_FreePlay ? play.x : progress);
        else if (played < 0) CountdontWithTime(-played);
        else if (play.mode == BITPlayMode_FreePlay) LetPlayFreely();
        else
        {
            if (play.mode == BITPlayMode_StudentPlay) setRecognizeEnable(true);
            else if (progress == 0) Item.RewindIfOver();
            Play(false, progress, bitSpeed);
        }
    }

    void LetPlayFreely()
    {
        // Free play does not start the strip; it hands over scrolling, listening and the controls.
        setSpeed(1);
        SetScrollEnable(true);
        setRecognizeEnable(true);
        if (Item.curItemOperate != null) Item.curItemOperate.Object.Active = true;
    }

    public void BITPause(BITEvent? bitEvent, bool userPaused)
    {
        if (!HearsLesson) return;
        Pause();
        // An event of another kind sends the strip to the start. With no event at all it stays
        // where it is, and 0 is reported.
        float progress = bitEvent?.obj is BITEvent_Pause pause ? pause.x : 0;
        if (bitEvent != null) setPlayProgress(progress);
        Item.ReportPause(progress);
    }

    public void Move(BITEvent bitEvent, int curTime, bool isPlay)
    {
        // An event without moves is dropped here; an empty list gets through, so the live case
        // below tests the length.
        if (!HearsLesson || bitEvent.obj is not BITEvent_Scroll { children: { } moves }) return;
        if (isPlay && curTime < 0)
        {
            CountdownStop();
            // Ends an earlier replay, so that two of them do not pull at the strip at once.
            StopRoutines(nameof(Move));
            StartRoutine(replay.doScrollMove(moves), nameof(Move));
        }
        else if (isPlay) StartScrollDataMove(moves, bitEvent.absoluteTime, curTime);
        else if (!inLiveFlag) scrollToTime(moves, bitEvent.absoluteTime, curTime);
        else if (moves.Length > 0)
        {
            // A live strip that is not playing glides straight to the last place and skips those
            // between. Beyond Through the piece counts as over.
            Item.isGameOver = moves[^1].x > NotationItem.Through;
            GlideTo(moves[^1].x);
        }
    }

    public void PlaybackData(BITEvent bitEvent, int curTime, bool isPlay)
    {
        if (!HearsLesson) return;
        BITEventData_StaveData[] results = (bitEvent.obj as BITEvent_StaveData?)?.children;
        if (inLiveFlag && results != null)
        {
            // Live results are added to those already there; otherwise the event replaces the
            // whole set.
            foreach (BITEventData_StaveData result in results) setStaveData(new() { beatIndex = result.beatIndex, status = result.status });
            return;
        }
        clearStaveData(false);
        foreach (BITEventData_StaveData result in results ?? []) addStaveData(result.beatIndex, result.status);
        // During play the colours come as beats pass the cursor, where _collision calls
        // ShowStored.
        if (isPlay) return;
        ForVisibleBeats((slot, beat) =>
        {
            // After a seek, beats behind the cursor's beat may still show results from later on,
            // so they are painted with -1; those up to it show what is stored.
            if (beat > curBeatIndex) Paint(slot, beat, -1);
            else ShowStored(slot, beat);
        });
    }

    public void setStaveData(PracticeStaveData result)
    {
        // Stored as well as painted, so that a later ShowStored finds the same result.
        addStaveData(result.beatIndex, result.status);
        Paint(0, result.beatIndex, result.status);
    }

    public void DoEvent(BITEvent bitEvent, int curTime)
    {
        // Obeyed even while the strip is hidden, as is the change of track below; the choice of a
        // beat is not.
        if (bitEvent.obj is BITEvent_SetRecognize recognize) setRecognizeEnable(recognize.isTurn == 1);
        if (bitEvent.obj is not BITEvent_SetIndex choice) return;
        // A negative index leaves the track as it is.
        if (choice.index >= 0 && choice.index != curTrackIndex) _changeTrack(choice.index);
        if (!Object.Active) return;
        // After a seek the same event comes again: unlike a second tap it takes no marker away.
        setSelectedBeatIndex(-1);
        setSelectedBeatIndex(choice.beatIndex);
    }
}
