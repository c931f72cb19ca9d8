namespace StageEngine;

public enum BarDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom }

/// <summary>A handle that a finger pushes along a track.</summary>
public abstract class Bar : Selectable, IDrag, IDragAhead
{
    BarDirection direction;
    UiRect handleRect;
    /// <summary>From the handle's middle to where the finger took it.</summary>
    Vector2 grip;

    public BarDirection Direction { get => direction; set { direction = value; Show(); } }
    public UiRect HandleRect { get => handleRect; set { handleRect = value; Show(); } }

    private protected abstract void Show();
    private protected abstract void MoveTo(float alongTrack);
    private protected virtual UiRect Track => handleRect != null ? handleRect.Parent as UiRect : null;

    bool IsUpright => direction is BarDirection.BottomToTop or BarDirection.TopToBottom;
    bool IsReversed => direction is BarDirection.RightToLeft or BarDirection.TopToBottom;

    /// <summary>Only along the bar: across it a template may stretch the part or give it a size.</summary>
    private protected void Span(UiRect rect, float from, float to)
    {
        if (rect == null) return;
        if (IsReversed) (from, to) = (1 - to, 1 - from);
        Vector2 min = rect.AnchorMin, max = rect.AnchorMax;
        if (IsUpright) (min.y, max.y) = (from, to); else (min.x, max.x) = (from, to);
        if (min == rect.AnchorMin && max == rect.AnchorMax) return;
        rect.AnchorMin = min;
        rect.AnchorMax = max;
    }

    public void OnDragAhead(PointerEvent e) => e.waitsForThreshold = false;

    public override void OnPointerDown(PointerEvent e)
    {
        base.OnPointerDown(e);
        if (!CanBeUsed) return;
        grip = Vector2.zero;
        if (handleRect != null && UiSpace.ScreenToLocal(handleRect, e.Position, e.PressCamera, out Vector2 at) && handleRect.LocalRect.Contains(at))
            grip = at - handleRect.LocalRect.Center;
        else Follow(e);
    }

    public void OnDrag(PointerEvent e) { if (CanBeUsed) Follow(e); }

    void Follow(PointerEvent e)
    {
        if (Track is not { } track || !UiSpace.ScreenToLocal(track, e.Position, e.PressCamera, out Vector2 local)) return;
        Rect box = track.LocalRect;
        Vector2 from = local - grip - new Vector2(box.x, box.y);
        float part = IsUpright ? from.y / box.height : from.x / box.width;
        if (float.IsFinite(part)) MoveTo(IsReversed ? 1 - part : part);
    }
}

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
