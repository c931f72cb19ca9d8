using CSUtils;
using Dates = CSUtils.CExtend_DateTime;

namespace CServer;

/// <summary>The foundation's date texts under the servers' names, and durations in colour.</summary>
public static class CExtend_DateTime
{
    public static string S_String(this DateTime v时间) => Dates.S_ToString(v时间);
    public static bool S_是否为空(this DateTime dt) => Dates.IsNull(dt);
    public static DateTime S_DateTime(string ss) => Dates.S_DateTime(ss);
    public static int S_时间差值(DateTime v开始时间, DateTime v结束时间) => Dates.S_时间差值(v开始时间, v结束时间);

    public static string S_时间字符(this float v秒) => S_时间字符((int)v秒);
    public static string S_时间字符(this int v秒) => CString.TimeToStr(v秒, "天", "小时", "分钟", "秒", "00ff00");
}
