using CSAppScripts;
using StageEngine;
using StgComm;

namespace com.quorble.Tuner;

/// <summary>The name of a string on its peg.</summary>
public sealed class StringButton : TunerKey
{
    public Sprite spUncheck, spChecked, rightCheck;
    /// <summary>Above 0, the name of a chosen or tuned string is black.</summary>
    public int inLiveMode;
    [TemplateField] Image letter, letterBeforeSign, sign;

    static Sprite Sign(string name) => MainAssetsManager.Load<Sprite>("Sets/Tab/" + name);

    public override void ShowRule(in TunerRule rule) => setStringName(rule.resName.ToLowerInvariant());

    /// <param name="name">A note as "e", "gb" or "c#".</param>
    public void setStringName(string name)
    {
        nameStr = name;
        // Institutions keep the letters of the usual tuning.
        if (ApplicationData.Instance.appType == Appersion.InstitutionEdition) return;
        bool hasSign = name.Length > 1;
        letter.Object.Active = name.Length == 1;
        letterBeforeSign.Object.Active = hasSign;
        if (name == "") return;
        (hasSign ? letterBeforeSign : letter).Sprite = Sign("tuner_" + name[0]);
        if (hasSign) sign.Sprite = Sign(name[1] == 'b' ? "chord_b_l" : "chord_#");
    }

    /// <summary>A tuned string that is tapped has to be tuned again.</summary>
    public override void OnClick()
    {
        if (isEnable) isSelected = false;
        base.OnClick();
    }

    protected override void ShowState()
    {
        background.Sprite = isChecked ? spChecked : isSelected && rightCheck != null ? rightCheck : spUncheck;
        letter.Color = letterBeforeSign.Color = sign.Color = inLiveMode > 0 && (isChecked || isSelected) ? Color.black : Color.white;
    }
}
