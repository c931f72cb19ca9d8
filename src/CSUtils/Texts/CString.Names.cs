using System.Globalization;
using System.Text;

namespace CSUtils;

public static partial class CString
{
    /// <summary>Non-ASCII characters become their codes, and a file name that is too long keeps its end.</summary>
    public static string ClearChinese(string str, int limitLength = 60, bool isToLower = true) =>
        Shorten(str, limitLength, isToLower, forUrl: false);

    public static string ClearChinese0(string str, int limitLength = 60)
    {
        string text = CodesForChinese(str);
        return text.Length > 0 && text[0] is >= '\u0010' and <= '\u0019' ? "a_" + text : text;
    }

    /// <summary>A name without the signs that have a meaning in addresses.</summary>
    public static string S_EscapeURL(string ss0, int zLimit = 60, bool isToLower = true) =>
        Shorten(ss0, zLimit, isToLower, forUrl: true)
            .Replace('.', '-')
            .Replace('@', '1')
            .Replace('#', '2')
            .Replace('%', '3')
            .Replace('?', '4')
            .Replace('&', '5')
            .Replace('!', '6')
            .Replace('+', '7');

    static string Shorten(string str, int limit, bool isToLower, bool forUrl)
    {
        string text = CodesForChinese(str).Replace('\\', '/');
        if (isToLower) text = text.ToLowerInvariant();
        int name = text.LastIndexOf('/') + 1;
        if (text.Length - name <= limit) return text;

        string kept = text[^limit..];
        if (kept.StartsWith('.') && !forUrl) kept = "a_" + kept;
        string result = text[..name] + kept;
        CLog.E(tag, name == 0 ? "长度超标__" + kept : (forUrl ? str : kept) + "_长度超标__已经被限制为60______" + result);
        return result;
    }

    static string CodesForChinese(string str)
    {
        if (Ascii.IsValid(str)) return str;
        var text = new StringBuilder();
        foreach (char c in str)
            if (c < 128) text.Append(c);
            else text.Append((int)c);
        return text.ToString();
    }

    /// <summary>Width on a screen where a Chinese character is as wide as two Latin ones.</summary>
    public static int StrLength(string str) => str.Sum(c => c < 128 ? 1 : 2);

    public static string DirNameLengthLimit(string dirPath, int lenLimit) =>
        dirPath.Length <= lenLimit ? dirPath : dirPath[..(lenLimit / 2)] + "-***-" + dirPath[^(lenLimit / 2)..];

    /// <summary>Puts the affix in front and behind in order. 1: neither, 2: only in front, 3: only behind, 4: both.</summary>
    public static string StrFormat(string dir, int type, string format)
    {
        if (string.IsNullOrEmpty(dir) || type is < 1 or > 4) return dir;
        bool leads = dir.StartsWith(format, StringComparison.Ordinal), wantsLead = type is 2 or 4, wantsTrail = type is 3 or 4;
        if (leads != wantsLead) dir = wantsLead ? format + dir : dir[format.Length..];
        bool trails = dir.EndsWith(format, StringComparison.Ordinal);
        if (trails != wantsTrail) dir = wantsTrail ? dir + format : dir[..^format.Length];
        return dir;
    }

    /// <summary>Forward slashes, and slashes at the ends as <see cref="StrFormat"/> puts them.</summary>
    public static string DirFormat(string dir, int type) => string.IsNullOrEmpty(dir) ? dir : StrFormat(dir.Replace('\\', '/'), type, "/");

    public static string SetWWWPath(string path) => StrFormat(path, 1, "file://");

    public static string Matching(string path, IReadOnlyList<string> matchingArr, EMatchingType matchingType)
    {
        if (string.IsNullOrEmpty(path) || matchingArr == null) return null;
        return matchingArr.FirstOrDefault(pattern => matchingType switch
        {
            EMatchingType.StartsWith => path.StartsWith(pattern, StringComparison.Ordinal),
            EMatchingType.EndsWith => path.EndsWith(pattern, StringComparison.Ordinal),
            EMatchingType.Contains => path.Contains(pattern, StringComparison.Ordinal),
            EMatchingType.Equal => path == pattern,
            _ => false,
        });
    }

    public static bool IsMatching(string path, IReadOnlyList<string> matchingArr, EMatchingType matchingType) =>
        Matching(path, matchingArr, matchingType) != null;

    /// <summary>Before, inside and after the first bracketed part; brackets inside it are part of it.</summary>
    public static string[] SplitModule(string str, string startString, string endString)
    {
        int start = str.IndexOf(startString, StringComparison.Ordinal), depth = 0;
        if (start < 0) throw new FormatException($"'{startString}' is missing in '{str}'");
        for (int i = start; i < str.Length; i++)
        {
            if (string.CompareOrdinal(str, i, endString, 0, endString.Length) == 0 && i > start)
            {
                if (--depth == 0) return [str[..start], str[(start + 1)..i], str[(i + 1)..]];
            }
            else if (string.CompareOrdinal(str, i, startString, 0, startString.Length) == 0) depth++;
        }
        CLog.E(tag, "超级错误.sssssssssssssss");
        throw new FormatException($"'{endString}' is missing in '{str}'");
    }

    /// <summary>Without blanks around it and without one pair of quotes.</summary>
    public static string STrim(string str)
    {
        str = str.Trim();
        return str.Length >= 2 && str[0] is '\'' or '"' && str[^1] == str[0] ? str[1..^1] : str;
    }

    /// <summary>Each digit as its character code: "1" gives "49".</summary>
    public static string GetStrInNumber(string str) =>
        string.IsNullOrEmpty(str)
            ? str
            : string.Concat(str.Where(char.IsAsciiDigit).Select(c => ((int)c).ToString(CultureInfo.InvariantCulture)));
}
