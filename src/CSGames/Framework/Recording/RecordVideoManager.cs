namespace CSGames;

/// <summary>Films the child, saves and shares the film, for screens that have no object to carry a <see cref="RecordVideo"/>.</summary>
public sealed class RecordVideoManager : Singleton<RecordVideoManager>
{
    const string _tag = "RecordVideoManager";
    const int WaitingToast = 2;

    /// <summary>Set by the caller before the camera is opened.</summary>
    public RawImage rawImage;
    public bool record_OK;

    readonly CameraTake camera = new();
    string curShareTitle = "", curShareContent = "";

    /// <summary>False during a pause.</summary>
    public bool isVideoRecording => camera.IsCapturing && !camera.IsPaused;
    public bool isVideoRecordEnable { get; private set; }
    public string recordVideoPath => camera.Take.Path;
    public bool upLoadOk => camera.Take.IsUploaded;
    public bool saveOk => camera.Take.IsSaved;

    public void register()
    {
        unRegister();
        NativeBridgeHelper.Instance.onAndroidRecordFinish += onAndroidRecordFinish;
    }

    public void unRegister() => NativeBridgeHelper.Instance.onAndroidRecordFinish -= onAndroidRecordFinish;
    public void onAndroidRecordFinish(string text) => record_OK = CameraTake.HearFinish(_tag, text);

    public void createVideoProcess()
    {
        camera.Open(1, rawImage);
        isVideoRecordEnable = camera.IsOpen;
    }

    /// <summary>A <see cref="VideoProcessUpdateCallback"/>.</summary>
    public static void updateCallBack(nint texPtr, int flag) => Instance.camera.TakePushed(texPtr);

    public void startVideoCapture() => camera.Start();
    public void pauseVideoCapture() => camera.Pause();
    public void resumeCapture() => camera.Resume();
    public void stopVideoCapture() => camera.End();

    public void stopVideoProcess()
    {
        camera.Pause();
        camera.StopPicture();
        isVideoRecordEnable = false;
    }

    public void resumeVideoProcess()
    {
        if (isVideoRecordEnable) return;
        camera.ResumePicture();
        camera.Resume();
        isVideoRecordEnable = camera.IsOpen;
    }

    /// <summary>Only after the picture was stopped.</summary>
    public void VideoClear()
    {
        if (!isVideoRecordEnable) camera.Close();
    }

    public void deleteRecordVideoFile(string path)
    {
        CLog.i(_tag, "deleteRecordVideoFile: " + recordVideoPath);
        new Take(path).Delete();
    }

    public void OnsaveButtonClick() => IRecordVideo.Save(camera.Take);
    public void setURLData(string title, string content) => (curShareTitle, curShareContent) = (title, content);

    public void OnShareBtnClick()
    {
        if (upLoadOk) OpenSharePanel();
        else UploadRecord();
    }

    public void UploadRecord() => camera.Take.UploadBehindToast(new UploadPlan(this) { Speaks = false }, WaitingToast, outcome =>
    {
        if (outcome == UploadOutcome.Uploaded) OpenSharePanel();
    });

    public void OpenSharePanel()
    {
        UploadTicket ticket = camera.Take.Ticket;
        string link = UploadChain.WorkLink(ticket, UploadChain.CameraRoute);
        UploadChain.ShareWork(rawImage, ticket, curShareTitle, curShareContent, link);
    }
}
