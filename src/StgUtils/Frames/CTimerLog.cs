using StageEngine;

namespace StgUtils;

public static class CTimerLog
{
    static readonly Dictionary<string, float> tag_timeDic = [];

    /// <summary>Logs the seconds since the last call with this tag.</summary>
    public static void ShowTime(string tag, bool isClear = false)
    {
        float now = Time.RealNow;
        if (tag_timeDic.Remove(tag, out float last)) Platform.Log(LogKind.Error, $"{tag}....耗时.....{now - last}");
        if (!isClear) tag_timeDic[tag] = now;
    }
}
