namespace StageEngine;

public class Slider : Bar
{
    float value, min, max = 1;
    UiRect fillRect;

    public float Min { get => min; set { min = value; Set(this.value, true); Show(); } }
    public float Max { get => max; set { max = value; Set(this.value, true); Show(); } }
    /// <summary>Listeners hear of every real change at once, and get exactly the number that was set.</summary>
    public float Value { get => value; set => Set(value, true); }
    /// <summary>Grows with the value; an image of the filled kind is filled instead.</summary>
    public UiRect FillRect { get => fillRect; set { fillRect = value; Show(); } }
    public UiEvent<float> Changed { get; } = new();

    public void SetSilently(float value) => Set(value, false);

    void Set(float wanted, bool tell)
    {
        wanted = MathF.Max(min, MathF.Min(max, wanted));
        if (value == wanted || float.IsNaN(wanted)) return;
        value = wanted;
        Show();
        if (tell) Changed.Raise(wanted);
    }

    private protected override UiRect Track => base.Track ?? (fillRect != null ? fillRect.Parent as UiRect : null);
    private protected override void MoveTo(float part) => Value = min + (max - min) * Math.Clamp(part, 0, 1);

    private protected override void Show()
    {
        float part = max > min ? (value - min) / (max - min) : 0;
        if (fillRect != null && fillRect.Object.Get<Image>() is { Type: ImageType.Filled } image) image.FillAmount = part;
        else Span(fillRect, 0, part);
        Span(HandleRect, part, part);
    }
}
