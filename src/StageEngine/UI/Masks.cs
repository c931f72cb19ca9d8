namespace StageEngine;

/// <summary>What is below shows, and can be touched, only inside this rect.</summary>
[Requires(typeof(UiRect))]
public sealed class RectMask : Component
{
    protected override void OnEnabled()
    {
        Rect.clip = this;
        Rect.ForgetReach();
    }
    protected override void OnDisabled()
    {
        if (ReferenceEquals(Rect.clip, this)) Rect.clip = null;
        Rect.ForgetReach();
    }
}

/// <summary>What is below shows only where this object's graphic is opaque.</summary>
[Requires(typeof(UiRect))]
public sealed class ShapeMask : Component
{
    public bool ShowGraphic { get; set; } = true;
    protected override void OnEnabled() => Rect.shape = this;
    protected override void OnDisabled() { if (ReferenceEquals(Rect.shape, this)) Rect.shape = null; }
}
