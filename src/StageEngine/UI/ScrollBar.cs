namespace StageEngine;

public sealed class ScrollBar : Bar
{
    float value, handleSize = 0.2f;
    /// <summary>The scroll view that goes with it.</summary>
    internal Action<float> Moved;

    public float HandleSize { get => handleSize; set { handleSize = Math.Clamp(value, 0, 1); Show(); } }
    public float Value { get => value; set => Set(value, true); }
    public UiEvent<float> Changed { get; } = new();

    public void SetSilently(float value) => Set(value, false);

    void Set(float wanted, bool tell)
    {
        wanted = Math.Clamp(wanted, 0, 1);
        if (value == wanted || float.IsNaN(wanted)) return;
        value = wanted;
        Show();
        if (!tell) return;
        Moved?.Invoke(wanted);
        Changed.Raise(wanted);
    }

    private protected override void MoveTo(float part)
    {
        if (handleSize < 1) Value = (part - handleSize / 2) / (1 - handleSize);
    }

    private protected override void Show()
    {
        float from = value * (1 - handleSize);
        Span(HandleRect, from, from + handleSize);
    }
}
