/*
 * Wires the confirm and close buttons and turns the two checkboxes into 1 or 0 for the subclass's
 * Confirm. A subclass that overrides OnCreated must call this one, or neither button responds.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>What the dialogs for practices share: two choices, a way to confirm and a way out.</summary>
public abstract class PracticeSetting : SettingDialog
{
    [TemplateField] protected CheckBox lockCheckbox, voffCheckbox;
    [TemplateField] protected SceneObject closeObj, confirmObj;
    CallbackDelegate.CloseCallback closeCallback;

    protected static int Flag(CheckBox box) => box.isSelected ? 1 : 0;

    public void setCloseCallback(CallbackDelegate.CloseCallback callback) => closeCallback = callback;

    protected override void OnCreated()
    {
        OnTap(confirmObj, () =>
        {
            // Runs while the dialog is still open; closeCallback isn't called on this way out.
            Confirm(Flag(lockCheckbox), Flag(voffCheckbox));
            Object.Active = false;
        });
        OnTap(closeObj, () =>
        {
            Object.Active = false;
            closeCallback?.Invoke();
        });
    }

    protected abstract void Confirm(int lockMode, int voff);
}
