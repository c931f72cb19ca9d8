namespace CSGames;

// What becomes of the recording once the round is over.
public sealed partial class PerformanceRecorder
{
    /// <summary>Hands the game's result to the host; null once it has.</summary>
    Action OnSubmitResultCallBack;
    /// <summary>The child is done with its film, which is on its way to the service.</summary>
    bool isDone;
    bool HasCounted => isDone && OnSubmitResultCallBack == null;
    const int MostFailures = 2;
    /// <summary>How often the film could not be sent.</summary>
    int failures;
    /// <summary>
    /// A lesson, a challenge or a question bank does not wait for ever for a film that is no homework. Only a lesson goes on for a guest;
    /// elsewhere its result would be lost to whoever signs in to send the film.
    /// </summary>
    bool GoesOnWithoutFilm => isDone && failures >= MostFailures && !game.baseData.isJob
        && (game.isInCourse || UserHelper.Instance.isLogin && (!game.isHomeWork || ApplicationData.Instance.isChallenge));
    int looksLeft;

    string MaterialId => UploadChain.Text(game.baseData.material_id);

    /// <summary>
    /// At the end of a round. The result goes to the host at once when nothing was recorded, else when the child has decided.
    /// </summary>
    /// <param name="earned">
    /// Kept beside homework, which may be handed in on another day. Without it the film alone counts then, in most games with full stars.
    /// </param>
    public void Finish(Action deliverResult, GameResultInfo earned = null)
    {
        if (!RecordsHere || !isListening && !camera.IsCapturing)
        {
            if (isUnfilmed)
            {
                isUnfilmed = false;
                SwitchOff();
                Options.Filming.NothingFilmed?.Invoke();
            }
            deliverResult();
            return;
        }
        Remember(camera.IsCapturing ? camera.Take.Path : ScreenRecorder.ComingPath, earned);
        if (camera.IsCapturing) stopVideoCapture();
        else
        {
            game.log("停止录制");
            ScreenRecorder.StopRecording();
        }
        ShowResult(deliverResult);
        if (Options.Filming.WaitingToast != null) PanelManager.ShowToast(2, Options.Filming.WaitingToast);
        looksLeft = Options.Filming.Looks;
        Every(Options.Filming.LookEvery, LookForFile);
    }

    /// <summary>
    /// For a game whose result waits for the service before it calls <see cref="Finish"/>: the film of the screen is whole and kept
    /// already, whoever leaves meanwhile.
    /// </summary>
    public void EndFilm()
    {
        if (!RecordsHere || !isListening) return;
        Remember(ScreenRecorder.ComingPath, null);
        ScreenRecorder.StopRecording();
    }

    void ShowResult(Action deliverResult)
    {
        OnSubmitResultCallBack = deliverResult;
        CloseCamera();
        LittleGameBase.SetIsHidePauseButton(true);
        (recordObj.Active, resultObj.Active) = (false, true);
        Waiting.Active = Options.Filming.WaitingToast == null;
    }

    SceneObject Waiting => resultObj.Transform.Find("Waiting").Object;

    void HideResult()
    {
        (isDone, failures) = (false, 0);
        if (resultObj == null) return;
        _playPreviewVideo.ClearVideo();
        _playPreviewVideo.Object.Active = resultObj.Active = false;
    }

    void LookForFile()
    {
        // On a slow computer that takes long.
        if (FilmWriter.IsFinishing) looksLeft = Math.Max(looksLeft, 3);
        if (Take.Exists)
        {
            game.log(UsesCamera ? "录像可以预览: File.Exists:True" : "录屏可以预览:路径" + Take.Path);
            SetVideo();
        }
        else if (--looksLeft == 0) OfferAnotherTake();
    }

    /// <summary>For a host that knows that the file is complete: the preview opens before the next look.</summary>
    public void ShowFilm() => After(0, ShowIfThere);

    void ShowIfThere()
    {
        if (looksLeft > 0 && IsResultOpen && Take.Exists) SetVideo();
    }

    void OfferAnotherTake()
    {
        DropWaits(LookForFile);
        Waiting.Active = false;
        if (Options.Filming.WaitingToast != null) PanelManager.HideToast();
        if (Options.Filming.NothingFilmed != null)
        {
            Options.Filming.NothingFilmed();
            CountAlone();
            return;
        }
        SystemTipsUI.TipsView2("视频未录制成功", "要再录一次吗？", "重新录", "完成", isAgain =>
        {
            if (this == null) return;
            if (isAgain) Replay();
            else CountAlone();
        });

        void CountAlone()
        {
            game.NoteCounted();
            Deliver();
        }
    }

    void EndWithout(string toast)
    {
        DropWaits(LookForFile);
        PanelManager.HideToast();
        UploadChain.Toast(toast);
        Deliver();
    }

    // Takes that wait

    /// <summary>Before the file is complete: the child may leave while it is being made.</summary>
    void Remember(string path, GameResultInfo earned)
    {
        if (path == "") return;
        if (game.baseData.isJob) game.AddJobUploadVideo(path, earned);
        else LittleGameBase.RememberTake(path);
    }

    /// <summary>The child records anew.</summary>
    void DeleteUnsent()
    {
        game.TakeOfferedRound();
        game.DeleteJobUploadVideo();
        Take.Left(LittleGameBase.jobVideoPathTag).Delete();
    }

    void CheckUploadJobVideo(Action deliverResult)
    {
        if (game.FindOfferedTake() is not { } left) return;
        Take = left;
        ShowResult(deliverResult);
        SetVideo();
    }

    // The preview and its buttons

    void SetVideo()
    {
        game.log("设置视频" + Take.Path);
        DropWaits(LookForFile);
        looksLeft = 0;
        PanelManager.HideToast();
        if (Options.Ending.SkipsPreview)
        {
            Deliver();
            return;
        }
        Waiting.Active = false;
        _playPreviewVideo.playPreviewVideoInfo = new PlayPreviewVideoInfo
        {
            replayAction = Replay,
            isGiven = () => Take.IsGiven,
            saveAction = OnSaveBtnClick,
            completeAction = Complete,
            submitAction = Submit,
            shareAction = OnShareBtnClick,
            isShowCompleteBtn = !game.baseData.isJob,
        };
        Options.Ending.PreparePreview?.Invoke(_playPreviewVideo);
        _playPreviewVideo.Init(Take.Path, true, Options.Ending.PreviewLayout);
    }

    public void PauseVdieo()
    {
        if (IsResultOpen) _playPreviewVideo.PauseVideo();
    }

    public void OnSaveBtnClick()
    {
        game.log("............OnSaveBtnClick()..");
        Take.Save(Options.Ending.SavedToast(Take.IsSaved));
    }

    void Replay()
    {
        HideResult();
        DeleteUnsent();
        (Options.Ending.Replay ?? game.onReplayCallback)?.Invoke();
    }

    bool DoneShares => Options.Ending.Done switch
    {
        DoneButton.Shares => true,
        DoneButton.Ends => false,
        _ => !PlayPreviewVideo.IsSpecialLessonOrUser,
    };

    void Complete()
    {
        if (DoneShares)
        {
            game.log("提交视频作业啊......");
            isDone = true;
            // A guest's counts for whoever signs in to send the film.
            if (UserHelper.Instance.isLogin && Take.Exists && !HasCounted) game.CountBeforeUpload(Take, Report);
            OnShareBtnClick();
            return;
        }
        KeepAndDeliver();
        // Nothing is handed in here, and a waiting video would hold up the next opening.
        game.DeleteJobUploadVideo();
    }

    /// <summary>The child is done with its film and has not sent it; homework waits for its hand-in.</summary>
    public void KeepAndDeliver()
    {
        if (!game.baseData.isJob) Take.Keep();
        Deliver();
    }

    void Submit()
    {
        if (Take.IsBusy) return;
        if (Options.Ending.Done == DoneButton.Ends && PlayPreviewVideo.IsSpecialLessonOrUser)
        {
            Complete();
            return;
        }
        if (Options.Ending.CountsAskedHomework || !game.baseData.isJob) game.StatisticsJobSubmit(UploadChain.Asked);
        PauseVdieo();
        if (game.baseData.isJob ? Take.IsSubmitted : Take.IsUploaded) UploadChain.Toast(UploadChain.AlreadyUploaded);
        else UploadRecord();
    }

    public void OnShareBtnClick()
    {
        PauseVdieo();
        if (Take.IsUploaded) Share();
        else UploadRecord();
    }

    /// <summary>The film is stored. One that is no homework ends the round.</summary>
    void Share()
    {
        bool endsRound = Options.Ending.FollowsSharing && !game.baseData.isJob;
        // The next game of a challenge would run behind the panel.
        bool waitsForChild = endsRound && ApplicationData.Instance.isChallenge;
        OpenSharePanel(waitsForChild ? EndShared : null);
        if (endsRound && !waitsForChild) Deliver();

        void EndShared()
        {
            if (this != null) Deliver();
        }
    }

    /// <param name="closed">Whether the child has shared or not.</param>
    public void OpenSharePanel(Action closed = null)
    {
        game.log("............OpenSharePanel()..");
        UploadTicket ticket = Take.Ticket;
        if (ticket == null) UploadChain.OpenSharePanel(this, "", "", "cover", "", "", closed);
        else if (Options.Ending.IsCreate == "1")
            UploadChain.OpenSharePanel(this, ticket.Title, ticket.ShareContent, "cover", ticket.Cover, ticket.ShareUrl, closed);
        else UploadChain.SharePerformance(this, ticket, closed: closed);
    }

    public void UploadRecord()
    {
        game.log("............UploadRecord()..");
        if (Options.Ending.Compose == null || Take.IsReadyToSend || Take.IsBusy || !Take.Exists) Upload();
        else Options.Ending.Compose(Take.Path, path =>
        {
            Take = new Take(path, Take);
            Upload();
        });
    }

    void Upload()
    {
        game.log("............GetUploadToken()..");
        LGameData data = game.baseData;
        float seconds = Options.Ending.TellsDuration ? game.videoDuration : 0;
        Dictionary<string, string> fields = UploadChain.TokenFields(
            MaterialId, UploadChain.Text(data.lesson_id), data.isJob, seconds, data.game_Type, isCreate: Options.Ending.IsCreate,
            isProduct: Options.Ending.IsProduct);
        Take sent = Take;
        bool wasStored = sent.IsUploaded;
        sent.Upload(game.PlanUpload(fields) with { SignsGuestsIn = true }, outcome =>
        {
            if (sent.IsUploaded && !wasStored) Options.Ending.Uploaded?.Invoke(sent);
            if (sent == Take) OnUploadEnd(outcome);
        });
    }

    void OnUploadEnd(UploadOutcome outcome)
    {
        game.log("............OnVideoUploadCompleteCallback()....");
        PanelManager.HideToast();
        if (outcome is not (UploadOutcome.Uploaded or UploadOutcome.NoFile)) failures++;
        // The child is done with a film that nobody else has.
        if (isDone && !game.baseData.isJob && outcome != UploadOutcome.Uploaded) Take.Keep();
        if (outcome is UploadOutcome.Uploaded or UploadOutcome.Failed) game.OnVideoUploadCompleteCallback(Take.IsUploaded, Take.Path);
        switch (outcome)
        {
            case UploadOutcome.Uploaded when game.baseData.isJob:
                Take film = Take;
                film.Submit((key, answered) => game.OnSubmitJobCallBack(key, false, answered), isAccepted =>
                {
                    if (isAccepted) OnAccepted(film);
                });
                break;
            case UploadOutcome.Uploaded:
                Share();
                break;
            case UploadOutcome.Failed when Options.Ending.FollowsFailure && !game.baseData.isJob:
                // The game goes on as if the film had been sent.
                Deliver();
                break;
            case UploadOutcome.NoToken or UploadOutcome.NeedsLogin or UploadOutcome.Failed when GoesOnWithoutFilm:
                Deliver();
                break;
            case UploadOutcome.NeedsLogin when UserHelper.Instance.LostLogin == null:
                WhenInFront(AskToSignIn);
                break;
            // Whose login was lost is asked about that, but only once.
            case UploadOutcome.NeedsLogin:
                UploadChain.Toast(UserHelper.SignInFirst);
                break;
            case UploadOutcome.NoFile when HasCounted:
                Deliver();
                break;
            case UploadOutcome.NoFile:
                HideResult();
                (Options.Ending.FileMissing ?? Deliver)();
                break;
        }
    }

    /// <summary>Above the preview, which then sends the film for whoever has signed in.</summary>
    static void AskToSignIn()
    {
        if (PanelManager.ShowPanel("LoginPanel") is { } panel) UtilTools.ShowOnAlertCanvas(panel, 2);
    }

    void OnAccepted(Take film)
    {
        if (this != null)
        {
            _playPreviewVideo.ClearVideo();
            _playPreviewVideo.Object.Active = false;
        }
        game.CountHomework(film, Deliver, Options.Ending.ResultDelay);
    }

    /// <summary>Closes the preview and hands the result to the host, unless it has it. Then only what follows has waited.</summary>
    public void Deliver()
    {
        if (HasCounted)
        {
            HideResult();
            game.EndReading();
            return;
        }
        // Until then it lies over the game and its buttons.
        LittleGameBase.ShowWhenRead(game.baseData.game_Type, HideResult);
        Report();
    }

    void Report()
    {
        Action deliver = OnSubmitResultCallBack;
        OnSubmitResultCallBack = null;
        deliver?.Invoke();
    }
}
