using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

/// <summary>
/// Puts the pieces of the staff into a node: pictures, bars, lines, beams and texts, in canvas units. The drawing rules speak
/// to nothing else, so they are the same for every kind of object that a layer draws with.
/// </summary>
public abstract class StaffPen
{
    /// <summary>A picture whose point (holdX, holdY), each from 0 to 1, lies at (x, y).</summary>
    public abstract SceneObject Picture(SceneObject into, Sprite picture, float x, float y, float scaleX, float scaleY, float holdX = 0.5f, float holdY = 0.5f);
    /// <summary>A solid box by its lower left corner.</summary>
    public abstract SceneObject Box(SceneObject into, float left, float bottom, float width, float height);
    public abstract SceneObject Line(SceneObject into, float x1, float y1, float x2, float y2, float thickness);
    /// <summary>A slanted bar with upright ends, as beams have them; the points are the middles of its ends.</summary>
    public abstract SceneObject Beam(SceneObject into, float x1, float y1, float x2, float y2, float thickness);
    /// <summary>An empty node that others are put into.</summary>
    public abstract SceneObject Group(SceneObject into, string name, float x, float y);
    public abstract void Tint(SceneObject piece, Color color);
    public abstract void Order(SceneObject piece, int order);

    public SceneObject Picture(SceneObject into, Sprite picture, float x, float y, float scale) => Picture(into, picture, x, y, scale, scale);

    /// <summary>A picture stretched from one point to another; its height points away from the line, up or down.</summary>
    public SceneObject Arc(SceneObject into, Sprite picture, float x1, float y1, float x2, float y2, float height, bool isAbove)
    {
        float dx = x2 - x1, dy = y2 - y1, length = MathF.Sqrt(dx * dx + dy * dy);
        // The pictures hang down from their ends.
        float side = isAbove ? 0.5f : -0.5f;
        SceneObject arc = Picture(into, picture, (x1 + x2) / 2 - side * height * dy / length, (y1 + y2) / 2 + side * height * dx / length,
            length / picture.Pixels.width, (isAbove ? -height : height) / picture.Pixels.height);
        arc.setRotation(MathF.Atan2(dy, dx) * 180 / MathF.PI);
        return arc;
    }
}

/// <summary>Draws with world sprites, which are placed by their middle.</summary>
public sealed class SpritePen : StaffPen
{
    const int Thickest = 32;
    static readonly Sprite[] lying = new Sprite[Thickest + 1], upright = new Sprite[Thickest + 1];

    static SpritePen() => FrameLoop.Beginning += () =>
    {
        Array.Clear(lying);
        Array.Clear(upright);
    };

    /// <summary>A bar of so many pixels with a clear row along each side: stretched, its long edges stay smooth at any place and slope.</summary>
    static Sprite Bar(float thickness, bool isUpright)
    {
        int rows = Math.Clamp((int)MathF.Round(thickness), 1, Thickest);
        ref Sprite known = ref (isUpright ? upright : lying)[rows];
        if (known != null) return known;
        const int along = 4;
        var pixels = new Color32[along * (rows + 2)];
        for (int i = 0; i < pixels.Length; i++)
        {
            int row = isUpright ? i % (rows + 2) : i / along;
            pixels[i] = new Color32(255, 255, 255, (byte)(row == 0 || row == rows + 1 ? 0 : 255));
        }
        var texture = isUpright ? new Texture(rows + 2, along) : new Texture(along, rows + 2);
        texture.SetPixels(pixels);
        return known = new Sprite(texture);
    }

    public override SceneObject Box(SceneObject into, float left, float bottom, float width, float height)
    {
        bool isUpright = height > width;
        Sprite bar = Bar(isUpright ? width : height, isUpright);
        (float solidX, float solidY) = isUpright ? (bar.Pixels.width - 2, bar.Pixels.height) : (bar.Pixels.width, bar.Pixels.height - 2);
        return Picture(into, bar, left + width / 2, bottom + height / 2, width / solidX, height / solidY);
    }

    public override SceneObject Line(SceneObject into, float x1, float y1, float x2, float y2, float thickness)
    {
        float dx = x2 - x1, dy = y2 - y1;
        Sprite bar = Bar(thickness, false);
        SceneObject line = Picture(
            into, bar, (x1 + x2) / 2, (y1 + y2) / 2, MathF.Sqrt(dx * dx + dy * dy) / bar.Pixels.width,
            thickness / (bar.Pixels.height - 2));
        line.setRotation(MathF.Atan2(dy, dx) * 180 / MathF.PI);
        return line;
    }

    public override SceneObject Picture(
        SceneObject into, Sprite picture, float x, float y, float scaleX, float scaleY, float holdX = 0.5f,
        float holdY = 0.5f) =>
        Place(
            into, into.createWithSprite(picture), picture, x + (0.5f - holdX) * picture.Pixels.width * scaleX,
            y + (0.5f - holdY) * picture.Pixels.height * scaleY, scaleX, scaleY);

    static SceneObject Place(SceneObject into, SceneObject piece, Sprite picture, float x, float y, float scaleX, float scaleY)
    {
        if (piece == null) return null;
        into.addChild(piece);
        Transform at = piece.Transform;
        at.LocalPosition = new Vector3(x, y);
        at.LocalScale = new Vector3(scaleX * picture.PixelsPerUnit, scaleY * picture.PixelsPerUnit, 1);
        return piece;
    }

    public override SceneObject Beam(SceneObject into, float x1, float y1, float x2, float y2, float thickness)
    {
        if (y1 == y2) return Box(into, x1, y1 - thickness / 2, x2 - x1, thickness);
        SceneObject beam = into.clone<SceneObject>(true, "skewNode");
        SpriteRenderer renderer = beam.Get<SpriteRenderer>();
        Sprite bar = renderer.Sprite = Bar(thickness, false);
        renderer.Color = Color.black;
        renderer.Order = 0;
        float dx = x2 - x1;
        float dy = y2 - y1;
        float length = MathF.Sqrt(dx * dx + dy * dy);
        float across = thickness * dx / length * bar.Pixels.height / (bar.Pixels.height - 2);
        renderer.Material.Set("_HorizontalSkew", across * dy / dx / length);
        Place(into, beam, bar, (x1 + x2) / 2, (y1 + y2) / 2, length / bar.Pixels.width, across / bar.Pixels.height);
        beam.setRotation(MathF.Atan2(dy, dx) * 180 / MathF.PI);
        return beam;
    }

    public override SceneObject Group(SceneObject into, string name, float x, float y)
    {
        SceneObject group = into.clone<SceneObject>(true, "ccNode");
        if (name != null) group.Name = name;
        if (into != null) into.addChild(group);
        group.setPosition(x, y);
        return group;
    }

    public override void Tint(SceneObject piece, Color color) => piece.Get<SpriteRenderer>().Color = color;
    public override void Order(SceneObject piece, int order) => piece.Get<SpriteRenderer>().Order = order;
}
