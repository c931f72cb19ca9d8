using CSAppScripts;
using CSUtils;

namespace MultiScore;

/// <summary>The sound of one run. It is uploaded as soon as both its MP3 and the service's leave to upload are there.</summary>
sealed class RunRecording
{
    const string tag = "RunRecording";

    readonly VoiceTake take = new();

    /// <summary>Begins to record, or goes on after a pause.</summary>
    public void Start() => take.Start();
    public void Pause() => take.Pause();
    public void Discard() => take.Drop();
    public void Finish() => take.Finish();

    public void UploadAs(string key, string token)
    {
        if (key == "" || token == "")
        {
            CLog.E(tag, "The recording stays here: the service named no place for it.");
            return;
        }
        Dictionary<string, string> place = QiNiuUploadManager.PlaceOf(key, token);
        WaitingSounds.Note(take.Mp3Path, place);
        take.WhenReady(() => QiNiuUploadManager.UpLoadRecordFile(take.Mp3Path, place));
    }
}
