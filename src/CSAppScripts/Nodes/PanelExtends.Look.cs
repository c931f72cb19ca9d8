/*
 * Changes and reads how a scene object looks: its colours, sprites, mesh, scrolling, words and
 * fonts. The caller hands over the object alone, and a method looks up the component that it can
 * work on; where there is none, a setter does nothing and a getter answers with a fallback such as
 * null, 0 or -1. Which component is asked first differs between methods, which matters for objects
 * that carry several. The variants for a whole group treat the object and then what getChildren
 * yields. One measuring font is kept between calls; otherwise the state lies in the components.
 */
using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;

namespace CSAppScripts;

public static partial class PanelExtends
{
    /// <summary>
    /// The number of a value is its index in FontNames, so both lists must keep the same order and
    /// length.
    /// </summary>
    public enum FontType { empty, Black, BlackBold, HAPPY, YUYANG, YUYANG4, LITTLEWEI }

    /// <summary>
    /// The null belongs to FontType.empty and makes setFontByType leave the font as it is.
    /// </summary>
    static readonly string[] FontNames = [null, "站酷高端黑修订151105", "站酷酷黑体", "站酷快乐体2016修订版", "站酷仓耳渔阳体-W01", "站酷仓耳渔阳体-W04", "站酷小薇LOGO体"];

    /// <summary>
    /// The font that GetPreferredWidthForFontSize measures with, loaded at its first use and then
    /// shared by all texts.
    /// </summary>
    static Font font;

    /// <summary>
    /// Colours one component and stops: the sprite renderer before the image, the world text and
    /// the text. An object with an image and a text gets a new image colour and keeps that of its
    /// text.
    /// </summary>
    public static void setColor(this SceneObject gameObj, Color color)
    {
        SpriteRenderer sprite = gameObj.Get<SpriteRenderer>();
        if (sprite != null) { sprite.Color = color; return; }
        Image image = gameObj.Get<Image>();
        if (image != null) { image.Color = color; return; }
        TextMesh mesh = gameObj.Get<TextMesh>();
        if (mesh != null) { mesh.Color = color; return; }
        Text text = gameObj.Get<Text>();
        if (text != null) text.Color = color;
    }

    /// <summary>
    /// Calls setColor on the children and not itself, so it goes no deeper than getChildren does.
    /// </summary>
    public static void setColorAll(this SceneObject gameObj, Color color)
    {
        gameObj.setColor(color);
        foreach (SceneObject child in gameObj.getChildren()) child.setColor(color);
    }

    /// <summary>
    /// Asks in another order than setColor, texts first: with an image and a text on one object
    /// this is the text's colour.
    /// </summary>
    public static Color getColor(this SceneObject gameObj)
    {
        Text text = gameObj.Get<Text>();
        if (text != null) return text.Color;
        TextMesh mesh = gameObj.Get<TextMesh>();
        if (mesh != null) return mesh.Color;
        SpriteRenderer sprite = gameObj.Get<SpriteRenderer>();
        if (sprite != null) return sprite.Color;
        Image image = gameObj.Get<Image>();
        // With nothing coloured on the object the answer is the default colour; setAlphaAll may
        // pass that on, since setColor then finds nothing to paint either.
        return image != null ? image.Color : default;
    }

    /// <summary>
    /// Unlike setColor it treats both an image and a sprite renderer if the object has them, and
    /// leaves texts alone.
    /// </summary>
    public static void setAlpha(this SceneObject gameObj, float a)
    {
        Image image = gameObj.Get<Image>();
        if (image != null) image.Color = image.Color.WithAlpha(a);
        SpriteRenderer sprite = gameObj.Get<SpriteRenderer>();
        if (sprite != null) sprite.Color = sprite.Color.WithAlpha(a);
    }

    public static void setOpacity(this SceneObject gameObj, float a) => gameObj.setAlpha(a);

    /// <summary>
    /// Goes by way of getColor and setColor, so texts and world texts fade too, which setOpacityAll
    /// does not do.
    /// </summary>
    public static void setAlphaAll(this SceneObject gameObj, float a)
    {
        gameObj.setColor(gameObj.getColor().WithAlpha(a));
        foreach (SceneObject child in gameObj.getChildren()) child.setColor(child.getColor().WithAlpha(a));
    }

    /// <summary>
    /// Reaches images and sprite renderers through setAlpha; a label among the children keeps its
    /// alpha.
    /// </summary>
    public static void setOpacityAll(this SceneObject gameObj, float a)
    {
        gameObj.setOpacity(a);
        foreach (SceneObject child in gameObj.getChildren()) child.setOpacity(a);
    }

    /// <summary>
    /// Knows images alone: -1 means that there is none, even if a sprite renderer is there whose
    /// alpha setOpacity can change.
    /// </summary>
    public static float getOpacity(this SceneObject gameObj)
    {
        Image image = gameObj.Get<Image>();
        return image != null ? image.Color.a : -1;
    }

    /// <summary>
    /// A sprite renderer takes precedence, and setNativeSize has no effect on it.
    /// </summary>
    public static void setSprite(this SceneObject gameObj, Sprite sprite, bool setNativeSize = true)
    {
        SpriteRenderer renderer = gameObj.Get<SpriteRenderer>();
        if (renderer != null)
        {
            renderer.Sprite = sprite;
            return;
        }
        Image image = gameObj.Get<Image>();
        if (image == null) return;
        image.Sprite = sprite;
        // Without a sprite there is no native size to take, so clearing the picture keeps the
        // rectangle's size.
        if (sprite != null && setNativeSize) image.SetNativeSize();
    }

    /// <summary>
    /// Serves images only; a sprite renderer keeps its sprite, unlike in setSprite.
    /// </summary>
    public static void setSpriteWithoutChangeSize(this SceneObject gameObj, Sprite sprite)
    {
        Image image = gameObj.Get<Image>();
        if (image != null) image.Sprite = sprite;
    }

    /// <summary>
    /// Same precedence as setSprite, so it reads back what that has set. Null means either no
    /// component or no sprite in it.
    /// </summary>
    public static Sprite getSprite(this SceneObject gameObj)
    {
        SpriteRenderer renderer = gameObj.Get<SpriteRenderer>();
        if (renderer != null) return renderer.Sprite;
        Image image = gameObj.Get<Image>();
        return image != null ? image.Sprite : null;
    }

    public static void setSkewImageColor(this SceneObject gameObj, Color color)
    {
        UISkewImage image = gameObj.Get<UISkewImage>();
        if (image != null) image.Color = color;
    }

    public static void setSkewImageType(this SceneObject gameObj, ImageType type)
    {
        UISkewImage image = gameObj.Get<UISkewImage>();
        if (image != null) image.Type = type;
    }

    /// <summary>Recolours a mesh without building it anew.</summary>
    public static void setBackMeshColor(this SceneObject gameObj, Color color)
    {
        List<Vertex> vertices = VerticesOf(gameObj);
        // The with expression yields a changed copy, which must be put back at its index; the
        // vertex's other values stay.
        for (int i = 0; i < vertices.Count; i++) vertices[i] = vertices[i] with { Color = color };
    }

    /// <summary>
    /// One colour for each vertex, by index. The shorter list decides: with 4 vertices and 3
    /// colours the last vertex keeps its own. The array must not be null, even for an object
    /// without a mesh.
    /// </summary>
    public static void setBackMeshColors(this SceneObject gameObj, Color[] colors)
    {
        List<Vertex> vertices = VerticesOf(gameObj);
        for (int i = 0; i < Math.Min(vertices.Count, colors.Length); i++) vertices[i] = vertices[i] with { Color = colors[i] };
    }

    static List<Vertex> VerticesOf(SceneObject gameObj)
    {
        MeshRenderer renderer = gameObj.Get<MeshRenderer>();
        // The empty list lets both callers loop zero times instead of checking for null.
        return renderer != null && renderer.Mesh != null ? renderer.Mesh.Vertices : [];
    }

    /// <summary>
    /// Locks the bar along with the view, or the learner could still scroll by dragging it.
    /// </summary>
    public static void setScrollHorizontalEnable(this SceneObject gameObj, bool enable)
    {
        ScrollView view = gameObj.Get<ScrollView>();
        if (view == null) return;
        view.Horizontal = enable;
        if (view.HorizontalBar != null) view.HorizontalBar.Interactable = enable;
    }

    /// <summary>
    /// The bar's value; 0 also when there is no view or no bar.
    /// </summary>
    public static float getScrollHorizontalValue(this SceneObject gameObj)
    {
        ScrollView view = gameObj.Get<ScrollView>();
        return view != null && view.HorizontalBar != null ? view.HorizontalBar.Value : 0;
    }

    public static void setScrollHorizontalValue(this SceneObject gameObj, float v)
    {
        ScrollView view = gameObj.Get<ScrollView>();
        if (view != null && view.HorizontalBar != null) view.HorizontalBar.Value = v;
    }

    // Text

    /// <summary>The width the text now needs and a fixed height; 0.6 each for world text.</summary>
    public static Vector2 setText(this SceneObject gameObj, string str, bool scaleFlag = false)
    {
        Text text = gameObj.Get<Text>();
        if (text != null)
        {
            text.Value = str;
            // Read after the new value is set, so the width belongs to the new string. The height
            // is a constant and does not grow with line breaks.
            return new Vector2(text.PreferredWidth, scaleFlag ? 35 : 30);
        }
        TextMesh mesh = gameObj.Get<TextMesh>();
        // The string is dropped when the object has neither kind of text.
        if (mesh == null) return Vector2.zero;
        mesh.Value = str;
        return new Vector2(0.6f, 0.6f);
    }

    public static float GetPreferredWidth(this Text text) => text.PreferredWidth;
    /// <summary>In a box 1000 wide, whatever width the text has.</summary>
    public static float GetPreferredHeight(this Text text) => text.HeightAt(1000);
    /// <summary>
    /// The width delta is the real width only where the left and right anchors coincide.
    /// </summary>
    public static void setTextPreferredWidth(this Text text) => text.Rect.SizeDelta = new Vector2(text.PreferredWidth, text.Rect.Size.y);

    /// <summary>
    /// Adds up the advances of the characters at the given size, as if all stood in one line: three
    /// characters of 20 each give 60. It measures with the shared font, whatever font the text
    /// itself has. The answer is 20 when there is no text or no font.
    /// </summary>
    public static float GetPreferredWidthForFontSize(this Text text, int fontSize)
    {
        if (text == null)
        {
            CLog.Ex("PanelExtends", "无法设置文本长度...text == null");
            return 20;
        }
        // A failed load leaves null here, so the next call tries again.
        if (font == null) font = Font.Get("Font/PingFang");
        if (font == null)
        {
            CLog.Ex("PanelExtends", "字体加载失败...font == null");
            return 20;
        }
        float width = 0;
        foreach (char c in text.Value) width += font.Advance(c, fontSize);
        return width;
    }

    public static void setFontByType(this SceneObject gameObj, FontType fontType, int fontSize)
    {
        // The cast turns a negative number into a huge one, so one comparison rejects both ends;
        // such a type counts as empty.
        string name = (uint)fontType < (uint)FontNames.Length ? FontNames[(int)fontType] : null;
        gameObj.setFont(name == null ? null : Font.Get("Font/Exclude/" + name), fontSize);
    }

    /// <summary>
    /// Sets a text and a world text if both are there. A null font or a size of 0 means to keep the
    /// present one.
    /// </summary>
    public static void setFont(this SceneObject gameObj, Font newFont, int fontSize)
    {
        Text text = gameObj.Get<Text>();
        if (text != null)
        {
            if (newFont != null) text.Font = newFont;
            // A text that fits itself keeps the size within its limits: between 10 and 40, a wish
            // for 60 becomes 40 and one for 5 becomes 10.
            if (fontSize != 0) text.Size = text.BestFit ? Math.Max(Math.Min(fontSize, text.MaxSize), text.MinSize) : fontSize;
        }
        TextMesh mesh = gameObj.Get<TextMesh>();
        if (mesh == null) return;
        if (newFont != null) mesh.Font = newFont;
        if (fontSize != 0) mesh.Size = fontSize;
    }

    /// <summary>
    /// For texts only, and the path is used whole, without the folder that setFontByType puts in
    /// front.
    /// </summary>
    public static void setFont(this SceneObject gameObj, string fontPath)
    {
        Text text = gameObj.Get<Text>();
        if (text != null) text.Font = Font.Get(fontPath);
    }

    /// <summary>
    /// Finds a component by the name of its type. Null comes back for a missing child, type or
    /// component, with an error in the log.
    /// </summary>
    public static Component getComponentByChildPath(this SceneObject gameObj, string childPath, string componentType)
    {
        SceneObject child = gameObj.getChildByName(childPath);
        if (child == null)
        {
            Platform.Log(LogKind.Error, "path Error!---" + childPath);
            return null;
        }
        Type type = TemplateLoader.FindType(componentType);
        // An unknown type ends in the same message as a component that the child lacks.
        Component component = type == null ? null : child.Get(type);
        if (component == null) Platform.Log(LogKind.Error, $"getComponentByChildPath Error!!： 对象：{child}  组件：{componentType}");
        return component;
    }

    /// <summary>The member, or an empty text when there is none.</summary>
    public static JsonNode GetValue(JsonNode jsdata, string key) => jsdata.At(key) ?? JsonValue.Create("");
}
