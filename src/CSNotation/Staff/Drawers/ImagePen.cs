using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

/// <summary>Draws with images of the canvas, which masks cut and which lie in the order of the tree.</summary>
public sealed class ImagePen : StaffPen
{
    public const string Head = "skimageNode-doColor", Key = "key", Clef = "celfNode", SpareTexts = "mnCanvasTextNode";

    public override string HeadName => Head;
    public override string KeyName => Key;
    public override string ClefName => Clef;

    public static SceneObject NewImage()
    {
        var node = new SceneObject("skimageNode", typeof(UiRect));
        UISkewImage image = node.Add<UISkewImage>();
        (image.Color, image.CatchesPointer) = (Color.black, false);
        return node;
    }

    public static SceneObject NewText(int size)
    {
        var node = new SceneObject("text", typeof(UiRect));
        Text text = node.Add<Text>();
        (text.Font, text.Size, text.Color, text.Align) = (Font.Get("Arial.ttf"), size, Color.black, TextAlign.UpperLeft);
        (text.Wrap, text.Truncate, text.RichText, text.CatchesPointer) = (false, false, false, false);
        return node;
    }

    /// <summary>A bold blue label, held at the middle of its left edge.</summary>
    public static SceneObject NewSimpleName()
    {
        SceneObject node = NewText(25);
        Text text = node.Get<Text>();
        (text.Color, text.Style, text.Align) = (Color.Parse("#006BFF"), FontStyle.Bold, TextAlign.MiddleLeft);
        (node.Rect.Pivot, node.Rect.SizeDelta) = (new Vector2(0, 0.5f), new Vector2(50, 50));
        return node;
    }

    public override SceneObject Picture(
        SceneObject into, Sprite picture, float x, float y, float scaleX, float scaleY, float holdX = 0.5f, float holdY = 0.5f)
    {
        StaffPools.Make("skimageNode", 100, NewImage);
        SceneObject piece = into.createSkewImageWithSprite(picture, setNativeSize: false);
        into.addChild(piece);
        float width = picture.Pixels.width * scaleX, height = picture.Pixels.height * scaleY;
        UiRect rect = piece.Rect;
        rect.AnchorMin = rect.AnchorMax = Vector2.zero;
        // Held by the middle, so that a judged head swells to all sides.
        rect.Pivot = new Vector2(0.5f, 0.5f);
        rect.SizeDelta = new Vector2(width, MathF.Abs(height));
        rect.AnchoredPosition = new Vector2(x + (0.5f - holdX) * width, y + (0.5f - holdY) * height);
        if (height < 0) rect.LocalScale = new Vector3(1, -1, 1);
        return piece;
    }

    protected override SceneObject SlantedBeam(SceneObject into, float x1, float y1, float x2, float y2, float thickness)
    {
        SceneObject beam = Box(into, x1, (y1 + y2 - thickness) / 2, x2 - x1, thickness, false);
        UISkewImage image = beam.Get<UISkewImage>();
        image.OffsetLeftBottom = image.OffsetLeftTop = new Vector3(0, (y1 - y2) / 2);
        image.OffsetRightBottom = image.OffsetRightTop = new Vector3(0, (y2 - y1) / 2);
        return beam;
    }

    public override SceneObject TakeText(SceneObject into, string pool, Color color, FontStyle style = FontStyle.Normal)
    {
        SceneObject text = StaffPools.Take<Text>(pool, SpareTexts, static () => NewText(26));
        text.Rect.AnchorMin = text.Rect.AnchorMax = text.Rect.Pivot = Vector2.zero;
        into.addChild(text);
        Text widget = text.Get<Text>();
        (widget.Color, widget.Style) = (color, style);
        return text;
    }

    public override float Write(SceneObject text, string words)
    {
        float width = text.setText(words).x;
        text.setContentSize(MathF.Ceiling(width), 40);
        return width;
    }

    public override void Tint(SceneObject piece, Color color) => piece.Get<Image>().Color = color;

    public override void Order(SceneObject piece, int order) => piece.Transform.SiblingIndex = piece.Transform.Parent.ChildCount - 1;
}
