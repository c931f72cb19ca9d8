namespace CSGames;

/// <summary>Shows the child's live picture in a game and may film it.</summary>
public abstract class IRecordVideo : Component
{
    const string _tag = "IRecordVideo";

    /// <summary>False during a pause.</summary>
    public bool isVideoRecording;
    /// <summary>The frame around the picture.</summary>
    public SceneObject RecordVideoPanel;
    /// <summary>False: only the picture, no film.</summary>
    public bool isRecordCmera = true;
    public RawImage rawImage;
    public Text userInfo;
    /// <summary>Told whether the picture has started.</summary>
    protected Action<bool> onShowCamraVideoAction;

    protected virtual Take Take { get; } = new("");
    public string _recordVideoPath => Take.Path;
    public bool upLoadOk => Take.IsUploaded;
    public bool saveOk => Take.IsSaved;

    public abstract void Init();
    public abstract void startRecord();
    public abstract void stopVideoCapture();
    public abstract void stopVideoProcess();
    public abstract void pauseVideoCapture();
    public abstract void resumeCapture();
    public abstract void VideoClear();
    public abstract void OnShareBtnClick();

    public void Init(bool isRecordCmera, RawImage rawImage, SceneObject panel, bool enabled)
    {
        (this.isRecordCmera, this.rawImage, RecordVideoPanel) = (isRecordCmera, rawImage, panel);
        Enabled = enabled;
        Init();
    }

    public void AddCameraRecordVideoAction(Action<bool> action) => onShowCamraVideoAction = action;

    public void deleteRecordVideoFile(string path)
    {
        CLog.i(_tag, "...deleteRecordVideoFile()...." + path);
        if (!File.Exists(path)) return;
        CFile.DeleteFile(path, null);
        Platform.Note($"deleteRecordVideoFile: {path}文件已删除");
    }

    public void Close()
    {
        if (rawImage != null) rawImage.Object.Active = false;
        stopVideoProcess();
    }

    public string getPath()
    {
        CLog.i(_tag, $"{Take.Path}....{Take.Exists}");
        return Take.Path;
    }

    public void OnsaveButtonClick() => Save(Take);

    /// <summary>The child is done with its film, which goes into the album, and with the camera.</summary>
    public void Keep()
    {
        Take.Keep();
        VideoClear();
    }

    /// <summary>Into the album, once. Only success is told.</summary>
    internal static void Save(Take take) => take.Save($"{TimeUtil.TimeUtil.getTimeStamp()}.mp4", isSaved =>
    {
        if (isSaved) UploadChain.Toast(UploadChain.Saved);
    });
}
