using System.Globalization;
using CSAppScripts;
using StageEngine;

/// <summary>
/// Base of the drawers of tablature and numbered notation. They fill their node with pooled widgets, which the canvas
/// draws in the order they were added; places are the middles of the pictures.
/// </summary>
public abstract class CCPieceNode : CCNode
{
    /// <summary>The pictures of letters are cut close.</summary>
    const float LetterGap = 2;
    public static readonly Color Gray = new(0.5f, 0.5f, 0.5f);

    /// <summary>The score begins this far right of the layer's edge, under the cursor.</summary>
    public float cursorOffsetWidth;
    /// <summary>The scene's own unless another is given.</summary>
    public CCStaveSpriteSet spriteSet;
    /// <summary>Half the width of the disc behind a number.</summary>
    public float radius;

    protected void Begin(int index, float x, float y = 0, float scale = 1)
    {
        if (spriteSet == null) spriteSet = CCStaveSpriteSet.Instance;
        radius = spriteSet.Radius;
        gameObject = NotationPools.Take(NotationPools.Holder);
        gameObject.Name = NameOf(index);
        gameObject.setPosition(x + cursorOffsetWidth, y);
        gameObject.setScale1(scale);
    }

    protected static float Width(Sprite sprite) => sprite == null ? 0 : sprite.Pixels.width;
    protected static float Height(Sprite sprite) => sprite == null ? 0 : sprite.Pixels.height;

    protected SceneObject Draw(Sprite sprite, float x, float y, float scale = 1,
        Color? color = null, string pool = NotationPools.Picture) =>
        NotationPools.Draw(gameObject, pool, sprite, new(x, y), new(scale, scale), color ?? Color.black);

    /// <summary>A solid box around a middle.</summary>
    protected SceneObject Bar(float x, float y, float width, float height, Color? color = null) =>
        Stretch(spriteSet.unitBarSprite, x, y, width, height, color, NotationPools.Bar);

    protected SceneObject Stretch(Sprite sprite, float x, float y, float width, float height,
        Color? color = null, string pool = NotationPools.Picture)
    {
        Vector2 scale = sprite == null ? Vector2.one : new Vector2(width / Width(sprite), height / Height(sprite));
        return NotationPools.Draw(gameObject, pool, sprite, new(x, y), scale, color ?? Color.black);
    }

    /// <summary>The height of ties and slurs.</summary>
    protected float ArcHeight => 0.6f * Height(spriteSet.tileSprite);

    /// <summary>An arc that bulges upwards, by the height of its top.</summary>
    protected void ArcAbove(float from, float width, float top) =>
        Stretch(spriteSet.tileSprite, from + width / 2, top - ArcHeight / 2, width, ArcHeight).setRotation(180);

    protected SceneObject Digit(int digit, float x, float y, float scale = 1) =>
        Draw(spriteSet.getFretSprite(digit), x, y, scale, pool: NotationPools.Digits[digit]);

    /// <summary>A text in a box that is held at the given pivot.</summary>
    protected Text Write(string pool, string words, int fontSize, Vector2 pivot, Vector2 size, Vector2 at)
    {
        SceneObject node = NotationPools.Take(pool);
        gameObject.addChild(node);
        Text text = node.Get<Text>();
        (text.Value, text.Size) = (words, fontSize);
        (node.Rect.Pivot, node.Rect.SizeDelta) = (pivot, size);
        node.Transform.LocalPosition = new Vector3(at.x, at.y);
        return text;
    }

    /// <summary>A run of pictures for the characters of a text; returns its width.</summary>
    /// <param name="type">0: the first character stands on the point. 1: the whole run is centred on it.</param>
    public float drawNum(SceneObject parent, ReadOnlySpan<char> str, Vector2 point, Color color,
        Dictionary<string, Sprite> dict, int type, float scale)
    {
        if (str.IsEmpty) return 0;
        float total = RunWidth(str, dict) * scale;
        float left = point.x - (type == 1 ? total : Width(CCStaveSpriteSet.Of(dict, str[0])) * scale) / 2;
        foreach (char character in str)
        {
            Sprite sprite = CCStaveSpriteSet.Of(dict, character);
            float width = Width(sprite) * scale;
            NotationPools.Draw(parent, NotationPools.Picture, sprite, new(left + width / 2, point.y), new(scale, scale), color);
            left += width + LetterGap * scale;
        }
        return total;
    }

    protected static float RunWidth(ReadOnlySpan<char> text, Dictionary<string, Sprite> pictures)
    {
        float width = 0;
        foreach (char character in text) width += Width(CCStaveSpriteSet.Of(pictures, character));
        return width + LetterGap * (text.Length - 1);
    }

    /// <summary>A number as a run of pictures, after an equals sign when asked; no text is made for it.</summary>
    protected float Number(int value, Vector2 point, Color color, Dictionary<string, Sprite> pictures,
        int type, float scale, bool hasEquals = false)
    {
        Span<char> text = stackalloc char[12];
        text[0] = '=';
        value.TryFormat(text[1..], out int length, default, CultureInfo.InvariantCulture);
        return drawNum(gameObject, hasEquals ? text[..(length + 1)] : text.Slice(1, length), point, color, pictures, type, scale);
    }
}
