namespace StageEngine;

/// <summary>All within the radius of a line between two points, which are counted from the centre.</summary>
public sealed class CapsuleCollider : Collider
{
    public Vector3 From { get; set; } = new(0, -0.5f, 0);
    public Vector3 To { get; set; } = new(0, 0.5f, 0);
    public float Radius { get; set; } = 0.5f;

    public override Vector3 Nearest(Vector3 point)
    {
        Vector3 from = Transform.ToWorldPoint(Center + From), to = Transform.ToWorldPoint(Center + To);
        float share = Vector3.Dot(point - from, to - from) / MathF.Max((to - from).LengthSquared, 1e-12f);
        return NearestOfBall(Vector3.Lerp(from, to, share), Radius, point);
    }
}
