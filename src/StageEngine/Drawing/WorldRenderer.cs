namespace StageEngine;

/// <summary>Base of world renderers: sprites, meshes, world text, lines, particles.</summary>
public abstract class WorldRenderer : Component, ISorted
{
    public int SortingLayer { get; set; }
    public int Order { get; set; }
    public Material Material { get; set; }
    Camera ISorted.OnlyCamera => null;
    public abstract void Paint(Painter painter);

    protected override void OnEnabled() => SortedItems.Add(this);
    protected override void OnDisabled() => SortedItems.Remove(this);

    /// <summary>Each copy sets the values of its material for itself.</summary>
    protected override void OnCopied(Component source)
    {
        if (Material != null) Material = Copy(Material);
    }
}

public sealed class SpriteRenderer : WorldRenderer, IColored
{
    public Sprite Sprite { get; set; }
    public Color Color { get; set; } = Color.white;
    public bool FlipX { get; set; }
    public bool FlipY { get; set; }

    public override void Paint(Painter painter)
    {
        Sprite sprite = Sprite;
        if (sprite == null || Color.a <= 0) return;
        Rect at = sprite.LocalRect;
        if (FlipX) at = new Rect(-at.x, at.y, -at.width, at.height);
        if (FlipY) at = new Rect(at.x, -at.y, at.width, -at.height);
        painter.DrawQuad(sprite.Texture, at, sprite.Uv, Transform.World, Material, Color);
    }
}

/// <summary>Triangles of one's own. Whoever changes them says nothing: they are read each frame.</summary>
public sealed class MeshRenderer : WorldRenderer, IColored
{
    [NotCopied] public MeshBuilder Mesh { get; set; } = new();
    public Color Color { get; set; } = Color.white;
    public override void Paint(Painter painter)
    {
        if (Mesh.Triangles.Count > 0 && Color.a > 0) painter.Draw(Mesh, Transform.ToWorld, Material, Color);
    }
}
