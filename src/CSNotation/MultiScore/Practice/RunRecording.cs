using com.quorble.Audio;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;

namespace MultiScore;

/// <summary>The sound of one run. It is uploaded as soon as both its MP3 and the service's leave to upload are there.</summary>
sealed class RunRecording
{
    const string tag = "RunRecording";

    readonly string wavFilePath;
    string mp3FilePath, qiniuKey, qiniuToken;

    /// <summary>Begins to record.</summary>
    public RunRecording()
    {
        string folder = SafePath.In(Platform.DataFolder + "/AudioRecord", SafePath.Name(UserHelper.Instance.UID));
        Directory.CreateDirectory(folder);
        wavFilePath = $"{folder}/{DateTimeOffset.UtcNow.ToUnixTimeMilliseconds()}.wav";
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
        AudioRecorder.setSuccessCallback((wav, mp3) =>
        {
            File.Delete(wav);
            if (wav == wavFilePath) mp3FilePath = mp3;
            UploadWhenReady();
        });
        AudioRecorder.encodeToMp3(wavFilePath, Path.ChangeExtension(wavFilePath, ".mp3"));
    }

    public void UploadAs(string key, string token)
    {
        (qiniuKey, qiniuToken) = (key, token);
        if (key == "" || token == "") CLog.E(tag, "The recording stays here: the service named no place for it.");
        UploadWhenReady();
    }

    void UploadWhenReady()
    {
        if (mp3FilePath == null || string.IsNullOrEmpty(qiniuKey) || string.IsNullOrEmpty(qiniuToken)) return;
        NativeBridgeHelper.UploadToCDN(mp3FilePath, qiniuKey, qiniuToken, null, (isDone, _) => CLog.i(tag, "Recording uploaded: " + isDone));
        qiniuKey = qiniuToken = null;
    }
}
