using com.quorble.Audio;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

/// <summary>What the ear is to expect at one pulse.</summary>
public record struct BallRender(int[] ballSoundArr, int ballRenderIndex, float ballBeatTime);

// Judging by sound, for a host that sends the ear each pulse. The game's own flow goes by taps.
public sealed partial class RhythmBirdGameLayer
{
    const int Heard = 1, HeardNearly = 2, NotHeard = 3;
    const float HeardEffectTime = 0.5f;

    bool enableAudioProcess = true;

    public void setRecognizeEnable(bool enable) => enableAudioProcess = enable;
    public void setRecognizeMode(int mode) { }

    public void initAudioWarp()
    {
        SharedEngine.Ear.Claim(this);
        AudioProcess.resetAudioSession(12);
        AudioProcess.create(32000, APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_Chord | APMode.APMode_RecordVolume);
        AudioProcess.audioInit();
        AudioProcess.audioCallBackWith((CallBackDelegate)audioCallBack, APCallbackType.APCallbackType_Flow);
        AudioProcess.start();
        AudioProcess.startTune();
        AudioProcess.enableTuneCal(false);
        AudioProcess.debugFree(1);
    }

    public void startAudioProcess()
    {
        AudioProcess.audioCallBackWith((CallBackDelegate)audioCallBack, APCallbackType.APCallbackType_Flow);
        AudioProcess.enableCal(true);
        setBackAudioEnable(mnPractice.EnableBackAudioPlay);
    }

    public void freeAudioProcess()
    {
        AudioProcess.pause();
        AudioProcess.free();
    }

    public void setBackAudioEnable(bool enable) => mnPractice.setBackAudioEnable(enable);
    public void setTrackStartTime(float time) => mnPractice.setTrackStartTime(time);
    public void clearAllTracks() => mnPractice.ClearAudioTracks();

    /// <summary>One ball for each pulse that is judged, counted from 1.</summary>
    public BallRender[] CustomMeasureData()
    {
        TrackRender track = mnLayer.getTrackRender(0);
        float seconds = track.measureRenderArr[0].measureTime / track.measureRenderArr[0].numerator * (IsCompound ? Group : 1);
        return [.. Enumerable.Range(1, beatCount).Select(index => new BallRender([0], index, seconds))];
    }

    public void _dispatchGameBeatRender(BallRender ball)
    {
        if (ball.ballRenderIndex == 0 || !enableAudioProcess) return;
        TrackRender track = mnLayer.getTrackRender(0);
        AudioProcess.audioDispatch(new AudioEvent
        {
            timeStamp = AudioProcess.getTimeStamp(),
            soundArr = ball.ballSoundArr,
            beatIndex = ball.ballRenderIndex,
            duration = ball.ballBeatTime,
            _tuneArr = track.tuneArr,
            _adKey = track._adKey,
        });
    }

    /// <summary>The ear's answers arrive on the main thread.</summary>
    public void audioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        if (this == null) return;
        log($"audioCallBack status:{status} ,reserve:{reserve}");
        changeBeatNode(status);
    }

    /// <summary>The picture at the cursor is picked up once, however many answers come for it.</summary>
    void changeBeatNode(int status)
    {
        if (Distance <= Early) return;
        if (status is Heard or HeardNearly) PickUp(curCollisionBeatIndex, HeardEffectTime);
        else if (status == NotHeard) TurnRed(curCollisionBeatIndex, false);
    }
}
