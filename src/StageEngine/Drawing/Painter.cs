using Matrix4x4 = System.Numerics.Matrix4x4;

namespace StageEngine;

/// <summary>What a canvas draws with, in its own order, while a camera renders.</summary>
public abstract class Painter
{
    /// <summary>Null while the overlay is drawn: there a unit is a pixel of the device, from the lower left.</summary>
    public abstract Camera Camera { get; }
    /// <summary>Device pixels that a world unit at this place covers.</summary>
    public abstract float PixelsPerUnit(Vector3 at);
    /// <summary>Vertex colours are multiplied by the tint. The mesh is read at once and may be reused.</summary>
    public abstract void Draw(MeshBuilder mesh, in Matrix4x4 toWorld, Material material, Color tint);
    /// <summary>One picture without a mesh.</summary>
    public abstract void DrawQuad(Texture texture, Rect at, Vector4 uv, in Matrix4x4 toWorld, Material material, Color tint);
    /// <summary>Cuts everything drawn until the pop to this rectangle, and to those pushed before.</summary>
    public abstract void PushClip(Rect local, in Matrix4x4 toWorld);
    public abstract void PopClip();
    /// <summary>Cuts everything until the pop to the opaque part of this mesh.</summary>
    public abstract void PushMask(MeshBuilder mesh, in Matrix4x4 toWorld);
    public abstract void PopMask();
}
