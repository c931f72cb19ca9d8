using System.Globalization;

namespace CSAppScripts;

// The host's camera and its cutting room. Screens reach the camera through VideoProcess.
public sealed partial class NativeBridgeHelper
{
    AndroidShortVideoCallback shortVideoCallback;

    public AndroidShortVideoCallback androidShortVideoCallback =>
        shortVideoCallback ??= new(percent => onProgressCallback(percent / 100f), onFaildCallback, onSuccessCallback);

    /// <summary>The id of the texture that shows the camera; 0 without a host.</summary>
    public static int videoProcessCreate(int isFront) => Ask(0, "videoProcessCreate", isFront);
    public static int videoProcessStart() => Ask(0, "videoProcessStart");
    public static void videoProcessStop() => Tell("videoProcessStop");
    public static void videoProcessResume() => Tell("videoProcessResume");
    public static void videoProcessClear() => Tell("videoProcessClear");
    public static void videoProcessUpdateFrame() => Tell("videoProcessUpdateFrame");
    public static void videoProcessStartCaptureWithPath(string path) => Tell("videoProcessStartCaptureWithPath", path);
    public static void videoProcessPauseCapture() => Tell("videoProcessPauseCapture");
    public static void videoProcessResumeCapture() => Tell("videoProcessResumeCapture");
    public static void videoProcessEndCapture() => Tell("videoProcessEndCapture");
    /// <summary>Milliseconds that were recorded.</summary>
    public static long videoProcessGetCurrentTime() => Ask(0L, "videoProcessGetCurrentTime");
    public static void videoProcessChangeCamera() => Tell("videoProcessChangeCamera");

    internal static int videoProcess_getTex(int process) => Ask(0, "videoProcess_getTex", process);
    internal static void videoProcess_setUpdateCallback(VideoProcessUpdateCallback callback) =>
        Tell("videoProcess_setUpdateCallback", callback);
    internal static void videoProcess_setFinishCallback(VideoProcessFinishCallback callback) =>
        Tell("videoProcess_setFinishCallback", callback);
    internal static void setFrameCallback(OnFrameAvailableCallback listener) => Tell("setFrameCallback", listener);
    internal static void composeVideo(string json, AndroidShortVideoCallback listener) => Tell("composeVideo", json, listener);

    /// <summary>The answers come to the three compose callbacks.</summary>
    public void ComposeVideo(string json) => androidShortVideoCallback.composeVideo(json);

    // Scripts for other devices frame their job with these two; there is nothing to do for them here.
    public void CreateComposeVideo() { }
    public void FreeComposeVideo() { }

    public static void onSuccessCallback(string path) => Guard(() => Instance.onComposSuccessCallback?.Invoke(path));
    public static void onFaildCallback(string content) => Guard(() => Instance.onComposeFailedCallback?.Invoke(content));

    public static void onProgressCallback(float progress) =>
        Guard(() => Instance.onComposeProgressCallback?.Invoke(progress.ToString(CultureInfo.InvariantCulture)));
}
