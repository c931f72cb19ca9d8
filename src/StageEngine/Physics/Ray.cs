namespace StageEngine;

public readonly record struct RayHit(Collider Collider, Vector3 Point, Vector3 Normal, float Distance)
{
    public Transform Transform => Collider.Transform;
}

/// <summary>A half line that looks for colliders. It does not see one in which it begins.</summary>
public readonly struct Ray(Vector3 origin, Vector3 direction)
{
    const float Arrived = 1e-4f;

    public Vector3 Origin { get; } = origin;
    public Vector3 Direction { get; } = direction.Normalized;

    public Vector3 At(float distance) => Origin + Direction * distance;

    /// <summary>The first hit on the straight way between two points.</summary>
    public static bool Line(Vector3 from, Vector3 to, out RayHit hit, int layers = -1) =>
        new Ray(from, to - from).Cast(out hit, Vector3.Distance(from, to), layers);

    public bool Cast(out RayHit first, float distance = float.MaxValue, int layers = -1)
    {
        first = default;
        foreach (Collider collider in Collider.Running)
        {
            if (!Meets(collider, distance, layers, 0, out RayHit hit)) continue;
            first = hit;
            distance = hit.Distance;
        }
        return first.Collider is not null;
    }

    /// <summary>Nearest first. With a radius a ball flies along the ray, and what it touches at the start is hit at distance 0.</summary>
    public List<RayHit> CastAll(float distance = float.MaxValue, int layers = -1, float radius = 0)
    {
        List<RayHit> hits = [];
        foreach (Collider collider in Collider.Running)
            if (Meets(collider, distance, layers, radius, out RayHit hit)) hits.Add(hit);
        hits.Sort((a, b) => a.Distance.CompareTo(b.Distance));
        return hits;
    }

    /// <summary>A body without hollows lies wholly behind the plane at its nearest point: go on to that plane, and look again.</summary>
    bool Meets(Collider collider, float distance, int layers, float radius, out RayHit hit)
    {
        hit = default;
        if ((layers >> collider.Object.Layer & 1) == 0) return false;
        Vector3 normal = -Direction;
        float way = 0;
        for (int step = 0; step < 32 && way <= distance; step++)
        {
            Vector3 nearest = collider.Nearest(At(way)), away = At(way) - nearest;
            float gap = away.Length - radius;
            if (away.Length > Arrived) normal = away / away.Length;
            if (gap <= Arrived)
            {
                hit = new RayHit(collider, nearest, normal, way);
                return step > 0 || radius > 0;
            }
            float approach = -Vector3.Dot(Direction, normal);
            if (approach <= 0) return false;
            // Stopping just short keeps a last look from outside, which tells the normal of the face that is hit.
            way += (gap > 20 * Arrived ? gap - 10 * Arrived : gap) / approach;
        }
        return false;
    }
}
