using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

/// <summary>
/// Puts the pieces of the staff into a node: pictures, bars, lines, beams and texts, in canvas units. The drawing rules speak
/// to nothing else, so they are the same for every kind of object that a layer draws with.
/// </summary>
public abstract class StaffPen
{
    const int Thickest = 32;
    static readonly Sprite[] lying = new Sprite[Thickest + 1], upright = new Sprite[Thickest + 1];

    static StaffPen() => FrameLoop.Beginning += () =>
    {
        Array.Clear(lying);
        Array.Clear(upright);
    };

    /// <summary>Ends in "doColor", which colouring looks for.</summary>
    public abstract string HeadName { get; }
    public abstract string KeyName { get; }
    public abstract string ClefName { get; }

    /// <summary>A picture whose point (holdX, holdY), each from 0 to 1, lies at (x, y).</summary>
    public abstract SceneObject Picture(
        SceneObject into, Sprite picture, float x, float y, float scaleX, float scaleY, float holdX = 0.5f, float holdY = 0.5f);
    /// <summary>An empty text that is placed by its lower left corner.</summary>
    public abstract SceneObject TakeText(SceneObject into, string pool, Color color, FontStyle style = FontStyle.Normal);
    /// <summary>Returns how wide the words are.</summary>
    public abstract float Write(SceneObject text, string words);
    public abstract void Tint(SceneObject piece, Color color);
    /// <summary>Puts a piece in front of the plain ones; higher orders are drawn later.</summary>
    public abstract void Order(SceneObject piece, int order);
    protected abstract SceneObject SlantedBeam(SceneObject into, float x1, float y1, float x2, float y2, float thickness);

    /// <summary>An empty node that others are put into.</summary>
    public SceneObject Group(SceneObject into, string name, float x, float y)
    {
        SceneObject group = NotationPools.Take(NotationPools.Holder);
        if (name != null) group.Name = name;
        if (into != null) into.addChild(group);
        group.setPosition(x, y);
        return group;
    }

    /// <summary>A solid box by its lower left corner.</summary>
    public SceneObject Box(SceneObject into, float left, float bottom, float width, float height) =>
        Box(into, left, bottom, width, height, height > width);

    protected SceneObject Box(SceneObject into, float left, float bottom, float width, float height, bool isUpright)
    {
        Sprite bar = Bar(isUpright ? width : height, isUpright);
        (float solidX, float solidY) = isUpright ? (bar.Pixels.width - 2, bar.Pixels.height) : (bar.Pixels.width, bar.Pixels.height - 2);
        return Picture(into, bar, left + width / 2, bottom + height / 2, width / solidX, height / solidY);
    }

    public SceneObject Line(SceneObject into, float x1, float y1, float x2, float y2, float thickness)
    {
        float dx = x2 - x1, dy = y2 - y1, length = MathF.Sqrt(dx * dx + dy * dy);
        SceneObject line = Box(into, (x1 + x2 - length) / 2, (y1 + y2 - thickness) / 2, length, thickness, false);
        line.setRotation(MathF.Atan2(dy, dx) * 180 / MathF.PI);
        return line;
    }

    /// <summary>A bar with upright ends, as beams have them; the points are the middles of its ends.</summary>
    public SceneObject Beam(SceneObject into, float x1, float y1, float x2, float y2, float thickness) =>
        y1 == y2 ? Box(into, x1, y1 - thickness / 2, x2 - x1, thickness) : SlantedBeam(into, x1, y1, x2, y2, thickness);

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

    /// <summary>
    /// A bar of so many pixels with a clear row along each side: stretched, its long edges stay smooth at any place and slope.
    /// </summary>
    protected static Sprite Bar(float thickness, bool isUpright)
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
}
