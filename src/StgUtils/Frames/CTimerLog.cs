using StageEngine;

namespace StgUtils;

public static class CTimerLog
{
    static readonly Dictionary<string, double> tag_timeDic = [];

    /// <summary>Logs the seconds since the last call with this tag.</summary>
    public static void ShowTime(string tag, bool isClear = false)
    {
        double now = Time.RealNow;
        if (tag_timeDic.Remove(tag, out double last)) Platform.Log(LogKind.Error, $"{tag}....耗时.....{(float)(now - last)}");
        if (!isClear) tag_timeDic[tag] = now;
    }
}
