/*
 * Opens the audio engine for tuning and volume and logs each frequency that a static callback
 * receives. The engine has to be opened by initAudioProcess before startTune registers the
 * callback and sets the calculation switches.
 */
using com.quorble.Audio;
using static StageEngine.DevLog;

namespace AppScripts;

/// <summary>Logs every frequency that the microphone hears.</summary>
public sealed class DoorFre : AudioTestPanel
{
    protected override void OnFirstFrame()
    {
        initAudioProcess();
        startTune();
    }

    public void initAudioProcess()
    {
        LogError("initAudioProcess-----");
        StartEngine(APMode.APMode_Tune | APMode.APMode_RecordVolume);
        AudioProcess.startTune();
        AudioProcess.enableTuneCal(1);
        LogError("initAudioProcess-----");
    }

    public void startTune()
    {
        LogError("startTune-----");
        AudioProcess.audioCallBackWith((TuneCallBackDelegate)tuneCallBack, APCallbackType.APCallbackType_Tune);
        AudioProcess.enableChordCal(0);
        AudioProcess.enableTuneCal(1);
        AudioProcess.enableCal(1);
        AudioProcess.enableES(0);
        LogError("startTune-----");
    }

    /// <summary>
    /// Leaves the engine open and the callback registered, so startTune can be called again to
    /// resume.
    /// </summary>
    public void stopTune() => AudioProcess.enableTuneCal(0);
    public static void tuneCallBack(float fre, float amp) => LogError(fre + "声音的频率");
}
