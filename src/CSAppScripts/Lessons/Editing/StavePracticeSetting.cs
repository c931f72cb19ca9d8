/*
 * Asks for a number of plays and a grade, and passes both on when confirmed. show resets the
 * steppers and the lock choice at each opening.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>How often a score must be played, and how well.</summary>
public sealed class StavePracticeSetting : PracticeSetting
{
    static readonly string[] reLevelArr = ["F", "E", "D", "C", "C+", "B", "B+", "A", "A+"];

    [TemplateField] Stepper countStepper, levelStepper;
    CallbackDelegate.StavePracticeSettingCallback callback;

    public void setStavePracticeSettingCallback(CallbackDelegate.StavePracticeSettingCallback listener) => callback = listener;

    public void show(int resKey, BITResource res)
    {
        Open(resKey, res);
        countStepper.init(1, 10, 1, 1);
        levelStepper.intWithShowData(1, reLevelArr);
        lockCheckbox.setSelected(false);
    }

    /// <summary>
    /// The level counts down from the best grade: of nine, a stepper value of 8 is reported as 0
    /// and a value of 0 as 8.
    /// </summary>
    protected override void Confirm(int lockMode, int voff) =>
        callback?.Invoke(resourcesId, lockMode, countStepper.getCurrenValue(), reLevelArr.Length - 1 - levelStepper.getCurrenValue(), voff);
}
