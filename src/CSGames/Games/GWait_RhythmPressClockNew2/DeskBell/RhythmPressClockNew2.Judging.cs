using com.quorble.Audio;
using com.quorble.BGT.structs;

namespace CSGames;

// Taps on the bells of the screen, and what the ear says.
public sealed partial class RhythmPressClockNew2
{
    /// <summary>How the ear listens.</summary>
    const int ForBells = 1, ForVoice = 2;
    const int Demonstrated = 1;

    [TemplateField] SceneObject effectImgRectTrans;

    /// <summary>Statuses by beat; above 0 is right.</summary>
    readonly Dictionary<int, int> Dic_Result = [];
    /// <summary>Beats that were tapped right and wait for the ear's word.</summary>
    readonly HashSet<int> ClickRightBeatList = [];
    bool hasTappedRight;

    protected override bool TakesHeardStroke => gameMode != RhythmGameMode.GameAndVideo || !IsTeacherDemo(mnLayer.GetCurBeatIndex(0));

    void ResetStrokes()
    {
        hasTappedRight = false;
        Dic_Result.Clear();
        ClickRightBeatList.Clear();
        noteObjDict.Clear();
    }

    void SetClockObjState(float x, int track, int beatIndex)
    {
        if (IsTeacherDemo(beatIndex) && !Stroke.IsTied(mnLayer.getTrackRender(track), beatIndex))
            mnLayer.changeBeatNodeColor(Demonstrated, beatIndex, track, true);
        foreach (AudioTypeData range in audioTypeDataList)
        {
            if (!range.Beats.Holds(beatIndex)) continue;
            clocks.Active = !range.IsSung;
            mnPractice.recognizeType = range.IsSung ? ForVoice : ForBells;
            AudioProcess.setRecognizeType(mnPractice.recognizeType);
        }
    }

    bool IsAnything => clockTypeArr.Length + melodicaTypeArr.Length + voiceTypeArr.Length == 0;
    bool IsRung(int beatId) => IsAnything ? !isKouFengQin : clockTypeArr.Any(span => span.Holds(beatId));
    bool IsBlown(int beatId) => !IsRung(beatId) && (IsAnything || melodicaTypeArr.Any(span => span.Holds(beatId)));

    /// <summary>A melodica may sound an octave above what is written, the voice as written, and for each note there is one bell.</summary>
    int GetPitchChangeValue(int beatId) =>
        IsRung(beatId) ? BellsAbove(allBeatRenders[beatId].pitchArr[0]) : IsBlown(beatId) ? 12 : 0;

    void ChangeBeatColor(int status, SceneObject node, BeatRender beat, int index, int track)
    {
        // The strip also comes here to paint its notes as they are written.
        if (status < 0) return;
        log($"ChangeBeatColor.........改变音符颜色......status={status}");
        if (IsWrongTapRinging(beat)) status = 0;
        bool isTapped = ClickRightBeatList.Remove(index);
        if (isTapped || IsTeacherDemo(index)) status = Demonstrated;
        Dic_Result[index] = status;
        if (isTapped) log("按钟已经点击正确");
        else if (status < 1) log("错误");
        if (status >= 1 && HeadsOf(node) is [.., var head]) Glow(head);
    }

    void Glow(SceneObject head)
    {
        Transform glow = effectImgRectTrans.Transform;
        Tween.Complete(glow);
        // It goes along with the score, but not into the pool with the beat.
        glow.SetParent(mnLayer.GetcontentNode().Transform, false);
        (glow.Position, effectImgRectTrans.Active) = (head.Transform.Position, true);
        ShowHappyFace(true);
        Tween.Scale(glow, 1.2f, 0.15f).Loops(2).OnEnd(() =>
        {
            (glow.LocalScale, effectImgRectTrans.Active) = (Vector3.one, false);
            ShowHappyFace(false);
        });
    }

    protected override void OnClockClickEvent(RhythmClockType bell)
    {
        Swing(bell);
        base.OnClockClickEvent(bell);
    }

    protected override void JudgeHeard(int beat)
    {
        log("Right");
        ShowStruck(beat);
        Score(beat);
    }

    protected override void JudgeTap(RhythmClockType bell)
    {
        if (!TryTap(bell, open => !IsTeacherDemo(open), out Stroke stroke)) return;
        log($"点击：{bell} {(stroke.Beat == mnLayer.GetCurBeatIndex(0) ? "当前：" : "下一个：")}{stroke.Beat}");
        foreach ((_, int beat) in stroke.Beats)
        {
            ClickRightBeatList.Add(beat);
            Dic_Result[beat] = BeatVerdict.OnTime;
        }
        hasTappedRight = true;
        ShowStruck(stroke.Beat);
        Score(stroke.Beat);
    }

    void ShowStruck(int beat)
    {
        TakeSmallBell(beat);
        if (!noteObjDict.TryGetValue(beat, out SceneObject head) || head == null) return;
        Tween.Complete(head.Transform);
        Tween.Scale(head.Transform, head.Transform.LocalScale * 1.2f, 0.2f).Loops(2, LoopKind.ThereAndBack);
    }
}
