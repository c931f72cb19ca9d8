/*
 * Lets the author demand all strings or chosen ones, and reports a 1 or 0 for each. SetAuto keeps
 * the two mode boxes opposite to each other and, in automatic mode, ticks the string boxes and
 * disables them.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>Which strings must be tuned.</summary>
public sealed class TunerPracticeSetting : PracticeSetting
{
    [TemplateField] CheckBox cbAutoMode, cbSpecific;
    [TemplateField] CheckBox[] strings;
    CallbackDelegate.TunerSetingCallback callback;
    int showMode;

    public void setSettingCallback(CallbackDelegate.TunerSetingCallback listener) => callback = listener;

    protected override void OnCreated()
    {
        base.OnCreated();
        cbAutoMode.setValueChangedCallback(SetAuto);
        cbSpecific.setValueChangedCallback(isSelected => SetAuto(!isSelected));
    }

    /// <param name="mode">0 for six strings, 1 for four.</param>
    public void show(int resKey, BITResource res, int mode)
    {
        showMode = mode;
        Open(resKey, res);
        // Mode 1 hides the boxes from index 4 on; the slice needs at least four boxes in the
        // array.
        foreach (CheckBox box in strings[4..]) box.Object.Active = mode != 1;
        SetAuto(true);
    }

    void SetAuto(bool isAuto)
    {
        cbAutoMode.setSelected(isAuto);
        cbSpecific.setSelected(!isAuto);
        foreach (CheckBox box in strings)
        {
            box.setEnable(!isAuto);
            if (isAuto) box.setSelected(true);
        }
    }

    /// <summary>
    /// Hidden boxes can still be ticked, so Take leaves them out: mode 1 with all ticked gives 1,
    /// 1, 1, 1.
    /// </summary>
    protected override void Confirm(int lockMode, int voff) =>
        callback?.Invoke(resourcesId, lockMode, [.. strings.Take(showMode == 0 ? 6 : 4).Select(Flag)], voff);
}
