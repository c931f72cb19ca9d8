namespace StageEngine;

/// <summary>Draws the graphic four more times behind itself, shifted towards each corner.</summary>
public sealed class Outline : MeshEffect
{
    Color color = new(0, 0, 0, 0.5f);
    Vector2 distance = Vector2.one;

    public Color Color { get => color; set { color = value; Rebuild(); } }
    public Vector2 Distance { get => distance; set { distance = value; Rebuild(); } }

    public override void ModifyMesh(MeshBuilder mesh)
    {
        Vertex[] vertices = [.. mesh.Vertices];
        int[] triangles = [.. mesh.Triangles];
        (int FirstIndex, Texture Texture)[] runs = [.. mesh.Runs];
        mesh.Clear();
        AddCopy(distance, true);
        AddCopy(-distance, true);
        AddCopy(distance with { x = -distance.x }, true);
        AddCopy(distance with { y = -distance.y }, true);
        AddCopy(Vector2.zero, false);

        void AddCopy(Vector2 shift, bool isEdge)
        {
            int firstVertex = mesh.Vertices.Count, firstIndex = mesh.Triangles.Count;
            foreach (Vertex v in vertices)
            {
                Color32 shown = isEdge ? color.WithAlpha(color.a * v.Color.a / 255f) : v.Color;
                mesh.Add(v.Position + (Vector3)shift, v.Uv, shown);
            }
            foreach (var run in runs) mesh.Runs.Add((firstIndex + run.FirstIndex, run.Texture));
            foreach (int index in triangles) mesh.Triangles.Add(firstVertex + index);
        }
    }
}
