namespace StageEngine;

/// <summary>A line turned about the y axis: its x is the radius. A picture is wrapped round it once, its middle to the front.</summary>
public sealed class LatheShape : Shape
{
    public string Path { get; set; } = "M 0 -0.5 H 0.5 V 0.5 H 0";
    public int Sides { get; set; } = 32;
    /// <summary>Each side is one flat face, as on a pyramid.</summary>
    public bool IsFaceted { get; set; }

    protected override void Build(MeshMaker maker)
    {
        foreach (List<Vector2> line in Contour.Read(Path))
        {
            float area = Polygon.Area([new(0, line[0].y), .. line, new(0, line[^1].y)]);
            var profile = Contour.WithNormals(line, false, area);
            float low = line.Min(point => point.y), height = MathF.Max(1e-6f, line.Max(point => point.y) - low);

            SolidVertex Corner(int row, float side, float facing)
            {
                (Vector2 at, Vector2 normal) = profile[row];
                return new SolidVertex(Turned(at, side), Turned(normal, facing), new Vector2(side / Sides, (at.y - low) / height));
            }

            if (!IsFaceted) maker.AddNet(profile.Count, Sides + 1, (row, side) => Corner(row, side, side));
            for (int side = 0; IsFaceted && side < Sides; side++)
                maker.AddNet(profile.Count, 2, (row, edge) => Corner(row, side + edge, side + 0.5f));
        }
    }

    Vector3 Turned(Vector2 point, float side)
    {
        (float sin, float cos) = MathF.SinCos(side / Sides * MathF.Tau);
        return new Vector3(-sin * point.x, point.y, cos * point.x);
    }
}
