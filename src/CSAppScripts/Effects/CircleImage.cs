using StageEngine;

namespace CSAppScripts;

/// <summary>A picture cut to a circle, or to a slice of one that begins at the right and runs against the clock.</summary>
public sealed class CircleImage : Image
{
    public float fillPercent { get; set { field = value; Redraw(); } } = 1;
    /// <summary>Of the whole circle.</summary>
    public int segements { get; set { field = value; Redraw(); } } = 30;
    /// <summary>The rim as it was last drawn.</summary>
    [NotCopied] public List<Vector3> outterVertices { get; } = [];

    void Redraw()
    {
        if (Object is not null) MarkDirty();
    }

    protected override void BuildMesh(MeshBuilder mesh)
    {
        outterVertices.Clear();
        Vector2 size = Rect.Size;
        if (size.x <= 0 || size.y <= 0) return;

        Vector4 uv = Sprite != null ? Sprite.Uv : default;
        var uvCentre = new Vector2((uv.x + uv.z) / 2, (uv.y + uv.w) / 2);
        var uvScale = new Vector2((uv.z - uv.x) / size.x, (uv.w - uv.y) / size.y);
        float radius = size.x * Rect.Pivot.x;
        int drawn = (int)(fillPercent * segements);
        mesh.Use(Sprite != null ? Sprite.Texture : Texture.White);
        mesh.Add(Vector3.zero, uvCentre, Color.white);
        for (int i = 0; i < drawn; i++)
        {
            float angle = i * MathF.Tau / segements;
            var point = new Vector2(radius * MathF.Cos(angle), radius * MathF.Sin(angle));
            mesh.Add(point, uvCentre + point * uvScale, Color.white);
            outterVertices.Add(point);
        }
        for (int i = 1; i < drawn; i++) mesh.AddTriangle(i, 0, i + 1);
        if (fillPercent == 1 && drawn > 0) mesh.AddTriangle(drawn, 0, 1);
    }
}
