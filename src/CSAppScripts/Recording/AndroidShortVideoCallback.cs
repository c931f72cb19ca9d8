using StageEngine;

namespace CSAppScripts;

/// <summary>Hears, on any thread, how the host gets on with cutting films together, and tells it on the main one.</summary>
public sealed class AndroidShortVideoCallback()
{
    /// <param name="progress">Percent.</param>
    public delegate void OnComposeProgress(int progress);
    public delegate void OnComposeFailed(string failedReason);
    public delegate void OnComposeSuccess(string videoPath);

    public OnComposeProgress composeProgress;
    public OnComposeFailed composeFailed;
    public OnComposeSuccess composeSuccess;

    public AndroidShortVideoCallback(OnComposeProgress progress, OnComposeFailed failed, OnComposeSuccess success) : this() =>
        (composeProgress, composeFailed, composeSuccess) = (progress, failed, success);

    public void composeVideo(string json) => NativeBridgeHelper.composeVideo(json, this);

    public void onComposeProgress(int progress)
    {
        if (composeProgress != null) FrameLoop.Post(() => composeProgress?.Invoke(progress));
    }

    public void onComposeFailed(string failedReason) => FrameLoop.Post(() => composeFailed?.Invoke(failedReason));
    public void onComposeSuccess(string videoPath) => FrameLoop.Post(() => composeSuccess?.Invoke(videoPath));
}
