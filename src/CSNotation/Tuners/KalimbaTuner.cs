using System.Globalization;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace com.quorble.Tuner;

/// <summary>The tuner for kalimbas. It finds the tine by its sound, or listens to the one that was tapped.</summary>
public sealed class KalimbaTuner() : GuidedTuner(new(3, isForgiving: true) { Compared = LogWindow }, new(1, 0), LongestWay)
{
    /// <summary>The kalimba among the instruments.</summary>
    public const int Model = 2;
    const float LongestWay = 358;
    const int MissesForHint = 5, HighVoice = 0, LowVoice = 1, InTuneVoice = 2;
    const string BypassQuestion = "恭喜你已经掌握了拇指琴调音,是否跳过剩余琴键直接学习下面内容？";

    /// <summary>Bars from the middle to the cursor.</summary>
    [TemplateField] Image left, right;
    [TemplateField] Text FreText;

    /// <summary>Tines that have been praised by the lesson's voice.</summary>
    readonly HashSet<int> _tunrOkStringDic = [];
    readonly TuneTips tips = new();
    /// <summary>The tines after which the rest may be skipped.</summary>
    int[] practiceRuleArr1;
    int _curWrongTimes;
    bool isInBIT, bypassAsked;

    public static KalimbaTuner Create()
    {
        var tuner = MakeTuner<KalimbaTuner>("KalimbaTuner");
        tuner.isInBIT = true;
        return tuner;
    }

    protected override string LogName => "Kalimba";
    protected override int? ReportMode => null;
    protected override int TuneType => 1;
    protected override float DeadBand => 3;
    protected override string RestingText => "0";
    protected override float SegmentTail => -SegmentDelay;
    protected override float ToleranceOf(int index) => Math.Clamp((int)(0.0023f * ruleArr[index].fre), 1, 2);

    protected override void OnCreated()
    {
        base.OnCreated();
        (left.Color, right.Color) = (Low, High);
        autoSwitch.setCallBack(setAutoMode, isOn => OnSaid?.Invoke(isOn ? "any" : "one"));
    }

    public void setTunerRule(int instrument, TunerRule[] rules, int num)
    {
        ruleArr = rules ?? ruleArr;
        if (instrument == Model) updateInstrument("KalimbaModel");
        instrumentModelObj.Get<Kalimba>().setTunerRule(ruleArr);
        initInstumentModel("Head/", num);
    }

    protected override void SetUpInstrument()
    {
        if (tunerData.type == Model || stringNameBtns.Count == 0) setTunerRule(Model, Kalimba.defaultRule, Kalimba.defaultRule.Length);
    }

    public void setPracticeRuleArr1(int[] arr) => practiceRuleArr1 = arr;

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        bypassAsked = false;
        base.Show(parent, bitResource, mode);
    }

    public override void OpenBranch(BranchVisit visit)
    {
        successCallback = visit.Succeed;
        Show(visit.Parent, visit.Resource, BITShowMode.BITShowMode_Branch);
        setPracticeRuleArr1(visit.Rules);
        setRecognizeEnable(visit.Event == null);
    }

    protected override void onStringClick(int index, bool check)
    {
        base.onStringClick(index, check);
        OnSaid?.Invoke(check ? "one" : "any");
    }

    static void LogWindow(float sum, int count, float[] tones)
    {
        string all = string.Concat(tones.Select(fre => FormattableString.Invariant($"  {fre}")));
        CLog.E(nameof(KalimbaTuner), FormattableString.Invariant($"FreData__________{sum}/{count}________{all}"), false);
    }

    protected override void LogOffset(float offset) => CLog.i(LogName, FormattableString.Invariant(
        $"MatchIndex______{currentIndex}___off____{offset}______interval__{(HasString ? ToleranceOf(currentIndex) : 0)}"), false);

    /// <summary>The last frequency stays to be read.</summary>
    protected override void OnHeard(float fre)
    {
        if (fre > 0) FreText.Value = fre.ToString(CultureInfo.InvariantCulture);
    }

    protected override void OnMatched()
    {
        if (checkTunerSuccess())
        {
            if (guideMode != GUIDE_VEDIO) Succeed();
        }
        else if (isInBIT && !bypassAsked && AreTuned(practiceRuleArr1))
        {
            bypassAsked = true;
            PanelManager.ShowDialogPanel(OnBypassAnswer, "提示", BypassQuestion, "确定", "取消");
        }
    }

    void OnBypassAnswer(int answer)
    {
        AudioManager.Instance.PlayOpenSound();
        PanelManager.PopPanel();
        if (answer == 1 && this != null && Object.Active) Succeed();
    }

    protected override void playMatchVoice(int index)
    {
        if (guideMode == GUIDE_VEDIO)
        {
            if (isVideoGuiding || IsLeading) return;
            tips.dispatchTunePath(0);
            Lead(updateVideoGuide(index, -0.1f, () => PlayTip(currentGuideIndex, TuneTipsState.BeginTune)));
        }
        else if (VoiceCount > InTuneVoice && _tunrOkStringDic.Add(index)) PlayVoice(InTuneVoice);
        else Say("ok");
    }

    protected override void calNeedPlayVoice(float offset)
    {
        if (guideMode == GUIDE_VEDIO)
        {
            isListening = false;
            if (!isVideoGuiding) PlayTip(currentIndex, tips.dispatchTunePath(offset));
        }
        else if (VoiceCount > LowVoice && ++_curWrongTimes % MissesForHint == 0) PlayVoice(offset > 0 ? HighVoice : LowVoice);
    }

    protected override void moveCursor(float distance)
    {
        base.moveCursor(distance);
        left.Object.setContentSizeX(MathF.Max(0, -distance));
        right.Object.setContentSizeX(MathF.Max(0, distance));
    }
}
