/*
 * Finds the nearest point by clamping in the object's own axes, where the box is upright however
 * the object is turned.
 */
namespace StageEngine;

public sealed class BoxCollider : Collider
{
    public Vector3 Size { get; set; } = Vector3.one;

    public override Vector3 Nearest(Vector3 point)
    {
        Vector3 local = Transform.ToLocalPoint(point) - Center;
        var held = new Vector3(Hold(local.x, Size.x), Hold(local.y, Size.y), Hold(local.z, Size.z));
        // A point inside comes back exactly, without rounding from the way there and back.
        return held == local ? point : Transform.ToWorldPoint(held + Center);
    }

    static float Hold(float at, float size) => Math.Clamp(at, -MathF.Abs(size) / 2, MathF.Abs(size) / 2);
}
