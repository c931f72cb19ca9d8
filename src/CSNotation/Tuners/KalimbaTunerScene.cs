using CSAppScripts;
using StageEngine;
using StgComm;

namespace com.quorble.Tuner;

/// <summary>The kalimba's tuner as a screen of its own.</summary>
public sealed class KalimbaTunerScene : TunerScreen
{
    static readonly Dictionary<string, string> sayings = new()
    {
        ["any"] = "随便弹一个琴键，我来听！",
        ["one"] = "弹一弹彩色的琴键！",
        ["high"] = "音太高啦，把琴键往外拉一点。",
        ["low"] = "音太低啦，把琴键往里推一点。",
        ["ok"] = "调准了！试试下一个。",
    };

    static readonly int[] tines = [17, 10];

    [TemplateField] KalimbaTuner tuner;

    protected override TunerView Tuner => tuner;
    protected override string PageName => "卡林巴调音器页";
    protected override string InstrumentName => nameof(InstrumentType.kalimba);
    protected override bool IsAlone => CSceneManager.currentParamsDict.ContainsKey("alone");

    protected override void SetUp()
    {
        dropdown.Options.AddRange(tines.Select(count => $"标准{count}键"));
        dropdown.ShowChoice();
        Choose(0);
    }

    protected override void Choose(int value)
    {
        tuner.setTunerRule(KalimbaTuner.Model, Kalimba.defaultRule[..tines[value]], tines[value]);
        Say("any");
    }

    protected override string Saying(string name) =>
        name == "ok" && tuner.checkTunerSuccess() ? "全部调好啦，去弹琴吧！" : sayings.GetValueOrDefault(name);

    protected override void Leave() => CSceneManager.BackScene();
}
