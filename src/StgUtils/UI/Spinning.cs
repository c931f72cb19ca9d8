using StageEngine;

namespace StgUtils;

/// <summary>Turns its object for as long as it is shown.</summary>
public sealed class Spinning : Component
{
    [TemplateField] float degreesPerSecond = -240;

    protected override void OnFrame() => Transform.Rotate(new Vector3(0, 0, degreesPerSecond * Time.RealDelta));
}
