using System.Globalization;
using StageEngine;

namespace CSAppScripts;

/// <summary>A field with "less" and "plus" for a whole number between limits.</summary>
public sealed class NumberInput : Component
{
    public sealed class OnNumerChangeEvent : UiEvent<int>;

    public int minNumber, maxNumber, defaultNumber;
    public OnNumerChangeEvent onValueChanged { get; } = new();
    InputField _input;

    protected override void OnCreated()
    {
        _input = Transform.Find("InputField").Get<InputField>();
        _input.Value = TextOf(defaultNumber);
        // While it is typed, its first digits would count alone, and an emptied field would be filled at once.
        _input.Changed.Add(text => { if (!_input.HasFocus) Edited(text); });
        _input.EditEnded.Add(Edited);
        Transform.Find("lessButton").Get<Button>().Clicked.Add(() => SetNumber(Math.Max(GetNumer() - 1, minNumber)));
        Transform.Find("plusButton").Get<Button>().Clicked.Add(() => SetNumber(Math.Min(GetNumer() + 1, maxNumber)));
    }

    static string TextOf(int number) => number.ToString(CultureInfo.InvariantCulture);

    public void SetNumber(int num) => _input.Value = TextOf(num);

    /// <summary>The lowest number while the field holds none.</summary>
    public int GetNumer() =>
        int.TryParse(_input.Value, NumberStyles.Integer, CultureInfo.InvariantCulture, out int number) ? number : minNumber;

    void Edited(string typed)
    {
        int number = Math.Clamp(GetNumer(), minNumber, maxNumber);
        if (typed != TextOf(number)) _input.Value = TextOf(number);
        onValueChanged.Raise(number);
    }
}
