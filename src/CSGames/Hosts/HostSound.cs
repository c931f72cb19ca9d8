using com.quorble.Audio;
using com.quorble.common;
using com.quorble.Midi;

namespace CSGames;

/// <summary>The ear and the synthesiser of a screen that plays games or practices.</summary>
static class HostSound
{
    /// <summary>What games listen for.</summary>
    public const APMode Hearing =
        APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_Chord | APMode.APMode_RhythmModeFlow | APMode.APMode_RecordVolume;

    public static void Begin(object host, APMode hearing)
    {
        SharedEngine.Scorer.Claim(host);
        SharedEngine.ScorePlayer.Claim(host);
        AudioProcess.resetAudioSession(12);
        SharedEngine.OpenEar(host, hearing);
        AudioProcess.audioInit();
        AudioProcess.enableES(0);
        AudioProcess.keepES();
        AudioProcess.enableChordCal(0);
        AudioProcess.enableTuneCal(0);
        AudioProcess.enableCal(1);
        AudioProcess.start();
        AudioProcess.startTune();
        AudioProcess.startChordTune();
        AudioProcess.debugFree(1);
    }

    /// <summary>The ear rests while the window is not in front.</summary>
    public static void Follow(bool isInFront)
    {
        if (!isInFront)
        {
            AudioProcess.pause();
            return;
        }
        AudioProcess.resetAudioSession(12);
        AudioProcess.start();
    }

    /// <summary>With the host goes what its games have left behind, unless another screen still uses it.</summary>
    public static void End(object host)
    {
        MidiPlayer.stop();
        SharedEngine.ScorePlayer.Release(host);
        SharedEngine.Scorer.Release(host);
        SharedEngine.Ear.Release(host);
    }
}
