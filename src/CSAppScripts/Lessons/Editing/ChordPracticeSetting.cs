/*
 * Passes the chosen count on, together with the lock mode and voff that the base class hands to
 * Confirm. Each show sets the stepper and the checkbox anew, so the last choice does not carry
 * over.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>How often the chords must be played.</summary>
public sealed class ChordPracticeSetting : PracticeSetting
{
    [TemplateField] Stepper countStepper;
    CallbackDelegate.ChordPracticeSettingCallback callback;

    public void setChordPracticeSettingCallback(CallbackDelegate.ChordPracticeSettingCallback listener) => callback = listener;

    public void show(int resKey, BITResource res)
    {
        Open(resKey, res);
        countStepper.init(1, 50, 1, 1);
        lockCheckbox.setSelected(false);
    }

    /// <summary>
    /// Without a listener the choice goes nowhere.
    /// </summary>
    protected override void Confirm(int lockMode, int voff) => callback?.Invoke(resourcesId, lockMode, countStepper.getCurrenValue(), voff);
}
