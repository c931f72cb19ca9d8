/*
 * Shows and reads a stepper's value as a time and counts down to hiding itself. show restarts the
 * countdown, OnFrame runs it, and it pauses while the input field has the focus.
 */
using System.Globalization;
using StageEngine;

namespace CSAppScripts;

/// <summary>A stepper for a time in milliseconds, which hides itself when it is left alone.</summary>
public sealed class TimeAdjust : Stepper
{
    const float ShownSeconds = 3.601f;

    float hidesIn;

    public int getCurrenTime() => getCurrenValue();
    public void updateTime(int time, bool needCallback) => updateValue(time, needCallback);

    public override void show()
    {
        base.show();
        hidesIn = ShownSeconds;
    }

    protected override void OnFrame()
    {
        if (timeInput.HasFocus) return;
        hidesIn -= Time.Delta;
        if (hidesIn <= 0) Object.Active = false;
    }

    protected override string TextOf(int value) => TimeUtil.TimeUtil.millisSecToStr(value, 1, false);

    /// <summary>
    /// A bare whole number is taken as milliseconds, so 1500 stays 1500; other text goes to the
    /// time parser.
    /// </summary>
    protected override int ValueOf(string typed) =>
        int.TryParse(typed, NumberStyles.Integer, CultureInfo.InvariantCulture, out int time)
            ? time
            : TimeUtil.TimeUtil.timerStrToMilliSecond(typed);
}
