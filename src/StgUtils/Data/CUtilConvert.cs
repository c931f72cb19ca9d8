using System.Globalization;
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
        try { return (T)Convert.ChangeType(value, typeof(T), CultureInfo.InvariantCulture); }
        catch (Exception e) when (e is InvalidCastException or FormatException or OverflowException)
        {
            CLog.i(tag, $"Convert({value.GetType().Name}->{typeof(T).Name}) default(T):{value}");
            return default;
        }
    }

    public static object S_ConvertValue(object value, Type desiredType)
    {
        if (value == null || desiredType.IsInstanceOfType(value)) return value;
        object converted = value switch
        {
            string text when desiredType.IsEnum => Enum.TryParse(desiredType, text, out object member) ? member : 0,
            int number when desiredType.IsEnum => number,
            string text => FromText(text, desiredType),
            int number => FromWhole(number, desiredType),
            float number =>
                desiredType == typeof(int) ? S_Round(number)
                    : desiredType == typeof(float) || desiredType == typeof(long) ? null
                    : FromWhole(S_Round(number), desiredType),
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

    static object FromText(string text, Type type) =>
        type == typeof(bool) ? text.ToLowerInvariant() == "true"
        : type == typeof(int)
        || type == typeof(byte)
        || type == typeof(short)
        || type == typeof(ushort)
        || type == typeof(float)
        || type == typeof(long)
            ? Convert.ChangeType(text, type, CultureInfo.InvariantCulture)
        : null;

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
