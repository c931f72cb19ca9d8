using CSUtils;
using StageEngine;

namespace CSAppScripts;

// The second way to a recording: the child, filmed by the camera.
public sealed partial class RecordVideoController
{
    public CameraInfo cameraInfo;
    readonly CameraTake camera = new();

    public static void InitCameraInfo(CameraInfo info) => instance.GetCameraInfo(info);
    public void GetCameraInfo(CameraInfo info) => cameraInfo = info;

    void NoteCamera() =>
        (cameraInfo.isVideoRecording, cameraInfo.isVideoRecordEnable, cameraInfo.videoRecordTexture) =
            (camera.IsCapturing, camera.IsOpen, camera.Texture);

    public void createVideoProcess()
    {
        CLog.i(tag, "createVideoProcess");
        camera.Open(1, cameraInfo.videoRecordDispalyImage, cameraInfo.videoRecordDisplayBgImage);
        NoteCamera();
        if (cameraInfo.videoRecordDispalyNode == null) return;
        UiRect place = cameraInfo.videoRecordDispalyNode.Rect;
        (place.SizeDelta, place.AnchoredPosition) = (new Vector2(355, 200), new Vector2(20, -20));
    }

    /// <summary>A <see cref="VideoProcessUpdateCallback"/>.</summary>
    public static void updateCallBack(nint texPtr, int flag)
    {
        if (instance == null) return;
        instance.camera.TakePushed(texPtr);
        instance.NoteCamera();
    }

    public void startVideoCapture()
    {
        bool isNew = camera.StartOrResume();
        take = camera.Take;
        NoteCamera();
        CLog.i(tag, (isNew ? "startVideoCapture: " : "videoProcessResumeCapture: ") + take.Path);
    }

    public void pauseVideoCapture()
    {
        if (camera.IsCapturing) CLog.i(tag, "pauseVideoCapture");
        camera.Pause();
    }

    public void stopVideoCapture()
    {
        CLog.i(tag, "stopVideoCapture: " + take.Path);
        camera.End();
        NoteCamera();
    }

    public void stopVideoProcess()
    {
        CLog.i(tag, "stopVideoProcess");
        camera.Close();
        NoteCamera();
    }

    public void deleteRecordVideoFile()
    {
        CLog.i(tag, "deleteRecordVideoFile: " + take.Path);
        take.Delete();
    }
}
