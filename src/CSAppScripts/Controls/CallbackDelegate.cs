namespace CSAppScripts;

/// <summary>What steppers and the dialogs for authors report. Choices are 1 or 0.</summary>
public static class CallbackDelegate
{
    public delegate void VoidCallback();
    public delegate void CloseCallback();
    public delegate void StepperCallback(int currentValue);
    public delegate void RecognizeCallback(ResourceType resType, int index, int oldIndex);
    public delegate void TunerSetingCallback(int resKey, int lockMode, int[] settingArr, int voff);
    /// <param name="level">0 is "A+", 8 is "F".</param>
    public delegate void StavePracticeSettingCallback(int resKey, int lockMode, int times, int level, int voff);
    public delegate void ChordPracticeSettingCallback(int resKey, int lockMode, int times, int voff);
}
