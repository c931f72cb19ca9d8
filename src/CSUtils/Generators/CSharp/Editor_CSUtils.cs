/*
 * Turns runtime values into C# expressions that rebuild them. The jagged-array method hands its
 * rows to the one-dimensional method, which takes the text of its elements from S_WriteCodeObj.
 * Both array methods append to the caller's builder, while element text comes back as a string.
 * The same kind and typeName travel down the whole path and describe the innermost element, not
 * the array.
 */
using System.Text;
using static CSUtils.EBaseType;
using static CSUtils.Generators.Source;

namespace CSUtils.Generators;

/// <summary>Writes values as C# source.</summary>
public static class Editor_CSUtils
{
    public static void S_WriteCodeArr(StringBuilder text, Array values, EBaseType kind, string typeName)
    {
        // Null and empty stay distinct: an empty int array gives new int[]{}.
        if (values == null) text.Append("null");
        else
            text.Add($"new {typeName}[]{{",
                string.Join(',', values.Cast<object>().Select(value => S_WriteCodeObj(value, kind, typeName))), "}");
    }

    public static void S_WriteCodeArrArr(StringBuilder text, Array rows, EBaseType kind, string typeName)
    {
        // A null row keeps its place: the rows {1} and null give new int[][]{new int[]{1},null}.
        text.Append($"   new {typeName}[][]{{");
        for (int i = 0; i < rows.Length; i++) S_WriteCodeArr(text.Append(i > 0 ? "," : ""), (Array)rows.GetValue(i), kind, typeName);
        text.Append("}   ");
    }

    /// <summary>The type's name may have "+" or "." before a nested name.</summary>
    internal static string S_WriteCodeObj(object value, EBaseType kind, string typeName) => kind switch
    {
        e001_bool => (bool)value ? "true" : "false",
        e008_float => Decimal(value, "float", "f"),
        e009_double => Decimal(value, "double", "d"),
        >= e002_sbyte and <= e011_ulong => Plain(value),
        e012_string => Verbatim((string)value),
        // Only a zero becomes an enumeration's value without a cast.
        e017_Enum => Convert.ToInt64(value) switch
        {
            0 => "0",
            < 0 and var number => $"({typeName})({Plain(number)})",
            var number => $"({typeName}){number}",
        },
        e021_WeProto => value == null ? "null" : $"new {typeName}()",
        e022_weCustomType when !string.IsNullOrEmpty(typeName) => Constructed(value, typeName),
        _ => "",
    };

    /// <summary>
    /// Plain gets the value itself, not the double made for the test, because 0.1f widened would
    /// read 0.10000000149011612. NaN and the infinities have no literal, so they become named
    /// constants.
    /// </summary>
    static string Decimal(object value, string type, string suffix) => Convert.ToDouble(value) switch
    {
        double.NaN => type + ".NaN",
        double.PositiveInfinity => type + ".PositiveInfinity",
        double.NegativeInfinity => type + ".NegativeInfinity",
        _ => Plain(value) + suffix,
    };

    /// <summary>
    /// Looks for a codec under typeName first, then under the value's runtime type.
    /// </summary>
    static string Constructed(object value, string typeName)
    {
        StringBuilder text = new();
        IWeCustomType codec = CBaseType.GetWeCustomObj(typeName) ?? CBaseType.GetWeCustomObj(value?.GetType().FullName);
        if (codec == null) CLog.Ex(nameof(Editor_CSUtils), "超级错误....无法获取自定义类型......" + typeName);
        codec?.WriteNewCode(text, value);
        return text.ToString();
    }
}
