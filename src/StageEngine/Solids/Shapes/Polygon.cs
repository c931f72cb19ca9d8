namespace StageEngine;

/// <summary>A flat area within a line that does not cross itself.</summary>
public static class Polygon
{
    /// <summary>Above zero when the line goes round against the clock.</summary>
    public static float Area(IReadOnlyList<Vector2> points)
    {
        float sum = 0;
        for (int i = 0; i < points.Count; i++) sum += Turn(Vector2.zero, points[i], points[(i + 1) % points.Count]);
        return sum / 2;
    }

    /// <summary>Three numbers of points for each triangle. Corners that hold no other point are cut off one by one.</summary>
    public static List<int> Triangulate(IReadOnlyList<Vector2> points)
    {
        List<int> left = [.. Enumerable.Range(0, points.Count)], triangles = [];
        if (Area(points) < 0) left.Reverse();
        for (int at = 0, misses = 0; left.Count >= 3; at++)
        {
            at %= left.Count;
            int a = left[(at + left.Count - 1) % left.Count], b = left[at], c = left[(at + 1) % left.Count];
            bool isEar =
                Turn(points[a], points[b], points[c]) > 0
                && !left.Exists(i => IsInside(points[i], points[a], points[b], points[c]));
            // After a round without an ear only slivers are left, and any corner will do.
            if (!isEar && misses++ < left.Count) continue;
            if (isEar) triangles.AddRange(a, b, c);
            left.RemoveAt(at);
            misses = 0;
        }
        return triangles;
    }

    static bool IsInside(Vector2 p, Vector2 a, Vector2 b, Vector2 c) =>
        p != a && p != b && p != c && Turn(a, b, p) >= 0 && Turn(b, c, p) >= 0 && Turn(c, a, p) >= 0;

    static float Turn(Vector2 a, Vector2 b, Vector2 c) => (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}
