using StageEngine;

namespace CSAppScripts;

/// <param name="level">0 is "A+", 8 is "F".</param>
public delegate void StavePracticeSettingCallback(int resKey, int lockMode, int times, int level, int voff);

/// <summary>How often a score must be played, and how well.</summary>
public sealed class StavePracticeSetting : PracticeSetting
{
    static readonly string[] reLevelArr = ["F", "E", "D", "C", "C+", "B", "B+", "A", "A+"];

    [TemplateField] Stepper countStepper, levelStepper;
    StavePracticeSettingCallback callback;

    public void setStavePracticeSettingCallback(StavePracticeSettingCallback listener) => callback = listener;

    public void show(int resKey, BITResource res)
    {
        Open(resKey, res);
        countStepper.init(1, 10, 1, 1);
        levelStepper.intWithShowData(1, reLevelArr);
        lockCheckbox.setSelected(false);
    }

    protected override void Confirm(int lockMode, int voff) =>
        callback?.Invoke(resourcesId, lockMode, countStepper.getCurrenValue(), reLevelArr.Length - 1 - levelStepper.getCurrenValue(), voff);
}
