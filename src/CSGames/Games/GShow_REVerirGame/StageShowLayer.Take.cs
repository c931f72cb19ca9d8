namespace CSGames;

// One take, from the countdown to the service and the result.
public abstract partial class StageShowLayer
{
    const int Stars = 3;

    protected void OnRecordAgainClick()
    {
        if (!isPlay || take.IsBusy) return;
        ShowHostBack();
        director.TakeAgain();
    }

    protected virtual void OnPlayToggleClick()
    {
        if (!isPlay) playTg.IsOn = currentState != State.Recording;
        else if (camera.IsCapturing) OnRecordOver();
        else director.TakeAgain();
    }

    void OnReStartClick()
    {
        playTg.IsOn = true;
        if (take.IsBusy || !CheckCamera()) return;
        DropTake();
        ShowCameraControls(true);
        ShowTime();
        (playTg.Object.Active, timeText.Active) = (false, true);
        currentState = State.CountDown;
        _countDownPanel.Play(0);
    }

    /// <summary>True when there is one. Without one the way out stays open, and a lesson goes on.</summary>
    protected bool CheckCamera()
    {
        if (CameraTake.HasCamera) return true;
        UploadChain.Toast(CameraTake.NoCamera);
        ShowHostBack();
        game.PassOver();
        return false;
    }

    /// <summary>Clears the stage for a new take.</summary>
    protected virtual void DropTake()
    {
        player.Stop();
        take.GiveUp();
        (take, currentAudioTime) = (new Take(""), 0);
        resultPanel.Active = false;
        ShowPreviewButtons(false);
        rawImage.Object.Active = true;
        SetRawImageToCenter(true);
    }

    protected void StartRecored()
    {
        if (!camera.IsOpen || !CameraTake.HasCamera)
        {
            OfferAnotherTake(CameraTake.NoCamera);
            game.PassOver();
            return;
        }
        (currentState, currentAudioTime, takeLength) = (State.Recording, 0, 0);
        userState.Active = true;
        Label(userState, UserHelper.Instance.getUserName + Performs);
        if (audioSource.Clip != null) audioSource.Play();
        camera.Start();
        take = camera.Take;
        BlinkDot(true);
    }

    protected override void OnFrame()
    {
        if (!camera.IsCapturing || camera.IsPaused) return;
        int shown = (int)currentAudioTime;
        currentAudioTime += Time.Delta;
        if ((int)currentAudioTime != shown) ShowTime();
        if (takeLength > 0 && currentAudioTime >= takeLength) OnPlayToggleClick();
        else OnRecordedFrame();
    }

    protected virtual void OnRecordedFrame() { }

    void SetRecordingPaused(bool isPaused)
    {
        if (isPaused == camera.IsPaused) return;
        if (isPaused)
        {
            camera.Pause();
            audioSource.Pause();
        }
        else
        {
            camera.Resume();
            audioSource.Resume();
        }
        BlinkDot(!isPaused);
        director.ShowRecording(!isPaused);
    }

    protected void OnRecordOver()
    {
        audioSource.Stop();
        takeLength = 0;
        director.ShowRecording(false);
        userState.Active = false;
        PanelManager.ShowToast(WaitingToast, Processing);
        EndCapture();
        BlinkDot(false);
    }

    /// <summary>The child has performed all the same. Only homework has nothing to hand in.</summary>
    protected void EndWithoutFilm(string why)
    {
        if (isJob)
        {
            OfferAnotherTake(why);
            return;
        }
        PanelManager.HideToast();
        UploadChain.Toast(why);
        OnGameOver();
    }

    protected void OfferAnotherTake(string why)
    {
        PanelManager.HideToast();
        UploadChain.Toast(why);
        ShowHostBack();
        currentState = State.PlayVideo;
        director.Invite();
    }

    protected virtual void ShowMyVideo()
    {
        PanelManager.HideToast();
        (currentState, isIntroOver) = (State.Showing, true);
        display.Object.Active = true;
        Show(false, rawImage.Object, timeText, playTg.Object);
        ShowCameraControls(false);
        ShowPreviewButtons(true);
        player.Loop = true;
        player.OpenMedia(take.Path, true);
    }

    // Album, service and friends

    public (Take Film, float Seconds) GiveFilm()
    {
        Take given = take;
        take = new Take("");
        return (given, currentAudioTime);
    }

    protected void OnSaveBtnClick() => take.Save();
    protected abstract void OnShareBtnClick();

    /// <param name="done">Whether the take is stored.</param>
    protected void UploadRecord(Action<bool> done)
    {
        LGameData data = game.baseData;
        Dictionary<string, string> fields = UploadChain.TokenFields(
            UploadChain.Text(data.material_id), UploadChain.Text(data.lesson_id), isJob, currentAudioTime, data.game_Type, scoreType: "1");
        take.Upload(game.PlanUpload(fields) with { Progress = game.OnQiniuUploadProgressCallBack, StatisticsId = null }, outcome =>
        {
            game.SetUploadObjState(false);
            // While homework is handed in the child may leave.
            if (isJob || outcome != UploadOutcome.Uploaded) ShowHostBack();
            done(outcome == UploadOutcome.Uploaded);
        });
    }

    protected void OpenSharePanel() => UploadChain.OpenSharePanel(
        this, material.shareTitle, material.shareContent, "cover_url", take.Ticket.Cover,
        UploadChain.PerformanceLink(take.Ticket, material.songName));

    // The result

    protected void OnGameOver()
    {
        currentState = State.Result;
        ShowPreviewButtons(false);
        display.Object.Active = false;
        player.Stop();
        ShowResult();
    }

    protected virtual void ShowResult()
    {
        if (material.resultAudio != "") AudioManager.Instance.PlayMp3(LessonUtil.URLtoLessonPath(material.resultAudio, false));
        ShowCameraControls(false);
        if (game.littleGameMode is LittleGameMode.Homework or LittleGameMode.In_Class) continueBtnObj.Active = !game.isHomeWork;
        saveBtnObj.Active = take.Exists;
        resultPanel.Active = true;
        if (!game.EndReading()) PostResult();
    }

    protected void PostResult() => game.PostToServer(Stars, () => Submit(ResultMode.Leave), true, Stars, GetGameOverData());

    string GetGameOverData() => new JsonObject
    {
        ["total_time"] = (int)currentAudioTime,
        ["percentage"] = 1,
        ["user_banzou"] = volumeTg.IsOn ? 1 : 0,
    }.ToJsonString();

    protected void Submit(int mode)
    {
        if (game != null) game._onResultCallback(0, 0, 0, 0, 0, mode, GetGameOverData(), "", ShowIntegralTime, Stars);
    }

    void OnBackClick()
    {
        if (game.littleGameMode == LittleGameMode.In_Class) CEventManager.Instance.Send("OnBackButtonClick");
        else if (Object.GetInParents<GameHost>() is GameHost host) host.onBackClick();
    }
}
