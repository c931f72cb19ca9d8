// The public names of drawing. Each type moves to a file of its own when its body is written.
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace StageEngine;

/// <summary>A named part of a texture.</summary>
public sealed class Sprite : EngineObject
{
    public Sprite(Texture texture, Rect pixels, Vector2 pivot, float pixelsPerUnit = 100, Vector4 border = default) { }
    public Texture Texture { get; }
    public Rect Pixels { get; }
    /// <summary>0 to 1 on both axes.</summary>
    public Vector2 Pivot { get; }
    public float PixelsPerUnit { get; }
    /// <summary>Left, bottom, right, top, in pixels.</summary>
    public Vector4 Border { get; }
    /// <summary>Lower left and upper right texture coordinates.</summary>
    public Vector4 Uv => throw new NotImplementedException();
}

/// <summary>Sprites by name; "(Clone)" behind a name is ignored.</summary>
public sealed class SpriteAtlas : EngineObject
{
    public Sprite Get(string name) => throw new NotImplementedException();
    public IReadOnlyList<Sprite> All => throw new NotImplementedException();
}

/// <summary>How a surface is drawn, by the program's name, with named values.</summary>
public sealed class Material : EngineObject
{
    public Material(string program = "default") { }
    public string Program { get; }
    public Texture Texture { get; set; }
    public Color Color { get; set; }
    public float Get(string name) => throw new NotImplementedException();
    public void Set(string name, float value) => throw new NotImplementedException();
}

/// <summary>What a canvas draws with, in its own order, while a camera renders.</summary>
public abstract class Painter
{
    public abstract Camera Camera { get; }
    /// <summary>Vertex colours are multiplied by the tint. The mesh is read at once and may be reused.</summary>
    public abstract void Draw(MeshBuilder mesh, in Matrix4x4 toWorld, Material material, Color tint);
    /// <summary>Cuts everything drawn until the pop to this rectangle, and to those pushed before.</summary>
    public abstract void PushClip(Rect local, in Matrix4x4 toWorld);
    public abstract void PopClip();
    /// <summary>Cuts everything until the pop to the opaque part of this mesh.</summary>
    public abstract void PushMask(MeshBuilder mesh, in Matrix4x4 toWorld);
    public abstract void PopMask();
}

/// <summary>Base of world renderers: sprites, meshes, world text, lines, particles.</summary>
public abstract class WorldRenderer : Component, ISorted
{
    public int SortingLayer { get; set; }
    public int Order { get; set; }
    public Material Material { get; set; }
    Camera ISorted.OnlyCamera => null;
    public abstract void Paint(Painter painter);
}

public sealed class SpriteRenderer : WorldRenderer
{
    public Sprite Sprite { get; set; }
    public Color Color { get; set; } = Color.white;
    public bool FlipX { get; set; }
    public bool FlipY { get; set; }
    public override void Paint(Painter painter) => throw new NotImplementedException();
}

public sealed class Camera : Component
{
    public static Camera Main { get; }
    public bool Orthographic { get; set; } = true;
    /// <summary>Half the height of the view in world units.</summary>
    public float HalfHeight { get; set; } = 5;
    public float FieldOfView { get; set; } = 60;
    public float Near { get; set; } = 0.3f;
    public float Far { get; set; } = 1000;
    public float Depth { get; set; }
    public Color Background { get; set; }
    public bool ClearsColor { get; set; } = true;
    public int LayerMask { get; set; } = -1;
    public RenderTarget Target { get; set; }
    public int PixelWidth { get; }
    public int PixelHeight { get; }
    /// <summary>Pixels from the lower left; z is the distance from the camera.</summary>
    public Vector3 WorldToScreen(Vector3 world) => throw new NotImplementedException();
    public Vector3 ScreenToWorld(Vector3 screen) => throw new NotImplementedException();
    public Vector3 WorldToViewport(Vector3 world) => throw new NotImplementedException();
    public void RenderNow() => throw new NotImplementedException();
}

public sealed class RenderTarget : Texture
{
    public RenderTarget(int width, int height) : base(width, height) { }
}

