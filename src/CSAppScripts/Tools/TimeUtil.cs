/*
 * Derives Unix stamps from the UTC clock by integer division of 100-nanosecond ticks, and converts
 * between durations and display text. The formatters build on unitFormat and unitFormatMs for
 * padding. The one piece of shared state is lastNanoTs, which getTimeStampNS reads and replaces on
 * each call.
 */
using System.Globalization;
using CSUtils;

namespace TimeUtil;

/// <summary>Unix time stamps, and the texts of timers and players.</summary>
public static class TimeUtil
{
    public const int DAY = 86400;
    public const int Hour = 3600;
    public const int Minute = 60;
    static long lastNanoTs;

    /// <summary>In units of 100 nanoseconds.</summary>
    public static long currentNanoSecond() => DateTime.UtcNow.Ticks - DateTime.UnixEpoch.Ticks;
    public static long currentMillisecond() => currentNanoSecond() / 10000;
    public static long getTimeStampMS() => currentMillisecond();
    public static int getTimeStamp() => (int)(currentMillisecond() / 1000);

    /// <summary>As <see cref="currentNanoSecond"/>, but never the same value twice in a row.</summary>
    public static long getTimeStampNS()
    {
        long now = currentNanoSecond();
        // Neighbouring results differ, but order is not promised: clock readings 500, 500, 500
        // give 500, 501, 500.
        return lastNanoTs = now == lastNanoTs ? now + 1 : now;
    }

    public static DateTime ToLocalDateTime(string timeStamp) =>
        new DateTime(1970, 1, 1).AddSeconds(long.Parse(timeStamp, CultureInfo.InvariantCulture));

    public static string unitFormat(int i) => i is >= 0 and <= 9 ? "0" + i : i.ToString(CultureInfo.InvariantCulture);
    /// <summary>
    /// Pads to three digits, so 5 becomes "005"; negative numbers pass through unpadded.
    /// </summary>
    public static string unitFormatMs(int i) =>
        i is >= 0 and <= 99 ? i.ToString("000", CultureInfo.InvariantCulture) : i.ToString(CultureInfo.InvariantCulture);

    /// <summary>"01:05", from an hour on "01:00:05".</summary>
    public static string secToMmSs(int time) => time switch
    {
        < 1 => "00:00",
        < Hour => ClockText.Of(time),
        > 359999 => "99:59:59",
        _ => $"{unitFormat(time / Hour)}:{unitFormat(time / Minute % 60)}:{unitFormat(time % Minute)}",
    };

    /// <summary>Mode 1 adds the milliseconds; from an hour on they always stand there.</summary>
    public static string millisSecToStr(int time, int mode = 0, bool space = false)
    {
        string gap = space ? " : " : ":";
        if (time < 1000) return "00:00";
        // 359999999 is 99:59:59.999, the last value whose hours fit two digits; larger ones are
        // capped.
        if (time > 359999999) return space ? "99 : 59 : 59" : "99:59:59";

        int seconds = time / 1000;
        // For 3723004, seconds is 3723, so this gives "02:03" and the full result is
        // "01:02:03:004".
        string minutes = unitFormat(seconds / Minute % 60) + gap + unitFormat(seconds % Minute);
        string rest = gap + unitFormatMs(time % 1000);
        if (seconds >= Hour) return unitFormat(seconds / Hour) + gap + minutes + rest;
        return mode == 1 ? minutes + rest : minutes;
    }

    /// <summary>Minutes, seconds and milliseconds; -1 for anything else.</summary>
    public static int timerStrToMilliSecond(string timerStr)
    {
        string[] parts = (timerStr ?? "").Split(':');
        // The length test runs first, so Part never indexes past the array. Null text becomes one
        // empty part and gives -1. Ranges are not checked: "00:75:000" gives 75000.
        if (parts.Length < 3 || !Part(0, out int minutes) || !Part(1, out int seconds) || !Part(2, out int rest)) return -1;
        return minutes * 60000 + seconds * 1000 + rest;

        bool Part(int i, out int value) => int.TryParse(parts[i], NumberStyles.Integer, CultureInfo.InvariantCulture, out value);
    }

    /// <summary>
    /// The bounds are strict, so an exact unit falls to the smaller one: 3600 gives "60分钟0秒", while
    /// 3661 gives "1小时1分钟".
    /// </summary>
    public static string GetRestTime(int t) => t switch
    {
        < 0 => "0秒",
        > DAY => $"{t / DAY}天{t % DAY / Hour}小时",
        > Hour => $"{t / Hour}小时{t % Hour / Minute}分钟",
        > Minute => $"{t / Minute}分钟{t % Minute}秒",
        _ => $"{t}秒",
    };
}
