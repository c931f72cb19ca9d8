using Dates = CSUtils.CExtend_DateTime;

namespace CServer;

/// <summary>The foundation's date texts under the servers' names, and durations in colour.</summary>
public static class CExtend_DateTime
{
    const int Minute = 60, Hour = 60 * Minute, Day = 24 * Hour;

    public static string S_String(this DateTime v时间) => Dates.S_ToString(v时间);
    public static bool S_是否为空(this DateTime dt) => Dates.IsNull(dt);
    public static DateTime S_DateTime(string ss) => Dates.S_DateTime(ss);
    public static int S_时间差值(DateTime v开始时间, DateTime v结束时间) => Dates.S_时间差值(v开始时间, v结束时间);

    public static string S_时间字符(this float v秒) => S_时间字符((int)v秒);

    /// <summary>The largest unit, and the next one unless that is zero.</summary>
    public static string S_时间字符(this int v秒) => v秒 switch
    {
        >= Day => Shown(v秒 / Day, "天") + ShownIfAny(v秒 % Day / Hour, "小时"),
        >= Hour => Shown(v秒 / Hour, "小时") + ShownIfAny(v秒 % Hour / Minute, "分钟"),
        >= Minute => Shown(v秒 / Minute, "分钟") + ShownIfAny(v秒 % Minute, "秒"),
        _ => Shown(Math.Max(0, v秒), "秒"),
    };

    static string Shown(int number, string unit) => $"<color=#00ff00>{number}</color>{unit}";
    static string ShownIfAny(int number, string unit) => number > 0 ? Shown(number, unit) : "";
}
