/*
 * Hands the painter one quad, or none without a sprite or with a fully transparent colour.
 */
namespace StageEngine;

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
        // Mirrors around the pivot: x -1 and width 4 become 1 and -4.
        if (FlipX) at = new Rect(-at.x, at.y, -at.width, at.height);
        if (FlipY) at = new Rect(at.x, -at.y, at.width, -at.height);
        painter.DrawQuad(sprite.Texture, at, sprite.Uv, Transform.World, Material, Color);
    }
}
