/*
 * Lets a lesson show, play, pause and close a fish practice through the calls it uses for its
 * resources. Show places the view and loads a resource when its id changes, and the BIT calls pass
 * on to BranchPlay and BranchPause. OpenBranch is the other way in, for a practice that holds the
 * lesson: it settles who is playing, then the video, then the shared PlayData. The strip's object
 * is switched on and off together with the view's own.
 */
using CSNotation;
using static CSAppScripts.ResourceType;

namespace CSGames;

// The practice as a view of a lesson. Its score always comes from the material, never from the resource.
public abstract partial class FishPractice : IBITResourceObject
{
    [NotCopied] public onPlayCallBack playCallback;
    [NotCopied] public onPauseCallBack pauseCallback;
    [NotCopied] public bool inBranchTimeline;
    protected string lessonId;
    /// <summary>-1 for a view that is no resource of a lesson.</summary>
    protected int resourceId;
    protected int practiceMode;

    BITResource _curBITResource;
    onResRemoveCallBack removeCallback;

    /// <summary>
    /// Any practiceMode but 0 counts as a transfer.
    /// </summary>
    protected bool bInTransfer => practiceMode != 0;
    public HeldPractice Held { get; } = new();

    public bool isShowing() => Object.Active;
    public SceneObject GetGameObject() => Object;
    public BITResource GetBITResource() => _curBITResource;

    public void ShowEvent(SceneObject parent, BITResource bitResource, BITShowMode mode, BITEvent showEvent) =>
        Show(parent, bitResource, mode);

    /// <summary>
    /// Loads only when the id changes; the first call does so too, as no resource is held yet.
    /// Showing the same resource again just moves the view to its parent and sets the score text to
    /// 0, unless the mode is Editor or Master, which also lays it out anew.
    /// </summary>
    public void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        if (bitResource == null) return;
        Appear(parent);
        scoreText.Value = "0";
        if (_curBITResource?.id != bitResource.id)
        {
            _curBITResource = bitResource;
            if (bitResource.type is ResourceType_DrumStave or ResourceType_DrumStavePractice)
            {
                // Before resetShowStyle below, which uses staveHeight for the height of the view.
                TakeHeight(bitResource);
                log("BgtFile___________" + LessonUtil.findBgtPath(ScoreMedia.Of(bitResource).Score));
            }
            Strip.setData(jsonData);
            isTeacherPlayMode = false;
        }
        else if (mode is not (BITShowMode.BITShowMode_Editor or BITShowMode.BITShowMode_Master)) return;
        // A new resource gets here in any mode, and all but Editor are laid out as MasterTimeLine.
        resetShowStyle(mode == BITShowMode.BITShowMode_Editor ? NSShowStyle.Editor : NSShowStyle.MasterTimeLine);
    }

    protected void Appear(SceneObject parent)
    {
        Object.setParent(parent);
        Object.Active = Strip.Object.Active = true;
    }

    /// <summary>
    /// Show type 7 takes 220, while other types, and data that is neither kind of stave, take 300.
    /// </summary>
    protected void TakeHeight(BITResource resource) =>
        staveHeight = resource.data is StaveData { show_type: 7 } or VideoStaveData { show_type: 7 } ? 220 : 300;

    /// <summary>
    /// Pauses while the objects are still active, then undoes what Appear switched on.
    /// </summary>
    public void Hidden()
    {
        BranchPause();
        Object.Active = Strip.Object.Active = false;
    }

    public void onClose()
    {
        Hidden();
        removeCallback?.Invoke(this);
    }

    /// <summary>
    /// The lesson's time and speed are not used: the strip plays from its own position.
    /// </summary>
    public void BITPlay(BITEvent bitEvent, int curTime, bool isPlay, float bitSpeed) => BranchPlay();
    public void BITPause(BITEvent? bitEvent, bool userPaused) => BranchPause();
    public void PlaybackData(BITEvent bitEvent, int curTime, bool isPlay) => log("PlaybackData");
    // A practice is not scrolled or pointed at by the lesson; its strip stays where the child has left it.
    public void Move(BITEvent bitEvent, int curTime, bool isPlay) { }
    public void DoEvent(BITEvent bitEvent, int curTime) { }

    // An editor's buttons

    public void registerRemoveCallback(SceneObject closeObj, onResRemoveCallBack callback) => removeCallback = callback;

    public void registerOpreateCallback(SceneObject oprateObj, ItemOperate itemOperate,
        onResRemoveCallBack callback, onRecognizeClickCallback callback1)
    {
        // Kept before the null check, so that onClose can report the removal even when there are
        // no operate buttons.
        removeCallback = callback;
        if (itemOperate == null) return;
        itemOperate.addToItem(Object, ResourceType_Stave, 1, 1, 1, 0, 0, 0);
        ClickListener.Get(itemOperate.removeObj).onClick = _ => onClose();
        ClickListener.Get(itemOperate.playObj).onClick = _ => onPlayClick();
        ClickListener.Get(itemOperate.recognizeObj).onClick = _ => callback1?.Invoke(this, ResourceType_Stave, 2);
    }

    public void onPlayClick()
    {
        // One button for both ways. On a pause the progress is read after the strip has stopped,
        // and on a play before it starts, so the host receives the position at which the change
        // happens.
        if (Strip.IsBusy)
        {
            Strip.Pause();
            pauseCallback?.Invoke(this, Strip.Progress);
            return;
        }
        playCallback?.Invoke(this, 1, 1, Strip.Progress, 0);
        Strip.Play();
    }

    // As a practice that holds the lesson

    /// <param name="rule">Lock mode, plays and grade.</param>
    protected void OpenBranch(BITResource resource, in BITEvent bitEvent, int[] rule, int historyPassedTime)
    {
        // Decided first, because the held rule, the sound and the loading of the video all follow
        // from it. A demonstration holds no rule and lets the video be heard; for a child's play
        // the video is muted.
        isTeacherPlayMode = bitEvent.Branch.subType != BITEventType.BITEventType_Play;
        Held.Take(isTeacherPlayMode ? null : rule, historyPassedTime);
        _videoPlayer.setMuteAudio(!isTeacherPlayMode);
        (lessonId, resourceId) = (LessonData.Instance.getCurrentLessonId(), resource?.id ?? 0);
        // Offset and height must be known before initVideo, which loads the film with
        // videoOffsetTime and sets its lower edge at staveHeight. A null resource skips this and
        // leaves resourceId at 0.
        if (resource?.type == ResourceType_DrumStavePractice)
        {
            ScoreMedia media = ScoreMedia.Of(resource);
            videoOffsetTime = media.VideoOffset;
            TakeHeight(resource);
            initVideo(media.Video);
        }
        // PlayData is shared, so the beats of an earlier practice would otherwise stay in the
        // list.
        PlayData.Instance.play_beats_status_arr.Clear();
        PlayData.Instance.id = UploadChain.Text(resourceId);
    }
}
