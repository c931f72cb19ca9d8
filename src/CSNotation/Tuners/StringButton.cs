using StageEngine;
using StgComm;

namespace com.quorble.Tuner;

/// <summary>The name of a string on its peg.</summary>
public sealed class StringButton : TunerKey
{
    public Sprite spUncheck, spChecked, rightCheck;
    [TemplateField] Image letter, letterBeforeSign, sign;

    static Sprite Sign(string name) => MainAssetsManager.Load<Sprite>("Sets/Tab/" + name);

    /// <param name="name">A note as "e", "gb" or "c#".</param>
    public void setStringName(string name)
    {
        nameStr = name;
        bool hasSign = name.Length > 1;
        letter.Object.Active = !hasSign;
        letterBeforeSign.Object.Active = hasSign;
        if (name == "") return;
        (hasSign ? letterBeforeSign : letter).Sprite = Sign("tuner_" + name[0]);
        if (hasSign) sign.Sprite = Sign(name[1] == 'b' ? "chord_b_l" : "chord_#");
    }

    protected override void ShowState() => background.Sprite = isChecked ? spChecked : isSelected ? rightCheck : spUncheck;
}
