using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>
/// Records a performance on a practice screen, which is no game, and takes it through preview, album, upload and homework.
/// </summary>
public sealed partial class RecordVideoController
{
    const string tag = "RecordVideoController";
    const float PreviewDelay = 2, ResultDelay = 0.5f;

    public static RecordVideoController instance;

    public Action OnReplayKitRecordingStateStartedCallBack, OnReplayKitRecordingStateFailedCallBack;
    public Action<string> OnReplayKitRecordingStateAvailableCallBack;
    /// <summary>Fetches a token with these fields; <see cref="RequestToken"/> is the usual way.</summary>
    public Action<Dictionary<string, string>, UploadTokenCallback> OnGetTokenCallBack;
    public string curSongName = "";

    SetVideoInfo setVideoInfo;
    UploadVideoInfo uploadVideoInfo;
    PlayPreviewVideo playPreviewVideo;
    Take take = new("");

    static RecordVideoController() => FrameLoop.Beginning += () => instance = null;

    public bool saveOk => take.IsSaved;
    public bool upLoadOk => take.IsUploaded;
    public string _recordVideoPath => take.Path;

    public static void Initialise()
    {
        instance ??= new RecordVideoController();
        string missing = ScreenRecorder.Initialise();
        DidInitialise(missing == null, missing ?? "");
    }

    public static void DidInitialise(bool isSuccess, string message)
    {
        CLog.i(tag, $"[State:{(isSuccess ? "Success" : "Failed")}\tMessage:{message}");
        CLog.i(tag, isSuccess ? "录屏插件初始化成功" : $"录屏插件初始化失败 [{message}]");
    }

    public void InitVideo(SetVideoInfo actions, UploadVideoInfo upload, PlayPreviewVideo preview) =>
        (setVideoInfo, uploadVideoInfo, playPreviewVideo) = (actions, upload, preview);

    public void GetVideoIndo(SetVideoInfo actions, UploadVideoInfo upload, PlayPreviewVideo preview) => InitVideo(actions, upload, preview);

    // The screen

    public void RegisterDidRecordingStateChange()
    {
        UnRegisterDidRecordingStateChange();
        ScreenRecorder.StateChanged += DidRecordingStateChange;
    }

    public void UnRegisterDidRecordingStateChange() => ScreenRecorder.StateChanged -= DidRecordingStateChange;
    public bool IsRecording() => ScreenRecorder.IsRecording;

    public void StartRecording()
    {
        CLog.i(tag, "开始录制");
        if (IsRecording()) return;
        take.Leave();
        Take earlier = Take.Left(FilmKey);
        // One on its way to the teacher goes when it was taken.
        if (earlier.Path != take.Path || !take.IsBusy) earlier.Delete();
        ScreenRecorder.StartRecording();
        Take.Keep(FilmKey, ScreenRecorder.ComingPath);
    }

    /// <summary>The last film of a practice, for this user. Nobody comes back to one that was left, so it goes when the next begins.</summary>
    static string FilmKey => Take.KeyOf("practice_film");

    /// <summary>Ends the recording for good.</summary>
    public void PauseRecording()
    {
        CLog.i(tag, "停止录制");
        ScreenRecorder.StopRecording();
    }

    public void DidRecordingStateChange(ScreenRecordingState state, string message)
    {
        switch (state)
        {
            case ScreenRecordingState.Started:
                OnReplayKitRecordingStateStartedCallBack?.Invoke();
                break;
            case ScreenRecordingState.Failed:
                UploadChain.Toast(UploadChain.ScreenRefused);
                CLog.E(tag, "录制失败:" + message);
                OnReplayKitRecordingStateFailedCallBack?.Invoke();
                break;
            case ScreenRecordingState.Available:
                string path = ScreenRecorder.PreviewPath;
                CLog.i(tag, ScreenRecorder.IsPreviewAvailable ? "replayPath:" + path : "该设备不支持预览");
                Use(path);
                OnReplayKitRecordingStateAvailableCallBack?.Invoke(path);
                CSTimer.AddTimer(PreviewDelay, "delaySetVideo").OnCompleted(() => SetVideo(path));
                break;
        }
    }

    void Use(string path)
    {
        if (!string.IsNullOrEmpty(path) && path != take.Path) take = new Take(path);
    }

    // The preview

    public void SetVideo(string path)
    {
        PanelManager.HideToast();
        if (string.IsNullOrEmpty(path))
        {
            UploadChain.Toast(UploadChain.NoFile);
            return;
        }
        // The screen may have been left since the recording ended.
        if (playPreviewVideo == null) return;
        Use(path);
        playPreviewVideo.playPreviewVideoInfo = playPreviewVideo.playPreviewVideoInfo with
        {
            saveAction = OnSaveBtnClick,
            completeAction = Complete,
            replayAction = Replay,
            isGiven = () => take.IsGiven,
            submitAction = Submit,
            shareAction = Share,
            isShowCompleteBtn = !setVideoInfo.isJob,
            isShowBackBtn = false,
        };
        playPreviewVideo.mediaPlayer2VideoInfo = default;
        playPreviewVideo.Init(path, true, 0);
    }

    public void PauseVdieo()
    {
        if (playPreviewVideo != null && playPreviewVideo.IsPlaying()) playPreviewVideo.PauseVideo();
    }

    public void PlayVideo()
    {
        if (playPreviewVideo != null && !playPreviewVideo.IsPlaying()) playPreviewVideo.PlayVideo();
    }

    public void OnSaveBtnClick()
    {
        if (take.IsSaved || take.Exists) take.Save();
        else CLog.E(tag, "录制失败");
    }

    void Replay()
    {
        take.GiveUp();
        setVideoInfo.OnReplayClickCallBack?.Invoke();
    }

    void Complete()
    {
        if (playPreviewVideo == null) return;
        playPreviewVideo.ClearVideo();
        playPreviewVideo.Object.Active = false;
        // Of a child who hands nothing in.
        if (setVideoInfo.isJob) take.Delete();
        else take.Keep();
        setVideoInfo.OnCompleteClickCallBack?.Invoke();
    }

    void Share()
    {
        PauseVdieo();
        OpenSharePanel();
    }

    void Submit()
    {
        PauseVdieo();
        if (take.IsBusy) return;
        if (setVideoInfo.isJob ? take.IsSubmitted : take.IsUploaded)
        {
            UploadChain.Toast(UploadChain.AlreadyUploaded);
            return;
        }
        if (!setVideoInfo.isJob) StatisticsJobSubmit(UploadChain.Asked);
        UploadRecord("");
    }

    // The way to the service

    /// <param name="path">Empty for the last recording.</param>
    public void UploadRecord(string path)
    {
        Use(path);
        var plan = new UploadPlan(this)
        {
            AskTicket = done => GetUploadToken(UploadChain.Hand(done)),
            Starting = () => ShowProgressTip(0, UploadChain.Uploading),
            Progress = OnQiniuUploadProgressCallBack,
            StatisticsId = uploadVideoInfo.materialId ?? "",
        };
        // The child may be in another practice by the time of an answer.
        (Take film, SetVideoInfo actions, UploadVideoInfo upload, PlayPreviewVideo preview) =
            (take, setVideoInfo, uploadVideoInfo, playPreviewVideo);
        film.Upload(plan, outcome =>
        {
            PanelManager.HideToast();
            ShowOverlay(false);
            CLog.i(tag, "七牛：上传  " + film.IsUploaded);
            if (outcome != UploadOutcome.Uploaded) return;
            if (actions.isJob) HandIn(film, upload, preview);
            else if (film == take) OpenSharePanel();
        });
    }

    public static void RequestToken(Dictionary<string, string> fields, UploadTokenCallback done) =>
        UploadChain.RequestTicket(UploadChain.TokenCall, fields, ticket => UploadChain.Hand(ticket, done));

    public void GetUploadToken(UploadTokenCallback done)
    {
        UploadVideoInfo info = uploadVideoInfo;
        if (OnGetTokenCallBack == null)
        {
            UploadChain.Hand(null, done);
            return;
        }
        Dictionary<string, string> fields = UploadChain.TokenFields(info.materialId, info.lessonId,
            setVideoInfo.isJob, info.videoDuration, info.gameType, "3", "0");
        OnGetTokenCallBack(fields, done);
    }

    void HandIn(Take film, UploadVideoInfo upload, PlayPreviewVideo preview)
    {
        UploadingProgress overlay = preview == playPreviewVideo ? Overlay : null;
        if (overlay != null) overlay.ShowHandingIn(true);
        film.Submit(upload.materialId, upload.lessonId, isAccepted =>
        {
            if (overlay != null) overlay.ShowHandingIn(false);
            if (!isAccepted) return;
            film.Delete();
            CSTimer.AddTimer(ResultDelay, "ShowPianoResultPanel").OnCompleted(() =>
            {
                if (film == take && preview == playPreviewVideo) Complete();
            });
        }, isOffered: false, place: preview);
    }

    /// <summary>Hands the stored film in as homework, and says what the service answers.</summary>
    public void OnSubmitJobCallBack(string videoKey, Action<bool> answered = null) =>
        Take.HandIn(this, videoKey, uploadVideoInfo.materialId, uploadVideoInfo.lessonId, answered);

    public void StatisticsJobSubmit(int status, string message = "") => UploadChain.Report(uploadVideoInfo.materialId, status, message);

    /// <summary>A link needs the upload, so that comes first.</summary>
    public void OpenSharePanel()
    {
        if (take.IsUploaded) UploadChain.SharePerformance(playPreviewVideo, take.Ticket, curSongName);
        else UploadRecord("");
    }

    public static void OnQiniuUploadProgressCallBack(float progress) => instance?.ShowProgressTip(progress, UploadChain.Uploading);

    public void ShowProgressTip(float progress, string text)
    {
        if (uploadVideoInfo.progressSlider != null) uploadVideoInfo.progressSlider.Value = progress;
        if (uploadVideoInfo.uploadingText != null) uploadVideoInfo.uploadingText.Value = text + UploadChain.Percent(progress);
        ShowOverlay(progress < 1);
    }

    UploadingProgress Overlay =>
        uploadVideoInfo.progressSlider == null ? null : uploadVideoInfo.progressSlider.Transform.Parent.Object.Get<UploadingProgress>();

    void ShowOverlay(bool isShown)
    {
        UploadingProgress overlay = Overlay;
        if (overlay != null) overlay.ShowStoring(isShown);
    }
}
