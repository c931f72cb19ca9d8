using System.Globalization;
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Where the files of a lesson lie. Whoever stores one and whoever reads it ask here.</summary>
public static class LessonUtil
{
    const string tag = "LessonUtil";
    const long CacheLimit = 2101001001;
    /// <summary>So many lessons stay, however large they are.</summary>
    const int KeptLessons = 6;

    /// <summary>What the last pass over the cache found, as a text such as 35M.</summary>
    public static string AllFileSize { get; private set; } = "";

    static string Root => Platform.DataFolder;
    static string Lessons => Root + "/lessons";

    public static string getLastPath(string url) => UtilTools.getLastPath(url);

    /// <summary>A folder inside the program's own is taken as it is.</summary>
    public static string lessonPath(string lessonId) =>
        lessonId != null && lessonId.StartsWith(Root, StringComparison.Ordinal) && SafePath.IsInside(Root, lessonId)
            ? lessonId
            : UtilTools.lessonPath(lessonId);
    public static string demosPath(string demoId) => UtilTools.demosPath(demoId);

    public static string URLtoLessonPath(string url, bool isMp4) => URLtoLessonPath(url, LessonData.Instance.getCurrentLessonId(), isMp4);

    /// <summary>By the last piece of the address, with a mark when another address of that name came first.</summary>
    public static string URLtoLessonPath(string url, string lessonId, bool isMp4)
    {
        if (string.IsNullOrEmpty(url)) return null;
        url = url.Trim();
        // SoundFonts are shared by all lessons.
        string folder = lessonPath(url.EndsWith(".sf2", StringComparison.Ordinal) ? "0" : lessonId),
            name = UtilTools.SafeName(getLastPath(url));
        bool isNamed = name.Contains('.') && !(isMp4 && !url.EndsWith(".mp4", StringComparison.Ordinal));
        string path = folder + (isNamed ? name : name + ".mp4");
        // In a folder that is given by its path, others look for the plain name.
        return folder == lessonId ? path : WebStore.PlaceOf(url, path);
    }

    /// <summary>
    /// Where to load what a lesson names from: its copy, which is there without a network too, or the address when it has none.
    /// </summary>
    public static string SourceOf(string url, bool isMp4 = false) => SourceOf(url, LessonData.Instance.getCurrentLessonId(), isMp4);

    public static string SourceOf(string url, string lessonId, bool isMp4)
    {
        string path = URLtoLessonPath(url, lessonId, isMp4);
        return File.Exists(path) ? path : url;
    }

    /// <summary>Scores ("bgt") and recordings ("audio") of the library are shared by all lessons.</summary>
    public static string SharedPath(string folder, string url) =>
        WebStore.PlaceOf(url ?? "", SafePath.In(Root + "/" + folder, SafePath.Name(getLastPath(url))));

    public static string URLtoDemoPath(string url, string demoId, bool isMp4) => UtilTools.URLtoDemoPath(url, demoId, isMp4);
    public static string URLGamePath(string url, string id, bool isMp4) =>
        lessonPath(id) + UtilTools.SafeName(getLastPath(url)) + (isMp4 ? ".mp4" : "");
    public static string lessonLastFilePath(string lessonId, string url, string extension) =>
        UtilTools.lessonLastFilePath(lessonId, url, extension);
    public static string lessonFilePath1(string lessonId, string url, string extension) =>
        UtilTools.lessonFilePath1(lessonId, url, extension);

    public static void CreateLessonPath(string lessonId) => Directory.CreateDirectory(lessonPath(lessonId));
    public static void CreateGamePath(string id) => Directory.CreateDirectory($"{Root}/games/{UtilTools.SafeName(id)}");

    /// <summary>A score that exists; the demonstration score when there is none of that name.</summary>
    public static string findBgtPath(string bgtName)
    {
        string name = bgtName ?? "";
        if (!name.StartsWith('/') && !Path.IsPathRooted(name)) name = "/" + name;
        foreach (string path in (string[])[name, Root + name, Platform.PackagedFolder + name,
            Root + "/bgt" + name, Platform.PackagedFolder + "/bgt" + name])
            if (File.Exists(path)) return path;
        string demo = Root + "/bgt/demo.bgt";
        return File.Exists(demo) ? demo : Platform.PackagedFolder + "/bgt/demo.bgt";
    }

    public static long GetTimeStamp(DateTime time) => (long)(time - DateTime.UnixEpoch).TotalSeconds;

    // The cache

    /// <summary>Notes that the lesson is in use.</summary>
    public static void RefreshLessonTag(string lessonId)
    {
        try
        {
            Directory.CreateDirectory(Lessons);
            if (string.IsNullOrEmpty(lessonId)) return;
            string path = lessonPath(lessonId).TrimEnd('/') + ".txt",
                seconds = GetTimeStamp(DateTime.UtcNow).ToString(CultureInfo.InvariantCulture);
            File.WriteAllText(path, seconds);
            CLog.i(tag, $"限制本地下载课程大小.设置标签.....path={path}.....totalSeconds={seconds}");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { CLog.Ee(tag, "RefreshLessonTag", e); }
    }

    readonly record struct DirData(string fullName, long size, long refreshTime);

    /// <summary>Measures what all lessons take; on request the ones unused for longest go.</summary>
    public static void LimitLessonLocalFileSize(bool isDelete)
    {
        try
        {
            if (!Directory.Exists(Lessons)) return;
            DirData[] folders = [.. new DirectoryInfo(Lessons).GetDirectories().Select(Measure)
                .OrderByDescending(folder => folder.refreshTime)];
            long total = 0;
            for (int i = 0; i < folders.Length; i++)
            {
                total += folders[i].size;
                if (isDelete && i >= KeptLessons && total >= CacheLimit) Remove(folders[i].fullName);
            }
            LessonLocalFileSize(total);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { CLog.Ee(tag, "LimitLessonLocalFileSize", e); }
    }

    static DirData Measure(DirectoryInfo folder)
    {
        var mark = new FileInfo(folder.FullName + ".txt");
        DateTime used = mark.Exists ? mark.LastWriteTimeUtc : folder.CreationTimeUtc;
        var data = new DirData(folder.FullName, folder.GetFiles().Sum(file => file.Length), GetTimeStamp(used));
        CLog.i(tag,
            $"限制本地下载课程大小.文件信息..........size={data.size >> 20}.MB..........refreshTime={data.refreshTime}............fullName={data.fullName}");
        return data;
    }

    static void Remove(string folder)
    {
        try
        {
            File.Delete(folder + ".txt");
            Directory.Delete(folder, true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { CLog.Ee(tag, folder, e); }
    }

    public static void LessonLocalFileSize(long size) =>
        AllFileSize = size > 1 << 30 ? (size >> 30) + "G" : size > 1 << 20 ? (size >> 20) + "M" : (size >> 10) + "K";
}
