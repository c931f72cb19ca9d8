/*
 * Implements StaffPen with sprite renderers for pictures and pooled text meshes for words. Picture
 * turns the held point into a middle, and Place attaches and scales the piece; SlantedBeam uses
 * Place as well, then rotates the result. Texts come from TakeText and get their words, and so
 * their width, from Write.
 */
using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

/// <summary>Draws with world sprites, which are placed by their middle.</summary>
public sealed class SpritePen : StaffPen
{
    public const string Head = "imageNode-doColor";

    public override string HeadName => Head;
    public override string KeyName => "imageNode-key";
    public override string ClefName => "imageNode-celfNode";

    /// <summary>
    /// Builds a text when TakeText hands this method to the pool. The lower left anchor is what
    /// StaffPen promises its callers.
    /// </summary>
    public static SceneObject NewText()
    {
        var node = new SceneObject("text") { Layer = StgUtils.CCanvas.SceneSpriteLayer };
        TextMesh text = node.Add<TextMesh>();
        (text.Font, text.Size, text.CharacterSize, text.RichText) = (Font.Get("Arial.ttf"), 32, 10, false);
        (text.Anchor, text.Color, text.SortingLayer) = (TextAlign.LowerLeft, Color.black, SortingLayers.Get("MNSprite"));
        return node;
    }

    public override SceneObject Picture(
        SceneObject into, Sprite picture, float x, float y, float scaleX, float scaleY, float holdX = 0.5f, float holdY = 0.5f)
    {
        // Moves from the held point to the middle: 40 pixels at scale 0.5 with holdX 0 shift x by
        // 10, so the left edge lies at the given x.
        x += (0.5f - holdX) * picture.Pixels.width * scaleX;
        y += (0.5f - holdY) * picture.Pixels.height * scaleY;
        return Place(into, into.createWithSprite(picture), picture, x, y, scaleX, scaleY);
    }

    static SceneObject Place(SceneObject into, SceneObject piece, Sprite picture, float x, float y, float scaleX, float scaleY)
    {
        // Null is handed back to the caller; Inked and InkTail accept it.
        if (piece == null) return null;
        into.addChild(piece);
        Transform at = piece.Transform;
        at.LocalPosition = new Vector3(x, y);
        // PixelsPerUnit cancels the sprite's own division, so that one pixel at scale 1 is one
        // canvas unit.
        at.LocalScale = new Vector3(scaleX * picture.PixelsPerUnit, scaleY * picture.PixelsPerUnit, 1);
        return piece;
    }

    protected override SceneObject SlantedBeam(SceneObject into, float x1, float y1, float x2, float y2, float thickness)
    {
        SceneObject beam = into.clone<SceneObject>(true, "skewNode");
        SpriteRenderer renderer = beam.Get<SpriteRenderer>();
        Sprite bar = renderer.Sprite = Bar(thickness, false);
        renderer.Color = Color.black;
        renderer.Order = 0;
        float dx = x2 - x1;
        float dy = y2 - y1;
        float length = MathF.Sqrt(dx * dx + dy * dy);
        // Thickness is measured vertically, so it shrinks with the slope, then grows for the bar's
        // two clear rows. For dx 40, dy 30 and thickness 10: 10 * 40 / 50 = 8, times 12 / 10 =
        // 9.6. x2 must be greater than x1, as dx is a divisor below.
        float across = thickness * dx / length * bar.Pixels.height / (bar.Pixels.height - 2);
        // The shift across the thickness, as a share of the length, that leaves the ends upright
        // after the rotation: 9.6 * 0.75 / 50 = 0.144.
        renderer.Material.Set("_HorizontalSkew", across * dy / dx / length);
        Place(into, beam, bar, (x1 + x2) / 2, (y1 + y2) / 2, length / bar.Pixels.width, across / bar.Pixels.height);
        beam.setRotation(MathF.Atan2(dy, dx) * 180 / MathF.PI);
        return beam;
    }

    public override SceneObject TakeText(SceneObject into, string pool, Color color, FontStyle style = FontStyle.Normal)
    {
        SceneObject text = StaffPools.Take<TextMesh>(pool, "mnWorldTextNode", NewText);
        into.addChild(text);
        // Set at each taking, since a pooled text may carry the colour and style of its last use.
        TextMesh mesh = text.Get<TextMesh>();
        (mesh.Color, mesh.Style) = (color, style);
        return text;
    }

    public override float Write(SceneObject text, string words)
    {
        TextMesh mesh = text.Get<TextMesh>();
        mesh.Value = words;
        return mesh.PreferredWidth;
    }

    /// <summary>
    /// Needs a SpriteRenderer, so it suits pictures and beams; a text gets its colour in TakeText.
    /// </summary>
    public override void Tint(SceneObject piece, Color color) => piece.Get<SpriteRenderer>().Color = color;
    public override void Order(SceneObject piece, int order) => piece.Get<SpriteRenderer>().Order = order;
}
