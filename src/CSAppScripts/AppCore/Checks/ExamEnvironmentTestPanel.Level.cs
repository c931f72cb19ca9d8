using com.quorble.Audio;
using com.quorble.common;
using CSUtils;
using StgUtils;

namespace CSAppScripts;

public sealed partial class ExamEnvironmentTestPanel
{
    const float Quietest = -125, Range = 33;

    /// <summary>From 0 to 1.</summary>
    static volatile float volume;
    static bool isRecording;

    public void startAudioProcess()
    {
        if (isRecording) return;
        AudioProcess.resetAudioSession(12);
        SharedEngine.OpenEar(this, APMode.APMode_RhythmModeFlow | APMode.APMode_RecordVolume | APMode.APMode_RecordStream);
        AudioProcess.audioInit();
        AudioProcess.start();
        AudioProcess.debugFree(1);
        AudioProcess.setRecordVolumeCallback(recordVolumeCallback);
        AudioProcess.startRecordVolume();
        AudioProcess.enableRecordVolumeCal(1);
        AudioProcess.enableCal(1);
        isRecording = true;
    }

    public void stopAudioProcess()
    {
        if (!isRecording) return;
        AudioProcess.enableRecordVolumeCal(0);
        SharedEngine.Ear.Release(this);
        isRecording = false;
    }

    /// <param name="data">Decibels.</param>
    public static void recordVolumeCallback(float data)
    {
        try
        {
            if (PlatformUtil.isAndroid()) data += ApplicationData.Instance.androidVolumeOffset;
            volume = Math.Clamp(data - Quietest, 0, Range) / Range;
            CLog.i(tag, volume + "==============", false);
        }
        catch (Exception e) { CLog.Ee("错误", e); }
    }
}
