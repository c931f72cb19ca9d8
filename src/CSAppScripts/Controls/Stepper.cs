/*
 * Keeps a whole number between two limits and mirrors it in an input field, either as digits or as
 * an entry of a list. Buttons go through Step and finished typing through Typed; both end in
 * updateValue, which checks the limits, stores the value, redraws the field and calls back. One of
 * the setup methods must run first, since both limits start at 0.
 */
using System.Globalization;
using StageEngine;

namespace CSAppScripts;

/// <summary>Minus, a field and plus for a whole number between limits, or for one text of a list.</summary>
public class Stepper : Component
{
    /// <summary>
    /// When filled, the value is an index into it and the field shows that entry.
    /// </summary>
    readonly List<string> showDataList = [];
    protected InputField timeInput;
    int minLimit, maxLimit, currentValue;
    int stepLength = 1;
    CallbackDelegate.StepperCallback valueChangeCallback;

    protected override void OnCreated()
    {
        timeInput = Transform.Find("InputField").Get<InputField>();
        // The last step may be shorter: at 2 with a step of 5 and a lowest value of 0, it lands on
        // 0.
        Transform.Find("DecreaseBtn").Get<Button>().Clicked.Add(() => Step(Math.Max(currentValue - stepLength, minLimit)));
        Transform.Find("IncreaseBtn").Get<Button>().Clicked.Add(() => Step(Math.Min(currentValue + stepLength, maxLimit)));
        timeInput.EditEnded.Add(Typed);
    }

    public void init(int min, int max, int current, int stepLen)
    {
        setup(min, max, current);
        setStepLength(stepLen);
    }

    public void intWithShowData(int current, string[] items)
    {
        if (items == null || items.Length == 0) return;
        // The list must be filled before setup, whose reset already looks up the text to show.
        showDataList.Clear();
        showDataList.AddRange(items);
        setup(0, items.Length - 1, current);
        stepLength = 1;
    }

    /// <summary>Any negative number resets everything to 0.</summary>
    public void setup(int min, int max, int current)
    {
        if (min < 0 || max < 0 || current < 0) min = max = current = 0;
        // Limits in the wrong order would make Clamp throw; 10 and 5 become 5 and 5.
        minLimit = Math.Min(min, max);
        maxLimit = max;
        currentValue = Math.Clamp(current, minLimit, maxLimit);
        reset();
    }

    public void setStepLength(int len)
    {
        if (len > 0) stepLength = len;
    }

    public int getCurrenValue() => currentValue;
    public void setAdjustTimeCallback(CallbackDelegate.StepperCallback callback) => valueChangeCallback = callback;

    public void updateValue(int value, bool needCallback)
    {
        if (value < minLimit || value > maxLimit)
        {
            // Puts the current value back over a refused entry such as 99 with a limit of 10, and
            // no callback runs.
            reset();
            return;
        }
        currentValue = value;
        reset();
        if (needCallback) valueChangeCallback?.Invoke(value);
    }

    public void reset() => timeInput.Value = TextOf(currentValue);
    public virtual void show() => Object.setVisible(true);

    protected virtual string TextOf(int value)
    {
        if (showDataList.Count == 0) return value.ToString(CultureInfo.InvariantCulture);
        return value >= 0 && value < showDataList.Count ? showDataList[value] : "";
    }

    void Step(int value)
    {
        updateValue(value, true);
        show();
    }

    /// <summary>Negative for a text that means nothing.</summary>
    protected virtual int ValueOf(string typed) =>
        int.TryParse(typed, NumberStyles.Integer, CultureInfo.InvariantCulture, out int value) ? value : showDataList.IndexOf(typed);

    void Typed(string typed)
    {
        int value = ValueOf(typed);
        // Unknown text gives -1: with the items "low" and "high", "high" is 1 and "mid" restores
        // the old entry.
        if (string.IsNullOrEmpty(typed) || value < 0) reset();
        else updateValue(value, true);
        show();
    }
}
