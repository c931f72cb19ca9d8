namespace StageEngine;

/// <summary>A line through several points, in local units; each stretch may have a width of its own.</summary>
public sealed class LineRenderer : WorldRenderer, IColored
{
    readonly MeshBuilder mesh = new();

    [NotCopied] public List<Vector3> Points { get; } = [];
    /// <summary>By stretch; those beyond the list take <see cref="Width"/>.</summary>
    [NotCopied] public List<float> Widths { get; } = [];
    public float Width { get; set; } = 1;
    public Color Color { get; set; } = Color.white;
    public bool Closed { get; set; }
    /// <summary>Laid once along each stretch, shifted by <see cref="TextureOffset"/>.</summary>
    public Texture Texture { get; set; }
    public float TextureOffset { get; set; }

    protected override void OnCopied(Component source)
    {
        base.OnCopied(source);
        Points.AddRange(((LineRenderer)source).Points);
        Widths.AddRange(((LineRenderer)source).Widths);
    }

    public override void Paint(Painter painter)
    {
        mesh.Clear();
        mesh.Use(Texture != null ? Texture : Texture.White);
        int stretches = Closed ? Points.Count : Points.Count - 1;
        int before = -1;
        for (int i = 0; i < stretches; i++)
        {
            Vector3 from = Points[i], to = Points[(i + 1) % Points.Count];
            Vector2 way = ((Vector2)(to - from)).Normalized;
            Vector3 side = new Vector3(-way.y, way.x) * (0.5f * (i < Widths.Count ? Widths[i] : Width));
            if (side == Vector3.zero) continue;
            int first = Add(from - side, 0, 0);
            Add(from + side, 0, 1);
            Add(to + side, 1, 1);
            Add(to - side, 1, 0);
            mesh.AddTriangle(first, first + 1, first + 2);
            mesh.AddTriangle(first, first + 2, first + 3);
            // The open wedge at a bend: one of the two triangles lies under the line.
            if (before >= 0)
            {
                int middle = Add(from, 0, 0.5f);
                mesh.AddTriangle(before + 2, middle, first + 1);
                mesh.AddTriangle(before + 3, middle, first);
            }
            before = first;
        }
        if (mesh.Triangles.Count > 0) painter.Draw(mesh, Transform.ToWorld, Material, Color);
    }

    int Add(Vector3 at, float along, float across) =>
        mesh.Add(at, Texture != null ? new Vector2(along + TextureOffset, across) : new Vector2(0.5f, 0.5f), Color.white);
}
