/*
 * Sets up the shared audio process to judge playing by sound, and builds the event that describes
 * one pulse to it. Make opens and starts the ear for an owner, Listen then switches the judging
 * on, and Free gives the ear back for that same owner.
 */
using com.quorble.Audio;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

/// <summary>What the ear is to expect at one pulse.</summary>
public record struct BallRender(int[] ballSoundArr, int ballRenderIndex, float ballBeatTime);

/// <summary>The ear of a tapping game whose host wants it judged by sound, and sends each pulse itself.</summary>
static class PulseEar
{
    public const int Heard = 1, HeardNearly = 2, NotHeard = 3;

    public static void Make(Component owner, CallBackDelegate answer)
    {
        AudioProcess.resetAudioSession(12);
        SharedEngine.OpenEar(owner, APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_Chord | APMode.APMode_RecordVolume);
        AudioProcess.audioInit();
        AudioProcess.audioCallBackWith(answer, APCallbackType.APCallbackType_Flow);
        AudioProcess.start();
        AudioProcess.startTune();
        AudioProcess.enableTuneCal(false);
        AudioProcess.debugFree(1);
    }

    /// <summary>
    /// The callback is set before judging is enabled, so the first result already goes to this
    /// answer.
    /// </summary>
    public static void Listen(CallBackDelegate answer)
    {
        AudioProcess.audioCallBackWith(answer, APCallbackType.APCallbackType_Flow);
        AudioProcess.enableCal(true);
    }

    public static void Free(Component owner) => SharedEngine.Ear.Release(owner);

    /// <summary>
    /// The time stamp is taken here, so build the event at the moment of its pulse, not ahead.
    /// </summary>
    public static AudioEvent EventOf(BallRender ball, TrackRender track) => new()
    {
        timeStamp = AudioProcess.getTimeStamp(),
        soundArr = ball.ballSoundArr,
        beatIndex = ball.ballRenderIndex,
        duration = ball.ballBeatTime,
        _tuneArr = track.tuneArr,
        _adKey = track._adKey,
    };
}
