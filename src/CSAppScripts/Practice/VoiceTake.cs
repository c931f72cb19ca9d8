using com.quorble.Audio;
using CSUtils;

namespace CSAppScripts;

/// <summary>What the microphone heard in one run: recorded with its pauses left out, and an MP3 some time after its end.</summary>
public sealed class VoiceTake
{
    bool isCreated, isEncoding;
    Action onReady;

    static AudioRecordManager Recorder => AudioRecordManager.Instance;

    /// <summary>It runs or is paused.</summary>
    public bool IsOpen { get; private set; }
    /// <summary>Of the last finished run; empty before.</summary>
    public string Mp3Path { get; private set; } = "";

    /// <summary>Begins a new file, or goes on with the open one.</summary>
    public void Start()
    {
        if (!isCreated)
        {
            CLog.i(nameof(VoiceTake), "========创建录音");
            Recorder.createAudioRecorder();
        }
        isCreated = IsOpen = true;
        CLog.i(nameof(VoiceTake), "========开始录音");
        Recorder.startAudioRecorder();
    }

    public void Pause()
    {
        if (IsOpen) Recorder.pauseAudioRecorder();
    }

    public void Drop()
    {
        if (!IsOpen) return;
        IsOpen = false;
        Recorder.stopAudioRecorder();
        CLog.i(nameof(VoiceTake), "___audioRecorder___ deleteAudioRecordFile: " + AudioRecordManager.wavFilePath);
        AudioRecordManager.deleteAudioRecordFile(AudioRecordManager.wavFilePath);
    }

    public void Finish()
    {
        if (!IsOpen) return;
        (IsOpen, isEncoding, onReady) = (false, true, null);
        CLog.i(nameof(VoiceTake), "========停止录音");
        Recorder.stopAudioRecorder();
        AudioRecorder.setSuccessCallback(Mp3EncodeSuccess);
        Recorder.encodeAudioWavToMp3();
        Mp3Path = AudioRecordManager.mp3FilePath;
    }

    /// <summary>The last run is over for good: if the next one is not recorded, there is none.</summary>
    public void Forget() => TakeUp("");

    /// <summary>In place of the last run's: the recording of an earlier visit.</summary>
    public void TakeUp(string mp3Path) => (Mp3Path, isEncoding, onReady) = (mp3Path, false, null);

    /// <summary>Calls back once the MP3 is complete; never when there is none.</summary>
    public void WhenReady(Action then)
    {
        if (isEncoding) onReady += then;
        else if (File.Exists(Mp3Path)) then();
    }

    void Mp3EncodeSuccess(string wavPath, string mp3Path)
    {
        CLog.i(nameof(VoiceTake), "___audioRecorder___ Mp3EncodeSuccess " + mp3Path);
        CLog.i(nameof(VoiceTake), "转换成功" + File.Exists(mp3Path));
        AudioRecordManager.Mp3EncodeSuccess(wavPath, mp3Path);
        if (mp3Path != Mp3Path) return;
        Action ready = onReady;
        (isEncoding, onReady) = (false, null);
        ready?.Invoke();
    }

    public void Free()
    {
        Drop();
        if (isCreated) Recorder.freeAudioRecorder();
        isCreated = false;
    }
}
