/*
 * Shows the film of a recorded run in a preview and, when asked, uploads it, hands it in and
 * submits the result. SetPreviewVideoEvent starts this for a new film or, through
 * OfferKeptRecording, for one of an earlier visit, and ties the buttons to OnReplay,
 * OnSaveBtnClick, OnComplete and OnSubmit. take is the film on show, while the entry kept under
 * gameName lets a later visit find it again until it is handed in or given up.
 */
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSNotation;

// The preview of a recorded run, and its way to the teacher.
public abstract partial class DrumPractice
{
    [TemplateField] PlayPreviewVideo playPreviewVideo;
    [TemplateField] SceneObject uploadingObj;
    [TemplateField] Slider progressSlider;
    [TemplateField] Text uploadingText;

    const float SecondsToRead = 2;

    [NotCopied] Take take = new("");
    /// <summary>The preview shows a recording of an earlier visit, and its result is the one that is handed in.</summary>
    bool isShowRecordVideo;

    /// <summary>Under which a recording is kept.</summary>
    string gameName => Take.KeyOf(lessonId);
    /// <summary>The app's note of this view's last recording.</summary>
    protected abstract ref string LastVideoPath { get; }

    public void AddJobUploadVideo(string videoPath) =>
        new KeptRecording(LastVideoPath = videoPath, ending?.Grade ?? default).Keep(gameName);

    public void DeleteJobUploadVideo()
    {
        KeptRecording.Forget(gameName);
        LastVideoPath = "";
    }

    /// <summary>For hosts: takes away the film that the preview shows, one of the screen only when that is asked for.</summary>
    public void DeletRecordFile(bool isDelete)
    {
        // Once recording was chosen and the recorder initialised, a film of the camera goes
        // whatever isDelete says, one of the screen only with true. The entry in the preferences
        // is not touched.
        if (isHaveRecord && ScreenRecorder.IsInitialised && (isDelete || !isReplayKit)) CFile.DeleteFile(take.Path, null);
    }

    void OfferKeptRecording(KeptRecording kept)
    {
        isHaveRecord = true;
        // The order matters: the preview keeps the film again with the grade that is set here, and
        // both calls clear isShowRecordVideo, so the flag is set last.
        TakeGrade(kept.Grade);
        SetPreviewVideoEvent(kept.Path);
        isShowRecordVideo = true;
    }

    void SetPreviewVideoEvent(string replayPath)
    {
        Tipsmanager.HideTips();
        (take, isShowRecordVideo) = (new Take(replayPath), false);
        // Keep forgets the earlier entry only if its path differs, so showing a kept film again
        // leaves its file alone, while a new film removes the older one.
        AddJobUploadVideo(replayPath);
        playPreviewVideo.Object.setScale1(objScaleFloat);
        playPreviewVideo.playPreviewVideoInfo = new PlayPreviewVideoInfo
        {
            isShowCompleteBtn = !isHaveRecord,
            isShowBackBtn = true,
            replayAction = OnReplay,
            saveAction = OnSaveBtnClick,
            completeAction = OnComplete,
            submitAction = OnSubmit,
        };
        playPreviewVideo.Init(replayPath, true, 0);
    }

    void HidePreview()
    {
        playPreviewVideo.ClearVideo();
        playPreviewVideo.Object.Active = false;
    }

    void OnReplay()
    {
        CLog.i(_tag, "课外重新玩+False");
        HidePreview();
        DeleteJobUploadVideo();
        // Before a film of an earlier visit the child chose nothing in this one, and so is asked;
        // otherwise isHaveRecord stands and the new run is recorded too.
        if (isShowRecordVideo) AskWhetherToRecord();
        else PlayAnew();
    }

    public void OnSaveBtnClick()
    {
        CLog.i(_tag, "_recordVideoPath====" + take.Path);
        if (!take.Exists) CLog.i(_tag, "录制失败");
        take.Save();
    }

    void OnComplete()
    {
        HidePreview();
        if (HandingIn.ForgetsFilm) DeleteJobUploadVideo();
        SumitResultScore();
    }

    void OnSubmit()
    {
        if (take.IsBusy) return;
        playPreviewVideo.PauseVideo();
        // A film that is already up is not sent twice; only the result is submitted.
        if (take.IsUploaded)
        {
            UploadChain.Toast(UploadChain.AlreadyUploaded);
            CLog.i(_tag, "视频已经上传");
            SumitResultScore();
            return;
        }
        StatisticsJobSubmit(UploadChain.Asked);
        CLog.i(_tag, "上传视频");
        UploadRecord();
    }

    public void StatisticsJobSubmit(int status) => UploadChain.Report(score_id, status);

    public void GetUploadToken(UploadTokenCallback onGetOver)
    {
        Dictionary<string, string> fields = new()
        {
            ["score_id"] = score_id,
            ["lesson_id"] = lessonId,
            ["score_type"] = "3",
            ["is_homework"] = "0",
            ["duration"] = "0",
        };
        UploadChain.RequestTicket(UploadChain.TokenCall, fields, ticket => UploadChain.Hand(ticket, onGetOver));
    }

    void UploadRecord()
    {
        var plan = new UploadPlan(this)
        {
            AskTicket = done => GetUploadToken(UploadChain.Hand(ticket =>
            {
                if (ticket != null) CLog.i(_tag, $"七牛：上传  {ticket.Key}  {take.Path}");
                done(ticket);
            })),
            Starting = () => OnQiniuUploadProgressCallBack(0),
            Progress = OnQiniuUploadProgressCallBack,
            StatisticsId = score_id,
        };
        take.Upload(plan, OnVideoUploadCompleteCallback);
    }

    void OnQiniuUploadProgressCallBack(float curProgress)
    {
        uploadingObj.Active = curProgress < 1;
        progressSlider.Value = curProgress;
        uploadingText.Value = "正在上传..." + UploadChain.Percent(curProgress);
    }

    void OnVideoUploadCompleteCallback(UploadOutcome outcome)
    {
        uploadingObj.Active = false;
        CLog.i(_tag, "七牛：上传  " + take.IsUploaded);
        // With any other outcome the preview stays open, so the child can submit again.
        if (outcome != UploadOutcome.Uploaded) return;
        HidePreview();
        OnSubmitJobCallBack();
        reading.Begin(this, SecondsToRead);
        // The note is kept under the film's path. The first upload submits the result and sets
        // HasCounted; when a refused film is uploaded on a later visit, its result is only shown
        // and not submitted twice.
        if (FilmedRound.Find(take.Path) is { HasCounted: true })
        {
            ShowResult();
            return;
        }
        // Somebody else may have signed in since.
        Outbox.SendFor(take.Owner, SumitResultScore);
        // The teacher may get the film another day.
        new FilmedRound(HasCounted: true).Keep(take.Path);
    }

    /// <summary>A recording that was refused stays, and the next visit offers it again.</summary>
    void OnSubmitJobCallBack()
    {
        // The answer may come after another film has taken its place in take, so the callback
        // holds on to this one.
        Take film = take;
        Take.NoteHandIn(film.Path, this);
        film.Submit(score_id, lessonId, isAccepted =>
        {
            Take.NoteAnswer(film.Path);
            if (!isAccepted) return;
            // A newer recording may lie under the same gameName by now; comparing the paths keeps
            // it from being deleted with this film.
            if (KeptRecording.Find(gameName)?.Path == film.Path) DeleteJobUploadVideo();
            // Somebody else may have signed in since.
            film.Delete();
        });
    }

    /// <summary>For hosts, once the recording has been uploaded.</summary>
    public void OpenSharePanel()
    {
        if (take.IsUploaded) UploadChain.SharePerformance(this, take.Ticket);
    }
}
