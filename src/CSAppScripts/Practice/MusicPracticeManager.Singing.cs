using System.Globalization;
using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>The four scores are shares from 0 to 1.</summary>
public delegate void SingGameOverCallback(string levelStr, float pitchScore, float rhythmScore,
    float asrScore, float completionScore, string mp3FilePath);

// A run that the ear judges is recorded, and graded at its end.
public sealed partial class MusicPracticeManager
{
    /// <summary>Seconds that late answers on sung syllables are waited for.</summary>
    const float GradingWait = 10;

    public static string recordFileId => AudioRecordManager.recordFileId;
    public static string recordFileDirectory => AudioRecordManager.recordFileDirectory;
    public static string wavFilePath => AudioRecordManager.wavFilePath;
    public static string mp3FilePath => AudioRecordManager.mp3FilePath;

    public SingGameOverCallback onSingGameOverCallback;
    [NotCopied] public bool enableAudioRecord;

    /// <summary>How far from its time each beat was heard.</summary>
    readonly Dictionary<int, int> beatPitchResultDict = [];
    readonly VoiceTake voice = new();
    bool isWaitingShown;

    /// <summary>Forgets what was recorded and heard, and a grading that is still to come.</summary>
    void DropRun()
    {
        voice.Drop();
        StopWaiting();
        beatPitchResultDict.Clear();
        mearsureAsrResultDict.Clear();
        recordStreamShorts.Clear();
        clearAudioBytes();
    }

    void FinishRun()
    {
        voice.Forget();
        voice.Finish();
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
        string level = (pitch * 10 + syllables * 20 + pitch * 35 + rhythm * 35) switch
        {
            <= 19 => "E",
            <= 39 => "D",
            <= 59 => "C",
            <= 80 => "B",
            _ => "A",
        };
        CLog.i(tag, string.Create(
            CultureInfo.InvariantCulture,
            $"===评级{level}, 音准{pitch * 35}分,节奏{rhythm * 35}分,唱名{syllables * 20}分,完整性{pitch * 10}分,录音地址{voice.Mp3Path}"));
        onSingGameOverCallback?.Invoke(level, pitch, rhythm, syllables, pitch, voice.Mp3Path);
    }
}
