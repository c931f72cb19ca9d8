using StageEngine;

/// <summary>Corners of quads in hundredths of a canvas unit, with their places in the picture and their triangles.</summary>
public readonly record struct QuadMesh(Vector3[] Vertices, Vector2[] Uv, int[] Indices);

/// <summary>Many quads of one picture as a single widget: the discs of a beat, or the stems and beams of a measure.</summary>
public sealed class NotationMesh : Graphic
{
    public const float UnitsPerMeshUnit = 100;
    const int UsualQuads = 16;

    QuadMesh quads;
    Sprite picture;

    /// <summary>Without a picture the quads are solid.</summary>
    public void Show(QuadMesh shown, Sprite sprite, Color color)
    {
        (quads, picture, Color) = (shown, sprite, color);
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
            mesh.Add(quads.Vertices[i] * UnitsPerMeshUnit, uv, Color.white);
        }
        for (int i = 0; i < quads.Indices.Length; i += 3) mesh.AddTriangle(quads.Indices[i], quads.Indices[i + 1], quads.Indices[i + 2]);
    }
}
