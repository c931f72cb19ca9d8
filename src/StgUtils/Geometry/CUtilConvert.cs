/*
 * Converts loosely typed values, reads transforms out of parameter maps and rewrites text.
 * S_ToValue serves a type known at compile time and leaves the work to Convert, falling back to
 * the default. S_ConvertValue serves a type known only at run time and picks from its own table,
 * with FromText and FromWhole for strings and whole numbers; there null means that no conversion
 * exists.
 */
using System.Globalization;
using System.Text;
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Values of unknown type into wanted ones.</summary>
public static class CUtilConvert
{
    const string tag = "CUtilConvert";

    /// <summary>The default of the type for what doesn't convert.</summary>
    public static T S_ToValue<T>(object value)
    {
        if (value == null) return default;
        if (value is T same) return same;
        // Convert rounds halves to the even number, so 2.5f becomes 2 here, while S_Round makes it
        // 3. Exceptions other than the three caught below reach the caller.
        try { return (T)Convert.ChangeType(value, typeof(T), CultureInfo.InvariantCulture); }
        catch (Exception e) when (e is InvalidCastException or FormatException or OverflowException)
        {
            CLog.i(tag, $"Convert({value.GetType().Name}->{typeof(T).Name}) default(T):{value}");
            return default;
        }
    }

    public static object S_ConvertValue(object value, Type desiredType)
    {
        // Null and values that already fit go back unchanged and are not logged.
        if (value == null || desiredType.IsInstanceOfType(value)) return value;
        // The enum arms must stay ahead of the general string and int arms, which would give null
        // for an enum type. Text gives the enum member, matched by case, or 0 if there is none; a
        // number stays a plain int.
        object converted = value switch
        {
            string text when desiredType.IsEnum => Enum.TryParse(desiredType, text, out object member) ? member : 0,
            int number when desiredType.IsEnum => number,
            string text => FromText(text, desiredType),
            int number => FromWhole(number, desiredType),
            float number => desiredType == typeof(int) ? S_Round(number) : desiredType == typeof(float) || desiredType == typeof(long) ? null : FromWhole(S_Round(number), desiredType),
            long number when desiredType == typeof(int) => (int)number,
            Color32 color when desiredType == typeof(Color) => (Color)color,
            Vector3 v when desiredType == typeof(Color) => new Color(v.x, v.y, v.z),
            Vector3 v when desiredType == typeof(Quaternion) => Quaternion.Euler(v),
            Color c when desiredType == typeof(Quaternion) => new Quaternion(c.r, c.g, c.b, c.a),
            Color c when desiredType == typeof(Rect) => new Rect(c.r, c.g, c.b, c.a),
            Color c when desiredType == typeof(Vector4) => new Vector4(c.r, c.g, c.b, c.a),
            _ => null,
        };
        if (converted == null) CLog.E(tag, $"Unable to convert {value.GetType().Name} ({value}) to {desiredType.Name}");
        return converted;
    }

    /// <summary>
    /// For bool, only "true" in any casing counts, so "1" gives false. Number text is read the same
    /// under any locale, and text that is malformed or out of range throws through S_ConvertValue
    /// to its caller.
    /// </summary>
    static object FromText(string text, Type type) =>
        type == typeof(bool) ? text.ToLowerInvariant() == "true"
        : type == typeof(int) || type == typeof(byte) || type == typeof(short) || type == typeof(ushort) || type == typeof(float) || type == typeof(long)
            ? Convert.ChangeType(text, type, CultureInfo.InvariantCulture)
        : null;

    /// <summary>
    /// In C#'s default unchecked context the narrowing casts wrap: 300 as a byte gives 44.
    /// </summary>
    static object FromWhole(int number, Type type) =>
        type == typeof(byte) ? (byte)number
        : type == typeof(short) ? (short)number
        : type == typeof(ushort) ? (ushort)number
        : type == typeof(float) ? (float)number
        : type == typeof(long) ? (long)number
        : null;

    /// <summary>Plus one half, without the fraction: -1.5 gives -1.</summary>
    public static int S_Round(float val) => (int)(val + 0.5f);
}

/// <summary>Scene objects out of parameter maps; the value may be the object or any of its components.</summary>
public static class StgFieldGet_DictionarySO
{
    /// <summary>
    /// A missing entry, a value of another type or one that compares equal to null gives defValue.
    /// </summary>
    public static Transform GetTransform(Dictionary<string, object> paraDic, string key, Transform defValue = null) => FieldGet_DictionarySO.GetObj(paraDic, key) switch
    {
        Component component when component != null => component.Transform,
        SceneObject o when o != null => o.Transform,
        _ => defValue,
    };

    /// <summary>
    /// Here defValue covers only a missing transform; one that is found but is no UiRect gives
    /// null.
    /// </summary>
    public static UiRect GetRectTransform(Dictionary<string, object> paraDic, string key, UiRect defValue = null) => GetTransform(paraDic, key) is { } transform ? transform as UiRect : defValue;
}

/// <summary>Text as escapes and digests.</summary>
public static class CUnCode
{
    /// <summary>Everything beyond ASCII as \uXXXX.</summary>
    public static string StringToUnicode(string inputText) => Escape(inputText, c => c > 127);
    public static string StringToUnicode00(string inputText) => Escape(inputText, _ => true);

    static string Escape(string text, Func<char, bool> isEscaped) => string.Concat(text.Select(c => isEscaped(c) ? $"\\u{(int)(char.IsSurrogate(c) ? '\uFFFD' : c):X4}" : c.ToString()));

    public static string UnicodeToString(string srcText)
    {
        var text = new StringBuilder();
        for (int i = 0; i < srcText.Length; i++)
        {
            if (i + 6 <= srcText.Length && srcText[i] == '\\' && srcText[i + 1] == 'u')
            {
                text.Append((char)ushort.Parse(srcText.AsSpan(i + 2, 4), NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture));
                i += 5;
            }
            else text.Append(srcText[i]);
        }
        return text.ToString();
    }

    /// <summary>Characters that the old Chinese code page lacks become question marks.</summary>
    public static string GB2312ToUTF8(string srcText) => Gb2312.GetString(Gb2312.GetBytes(srcText));
    public static string UTF8ToGB2312(string srcText) => GB2312ToUTF8(srcText);
    /// <summary>
    /// Asking the provider directly works without registering it for the whole program first.
    /// </summary>
    static Encoding Gb2312 => CodePagesEncodingProvider.Instance.GetEncoding("GB2312");

    public static string GetMD532(string content) => CString.GetMD5(content).ToUpperInvariant();
}
