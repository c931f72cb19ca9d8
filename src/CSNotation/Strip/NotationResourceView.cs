/*
 * Connects a notation's strip to the lesson's events, live classes, a countdown and a video.
 * Events come in through BITPause, Move, PlaybackData and DoEvent and become calls to the abstract
 * strip members; what the strip reports goes out through the item's callbacks with this view as
 * sender. inLiveMode decides whether scrolling jumps or glides and whether results are accepted. A
 * practice starts with CountdonwStart, which leads to StartWithVideo and so to StartRun and the
 * film; initVideo has to come before that for the film to play.
 */
using System.Globalization;
using com.quorble.BGT;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace CSNotation;

/// <summary>
/// A scrolling score in a lesson, with a teaching video, a countdown and its points. On the main timeline it follows the lesson's
/// events; as a branch it is a practice with a result and a pass rule. A notation says how its strip does each of these things.
/// </summary>
public abstract partial class NotationResourceView : ResourceView, INotationView
{
    /// <summary>
    /// Shared by all views and not constant: a new value counts from the next BranchPlay on.
    /// </summary>
    public static int COUNTDOWN_TIME = 4;

    [TemplateField] protected SceneObject countdownContentNode, scoreNode, _videoPlayerNode;
    [TemplateField] protected Text countdownText, scoreText;
    [TemplateField] protected BITVideoPlayer _videoPlayer;

    /// <summary>0 outside live classes; from 2 on the class drives the score, and with 3 this side may scroll it.</summary>
    [NotCopied] public int inLiveMode;
    /// <summary>A demonstration: every beat is right and nothing is posted.</summary>
    [NotCopied] public bool isTeacherPlayMode;
    /// <summary>Milliseconds of the video at which the score begins.</summary>
    protected float videoOffsetTime;
    /// <summary>
    /// Set from the result of loading the film; while it is false, the score starts without one.
    /// </summary>
    protected bool hasVideo;
    protected readonly ScrollReplay replay;
    StripCountdown countdown;

    protected NotationResourceView(ResourceType kind)
    {
        // The item only keeps the reference at this point and calls nothing on the half-built
        // view.
        Item = new NotationItem(this, kind);
        replay = new ScrollReplay(setPlayProgress);
    }

    [NotCopied] public NotationItem Item { get; }
    /// <summary>
    /// Mode 1 is not live in this sense, although Move already glides for it.
    /// </summary>
    public bool IsLive => inLiveMode > 1;
    public bool isCountingDown => Countdown.IsCounting;
    /// <summary>
    /// Made on first use, because it needs the template's node and text, which the constructor
    /// cannot count on.
    /// </summary>
    protected StripCountdown Countdown => countdown ??= new StripCountdown(this, countdownContentNode, countdownText);

    // The strip

    public abstract bool IsPlaying { get; }
    public abstract float Progress { get; }
    public abstract void StartRun();
    public abstract void StopRun();
    public abstract void Reset();
    public abstract void setPlayProgress(float value);
    public abstract void setRecognizeEnable(bool enable);
    /// <summary>Keeps a result of a live class for when its beat is seen.</summary>
    public abstract void addStaveData(int beatIndex, int status, int trackIndex);
    public abstract void clearStaveData(bool isClearStave);
    public abstract void showBeatNodeStatus();
    protected abstract Slider ScrollSlider { get; }
    protected abstract void AllowScroll(bool allowed);
    protected abstract void Paint(int status, int beatIndex, int trackIndex);
    protected abstract void Select(int trackIndex, int beatIndex);

    /// <summary>
    /// Listeners know this view and not the strip inside it, so the sender is replaced.
    /// </summary>
    protected void OnStaveDataCallBack(IBITResourceObject resObject, int beatIndex, int status, int gameScore, int mode) =>
        Item.staveDataCallback?.Invoke(this, beatIndex, status, gameScore, mode);

    protected void OnSetIndexCallback(IBITResourceObject resObject, int index, int beatIndex) =>
        Item.setIndexCallback?.Invoke(this, index, beatIndex);

    protected void OnGameScoreUpdate(GameScore gameScore) =>
        scoreText.Value = gameScore.curTotalScore.ToString(CultureInfo.InvariantCulture);

    /// <summary>
    /// During a run each scroll is passed on. At rest it matters just in a live class: the stored
    /// results are painted again, and with mode 3, unless a student is followed, the scroll is
    /// passed on too.
    /// </summary>
    protected void OnScrollCallback(IBITResourceObject resObject, float x, float y)
    {
        if (!IsPlaying)
        {
            if (!IsLive) return;
            showBeatNodeStatus();
            if (inLiveMode != 3 || Item.FollowsStudent) return;
            // Assigned both ways: 0.997 marks the score as over, and scrolling back to 0.5 takes
            // that back, so the next start does not rewind.
            Item.isGameOver = x > NotationItem.Through;
        }
        Item.scrollCallback?.Invoke(this, x, y);
    }

    protected override void OnFrame()
    {
        // A run moves the score itself; replayed scrolling would pull it elsewhere.
        if (!IsPlaying) replay.Step();
    }

    // Who listens

    public void registerStaveDataCallback(onStaveDataCallBack callback) => Item.staveDataCallback = callback;
    public void registerSetIndexCallback(onSetIndexCallBack callback) => Item.setIndexCallback = callback;
    public void registerScrollCallback(onScrollCallBack callback) => Item.scrollCallback = callback;

    public override void registerRemoveCallback(SceneObject closeObj, onResRemoveCallBack callback)
    {
        base.registerRemoveCallback(closeObj, callback);
        Item.removeCallback = callback;
    }

    public override void registerOpreateCallback(
        SceneObject oprateObj, ItemOperate itemOperate, onResRemoveCallBack callback, onRecognizeClickCallback callback1) =>
        Item.Attach(itemOperate, callback, callback1);

    // The lesson's events

    public override void Hidden()
    {
        // Ends the countdown, the run, the film and the replay before the state they use is reset.
        if (IsRunning) BranchPause();
        Item.Forget();
        // Forget has cleared the flag already; this call also gives the user scrolling back.
        setInSyncFlag(false);
        inLiveMode = 0;
        setRecognizeEnable(false);
        base.Hidden();
    }

    public override void onClose()
    {
        // Hidden comes first, so the listener finds the view reset. The remove callback outlasts
        // Forget.
        Hidden();
        Item.removeCallback?.Invoke(this);
    }

    public override void BITPause(BITEvent? bitEvent, bool userPaused)
    {
        if (IsRunning) BranchPause();
        // Reported even when the view is not running; without a pause payload, or without an
        // event, the position is 0.
        Item.ReportPause(bitEvent?.obj is BITEvent_Pause pause ? pause.x : 0);
    }

    public override void Move(BITEvent bitEvent, int curTime, bool isPlay)
    {
        if (!IsRunning || bitEvent is not { type: BITEventType.BITEventType_Scroll, obj: BITEvent_Scroll scroll }) return;
        // While the lesson plays, the moves are replayed on its clock. Otherwise mode 0 jumps to
        // the place that belongs to curTime, and higher modes glide to the last move; an empty
        // list then does nothing.
        if (isPlay) StartScrollDataMove(scroll.children, bitEvent.absoluteTime, curTime);
        else if (inLiveMode < 1) setPlayProgress(ScrollReplay.ProgressAt(scroll.children, bitEvent.absoluteTime, curTime));
        else if (scroll.children is [.., var last]) GlideTo(last.x);
    }

    public virtual void StartScrollDataMove(BITEventData_Move[] moves, int eventTime, int curTime) =>
        replay.Start(moves, eventTime, curTime);

    void GlideTo(float progress)
    {
        // Judged by the target and at once, not when the glide arrives: a glide to 1 marks the
        // score as over straight away.
        Item.isGameOver = progress > NotationItem.Through;
        Slider slider = ScrollSlider;
        // A glide still under way would fight the new one over the slider.
        Tween.Kill(slider);
        Tween.Value(() => slider.Value, value => slider.Value = value, progress, 0.4f, slider);
    }

    public override void PlaybackData(BITEvent bitEvent, int curTime, bool isPlay)
    {
        if (!IsRunning || !IsLive || bitEvent.obj is not BITEvent_StaveData { children: { } results }) return;
        foreach (BITEventData_StaveData result in results)
            setStaveData(new PracticeStaveData { beatIndex = result.beatIndex, status = result.status, trackIndex = result.trackIndex });
    }

    public override void DoEvent(BITEvent bitEvent, int curTime)
    {
        // A beatIndex of -1 means no choice and is passed over.
        if (bitEvent.obj is BITEvent_SetIndex { beatIndex: not -1 } choice && IsRunning)
        {
            // After a seek the same event comes again: unlike a second tap it takes no marker away.
            Select(choice.index, -1);
            Select(choice.index, choice.beatIndex);
        }
        // Unlike a choice of beat, this applies even when the view is not running; values other
        // than 1 turn recognition off.
        if (bitEvent.obj is BITEvent_SetRecognize recognize) setRecognizeEnable(recognize.isTurn == 1);
    }

    // Live classes

    public void setInLiveMode(int mode)
    {
        Log($"inLiveMode={mode}");
        inLiveMode = mode;
    }

    public void setRecognizeMode(int mode)
    {
        Log($"setRecognizeMode____________________{mode}");
        Item.recongnizeMode = mode;
    }

    /// <summary>
    /// Takes the place of the interface's default, so the item's messages also carry the concrete
    /// notation's type name.
    /// </summary>
    public void Log(string text) => CLog.E(GetType().Name, GetType().Name + " " + text);

    public void setInSyncFlag(bool b)
    {
        Log($"setInSyncFlag_________________{b}");
        Item.inSyncByStudentFlag = b;
        // While the student leads, the user may not scroll the score away from them.
        AllowScroll(!b);
    }

    public void setStaveData(PracticeStaveData data)
    {
        // Stored as well as painted, because a beat out of view can be painted only later, from
        // the stored result.
        addStaveData(data.beatIndex, data.status, data.trackIndex);
        Paint(data.status, data.beatIndex, data.trackIndex);
    }

    // Countdown and video

    public virtual void CountdonwStart(int countTime) => Countdown.Start(countTime, StartWithVideo);
    public void CountdownStop() => Countdown.Stop();

    protected void StartWithVideo()
    {
        StartRun();
        if (hasVideo) _videoPlayer.Play();
    }

    /// <summary>
    /// Set videoOffsetTime and isTeacherPlayMode first, since both are read here. The film is heard
    /// only in a demonstration; in a practice it is mute.
    /// </summary>
    public virtual void initVideo(string videoUrl) =>
        hasVideo = _videoPlayer.LoadPracticeFilm(videoUrl, videoOffsetTime, mute: !isTeacherPlayMode);
}
