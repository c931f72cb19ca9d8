/*
 * Collects vertices and triangle indices, and splits the indices into runs of one texture each. A
 * run opened by Use reaches to the next run's FirstIndex, or to the end of Triangles. Clear
 * empties all three lists for the next filling.
 */
namespace StageEngine;

public struct Vertex { public Vector3 Position; public Vector2 Uv; public Color32 Color; }

/// <summary>Triangles in local space, in runs of one texture each. Reused from frame to frame.</summary>
public sealed class MeshBuilder
{
    public readonly List<Vertex> Vertices = [];
    public readonly List<int> Triangles = [];
    public readonly List<(int FirstIndex, Texture Texture)> Runs = [];

    /// <summary>What is added from here on uses this texture.</summary>
    public void Use(Texture texture)
    {
        int last = Runs.Count - 1;
        if (last >= 0 && ReferenceEquals(Runs[last].Texture, texture)) return;
        // A run that got no triangles is overwritten: Use(a) then Use(b) on an empty mesh leaves
        // only (0, b).
        if (last >= 0 && Runs[last].FirstIndex == Triangles.Count) Runs[last] = (Triangles.Count, texture);
        else Runs.Add((Triangles.Count, texture));
    }

    /// <summary>
    /// The index answered is what AddTriangle takes; it holds until Clear.
    /// </summary>
    public int Add(Vector3 position, Vector2 uv, Color32 color)
    {
        Vertices.Add(new Vertex { Position = position, Uv = uv, Color = color });
        return Vertices.Count - 1;
    }

    public void AddTriangle(int a, int b, int c)
    {
        Triangles.Add(a);
        Triangles.Add(b);
        Triangles.Add(c);
    }

    /// <summary>Vertices in the order lower left, upper left, upper right, lower right.</summary>
    public void AddQuad(Rect at, Vector4 uv, Color32 color)
    {
        // Lower left is uv.x, uv.y; upper right is uv.z, uv.w.
        int first = Add(new Vector3(at.xMin, at.yMin), new Vector2(uv.x, uv.y), color);
        Add(new Vector3(at.xMin, at.yMax), new Vector2(uv.x, uv.w), color);
        Add(new Vector3(at.xMax, at.yMax), new Vector2(uv.z, uv.w), color);
        Add(new Vector3(at.xMax, at.yMin), new Vector2(uv.z, uv.y), color);
        AddTriangle(first, first + 1, first + 2);
        AddTriangle(first, first + 2, first + 3);
    }

    /// <summary>
    /// Counts the whole mesh, not what is still to come: 10 quads ask for room for 40 vertices and
    /// 60 indices in total.
    /// </summary>
    public void MakeRoom(int quads)
    {
        Vertices.EnsureCapacity(4 * quads);
        Triangles.EnsureCapacity(6 * quads);
        Runs.EnsureCapacity(1);
    }

    public void Clear()
    {
        Vertices.Clear();
        Triangles.Clear();
        Runs.Clear();
    }
}
