/*
 * Drives the host's single camera process through one stored id, which is 0 while no process
 * exists. A caller creates the process, starts a capture with a path, may pause and resume it,
 * ends it, and finally clears the process. Most calls first pass through May, which logs them and
 * stops them when the id is 0. The capture calls also switch the writing of AudioProcess on and
 * off, so that sound is written only while the film runs. The state is static and starts afresh
 * whenever FrameLoop.Beginning fires.
 */
using com.quorble.Audio;
using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <param name="t">Seconds that were recorded.</param>
public delegate void VideoProcessFinishCallback(float t);
public delegate void VideoProcessUpdateCallback(nint texPtr, int flag);

public enum AVCaptureVideoOrientation
{
    AVCaptureVideoOrientationPortrait = 1,
    AVCaptureVideoOrientationPortraitUpsideDown = 2,
    AVCaptureVideoOrientationLandscapeRight = 3,
    AVCaptureVideoOrientationLandscapeLeft = 4,
}

/// <summary>The host's one camera process. Without one, every call is refused with a line in the log.</summary>
public static class VideoProcess
{
    /// <summary>What <see cref="create"/> answers while another process exists; never the id of a texture.</summary>
    public const int Refused = 1;
    const string tag = "VideoProcess", Mark = "___VideoProcess___ ";

    /// <summary>
    /// Both the host's id and the mark of existence: if the host answered 0, create could be called
    /// again at once.
    /// </summary>
    static int vpPtr;
    /// <summary>
    /// Held here and not handed to the host, so that clear can drop it while a finish is still
    /// queued.
    /// </summary>
    static VideoProcessFinishCallback _recordFinshCallback;

    static VideoProcess() => FrameLoop.Beginning += () => (vpPtr, videoPath, _recordFinshCallback) = (0, null, null);

    /// <summary>
    /// Set when a capture starts. It outlasts clear, so the path can still be read once the process
    /// is gone.
    /// </summary>
    public static string videoPath { get; private set; }

    public static bool isNoNull() => vpPtr != 0;

    /// <summary>The id of the camera's texture. The host chooses the rate itself.</summary>
    public static int create(int isFront, int fps = 25)
    {
        if (isNoNull())
        {
            CLog.Ex(tag, Mark + "create Error!! 上一次创建还没有释放！");
            return Refused;
        }
        CLog.W(tag, Mark + "create");
        return vpPtr = NativeBridgeHelper.videoProcessCreate(isFront);
    }

    public static void clear()
    {
        if (!isNoNull())
        {
            CLog.Ex(tag, Mark + "clear ERROR!!!! 没创建？？多次释放？？");
            return;
        }
        CLog.W(tag, Mark + "clear");
        NativeBridgeHelper.videoProcessClear();
        (vpPtr, _recordFinshCallback) = (0, null);
    }

    /// <summary>
    /// Logs the call either way, with the detail joined on, as in "changeCamera=1", and adds an
    /// error line when there is no process. The caller must heed the result.
    /// </summary>
    static bool May(string operation, string detail = "")
    {
        CLog.W(tag, Mark + operation + detail);
        if (!isNoNull()) CLog.Ex(tag, $"{Mark}{operation} Error!! 未创建！");
        return isNoNull();
    }

    public static void start()
    {
        if (May("start")) NativeBridgeHelper.videoProcessStart();
    }

    public static void stop()
    {
        if (May("stop")) NativeBridgeHelper.videoProcessStop();
    }

    public static void resume()
    {
        if (May("resume")) NativeBridgeHelper.videoProcessResume();
    }

    public static void startCaptureWithPath(string path)
    {
        if (!May("startCaptureWithPath", ":" + path)) return;
        videoPath = path;
        // Reset comes before writing is switched on below, so the new film's sound does not follow
        // on from an earlier one.
        AudioProcess.resetWriteRecordFile();
        NativeBridgeHelper.videoProcessStartCaptureWithPath(path);
        AudioProcess.enableWriteRecordFile(1);
    }

    public static void pauseCapture()
    {
        if (!May("pauseCapture")) return;
        NativeBridgeHelper.videoProcessPauseCapture();
        AudioProcess.enableWriteRecordFile(0);
    }

    public static void resumeCapture()
    {
        if (!May("resumeCapture")) return;
        NativeBridgeHelper.videoProcessResumeCapture();
        AudioProcess.enableWriteRecordFile(1);
    }

    public static void endCapture()
    {
        if (!May("endCapture")) return;
        // Sound stops before the host closes the film; pauseCapture does it the other way round.
        AudioProcess.enableWriteRecordFile(0);
        NativeBridgeHelper.videoProcessEndCapture();
    }

    /// <summary>To the other camera, whatever the argument says.</summary>
    public static void changeCamera(int isFront)
    {
        if (May("changeCamera", "=" + isFront)) NativeBridgeHelper.videoProcessChangeCamera();
    }

    /// <summary>Only noted: the host's picture is always upright.</summary>
    public static void setVideoOrientation(AVCaptureVideoOrientation orientation) => May("setVideoOrientation", "=" + orientation);

    public static nint getTex() => NativeBridgeHelper.videoProcess_getTex(vpPtr);
    public static float getCurrntTime() => 0;

    public static void setUpdateCallback(VideoProcessUpdateCallback callback)
    {
        if (May("setUpdateCallback")) NativeBridgeHelper.videoProcess_setUpdateCallback(callback);
    }

    public static void setFinishCallback(VideoProcessFinishCallback callback)
    {
        if (May("setFinishCallback")) NativeBridgeHelper.videoProcess_setFinishCallback(callback);
    }

    /// <summary>Called on the main thread once a film is complete, unless the process was cleared before.</summary>
    public static void setRecordFinishCallback(VideoProcessFinishCallback callback)
    {
        if (isNoNull()) _recordFinshCallback = callback;
        // The field is read when the posted action runs, not when the host reports. A clear in
        // between leaves null and nothing is called; a callback set in between is the one that
        // gets the seconds.
        setFinishCallback(t => FrameLoop.Post(() => _recordFinshCallback?.Invoke(t)));
    }
}
