using StageEngine;

namespace AppScripts;

/// <summary>Each mouse button puts two objects in places of its own.</summary>
public sealed class GRhythm_Test01 : Component
{
    public Transform vv1, vv2;

    protected override void OnFrame()
    {
        if (Touches.Count > 0 && Touches.At(0).Phase == TouchPhase.Began)
            (vv1.Position, vv2.Position) = (new(0, 10, 0.366f), new(0, 10.669f, 1.66f));
        if (Touches.SecondButtonWentDown) (vv1.Position, vv2.Position) = (Vector3.zero, new(0, 0, -1));
    }
}
