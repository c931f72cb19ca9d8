using System.Globalization;
using com.quorble.BGT.structs;

namespace CSGames;

// The bells on the screen, and the beat whose turn it is.
public abstract partial class StripBellGame
{
    protected const int PointsForBeat = 10;
    const float TapWindow = 0.3f, LongestWindow = 2, Bob = 10, RingSeconds = 2.5f;

    [TemplateField] SceneObject rightParObj, scoreParticalObj, scoreParObj;
    /// <summary>Where the cursor meets the notes.</summary>
    [TemplateField] protected SceneObject particalParent;

    protected readonly Dictionary<RhythmClockType, SceneObject> hintImgObjDic = [];
    protected BeatRender curBeatRender;
    /// <summary>What is to be struck, without the notes that no bell on the screen has.</summary>
    protected Stroke[] strokes = [];
    /// <summary>The beats that have earned their points, by a tap or by a bell that was heard.</summary>
    readonly HashSet<int> scored = [];
    StrokeJudge taps;
    /// <summary>When each bell was tapped in place of another.</summary>
    readonly Dictionary<RhythmClockType, double> wrongTaps = [];
    RhythmClockJudgeStatus clockStatus;
    float judegeTime;
    /// <summary>No bell's head is bobbing.</summary>
    bool clickLock = true;

    /// <summary>Where the scores write the first bell.</summary>
    protected virtual int LowestDo => DeskBells.MiddleC;
    /// <summary>The bell that is right for a note; none for one that no bell has.</summary>
    RhythmClockType BellOf(int pitch) => (RhythmClockType)DeskBells.BellOf(pitch, LowestDo);
    /// <summary>So many semitones above a written pitch its bell sounds.</summary>
    protected int BellsAbove(int pitch) =>
        DeskBells.BellOf(pitch, LowestDo) is > 0 and var bell ? DeskBells.PitchOf(bell) - pitch : DeskBells.PitchOf(1) - LowestDo;
    /// <summary>Whether a stroke that the ear has heard counts now.</summary>
    protected abstract bool TakesHeardStroke { get; }
    protected abstract void JudgeTap(RhythmClockType bell);
    protected abstract void JudgeHeard(int beat);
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

    void FindStrokes()
    {
        strokes = Stroke.Of(mnLayer.getTrackRender(0));
        if (gameMode == RhythmGameMode.GameAndPressClock) strokes = Array.FindAll(strokes, stroke => BellsOf(stroke.Beat).Any());
        taps = new StrokeJudge(strokes, StrokeWindow.Around(TapWindow, StrokeWindow.HalfWay));
        totalScore = PointsForBeat * strokes.Length;
    }

    /// <summary>-1 when none follows.</summary>
    protected int StrokeAfter(int beatIndex) => strokes.FirstOrDefault(stroke => stroke.Beat > beatIndex)?.Beat ?? -1;

    /// <summary>Several for a chord. A note that is only held on under others has none.</summary>
    protected IEnumerable<RhythmClockType> BellsOf(int beatIndex)
    {
        BeatRender beat = allBeatRenders[beatIndex];
        return Stroke.StruckOf(beat, beat.pitchArr).Select(BellOf).Where(bell => bell != RhythmClockType.None).Distinct();
    }

    /// <summary>Each bell of a chord stands for all.</summary>
    protected bool IsBellOf(int beatIndex, RhythmClockType bell) => BellsOf(beatIndex).Contains(bell);

    /// <summary>Which stroke a tap on a bell answers, if any.</summary>
    protected bool TryTap(RhythmClockType bell, Func<int, bool> isOpen, out Stroke answered)
    {
        bool IsMeant(int beat) => IsBellOf(beat, bell) && !scored.Contains(beat) && isOpen(beat);
        bool isRight = taps.TryStrike(mnLayer.CurPlayTime, out int stroke, out _, i => IsMeant(strokes[i].Beat));
        answered = isRight ? strokes[stroke] : null;
        return isRight;
    }

    /// <summary>Whether the note nearest in time has this bell, answered or not.</summary>
    bool IsBellOfNow(RhythmClockType bell) =>
        strokes.MinBy(stroke => MathF.Abs(stroke.Time - mnLayer.CurPlayTime)) is { } nearest && IsBellOf(nearest.Beat, bell);

    void OnBeatCollisionEvent(float x, Dictionary<int, BeatRender> beats)
    {
        if (Status != RhythmClockGameStatus.Playing || !beats.TryGetValue(0, out BeatRender beat)) return;
        curBeatRender = beat;
        (clockStatus, judegeTime) = (RhythmClockJudgeStatus.Start, 0);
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

    void onGameAudioCallBack(int status, int index)
    {
        log($"onGameAudioCallBack........status{status}|index{index}");
        BeatRender beat = mnPractice.getBeatRenderWithCombineIndex(0, index);
        if (status < 1 || !TakesHeardStroke || IsWrongTapRinging(beat)) return;
        foreach (RhythmClockType bell in BellsOf(beat.beatRenderIndex)) BobHead(BellOf(bell));
        if (Status == RhythmClockGameStatus.Playing) JudgeHeard(beat.beatRenderIndex);
    }

    protected virtual void OnClockClickEvent(RhythmClockType bell)
    {
        log("OnClickClockObj........" + bell);
        BobHead(BellOf(bell));
        DeskBells.Ring((int)bell);
        if (Status != RhythmClockGameStatus.Playing) return;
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
        Tween.MoveAnchoredY(head, home.y - Bob, 0.2f).SetEase(Ease.InOutCubic)
            .OnEnd(() => (head.AnchoredPosition, clickLock) = (home, true));
    }

    protected bool HasScored(int beat) => scored.Contains(beat);

    /// <summary>Once for each beat.</summary>
    protected void Score(int beat)
    {
        if (!scored.Add(beat)) return;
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
