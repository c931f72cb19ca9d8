using StageEngine;
using StgComm;

namespace com.quorble.Tuner;

/// <summary>A tine of the kalimba with its note and its number.</summary>
public sealed class KeyButton : TunerKey
{
    [TemplateField] Color clorCheck, clorName;
    [TemplateField] Image nameObj;
    [TemplateField] Text name1Obj;

    public override void ShowRule(in TunerRule rule) => setStringName(rule.name, rule.resName);

    /// <param name="resName">The number in numbered notation, as "5" or "1_2" with two dots above.</param>
    public void setStringName(string name, string resName)
    {
        name1Obj.Value = nameStr = name;
        nameObj.Sprite = resName is [>= '1' and <= '7', ..] ? MainAssetsManager.Load<Sprite>("Sets/Tab/jianpu_" + resName) : null;
        nameObj.Enabled = nameObj.Sprite != null;
        ShowState();
    }

    protected override void ShowState()
    {
        background.Color = isChecked ? clorCheck : Color.white;
        nameObj.Color = name1Obj.Color = isChecked ? Color.white : clorName;
    }
}
