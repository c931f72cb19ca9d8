using StageEngine;

namespace StgUtils;

/// <summary>Turns its object for as long as it is shown, or for some seconds, and slows down in the last one.</summary>
public sealed class Spinning : Component
{
    [TemplateField] float degreesPerSecond = -240, seconds = float.PositiveInfinity;

    protected override void OnFrame()
    {
        if ((seconds -= Time.RealDelta) <= 0) return;
        Transform.Rotate(new Vector3(0, 0, degreesPerSecond * Math.Min(1, seconds) * Time.RealDelta));
    }
}
