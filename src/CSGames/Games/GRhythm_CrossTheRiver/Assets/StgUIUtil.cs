/*
 * Creates, sizes and places UI rects and images, copies templates, and strips comments from JSON
 * text.
 */
namespace CrossTheRiver;

public static class StgUIUtil
{
    /// <summary>Where a picture's pivot lies.</summary>
    public const int Left = 0, Right = 1, Top = 2, Bottom = 3, Centre = 5;

    public static UiRect GetRectT(string name, Transform parent)
    {
        UiRect rect = new SceneObject(name, typeof(UiRect)).Rect;
        rect.SetParent(parent, false);
        rect.SizeDelta = new(10, 10);
        return rect;
    }

    /// <summary>
    /// The sprite must not be null, as its name goes into the object's name. The picture takes the
    /// sprite's own size; SetSize can change that afterwards.
    /// </summary>
    public static Image CreateImage(Sprite sprite, string name, Transform parent, int type)
    {
        Image image = GetRectT(name + "..." + sprite.Name, parent).Object.Add<Image>();
        image.Sprite = sprite;
        SetCorePos(image.Rect, type);
        image.SetNativeSize();
        return image;
    }

    /// <summary>
    /// The pivot is the point that stays at the rect's position: with Left the picture stretches to
    /// the right of it. A number other than 0 to 3 gives the centre.
    /// </summary>
    public static void SetCorePos(UiRect rect, int type) => rect.Pivot = type switch
    {
        Left => new(0, 0.5f),
        Right => new(1, 0.5f),
        Top => new(0.5f, 1),
        Bottom => new(0.5f, 0),
        _ => new(0.5f, 0.5f),
    };

    public static Image SetSize(this Image image, float wide, float high)
    {
        image.Rect.SizeDelta = new(wide, high);
        image.Rect.LocalScale = Vector3.one;
        return image;
    }

    public static Image SetPos(this Image image, float x, float y)
    {
        image.Rect.LocalPosition = new(x, y);
        return image;
    }

    /// <summary>Takes the comments out of a JSON text. A line comment ends at a tab.</summary>
    public static string MiniFy(string text) => Strip(Strip(text, "/*", "*/"), "//", "\t");

    static string Strip(string text, string opening, string closing)
    {
        while (true)
        {
            int from = text.IndexOf(opening, StringComparison.Ordinal), to = text.IndexOf(closing, StringComparison.Ordinal);
            if (from <= 0 || to <= from) return text;
            text = text.Remove(from, to + closing.Length - from);
        }
    }

    /// <summary>A shown copy of a template.</summary>
    internal static UiRect CopyUnder(this UiRect template, Transform parent)
    {
        SceneObject copy = EngineObject.Copy(template.Object, parent);
        copy.Name = template.Name;
        copy.Active = true;
        return copy.Rect;
    }

    /// <summary>
    /// The node found at the path must be a UiRect, or the cast throws.
    /// </summary>
    internal static UiRect Part(this Transform parent, string path) => (UiRect)parent.Find(path);
}
