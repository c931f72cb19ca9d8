namespace CSGames;

/// <summary>Fills grids from lists and measures texts.</summary>
public static class GameUIUtils
{
    public static SceneObject InitGameObject(SceneObject template, Transform parent)
    {
        SceneObject made = EngineObject.Copy(template, parent);
        made.Transform.LocalScale = Vector3.one;
        made.Name = made.Name.Replace("(Clone)", "");
        return made;
    }

    /// <summary>Children beyond the list are hidden; showing them again is left to <paramref name="update"/>.</summary>
    public static void InitUIPanel<T>(Transform grid, IReadOnlyList<T> items, SceneObject template, Action<SceneObject, T> update)
    {
        if (items is not { Count: > 0 }) return;
        for (int i = 0; i < items.Count; i++) update(i < grid.ChildCount ? grid.Child(i).Object : InitGameObject(template, grid), items[i]);
        for (int i = items.Count; i < grid.ChildCount; i++) grid.Child(i).Object.Active = false;
    }

    public static int GetTextStringLength(Text text, string message) => GetTextStringLength(text.Font, text.Size, text.Style, message);

    public static int GetTextStringLength(Font font, int size, FontStyle style, string message) =>
        message.Sum(character => (int)MathF.Round(font.Advance(character, size, style)));

    /// <summary>Of the first Chinese character, or else of the first one.</summary>
    public static int GetTextStringHeight(Font font, int size, FontStyle style, string message)
    {
        if (message == "") return 0;
        char measured = message.FirstOrDefault(character => character is >= '\u4E00' and <= '\u9FBB', message[0]);
        return (int)MathF.Ceiling(font.GlyphHeight(measured, size, style));
    }

    /// <summary>A generous guess: a line that is not full counts with three more.</summary>
    public static int GetTextStringHeight(Text text, string message)
    {
        float length = GetTextStringLength(text, message), width = text.Rect.LocalRect.width;
        float lines = length / width + (length % width == 0 ? 0 : 3);
        return (int)(lines * GetTextStringHeight(text.Font, text.Size, text.Style, message));
    }

    public static float GetTextStringHeight2(Text text, string message)
    {
        text.Value = message;
        return text.PreferredHeight;
    }

    public static float GetTextStringWidth(Text text, string message)
    {
        text.Value = message;
        return text.PreferredWidth;
    }
}
