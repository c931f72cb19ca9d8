using com.quorble.BGT;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSNotation;

/// <summary>The drum lane under a teaching video: as a branch of a lesson, or in a scene of its own.</summary>
public sealed class DrumGamePractice : DrumPractice
{
    /// <summary>Seconds from the end of the countdown to the video, with which the lane starts.</summary>
    const int VideoDelay = 2;
    const float Wide = 0.5625f, VideoBottom = 260;

    public DrumGameManager _drumGamePanel;
    /// <summary>In a scene of its own.</summary>
    public bool isAlone = true;
    /// <summary>Shows a field in which "0" chooses the screen recorder.</summary>
    public bool isTest;

    /// <summary>Called after a demonstration, and by the result panel.</summary>
    [NotCopied] public Action playNextCallback;
    [NotCopied] public Action<bool> onBranchPlayStatesChange;

    [TemplateField] SceneObject scoreContentNode, playObj, topContentObj;
    [TemplateField] Text _scoreText, titleText;
    [TemplateField] InputField inputField;

    bool isAwaitingVideo;
    /// <summary>Of the film and the lane's button, which lies over it.</summary>
    ClickGuard clicks;

    protected override string _tag => "非洲鼓01.DrumGamePractice";
    protected override Text ScoreLabel => _scoreText;
    protected override ref string LastVideoPath => ref ApplicationData.Instance.drumGamePracticeVideoPath;
    protected override HandingIn HandingIn { get; } = new() { IsTakenIn = edition => edition == Appersion.InstitutionEdition };

    public static DrumGamePractice Create() => Make<DrumGamePractice>("Prefabs/AIGame/DrumGamePractice");

    protected override void OnCreated()
    {
        (_drumGamePanel.onGameScoreChanged, _drumGamePanel.onAIGameOverEvent) = (OnGameScoreChanged, OnGameOverEvent);
        (_drumGamePanel.playAfterCountdownCallback, _drumGamePanel.PlayOrPauseAction) = (PlayAfterCountdownCallback, OnControl);
        _drumGamePanel.MayBegin = () => MayBegin;
        topContentObj.Active = isAlone;
        inputField.Object.Active = isTest;
        inputField.EditEnded.Add(text => isReplayKit = isHaveRecord ? text == "0" : isReplayKit);
        PlayData.Instance.play_beats_status_arr.Clear();
        if (!isAlone) return;
        Platform.NeverSleep = true;
        ScreenResolution.setOrientation(false);
        ClickListener.Get(Object).onClick = _ => onTouchVideo();
        lessonId = CSceneManager.GetStrParams("lessonId");
        ReadRecordingFlags();
    }

    protected override void OnFirstFrame()
    {
        if (isAlone && CSceneManager.currentParamsDict.ContainsKey("practiceId")) LoadOwnScore();
        CLog.i(_tag, $"Start.....inBranchTimeline={inBranchTimeline}...isCanRecord={isCanRecord}.");
        base.OnFirstFrame();
    }

    protected override void OnDisabled() => StopWaitingForVideo();

    void LoadOwnScore()
    {
        StavePracticeData data = StavePracticeData.Instance;
        PlayData.Instance.id = CSceneManager.GetStrParams("practiceId");
        bool hasScore = !string.IsNullOrEmpty(data.scoreId);
        string backing = hasScore ? LessonUtil.SourceOf(BackingOf(data), lessonId, false) : "";
        _drumGamePanel.initData(hasScore ? data.bgt_url : "", backing, true);
        initVideo(data.video_url);
        titleText.Value = data.scoreName ?? "";
    }

    // In a lesson

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        base.Show(parent, null, mode);
        _scoreText.Value = "0";
    }

    // The lane is only ever a practice; it has no place on the timeline.
    public override void ShowEvent(SceneObject parent, BITResource bitResource, BITShowMode mode, BITEvent showEvent) { }
    public override void Move(BITEvent bitEvent, int curTime, bool isPlay) => throw new NotImplementedException();
    public override void PlaybackData(BITEvent bitEvent, int curTime, bool isPlay) => throw new NotImplementedException();
    public override void DoEvent(BITEvent bitEvent, int curTime) => throw new NotImplementedException();
    public override void registerRemoveCallback(SceneObject closeObj, onResRemoveCallBack callback) => throw new NotImplementedException();

    public override void registerOpreateCallback(
        SceneObject oprateObj, ItemOperate itemOperate, onResRemoveCallBack callback, onRecognizeClickCallback callback1) =>
        throw new NotImplementedException();

    public override void OpenBranch(BranchVisit visit)
    {
        if (visit.Event is { } bitEvent) ShowAsBranchTimeline(visit.Parent, visit.Resource, bitEvent, null, 0, visit.HistoryPassedTime);
        else ShowAsPassPractice(visit.Parent, visit.Resource, null, visit.Mode);
        onBranchPlayStatesChange = visit.PlayStateChanged;
        // A locked practice whose rule is not met is left without a pass.
        playNextCallback = () => (Held.MayGoOn ? visit.Finish : visit.Leave)();
    }

    public void ShowAsPassPractice(SceneObject parent, BITResource staveResource, OnBranchBackCallBack backCallback, int pMode)
    {
        CLog.i(_tag, "ShowAsPassPractice.......");
        isAlone = false;
        ShowAsBranchTimeline(parent, staveResource, NotationResourceView.PlainPractice, null, pMode, 0);
    }

    /// <param name="backCallback">Never called: this view leaves through <see cref="playNextCallback"/>.</param>
    public void ShowAsBranchTimeline(
        SceneObject parent, BITResource staveResource, BITEvent bitEvent,
        OnBranchBackCallBack backCallback, int pMode, int historyPassedTime)
    {
        CLog.E(_tag, $"游戏启动.1..ShowAsBranchTimeline.......{staveResource.type}...");
        Show(parent, staveResource, BITShowMode.BITShowMode_Branch);
        (inBranchTimeline, practiceMode) = (true, pMode);
        BeginBranch(staveResource, bitEvent, historyPassedTime);
        ScoreMedia media = ScoreMedia.Of(staveResource);
        bool hasScore = staveResource.data is VideoStaveData;
        if (hasScore) CLog.i(_tag, $"游戏启动..2.ShowAsBranchTimeline.......{staveResource.type}...");
        videoOffsetTime = media.VideoOffset;
        initVideo(media.Video);
        _drumGamePanel.isTeacherPlayMode = isTeacherPlayMode;
        _drumGamePanel.initData(hasScore ? media.Score : "", media.Backing, false);
        _drumGamePanel.setRecognizeEnable(!isTeacherPlayMode);
        scoreContentNode.Active = !isTeacherPlayMode;
    }

    // The video

    public override void initVideo(string videoUrl)
    {
        base.initVideo(videoUrl);
        CLog.i(_tag, $"初始化视频....initVideo.....是否有视频={hasVideo}...{videoUrl}");
        if (hasVideo) ResetVideoSize();
    }

    /// <summary>Always 16:9 and as wide as the view; on a wider screen it sinks behind the lane.</summary>
    public void ResetVideoSize()
    {
        Vector2 view = Rect.Size, video = new(view.x, view.x * Wide);
        CLog.i(_tag, $"非洲鼓适配大小..修改.......{view}...({video.x}_{video.y})...Screen=({Platform.ScreenWidth}_{Platform.ScreenHeight})"
            + $".....{ScreenResolution.m_currUIScreenSize}");
        _videoPlayerNode.setContentSize(video);
        _videoPlayerNode.setPosition(0, VideoBottom - view.y * MathF.Max(0, Wide - view.y / view.x));
    }

    void PlayAfterCountdownCallback(IBITResourceObject resObject, float speed, int mode, float xPercent, int countdown)
    {
        CLog.i(_tag, "PlayAfterCountdownCallback > " + VideoDelay);
        if (!hasVideo)
        {
            _drumGamePanel.isRun = true;
            return;
        }
        _videoPlayer.Seek(videoOffsetTime + _drumGamePanel.curPlayTime * 1000);
        After(VideoDelay, PlayVideo);
    }

    void PlayVideo()
    {
        isAwaitingVideo = true;
        // A film that is broken, or over, never reports its start.
        After(1, StartLane);
        _videoPlayer.Play();
    }

    protected override void OnVideoEvent(MediaPlayer player, MediaPlayerEvent what, ErrorCode error)
    {
        base.OnVideoEvent(player, what, error);
        if (what == MediaPlayerEvent.Started && isAwaitingVideo) StartLane();
    }

    void StartLane()
    {
        StopWaitingForVideo();
        _drumGamePanel.isRun = true;
    }

    void StopWaitingForVideo()
    {
        isAwaitingVideo = false;
        DropWaits(PlayVideo);
        DropWaits(StartLane);
    }

    // Playing

    public override void BranchPlay()
    {
        CLog.i(_tag, "BranchPlay.......");
        SetVideoImageState(isHaveRecord);
        Play();
        IsBranchPlaying = true;
    }

    public override void Play()
    {
        CLog.i(_tag, "Play.......");
        StopWaitingForVideo();
        _drumGamePanel.Play();
    }

    public override void BranchPause()
    {
        CLog.i(_tag, "BranchPause...");
        StopWaitingForVideo();
        _drumGamePanel.Pause();
        _videoPlayer.Pause();
        IsBranchPlaying = false;
    }

    /// <summary>The lane's own button was pressed.</summary>
    void OnControl(bool isPlaying)
    {
        clicks.IsSecondClick();
        StopWaitingForVideo();
        DropWaits(HideControls);
        PlayOrPauseAction(isPlaying);
    }

    public override void Reset()
    {
        if (hasVideo) _videoPlayer.Seek(videoOffsetTime);
        _scoreText.Value = "0";
        _drumGamePanel.Restart();
    }

    public void OnReplayButtonClick() => Reset();

    public void Replay()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Open);
        Reset();
    }

    protected override void PlayAnew()
    {
        Reset();
        PlayOrPauseAction(true);
        Play();
        HideControls();
    }

    protected override void OnScreenRefused() => playObj.Active = true;

    public void PauseRecordScreen()
    {
        if (isHaveRecord) StopRecordScreen();
    }

    public void onTouchVideo()
    {
        if (clicks.IsSecondClick() && _drumGamePanel.controllerValue == 2) return;
        DropWaits(HideControls);
        if (!_drumGamePanel.isRun && _drumGamePanel.isTimer == 0) playObj.Active = topContentObj.Active = !topContentObj.Active;
        else if (playObj.Active) HideControls();
        else
        {
            playObj.Active = true;
            After(3, HideControls);
        }
    }

    void HideControls() => playObj.Active = topContentObj.Active = false;

    public void back()
    {
        DropWaits();
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Open);
        ReleaseRecorders();
        CSceneManager.BackScene();
    }

    // The end

    public void OnGameOverEvent(GameScore gameScore)
    {
        DropWaits(HideControls);
        _videoPlayer.Pause();
        if (!isTeacherPlayMode)
        {
            ResultData.Instance.onClosePanelCallback = null;
            Evaluate(gameScore);
            PlayData.Instance.play_beats_status_arr.Clear();
        }
        // The counts are the scorer's own, so they are read before it starts anew.
        Reset();
        if (!isTeacherPlayMode) return;
        Held.practicePassed = true;
        playNextCallback?.Invoke();
    }

    public override void OnGameResultPlayNextClick()
    {
        ClosePanel();
        ReleaseRecorders();
        if (bInTransfer && goNextPractice != null) goNextPractice();
        else if (playNextCallback != null) playNextCallback();
        else CSceneManager.BackScene();
    }

    public override void OnGameResultCloseClick()
    {
        if (inBranchTimeline) onBranchPlayStatesChange?.Invoke(false);
        if (bInTransfer) goNextPractice?.Invoke();
        else GA.Event("stave-121");
    }
}
