/*
 * Carries a finished take from its looping preview to the button that ends the round. RecordEnd,
 * or a homework film still waiting on the device, leads here through ShowResultView and
 * ShowPreview; the handlers from WireResult then film again, save, share or complete. Sharing and
 * homework both pass through GetUploadToken, and homework goes on through Submit to Finish, which
 * reports the end of the game. The handlers share the take and the busy flags, so they ask IsBusy
 * or HasFilm before they touch the film.
 */
namespace CSGames;

// The take in a loop, and what may become of it: album, friends, homework, or another try.
public sealed partial class BodyRhythmPanel
{
    const int Stars = 3;
    const float ResultDelay = 2;
    /// <summary>For so many seconds a tap still means the button that ended the recording, which stood where "film anew" comes.</summary>
    const float LateTap = 1.5f;

    [TemplateField] SceneObject resultBg, resultButtons, replayButton, saveButton, completeButton, shareButton;

    /// <summary>
    /// The first is true from RecordEnd until the camera answers or the child leaves, the second
    /// from Finish until a result view is shown again.
    /// </summary>
    bool isWaitingForFile, isFinishing;
    double previewedSince;

    /// <summary>The lesson's own buttons lie over ours.</summary>
    bool IsControlBarShown => Object.GetInParents<Canvas>().Object.getChildByName("BITPlayer/controlContentNode") is { Active: true };
    /// <summary>Homework must also be accepted, and loses its file with that.</summary>
    bool IsSafelyStored => (take.IsUploaded || take.IsSaved && !take.IsBusy) && !baseData.isJob;
    bool IsBusy => isWaitingForFile || isFinishing || take.IsBusy;

    void WireResult()
    {
        bool isSpecial = PlayPreviewVideo.IsSpecialLessonOrUser;
        completeButton.GetInChildren<Text>(true).Value = baseData.isJob && !isSpecial ? "提交" : "完成";
        if (baseData.isJob) StatisticsJobSubmit(UploadChain.Asked);
        OnTap(replayButton, () =>
        {
            // With previewedSince at 10 seconds, a tap at 11.5 is still ignored and one at 11.6
            // films anew.
            if (!IsControlBarShown && !IsBusy && Time.Now - previewedSince > LateTap) RecordAgain();
        });
        OnTap(saveButton, () =>
        {
            if (!IsControlBarShown && HasFilm()) OnSaveBtnClick();
        });
        OnTap(shareButton, () =>
        {
            if (HasFilm()) GetUploadToken(ShareFunction);
        });
        OnTap(completeButton, () =>
        {
            if (IsBusy) return;
            if (isSpecial) FinishWithoutHomework();
            else if (!baseData.isJob)
            {
                // A stage keeps the film itself.
                if (!IsEnterStageShow()) take.Keep();
                Finish();
            }
            else if (HasFilm() && !IsControlBarShown) GetUploadToken(Submit);
        });
    }

    /// <summary>What failed can't be kept, shared or handed in.</summary>
    bool HasFilm()
    {
        // A tap during other work is dropped without a word; only a missing film is explained to
        // the child.
        if (IsBusy) return false;
        if (!take.Exists) UploadChain.Toast(UploadChain.FilmFailed);
        return take.Exists;
    }

    void ShowResultView()
    {
        (isFinishing, previewedSince) = (false, Time.Now);
        resultBg.Active = shareButton.Active = true;
        SetIsHidePauseButton(true);
        display.Transform.SetParent(previewParent, false);
    }

    void ShowPreview() => SetVideo(take.Path, baseData.isJob, isLoop: true);

    /// <summary>
    /// An unknown tag gives null, for which File.Exists answers false.
    /// </summary>
    public bool CheckUploadJobVideo() => baseData.isJob && File.Exists(jobUploadVideoPathDic.GetValueOrDefault(jobVideoPathTag));

    public void UploadJobVideo()
    {
        // The indexer throws for an unknown tag, so CheckUploadJobVideo must have said yes first.
        take = new Take(jobUploadVideoPathDic[jobVideoPathTag]);
        ShowResultView();
        ShowPreview();
    }

    void RecordAgain()
    {
        // This comes first because PlayVideo asks resultBg whether to look for the take or the
        // demonstration. ChangeBtnPrepare comes last because ShowRecordTipPanelByC switches the
        // begin button off.
        ResetData();
        SetDemoVideo();
        if (baseData.isJob) DeleteJobUploadVideo();
        deleteRecordVideoFile(true);
        ShowRecordTipPanelByC();
        ChangeBtnPrepare(true);
    }

    public void OnSaveBtnClick() => take.Save();

    public override (Take Film, float Seconds)? GiveFilm()
    {
        Take given = take;
        // The caller owns the film from here on. The empty take in its place keeps a later
        // deleteRecordVideoFile away from the file that was given.
        take = new Take("");
        return (given, videoDuration);
    }

    /// <param name="then">Once the take is stored, which happens only once.</param>
    void GetUploadToken(Action then)
    {
        Dictionary<string, string> fields = UploadChain.TokenFields(
            UploadChain.Text(baseData.material_id), UploadChain.Text(baseData.lesson_id), baseData.isJob,
            videoDuration, baseData.game_Type, scoreType: "2");
        take.Upload(PlanUpload(fields) with { Progress = OnQiniuUploadProgressCallBack }, outcome =>
        {
            if (outcome is UploadOutcome.Uploaded or UploadOutcome.Failed) OnVideoUploadCompleteCallback(take.IsUploaded, take.Path);
            if (outcome == UploadOutcome.Uploaded) then();
            else OpenWayOut();
        });
    }

    public void OnQiniuUploadProgressCallBack(float progress) => ShowUploadProgress(progress);

    /// <summary>For a take that is stored.</summary>
    public void ShareFunction()
    {
        if (take.IsUploaded) UploadChain.SharePerformance(this, take.Ticket);
    }

    void Submit()
    {
        // The local holds on to the film that is handed in, since the field may hold another take
        // by the time the answer comes. A refusal needs the panel only to open the way out, so it
        // checks that the panel still exists.
        Take film = take;
        film.Submit((key, answered) => OnSubmitJobCallBack(key, false, answered), isAccepted =>
        {
            if (isAccepted) CountHomework(film, Finish, ResultDelay);
            else if (this != null) OpenWayOut();
        });
    }

    void FinishWithoutHomework()
    {
        resultButtons.Active = false;
        PauseVideo();
        DeleteJobUploadVideo();
        Finish();
    }

    void Finish()
    {
        // IsBusy stays true from here, so another tap can't end the round a second time.
        isFinishing = maskObj.Active = true;
        PauseVideo();
        PostToServer(Stars, null, false, Stars);
    }

    public void PostToServer(int starNumber, Action endAction, bool isCanNextQuestion, int integral) => GameEnd(new GameResultInfo
    {
        score = -1,
        getStar = starNumber,
        integral = integral,
        nextQusetion = endAction,
        isCanNextQuestion = isCanNextQuestion,
    });
}
