/*
 * Turns clicks on a lesson item's buttons into starts, stops and callbacks for a scrolling score.
 * Attach stores the listeners and wires the buttons; a play click then either runs the view itself
 * or, when a student is heard in a live class, only sends callbacks and leaves the view unstarted.
 * View and item refer to each other: the item reads IsLive, IsPlaying and Progress, while the view
 * writes isGameOver, the sync flag and the recognition mode here. An ended score is rewound at its
 * next start through RewindIfOver.
 */
using CSAppScripts;
using CSUtils;
using StgUtils;

namespace CSNotation;

public delegate void OnPlayEventCallback(IBITResourceObject resObject, BITEvent bitEvent, int curTime, bool isPlay, float speed);
public delegate void OnPauseEventCallback(IBITResourceObject resObject, BITEvent bitEvent, float xPercent);
public delegate void OnGameOverEventCallback(IBITResourceObject resObject);
public delegate void OnClearDataEventCallback(IBITResourceObject resObject);

/// <summary>A scrolling score in a lesson, as its item's buttons drive it.</summary>
public interface INotationView : IBITResourceStaveObject
{
    NotationItem Item { get; }
    bool IsLive { get; }
    bool IsPlaying { get; }
    float Progress { get; }
    /// <summary>
    /// A view without a speed of its own reports 1, normal speed, to playCallback.
    /// </summary>
    float Speed => 1;
    void Log(string text) => CLog.i(nameof(NotationItem), text);
    /// <summary>At once, without a countdown.</summary>
    void StartRun();
    void StopRun();
    void Reset();
}

/// <summary>What a scrolling score is to a lesson and a live class, whatever its notation: its buttons and who hears of it.</summary>
/// <param name="kind">Reported with the recognize button.</param>
public sealed class NotationItem(INotationView view, ResourceType kind)
{
    const string tag = nameof(NotationItem);
    /// <summary>Scrolled further than this, the score counts as played.</summary>
    public const float Through = 0.996f;

    /// <summary>
    /// The callbacks may stay null, as they are called through ?. here and in NotationResourceView.
    /// </summary>
    public onStaveDataCallBack staveDataCallback;
    public onSetIndexCallBack setIndexCallback;
    public onPlayCallBack playCallback;
    public onPauseCallBack pauseCallback;
    public onScrollCallBack scrollCallback;
    public onEndCallBack endCallback;
    public onResRemoveCallBack removeCallback;
    public onRecognizeClickCallback recognizeClickCallback;
    public OnPlayEventCallback onPlayEventCallback;
    public OnPauseEventCallback onPauseEventCallback;
    public OnGameOverEventCallback onGameOverEventCallback;
    public OnClearDataEventCallback onClearDataEventCallback;

    public ItemOperate curItemOperate;
    /// <summary>0 stopped, 1 playing, 2 loading.</summary>
    public int playStatus;
    /// <summary>0 the teacher is heard, 1 a student, 2 nobody.</summary>
    public int recongnizeMode = 2;
    public bool inSyncByStudentFlag, isGameOver;

    /// <summary>A student plays, and the score follows them.</summary>
    public bool FollowsStudent => recongnizeMode == 1 && inSyncByStudentFlag;

    public void Attach(ItemOperate buttons, onResRemoveCallBack removed, onRecognizeClickCallback recognizeClicked)
    {
        (removeCallback, recognizeClickCallback) = (removed, recognizeClicked);
        // Without buttons the two callbacks above are still kept, so that closing the view can be
        // reported.
        if (buttons == null) return;
        Replace(buttons);
        buttons.addToItem(view.GetGameObject(), ResourceType.ResourceType_Stave, 1, 1, 1, 0, 0, 0);
        ClickListener.Get(buttons.removeObj).onClick = _ => view.onClose();
        ClickListener.Get(buttons.playObj).onClick = _ => onPlayClick();
        ClickListener.Get(buttons.recognizeObj).onClick = _ => onRecognizeClick();
    }

    public void Replace(ItemOperate buttons)
    {
        // Attaching the same buttons again must not take them off the screen, so they are removed
        // just when a different set comes.
        if (curItemOperate != null && curItemOperate != buttons) curItemOperate.Object.removeFromParent();
        curItemOperate = buttons;
        setPlayStatus(0);
    }

    /// <summary>
    /// Records the state and shows it on the buttons if there are some. It neither starts nor stops
    /// the score, so callers do that themselves.
    /// </summary>
    public void setPlayStatus(int status)
    {
        view.Log("setPlayStatus____________________" + status);
        playStatus = status;
        if (curItemOperate != null) curItemOperate.setPlayStatus(status);
    }

    /// <summary>As before it was shown.</summary>
    public void Forget()
    {
        setPlayStatus(0);
        (recongnizeMode, inSyncByStudentFlag, isGameOver) = (2, false, false);
    }

    public void onPlayClick()
    {
        CLog.i(tag, $"OnPlayClick______ inLive {view.IsLive} Recgz: {recongnizeMode} inSync {inSyncByStudentFlag}"
            + $"  isRun: {view.IsPlaying}  isGameOver {isGameOver}");
        if (view.IsLive && recongnizeMode == 1)
        {
            AskStudent();
            return;
        }
        if (view.IsPlaying)
        {
            view.StopRun();
            // Progress is read after the stop, so StopRun must leave the score where it stands.
            if (!view.IsLive) pauseCallback?.Invoke(view, view.Progress);
        }
        else
        {
            // Comes before Progress is read, or the callback would report the old end instead of
            // the rewound position.
            RewindIfOver();
            if (view.IsLive) onClearDataEventCallback?.Invoke(view);
            else playCallback?.Invoke(view, view.Speed, 1, view.Progress, 0);
            view.StartRun();
        }
        // Asks the view instead of assuming success: a StartRun that did nothing leaves the button
        // on stopped.
        setPlayStatus(view.IsPlaying ? 1 : 0);
    }

    /// <summary>The score itself waits for the event that the class answers with.</summary>
    void AskStudent()
    {
        // The student's run is followed already, so this click asks for a pause. The flag changes
        // through setInSyncFlag, not here.
        if (inSyncByStudentFlag)
        {
            pauseCallback?.Invoke(view, view.Progress);
            return;
        }
        RewindIfOver();
        playCallback?.Invoke(view, view.Speed, 1, view.Progress, 0);
        onClearDataEventCallback?.Invoke(view);
    }

    public void RewindIfOver()
    {
        if (isGameOver) view.Reset();
        isGameOver = false;
    }

    public void onRecognizeClick()
    {
        CLog.i(tag,
            $"onRecognizeClick isRun: {view.IsPlaying} isGameOver: {isGameOver} recongnizeMode: {recongnizeMode} playStatus: {playStatus}");
        // A student's run is known from playStatus, the teacher's from the view; with mode 2
        // nothing is busy. For example, mode 0 with a playing score that is not over only logs,
        // while the same score after its end lets the click through.
        bool isBusy = recongnizeMode == 1 ? playStatus == 1 : recongnizeMode == 0 && view.IsPlaying;
        if (isBusy && !isGameOver) CLog.i(tag, "不可切换识别状态！！！");
        else recognizeClickCallback?.Invoke(view, kind, recongnizeMode);
    }

    public void ReportPause(float progress)
    {
        if (view.GetBITResource() is not { } resource) return;
        const BITEventType pause = BITEventType.BITEventType_Pause;
        var payload = new BITEvent_Pause { type = pause, resourceId = resource.id, x = progress };
        onPauseEventCallback?.Invoke(view, new BITEvent { type = pause, resourceId = resource.id, obj = payload }, progress);
    }

    /// <summary>
    /// Expects the caller to have set isGameOver. Listeners get a pause at progress 1 first, then
    /// the end of the game.
    /// </summary>
    public void ReportLiveEnd()
    {
        ReportPause(1);
        onGameOverEventCallback?.Invoke(view);
        setPlayStatus(0);
    }
}
