using System.Globalization;
using CSAppScripts;
using StageEngine;

namespace com.quorble.Tuner;

/// <summary>The tuner for kalimbas. It finds the tine by its sound, or listens to the one that was tapped.</summary>
public sealed class KalimbaTuner : TunerView
{
    const float LongestWay = 358;

    /// <summary>Bars from the middle to the cursor.</summary>
    [TemplateField] Image left, right;
    [TemplateField] Text FreText;

    public KalimbaTuner() : base(new(3, isForgiving: true), new(1, 0), LongestWay) { }

    protected override float ToleranceOf(int index) => Math.Clamp((int)(0.0023f * ruleArr[index].fre), 1, 2);

    protected override void OnCreated()
    {
        base.OnCreated();
        (left.Color, right.Color) = (Low, High);
        autoSwitch.setCallBack(setAutoMode, isOn => OnSaid?.Invoke(isOn ? "any" : "one"));
    }

    public void setTunerRule(TunerRule[] rules)
    {
        ruleArr = rules;
        updateInstrument("KalimbaModel");
        instrumentModelObj.Get<Kalimba>().setTunerRule(rules);
        stringNameBtns.Clear();
        for (int i = 0; i < rules.Length; i++)
        {
            var key = instrumentModelObj.getChildByName($"Head/StringName{i + 1}").Get<KeyButton>();
            key.index = i;
            key.clickImpl = onStringClick;
            stringNameBtns.Add(key);
        }
        setAutoMode(true, 0);
    }

    protected override void onStringClick(int index, bool check)
    {
        base.onStringClick(index, check);
        OnSaid?.Invoke(check ? "one" : "any");
    }

    protected override void OnHeard(float fre) => FreText.Value = fre > 0 ? fre.ToString("0.0", CultureInfo.InvariantCulture) + " Hz" : "";
    protected override void OnInTune(int index) => Say("ok");

    protected override void ShowWay(float distance)
    {
        base.ShowWay(distance);
        left.Object.setContentSizeX(MathF.Max(0, -distance));
        right.Object.setContentSizeX(MathF.Max(0, distance));
    }
}
