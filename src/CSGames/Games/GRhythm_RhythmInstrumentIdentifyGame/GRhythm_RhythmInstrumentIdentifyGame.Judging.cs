using com.quorble.Audio;
using com.quorble.BGT.structs;
using com.quorble.common;
using MusicEngine.Analysis;

namespace CSGames;

// What the child plays: heard by the ear, or tapped on the drum of the screen.
public partial class GRhythm_RhythmInstrumentIdentifyGame
{
    const float hammerEndMoveX = 44, HammerUp = 10, HammerDown = 40;

    /// <summary>Seconds before and after a beat.</summary>
    const float TimeToPlay = 0.2f;

    /// <summary>Beats by the key of their moment.</summary>
    readonly Dictionary<int, int> beatIndexDict = [];
    /// <summary>What the child is to play.</summary>
    Stroke[] strokes = [];
    StrokeJudge judge;
    float hammerStartMoveX;

    static string TapSound => Platform.PackagedFolder + "/mp3/Game/InstrumentIdentifyGame/tambourine.mp3";

    /// <summary>In class and on stage the host has made the ear.</summary>
    void InitAudioProcess()
    {
        if (littleGameMode == LittleGameMode.In_Class || IsShow || isInitAudio) return;
        isInitAudio = true;
        AudioProcess.resetAudioSession(12);
        SharedEngine.OpenEar(this, APMode.APMode_Flow | APMode.APMode_RecordVolume | APMode.APMode_RecordStream);
        AudioProcess.audioInit();
        AudioProcess.start();
        AudioProcess.debugFree(1);
    }

    /// <summary>In the pause a tuner may have taken it.</summary>
    static void MeterLevel()
    {
        AudioProcess.setRecordVolumeCallback(RecordVolumeCallback);
        AudioProcess.startRecordVolume();
        AudioProcess.enableRecordVolumeCal(1);
    }

    /// <summary>Takes the driver's place, which registers itself in its first frame.</summary>
    static void SetAudioProcessOptions()
    {
        AudioProcess.audioCallBackWith(audioEventCallBack, APCallbackType.APCallbackType_Flow);
        AudioProcess.setRecognizeType(AnyBeat);
        AudioProcess.enableCal(1);
    }

    void OnBeatCollisionEvent(float x, Dictionary<int, BeatRender> beats)
    {
        if (!beats.TryGetValue(0, out BeatRender beat)) return;
        beatIndexDict[(int)MathF.Abs(MathF.Ceiling(x))] = beat.beatRenderIndex;
    }

    static void audioEventCallBack(int status, int beatIndex, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        if (instance == null) return;
        try { instance.RhythmIdentify(status, beatIndex, offsetTime); }
        catch (Exception e) { CLog.Ex("错误", e); }
    }

    void RhythmIdentify(int status, int key, int offsetTime)
    {
        if (!isGaming || isGameEnd || !beatIndexDict.TryGetValue(key, out int beat)) return;
        int stroke = Array.FindIndex(strokes, asked => asked.Beat == beat);
        if (stroke < 0) ClickRight(customObjDic.GetValueOrDefault(beat));
        else if (status != 0) Play(strokes[stroke].Time + offsetTime * (float)EventJudge.OffsetStep, asked => asked == stroke);
    }

    /// <summary>A clap or a tap that was made at this moment of the score.</summary>
    void Play(float time, Func<int, bool> canMean = null)
    {
        if (!judge.TryStrike(time, out int played, out _, canMean)) return;
        ClickRight(customObjDic.GetValueOrDefault(strokes[played].Beat));
        rightCount++;
        scoreText.Value = (rightCount * PointsForBeat).ToString(System.Globalization.CultureInfo.InvariantCulture);
    }

    static void RecordVolumeCallback(float level)
    {
        if (instance == null) return;
        try { instance.ShowLevel(level); }
        catch (Exception e) { CLog.Ex("错误", e); }
    }

    /// <summary>A cover that the sound pushes off the meter.</summary>
    void ShowLevel(float level)
    {
        if (!microphoneObj.Active) return;
        if (PlatformUtil.isAndroid()) level += ApplicationData.Instance.androidVolumeOffset;
        Image meter = microphoneImage;
        Tween.Kill(meter);
        Tween.Fill(meter, Math.Clamp((-level - 90) / 50, 0, 1), 0.1f);
    }

    /// <summary>A tap anywhere strikes the drum, and counts like a clap.</summary>
    public void OnPointerDown(PointerEvent e)
    {
        if (!Data.HasDrum || !isGaming || isGameEnd) return;
        SoundTap();
        KnockdrumAnim();
        Play(mnLayer.CurPlayTime);
    }

    protected virtual void SoundTap() => AudioManager.Instance.PlayMp3(TapSound);

    void KnockdrumAnim()
    {
        const float beat = 0.1f;
        Transform hammer = hammerObj.Transform, drum = drumObj.Transform;
        Tween.Kill(hammer);
        Tween.Kill(drum);
        Tween.Rotate(hammer, new Vector3(0, 0, HammerDown), beat).OnEnd(() =>
        {
            Tween.Rotate(hammer, new Vector3(0, 0, HammerUp), beat);
            var bounce = new TweenSequence();
            foreach (Vector3 scale in (Vector3[])[new(1.1f, 0.9f, 1), new(0.9f, 1.1f, 1), new(1.05f, 0.95f, 1), Vector3.one])
                bounce.Append(Tween.Scale(drum, scale, beat));
        });
        Vector3 place = hammer.LocalPosition;
        Tween.MoveLocal(hammer, place with { x = hammerEndMoveX }, beat)
            .OnEnd(() => Tween.MoveLocal(hammer, place with { x = hammerStartMoveX }, beat));
    }
}
