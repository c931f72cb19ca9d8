using System.Globalization;
using CSUtils;
using StageEngine;

namespace StgUtils;

public enum EAppOpenType { e00_null = 0, e01_open = 1, e02_newInstall = 2, e03_coverInstall = 3 }

/// <summary>
/// The stamp of this package, "BuildInfo.txt", and what it says about this start: the same package as last time, the first
/// start, or another package over the old one.
/// </summary>
public sealed class BuildInfo : Singleton<BuildInfo>
{
    const string tag = "BuildInfo";
    static readonly string[] descriptions = ["null", "正常打开", "卸载安装/首次安装", "覆盖安装"];

    public static string _buildTime { get; private set; } = "";
    public static string buildTime { get; private set; } = "";
    public static string _buildDate { get; private set; } = "";
    public static string currDataStr { get; private set; }
    public static int buildNum { get; private set; }
    public static string buildNumStr { get; private set; } = "";
    public static EAppOpenType appOpenType { get; private set; }
    public static string appOpenTypeStr => descriptions[(int)appOpenType];

    public string getStageBuildTime => buildTime;

    static string SavedStamp => Platform.DataFolder + "/userData/BuildInfo.txt";

    static BuildInfo() => __Init();
    public override void _Init() => __Init();

    /// <summary>Reads the stamp and judges the start, once; before the first scene.</summary>
    public static void __Init()
    {
        if (_buildTime == "") CheckIsNewVersion(_ReadBuildInfo());
    }

    /// <summary>Forgets everything, as if the program had ended; for whoever runs several starts in one process.</summary>
    public static void Restart()
    {
        _buildTime = "";
        appOpenType = EAppOpenType.e00_null;
        __Init();
    }

    static string _ReadBuildInfo()
    {
        currDataStr = StgFile.ReadAllText_StreamingAssets("BuildInfo.txt", "");
        string[] fields = currDataStr?.Split('▅') ?? [];
        buildNumStr = fields.Length > 2 ? fields[2] : "";
        buildNum = int.TryParse(buildNumStr, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out int number) ? number : 0;
        _buildTime = fields.Length > 1 ? "20" + fields[1] : "BuildTime__null";
        buildTime = fields.Length < 2 ? "" : buildNum == 0 ? _buildTime : $"{_buildTime}({buildNum})";
        _buildDate = _buildTime.Split("::")[0];
        CLogCat.CParameter.versionCodeStr = buildNumStr;
        return currDataStr;
    }

    static void CheckIsNewVersion(string newVersionStr)
    {
        appOpenType = !File.Exists(SavedStamp) ? EAppOpenType.e02_newInstall
            : CFile.ReadAllText(SavedStamp, null) == newVersionStr ? EAppOpenType.e01_open
            : EAppOpenType.e03_coverInstall;
        if (appOpenType != EAppOpenType.e01_open) CFile.WriteAllText(SavedStamp, newVersionStr ?? "", null);
        Platform.Log(LogKind.Log, $"BuildInfo....{buildTime}....{appOpenTypeStr}");
    }

    // What the package brings is copied later than the stamp is saved; a program closed in between still owes the copy.

    static string CopyMark(string folder) => SavedStamp + "." + Path.GetFileName(folder.TrimEnd('/'));

    /// <summary>Whether this package's files have not yet been copied completely into the folder.</summary>
    public static bool IsCopyOwed(string folder) => (CFile.ReadAllText(CopyMark(folder), null) ?? "none") != (currDataStr ?? "");

    public static void CopyIsDone(string folder) => CFile.WriteAllText(CopyMark(folder), currDataStr ?? "", null);
}
