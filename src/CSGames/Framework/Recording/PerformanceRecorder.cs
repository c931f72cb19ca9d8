namespace CSGames;

/// <summary>
/// The whole story of a recorded game: consent, a film of the screen with the child's picture in it, the preview, album, upload,
/// homework, sharing, and unsent homework offered again. It brings its own panels. See docs/recording.md.
/// </summary>
public sealed partial class PerformanceRecorder : Component
{
    const string Template = "Common/Prefabs/Prefabs/PerformanceRecorder";

    LittleGameBase game;
    bool isWanted, isListening;
    /// <summary>The child has agreed, and there is nothing to film with.</summary>
    bool isUnfilmed;
    CameraQuestion cameraQuestion;
    /// <summary>The child's last answer; null before the first.</summary>
    bool? hasAgreed;
    /// <summary>
    /// The sign that the game is recorded, and the panel with the preview. Made when a material first asks for recording.
    /// </summary>
    SceneObject recordObj, resultObj;
    RawImage rawImage;
    PlayPreviewVideo _playPreviewVideo;
    IRecordVideo _recordVideo;

    [NotCopied] public RecordingOptions Options { get; set; }
    /// <summary>The last finished recording.</summary>
    public Take Take { get; private set; } = new("");
    /// <summary>The material asks for it, the app allows it, and the child has not declined.</summary>
    public bool isHaveRecord => isWanted && (CanFilm || Options.Asking.WithoutFilm);
    /// <summary>The round is over and the child decides about its recording.</summary>
    public bool IsResultOpen => resultObj != null && resultObj.Active;

    bool IsShow => game.IsEnterStageShow();
    bool RecordsHere => isHaveRecord && !IsShow;
    bool ShowsSign => isHaveRecord && (!IsShow || Options.Filming.SignInShow);

    public static PerformanceRecorder On(LittleGameBase game, RecordingOptions options)
    {
        var recorder = game.Object.GetOrAdd<PerformanceRecorder>();
        (recorder.game, recorder.Options) = (game, options);
        return recorder;
    }

    /// <summary>With each material, and again for each new round.</summary>
    /// <param name="isAskedFor">The material's "is_have_record".</param>
    /// <param name="deliverUnplayed">Ends the game when homework of an earlier day is handed in.</param>
    public void Reset(bool isAskedFor, Action deliverUnplayed)
    {
        Stop();
        (isWanted, game.videoDuration, game.isPlayGame) = (isAskedFor, 0, false);
        (game.OnThinkAgainCallBack, game.OnRecordBeginCallBack) = (OnThinkAgainCall, OnRecordBeginCall);
        if (ShowsSign && recordObj == null) Build();
        if (recordObj == null) return;
        if (Options.Filming.PicturePlace != null) PlacePicture(Options.Filming.PicturePlace);
        HideResult();
        recordObj.Active = ShowsSign && !Options.Filming.SignWaits;
        if (!RecordsHere) return;
        game.log("录屏初始化完成");
        ScreenRecorder.Initialise();
        LittleGameBase.SetIsHidePauseButton(false);
        CheckUploadJobVideo(deliverUnplayed);
        // A frame later: the picture of the round before goes first.
        if (Options.Asking.ShowsCameraFirst && !IsResultOpen) After(0, ShowCamera);
    }

    void Build()
    {
        Transform root = Copy(LittleGameAssetsTools.Load<SceneObject>(Template), Transform).Transform;
        root.Object.Active = true;
        (recordObj, resultObj) = (root.Find("Record").Object, root.Find("Result").Object);
        rawImage = root.Find("Camera/RawImage").Get<RawImage>();
        _playPreviewVideo = root.Find("Result/PlayPreviewVideo").Get<PlayPreviewVideo>();
    }

    // Consent

    /// <summary>The round does not begin before the child has said whether to be filmed.</summary>
    public bool AsksFirst => game.OnRecordTipCallBack != null
        && (IsShow ? !game.isPlayGame && (isHaveRecord || Options.Asking.InShow) : isHaveRecord && !IsFilming);

    /// <summary>In place of starting the round: asks the child first where that is needed.</summary>
    public void RequestPlay()
    {
        if (IsResultOpen || cameraQuestion is { IsOpen: true }) return;
        if (!AsksFirst)
        {
            Options.StartPlay();
            return;
        }
        if (Options.Asking.Again == AskAgain.Never && !IsShow && hasAgreed != null)
        {
            if (hasAgreed == false) OnThinkAgainCall();
            else if (_recordVideo == null) OnRecordBeginCall();
            return;
        }
        if (Options.Asking.Again == AskAgain.AfterRefusal && !IsShow && ApplicationData.Instance.isInitRecordTip)
        {
            game.OnRecordBeginCallBack();
            return;
        }
        if (IsShow) game.tipType = 0;
        game.RestForQuestion();
        game.OnRecordTipCallBack();
    }

    void OnThinkAgainCall()
    {
        game.log("不录屏");
        hasAgreed = false;
        SwitchOff();
        if (IsShow) CSceneManager.BackScene();
        else Play();
    }

    void OnRecordBeginCall()
    {
        game.log($"点击了想好了：isEnterStageShow:{game.baseData.isEnterStageShow},isNeedAloneVideo:{game.baseData.isNeedAloneVideo},");
        if (IsShow)
        {
            isWanted = false;
            if (game.baseData.isNeedAloneVideo) Options.StartPlay();
            // A stage that films the screen starts the round when its film runs. Some games have told it how.
            else if (!ReferenceEquals(LittleGameBase.playGameCallBack?.Target, game)) LittleGameBase.playGameCallBack = Options.StartPlay;
            game.startCaptureCallBack?.Invoke();
            game.isPlayGame = true;
            return;
        }
        if (!isHaveRecord) return;
        (hasAgreed, recordObj.Active) = (true, true);
        if (Options.Asking.Again == AskAgain.AfterRefusal) ApplicationData.Instance.isInitRecordTip = true;
        DeleteUnsent();
        if (!CanFilm)
        {
            isUnfilmed = true;
            Play();
            return;
        }
        if (UsesCamera)
        {
            startVideoCapture();
            LookForPicture();
            // It may have been opened only now.
            After(WebCamTexture.Patience + 0.1f, LookForPicture);
            Play();
            return;
        }
        if (_recordVideo == null)
        {
            Init_RecordVideo();
            CameraQuestion question = cameraQuestion = new(Begin);
            _recordVideo.AddCameraRecordVideoAction(_ => question.Answer());
        }
        if (cameraQuestion is not { IsOpen: true }) Begin();
    }

    void Begin()
    {
        if (this == null) return;
        StartRecording();
        // The word that there is no film begins the round, too.
        if (Options.Asking.StartsAtOnce && IsFilming) Play();
    }

    void SwitchOff()
    {
        isWanted = false;
        CloseCamera();
        CloseFilmCamera();
        if (recordObj != null) recordObj.Active = false;
    }

    // Recording

    void Init_RecordVideo()
    {
        if (_recordVideo != null) return;
        SceneObject frame = rawImage.Transform.Parent.Object;
        frame.Active = true;
        _recordVideo = StgCamRecordVideo.GetObj(Object);
        _recordVideo.Init(false, rawImage, frame, true);
    }

    void CloseCamera()
    {
        cameraQuestion?.Drop();
        if (_recordVideo == null) return;
        _recordVideo.stopVideoProcess();
        if (_recordVideo.RecordVideoPanel != null) _recordVideo.RecordVideoPanel.Active = false;
        Destroy(_recordVideo);
        _recordVideo = null;
    }

    void StartRecording()
    {
        if (!isListening) ScreenRecorder.StateChanged += DidRecordingStateChange;
        (isListening, Take, game.videoDuration) = (true, new Take(""), 0);
        game.log("开始录制");
        ScreenRecorder.StartRecording();
    }

    void DidRecordingStateChange(ScreenRecordingState state, string message)
    {
        switch (state)
        {
            case ScreenRecordingState.Started:
                if (Options.Asking.StartDelay > 0) After(Options.Asking.StartDelay, OnStarted);
                else OnStarted();
                break;
            case ScreenRecordingState.Failed:
                OnFailed(message);
                break;
            case ScreenRecordingState.Available:
                OnAvailable();
                break;
        }
    }

    void OnStarted()
    {
        game.log("授权完成.......开始录屏");
        Play();
    }

    void Play() => game.BeginRound(Options.StartPlay);

    void OnFailed(string message)
    {
        game.logError("录制失败:" + message);
        if (IsResultOpen)
        {
            OfferAnotherTake();
            return;
        }
        UploadChain.Toast(message == FilmWriter.ProgramIsMissing ? message : Options.Filming.FailureToast(message));
        // First, or the host that goes on would have the child asked again.
        SwitchOff();
        if (game.videoDuration == 0) Play();
    }

    void OnAvailable()
    {
        Take = new Take(ScreenRecorder.PreviewPath);
        game.log("_recordVideoPath路径" + Take.Path);
        ChallengeResult(Take.Path);
        // The other games show it at their next look.
        if (Options.Filming.Of == FilmOf.ScreenOrCamera) ShowFilm();
    }

    void ChallengeResult(string videoPath)
    {
        if (!ApplicationData.Instance.isChallenge) return;
        LGameData data = game.baseData;
        var info = new VideoInfo(-1, data.material_name, videoPath);
        info.paramsDict["material_id"] = MaterialId;
        info.paramsDict["game_id"] = data.game_id;
        info.paramsDict["video_type"] = UploadChain.Text(data.game_Type);
        info.paramsDict["title"] = data.material_name;
        info.paramsDict["lesson_id"] = UploadChain.Text(data.lesson_id);
        game.VideoInfoCallBack(info);
    }

    protected override void OnFrame()
    {
        FollowWindow();
        bool isRunning = isListening && ScreenRecorder.IsRecording || camera.IsCapturing;
        if (isRunning && !CMonoMonitor.isBackRun) game.videoDuration += Time.Delta;
        if (camera.IsCapturing) BlinkDot();
    }

    protected override void OnEnabled()
    {
        if (isListening) ScreenRecorder.Resume();
    }

    /// <summary>The film leaves out another screen, on which the child tunes its instrument.</summary>
    protected override void OnDisabled()
    {
        cameraQuestion?.Drop();
        if (isListening) ScreenRecorder.Pause();
    }

    protected override void OnLeft()
    {
        if (Options != null && LittleGameBase.playGameCallBack == Options.StartPlay) LittleGameBase.playGameCallBack = null;
        if (isDone) game.CountLate(Take.Owner, Report);
        Stop();
    }

    bool IsTakeOver => Take.IsUploaded || Take.Exists && !Take.IsBusy && (Take.IsSaved || Options.Ending.Unsent switch
    {
        UnsentTake.Goes => true,
        UnsentTake.StaysUnseen => !IsResultOpen || !Waiting.Active,
        _ => false,
    });

    /// <summary>A running recording is dropped. That of a whole round is kept until the service has it.</summary>
    void Stop()
    {
        if (Options?.Filming.WaitingToast != null && IsResultOpen) PanelManager.HideToast();
        DropWaits();
        CloseCamera();
        camera.Drop();
        CloseFilmCamera();
        if (isListening)
        {
            ScreenRecorder.StateChanged -= DidRecordingStateChange;
            ScreenRecorder.Discard();
        }
        // A challenge sends its videos at its end.
        if (IsTakeOver && !game.baseData.isJob && !ApplicationData.Instance.isChallenge) Take.Delete();
        (isListening, isUnfilmed, Take) = (false, false, new Take(""));
    }
}
