using StageEngine;

/// <summary>Corners of quads in hundredths of a canvas unit, with their places in the picture and their triangles.</summary>
public readonly record struct QuadMesh(Vector3[] Vertices, Vector2[] Uv, int[] Indices);

/// <summary>The colours of a beat's discs, corner by corner: not yet judged, right and wrong.</summary>
public readonly record struct DiscColors(Color[] Plain, Color[] Right, Color[] Wrong)
{
    /// <param name="status">From 1 on right, 0 wrong, -1 not judged.</param>
    public Color[] Of(int status) => status switch { < 0 => Plain, 0 => Wrong, _ => Right };
}

/// <summary>Many quads of one picture as a single widget: the discs of a beat, or the stems and beams of a measure.</summary>
public sealed class NotationMesh : Graphic
{
    public const float UnitsPerMeshUnit = 100;
    const int UsualQuads = 16;

    QuadMesh quads;
    Sprite picture;
    Color[] cornerColors;

    /// <summary>The colours of a judged beat's discs.</summary>
    public DiscColors Judged { get; private set; }

    /// <summary>By corner; null for white, which leaves the widget's own colour.</summary>
    public Color[] CornerColors
    {
        get => cornerColors;
        set
        {
            if (ReferenceEquals(cornerColors, value)) return;
            cornerColors = value;
            MarkDirty();
        }
    }

    /// <summary>Without a picture the quads are solid.</summary>
    public void Show(QuadMesh shown, Sprite sprite, Color color) => Show(shown, sprite, color, default);

    public void Show(QuadMesh shown, Sprite sprite, in DiscColors colors) => Show(shown, sprite, Color.white, colors);

    void Show(QuadMesh shown, Sprite sprite, Color color, in DiscColors colors)
    {
        (quads, picture, Color) = (shown, sprite, color);
        (Judged, cornerColors) = (colors, colors.Plain);
        MarkDirty();
    }

    public override void MakeRoom() => MakeRoom(UsualQuads);

    protected override void BuildMesh(MeshBuilder mesh)
    {
        if (quads.Vertices == null) return;
        mesh.Use(picture == null ? null : picture.Texture);
        Vector4 frame = picture == null ? new Vector4(0, 0, 1, 1) : picture.Uv;
        for (int i = 0; i < quads.Vertices.Length; i++)
        {
            Vector2 part = quads.Uv[i];
            var uv = new Vector2(frame.x + part.x * (frame.z - frame.x), frame.y + part.y * (frame.w - frame.y));
            mesh.Add(quads.Vertices[i] * UnitsPerMeshUnit, uv, cornerColors == null ? Color.white : cornerColors[i]);
        }
        for (int i = 0; i < quads.Indices.Length; i += 3) mesh.AddTriangle(quads.Indices[i], quads.Indices[i + 1], quads.Indices[i + 2]);
    }
}
