namespace CSGames;

/// <summary>The first stage show: its homework waits on the device until it is accepted, and its preview can be paused.</summary>
public sealed class REVerirGameLayer : StageShowLayer
{
    const float CheckSeconds = 2, ControlSeconds = 3;
    const int Checks = 5;

    public static REVerirGameLayer Instance;

    [TemplateField] SceneObject submitBtnObj, recordPlayBtn, recordPauseBtn;
    /// <summary>Beside the preview: the result of most hosts covers the other one.</summary>
    [TemplateField] SceneObject save2BtnObj;

    Routine looking;
    /// <summary>Of play and pause, which lie in the same place.</summary>
    ClickGuard clicks;

    REVerirGame Game => (REVerirGame)game;
    int game_Type => game.baseData.game_Type;
    bool IsHomeworkWaiting => isJob && Game.isContainsKey(game_Type);

    protected override string Performs => " 小朋友正在演奏";
    protected override UiRect Stage => centerContent;
    protected override int ShowIntegralTime => 1;
    protected override bool MayDeleteTake => (take.IsUploaded || take.IsSaved && !take.IsBusy) && !isJob;

    public override void Init()
    {
        base.Init();
        Instance = this;
        OnTap(submitBtnObj, OnShareBtnClick);
        OnTap(save2BtnObj, OnSaveBtnClick);
        OnTap(display.Object, ShowPreviewControls);
        OnTap(recordPlayBtn, () =>
        {
            if (clicks.IsSecondClick()) return;
            HidePreviewControls();
            if (take.Exists) player.Play();
        });
        OnTap(recordPauseBtn, () =>
        {
            if (clicks.IsSecondClick()) return;
            player.Pause();
            (recordPauseBtn.Active, recordPlayBtn.Active) = (false, true);
        });
    }

    protected override void LayOutForTablet()
    {
        leftContent.AnchoredPosition = new Vector2(220, -850);
        centerContent.SizeDelta = new Vector2(920, 520);
        biankuangImg.Rect.SizeDelta = new Vector2(1070, 670);
        timeText.Rect.AnchoredPosition = timeText.Rect.AnchoredPosition with { y = -197 };
    }

    public override void SetData(StageShowMaterial material, StageShowGame game)
    {
        base.SetData(material, game);
        (submitBtnObj.Active, shareBtnObj.Active, save2BtnObj.Active) = (isJob, !isJob, false);
        HidePreviewControls();
        if (PlayPreviewVideo.IsSpecialLessonOrUser) Label(ok2BtnObj, "完成");
        if (!IsHomeworkWaiting) return;
        isPlay = true;
        take = new Take(Game.getJobUploadVidedoPath(game_Type));
        ShowMyVideo();
    }

    /// <summary>Most hosts play no game whose homework waits, so nobody would end this pause: the buttons stay alive.</summary>
    public override void Pause()
    {
        base.Pause();
        if (currentState == State.Showing && IsHomeworkWaiting) isPlay = true;
    }

    // The take

    protected override void DropTake()
    {
        HidePreviewControls();
        if (IsHomeworkWaiting) Game.deleteJobUploadVideo(game_Type);
        base.DropTake();
    }

    protected override void EndCapture()
    {
        game.SetBack(true);
        // Noted at once: the program may be closed before the next look for the file.
        Game.setJobUploadVidedoDic(game_Type, take.Path);
        bool isAnswered = false;
        int checks = 0;
        camera.End(_ => isAnswered = true);
        looking = Every(CheckSeconds, () =>
        {
            // A long take may need more time; it isn't given up while the host still writes it.
            if (!isAnswered || ++checks < Checks && !take.Exists) return;
            StopRoutine(looking);
            if (take.Exists) ShowMyVideo();
            else EndWithoutFilm("文件录制失败");
        });
    }

    protected override void StopEverything()
    {
        StopRoutine(looking);
        base.StopEverything();
    }

    protected override void ShowMyVideo()
    {
        base.ShowMyVideo();
        if (IsHomeworkWaiting) isPlay = true;
    }

    protected override void ShowPreviewButtons(bool isShown)
    {
        base.ShowPreviewButtons(isShown);
        save2BtnObj.Active = isShown;
    }

    void ShowPreviewControls()
    {
        if (currentState != State.Showing) return;
        DropWaits(HidePreviewControls);
        After(ControlSeconds, HidePreviewControls);
        (recordPauseBtn.Active, recordPlayBtn.Active) = (player.IsPlaying, !player.IsPlaying);
    }

    void HidePreviewControls() => Show(false, recordPlayBtn, recordPauseBtn);

    // Done and shared

    protected override void OnOk2Click()
    {
        if (take.IsBusy) return;
        if (PlayPreviewVideo.IsSpecialLessonOrUser)
        {
            Game.deleteJobUploadVideo(game_Type);
            OnGameOver();
        }
        else if (isJob) OnJobSubmit();
        else if (isPlay)
        {
            // A stage keeps the film itself.
            if (!game.IsEnterStageShow()) take.Keep();
            OnGameOver();
        }
    }

    void OnJobSubmit()
    {
        if (!take.IsSubmitted) Upload(() => HandIn(isOnlyShare: false));
        else if (isPlay) OnGameOver();
    }

    protected override void OnShareBtnClick() => Upload(() =>
    {
        if (isJob) HandIn(isOnlyShare: true);
        OpenSharePanel();
    });

    void Upload(Action then)
    {
        if (!take.IsUploaded) player.Pause();
        if (!take.IsUploaded && !take.Exists) SystemTipsUI.Toast("视频不存在");
        else UploadRecord(isStored =>
        {
            if (isStored) then();
        });
    }

    void HandIn(bool isOnlyShare) => take.Submit((key, answered) => Game.SubmitJob(key, isOnlyShare, answered), isAccepted =>
    {
        if (!isAccepted)
        {
            if (this != null) ShowHostBack();
            return;
        }
        if (this != null)
        {
            // Its file has gone with the acceptance.
            player.Pause();
            save2BtnObj.Active = false;
            // Until the result is shown another tap would end the round again.
            if (!isOnlyShare) ShowPreviewButtons(false);
        }
        game.CountHomework(take, PostResult, isOnlyShare ? null : 0);
    });
}
