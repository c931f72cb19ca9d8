/*
 * Lets queries such as rays find the nearest point of a ball.
 */
namespace StageEngine;

public sealed class SphereCollider : Collider
{
    public float Radius { get; set; } = 0.5f;

    public override Vector3 Nearest(Vector3 point) => NearestOfBall(Transform.ToWorldPoint(Center), Radius, point);
}
