/*
 * Puts the staff layer into a lesson, either as a view for editing and teaching or as a judged
 * practice in a branch. `Show` and `ShowAsBranchTimeline` load a resource and then choose the
 * layer's game mode and which nodes are visible. The lesson's events arrive in `BITPlay`,
 * `BITPause` and `StartScrollDataMove` and become playing, halting or a new position. Playing
 * state and progress are asked of `mnLayer`, which reports back through the callbacks set in
 * `OnCreated` and ends a run in `OnGameOver`.
 */
using CSAppScripts;
using CSNotation;
using StageEngine;

/// <summary>The five-line staff in a lesson, with or without a teaching video.</summary>
public sealed partial class MusicalNotationBIT() : NotationResourceView(ResourceType.ResourceType_MusicalNotation), IRestartablePractice
{
    public enum MNShowStyle { BranchTimeLine, MasterTimeLine, Editor }

    public MusicalNotationLayer mnLayer;
    /// <summary>
    /// The replay of moves begun by `StartScrollDataMove` at a negative time, kept so that the next
    /// one can stop it.
    /// </summary>
    Routine quickScroll;

    public static MusicalNotationBIT Create() => Make<MusicalNotationBIT>("Prefabs/MusicalNotation/MusicalNotationBIT");

    protected override void OnCreated()
    {
        mnLayer.isAlone = false;
        mnLayer.onGameOver = OnGameOver;
        mnLayer.onGameScoreUpdate = OnGameScoreUpdate;
        mnLayer.setIndexCallback = OnSetIndexCallback;
        mnLayer.scrollCallback = OnScrollCallback;
        mnLayer.staveDataCallback = OnStaveDataCallBack;
    }

    /// <summary>
    /// Editors, and whoever drives the view without a resource, may tap and push the score; a lesson has chosen its mode by now.
    /// </summary>
    protected override void OnFirstFrame()
    {
        if (IsLive || showMode is BITShowMode.BITShowMode_Master or BITShowMode.BITShowMode_Branch) return;
        mnLayer.setPlayMode(MNPlayMode.AudioProcess);
        mnLayer.setGameMode(MNGameMode.Play);
        mnLayer.setGameMode(MNGameMode.BITEditor);
    }

    /// <summary>
    /// `ResultData` is a singleton, so a callback left in it would outlast this view.
    /// </summary>
    protected override void OnDestroyed() => ResultData.Instance.onClosePanelCallback = null;

    // Showing

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        if (bitResource == null) return;
        Item.isGameOver = false;
        // Both are read before `base.Show`, as they describe the state this call found. An equal
        // id is not enough: in a live lesson, or after a branch, which has its own layout, the
        // score is loaded again.
        bool wasActive = Object.Active, isSame = _curBITResource?.id == bitResource.id && inLiveMode < 1 && !inBranchTimeline;
        base.Show(parent, bitResource, mode);
        if (isSame)
        {
            // A view that stayed visible keeps its position, one that was hidden starts from the
            // beginning; both lose the colours of judged beats.
            if (!wasActive) setPlayProgress(0);
            mnLayer.resetBeatsColor();
            if (mode is BITShowMode.BITShowMode_Editor or BITShowMode.BITShowMode_Master) resetShowStyle(StyleOf(mode));
            return;
        }
        resourceId = bitResource.id;
        ScoreMedia media = ScoreMedia.Of(bitResource);
        Load(LessonUtil.findBgtPath(media.Score), media.Backing, BackgroundOf(bitResource));
        mnLayer.Object.setPositionOffsetBottom(IsLive ? 0 : RoomBelow(bitResource));
        if (IsLive) Object.setPositionOffsetTop(250);
        // The view may have shown a practice before. Its end would lead on from there.
        mnLayer.isTeacherPlayMode = isTeacherPlayMode = inBranchTimeline = false;
        // A live view is judged like a branch whatever `mode` says. Its style still follows
        // `mode`, so the video and the score display stay hidden.
        resetShowMode(IsLive ? BITShowMode.BITShowMode_Branch : mode);
        resetShowStyle(StyleOf(mode));
    }

    /// <summary>
    /// Does not give `BranchTimeLine`, not even for the branch mode; only `ShowAsBranchTimeline`
    /// sets that.
    /// </summary>
    static MNShowStyle StyleOf(BITShowMode mode) =>
        mode == BITShowMode.BITShowMode_Editor ? MNShowStyle.Editor : MNShowStyle.MasterTimeLine;

    /// <param name="pMode">0 for an ordinary branch, 1 and 2 where a host leads from practice to practice.</param>
    public void ShowAsBranchTimeline(
        SceneObject parent, BITResource staveResource, BITEvent bitEvent,
        OnBranchBackCallBack backCallback, int pMode, int historyPassedTime)
    {
        practiceMode = pMode;
        // When `OpenBranch` returns false, loading, layout and the clearing of play data are
        // skipped, and only mode and style are set again.
        if (OpenBranch(parent, staveResource, bitEvent, backCallback, historyPassedTime))
        {
            ScoreMedia media = ScoreMedia.Of(staveResource);
            mnLayer.isTeacherPlayMode = isTeacherPlayMode;
            videoOffsetTime = media.VideoOffset;
            initVideo(media.Video);
            Load(media.Score, media.Backing, "");
            // Has to follow `initVideo`, which sets a flat 390; here the resource's `show_type`
            // decides between 290 and 390.
            if (hasVideo) mnLayer.Object.setPositionOffsetBottom(RoomBelow(staveResource));
            // Two staves leave no room above them. The video has some in its corner.
            scoreNode.setPositionY(hasVideo ? RoomBelow(staveResource) - Rect.Size.y - 20 : -38);
            // The beats of a practice that was left would be sent as this one's.
            PlayData.Instance.resetPlayInfo();
            PlayData.Instance.id = resourceId.ToString(System.Globalization.CultureInfo.InvariantCulture);
        }
        // Follows the loading because branch mode also starts the ear, which `Load` has opened.
        resetShowMode(BITShowMode.BITShowMode_Branch);
        resetShowStyle(MNShowStyle.BranchTimeLine);
    }

    /// <summary>
    /// A practice without an event of the lesson: `PlainPractice` takes its place, and no time has
    /// passed yet.
    /// </summary>
    public void ShowAsPassPractice(SceneObject parent, BITResource staveResource, OnBranchBackCallBack backCallback, int pMode) =>
        ShowAsBranchTimeline(parent, staveResource, PlainPractice, backCallback, pMode, 0);

    /// <summary>
    /// `HistoryPassedTime` counts only together with an event; without one the practice begins at
    /// zero.
    /// </summary>
    protected override void ShowAsPractice(BranchVisit visit)
    {
        if (visit.Event is { } bitEvent)
            ShowAsBranchTimeline(visit.Parent, visit.Resource, bitEvent, visit.Back, visit.Mode, visit.HistoryPassedTime);
        else ShowAsPassPractice(visit.Parent, visit.Resource, visit.Back, visit.Mode);
    }

    public void initData(string bgtPath, string backAudioPath, string videoPath)
    {
        // The score comes first; `initVideo` then moves the layer's lower edge to make room for
        // the video.
        Load(bgtPath, backAudioPath, "");
        initVideo(videoPath);
    }

    void Load(string score, string backing, string background)
    {
        // The accompaniment is a track of the ear, which the lesson's views share.
        mnLayer.initAudioProcess();
        mnLayer.initData(score, backing, background);
        // The layer's own `Reset`, not the one of this view, so the video is not moved.
        mnLayer.Reset();
    }

    public override void initVideo(string videoUrl)
    {
        base.initVideo(videoUrl);
        // `hasVideo` is asked only after the base class has taken the new address.
        mnLayer.Object.setPositionOffsetBottom(hasVideo ? 390 : 0);
    }

    static string BackgroundOf(BITResource resource) =>
        (resource.data is StaveData plain ? plain.original_url : (resource.data as VideoStaveData?)?.original_url) is { Length: > 0 } url
            ? FileOf(url)
            : "";

    /// <summary>What the staff leaves to the video.</summary>
    static float RoomBelow(BITResource resource) =>
        resource.data is StaveData { show_type: not 5 } or VideoStaveData { show_type: not 5 } ? 290 : 390;

    public void resetShowMode(BITShowMode mode)
    {
        // The index -1 selects no beat, so a selection made in the former mode does not carry
        // over.
        mnLayer.setSelectedBeatIndex(0, -1);
        // The choice decides about judging: under `BITMaster` and `BITEditor` the layer counts as
        // only shown and takes every beat as right, under `BITBranch` it judges.
        mnLayer.setGameMode(mode switch
        {
            BITShowMode.BITShowMode_Master => MNGameMode.BITMaster,
            BITShowMode.BITShowMode_Branch => MNGameMode.BITBranch,
            _ => MNGameMode.BITEditor,
        });
        // A branch switches the ear on and a master switches it off. For other modes it stays as
        // it was.
        if (mode is BITShowMode.BITShowMode_Master or BITShowMode.BITShowMode_Branch)
            setRecognizeEnable(mode == BITShowMode.BITShowMode_Branch);
        if (inLiveMode == 3) AllowScroll(true);
    }

    /// <summary>
    /// Video and score display belong to `BranchTimeLine` alone, and the latter is also hidden
    /// while the teacher plays. `Editor` and `MasterTimeLine` therefore look the same here.
    /// </summary>
    public void resetShowStyle(MNShowStyle style)
    {
        _videoPlayerNode.Active = style == MNShowStyle.BranchTimeLine && hasVideo;
        scoreNode.Active = style == MNShowStyle.BranchTimeLine && !isTeacherPlayMode;
    }

    public void setBackgroundAlpha(float alpha) => mnLayer.Object.getChildByName("Bg").setAlpha(alpha);

    // The lesson's events

    public override void BITPlay(BITEvent bitEvent, int curTime, bool isPlay, float bitSpeed)
    {
        var play = bitEvent.obj is BITEvent_Play payload ? payload : default;
        // Seconds since the score should have begun, negative during the countdown. With an event
        // at 10000 ms and a countdown of 3, a `curTime` of 11000 gives 1 - 3 = -2, so two seconds
        // are left to count; 14000 gives 1. A negative `curTime` is taken as the very moment of
        // the event.
        float sinceStart = (curTime < 0 ? 0 : (curTime - bitEvent.absoluteTime) / 1000f) - play.countdown;
        // A lesson that stands still is only moved to its place. `x` is a share of the whole
        // score: from 0.2, 1 second of a `totalTime` of 50 leads to 0.22. During the countdown it
        // stays at `x`.
        if (!isPlay) setPlayProgress(sinceStart > 0 ? play.x + sinceStart / mnLayer.totalTime : play.x);
        else if (sinceStart < 0 && !IsLive) CountdonwStart((int)-sinceStart);
        // A lesson that goes on repeats what it told long ago. A score that was hidden or has ended since stays as it is.
        else if (IsRunning && (IsLive || sinceStart < 1 || Progress < NotationItem.Through)) Play();
        // Told in every case, also when nothing was started or moved above.
        Item.onPlayEventCallback?.Invoke(this, bitEvent, curTime, isPlay, bitSpeed);
    }

    public override void BITPause(BITEvent? bitEvent, bool userPaused)
    {
        // The strip takes the position stored in the event before the base class handles the
        // pause. Without such a payload it stays where it is.
        if (IsRunning && bitEvent?.obj is BITEvent_Pause pause) setPlayProgress(pause.x);
        base.BITPause(bitEvent, userPaused);
    }

    /// <summary>
    /// From time zero on the base class does the moves. At a negative time they are replayed here,
    /// and the countdown and an earlier replay are stopped first, since either could still act on
    /// the same strip.
    /// </summary>
    public override void StartScrollDataMove(BITEventData_Move[] moves, int eventTime, int curTime)
    {
        if (curTime >= 0)
        {
            base.StartScrollDataMove(moves, eventTime, curTime);
            return;
        }
        CountdownStop();
        if (quickScroll != null) StopRoutine(quickScroll);
        quickScroll = StartRoutine(replay.doScrollMove(moves));
    }

    // The strip

    public override bool IsPlaying => mnLayer.IsRun == 1;
    public override float Progress => mnLayer.getPlayProgress();
    protected override Slider ScrollSlider => mnLayer.scrollSlider;

    /// <summary>
    /// `BITPlay` may ask again and again while a lesson runs; a strip that is already running is
    /// left alone.
    /// </summary>
    public void Play()
    {
        if (!IsPlaying) mnLayer.Play();
    }

    public void Pause() => mnLayer.Pause();
    public override void StartRun() => Play();
    public override void StopRun() => Pause();

    public override void Reset()
    {
        mnLayer.Reset();
        // The video goes back to its offset, not to its beginning.
        if (hasVideo) _videoPlayer.Seek(videoOffsetTime);
    }

    public override void setPlayProgress(float value) => mnLayer.setPlayProgress(value);
    public override void setRecognizeEnable(bool enable) => mnLayer.setRecognizeEnable(enable);
    protected override void AllowScroll(bool allowed) => mnLayer.setEnableScroll(allowed);
    protected override void Paint(int status, int beatIndex, int trackIndex) =>
        mnLayer.changeBeatNodeColor(status, beatIndex, trackIndex, false);
    protected override void Select(int trackIndex, int beatIndex) => mnLayer.setSelectedBeatIndex(trackIndex, beatIndex);

    /// <summary>
    /// Only stores the result; `showBeatNodeStatus` paints it. Track 0 is the upper staff and any
    /// other index counts as the lower one, and a second result for a beat replaces the first.
    /// </summary>
    public override void addStaveData(int beatIndex, int status, int trackIndex)
    {
        mnLayer.beatStatusResultDict[trackIndex == 0 ? 0 : 1][beatIndex] = status;
        mnLayer.showPlaybackData = true;
    }

    /// <summary>
    /// The results are dropped in any case, but beats already painted keep their colours unless
    /// `isClearStave` is set.
    /// </summary>
    public override void clearStaveData(bool isClearStave)
    {
        mnLayer.showPlaybackData = false;
        foreach (Dictionary<int, int> results in mnLayer.beatStatusResultDict) results.Clear();
        if (isClearStave) mnLayer.resetBeatsColor();
    }

    public override void showBeatNodeStatus()
    {
        // Switching recognition on clears this flag, so stored results are not painted over a new
        // practice even while the dictionaries still hold them.
        if (!mnLayer.showPlaybackData) return;
        for (int staff = 0; staff < 2; staff++)
            foreach ((int beat, int status) in mnLayer.beatStatusResultDict[staff]) Paint(status, beat, staff);
    }
}
