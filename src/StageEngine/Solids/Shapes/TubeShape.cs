/*
 * Wraps each line of a path in a skin of rings, whose corners Build hands to the mesh maker as one
 * net. RingsOf lays a ring at each point of the line and adds the caps; ValueAt looks up depth and
 * radius by the share of the length covered so far.
 */
namespace StageEngine;

/// <summary>A round tube with round ends along each line of a path.</summary>
public sealed class TubeShape : Shape
{
    const int CapRings = 3;

    public string Path { get; set; } = "M -0.5 0 H 0.5";
    public float Radius { get; set; } = 0.1f;
    /// <summary>Pairs of a share of the way and the radius there, in place of one radius.</summary>
    public Vector2[] Radii { get; set; } = [];
    /// <summary>Pairs of a share of the way and z there.</summary>
    public Vector2[] Depths { get; set; } = [];
    public int Sides { get; set; } = 16;

    readonly record struct Ring(Vector3 Middle, Vector3 Along, float Radius, float Lean);

    protected override void Build(MeshMaker maker)
    {
        foreach (List<Vector2> line in Contour.Read(Path))
        {
            List<Ring> rings = RingsOf(line);
            // One corner more than there are sides: the last lies on the first but has u = 1, so a
            // picture meets itself at the seam.
            maker.AddNet(rings.Count, Sides + 1, (row, side) =>
            {
                Ring ring = rings[row];
                Vector3 across = Vector3.Cross(Vector3.forward, ring.Along).Normalized;
                Vector3 outward = Quaternion.AngleAxis(360f * side / Sides, ring.Along) * across;
                // At a lean of a quarter turn the normal points along the line and the whole ring
                // shrinks to one point, which closes the end.
                Vector3 normal = outward * MathF.Cos(ring.Lean) + ring.Along * MathF.Sin(ring.Lean);
                return new SolidVertex(ring.Middle + normal * ring.Radius, normal, new((float)side / Sides, row / (rings.Count - 1f)));
            });
        }
    }

    List<Ring> RingsOf(List<Vector2> line)
    {
        float[] way = new float[line.Count];
        for (int i = 1; i < way.Length; i++) way[i] = way[i - 1] + Vector2.Distance(line[i - 1], line[i]);
        Vector3 Middle(int i) => new(line[i].x, line[i].y, ValueAt(Depths, way[i] / way[^1], 0));

        List<Ring> rings = [];
        for (int i = 0; i < line.Count; i++)
        {
            Vector3 along = MeshMaker.Unit(Middle(Math.Min(i + 1, line.Count - 1)) - Middle(Math.Max(i - 1, 0)));
            rings.Add(new Ring(Middle(i), along, ValueAt(Radii, way[i] / way[^1], Radius), 0));
        }
        // Each cap ring copies the outermost one and changes its lean, so the rows run -90, -60,
        // -30, 0 … 0, 30, 60, 90 degrees.
        for (int i = 1; i <= CapRings; i++)
        {
            float lean = MathF.PI / 2 * i / CapRings;
            rings.Insert(0, rings[0] with { Lean = -lean });
            rings.Add(rings[^1] with { Lean = lean });
        }
        return rings;
    }

    /// <summary>
    /// The pairs must rise in x; beyond either end the nearest pair holds. With (0, 0.1) and (1,
    /// 0.3) a share of 0.25 gives 0.15.
    /// </summary>
    static float ValueAt(Vector2[] pairs, float share, float usual)
    {
        if (pairs.Length == 0) return usual;
        int next = Array.FindIndex(pairs, pair => pair.x > share);
        if (next <= 0) return pairs[next == 0 ? 0 : ^1].y;
        Vector2 from = pairs[next - 1], to = pairs[next];
        return float.Lerp(from.y, to.y, (share - from.x) / (to.x - from.x));
    }
}
