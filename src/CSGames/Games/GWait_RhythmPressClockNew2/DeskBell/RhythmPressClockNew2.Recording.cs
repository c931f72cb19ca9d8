using com.quorble.Audio;

namespace CSGames;

// A film of the screen with the child's picture in it, and a recording of what the microphone hears.
public sealed partial class RhythmPressClockNew2
{
    [TemplateField] SceneObject previewPanel, videoBtnObj, noteBg;
    [TemplateField] RawImage rawImage;
    /// <summary>On and off.</summary>
    [TemplateField] Sprite[] videoSwitchSprArr;

    readonly AudioRecordManager voice = new();
    CameraQuestion cameraQuestion;
    ScreenRecorderListener filmStates;
    WebCamTexture webCamTexture;
    string replayPath = "", mp3FilePath = "";
    bool _isreplayKit, isHaveRecordInitData, fullScreenRecord, hasOpenedEndPanel, isShowNotSubmittedVideo;

    public bool NeedRecordAudio => newOverPanel;
    /// <summary>The material asks for it, the app allows it, and the child has not declined.</summary>
    bool isHaveRecord => _isreplayKit && isReplayKitAll;
    bool RecordsScreen => isHaveRecord && !IsEnterStageShow();

    /// <summary>A film of its own that still runs is dropped; one that the host makes is left alone.</summary>
    void LetGoOfFilm()
    {
        if (filmStates != null) Destroy(filmStates);
        filmStates = null;
    }

    void ResetRecording()
    {
        cameraQuestion?.Drop();
        (_isreplayKit, videoDuration, replayPath, isShowNotSubmittedVideo) = (isHaveRecordInitData, 0, "", false);
        previewPanel.Active = videoBtnObj.Active = noteBg.Active = false;
        overMgr?.Hide();
        if (!RecordsScreen) return;
        InitRecordCanvas();
        if (FindOfferedTake() is not { } left) return;
        (isShowNotSubmittedVideo, replayPath) = (true, left.Path);
        SetIsHidePauseButton(true);
        OverPanel.Init([.. EndData, isShowNotSubmittedVideo]);
    }

    void InitRecordCanvas()
    {
        log("InitRecordCanvas.......初始化录屏画布..");
        UiRect place = previewPanel.Rect;
        if (fullScreenRecord) bg2Canvas.Active = false;
        (previewPanel.Get<Bells.UIDrag>().canDrag, noteBg.Active) = (!fullScreenRecord, fullScreenRecord);
        (place.AnchorMin, place.AnchorMax) = fullScreenRecord ? (Vector2.zero, Vector2.one) : (Vector2.up, Vector2.up);
        // As a background it lies behind the strip and the teacher's film, as a window before them.
        place.SetLast();
        place.SiblingIndex = fullScreenRecord ? videoContent.Transform.SiblingIndex : Strip.Transform.SiblingIndex + 1;
        (place.Pivot, place.AnchoredPosition) = (Vector2.up, Vector2.zero);
        place.SizeDelta = fullScreenRecord ? Vector2.zero : new Vector2(319, 233);
        if (fullScreenRecord) return;
        // Else the clef would lie over the child's face, and then the window over the way out.
        UtilTools.ShowOnAlertCanvas(previewPanel, 0);
        if (WayOut is { } arrow) UtilTools.ShowOnAlertCanvas(arrow, 0);
    }

    protected override void OnDisabled() => cameraQuestion?.Drop();

    void ReleaseRecording()
    {
        LetGoOfFilm();
        stopAudioRecorder(isKept: false);
        CloseCamera();
        if (ApplicationData.Instance.isChallenge) return;
        overMgr?.ClearVideo();
        if (!baseData.isJob) new Take(replayPath).Delete();
    }

    // The film

    void AskToRecord()
    {
        log("OnStartPlayGame.......请求权限弹窗.");
        PanelManager.ShowPanel("RecordTipPanel", Transform.Parent.Parent, new Dictionary<object, object>
        {
            ["onThinkAgainCall"] = (Action)PlayUnrecorded,
            ["onRecordBeginCall"] = (Action)PlayRecorded,
            ["show_type"] = 1,
        });
    }

    void PlayUnrecorded()
    {
        if (this == null) return;
        log("OnStartPlayGame.......请求权限弹窗...点击想一想.");
        (_isreplayKit, replayPath) = (false, "");
        CloseCamera();
        BeginRound(StartGame);
    }

    void PlayRecorded()
    {
        if (this == null) return;
        log("OnStartPlayGame.......请求权限弹窗...点击准备好了可以录制视频.");
        (previewPanel.Active, videoBtnObj.Active) = (true, fullScreenRecord);
        CameraQuestion question = cameraQuestion = new(BeginFilm);
        StgCamRecordVideo.ShowCamVideo(this, rawImage, texture =>
        {
            webCamTexture = texture;
            question.Answer();
        });
        if (!question.IsOpen) BeginFilm();
    }

    void BeginFilm()
    {
        if (this == null) return;
        filmStates = Object.GetOrAdd<ScreenRecorderListener>();
        filmStates.Heard = DidRecordingStateChange;
        ScreenRecorder.Initialise();
        StartRoutine(StartReplay());
        isFirstInGame = false;
        BeginRound(StartGame);
    }

    static System.Collections.IEnumerator StartReplay()
    {
        yield return null;
        yield return null;
        ScreenRecorder.StartRecording();
    }

    void StopReplay()
    {
        log("StopReplay...........停止录制");
        if (ScreenRecorder.IsRecording)
        {
            GameResultInfo round = RoundResult();
            round.score = (int)PercentEarned;
            // Before the file is complete: the child may leave while it is being made.
            AddJobUploadVideo(ScreenRecorder.ComingPath, round);
        }
        ScreenRecorder.StopRecording();
        CloseCamera();
    }

    void CloseCamera()
    {
        if (webCamTexture != null) webCamTexture.Stop();
        previewPanel.Active = videoBtnObj.Active = false;
    }

    protected override void OnLateFrame()
    {
        if (filmStates != null && ScreenRecorder.IsRecording && !CMonoMonitor.isBackRun) videoDuration += Time.Delta;
    }

    public void ChangeVideo()
    {
        log("ChangeVideo.........");
        if (RecordsScreen) ShowCamera(!previewPanel.Active);
    }

    void ShowCamera(bool isShown)
    {
        videoBtnObj.getChildByName("Icon").Get<Image>().Sprite = videoSwitchSprArr[isShown ? 0 : 1];
        (previewPanel.Active, previewPanel.Rect.AnchoredPosition) = (isShown, Vector2.zero);
    }

    void DidRecordingStateChange(ScreenRecordingState state, string message)
    {
        log($"录屏状态.......ReplayKi回调 [State:{state} Message:{message}");
        switch (state)
        {
            case ScreenRecordingState.Started:
                log("开始录屏..................");
                BeginRound(BranchPlay);
                ShowCamera(true);
                break;
            case ScreenRecordingState.Stopped:
                log("停止录屏");
                break;
            case ScreenRecordingState.Failed:
                log("录制失败:" + message);
                OnFilmFailed();
                break;
            case ScreenRecordingState.Available:
                PanelManager.HideToast();
                replayPath = ScreenRecorder.PreviewPath;
                log("可预览状态 replayPath:" + replayPath);
                if (ScreenRecorder.IsPreviewAvailable)
                {
                    HandOverFilm();
                    break;
                }
                log("该设备不支持预览");
                OnFilmFailed();
                break;
        }
    }

    /// <summary>The round goes on without a film, and a result that has waited for one is sent.</summary>
    void OnFilmFailed()
    {
        UploadChain.Toast(UploadChain.ScreenRefused);
        (_isreplayKit, replayPath) = (false, "");
        CloseCamera();
        if (Status == RhythmClockGameStatus.Prepare) BeginRound(StartGame);
        if (Status != RhythmClockGameStatus.End) return;
        if (ApplicationData.Instance.isChallenge) SendChallengeResult();
        else if (baseData.isJob) ShowPianoResultPanelNew();
    }

    /// <summary>Once both are there: the film and the round's scores.</summary>
    void HandOverFilm()
    {
        if (replayPath == "" || Status != RhythmClockGameStatus.End || hasOpenedEndPanel || isPlaySecond) return;
        if (ApplicationData.Instance.isChallenge)
        {
            VideoInfoCallBack(FilmInfo());
            SendChallengeResult(isCanNextQuestion: true);
            return;
        }
        ResultData.Instance.totalScore = GetNormalScore();
        GameEnd(new GameResultInfo
        {
            status = status,
            passCut = status,
            isShowDefaultPanel = false,
            endAct = OpenOverPanel,
            isCanNext = false,
            integral = integral,
            showIntegralTime = showIntegralTime,
            isCanNextQuestion = true,
            resultCallType = EGameResultCallType.onResultCallback_new,
        });
    }

    VideoInfo FilmInfo() => new(-1, baseData.material_name, replayPath)
    {
        paramsDict = new()
        {
            ["material_id"] = UploadChain.Text(baseData.material_id),
            ["game_id"] = baseData.game_id,
            ["video_type"] = UploadChain.Text(baseData.game_Type),
            ["title"] = baseData.material_name,
            ["lesson_id"] = UploadChain.Text(baseData.lesson_id),
            ["type"] = "100",
        },
    };

    void OpenOverPanel()
    {
        if (this == null || hasOpenedEndPanel) return;
        (noteBg.Active, hasOpenedEndPanel) = (false, true);
        log($"录音音频路径.mmll_{mp3FilePath} 视频路径：{replayPath}");
        AddJobUploadVideo(replayPath);
        OverPanel.Init(EndData);
    }

    /// <summary>The first two are for a film of the camera alone, which this game never makes.</summary>
    object[] EndData =>
    [
        false, null, isHaveRecord, replayPath, gameName, newOverPanel, mp3FilePath,
        baseData.isJob, baseData.material_id, baseData.game_Type, videoDuration, baseData.lesson_id,
    ];

    public void SubmitJob(string videoKey, Action<bool> answered)
    {
        log("SubmitJob........");
        OnSubmitJobCallBack(videoKey, false, answered);
    }

    public void JobSubmitStatistics(int step) => StatisticsJobSubmit(step);

    // The sound

    /// <summary>The last round as the microphone heard it; "" without one.</summary>
    public string RecordedAudio => mp3FilePath;

    void startAudioRecorder()
    {
        if (!NeedRecordAudio || IsEnterStageShow()) return;
        log("startAudioRecorder========开始录音");
        if (!voice.isAudioRecording) voice.createAudioRecorder();
        voice.startAudioRecorder();
    }

    void stopAudioRecorder(bool isKept)
    {
        if (!voice.isAudioRecording) return;
        log("___AudioRecorder___stopAudioRecorder========停止录音");
        voice.stopAudioRecorder();
        if (isKept) voice.encodeAudioWavToMp3();
        else AudioRecordManager.deleteAudioRecordFile(AudioRecordManager.wavFilePath);
        mp3FilePath = isKept ? AudioRecordManager.mp3FilePath : "";
        AudioRecorder.free();
    }
}
