using System.Globalization;

namespace CSUtils;

/// <summary>Dates as texts and counters. Anything before 1995-02-02 02:02:02 counts as not set.</summary>
public static class CExtend_DateTime
{
    static readonly DateTime unsetLimit = new(1995, 2, 2, 2, 2, 2), unset = new(1990, 2, 2, 2, 2, 2), idEpoch = new(2007, 1, 1);

    public static bool IsNull(this DateTime dt) => dt < unsetLimit;
    public static string S_ToString(this DateTime dateTime) =>
        dateTime.IsNull() ? "0" : dateTime.ToString("yyyy.M.d.H.m.s", CultureInfo.InvariantCulture);

    public static DateTime S_DateTime(this string ss)
    {
        if (ss.Length <= 6) return unset;
        int[] p = [.. ss.Split('.').Take(6).Select(part => int.Parse(part, CultureInfo.InvariantCulture))];
        return new DateTime(p[0], p[1], p[2], p[3], p[4], p[5]);
    }

    /// <summary>Whole seconds between the two, whichever is later.</summary>
    public static int S_时间差值(this DateTime startTime, DateTime endTime) =>
        (int)Math.Abs(((startTime.IsNull() ? unset : startTime) - (endTime.IsNull() ? unset : endTime)).Ticks / TimeSpan.TicksPerSecond);

    // These count up to now whatever time they are called on.
    public static int S_Get时间搓(this DateTime time) => Convert.ToInt32((DateTime.UtcNow - DateTime.UnixEpoch).TotalSeconds);
    public static string S_Get毫秒ID(this DateTime time) =>
        CString.S_Hex10ToHex62(Convert.ToInt64((DateTime.UtcNow - idEpoch).TotalMilliseconds + CSTools.Random(-800000000, 800000000)));
    public static int S_Get天数(this DateTime time) => (int)(DateTime.UtcNow - idEpoch).TotalDays;
}
