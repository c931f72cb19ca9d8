/*
 * Sends a beat that has reached the cursor to the ear and turns the answer into points and a tip.
 * _dispatchGameBeatRender announces the stroke; the verdict returns through the static
 * audioCallBack, which passes it to the lane in panelManager, where dealAudioCallBack counts it
 * and marks the foot-print. A demonstration skips the ear's answer and calls audioCallBack
 * directly. The ear is opened once by startAudioProcess and stays open until freeAudioProcess.
 */
using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace CSNotation;

// Asking the ear, counting, and the tip over a judged foot-print.
public sealed partial class DrumGameManager
{
    /// <summary>
    /// These are indexes into sprites, so their values must keep to the order of that array.
    /// </summary>
    const int OnTimeTip = 0, EarlyTip = 1, LateTip = 2, MissedTip = 3;
    static readonly Color drumNoteColor = Color.Parse("969696");

    /// <summary>The tips: on time, early, late, missed.</summary>
    public Sprite[] sprites;

    [NotCopied] public bool enableAudioProcess = true;
    /// <summary>A demonstration: every beat counts as played.</summary>
    [NotCopied] public bool isTeacherPlayMode;
    [NotCopied] public Action<GameScore> onGameScoreChanged;

    [NotCopied] readonly StripEar ear = new();
    [NotCopied] readonly StripScore score;
    bool hasEar;

    public ref AudioEvent audioEvent => ref ear.Event;

    void initGameScore() => score.Init();
    void OnGameScoreUpdate(GameScore gameScore) => onGameScoreChanged?.Invoke(gameScore);

    void _resetGameScore()
    {
        score.Reset();
        OnGameScoreUpdate(score.Current);
    }

    /// <summary>An ear that a lesson has opened is shared.</summary>
    public void initAudioWarp()
    {
        hasEar = true;
        ear.OpenForDrums(audioCallBack);
        // In a lesson the method ends here, so only a lane that stands alone starts the tuner
        // itself.
        if (!isAlone) return;
        AudioProcess.startTune();
        AudioProcess.enableTuneCal(0);
    }

    /// <summary>
    /// Opens the ear only if this lane has not done so, but registers the callback on every call,
    /// since another view may have taken it over.
    /// </summary>
    public void startAudioProcess()
    {
        if (!hasEar) initAudioWarp();
        DrumEar.Listen(audioCallBack);
        resetAudioES();
    }

    /// <summary>The ear is freed only when nobody else uses it.</summary>
    public void freeAudioProcess()
    {
        hasEar = false;
        ear.Release();
    }

    public void setRecognizeEnable(bool enable)
    {
        enableAudioProcess = enable;
        if (enable) startAudioProcess();
    }

    void _dispatchGameBeatRender(in BeatRender beatRender)
    {
        // With recognition off and no demonstration the beat is passed over: no verdict, no
        // points, no tip.
        if (!(enableAudioProcess || isTeacherPlayMode)) return;
        ear.ExpectStroke(beatRender, Track);
        CLog.i(_tag, audioEvent.duration + "------------+++++++++++++++");
        if (isTeacherPlayMode) audioCallBack(DrumEar.Demonstrated, beatRender.beatRenderIndex, 0, 0, 0, 0);
        else ear.Send();
    }

    /// <param name="reserve">The beat's index.</param>
    public static void audioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        CLog.i(_tag, $"audioCallBack status:{status} ,reserve:{reserve}");
        if (panelManager == null) return;
        // A fault while a verdict is handled is logged and does not travel back into the caller.
        try
        {
            panelManager.dealAudioCallBack(
                ApplicationData.Instance.sfftFlag ? AudioProcess.getNewStatus(status, offsetTime) : status, reserve);
        }
        catch (Exception fault)
        {
            CLog.Ex("错误", fault);
        }
    }

    public void dealAudioCallBack(int status, int reserve)
    {
        // Counting comes first and does not depend on the foot-print, so a beat that has left the
        // view still counts.
        updateGameScore(status);
        changeBeatNode(status, reserve);
    }

    void updateGameScore(int status)
    {
        score.Add(status);
        PlayData.Instance.play_beats_status_arr.Add(status);
    }

    void changeBeatNode(int status, int reserve)
    {
        SceneObject beat = FindDrumBeat(reserve);
        SceneObject note = beat == null ? null : beat.getChildByName(NoteName);
        // The beat may be out of view, taken away or without a foot-print by the time its verdict
        // arrives; then nothing is shown.
        if (note == null || status is < 0 or > 5) return;
        CLog.i(_tag, reserve + "回调");
        if (status == BeatVerdict.Missed) Tween.Color(note.Get<Image>(), drumNoteColor, 0.5f);
        int tip = status switch
        {
            BeatVerdict.Missed => MissedTip,
            BeatVerdict.Early or BeatVerdict.Heard => EarlyTip,
            3 or BeatVerdict.Late => LateTip,
            _ => OnTimeTip,
        };
        ShowTips(reserve, tip, note);
    }

    /// <summary>When the tip has risen a played beat goes; a missed one stays.</summary>
    void ShowTips(int beatIndex, int index, SceneObject ntObj)
    {
        Image tip = TipOf(ntObj);
        // A visible tip means that the beat has been judged already, so the first verdict's tip
        // stands.
        if (tip.Object.Active) return;
        (tip.Object.Active, tip.Sprite) = (true, sprites[index]);
        ref BeatRender beat = ref Track.beatRenderArr[beatIndex];
        // The tip rises to 100, or clear of a strummed beat's height: three notes give 100 + 180 /
        // 2 = 190.
        float top = 100 + (IsStrummed(beat) ? ChordHeight(beat) / 2 : 0);
        Tween.MoveLocal(tip.Transform, tip.Transform.LocalPosition with { y = top }, 0.3f).OnEnd(() =>
        {
            if (index == MissedTip) Tween.Delay(0.1f, () => Tween.Fade(tip, 0, 0.2f), tip);
            else beats.TakeAway(beatIndex);
        });
    }
}
