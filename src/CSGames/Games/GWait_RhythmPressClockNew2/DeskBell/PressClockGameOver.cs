using CSAdapter;

namespace CSGames;

/// <summary>The end of the desk bell game: the film with what may become of it, and the buttons of the result.</summary>
public sealed class PressClockGameOver(RhythmPressClockNew2 gameManager) : MyGameOverBase(gameManager)
{
    const string RankPanel = "PianoResultRankPanel";
    const string NotSubmitted = "提交失败！！！";
    const int MostChecks = 20;
    const float PanelDelay = 1;

    SceneObject videoPlayBackPanel, resultObj;
    PlayPreviewVideo _playPreviewVideo;
    string replayPath = "", gameName = "";
    bool isreplayKit, isShowNewPanel = true, isShowNotSubmittedVideo, isUploadOk;
    /// <summary>Homework is on its way to the service.</summary>
    bool isSubmit;
    int checkFileCount;

    /// <summary>By the part of the lesson; outside a lesson the material says it.</summary>
    bool IsHomework => ApplicationData.Instance.GetLessonType() switch
    {
        MaterialType.e07_ZuoYe or MaterialType.e12_ZuoYe2 => true,
        MaterialType.e00_None => isJob,
        _ => false,
    };

    public string FilmOwner => take.Owner;

    protected override string UploadFailure => isSubmit ? NotSubmitted : base.UploadFailure;

    void log(string text)
    {
        if (AppConfig.isDebug) gameMgr.log("PressClockGameOver............" + text);
    }

    SceneObject At(string path) => gameMgr.Transform.Find(path).Object;

    protected override void InitPanel()
    {
        (videoPlayBackPanel, resultObj) = (At("VideoPlayBackPanel"), At("Result"));
        _playPreviewVideo = At("VideoPlayBackPanel/PlayPreviewVideo").Get<PlayPreviewVideo>();
    }

    protected override void InitEvent()
    {
        void Wire(string path, Action action, float guard = 0) => ClickListener.Get(At(path), guard).onClick = _ => action();
        Wire("VideoPlayBackPanel/BtnGrid/RestartBtn", OnClickAgainBtn);
        Wire("VideoPlayBackPanel/BtnGrid/SubmitBtn", Submit, 2);
        Wire("VideoPlayBackPanel/BtnGrid/SaveToLocalBtn", OnClickSaveBtn);
        Wire("Result/btns/again", OnClickAgainBtn);
        Wire("Result/btns/save", OnClickSaveBtn);
        Wire("Result/btns/share", OnClickShareBtn);
        Wire("Result/btns/continue", OnClickContinueBtn);
    }

    /// <summary>To the result panel that the host opens.</summary>
    public void LendButtons()
    {
        ResultData data = ResultData.Instance;
        data.playNextButtonCallback = () => LeaveReview(OnClickContinueBtn);
        data.playAgainButtonCallback = () => LeaveReview(OnClickAgainBtn);
        data.shareButtonCallBack = OnClickShareBtn;
        data.playBackMusicButtonCallBack = PlayRecordedAudio;
    }

    void LeaveReview(Action then)
    {
        AudioManager.Instance.StopMp3();
        gameManager.RewindmnPracticeHierarchy();
        then();
    }

    void PlayRecordedAudio()
    {
        if (gameManager.RecordedAudio == "") return;
        if (AudioManager.Instance.isPlaying) AudioManager.Instance.StopMp3();
        else AudioManager.Instance.PlayMp3(gameManager.RecordedAudio);
    }

    public override void Init(object[] objs)
    {
        (checkFileCount, isSubmit, isUploadOk) = (0, false, false);
        if (objs.Length == 0) return;
        (isreplayKit, replayPath, gameName, isShowNewPanel) = ((bool)objs[2], (string)objs[3], (string)objs[4], (bool)objs[5]);
        (isJob, materialId, gameType) = ((bool)objs[7], UploadChain.Text((int)objs[8]), (int)objs[9]);
        (videoDuration, lessonId, isShowNotSubmittedVideo) = ((float)objs[10], (int)objs[11], objs is [.., true]);
        Use(replayPath);
        LendButtons();
        log($"游戏名字：{gameName} replayPath:{replayPath}");

        bool hasFilm = isreplayKit && replayPath != "", handsIn = hasFilm && IsHomework;
        // The older panel has neither stars nor coins.
        isShowNewPanel |= handsIn;
        if (handsIn) gameManager.JobSubmitStatistics(UploadChain.Asked);
        At("VideoPlayBackPanel/BtnGrid/SubmitBtn/Text").Get<Text>().Value = handsIn ? "提交" : "完成";
        At("Result/Image/videoTipText").Active = At("Result/btns/save").Active = At("Result/btns/share").Active = hasFilm;
        if (!hasFilm)
        {
            log("没有录屏");
            ShowResult();
            return;
        }
        if (!File.Exists(replayPath)) log("视频..不存在......" + replayPath);
        ShowOnTop(videoPlayBackPanel);
        At("VideoPlayBackPanel/BtnGrid").Active = true;
        InitCallBack(handsIn);
        gameManager.Every(0.5f, CheckRecording);
    }

    /// <summary>Above the notes and, where no homework holds it back, above the host's result.</summary>
    void ShowOnTop(SceneObject panel)
    {
        panel.Active = true;
        int order = isJob ? 1 : 11;
        UtilTools.ShowOnAlertCanvas(panel, order);
        // Its cover would lie over the way out.
        if (LittleGameBase.WayOut is { } arrow) UtilTools.ShowOnAlertCanvas(arrow, order);
    }

    void InitCallBack(bool handsIn) => _playPreviewVideo.playPreviewVideoInfo = new PlayPreviewVideoInfo
    {
        isShowCompleteBtn = !handsIn,
        completeAction = Complete,
        saveAction = OnClickSaveBtn,
        replayAction = OnClickAgainBtn,
        isGiven = () => isSubmit,
        submitAction = Submit,
        shareAction = OnClickShareBtn,
    };

    void CheckRecording()
    {
        bool isLast = ++checkFileCount >= MostChecks, isWanted = gameMgr != null && !isSubmit;
        bool isThere = isShowNotSubmittedVideo || ScreenRecorder.IsPreviewAvailable;
        if (isWanted && !isThere && !isLast) return;
        if (isWanted && isThere) log($"录屏可以预览:路径{replayPath},第{checkFileCount}次检查");
        gameManager.DropWaits(CheckRecording);
        checkFileCount = 0;
        if (!isWanted || !isThere) return;
        // The preview brings buttons of its own.
        At("VideoPlayBackPanel/BtnGrid").Active = false;
        _playPreviewVideo.Init(replayPath, true, 0);
        ShowOnTop(_playPreviewVideo.Object);
    }

    public void ClearVideo()
    {
        gameManager.DropWaits(CheckRecording);
        gameManager.DropWaits(gameManager.ShowPianoResultPanelNew);
        if (videoPlayBackPanel.Active) _playPreviewVideo.ClearVideo();
    }

    public void Hide()
    {
        ClearVideo();
        _playPreviewVideo.Object.Active = videoPlayBackPanel.Active = resultObj.Active = false;
        // What the host shows next lies over it again.
        if (LittleGameBase.WayOut is { } arrow && arrow.Get<Canvas>() != null) UtilTools.ShowOnAlertCanvas(arrow, 0);
    }

    void ShowResult()
    {
        if (isShowNewPanel) ShowNewPanel();
        else ShowOnTop(resultObj);
    }

    void ShowNewPanel() => gameManager.After(PanelDelay, gameManager.ShowPianoResultPanelNew);

    void OnToOverPanelBtn()
    {
        Hide();
        ShowResult();
    }

    // Buttons

    void OnClickAgainBtn()
    {
        if (isSubmit) return;
        Hide();
        PanelManager.HideView(RankPanel);
        gameManager.ReStartGame2();
    }

    void OnClickContinueBtn()
    {
        resultObj.Active = false;
        PanelManager.HideView(RankPanel);
        gameMgr.BranchBack();
        // A lesson goes on by itself; a game that stands alone would stay with nothing to do.
        if (!gameMgr.isInCourse && SceneObject.FindComponent<HomeWorkScene>() is { } host) host.onBackClick();
    }

    void OnClickSaveBtn()
    {
        if (!isSubmit && isreplayKit) take.Save();
    }

    void OnClickShareBtn()
    {
        if (isUploadOk) OpenSharePanel();
        else if (!IsUploading) OnSubmitVideo();
    }

    void Complete()
    {
        if (!IsHomework) take.Keep();
        if (!PlayPreviewVideo.IsSpecialLessonOrUser)
        {
            Submit();
            return;
        }
        OnToOverPanelBtn();
        gameManager.DeleteJobUploadVideo();
    }

    void Submit()
    {
        if (isSubmit || IsUploading) return;
        isSubmit = true;
        _playPreviewVideo.PauseVideo();
        OnSubmitVideo();
    }

    void OnSubmitVideo()
    {
        if (!isreplayKit || !File.Exists(replayPath) || !IsHomework)
        {
            isSubmit = false;
            OnToOverPanelBtn();
            return;
        }
        SetShareVideoBaseUrl(CommParameterAdapter.WebHost);
        Dictionary<string, string> names = new() { ["userName"] = UserHelper.Instance.getUserName, ["songName"] = gameName };
        UpLoadVideoToWX(replayPath, names, "vez5/normal.html", "reverir_share");
    }

    public override void OnVideoUploadCompleteCallback(bool isUploadSuccsee, string localFilePath)
    {
        isUploadOk |= isUploadSuccsee;
        if (!isSubmit)
        {
            base.OnVideoUploadCompleteCallback(isUploadSuccsee, localFilePath);
            return;
        }
        gameMgr.SetUploadObjState(false);
        Take film = take;
        if (!isUploadSuccsee) EndSubmission(UploadChain.NotStored);
        else film.Submit((_, answered) => gameManager.SubmitJob(jobVideoKey, answered), isAccepted =>
        {
            if (gameMgr != null)
            {
                UploadChain.Toast(isAccepted ? UploadChain.HandedIn : NotSubmitted);
                EndSubmission(UploadChain.Stored);
            }
            if (isAccepted && isShowNewPanel) gameManager.CountHomework(film, gameManager.ShowPianoResultPanelNew, PanelDelay);
        });
    }

    void EndSubmission(int status)
    {
        isSubmit = false;
        OnToOverPanelBtn();
        gameManager.JobSubmitStatistics(status);
    }
}
