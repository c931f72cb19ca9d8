using com.quorble.Audio;
using com.quorble.BGT.structs;

namespace CSGames;

// Judging by sound, for a host that sends the ear each pulse. The game's own flow goes by taps.
public sealed partial class RhythmBirdGameLayer
{
    bool enableAudioProcess = true;

    public void setRecognizeEnable(bool enable) => enableAudioProcess = enable;
    public void setRecognizeMode(int mode) { }

    public void initAudioWarp() => PulseEar.Make(this, audioCallBack);

    public void startAudioProcess()
    {
        PulseEar.Listen(audioCallBack);
        resetAudioES();
    }

    public void freeAudioProcess() => PulseEar.Free();

    public bool BgMusicOn() => mnPractice.EnableBackAudioPlay && hasBackAudioFile;
    public void resetAudioES() => TellEar(hasBackAudioFile);

    static void TellEar(bool hasBacking)
    {
        AudioProcess.setPlayType(hasBacking ? 1 : 0);
        AudioProcess.enableES(hasBacking ? 1 : 0);
    }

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

    public void _dispatchGameBeatRender(BallRender ball)
    {
        if (enableAudioProcess) PulseEar.Expect(ball, mnLayer.getTrackRender(0));
    }

    /// <summary>The ear's answers arrive on the main thread.</summary>
    public void audioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        if (this == null) return;
        log($"audioCallBack status:{status} ,reserve:{reserve}");
        changeBeatNode(status);
    }

    void ShowSuccessEffect() => PickUp(curCollisionBeatIndex, true);

    /// <summary>The picture at the cursor is picked up once, however many answers come for it.</summary>
    void changeBeatNode(int status)
    {
        if (Distance <= Early) return;
        if (status is PulseEar.Heard or PulseEar.HeardNearly) ShowSuccessEffect();
        else if (status == PulseEar.NotHeard) TurnRed(curCollisionBeatIndex);
    }
}
