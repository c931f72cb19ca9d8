using com.quorble.Audio;
using CSAppScripts;
using CSUtils;

namespace MultiScore;

/// <summary>The sound of one run. It is uploaded as soon as both its MP3 and the service's leave to upload are there.</summary>
sealed class RunRecording
{
    const string tag = "RunRecording";

    readonly string wavFilePath, mp3FilePath;
    bool isEncoded;
    Dictionary<string, string> place;

    /// <summary>Begins to record.</summary>
    public RunRecording()
    {
        Directory.CreateDirectory(WaitingSounds.Folder);
        wavFilePath = $"{WaitingSounds.Folder}/{DateTimeOffset.UtcNow.ToUnixTimeMilliseconds()}.wav";
        mp3FilePath = Path.ChangeExtension(wavFilePath, ".mp3");
        AudioRecorder.startRecord(wavFilePath);
    }

    public void Discard()
    {
        AudioRecorder.stopRecord();
        File.Delete(wavFilePath);
    }

    public void Finish()
    {
        AudioRecorder.stopRecord();
        AudioRecorder.setSuccessCallback((wav, _) =>
        {
            File.Delete(wav);
            isEncoded |= wav == wavFilePath;
            UploadWhenReady();
        });
        AudioRecorder.encodeToMp3(wavFilePath, mp3FilePath);
    }

    public void UploadAs(string key, string token)
    {
        if (key == "" || token == "")
        {
            CLog.E(tag, "The recording stays here: the service named no place for it.");
            return;
        }
        place = QiNiuUploadManager.PlaceOf(key, token);
        WaitingSounds.Note(mp3FilePath, place);
        UploadWhenReady();
    }

    void UploadWhenReady()
    {
        if (!isEncoded || place == null) return;
        QiNiuUploadManager.UpLoadRecordFile(mp3FilePath, place);
        place = null;
    }
}
