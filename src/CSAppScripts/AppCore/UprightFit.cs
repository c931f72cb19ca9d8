using StageEngine;

namespace CSAppScripts;

/// <summary>
/// For a page that is drawn upright. On a lying device it shrinks until all its buttons are in sight, and still fills its parent.
/// </summary>
public sealed class UprightFit : Component
{
    const float PageHeight = 1334;

    protected override void OnFrame()
    {
        float scale = MathF.Min(1, Transform.Parent.Object.Rect.LocalRect.height / PageHeight);
        if (scale <= 0 || scale == Rect.LocalScale.x) return;
        Vector2 middle = new(0.5f, 0.5f);
        Rect.LocalScale = Vector3.one * scale;
        (Rect.AnchorMin, Rect.AnchorMax) = (middle - middle / scale, middle + middle / scale);
    }
}
