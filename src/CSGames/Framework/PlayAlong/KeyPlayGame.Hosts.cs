namespace CSGames;

// For hosts that film the child themselves: they push its picture and tell when a film is complete.
public abstract partial class KeyPlayGame
{
    /// <summary>The live game; null when there is none.</summary>
    public static KeyPlayGame newPianoGameMusicPlay => SceneObject.FindComponent<KeyPlayGame>();

    /// <summary>A <see cref="VideoProcessUpdateCallback"/> for the live game.</summary>
    public static void updateCallBack(nint texPtr, int flag)
    {
        KeyPlayGame live = newPianoGameMusicPlay;
        if (live != null) live.recorder.TakePushed(texPtr);
    }

    public static void DidInitialise(bool isSuccess, string message) => RecordVideoController.DidInitialise(isSuccess, message);

    public void pauseVideoProcess() => recorder.FreezePicture(true);
    public void resumeVideoProcess() => recorder.FreezePicture(false);
    public void pauseAudioRecorder() => voice.Pause();

    // Handlers for NativeBridgeHelper.onAndroidRecordFinish

    public void onAndroidRecordFinish(string path) => CameraTake.HearFinish(_tag, path);

    /// <summary>Opens the preview, and hears of one film only.</summary>
    public void RecordVideoOnComplete(string content)
    {
        NativeBridgeHelper.Instance.onAndroidRecordFinish -= RecordVideoOnComplete;
        recorder.ShowFilm();
    }

    /// <summary>The same for a film of the camera.</summary>
    public void RecordByCameraComplete(string content)
    {
        NativeBridgeHelper.Instance.onAndroidRecordFinish -= RecordByCameraComplete;
        recorder.ShowFilm();
    }
}
