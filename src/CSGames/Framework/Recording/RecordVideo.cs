namespace CSGames;

/// <summary>Films the child in a game, waits for the file, and shares it. Without its camera flag it only shows the picture.</summary>
public sealed class RecordVideo : IRecordVideo
{
    const string _tag = "RecordVideo";
    const int WaitingToast = 5, Looks = 10;

    public static RecordVideo Instance;
    /// <summary>The last film was found after it ended.</summary>
    public bool record_OK;

    readonly CameraTake camera = new();
    WebCamTexture webCamTexture;
    bool isInitEnd, isWaiting;
    Vector3 offsetPos;

    protected override Take Take => camera.Take;
    public bool isVideoRecordEnable { get; private set; }

    public static RecordVideo GetObj(SceneObject owner) => owner.GetOrAdd<RecordVideo>();

    /// <summary>A lesson may hide the game and go on without it.</summary>
    protected override void OnLeft()
    {
        if (isWaiting) StopWaiting();
        DropCapture();
        stopVideoProcess();
        VideoClear();
        Take.DeleteKept();
    }

    // The camera

    public override void Init()
    {
        isInitEnd = true;
        if (isRecordCmera) createVideoProcess();
        else StgCamRecordVideo.ShowCamVideo(this, rawImage, texture => webCamTexture = texture);
        Instance = this;
    }

    public void createVideoProcess()
    {
        if (camera.IsOpen) return;
        camera.Open(1, rawImage);
        (isVideoRecording, isVideoRecordEnable) = (false, camera.IsOpen);
    }

    /// <summary>A <see cref="VideoProcessUpdateCallback"/> for the newest recorder.</summary>
    public static void updateCallBack(nint texPtr, int flag)
    {
        if (Instance != null) Instance.camera.TakePushed(texPtr);
    }

    public void startVideoProcess() => camera.ResumePicture();
    public void pauseVideoProcess() => camera.StopPicture();
    public void resumeVideoProcess() => camera.ResumePicture();
    public override void VideoClear() => camera.Close();

    public override void stopVideoProcess()
    {
        isVideoRecording = isVideoRecordEnable = false;
        camera.StopPicture();
        if (webCamTexture != null) webCamTexture.Stop();
    }

    // The film

    public override void startRecord()
    {
        if (!isInitEnd) return;
        if (RecordVideoPanel != null) RecordVideoPanel.Active = true;
        if (userInfo != null) userInfo.Value = UserHelper.Instance.getUserName + "正在弹琴";
        startVideoCapture();
    }

    public void startVideoCapture()
    {
        if (!isInitEnd) return;
        camera.Start();
        isVideoRecording = true;
    }

    public override void pauseVideoCapture()
    {
        isVideoRecording = false;
        camera.Pause();
    }

    public override void resumeCapture()
    {
        isVideoRecording = isInitEnd;
        camera.Resume();
    }

    /// <summary>Also during a pause.</summary>
    public override void stopVideoCapture()
    {
        isVideoRecording = false;
        if (!camera.IsCapturing) return;
        camera.End(isThere => onAndroidRecordFinish(isThere ? "1" : "0"));
        isWaiting = true;
        PanelManager.ShowToast(WaitingToast, UploadChain.PleaseWait);
    }

    /// <summary>Ends a film that nobody wants. Its file goes, also when the game is gone by then.</summary>
    public void DropCapture()
    {
        isVideoRecording = false;
        camera.Drop();
    }

    public void OnRecordOver()
    {
        stopVideoCapture();
        record_OK = true;
        if (isWaiting) PanelManager.ShowToast(WaitingToast, "处理中。。。");
    }

    public void onAndroidRecordFinish(string _)
    {
        if (this == null || !IsRunning || !isRecordCmera) return;
        var owner = Get<IRecordVideoOwner>();
        int count = 0;
        isWaiting = true;
        Every(1, () => LookForFile(owner, ++count));
    }

    void LookForFile(IRecordVideoOwner owner, int count)
    {
        // The last look gives up: a file that comes only now is dropped.
        record_OK = count < Looks && Take.Exists;
        if (!record_OK && count < Looks) return;
        StopWaiting();
        if (!record_OK)
        {
            UploadChain.Toast("文件录制失败");
            deleteRecordVideoFile(Take.Path);
            owner?.OnRecordFailed();
            return;
        }
        EndFilm(owner);
    }

    /// <summary>
    /// A <see cref="VideoProcessFinishCallback"/> for hosts that speak up only when the file is complete: one look is enough.
    /// </summary>
    public static void iosVideoRecordCallback(float seconds)
    {
        if (Instance == null || !Instance.isRecordCmera) return;
        Instance.StopWaiting();
        Instance.record_OK = Instance.Take.Exists;
        if (Instance.record_OK) Instance.EndFilm(Instance.Get<IRecordVideoOwner>());
        else UploadChain.Toast(UploadChain.FilmFailed);
    }

    void EndFilm(IRecordVideoOwner owner)
    {
        // The child broke the round off.
        if (owner is { IsGameOver: false } && !isVideoRecording) deleteRecordVideoFile(Take.Path);
        owner?.showGameEndActive();
    }

    void StopWaiting()
    {
        isWaiting = false;
        PanelManager.HideToast();
        DropWaits();
    }

    // Sharing

    public override void OnShareBtnClick()
    {
        if (upLoadOk) OpenSharePanel();
        else UploadRecord();
    }

    public void UploadRecord()
    {
        var plan = new UploadPlan(this) { AskTicket = done => GetUploadToken(UploadChain.Hand(done)) };
        Take.UploadBehindToast(plan, WaitingToast, OnVideoUploadCompleteCallback);
    }

    public void GetUploadToken(UploadTokenCallback done) => RecordVideoController.RequestToken(null, done);

    void OnVideoUploadCompleteCallback(UploadOutcome outcome)
    {
        CLog.i(_tag, "Upload: " + outcome);
        if (outcome == UploadOutcome.Uploaded && isRecordCmera) OpenSharePanel();
    }

    public void OpenSharePanel() =>
        UploadChain.ShareWork(this, Take.Ticket, "", "", UploadChain.WorkLink(Take.Ticket, UploadChain.CameraRoute));

    // The child moves the frame

    public void PointDown() => offsetPos = RecordVideoPanel.Transform.Position - Pointer;
    public void DragVideoPanel() => RecordVideoPanel.Transform.Position = Pointer + offsetPos;

    Vector3 Pointer
    {
        get
        {
            Camera eye = ((ISorted)RecordVideoPanel.GetInParents<Canvas>()).OnlyCamera;
            UiSpace.ScreenToWorld(RecordVideoPanel.Rect, Touches.PointerPosition, eye, out Vector3 place);
            return place;
        }
    }
}
