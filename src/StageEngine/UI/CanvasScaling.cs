/*
 * Works out the scale factor that Canvas.Fit divides the picture's size by, and has the canvas
 * fitted again whenever a setting changes.
 */
namespace StageEngine;

public enum ScaleMode { Match, Expand, Shrink }

/// <summary>Lets a canvas keep the measures of its design on every screen.</summary>
public sealed class CanvasScaling : Component
{
    ScaleMode mode;
    Vector2 referenceSize = new(1334, 750);
    float match;

    public ScaleMode Mode { get => mode; set { mode = value; Refit(); } }
    public Vector2 ReferenceSize { get => referenceSize; set { referenceSize = value; Refit(); } }
    /// <summary>0 width, 1 height.</summary>
    public float Match { get => match; set { match = value; Refit(); } }

    /// <summary>Device pixels per UI unit.</summary>
    internal float Factor(Vector2 pixels)
    {
        float x = pixels.x / referenceSize.x, y = pixels.y / referenceSize.y;
        // For 2668 x 750 pixels and a reference of 1334 x 750, x is 2 and y is 1: Expand gives 1,
        // Shrink 2, and Match at 0.5 about 1.41.
        float factor = mode switch
        {
            ScaleMode.Expand => MathF.Min(x, y),
            ScaleMode.Shrink => MathF.Max(x, y),
            _ => MathF.Pow(x, 1 - match) * MathF.Pow(y, match),
        };
        // A zero in the reference size or in the pixels can't reach the division in Fit.
        return float.IsFinite(factor) && factor > 0 ? factor : 1;
    }

    protected override void OnEnabled() => Refit();
    protected override void OnDisabled() => Refit();

    void Refit()
    {
        if (Get<Canvas>() is not { } canvas) return;
        canvas.scaling = this;
        canvas.Fit();
    }
}
