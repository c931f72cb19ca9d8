using com.quorble.Audio;
using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>Shows the camera in its own raw image for as long as it is enabled.</summary>
[Requires(typeof(RawImage))]
public sealed class CameraImage : Component
{
    const string tag = "CameraImage";
    const int PlayAndRecord = 12;

    public int isFront = 1;
    /// <summary>Leaves the sound system as it is.</summary>
    public bool dontInitAudioFlag;
    readonly CameraTake camera = new();
    static CameraImage newest;

    /// <summary>Also when the camera was refused.</summary>
    public bool isRun { get; private set; }

    protected override void OnEnabled() => StartVideo();
    protected override void OnDisabled() => StopVideo();

    /// <summary>A <see cref="VideoProcessUpdateCallback"/> for the image that was started last.</summary>
    public static void updateCallBack(nint texPtr, int flag)
    {
        if (newest != null) newest.camera.TakePushed(texPtr);
    }

    public void StartVideo()
    {
        StopVideo();
        newest = this;
        if (!dontInitAudioFlag)
        {
            AudioProcess.resetAudioSession(PlayAndRecord);
            AudioProcess.audioInit();
        }
        if (NativeBridgeHelper.requestCameraPermission()) camera.Open(isFront, Get<RawImage>());
        CLog.i(tag, "Start__________Video");
        isRun = true;
    }

    public void StopVideo()
    {
        if (!isRun) return;
        camera.Close();
        CLog.i(tag, "Stop__________Video");
        isRun = false;
    }
}
