using StageEngine;

namespace StgUtils;

/// <summary>A mesh with its look and its place, as the merges see solids and sprites alike.</summary>
sealed record MeshPart(Mesh Mesh, Color Color, Sprite Picture, Transform Place)
{
    /// <summary>What the solid shows, each look for itself.</summary>
    public static MeshPart[] Of(Solid solid) => Array.ConvertAll(LooksOf(solid), look => Of(solid, look));

    public static MeshPart Of(Solid solid, Surface look) => new(Cut(solid.Mesh, look), look.Color, look.Picture, solid.Transform);

    /// <summary>Its surfaces, or else all of its mesh in its one look.</summary>
    public static Surface[] LooksOf(Solid solid) =>
        solid.Surfaces is { Length: > 0 } surfaces ? surfaces
        : [new(0, solid.Mesh.Triangles.Length, solid.Material, solid.Picture, solid.Finish)];

    /// <summary>A copy of the triangles of a surface, with no more corners than those from their first to their last.</summary>
    static Mesh Cut(Mesh mesh, Surface surface)
    {
        int[] triangles = mesh.Triangles[surface.First..(surface.First + surface.Count)];
        if (triangles.Length == 0) return new([], []);
        int first = triangles.Min();
        return new(mesh.Vertices[first..(triangles.Max() + 1)], Array.ConvertAll(triangles, corner => corner - first));
    }

    /// <summary>A copy with the colour in its corners, and its picture at these texture coordinates.</summary>
    public Mesh Painted(Vector4 uv)
    {
        SolidVertex Paint(SolidVertex vertex) => vertex with
        {
            Color = (Color)vertex.Color * Color,
            Uv = new(float.Lerp(uv.x, uv.z, Math.Clamp(vertex.Uv.x, 0, 1)), float.Lerp(uv.y, uv.w, Math.Clamp(vertex.Uv.y, 0, 1))),
        };
        return new(Array.ConvertAll(Mesh.Vertices, Paint), Mesh.Triangles);
    }

    /// <summary>One mesh in the space of the target, in which each part stays where it is.</summary>
    public static Mesh Join(IEnumerable<MeshPart> parts, Func<MeshPart, Vector4> uvOf, Transform target)
    {
        var maker = new MeshMaker();
        foreach (MeshPart part in parts) maker.Add(part.Painted(uvOf(part)), part.Place.ToWorld * target.ToLocal);
        return maker.ToMesh();
    }
}
