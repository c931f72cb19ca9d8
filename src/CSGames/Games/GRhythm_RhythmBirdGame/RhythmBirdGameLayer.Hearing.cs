using com.quorble.Audio;
using com.quorble.BGT.structs;

namespace CSGames;

// Judging by sound, for a host that sends the ear each pulse. The game's own flow goes by taps.
public sealed partial class RhythmBirdGameLayer
{
    /// <summary>Seconds before a pulse in which an answer is for it.</summary>
    const float Soon = 1;

    bool enableAudioProcess = true;
    int HeardPulse => PulseWithin(Soon);

    public void setRecognizeEnable(bool enable) => enableAudioProcess = enable;
    public void setRecognizeMode(int mode) { }

    public void initAudioWarp() => PulseEar.Make(this, audioCallBack);

    public void startAudioProcess()
    {
        PulseEar.Listen(audioCallBack);
        resetAudioES();
    }

    public void freeAudioProcess() => PulseEar.Free(this);

    public bool BgMusicOn() => mnPractice.EnableBackAudioPlay && hasBackAudioFile;
    public void resetAudioES() => TellEar(hasBackAudioFile);

    static void TellEar(bool hasBacking)
    {
        _setPlayType(hasBacking ? 1 : 0);
        _enableES(hasBacking ? 1 : 0);
    }

    /// <param name="type">1 while the backing track sounds.</param>
    public static void _setPlayType(int type) => AudioProcess.setPlayType(type);
    /// <param name="flag">1 lets the ear take the backing track out of what it hears.</param>
    public static void _enableES(int flag) => AudioProcess.enableES(flag);
    public static void _playAllTracks() => AudioProcess.playAllTracks();
    public static void _stopAllTracks() => AudioProcess.stopAllTracks();
    public void _stopBG() => mnPractice._stopBG();

    public void setBackAudioEnable(bool enable)
    {
        mnPractice.setBackAudioEnable(enable);
        TellEar(BgMusicOn());
    }

    public void setTrackStartTime(float time) => mnPractice.setTrackStartTime(time);

    public void clearAllTracks()
    {
        hasBackAudioFile = false;
        mnPractice.ClearAudioTracks();
    }

    /// <summary>One ball for each pulse that is judged, counted from 1.</summary>
    public BallRender[] CustomMeasureData()
    {
        TrackRender track = mnLayer.getTrackRender(0);
        float seconds = track.measureRenderArr[0].measureTime / track.measureRenderArr[0].numerator * (IsCompound ? Group : 1);
        return [.. Enumerable.Range(1, beatCount).Select(index => new BallRender([0], index, seconds))];
    }

    /// <summary>Pulses count from 1.</summary>
    public void _dispatchGameBeatRender(BallRender ball)
    {
        if (enableAudioProcess && ball.ballRenderIndex != 0) dispatchGameAudioEvent(PulseEar.EventOf(ball, mnLayer.getTrackRender(0)));
    }

    public void dispatchGameAudioEvent(AudioEvent audioEvent) => AudioProcess.audioDispatch(audioEvent);

    /// <summary>The ear's answers arrive on the main thread.</summary>
    public void audioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        if (this == null) return;
        log($"audioCallBack status:{status} ,reserve:{reserve}");
        changeBeatNode(status);
    }

    public void ShowSuccessEffect() => PickUp(HeardPulse, true);

    /// <summary>The picture at the cursor goes in a flash and does not count.</summary>
    public void PlayAnima() => Take(HeardPulse, true);

    /// <summary>The picture at the cursor is picked up once, however many answers come for it.</summary>
    void changeBeatNode(int status)
    {
        if (status is PulseEar.Heard or PulseEar.HeardNearly) ShowSuccessEffect();
        else if (status == PulseEar.NotHeard) TurnRed(HeardPulse);
    }
}
