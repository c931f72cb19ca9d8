using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>The camera recording of one practice screen.</summary>
public sealed class VideoProcessManager
{
    const string tag = "VideoProcessManager";

    public static VideoProcessManager Instance;

    readonly CameraTake camera = new();
    int isFront;
    Action<string> onAndroidRecordComplete;
    Action<float> iosVideoRecordCallbackComplete;

    static VideoProcessManager() => FrameLoop.Beginning += () => Instance = null;
    public VideoProcessManager() => Instance = this;

    /// <summary>Also during a pause.</summary>
    public bool IsVideoRecording => camera.IsCapturing;
    public Take Take => camera.Take;

    public Texture GetRenderRawImage() => camera.Texture;
    public string GetRecordPath() => Take.Path;
    public void DelectRecordFile() => Take.Delete();

    /// <param name="androidComplete">Gets "1" when the film is there; a failure is shown here.</param>
    /// <param name="iosComplete">Gets the film's seconds, from hosts that report through <see cref="iosVideoRecordCallback"/>.</param>
    public void AddRecordCompleteListener(Action<string> androidComplete, Action<float> iosComplete = null)
    {
        RemoveRecordCompleteListener();
        (onAndroidRecordComplete, iosVideoRecordCallbackComplete) = (androidComplete, iosComplete);
        NativeBridgeHelper.Instance.onAndroidRecordFinish += onAndroidRecordFinish;
    }

    public void RemoveRecordCompleteListener()
    {
        (onAndroidRecordComplete, iosVideoRecordCallbackComplete) = (null, null);
        NativeBridgeHelper.Instance.onAndroidRecordFinish -= onAndroidRecordFinish;
    }

    void onAndroidRecordFinish(string text)
    {
        if (CameraTake.HearFinish(tag, text)) onAndroidRecordComplete?.Invoke(text);
    }

    /// <summary>A <see cref="VideoProcessFinishCallback"/> for the newest manager.</summary>
    public static void iosVideoRecordCallback(float time)
    {
        if (Instance == null) return;
        CLog.E(tag, "iosVideoRecordCallback  " + time);
        try { Instance.iosVideoRecordCallbackComplete?.Invoke(time); }
        catch (Exception e) { CLog.Ex("错误", e); }
    }

    /// <summary>A <see cref="VideoProcessUpdateCallback"/> for the newest manager.</summary>
    public static void updateCallBack(nint texPtr, int flag) => Instance?.camera.TakePushed(texPtr);

    public void CreatVideoProcess(RawImage videoProcessImage, int isFront)
    {
        if (camera.IsOpen) return;
        if (videoProcessImage == null)
        {
            CLog.Ex(tag, "videoProcessImage是空的，请检查！");
            return;
        }
        this.isFront = isFront;
        camera.Open(isFront, videoProcessImage);
        if (camera.IsOpen) CLog.E(tag, "videoProcess创建成功");
    }

    public void ChangeCamera()
    {
        isFront = isFront == 1 ? 0 : 1;
        CLog.E(tag, "切换摄像头：isFront:" + isFront);
        VideoProcess.changeCamera(isFront);
    }

    public void DisposeVideoProcess()
    {
        if (!camera.IsOpen) return;
        camera.Close();
        CLog.E(tag, "释放videoProcess");
    }

    /// <summary>Begins a new file, or goes on after a pause.</summary>
    public void StartRecord()
    {
        if (!camera.IsOpen) CLog.E(tag, "VideoProcess没有创建");
        else if (camera.StartOrResume()) CLog.E(tag, "startVideoCapture: " + Take.Path);
        else CLog.E(tag, "恢复录屏");
    }

    public void PauseRecord()
    {
        CLog.E(tag, camera.IsCapturing ? "暂停录屏" : "没有开始录屏或者没有创建录屏，无法暂停");
        camera.Pause();
    }

    public void StopRecord()
    {
        CLog.E(tag, camera.IsCapturing ? "停止录屏" : "没有开始录屏或者没有创建录屏，无法停止");
        camera.End();
    }
}
