/*
 * Gives screens shared helpers for files, paths, hashes, encodings, versions and error logs. Saved
 * strings go through SavedFile, which rejects names leading out of the data folder, while lesson
 * and demo paths use SafeName, which rewrites such names instead. Helpers such as WriteTxt,
 * deleteFile and md5file take their paths as given. Nothing is cached: each call asks the file
 * system again.
 */
using System.Diagnostics;
using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Files, paths and hashes that many screens share.</summary>
public static partial class UtilTools
{
    static string Persistent => Platform.DataFolder;
    static string Streaming => Platform.PackagedFolder;

    /// <summary>Throws for a name that leads out of the data folder.</summary>
    static string SavedFile(string fileName) => SafePath.In(Persistent, fileName.TrimStart('/'));

    public static void saveStringFile(string strContent, string fileName) => File.WriteAllText(SavedFile(fileName), strContent);

    public static string GetTextFromResources(string path) => TextOf(StgComm.MainAssetsManager.Load<TextAsset>(path));
    /// <summary>
    /// The cast turns an asset of another type into null, which TextOf passes on as null text.
    /// </summary>
    public static string GetJsonFromLocal(string path) => TextOf(StgComm.MainAssetsManager.Load(path) as TextAsset);
    static string TextOf(TextAsset asset) => asset != null ? asset.Text : null;

    public static string getSavedString(string fileName)
    {
        string path = SavedFile(fileName);
        // A missing file reads as empty text, so callers can't tell it from an empty file.
        return File.Exists(path) ? File.ReadAllText(path) : "";
    }

    /// <summary>Appends a line; answers how many the file then has. Folder and name are joined as they are.</summary>
    public static int WriteTxt(string filePath, string fileName, string data)
    {
        CreateDirIfNotExists(filePath);
        // The folder must end in a separator: "/a/" and "b.txt" give "/a/b.txt", but "/a" gives
        // "/ab.txt".
        File.AppendAllText(filePath + fileName, data + Environment.NewLine);
        // Counts by reading the whole file again, so calls cost more as it grows. Data containing
        // a line break raises the count by more than one.
        return GetFileLineNumber(filePath + fileName);
    }

    public static int GetFileLineNumber(string path) => File.Exists(path) ? File.ReadLines(path).Count() : 0;
    /// <summary>
    /// Creates missing parents too and does nothing when the folder exists.
    /// </summary>
    public static void CreateDirIfNotExists(string dirFullPath) => Directory.CreateDirectory(dirFullPath);

    public static void deleteFile(string filePath)
    {
        // A file that is already gone raises no error, so the log line below appears then as well.
        File.Delete(filePath);
        Platform.Log(LogKind.Log, "deleteFile " + filePath);
    }

    /// <summary>
    /// Adds up the files directly in the folder; those in subfolders are not counted. A missing
    /// folder gives 0, like an empty one.
    /// </summary>
    public static long getDirectorySize(string path) =>
        Directory.Exists(path) ? new DirectoryInfo(path).EnumerateFiles().Sum(f => f.Length) : 0;
    /// <summary>
    /// Here -1 marks a missing file, so 0 means one that exists and is empty.
    /// </summary>
    public static long getFileSize(string filePath) => File.Exists(filePath) ? new FileInfo(filePath).Length : -1;

    public static string md5file(string file)
    {
        // A missing file yields this text instead of a hash or an exception, so code that compares
        // hashes has to expect it.
        if (!File.Exists(file)) return "md5.file==null";
        try
        {
            using FileStream stream = File.OpenRead(file);
            return Convert.ToHexStringLower(MD5.HashData(stream));
        }
        catch (Exception e)
        {
            // Wraps a failure to open or read the file, keeping the first exception inside.
            throw new IOException("md5file() fail, error:" + e.Message, e);
        }
    }

    public static string md5String(string str)
    {
        // Only null is refused; an empty text is hashed like any other.
        if (str == null) throw new ArgumentException("md5file() fail, error:no text");
        return Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(str)));
    }

    public static string base64String(string str) => Convert.ToBase64String(Encoding.UTF8.GetBytes(str));
    public static string FromBase64Str(string Str) => Encoding.UTF8.GetString(Convert.FromBase64String(Str));
    public static string Unicode2String(string source) => Regex.Unescape(source);

    /// <summary>Spaces that do not wrap.</summary>
    public static string FormatTextSpace(string str) => str.Replace(' ', '\u00A0');

    public static string getLastPath(string url) => WebStore.FileNameOf(url);

    /// <summary>
    /// Looks only at the start of the text and does not parse it as an address.
    /// </summary>
    public static bool isHttpLink(string txt) =>
        !string.IsNullOrEmpty(txt)
            && (txt.StartsWith("http", StringComparison.OrdinalIgnoreCase)
                || txt.StartsWith("www.", StringComparison.OrdinalIgnoreCase));

    static readonly (int Kind, string[] Endings)[] Media =
    [
        (1, [".mp4", ".avi", ".mov", ".mpeg", ".mpg"]),
        (2, [".wav", ".mp3", ".wma"]),
        (3, [".jpg", ".jpeg", ".png", ".gif", ".bmp"]),
        (4, [".bgt"]),
        (5, [".srt"]),
    ];

    /// <summary>1 video, 2 sound, 3 picture, 4 score, 5 subtitles, -1 none of them.</summary>
    public static int isMediaLink(string txt)
    {
        // The ending must close the text, whatever its case: "A.MP4" gives 1, but "a.mp4?x=1"
        // gives -1.
        foreach ((int kind, string[] endings) in Media)
            if (endings.Any(e => txt.EndsWith(e, StringComparison.OrdinalIgnoreCase))) return kind;
        return -1;
    }

    // Names from an address or an id become part of these paths, so they pass the one check for names.
    public static string lessonPath(string lessonId) => $"{Persistent}/lessons/{SafeName(lessonId)}/";
    public static string lessonPath(int lessonId) => $"{Persistent}/lessons/{lessonId}/";
    public static string demosPath(string lessonId) => $"{Persistent}/demos/{SafeName(lessonId)}/";
    public static string URLtoDemoPath(string url, string demoId, bool isMp4) =>
        demosPath(demoId) + SafeName(getLastPath(url)) + (isMp4 ? ".mp4" : "");
    /// <summary>
    /// Relative to the data folder, unlike lessonFilePath1, which returns the full path. An empty
    /// url gives an empty text rather than a bare folder.
    /// </summary>
    public static string lessonLastFilePath(string lessonId, string url, string extension) =>
        string.IsNullOrEmpty(url) ? "" : $"/lessons/{SafeName(lessonId)}/{SafeName(getLastPath(url))}{extension}";
    public static string lessonFilePath1(string lessonId, string url, string extension) =>
        lessonPath(lessonId) + SafeName(getLastPath(url)) + extension;

    /// <summary>The same name for ordinary ones; what would leave its folder or break a file system is replaced.</summary>
    public static string SafeName(string name)
    {
        if (string.IsNullOrEmpty(name)) return "";
        // Names such as ".." hold no forbidden character and would pass the next test, so they are
        // replaced whole: ".." becomes "__".
        if (name.Trim('.', ' ').Length == 0) return new string('_', name.Length);
        if (name.AsSpan().IndexOfAny(Forbidden) < 0 && !name.Any(char.IsControl)) return name;
        // Replaces one character for one, so the length stays. Different names can meet: "a/b" and
        // "a:b" both become "a_b".
        return string.Concat(name.Select(c => Forbidden.Contains(c) || char.IsControl(c) ? '_' : c));
    }

    const string Forbidden = "/\\:*?\"<>|";

    /// <summary>Where a score lies: as named, among the app's files, among the packaged ones, else the demo score.</summary>
    public static string findBgtPath(string bgtName)
    {
        // The places below are joined without a separator, so "a.bgt" must become "/a.bgt" first.
        if (Path.DirectorySeparatorChar == '/' && !bgtName.StartsWith('/')) bgtName = "/" + bgtName;
        string[] places = [bgtName, Persistent + bgtName, Streaming + bgtName, Streaming + "/bgt" + bgtName];
        // The order sets the priority: a score in the data folder wins over a packaged one of the
        // same name.
        string found = places.FirstOrDefault(File.Exists);
        if (found != null) return found;

        string copied = Persistent + "/bgt/demo.bgt";
        // The packaged demo is the last resort and is returned without checking that it exists.
        return File.Exists(copied) ? copied : Streaming + "/bgt/demo.bgt";
    }

    public static string AssetBundleLocalExtractPath => Persistent + "/AssetBundles/";
    public static string DataPath => AssetBundleLocalExtractPath;
    public static string AssetBundlePackagePath => Streaming + "/AssetBundles/";
    public static string assetBundleFlagFilePath => AssetBundleLocalExtractPath + "/done.flg";
    public static string assetBundleInfoFilePath => AssetBundleLocalExtractPath + "/info.txt";

    public static string localVersion()
    {
        // The first line of the flag file is taken as the version. With no file, or an empty one,
        // the app's own version is used.
        string first = File.Exists(assetBundleFlagFilePath) ? File.ReadLines(assetBundleFlagFilePath).FirstOrDefault() : null;
        return first ?? Platform.AppVersion;
    }

    /// <summary>1, 0 or -1; throws for text that is no version number.</summary>
    public static int compareVersion(string ver1, string ver2) => Math.Sign(new Version(ver1).CompareTo(new Version(ver2)));

    public static void DebugLogErr(string str, bool needTimestamp = false) =>
        Platform.Log(LogKind.Error, needTimestamp ? $"{DateTime.Now:F}: {str}" : str);

    public static void PrintCoursePath(string tag, string path) => CLog.E(tag, path, true);

    public static void PrintStack(int deep)
    {
        // Skips this method's own frame, so the first one logged is the caller.
        StackFrame[] frames = new StackTrace(1, true).GetFrames();
        // A negative depth means up to 64 frames; 0 still logs one.
        int wanted = deep < 0 ? 64 : Math.Max(deep, 1);
        foreach (StackFrame frame in frames.Take(wanted))
            Platform.Log(LogKind.Error, $"{frame.GetFileName()}Method:{frame.GetMethod()?.Name}({frame.GetFileLineNumber()})");
    }
}

public enum ADDRESSFAM { IPv4, IPv6 }
