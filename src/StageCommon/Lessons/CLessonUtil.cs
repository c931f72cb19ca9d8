using CSUtils;
using StageEngine;

namespace StgComm;

/// <summary>For scripts: where the files of a lesson lie on this device.</summary>
public static class CLessonUtil
{
    const string tag = "CLessonUtil";
    public const string tag_urlId = "url_id=";

    /// <summary>Turns a resource id into an address.</summary>
    public static Func<string, string> onIdGetUrlEvent;
    /// <summary>Path, progress (played, total), end, volume; installed by the audio players above.</summary>
    public static Action<string, Action<float, float>, Action, float> onPlayMp3;

    public static string URLtoLessonPath(string url, string existsCheckLog = null) =>
        ReplaceUrlHead(url, Platform.DataFolder + "/lesson_data/", existsCheckLog);

    public static bool IsLessonPath(string path) => path != "" && SafePath.IsInside(Platform.DataFolder + "/lesson_data", path);

    public static string GetlessonListPath(string jsonId) => SafePath.In(Platform.DataFolder + "/lesson_data_list", jsonId + ".txt");

    /// <summary>Puts a folder in place of an address's scheme and host. Other paths come back in full form.</summary>
    /// <param name="existsCheckLog">With a label, a missing file is logged.</param>
    public static string ReplaceUrlHead(string url, string replace, string existsCheckLog = null)
    {
        if (string.IsNullOrEmpty(url))
        {
            if (existsCheckLog != null) CLog.Ex(tag, "错误....替换Url头--Url路径替换成本地路径......url==null......" + existsCheckLog);
            return url;
        }
        if (url.StartsWith(tag_urlId, StringComparison.Ordinal)) url = onIdGetUrlEvent?.Invoke(url[tag_urlId.Length..]) ?? url;
        if (url.Length > 1 && url[0] == '"' && url[^1] == '"') url = url[1..^1];

        if (url.StartsWith("http", StringComparison.Ordinal))
        {
            int slash = url.Length > 10 ? url.IndexOf('/', 10) : -1;
            if (slash >= 0) url = Below(replace, url[(slash + 1)..]);
        }
        else url = SafePath.Full(url);

        if (existsCheckLog != null && !File.Exists(url)) CLog.Ex(tag, "文件不存在..." + existsCheckLog + "..." + url);
        return url;
    }

    // An address that would lead out of the folder still has its place in it, under a name of its own.
    static string Below(string folder, string rest) =>
        SafePath.TryIn(folder, rest, out SafePath path) ? path : SafePath.In(folder, CString.GetMD5(rest));

    public static void PlayMp3(string mp3Url, Action<float, float> playProcess, Action playEnd, string existsCheckLog = null,
        float volume = 1)
    {
        if (string.IsNullOrEmpty(mp3Url))
        {
            if (existsCheckLog != null) CLog.Ex(tag, "文件不存在..." + existsCheckLog);
            return;
        }
        string path = URLtoLessonPath(mp3Url, existsCheckLog);
        if (File.Exists(path)) onPlayMp3?.Invoke(path, playProcess, playEnd, volume);
    }
}
