/*
 * Turns values into texts for logs and displays, and reads some of them back. The joining
 * overloads write items through Inv, so numbers look the same under every system culture. The
 * overloads for times, numbers and digests each narrow down to one method that does the work, and
 * the base 62 and base 36 pairs share ToBase and FromBase. Nothing is kept between calls; time
 * stamps and table lines that can't be read are logged under tag, not thrown.
 */
using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;

namespace CSUtils;

public enum EMatchingType { StartsWith = 1, EndsWith = 2, Contains = 3, Equal = 4 }

/// <summary>Text helpers: joining for logs, rich-text tags, times, sizes, digests, names and paths.</summary>
public static partial class CString
{
    public const string tag = "CString";
    public const long cKB = 1024, cMB = 1024 * 1024, cGB = 1024 * 1024 * 1024;
    /// <summary>
    /// Indexed by groups of three digits above the first: K for thousands at 0, M for millions at
    /// 1.
    /// </summary>
    public static readonly char[] GetVs = [.. "KMGTPEBOWYXUN"];

    // The separators of the system's own text forms.
    public const char cSplit01 = '▅', cSplit02 = '➜', cSplit03 = '✪', cSplit04 = '▌', cSplit05 = '✚', cSplit06 = '〓', cSplit07 = '█',
        cSplit08 = '◆', cSplit09 = '▲', cSplit10 = '▼', cSplit11 = '✖', cSplit12 = '【', cSplit13 = '】', cSplit21 = '∬', cSplit22 = '∫',
        cSplit23 = '➋', cSplit43 = 'ↂ', cSplit45 = '✔', cSplit46 = '✘', cSplit47 = '◙', cSplit48 = '◘', cSplit50 = '『', cSplit51 = '』',
        cSplit52 = '【', cSplit53 = '】', cSplit54 = '↔', cSplit55 = '↕';

    static string Inv(FormattableString text) => text.ToString(CultureInfo.InvariantCulture);
    /// <summary>
    /// Null becomes an empty text, so a caller that wants to show "null" has to test for it first.
    /// </summary>
    static string Inv(object value) => Convert.ToString(value, CultureInfo.InvariantCulture) ?? "";

    // Joining

    public static string ToStr<T>(T[] arr, Func<T, object> objToStrEvent) => ToStr(arr, ",_", objToStrEvent);

    public static string ToStr<T>(T[] arr, string cut = ",_", Func<T, object> objToStrEvent = null)
    {
        if (arr == null || arr.Length == 0) return "null";
        // The null test comes after the converter, so a converter that returns null also shows as
        // "null": 1, null, 3 gives 1,_null,_3.
        return string.Join(cut,
            arr.Select(item => (objToStrEvent == null ? item : objToStrEvent(item)) is { } value ? Inv(value) : "null"));
    }

    /// <summary>
    /// A null or empty inner array shows as "null": 1 and 2 followed by an empty one gives
    /// 1,2/null.
    /// </summary>
    public static string ToAAStr<T>(T[][] arr, Func<T, object> objToStrEvent = null, string split1Str = ",", string split2Str = "/") =>
        arr == null || arr.Length == 0 ? "null" : string.Join(split2Str, arr.Select(inner => ToStr(inner, split1Str, objToStrEvent)));

    public static string ToStr<T>(List<T> list, Func<T, object> objToStrEvent = null) =>
        list == null || list.Count == 0 ? "null" : Join(list, objToStrEvent);
    /// <summary>
    /// An empty sequence gives an empty text here, unlike an empty list, since testing it would
    /// mean enumerating it.
    /// </summary>
    public static string ToStr<T>(IEnumerable<T> list, Func<T, object> objToStrEvent = null) =>
        list == null ? "null" : Join(list, objToStrEvent);
    /// <summary>
    /// A null inner list counts as empty and leaves nothing between the plus signs: 1 and 2, null,
    /// 3 gives 1,_2++3.
    /// </summary>
    public static string ToStr<T>(List<List<T>> list, Func<T, object> objToStrEvent = null) =>
        list == null || list.Count == 0 ? "null" : string.Join("+", list.Select(inner => Join(inner ?? [], objToStrEvent)));

    /// <summary>Objects of a class are shown as "obj" unless a converter is given.</summary>
    public static string ToStr<T, V>(Dictionary<T, V> dic, Func<V, object> objToStrEvent = null)
    {
        if (dic == null || dic.Count == 0) return "null";
        // string is a class too, so text values show as "obj" without a converter. Values declared
        // as object are written out.
        bool isClass = typeof(V).IsClass && typeof(V) != typeof(object);
        return string.Join(
            ",_",
            dic.Select(pair => Inv(pair.Key) + "="
                + Inv(objToStrEvent != null ? objToStrEvent(pair.Value) : isClass ? "obj" : pair.Value)));
    }

    /// <summary>
    /// Null items leave a gap instead of the word "null" that arrays get: 1, null, 3 gives 1,_,_3.
    /// </summary>
    static string Join<T>(IEnumerable<T> items, Func<T, object> objToStrEvent) =>
        string.Join(",_", items.Select(item => Inv(objToStrEvent == null ? item : objToStrEvent(item))));

    // Colours and sizes

    /// <summary>Of several lines only the first two are coloured; a text of exactly two stays as it is.</summary>
    public static string SetColor(string str, string colorText)
    {
        int first = str.IndexOf('\n');
        // Below 1 covers both a text without a line end and one that begins with it; either is
        // coloured whole.
        if (first < 1) return $"<color=#{colorText}>{str}</color>";
        int second = str.IndexOf('\n', first + 1);
        // The closing tag goes in just before the second line end, so the third line and the rest
        // keep their colour.
        return second < 0 ? str : $"<color=#{colorText}> {str.Insert(second, " </color> ")}";
    }

    public static string SetColor(string str, string colorText, int fontSize) => $"<size={fontSize}>{SetColor(str, colorText)}</size>";
    public static string SetColor(string str, int fontSize) => $"<size={fontSize}>{str}</size>";
    /// <summary>
    /// GetLogColor reads this form back only when colorText has exactly six characters.
    /// </summary>
    public static string SetLogColor(string str, string colorText) => "#" + colorText + "#" + str;

    public static string GetLogColor(string log, out string colorText)
    {
        // The marks must stand at 0 and 7 with at least one character behind them: #ff0000#Hi
        // gives ff0000 and Hi. Anything else comes back unchanged with a null colour.
        bool isColoured = log != null && log.Length >= 9 && log[0] == '#' && log[7] == '#';
        colorText = isColoured ? log.Substring(1, 6) : null;
        return isColoured ? log[8..] : log;
    }

    // Times and numbers

    public static string TimeToStr(
        float _second, string dayTag = "d", string hourTag = "h", string minTag = "m", string secondTag = "s",
        string textColor = null) =>
        TimeToStr((int)_second, dayTag, hourTag, minTag, secondTag, textColor);

    /// <summary>The largest unit, followed by the next smaller one when it is not zero.</summary>
    public static string TimeToStr(int _second, string dayTag = "d", string hourTag = "h", string minTag = "m",
        string secondTag = "s", string textColor = null)
    {
        // Negative times count as zero.
        int s = Math.Max(_second, 0);
        string Piece(int count, string unit) => $"<color=#{textColor}>{count}</color>{unit}";
        string Pieces(int big, string bigUnit, int small, string smallUnit) =>
            Piece(big, bigUnit) + (small == 0 ? "" : Piece(small, smallUnit));
        // Smaller units are dropped, not rounded: 90061 seconds give 1d1h, and 3605 give only 1h
        // because the minutes are zero.
        return s >= 86400 ? Pieces(s / 86400, dayTag, s % 86400 / 3600, hourTag)
            : s >= 3600 ? Pieces(s / 3600, hourTag, s % 3600 / 60, minTag)
            : s >= 60 ? Pieces(s / 60, minTag, s % 60, secondTag)
            : Piece(s, secondTag);
    }

    public static string TimeToHourStr(int _second, string hourTag = "h", string minTag = "m", string secondTag = "s")
    {
        int minutes = _second % 3600 / 60, seconds = _second % 60;
        // From an hour on every unit is written, zeros included: 3605 gives 1h0m5s, while 65 gives
        // 1m5s.
        return _second >= 3600 ? $"{_second / 3600}{hourTag}{minutes}{minTag}{seconds}{secondTag}"
            : minutes > 0 ? $"{minutes}{minTag}{seconds}{secondTag}"
            : $"{seconds}{secondTag}";
    }

    public static string TimeToHourStr(double _second, string hourTag = "h", string minTag = "m", string secondTag = "s") =>
        TimeToHourStr((int)_second, hourTag, minTag, secondTag);
    public static string TimeToHourStr(long _second, string hourTag = "h", string minTag = "m", string secondTag = "s") =>
        TimeToHourStr((int)_second, hourTag, minTag, secondTag);

    /// <summary>
    /// Decimals shrink as the value grows: 5.5 gives 5.50, 42.5 stays 42.5. The format counts only
    /// from 100 up to 1000, where the unit letters take over.
    /// </summary>
    public static string NumberToStr(float value, string format = "0") => value switch
    {
        < 0 => value.ToString("0.000", CultureInfo.InvariantCulture),
        < 10 => value.ToString("0.00", CultureInfo.InvariantCulture),
        < 100 => value.ToString("0.0", CultureInfo.InvariantCulture),
        _ => NumberToStr((double)value, format),
    };

    /// <summary>Three digits and a unit letter from 1000 on: 1999 is 1.99K.</summary>
    public static string NumberToStr(double value, string format = "0")
    {
        // Written as a negation so that NaN, which fails every comparison, leaves here too, along
        // with negative values.
        if (!(value >= 1000)) return value.ToString(format, CultureInfo.InvariantCulture);
        string digits = value.ToString("0", CultureInfo.InvariantCulture);
        // The count of digits picks the letter: 12345 has five, so unit is 0 (K), and 1234567 has
        // seven, so unit is 1 (M).
        int unit = (digits.Length - 1) / 3 - 1;
        // From 43 digits on there is no letter left, so the exponent form is used.
        if (unit >= GetVs.Length) return value.ToString("0.00E+0", CultureInfo.InvariantCulture);
        // One to three digits stand before the point and the rest of the three are cut, not
        // rounded: 12345 gives 12.3K, 123456 gives 123K.
        int whole = (digits.Length - 1) % 3 + 1;
        return digits[..whole] + (whole < 3 ? "." + digits[whole..3] : "") + GetVs[unit];
    }

    public static string NumberToStr(int value, string format = "0") => NumberToStr((double)value);
    public static string NumberToStr(long value, string format = "0") => NumberToStr((double)value);

    public static string GetFileSizeStr(long fileZise)
    {
        string In(long unit, string name) => ((float)fileZise / unit).ToString("0.00", CultureInfo.InvariantCulture) + name;
        // The limits themselves belong to the smaller unit: 1024 gives 1024B, 1536 gives 1.50KB.
        return fileZise > cGB ? In(cGB, "GB") : fileZise > cMB ? In(cMB, "MB") : fileZise > cKB ? In(cKB, "KB") : fileZise + "B";
    }

    /// <summary>Unix seconds as local time.</summary>
    public static string GetTimeStamp(double timeStamp, string format)
    {
        // A time outside the range of DateTime or a bad format throws, which is logged and
        // answered with -000.
        try { return DateTime.UnixEpoch.AddSeconds(timeStamp).ToLocalTime().ToString(format, CultureInfo.InvariantCulture); }
        catch (Exception e)
        {
            CLog.Ex(tag, Inv($"时间解析错误.....{timeStamp}"), e);
            return "-000";
        }
    }

    // Bases

    const string digits = "0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";

    public static string S_Hex10ToHex62(long number) => ToBase(number, 62);
    public static long S_Hex62ToHex10(string text) => FromBase(text, 62);
    public static string S_Hex10ToHex36(int number) => ToBase(number, 36);
    public static int S_Hex36ToHex10(string text) => (int)FromBase(text, 36);

    /// <summary>
    /// Takes the last digit each round and puts it in front: 125 in base 62 gives 1, then 2, so
    /// "21". Zero never enters the loop and yields no digits, which FromBase reads back as 0.
    /// </summary>
    static string ToBase(long number, int radix)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(number);
        string text = "";
        for (; number > 0; number /= radix) text = digits[(int)(number % radix)] + text;
        return text;
    }

    static long FromBase(string text, int radix)
    {
        long number = 0;
        foreach (char c in text)
        {
            int digit = digits.IndexOf(c);
            // Case matters: capitals stand behind the first 36 digits, so base 36 refuses them.
            if (digit < 0 || digit >= radix) throw new FormatException($"'{c}' in '{text}' is no digit of base {radix}");
            number = number * radix + digit;
        }
        return number;
    }

    // Digests

    public static string GetMD5(string text) => GetMD5(Encoding.UTF8.GetBytes(text));
    /// <summary>
    /// The other digest methods end here, texts as their UTF-8 bytes. The result is 32 lower-case
    /// hex digits.
    /// </summary>
    public static string GetMD5(byte[] bytes) => Convert.ToHexStringLower(MD5.HashData(bytes));
    public static string HashToMD5Hex(string text) => GetMD5(text);
    public static string HashToMD5Hex(byte[] bytes) => GetMD5(bytes);
    public static string GetMd5(string input) => GetMD5(input);

    // Escapes and bytes

    public static string Unicode_Escape(string str)
    {
        var text = new StringBuilder();
        foreach (char c in str)
            if (c is < '!' or > '~') text.Append("\\u").Append(((int)c).ToString("x4", CultureInfo.InvariantCulture));
            else text.Append(c);
        return text.ToString();
    }

    /// <summary>
    /// Understands the other regex escapes too, such as \n and \t, and throws on one it doesn't
    /// know.
    /// </summary>
    public static string Unicode_Unescape(string str) => Regex.Unescape(str);

    /// <summary>Without the byte-order mark.</summary>
    public static string GetUTF8String(byte[] buffer) =>
        buffer == null ? null
            : buffer.Length > 3 && buffer.AsSpan().StartsWith(Encoding.UTF8.Preamble)
            ? Encoding.UTF8.GetString(buffer, 3, buffer.Length - 3)
            : Encoding.UTF8.GetString(buffer);

    /// <summary>Tab-separated lines by the number in their first field.</summary>
    public static void GetExcelCSVData(string str, Dictionary<int, string[]> dic)
    {
        foreach (string line in str.Split('\n'))
        {
            string[] fields = line.Split('\t');
            // The number stays in the array as field 0, and a repeated number replaces the earlier
            // line. Headings and blank lines are no numbers, so they are logged and skipped.
            try { dic[int.Parse(fields[0], NumberStyles.Integer, CultureInfo.InvariantCulture)] = fields; }
            catch (FormatException e) { CLog.E(tag, "解析出错_" + line + "\n_" + CLog.GetInfo(e)); }
            catch (OverflowException e) { CLog.E(tag, "解析出错_" + line + "\n_" + CLog.GetInfo(e)); }
        }
    }
}
