using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

namespace CSUtils.Generators;

/// <summary>What all the generated texts share. Tags, labels and defaults pass through here, so that none becomes code.</summary>
static class Source
{
    const string Rule = "//------------------------------------------------------------------\n";
    public const string Banner = Rule + "//-----------当前代码为自动生成.-----请勿修改-----------------------\n" + Rule;
    const string LineEnds = "\r\n\u0085\u2028\u2029";

    public static void Add(this StringBuilder text, params ReadOnlySpan<string> pieces)
    {
        foreach (string piece in pieces) text.Append(piece);
    }

    public static string Each<T>(this IEnumerable<T> items, Func<T, string> piece) => string.Concat(items.Select(piece));
    public static string Plain(object value) => Convert.ToString(value, CultureInfo.InvariantCulture);

    /// <summary>For the inside of a string literal, in any of the languages.</summary>
    public static string Escaped(object value) => Plain(value).Each(letter => letter switch
    {
        '\\' or '"' => "\\" + letter,
        '\n' => "\\n",
        '\r' => "\\r",
        '\u0085' => "\\u0085",
        '\u2028' or '\u2029' => $"\\u{(int)letter:X4}",
        _ => letter.ToString(),
    });

    public static string Quoted(object value) => $"\"{Escaped(value)}\"";
    public static string Verbatim(string text) => $"@\"{text?.Replace("\"", "\"\"")}\"";

    /// <summary>For a line comment. A backslash would join the next line in C and begin an escape in Java.</summary>
    public static string Remark(string text) => Regex.Replace(text ?? "", $"[{LineEnds}]+", " ").Replace('\\', '/');

    public static string Identifier(string name)
    {
        string clean = CString.ClearChinese0(name, 40);
        return clean is [>= '0' and <= '9', ..] ? "a_" + clean : clean;
    }

    public static string Dotted(Type type) => type.FullName.Replace('+', '.');
    public static string TagList(IEnumerable<string> tags) => tags.Where(tag => !string.IsNullOrEmpty(tag)).Each(tag => Remark(tag) + ",");

    /// <summary>The namespace (empty for none) and the innermost name within a type's full name.</summary>
    public static (string Space, string Name) Split(string fullName) =>
        (fullName[..Math.Max(0, fullName.LastIndexOf('.'))], fullName[(fullName.LastIndexOfAny(['.', '+']) + 1)..]);

    /// <summary>The whole numbers and decimals that every language writes; signed bytes are not among them.</summary>
    public static bool IsNumber(this EBaseType kind) => kind is >= EBaseType.e003_byte and <= EBaseType.e011_ulong;

    /// <summary>Written as one word in the text forms.</summary>
    public static bool IsSimple(this EBaseType kind) =>
        kind.IsNumber() || kind is EBaseType.e001_bool or EBaseType.e012_string or EBaseType.e017_Enum;

    public static bool IsSet(string path, string tag)
    {
        if (string.IsNullOrEmpty(path)) CLog.E(tag, "No place for the output is set; nothing is written.");
        return !string.IsNullOrEmpty(path);
    }

    public static void Save(string path, string text, bool withByteOrderMark = false)
    {
        CTools.S_FixDir(path);
        File.WriteAllText(path, text, new UTF8Encoding(withByteOrderMark));
    }
}
