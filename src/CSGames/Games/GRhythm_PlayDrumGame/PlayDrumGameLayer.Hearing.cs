using System.Globalization;
using com.quorble.Audio;

namespace CSGames;

// Judging by sound, for a host that sends the ear each pulse. The game's own flow goes by the drum on the screen.
public sealed partial class PlayDrumGameLayer
{
    [TemplateField] PlayEffect playEffect;

    bool enableAudioProcess = true;
    /// <summary>The last stroke that the ear has answered for.</summary>
    int heard = -1;

    /// <summary>The note at the line, or the one that comes to it within a second; none in the count-in.</summary>
    Stroke StrokeAtLine => judge.NextOpen is >= 0 and int next && strokes[next].Time - mnLayer.CurPlayTime < 1 ? strokes[next] : null;

    public int littleGameTotalScore { get; private set; }

    public void setRecognizeEnable(bool enable) => enableAudioProcess = enable;
    public void initAudioWarp() => PulseEar.Make(this, audioCallBack);
    public void freeAudioProcess() => PulseEar.Free(this);

    public void startAudioProcess()
    {
        PulseEar.Listen(audioCallBack);
        setBackAudioEnable(mnPractice.EnableBackAudioPlay);
    }

    public bool BgMusicOn() => mnPractice.EnableBackAudioPlay && File.Exists(backAudioPath);
    public void setBackAudioEnable(bool enable) => mnPractice.setBackAudioEnable(enable);
    public void setTrackStartTime(float time) => mnPractice.setTrackStartTime(time);
    public void _playBG() => mnPractice._playBG();
    public void _stopBG() => mnPractice._stopBG();

    public void clearAllTracks()
    {
        backAudioPath = "";
        mnPractice.ClearAudioTracks();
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
        try { changeBeatNode(status); }
        catch (Exception e) { CLog.Ex("错误", e); }
    }

    /// <summary>The note at the line counts once, however many answers come for it.</summary>
    void changeBeatNode(int status)
    {
        if (StrokeAtLine is not { } stroke || heard == judge.NextOpen) return;
        if (status is PulseEar.Heard or PulseEar.HeardNearly) ShowSuccessEffect();
        else if (status == PulseEar.NotHeard) Colour(stroke, isRight: false);
    }

    public void ShowSuccessEffect()
    {
        PlayAnima();
        heard = judge.NextOpen;
        correctNum++;
        littleGameTotalScore++;
        scoreText.Value = (++attackNum).ToString(CultureInfo.InvariantCulture);
        ShowCount();
    }

    /// <summary>The note at the line goes in a flash.</summary>
    public void PlayAnima()
    {
        playEffect.PlayAni();
        if (StrokeAtLine is { } stroke && mnLayer.GetBeatNode(0, stroke.Beat) is { } note) note.Active = false;
    }
}
