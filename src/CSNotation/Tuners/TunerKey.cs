using StageEngine;

namespace com.quorble.Tuner;

/// <summary>The button of one string or tine: chosen or not, tuned or not, taking part or not.</summary>
public abstract class TunerKey : Component
{
    public delegate void onStringClick(int index, bool check);

    [TemplateField] protected Image background;
    [TemplateField] protected SceneObject selectedFlag;

    protected bool isChecked, isSelected, isEnable = true;
    protected string nameStr = "";

    /// <summary>Reported with each tap.</summary>
    [NotCopied] public int index { get; set; } = 1;
    public bool isCheck => isChecked;
    [NotCopied] public onStringClick clickImpl { private get; set; }

    public bool getIsSelected() => isSelected;
    public string getStringName() => nameStr;

    public abstract void ShowRule(in TunerRule rule);
    protected abstract void ShowState();

    /// <summary>Marks the string that is being tuned.</summary>
    public void check(bool check)
    {
        isChecked = check;
        ShowState();
    }

    /// <summary>Marks a string that is in tune.</summary>
    public virtual void setSelect(bool selected)
    {
        isSelected = selected;
        selectedFlag.Active = selected;
        ShowState();
    }

    public void setEnable(bool enable)
    {
        isEnable = enable;
        Object.GetOrAdd<CanvasGroup>().Alpha = enable ? 1 : 0.4f;
    }

    public virtual void OnClick()
    {
        if (!isEnable) return;
        isChecked = !isChecked;
        clickImpl?.Invoke(index, isChecked);
        ShowState();
    }
}
