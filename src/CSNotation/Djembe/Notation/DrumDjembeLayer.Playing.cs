using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace CSNotation;

// Running, sounding, asking the ear, and colouring what it has heard.
public sealed partial class DrumDjembeLayer
{
    const float PaintSeconds = 0.3f, EffectTop = 100;
    static readonly Color Missed = Color.Parse("9F9393");

    /// <summary>A demonstration: every beat counts as on time.</summary>
    [NotCopied] public bool isTeacherPlayMode;
    [NotCopied] public readonly UiEvent<GameScore> onGameOver = new();
    bool hasEar;

    public UiEvent<GameScore> onGameScoreUpdate => onGameScoreChanged;

    // Ear and sound

    public void initAudioProcess()
    {
        hasEar = true;
        ear.OpenForDrums(audioCallBack);
    }

    public void setRecognizeEnable(bool enable)
    {
        enableAudioProcess = enable;
        if (enable) startAudioProcess();
    }

    public void startAudioProcess()
    {
        if (!hasEar) initAudioProcess();
        DrumEar.Listen(audioCallBack);
        resetAudioES();
    }

    public void resetAudioES()
    {
        StripSound.TellEar(sound.HasBacking, sound.HasBacking);
        if (sound.HasBacking) _turnMetronomeOn(false);
    }

    public new void setBackAudioEnable(bool enable)
    {
        base.setBackAudioEnable(enable);
        CLog.i(tag, "setBackAudioEnable  " + (sound.IsBackingOn ? 1 : 0));
        TellEar();
    }

    public override void _turnMetronomeOn(bool isOn)
    {
        base._turnMetronomeOn(isOn);
        TellEar();
    }

    /// <summary>A click falls on the beat and sounds like a stroke, so it too is taken out of what is heard.</summary>
    void TellEar() => StripSound.TellEar(sound.IsBackingOn, sound.IsBackingOn || sound.IsMetronomeOn);

    public void clearAllTracks() => sound.ClearBacking();
    public void StopBG() => sound.StopBacking();
    public void setBGTSpeed(float speed) => speedValue = speed;

    public void setAudioSpeed(float speed)
    {
        if (sound.IsBackingOn) sound.SetBackingSpeed(speed);
    }

    // Running

    public void Play()
    {
        CLog.i(tag, "Play");
        ddLayer = this;
        // Other views of a lesson may have had the ear since.
        if (enableAudioProcess && hasEar) DrumEar.Listen(audioCallBack);
        setAudioSpeed(speedValue);
        StartRun();
        if (speedValue != 1) _playBG();
    }

    public void Pause() => StopRun();

    public void OnPlayButtonClick()
    {
        if (isRun == 1) Pause();
        else Play();
    }

    public void Reset()
    {
        if (!IsLoaded) return;
        Pause();
        ear.BeginRun();
        beatResultDict.Clear();
        score.Reset();
        onGameScoreUpdate.Raise(score.Current);
        JumpTo(0);
        // The pictures for beginners are made anew, so that nothing is left of the effects.
        if (IsSimple) Spread(0);
        else resetBeatsColor();
    }

    void resetBeatsColor() => ForVisibleBeats((_, beat) => changeBeatNodeColor(-1, beat, true));

    protected override void OnFrame()
    {
        if (isRun == 0) return;
        if (MoveOn())
        {
            CLog.i(tag, "GameOver");
            Pause();
            onGameOver.Raise(score.Current);
            return;
        }
        sound.Step();
        if (IsDue(curTrackIndex)) _collision();
    }

    void _collision()
    {
        ref BeatRender beat = ref NextBeat(curTrackIndex);
        CLog.i(tag, "发生碰撞！ " + beat.beatRenderIndex);
        PassBeat(curTrackIndex);
        if (beat.isEmpty == 1 || !(enableAudioProcess || isTeacherPlayMode)) return;
        ear.ExpectStroke(beat, Main);
        if (isTeacherPlayMode) audioCallBack(DrumEar.Demonstrated, beat.beatRenderIndex, 0, 0, 0, 0);
        else if (StripEar.TryGetTiedResult(Main, beat.beatRenderIndex, beatResultDict, out int held))
            dealAudioCallBack(held, beat.beatRenderIndex);
        else dispatchGameAudioEvent();
    }

    void dispatchGameAudioEvent()
    {
        CLog.i(tag, "dispatchGameAudioEvent " + audioEvent.beatIndex);
        ear.Send();
    }

    // Judgements

    /// <param name="reserve">The beat's index.</param>
    public static void audioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        CLog.i(tag, $"audioCallBack {reserve} = {status}");
        if (ddLayer == null) return;
        try
        {
            status = AudioProcess.getNewStatus(status, offsetTime);
            PlayData.Instance.play_beats_status_arr.Add(status);
            ddLayer.dealAudioCallBack(status, reserve);
        }
        catch (Exception fault)
        {
            CLog.Ex("错误", fault);
        }
    }

    public override void dealAudioCallBack(int status, int reserve)
    {
        status = StripEar.Keep(Main, reserve, beatResultDict, status);
        changeBeatNodeColor(status, reserve, true);
        updateGameScore(status);
    }

    protected override void Paint(int slot, int beatIndex, int status) => changeBeatNodeColor(status, beatIndex, false);

    /// <param name="status">From 1 on hit, 0 missed, below that not judged.</param>
    public void changeBeatNodeColor(int status, int reserve, bool doTween)
    {
        SceneObject node = BeatNode(0, reserve);
        if (node == null) return;
        Color color = IsSimple
            ? (status == 0 ? Missed : Color.white)
            : status switch { >= 1 => Color.green, 0 => Color.red, _ => Color.black };
        foreach (SceneObject piece in node.getChildren())
        {
            if (piece.Name == DDBeatNode.EffectName)
            {
                if (doTween && status >= 0) RaiseEffect(piece.Get<Image>(), status > 0, color);
            }
            else if (IsSimple || piece.Name == DDBeatNode.HeadName) Tint(piece.Get<Image>(), color, doTween, status > 0);
        }
    }

    static void Tint(Image image, Color color, bool doTween, bool isHit)
    {
        if (doTween) Tween.Color(image, color, PaintSeconds);
        else image.Color = color;
        if (doTween && isHit) Tween.PunchScale(image.Transform, new Vector3(0.1f, 0.1f, 0), 0.2f, 1, 1);
    }

    void RaiseEffect(Image effect, bool isHit, Color color)
    {
        effect.Sprite = effectSpriteArr[isHit ? 0 : 1];
        Tint(effect, color, true, isHit);
        Tween.MoveLocal(effect.Transform, effect.Transform.LocalPosition with { y = EffectTop }, PaintSeconds)
            .OnEnd(() => Tween.Delay(0.1f, () => Tween.Fade(effect, 0, 0.2f), effect));
    }
}
