using CSUtils;

namespace CServer;

public static class CExtend_string
{
    /// <summary>Free of the signs that the servers use as separators.</summary>
    public static bool S_是否合格(this string ss) => !ss.AsSpan().ContainsAny("@&*_");

    public static string S_10进制到62进制(this int z数字) => CString.S_Hex10ToHex62(z数字);
    public static string S_10进制到62进制(this long z数字) => CString.S_Hex10ToHex62(z数字);

    /// <summary>Signs that are no digits count by their distance from "0", "A" or "a".</summary>
    public static long S_62进制到10进制(this string ss) =>
        ss.Aggregate(0L, (number, c) => number * 62 + checked((byte)(c - (c >= 'a' ? 'a' - 10 : c >= 'A' ? 'A' - 36 : '0'))));

    public static List<string> S_模糊查询(this IEnumerable<string> z集合, string z关键词) => [.. CToot.S_模糊查询(z集合, z关键词)];
}
