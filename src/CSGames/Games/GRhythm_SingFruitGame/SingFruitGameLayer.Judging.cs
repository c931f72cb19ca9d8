/*
 * Follows the child's voice or melodica through a run. The staff reports the beat at the cursor
 * and the verdicts, while the ear reports frequencies in between. OnBeatCollisionEvent decides
 * whether the child or the game has the beat and sets currentPitch, against which FollowVoice
 * places the chick. Verdicts arrive in onGameAudioCallBackEvent, which counts them and lets the
 * fruit fly. isDoTunering is the gate between both streams: tuneCallBack drops readings while it
 * is off. ForgetRun clears the state of the last run before the next one.
 */
using com.quorble.Audio;
using com.quorble.BGT.structs;

namespace CSGames;

// Who sings a beat, what a verdict earns, and the chick that follows the voice.
public sealed partial class SingFruitGameLayer
{
    const int PointsPerBeat = 10, CHECK_MAX_COUNT = 4, MiddleC = 60;
    const float ChickAtRest = -50, InTuneHertz = 7, columnHeight = 340, FruitGrowth = 1.2f;

    static readonly Color RightGreen = Color.Parse("#4AD326"), OffRed = Color.Parse("#FF4848");

    [TemplateField] VoiceMeter meter;
    /// <summary>The grey that covers the microphone's colour: all of it in silence.</summary>
    [TemplateField] Image bottomMicrophoneImg;
    [TemplateField] Image microphoneImg, columnImg, chickEffect;
    [TemplateField] SceneObject chick;
    [TemplateField] ClipPlayer zaze, melodica;
    [TemplateField] BeatFlash flash;
    [TemplateField] Text scoreText;

    /// <summary>For a developer's template: readings move nothing; <see cref="testChange"/> goes through the filter.</summary>
    [TemplateField] bool isShowMatch, bTestFilter;

    readonly ToneWindow toneDataQueue = new(CHECK_MAX_COUNT);
    readonly Dictionary<int, int> beatResultDic = [];
    Dictionary<int, Dictionary<int, int>> beatColorsMap = [];
    /// <summary>
    /// currentPitch keeps the last note's pitch through rests; it is 0 before the first note, which
    /// FollowVoice takes as middle C.
    /// </summary>
    int score, rightBeatnumber, notEmptyBeatNumber, currentPitch;
    bool isDoTunering, isPlayMidi, isListening;

    readonly AnimationName animationName = new();

    /// <summary>
    /// Rewind calls this before it draws the staff again. The counters are zeroed before ShowCount
    /// writes them out. beatColorsMap is replaced and not cleared, so a map already handed to the
    /// result panel is not emptied under it.
    /// </summary>
    void ForgetRun()
    {
        (score, rightBeatnumber, currentPitch, isListening) = (0, 0, 0, false);
        beatResultDic.Clear();
        beatColorsMap = [];
        toneDataQueue.Clear();
        flash.Clear();
        chick.setPositionY(ChickAtRest);
        RestCharacter();
        ShowCount();
    }

    void ShowCount() => scoreText.Value = FormattableString.Invariant($"{rightBeatnumber}/{notEmptyBeatNumber}");

    void OnBeatCollisionEvent(float x, Dictionary<int, BeatRender> beats)
    {
        // The other hand of a piano part is seen and not sung.
        beats.Remove(1);
        if (!beats.TryGetValue(0, out BeatRender beat) || !PlayAlongJudge.IsNote(beat)) return;
        currentPitch = beat.pitchArr[0];
        isListening = IsFollow(beat.beatRenderIndex);
        isDoTunering = !isListening;
        // Without turns, isPlayMidi stays as OnExampleClick left it.
        if (isFollowSing) isPlayMidi = isListening && isUseMSData;
        if (isPlayMidi && HasVoices) creativeMSPlayer.PlayBeatMidi(beat, -1, false);
        if (!isListening)
        {
            if (isFollowSing) RestCharacter();
            return;
        }
        // The child listens: the ear is not asked, so silence costs nothing.
        beats.Clear();
        Layer.changeBeatNodeColor(SingResultPanel.NotJudged, beat.beatRenderIndex, Layer.CurTrackIndex, true);
        ShowEffect(beat.beatRenderIndex);
        if (!IsNumbered) Paint(beat.beatRenderIndex, RightGreen);
        if (isShowAnimation) PlayAnimation(beat);
    }

    void PlayAnimation(BeatRender beat)
    {
        if (animationType == AnimationType.ZAZEAnima)
        {
            zaze.Play(GetAniName(beat.duration), false);
            return;
        }
        melodica.Object.Active = true;
        // The height grows by 44 for each step of NameOf: 1 gives 40, and 3 gives 2 * 44 + 40 =
        // 128. The Completed handler hides the melodica again.
        melodica.Object.setPositionY((NameOf(beat) - 1) * 44 + 40);
        melodica.Play(animationName.idle, false);
    }

    string GetAniName(int duration) => duration switch { 8 => animationName.correct2, 4 => animationName.correct, _ => animationName.idle };

    void RestCharacter()
    {
        melodica.Object.Active = false;
        bool isIdle = zaze.Current == animationName.idle;
        // An idle clip that already plays is not started anew, which would make it jump back to
        // its beginning.
        if (isShowAnimation && animationType == AnimationType.ZAZEAnima && !isIdle) zaze.Play(animationName.idle, true);
    }

    /// <summary>
    /// A verdict earns its 10 points once, however many beats it spans, but the effect and the
    /// status go to each beat up to LastBeatOf. Status 2 on beats 5 to 7 adds 10 and stores 2 three
    /// times: ShowEffect writes 1 first, and the status is then put over it. In the teacher's demo
    /// nothing is earned.
    /// </summary>
    void onGameAudioCallBackEvent(int status, int beatIndex)
    {
        bool isRight = status >= 1 && curPlayMode != PlayMode.TeacherDemo;
        if (isRight)
        {
            score += PointsPerBeat;
            rightBeatnumber++;
            ShowCount();
        }
        for (int beat = beatIndex; beat <= Stroke.LastBeatOf(Layer.getTrackRender(Layer.CurTrackIndex), beatIndex); beat++)
        {
            if (isRight) ShowEffect(beat);
            else ShowErrorEffect(beat);
            beatResultDic[beat] = status;
        }
    }

    void ShowErrorEffect(int beatIndex)
    {
        if (isAIRecital) Paint(beatIndex, new Color(1, 0, 0));
        SceneObject node = Layer.GetBeatNode(Layer.CurTrackIndex, beatIndex);
        if (IsTrialClass && node != null) node.Transform.Find(FruitName + "/Text")?.Object.setColor(Color.white);
    }

    /// <summary>
    /// Serves a right verdict and also a beat the child listens to, which has no verdict and so
    /// gets its status 1 here. Status and microphone colour change even when the beat has no node;
    /// the rest needs one.
    /// </summary>
    void ShowEffect(int beatIndex)
    {
        beatResultDic[beatIndex] = 1;
        microphoneImg.Color = columnImg.Color = RightGreen;
        SceneObject node = Layer.GetBeatNode(Layer.CurTrackIndex, beatIndex);
        if (node == null) return;
        if (isAIRecital) Paint(beatIndex, new Color(0, 1, 0));
        // In turns with fruit, the gate is left to the end of FlyAway.
        if (!isFollowSing || !isShowFruit) isDoTunering = true;
        if (node.Transform.Find(FruitName) is { } fruit) FlyAway(fruit.Object);
        else flash.ShowEffect(node);
    }

    void FlyAway(SceneObject fruit)
    {
        Sparkle(chickEffect);
        if (IsTrialClass) Sparkle(fruit.Transform.Find("Effect").Get<Image>());
        Vector3 size = fruit.Transform.LocalScale;
        Tween.Scale(fruit.Transform, size * FruitGrowth, 0.2f);
        // The next note may come within these 0.2 seconds, so isListening is read when the flight
        // ends and not when it starts.
        Tween.MoveAnchored(fruit.Rect, new Vector2(0, 145 * size.y), 0.2f)
            .OnEnd(() => (fruit.Active, isDoTunering) = (false, !isListening));
    }

    static void Sparkle(Image effect)
    {
        // An earlier sparkle that still ran would set the alpha to 0 in the middle of this one.
        Tween.Kill(effect);
        Tween.Fade(effect, 1, 0.2f).SetDelay(0.1f).OnEnd(() => effect.Color = effect.Color with { a = 0 });
    }

    void Paint(int beatIndex, Color color)
    {
        SceneObject node = Layer.GetBeatNode(Layer.CurTrackIndex, beatIndex);
        if (node == null) return;
        foreach (SceneObject part in node.getChildren())
            if (part.Name.EndsWith(IsNumbered ? "backNode1" : "doColor", StringComparison.Ordinal)) part.setColor(color);
    }

    /// <summary>The notes keep their colours; the verdicts are kept for the result.</summary>
    void ChangeBeatColor(int status, SceneObject beatObj, BeatRender beat, int beatIndex, int trackIndex)
    {
        // ShowAISingMusicResultPanel colours its staff from this map. A rest is filed as a rest
        // whatever its status.
        SingResultPanel.AddIndex(beatColorsMap, trackIndex, beatIndex, beat.isEmpty == 1 ? SingResultPanel.Rest : status);
        if (status >= 1 && !isAIRecital) flash.Glow(beatObj);
    }

    // The voice

    protected override void OnFrame()
    {
        float cover = isGamePlay && !isListening ? CoverAt(meter.Level) : 1;
        // A frame closes a share of the gap: 0.02 seconds a fifth of it, 0.1 seconds or more the
        // whole. The cap of 1 keeps a slow frame from overshooting.
        bottomMicrophoneImg.FillAmount += (cover - bottomMicrophoneImg.FillAmount) * MathF.Min(1, Time.Delta / 0.1f);
        productBtn.Active = isPerform && recorder.IsResultOpen && !myProductionScrollView.Active;
    }

    /// <summary>
    /// How much grey lies over the microphone: -90 and louder gives 0, -140 and quieter gives 1,
    /// and -115 gives (115 - 90) / 50 = 0.5.
    /// </summary>
    public static float CoverAt(float decibels) => Math.Clamp((-decibels - 90) / 50, 0, 1);

    /// <summary>The voice is listened to: its level always, its pitch where the chick shows it.</summary>
    public void startTune()
    {
        logError("startTune-----");
        (meter.hearsPitch, isDoTunering) = (isChick, true);
        meter.Listen();
    }

    public void stopTune()
    {
        isDoTunering = false;
        meter.Stop();
    }

    /// <summary>Lets a developer move the chick without a voice.</summary>
    public void testChange(float fre)
    {
        // This only logs; unlike tuneCallBack, the call goes on while the gate is closed.
        if (!isDoTunering) logError("testChange_________________NotTunering!");
        if (bTestFilter) dealWithFre(fre, 0);
        else if (isShowMatch) toneDataQueue.Clear();
        else if (fre >= 0) FollowVoice(fre);
    }

    /// <summary>For readings of the living game's ear.</summary>
    public static void tuneCallBack(float fre, float amp)
    {
        if (singFruitGameLayer != null && singFruitGameLayer.isDoTunering) singFruitGameLayer.dealWithFre(fre, amp);
    }

    void dealWithFre(float fre, float amp)
    {
        float singFre = toneDataQueue.Add(new ToneData { fre = fre, freAmp = amp }).fre;
        if (isShowMatch) toneDataQueue.Clear();
        else if (singFre > 0) FollowVoice(singFre);
    }

    /// <summary>
    /// Compares the voice with the octave it most likely means. For a written 60, a melodica above
    /// the tone of 66 is measured against 72, and a voice below the tone of 54 against 48. For a
    /// voice higher is 0, so the first branch leaves the pitch alone.
    /// </summary>
    void FollowVoice(float singFre)
    {
        int pitch = currentPitch == 0 ? MiddleC : currentPitch, higher = GetPitchChangeValue(0);
        // A melodica may sound in either octave, and has the nearer one.
        if (singFre > AudioProcess.getFreNew(pitch + higher / 2)) pitch += higher;
        // So may the voice, an octave lower.
        else if (!isMelodica && singFre < AudioProcess.getFreNew(pitch - 6)) pitch -= 12;
        // Once in tune, the gate closes and later readings are dropped until a note, an effect or
        // a resumed run opens it. Green comes from ShowEffect, not from here.
        if (MathF.Abs(singFre - AudioProcess.getFreNew(pitch)) < InTuneHertz) isDoTunering = false;
        else microphoneImg.Color = columnImg.Color = OffRed;
        chick.setPositionY(GetOffset(singFre, pitch, 0));
    }

    /// <summary>The chick's height for a voice that should be on this pitch.</summary>
    public static float GetOffset(float fre, int pitch, float chickStandardOffset)
    {
        // The distance is divided by the width of four semitones around the pitch, so an interval
        // looks much the same for low and high notes. A voice one whole span too high gives 340 *
        // 1 * 0.5 = 170. Within 7 hertz the height is fixed, and beyond 318 either way it jumps to
        // a fixed value too.
        float off = fre - AudioProcess.getFreNew(pitch), span = AudioProcess.getFreNew(pitch + 2) - AudioProcess.getFreNew(pitch - 2);
        float y = chickStandardOffset + (MathF.Abs(off) < InTuneHertz ? -100 : columnHeight * off / span * 0.5f);
        return y > 318 ? 200 : y < -318 ? -380 : y;
    }
}
