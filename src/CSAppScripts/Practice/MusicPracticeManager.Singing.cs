using System.Globalization;
using com.quorble.Audio;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>The four scores are shares from 0 to 1.</summary>
public delegate void SingGameOverCallback(string levelStr, float pitchScore, float rhythmScore, float asrScore, float completionScore, string mp3FilePath);

// A run that the ear judges is recorded, and graded at its end.
public sealed partial class MusicPracticeManager
{
    /// <summary>Seconds that late answers on sung syllables are waited for.</summary>
    const float GradingWait = 10;

    /// <summary>The moment at which the recording began, in Unix milliseconds.</summary>
    public static string recordFileId { get; private set; }
    public static string recordFileDirectory => $"{Platform.DataFolder}/AudioRecord/{UserHelper.Instance.UID}/";
    public static string wavFilePath { get; private set; }
    public static string mp3FilePath { get; private set; }

    public SingGameOverCallback onSingGameOverCallback;
    [NotCopied] public bool enableAudioRecord;

    /// <summary>How far from its time each beat was heard.</summary>
    readonly Dictionary<int, int> beatPitchResultDict = [];
    bool isAudioRecording, isWaitingShown;

    void startAudioRecorder()
    {
        if (isAudioRecording)
        {
            AudioRecorder.resumeRecord();
            return;
        }
        if (AudioProcess.AudioPtr == 0) return;
        // Only now: the ear, which records, may be younger than the piece.
        AudioRecorder.create();
        AudioRecorder.setSuccessCallback(Mp3EncodeSuccess);
        Directory.CreateDirectory(recordFileDirectory);
        recordFileId = DateTimeOffset.UtcNow.ToUnixTimeMilliseconds().ToString(CultureInfo.InvariantCulture);
        wavFilePath = recordFileDirectory + recordFileId + ".wav";
        AudioRecorder.startRecord(wavFilePath);
        isAudioRecording = true;
    }

    /// <summary>Whether there was a recording.</summary>
    bool stopAudioRecorder()
    {
        if (!isAudioRecording) return false;
        isAudioRecording = false;
        AudioRecorder.stopRecord();
        return true;
    }

    static void Mp3EncodeSuccess(string wavPath, string mp3Path) => deleteAudioRecordFile(wavPath);

    static void deleteAudioRecordFile(string filePath)
    {
        try { if (File.Exists(filePath)) File.Delete(filePath); }
        catch (Exception e) { CLog.Ex("错误", e); }
    }

    /// <summary>Forgets what was recorded and heard, and a grading that is still to come.</summary>
    void DropRun()
    {
        if (stopAudioRecorder()) deleteAudioRecordFile(wavFilePath);
        StopWaiting();
        beatPitchResultDict.Clear();
        mearsureAsrResultDict.Clear();
        recordStreamShorts.Clear();
        clearAudioBytes();
    }

    void FinishRun()
    {
        mp3FilePath = null;
        if (stopAudioRecorder())
        {
            mp3FilePath = Path.ChangeExtension(wavFilePath, ".mp3");
            AudioRecorder.encodeToMp3(wavFilePath, mp3FilePath);
        }
        if (enableAudioProcess) DealyDealASR();
    }

    void DealyDealASR()
    {
        After(GradingWait, showResultPanel);
        // The waiting toast covers the screen: a game that asks for no grade is not held up by it.
        isWaitingShown = onSingGameOverCallback != null;
        if (isWaitingShown) PanelManager.ShowToast(2, "正在处理结果", Object);
    }

    void StopWaiting()
    {
        DropWaits(showResultPanel);
        if (isWaitingShown) PanelManager.HideToast();
        isWaitingShown = false;
    }

    void showResultPanel()
    {
        StopWaiting();
        static float Share(int part, int all) => all > 0 ? Math.Min(1, (float)part / all) : 0;
        int[] sung = [.. dealASRResult().Values];
        float pitch = Share(score.Current.statusExclusiveCountArr?.Take(3).Sum() ?? 0, score.Current.involveCount);
        float rhythm = Share(beatPitchResultDict.Values.Count(offset => Math.Abs(offset) < 5), score.Current.involveCount);
        float syllables = Share(sung.Sum(), sung.Length);
        string level = (pitch * 10 + syllables * 20 + pitch * 35 + rhythm * 35) switch { <= 19 => "E", <= 39 => "D", <= 59 => "C", <= 80 => "B", _ => "A" };
        CLog.i(tag, string.Create(
            CultureInfo.InvariantCulture,
            $"===评级{level}, 音准{pitch * 35}分,节奏{rhythm * 35}分,唱名{syllables * 20}分,完整性{pitch * 10}分,录音地址{mp3FilePath}"));
        onSingGameOverCallback?.Invoke(level, pitch, rhythm, syllables, pitch, mp3FilePath);
    }
}
