using StageEngine;

namespace StgUtils;

/// <summary>A mesh with its look and its place, as the merges see solids and sprites alike.</summary>
sealed record MeshPart(Mesh Mesh, Color Color, Sprite Picture, Transform Place)
{
    public static MeshPart Of(Solid solid) => new(solid.Mesh, solid.Color, solid.Picture, solid.Transform);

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
