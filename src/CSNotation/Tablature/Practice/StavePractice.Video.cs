using com.quorble.Audio;
using CSAppScripts;
using StageEngine;
using StgUtils;

namespace CSNotation;

// The teaching video beside the score, and the two ways of recording the child: by the camera, or the whole screen.
public sealed partial class StavePractice
{
    const float VideoHeight = 720;
    static readonly Vector2 Corner = new(20, -116), BesideVideo = new(440, -116);
    static readonly Color ink = Color.Parse("#33415C");

    /// <summary>The next change of layout puts the video above the score.</summary>
    [NotCopied] public bool isExpand;
    [NotCopied] public bool hasVideo, isHaveRecord;

    [TemplateField] BITVideoPlayer _videoPlayer;
    [TemplateField] RawImage _videoRecordDispalyImage, _videoRecordDisplayBgImage;
    [TemplateField] Image _videoRecordDot;
    [TemplateField] PlayPreviewVideo playPreviewVideo;
    [TemplateField] Slider progressSlider;
    [TemplateField] Text uploadingText;

    [NotCopied] readonly CameraTake camera = new();
    /// <summary>Milliseconds of the video at which the score begins.</summary>
    float videoOffsetTime;

    public bool isVideoRecordEnable => camera.IsOpen;
    public bool isVideoRecording => camera.IsCapturing;
    bool IsFilming => camera.IsOpen && !isReplayKit;

    // The teaching video

    void initVideo(string videoUrl)
    {
        hasVideo = File.Exists(videoUrl);
        _videoPlayer.Enabled = _videoPlayer.Object.Active = hasVideo;
        _expandButton.setDisable(!hasVideo);
        if (!hasVideo) return;
        _videoPlayer.Load(videoUrl);
        SeekVideo(0);
    }

    void SeekVideo(float scoreSeconds)
    {
        if (hasVideo) _videoPlayer.Seek(videoOffsetTime + scoreSeconds * 1000);
    }

    void PlayVideo()
    {
        if (hasVideo) _videoPlayer.Play();
    }

    void PauseVideo()
    {
        if (hasVideo) _videoPlayer.Pause();
    }

    void MuteVideo(bool isMuted) => _videoPlayer.setMuteAudio(isMuted);

    public void resetStaveAndVideoUI()
    {
        isExpand = true;
        OnExpandButtonClick();
        _expandButton.setSelected(false);
    }

    public void OnExpandButtonClick()
    {
        _resetTopButtonsStatus();
        if (isExpand) PutVideoAbove();
        else Place(_videoPlayer.Object, _staveContentNode, new Vector2(0, 1), new Vector2(400, 200), Corner);
        _videoPlayer.setScaleMode(isExpand ? VideoScale.Crop : VideoScale.Fit);

        _videoRecordDisplayBgImage.Object.Active = IsFilming && isExpand && !hasVideo;
        _videoRecordDispalyImage.Object.setPosition(!isExpand && hasVideo ? BesideVideo : Corner);
        bool sharesScreen = isExpand && (hasVideo || IsFilming);
        _staveLayer.setStaveShowStyle(sharesScreen ? StaveShowStyle.BottomHalfScreen : StaveShowStyle.FullScreen);
        _staveLayer.InitUIByGuitar(sharesScreen);
        _titleText.Color = sharesScreen ? Color.white : ink;
        _titleText.Object.Get<Outline>().Enabled = sharesScreen;
        // A low strip needs its whole height.
        foreach (SceneObject control in new[] { _scoreContentNode, _playButtonNode.Object, _verticalModeButton })
            control.setPositionY(sharesScreen ? MusicScoreUtil.HalfScreenRenderInfor.viewHeight + 30 : 40);
        isExpand = !isExpand;
    }

    void PutVideoAbove()
    {
        Vector2 screen = ScreenResolution.m_currUIScreenSize;
        float bottom = MusicScoreUtil.HalfScreenRenderInfor.viewHeight + (ApplicationData.isGuitar ? 20 : 0);
        Place(_videoPlayer.Object, Object, new Vector2(0.5f, 1), new Vector2(screen.x, VideoHeight),
            new Vector2(0, bottom - (screen.y - VideoHeight)));
        _videoPlayer.Transform.SiblingIndex = 1;
    }

    static void Place(SceneObject node, SceneObject parent, Vector2 corner, Vector2 size, Vector2 at)
    {
        node.setParent(parent);
        node.setAnchorsPoint(corner);
        node.setAnchorPoint(corner);
        node.setContentSize(size);
        node.setPosition(at);
    }

    // The camera

    public void OnVideoRecordButtonClick()
    {
        Pause(false);
        if (_videoRecordDispalyImage.Object.Active) HideCamera();
        else
        {
            _videoRecordDispalyImage.Object.Active = true;
            createVideoProcess();
        }
        _expandButton.setDisable(!hasVideo && !IsFilming);
        ShowPlayButton();
        Reset();
        resetStaveAndVideoUI();
    }

    public void createVideoProcess() => camera.Open(1, _videoRecordDispalyImage, _videoRecordDisplayBgImage);
    public void stopVideoProcess() => camera.Close();
    public void pauseVideoProcess() => camera.StopPicture();
    public void resumeVideoProcess() => camera.ResumePicture();

    void HideCamera()
    {
        _videoRecordDispalyImage.Object.Active = _videoRecordDisplayBgImage.Object.Active = false;
        DropCapture();
        stopVideoProcess();
    }

    void CloseCamera()
    {
        HideCamera();
        _videoRecordButton.setSelected(false);
    }

    public void startVideoCapture()
    {
        camera.StartOrResume();
        Blink(true);
    }

    public void pauseVideoCapture()
    {
        camera.Pause();
        Blink(false);
    }

    /// <summary>The film stays for the result.</summary>
    public void stopVideoCapture()
    {
        isFilmInWork = camera.IsCapturing;
        Take film = camera.Take;
        camera.End(isThere =>
        {
            isFilmInWork = false;
            OfferFilm(isThere);
            // These results have no button for it, so the child finds it in the album.
            if (isThere && (inBranchTimeline || inClassPractice))
            {
                film.Save();
                film.DeleteKept();
            }
            filmFinished?.Invoke();
            filmFinished = null;
        });
        Blink(false);
    }

    /// <summary>A film that was broken off is not kept.</summary>
    void DropCapture()
    {
        if (!camera.IsCapturing) return;
        Take unfinished = camera.Take;
        camera.End(_ => unfinished.Delete());
        AudioProcess.resetWriteRecordFile();
        Blink(false);
    }

    void Blink(bool isOn)
    {
        Tween.Kill(_videoRecordDot);
        _videoRecordDot.Color = Color.red;
        if (isOn) Tween.Fade(_videoRecordDot, 0, 0.5f).OnEnd(() => Tween.Fade(_videoRecordDot, 1, 0.5f).OnEnd(() => Blink(true)));
    }

    // The screen

    /// <summary>What a lost film would hold up: the beginning of its round, or the result. Null while the round is played.</summary>
    Action withoutFilm;

    void HookScreenRecorder()
    {
        RecordVideoController.Initialise();
        RecordVideoController recorder = RecordVideoController.instance;
        recorder.RegisterDidRecordingStateChange();
        recorder.OnReplayKitRecordingStateStartedCallBack = Play;
        recorder.OnReplayKitRecordingStateFailedCallBack = OnFilmFailed;
        recorder.OnGetTokenCallBack = GetToken;
    }

    static void UnhookScreenRecorder()
    {
        if (RecordVideoController.instance is not { } recorder) return;
        recorder.UnRegisterDidRecordingStateChange();
        recorder.OnReplayKitRecordingStateStartedCallBack = recorder.OnReplayKitRecordingStateFailedCallBack = null;
        recorder.OnGetTokenCallBack = null;
        recorder.PauseRecording();
    }

    void InitRecrod()
    {
        if (isReplayKit) createVideoProcess();
    }

    public static void GetToken(Dictionary<string, string> paramsDict, UploadTokenCallback onGetOver) =>
        RecordVideoController.RequestToken(paramsDict, onGetOver);

    public void ShowRecordTipPanel() => PanelManager.ShowPanel("RecordTipPanel", Transform.Parent, new Dictionary<object, object>
    {
        ["onThinkAgainCall"] = (Action)OnThinkAgainCall,
        ["onRecordBeginCall"] = (Action)OnRecordBeginCall,
        ["show_type"] = 1,
    });

    public void OnRecordBeginCall()
    {
        withoutFilm = Play;
        _videoRecordDispalyImage.Object.Active = isHaveRecord = true;
        RecordVideoController.instance.StartRecording();
    }

    public void OnThinkAgainCall()
    {
        _videoRecordDispalyImage.Object.Active = isHaveRecord = false;
        Play();
    }

    void OnFilmFailed()
    {
        _videoRecordDispalyImage.Object.Active = isHaveRecord = false;
        Action then = withoutFilm;
        withoutFilm = null;
        then?.Invoke();
    }

    /// <summary>The controller shows it as soon as the film is there.</summary>
    public void ShowPreviewVideo()
    {
        var actions = new SetVideoInfo
        {
            OnReplayClickCallBack = OnGameResultPlayAgainClick,
            OnCompleteClickCallBack = showNewResultPanle,
            isJob = isJob,
        };
        var upload = new UploadVideoInfo
        {
            progressSlider = progressSlider,
            uploadingText = uploadingText,
            materialId = materialId,
            lessonId = lessonId,
        };
        RecordVideoController.instance.InitVideo(actions, upload, playPreviewVideo);
    }
}
