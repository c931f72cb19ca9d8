using System.Runtime.InteropServices;
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace StageEngine;

[StructLayout(LayoutKind.Sequential)]
public struct SolidVertex(Vector3 position, Vector3 normal, Vector2 uv = default)
{
    public Vector3 Position = position, Normal = normal;
    public Vector2 Uv = uv;
    public Color32 Color = new(255, 255, 255);
    /// <summary>Up to four bones that move it, and their shares of 255.</summary>
    public BoneNumbers Bones;
    public Color32 Weights;
}

/// <summary>Places in the list of a skin's bones.</summary>
public record struct BoneNumbers(ushort A, ushort B = 0, ushort C = 0, ushort D = 0)
{
    /// <summary>The same bones in a list where so many others stand before them.</summary>
    public readonly BoneNumbers After(int others) =>
        new((ushort)(A + others), (ushort)(B + others), (ushort)(C + others), (ushort)(D + others));
}

/// <summary>
/// Triangles that stay on the graphics card and may be shared by many solids.
/// A triangle is seen from the side on which its corners go round clockwise.
/// </summary>
public sealed class Mesh : EngineObject
{
    public Mesh(SolidVertex[] vertices, int[] triangles) => Set(vertices, triangles);

    ~Mesh() => Gpu.Forget(Place);

    public SolidVertex[] Vertices { get; private set; }
    public int[] Triangles { get; private set; }
    public Bounds Bounds { get; private set; }
    /// <summary>For each bone of a skin: from the mesh into the bone's own space, in the pose that the mesh shows.</summary>
    public Matrix4x4[] BindPoses { get; set; } = [];
    internal MeshPlace Place { get; set; }

    /// <summary>Also to be called after writing into the arrays.</summary>
    public void Set(SolidVertex[] vertices, int[] triangles)
    {
        if (Array.Exists(triangles, corner => (uint)corner >= vertices.Length))
            throw new ArgumentException($"A triangle names a corner beyond the {vertices.Length} of its mesh.");
        Vertices = vertices;
        Triangles = triangles;
        Bounds = Bounds.Around(vertices.Select(vertex => vertex.Position));
        OnReleased();
    }

    protected override void OnReleased()
    {
        Gpu.Forget(Place);
        Place = null;
    }

    protected override EngineObject CopyAsset() => new Mesh([.. Vertices], [.. Triangles]) { BindPoses = [.. BindPoses] };
}
