/*
 * Turns attribute text into typed values for the members that the builder sets. Read is the way
 * in: it returns strings as they are, splits lists and reads their parts through ReadAll, hands
 * engine objects and interfaces to Refer, and leaves the rest to ReadPlain. Numbers are parsed
 * with the invariant culture, so a template reads the same on any machine.
 */
using System.Collections;
using System.Globalization;

namespace StageEngine;

// How the text of an attribute becomes a value of its member's type.
sealed partial class TemplateBuilder
{
    /// <summary>
    /// Null means that the type is not treated as a list. The interfaces named here are ones a List
    /// can stand in for, which MakeList relies on.
    /// </summary>
    static Type ItemType(Type type) => type.IsArray ? type.GetElementType()
        : type.IsGenericType
            && type.GetGenericTypeDefinition() is var g
            && (g == typeof(List<>) || g == typeof(IReadOnlyList<>) || g == typeof(IList<>) || g == typeof(IEnumerable<>))
        ? type.GetGenericArguments()[0]
        : null;

    static object MakeList(Type type, Type item, List<object> values)
    {
        if (type.IsArray)
        {
            var array = Array.CreateInstance(item, values.Count);
            for (int i = 0; i < values.Count; i++) array.SetValue(values[i], i);
            return array;
        }
        var list = (IList)Activator.CreateInstance(typeof(List<>).MakeGenericType(item));
        foreach (object value in values) list.Add(value);
        return list;
    }

    object Read(string text, Type type, TemplateElement element, SceneObject node)
    {
        if (type == typeof(string) || type == typeof(object)) return text;
        if (ItemType(type) is { } item)
        {
            // A bar anywhere becomes the sole separator, so that items can hold commas: "a,b|c"
            // gives "a,b" and "c".
            var parts = text.Split(text.Contains('|') ? '|' : ',', StringSplitOptions.TrimEntries);
            // Splitting empty text still yields one empty part, which would be read as an item.
            if (text.Trim() == "") parts = [];
            return MakeList(type, item, [.. parts.SelectMany(p => ReadAll(p, item, element, node))]);
        }
        if (typeof(EngineObject).IsAssignableFrom(type) || type.IsInterface) return Refer(text, type, element, node);
        // A nullable type is read as the type it wraps. Parsing failures become an error with the
        // node's path and, for an enum, its permitted names.
        try { return ReadPlain(text, Nullable.GetUnderlyingType(type) ?? type); }
        catch (Exception e) when (e is FormatException or ArgumentException or OverflowException)
        {
            throw element.Error(
                $"node '{PathOf(node)}': '{text}' is no {type.Name}{(type.IsEnum ? " (" + string.Join(", ", Enum.GetNames(type)) + ")" : "")}");
        }
    }

    IEnumerable<object> ReadAll(string text, Type item, TemplateElement element, SceneObject node)
    {
        if (!text.EndsWith("/*") || !(item == typeof(SceneObject) || typeof(Component).IsAssignableFrom(item)))
            return [Read(text, item, element, node)];
        var parent = FindNode(text[..^2], node) ?? throw Missing(text[..^2], element, node);
        return Enumerable.Range(0, parent.ChildCount)
            .Select(i => item == typeof(SceneObject) ? parent.Child(i).Object : (object)parent.Child(i).Object.Get(item))
            .Where(o => o != null);
    }

    static object ReadPlain(string text, Type type)
    {
        // Enum.Parse joins flags at commas, so "A|B" is passed on as "A,B"; case is ignored.
        if (type.IsEnum) return Enum.Parse(type, text.Replace('|', ','), true);
        if (type == typeof(bool)) return ReadBool(text);
        if (type == typeof(Color)) return Color.Parse(text);
        if (type == typeof(Color32)) return (Color32)Color.Parse(text);
        if (type.IsPrimitive || type == typeof(decimal)) return Convert.ChangeType(text, type, CultureInfo.InvariantCulture);

        float[] n = ReadFloats(text);
        // Numbers left out count as zero: "1 2" read as a Vector3 gives (1, 2, 0).
        float At(int i) => i < n.Length ? n[i] : 0;
        if (type == typeof(Vector2)) return n.Length == 1 ? new Vector2(n[0], n[0]) : new Vector2(At(0), At(1));
        if (type == typeof(Vector3)) return new Vector3(At(0), At(1), At(2));
        if (type == typeof(Vector4)) return n.Length == 1 ? new Vector4(n[0], n[0], n[0], n[0]) : new Vector4(At(0), At(1), At(2), At(3));
        if (type == typeof(Vector2Int)) return new Vector2Int((int)At(0), (int)At(1));
        if (type == typeof(Rect)) return new Rect(At(0), At(1), At(2), At(3));
        if (type == typeof(Quaternion)) return Quaternion.Euler(At(0), At(1), At(2));
        // Read catches this and reports the text as unfit for the type.
        throw new FormatException();
    }

    public static bool ReadBool(string text) => text switch
    {
        "true" or "1" => true,
        "false" or "0" => false,
        _ => throw new FormatException($"'{text}' is neither true nor false")
    };
    public static float ReadFloat(string text) => float.Parse(text, CultureInfo.InvariantCulture);
    public static float[] ReadFloats(string text) => [.. text.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(ReadFloat)];
}
