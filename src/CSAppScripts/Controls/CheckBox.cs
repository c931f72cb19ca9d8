/*
 * Swaps the icon and, when both captions are set, the label of a two-state button; StateButton
 * runs init on the first frame and setSelected on each click, before the callback hears of it.
 */
namespace CSAppScripts;

public sealed class CheckBox : StateButton
{
    public bool isEnable = true;
    public string defaultStr, selectedStr, disableStr;

    public override void init()
    {
        setEnable(isEnable);
        setSelected(isSelected);
    }

    public void setEnable(bool enable)
    {
        SetInteractable(enable);
        isEnable = enable;
    }

    public override void setSelected(bool selected)
    {
        Show(selected ? selectedSprite : defaultSprite);
        if (text != null && !string.IsNullOrEmpty(defaultStr) && !string.IsNullOrEmpty(selectedStr))
            text.Value = selected ? selectedStr : defaultStr;
        isSelected = selected;
    }
}
