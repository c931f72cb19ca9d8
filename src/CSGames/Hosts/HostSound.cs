using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.Midi;

namespace CSGames;

/// <summary>The ear and the synthesiser of a screen that plays games or practices.</summary>
static class HostSound
{
    /// <summary>What games listen for.</summary>
    public const APMode Hearing =
        APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_Chord | APMode.APMode_RhythmModeFlow | APMode.APMode_RecordVolume;

    public static void Begin(APMode hearing)
    {
        AudioProcess.resetAudioSession(12);
        AudioProcess.create(32000, hearing);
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

    public static void End()
    {
        GameScoreClass.free();
        MidiPlayer.stop();
        MidiPlayer.free();
        AudioProcess.pause();
        AudioProcess.free();
    }
}
