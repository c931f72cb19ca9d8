// The public names of drawing. Each type moves to a file of its own when its body is written.
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace StageEngine;

/// <summary>Pixels with (0, 0) at the lower left. Loose pictures live in shared pages on the graphics card.</summary>
public class Texture : EngineObject
{
    public Texture(int width, int height) { Width = width; Height = height; }
    public int Width { get; }
    public int Height { get; }
    public bool PointFilter { get; set; }
    /// <summary>PNG, JPEG, GIF (first frame) or WebP.</summary>
    public static Texture Decode(byte[] file, string name = null) => throw new NotImplementedException();
    public Color32[] GetPixels() => throw new NotImplementedException();
    public void SetPixels(ReadOnlySpan<Color32> pixels) => throw new NotImplementedException();
    public byte[] ToPng() => throw new NotImplementedException();
    public static Texture White => throw new NotImplementedException();
}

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

public struct Vertex { public Vector3 Position; public Vector2 Uv; public Color32 Color; }

/// <summary>Triangles in local space, in runs of one texture each. Reused from frame to frame.</summary>
public sealed class MeshBuilder
{
    public readonly List<Vertex> Vertices = [];
    public readonly List<int> Triangles = [];
    public readonly List<(int FirstIndex, Texture Texture)> Runs = [];
    /// <summary>What is added from here on uses this texture.</summary>
    public void Use(Texture texture) => throw new NotImplementedException();
    public int Add(Vector3 position, Vector2 uv, Color32 color) => throw new NotImplementedException();
    public void AddTriangle(int a, int b, int c) => throw new NotImplementedException();
    /// <summary>Vertices in the order lower left, upper left, upper right, lower right.</summary>
    public void AddQuad(Rect at, Vector4 uv, Color32 color) => throw new NotImplementedException();
    public void Clear() => throw new NotImplementedException();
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

/// <summary>Something drawn in the common order: sorting layer, order, depth, tree. Canvases and world renderers.</summary>
public interface ISorted
{
    int SortingLayer { get; }
    int Order { get; }
    /// <summary>The camera that alone shows it, or null for each that sees its layer.</summary>
    Camera OnlyCamera { get; }
    void Paint(Painter painter);
}

public static class SortingLayers
{
    /// <summary>Back to front: "default", "MNSprite", "Alert", "SafeEyeCanvas".</summary>
    public static int Get(string name) => Math.Max(0, Array.IndexOf(Names, name));
    static readonly string[] Names = ["default", "MNSprite", "Alert", "SafeEyeCanvas"];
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

[Flags] public enum FontStyle { Normal = 0, Bold = 1, Italic = 2 }
public enum TextAlign { UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter, LowerRight }

/// <summary>A font with a fallback for what it lacks, so no glyph is missing and every name answers.</summary>
public sealed class Font : EngineObject
{
    public static Font Get(string name) => throw new NotImplementedException();
    public float Advance(char c, int size, FontStyle style = FontStyle.Normal) => throw new NotImplementedException();
    public float LineHeight(int size) => throw new NotImplementedException();
}

public record struct TextSettings(Font Font, int Size, FontStyle Style, Color Color, TextAlign Align, float LineSpacing, bool RichText, bool Wrap, bool Truncate);

/// <summary>Breaks, places and draws text for the widget and for world text alike.</summary>
public sealed class TextLayout
{
    public void Set(string text, in TextSettings settings, Vector2 box) => throw new NotImplementedException();
    /// <summary>The widest line, and all lines, as last set.</summary>
    public Vector2 Size => throw new NotImplementedException();
    public int LineCount => throw new NotImplementedException();
    /// <summary>Unwrapped width of the widest line.</summary>
    public static float PreferredWidth(string text, in TextSettings settings) => throw new NotImplementedException();
    /// <summary>Adds the glyphs, the box's lower left at this point. Pixels per unit decides how sharp they are made.</summary>
    public void Build(MeshBuilder mesh, Vector2 lowerLeft, float pixelsPerUnit) => throw new NotImplementedException();
}
