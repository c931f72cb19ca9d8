namespace StageEngine;

/// <summary>Each line of a path cut from a board that faces the camera. A picture covers the box around the line.</summary>
public sealed class SlabShape : Shape
{
    const int BevelSteps = 3;

    public string Path { get; set; } = "M -0.5 -0.5 H 0.5 V 0.5 H -0.5";
    /// <summary>The path is the right half, from the y axis back to it.</summary>
    public bool Mirror { get; set; }
    public float Thickness { get; set; } = 0.1f;
    /// <summary>Radius of the edges; less than that of the path's tightest bend.</summary>
    public float Bevel { get; set; }
    /// <summary>The faces catch the light as if they bulged; 0.5 is the belly of a violin.</summary>
    public float Arch { get; set; }

    protected override void Build(MeshMaker maker)
    {
        foreach (List<Vector2> line in Contour.Read(Path))
        {
            if (Mirror) line.AddRange([.. line.Where(point => point.x > 1e-5f).Reverse().Select(point => new Vector2(-point.x, point.y))]);
            if (Vector2.Distance(line[0], line[^1]) < 1e-5f) line.RemoveAt(line.Count - 1);
            AddBoard(maker, line);
        }
    }

    void AddBoard(MeshMaker maker, List<Vector2> line)
    {
        var edge = Contour.WithNormals(line, true, Polygon.Area(line));
        Bounds box = Bounds.Around(line.Select(point => (Vector3)point));
        float bevel = MathF.Min(Bevel, Thickness / 2);
        Vector2[] inward = [.. edge.Select(point => Mitre(edge.FindAll(other => other.At == point.At)))];

        SolidVertex Corner(int i, float side, float lean)
        {
            (float sin, float cos) = MathF.SinCos(lean * MathF.PI / 2);
            Vector2 at = edge[i].At + inward[i] * (bevel * (1 - cos));
            var uv = new Vector2((at.x - box.Min.x) / box.Size.x, (at.y - box.Min.y) / box.Size.y);
            Vector3 face = new Vector3((uv.x * 2 - 1) * Arch, (uv.y * 2 - 1) * Arch, side).Normalized;
            Vector3 normal = ((Vector3)edge[i].Normal * cos + face * sin).Normalized;
            return new SolidVertex(new Vector3(at.x, at.y, side * (Thickness / 2 - bevel * (1 - sin))), normal, uv);
        }

        int steps = bevel > 0 ? BevelSteps : 0;
        maker.AddNet(2 * steps + 2, edge.Count + 1, (row, i) =>
            Corner(i % edge.Count, row <= steps ? -1 : 1, (row <= steps ? steps - row : row - steps - 1) / (float)BevelSteps));

        int[] corners = [.. line.Select(point => edge.FindIndex(other => other.At == point))];
        List<int> triangles = Polygon.Triangulate([.. corners.Select(i => (Vector2)Corner(i, 1, 1).Position)]);
        foreach (float side in (ReadOnlySpan<float>)[-1, 1])
        {
            int first = maker.Count;
            foreach (int i in corners) maker.Add(Corner(i, side, 1));
            for (int i = 0; i < triangles.Count; i += 3)
                maker.AddTriangle(first + triangles[i], first + triangles[i + 1], first + triangles[i + 2]);
        }
    }

    /// <summary>The way inwards that keeps the same distance to both sides of a corner.</summary>
    static Vector2 Mitre(List<(Vector2 At, Vector2 Normal)> sides)
    {
        Vector2 a = sides[0].Normal, b = sides[^1].Normal;
        return -(a + b) / MathF.Max(0.5f, 1 + Vector2.Dot(a, b));
    }
}
