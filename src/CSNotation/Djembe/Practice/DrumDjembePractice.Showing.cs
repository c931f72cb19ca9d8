using CSAppScripts;
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSNotation;

// The ways in which the view is shown, and what it is to a lesson's events.
public sealed partial class DrumDjembePractice
{
    public enum NSShowStyle { BranchTimeLine = 0, MasterTimeLine = 1, MusicScore = 2, MusicScoreVideo = 3, Editor = 4 }

    /// <summary>The "show_type" that asks for pictures of hands.</summary>
    public const int AdvancedShowType = 7;
    const float PlainHeight = 300, AdvancedLessonHeight = 220, AdvancedSceneHeight = 245;

    [NotCopied] readonly ScrollReplay replay;
    /// <summary>Of the strip while it shares the screen.</summary>
    float staveHeight = PlainHeight;

    public DrumDjembePractice()
    {
        Item = new NotationItem(this, ResourceType.ResourceType_Stave);
        replay = new ScrollReplay(progress => drumDjembeLayer.SetProgress(progress));
    }

    [NotCopied] public NotationItem Item { get; }

    /// <summary>In a scene of its own.</summary>
    public void initData(string bgtPath, string backAudioPath, string videoPath, bool advanceMode, ModeType mType)
    {
        staveHeight = advanceMode ? AdvancedSceneHeight : PlainHeight;
        initVideo(videoPath);
        drumDjembeLayer.initData(bgtPath, backAudioPath, true, advanceMode, mType);
        resetShowStyle(hasVideo ? NSShowStyle.MusicScoreVideo : NSShowStyle.MusicScore);
    }

    void LoadScoreOf(BITResource resource, string bgtPath, string backAudioPath)
    {
        bool isAdvanced = resource.data is StaveData { show_type: AdvancedShowType } or VideoStaveData { show_type: AdvancedShowType };
        staveHeight = isAdvanced ? AdvancedLessonHeight : PlainHeight;
        drumDjembeLayer.initData(bgtPath, backAudioPath, false, isAdvanced, ModeType.None);
        Reset();
    }

    public void resetShowStyle(NSShowStyle style)
    {
        bool isPractice = style is not (NSShowStyle.MasterTimeLine or NSShowStyle.Editor);
        bool isShownByTeacher = !isPractice || (style == NSShowStyle.BranchTimeLine && isTeacherPlayMode);
        _videoPlayerNode.Active = hasVideo && (style is NSShowStyle.BranchTimeLine or NSShowStyle.MusicScoreVideo);
        _videoPlayerNode.setPositionOffsetBottom(staveHeight);
        scoreNode.Active = !isShownByTeacher;
        Object.setContentSizeY(isPractice ? ScreenResolution.height : staveHeight);

        drumDjembeLayer.isTeacherPlayMode = isShownByTeacher;
        drumDjembeLayer.setContentHeight(style == NSShowStyle.MusicScore ? ScreenResolution.height : staveHeight);
        drumDjembeLayer.setRecognizeEnable(!isShownByTeacher);
        drumDjembeLayer.SetScrollEnable(style == NSShowStyle.Editor);
        drumDjembeLayer.enableSelectBeat = style == NSShowStyle.Editor;
    }

    // As a branch

    public override void OpenBranch(BranchVisit visit)
    {
        if (visit.Event is { } bitEvent)
            ShowAsBranchTimeline(visit.Parent, visit.Resource, bitEvent, visit.Back, 0, visit.HistoryPassedTime);
        // Without a sequence's host the result panel leads back to the lesson.
        else ShowAsPassPractice(visit.Parent, visit.Resource, visit.Back, visit.Mode);
        _playNextCallback = visit.Finish;
    }

    public void ShowAsPassPractice(SceneObject parent, BITResource staveResource, OnBranchBackCallBack backCallback, int pMode) =>
        ShowAsBranchTimeline(parent, staveResource, NotationResourceView.PlainPractice, backCallback, pMode, 0);

    public void ShowAsBranchTimeline(
        SceneObject parent, BITResource staveResource, BITEvent bitEvent,
        OnBranchBackCallBack backCallback, int pMode, int historyPassedTime)
    {
        bool isShown = Object.Active && resourceId != 0 && resourceId == staveResource.id;
        base.Show(parent, staveResource, BITShowMode.BITShowMode_Branch);
        (practiceMode, onBranchBackCallBack, inBranchTimeline) = (pMode, backCallback, true);
        if (!isShown)
        {
            BeginBranch(staveResource, bitEvent, historyPassedTime);
            ScoreMedia media = ScoreMedia.Of(staveResource);
            videoOffsetTime = media.VideoOffset;
            initVideo(media.Video);
            LoadScoreOf(staveResource, media.Score, media.Backing);
        }
        resetShowStyle(NSShowStyle.BranchTimeLine);
    }

    // On the timeline

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        if (bitResource == null) return;
        bool wasActive = Object.Active, isSame = _curBITResource?.id == bitResource.id;
        base.Show(parent, bitResource, mode);
        scoreText.Value = "0";
        if (!isSame)
        {
            ScoreMedia media = ScoreMedia.Of(bitResource);
            string file = LessonUtil.findBgtPath(media.Score);
            CLog.i(_tag, "BgtFile___________" + file);
            (isTeacherPlayMode, resourceId) = (false, 0);
            initVideo("");
            LoadScoreOf(bitResource, file, media.Backing);
        }
        else if (!wasActive) Reset();
        if (isSame && mode is not (BITShowMode.BITShowMode_Editor or BITShowMode.BITShowMode_Master)) return;
        resetShowStyle(mode == BITShowMode.BITShowMode_Editor ? NSShowStyle.Editor : NSShowStyle.MasterTimeLine);
    }

    public override void Hidden()
    {
        BranchPause();
        base.Hidden();
    }

    public override void onClose()
    {
        Hidden();
        Item.removeCallback?.Invoke(this);
    }

    public override void Move(BITEvent bitEvent, int curTime, bool isPlay)
    {
        if (!IsRunning || bitEvent is not { type: BITEventType.BITEventType_Scroll, obj: BITEvent_Scroll scroll }) return;
        if (isPlay) replay.Start(scroll.children, bitEvent.absoluteTime, curTime);
        else drumDjembeLayer.SetProgress(ScrollReplay.ProgressAt(scroll.children, bitEvent.absoluteTime, curTime));
    }

    protected override void OnFrame()
    {
        if (!IsPlaying) replay.Step();
    }

    public override void PlaybackData(BITEvent bitEvent, int curTime, bool isPlay) => CLog.E(_tag, "PlaybackData");

    public override void DoEvent(BITEvent bitEvent, int curTime)
    {
        if (IsRunning && bitEvent.obj is BITEvent_SetIndex { beatIndex: not -1 } choice)
            drumDjembeLayer.setSelectedBeatIndex(choice.beatIndex);
    }

    // For the editor's buttons and those who listen

    public bool IsLive => false;
    public bool IsPlaying => drumDjembeLayer.isRun == 1;
    public float Progress => drumDjembeLayer.getPlayProgress();

    public void StartRun() => drumDjembeLayer.Play();
    public void StopRun() => Pause();
    public void setRecognizeEnable(bool enable) => drumDjembeLayer.setRecognizeEnable(enable && !drumDjembeLayer.isTeacherPlayMode);
    public void setRecognizeMode(int mode) => Item.recongnizeMode = mode;
    public void registerStaveDataCallback(onStaveDataCallBack callback) => Item.staveDataCallback = callback;
    public void registerSetIndexCallback(onSetIndexCallBack callback) => Item.setIndexCallback = callback;
    public void registerScrollCallback(onScrollCallBack callback) => Item.scrollCallback = callback;
    public override void registerRemoveCallback(SceneObject closeObj, onResRemoveCallBack callback) => Item.removeCallback = callback;

    public override void registerOpreateCallback(
        SceneObject oprateObj, ItemOperate itemOperate, onResRemoveCallBack callback, onRecognizeClickCallback callback1) =>
        Item.Attach(itemOperate, callback, callback1);
}
