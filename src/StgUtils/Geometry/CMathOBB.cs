using StageEngine;

namespace StgUtils;

public static class CMathOBB
{
    /// <summary>Covers rounding where two edges are nearly parallel.</summary>
    const float Slack = 0.000001f;

    public sealed class Box
    {
        public Vector3 center;
        public Quaternion rotation;
        /// <summary>Half its size.</summary>
        public Vector3 extents;

        internal Vector3[] Axes => [rotation * Vector3.right, rotation * Vector3.up, rotation * Vector3.forward];
    }

    /// <summary>True when they overlap or touch: when no face and no pair of edges gives an axis that separates them.</summary>
    public static bool IntersectBoxBox(Box box0, Box box1)
    {
        Vector3[] a = box0.Axes, b = box1.Axes;
        IEnumerable<Vector3> axes = a.Concat(b).Concat(a.SelectMany(_ => b, Vector3.Cross));
        return !axes.Any(axis => Math.Abs(Vector3.Dot(box1.center - box0.center, axis)) > Reach(box0, a, axis) + Reach(box1, b, axis));
    }

    static float Reach(Box box, Vector3[] own, Vector3 axis)
    {
        float Share(int i) => Math.Abs(Vector3.Dot(own[i], axis)) + Slack;
        return Vector3.Dot(box.extents, new(Share(0), Share(1), Share(2)));
    }
}
