using System.Globalization;
using com.quorble.BGT.structs;

namespace CSGames;

// The bells on the screen, and the beat whose turn it is.
public abstract partial class StripBellGame
{
    protected const int PointsForBeat = 10;
    const float TapWindow = 0.3f, LongestWindow = 2, Bob = 10, RingSeconds = 2.5f;

    [TemplateField] SceneObject rightParObj, scoreParticalObj, particalParent, scoreParObj;

    protected readonly Dictionary<RhythmClockType, SceneObject> hintImgObjDic = [];
    protected BeatRender curBeatRender;
    readonly List<RhythmClockType> curCollisionClockTypeDic = [];
    Stroke[] strokes = [];
    StrokeJudge taps;
    /// <summary>When each bell was tapped in place of another.</summary>
    readonly Dictionary<RhythmClockType, float> wrongTaps = [];
    RhythmClockJudgeStatus clockStatus;
    float judegeTime;
    /// <summary>The next bell was heard, so it needn't sound.</summary>
    bool isAudioCheck;
    /// <summary>No bell's head is bobbing.</summary>
    bool clickLock = true;

    /// <summary>The bell that is right for a note.</summary>
    /// <summary>In which the scores write the bells.</summary>
    protected virtual int BellOctave => 0;
    protected RhythmClockType GetRhythmClockTypeByNote(in NoteRender note) => (RhythmClockType)DeskBells.BellOf(note, BellOctave);
    /// <summary>Whether a stroke that the ear has heard counts now.</summary>
    protected abstract bool TakesHeardStroke { get; }
    protected abstract void JudgeTap(RhythmClockType bell);
    protected abstract void JudgeHeard(RhythmClockType bell);
    /// <summary>The hint leaves this beat for the next one with notes.</summary>
    protected abstract void ChangeClockHintImage(int beatIndex);

    protected SceneObject BellOf(RhythmClockType type) => clocks.getChildByName(type.ToString());

    void SetUpBells()
    {
        foreach (SceneObject bell in clocks.getChildren())
        {
            var type = Enum.Parse<RhythmClockType>(bell.Name);
            SceneObject hint = hintImgObjDic[type] = bell.getChildByName("top/hintImg");
            Tween.MoveAnchored(hint.Rect, new Vector2(0, -Bob), 0.5f).By().SetEase(Ease.Linear).Loops(-1, LoopKind.ThereAndBack);
            bell.Get<StrokePad>().Down = _ => OnClockClickEvent(type);
        }
    }

    protected virtual void HideAllHintImage()
    {
        foreach (SceneObject hint in hintImgObjDic.Values) hint.Active = false;
    }

    protected static bool HasNotes(in BeatRender beat) => beat.isEmpty != 1 && beat.noteRenderArr is { Length: > 0 };

    /// <summary>-1 when none follows.</summary>
    protected int BeatWithNotesAfter(int beatIndex) => Array.FindIndex(allBeatRenders, beatIndex + 1, beat => HasNotes(beat));

    /// <summary>The first note of a chord decides.</summary>
    protected bool IsBellOf(int beatIndex, RhythmClockType bell) =>
        HasNotes(allBeatRenders[beatIndex]) && GetRhythmClockTypeByNote(allBeatRenders[beatIndex].noteRenderArr[0]) == bell;

    /// <summary>Which beat a tap on a bell answers, if any.</summary>
    protected bool TryTap(RhythmClockType bell, Func<int, bool> isOpen, out int beat)
    {
        bool isRight = taps.TryStrike(mnLayer.CurPlayTime, out int stroke, out _, i => IsBellOf(strokes[i].Beat, bell) && isOpen(strokes[i].Beat));
        beat = isRight ? strokes[stroke].Beat : -1;
        return isRight;
    }

    /// <summary>Whether the note nearest in time has this bell, answered or not.</summary>
    bool IsBellOfNow(RhythmClockType bell) =>
        strokes.MinBy(stroke => MathF.Abs(stroke.Time - mnLayer.CurPlayTime)) is { } nearest && IsBellOf(nearest.Beat, bell);

    void OnBeatCollisionEvent(float x, Dictionary<int, BeatRender> beats)
    {
        if (Status != RhythmClockGameStatus.Playing || !beats.TryGetValue(0, out BeatRender beat)) return;
        curBeatRender = beat;
        curCollisionClockTypeDic.Clear();
        curCollisionClockTypeDic.AddRange(beat.noteRenderArr.Select(note => GetRhythmClockTypeByNote(note)).Distinct());
        (clockStatus, judegeTime) = (RhythmClockJudgeStatus.Start, 0);
        totalScore += PointsForBeat;
        Flash(rightParObj, particalParent, 0.5f);
    }

    protected override void OnFrame()
    {
        if (Status != RhythmClockGameStatus.Playing || clockStatus != RhythmClockJudgeStatus.Start) return;
        if (gameMode != RhythmGameMode.GameAndPressClock) return;
        judegeTime += Time.Delta;
        if (judegeTime <= MathF.Min(0.8f * curBeatRender.beatTime, LongestWindow)) return;
        clockStatus = RhythmClockJudgeStatus.Miss;
        ChangeClockHintImage(curBeatRender.beatRenderIndex);
        SetMissPressClock(curBeatRender);
    }

    protected virtual void OnClockClickEvent(RhythmClockType bell) => OnClickClockObj(bell, false);

    void onGameAudioCallBack(int status, int index)
    {
        log($"onGameAudioCallBack........status{status}|index{index}");
        if (status < 1 || !TakesHeardStroke || IsWrongTapRinging(curBeatRender)) return;
        isAudioCheck = true;
        foreach (RhythmClockType bell in curCollisionClockTypeDic) OnClickClockObj(bell, true);
    }

    void OnClickClockObj(RhythmClockType bell, bool isHeard)
    {
        log("OnClickClockObj........" + bell);
        BobHead(BellOf(bell));
        if (isAudioCheck) isAudioCheck = false;
        else DeskBells.Ring((int)bell);
        if (Status != RhythmClockGameStatus.Playing) return;
        if (isHeard)
        {
            JudgeHeard(bell);
            return;
        }
        if (IsBellOfNow(bell)) wrongTaps.Remove(bell);
        else wrongTaps[bell] = Time.Now;
        JudgeTap(bell);
    }

    /// <summary>What the ear hears is a mistake out of the loudspeaker: one just made, or an earlier one on this beat's bell.</summary>
    protected bool IsWrongTapRinging(BeatRender beat) =>
        wrongTaps.Any(tap => Time.Now - tap.Value < (IsBellOf(beat.beatRenderIndex, tap.Key) ? RingSeconds : TapWindow));

    void BobHead(SceneObject bell)
    {
        if (!clickLock || bell == null) return;
        clickLock = false;
        UiRect head = bell.getChildByName("top/head").Rect;
        Vector2 home = head.AnchoredPosition;
        Tween.MoveAnchoredY(head, home.y - Bob, 0.2f).SetEase(Ease.InOutCubic).OnEnd(() => (head.AnchoredPosition, clickLock) = (home, true));
    }

    protected void AddPoints()
    {
        score += PointsForBeat;
        scoreTxt.Value = score.ToString(CultureInfo.InvariantCulture);
        Flash(scoreParticalObj, scoreParObj, 2);
    }

    static void Flash(SceneObject template, SceneObject parent, float seconds)
    {
        SceneObject effect = template.Spawn(parent.Transform);
        effect.Transform.LocalPosition = Vector3.zero;
        effect.Active = true;
        Tween.Delay(seconds, effect.Recycle, effect);
    }
}
