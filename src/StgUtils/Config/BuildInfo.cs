using System.Globalization;
using CSUtils;
using StageEngine;

namespace StgUtils;

public enum EAppOpenType { e00_null = 0, e01_open = 1, e02_newInstall = 2, e03_coverInstall = 3 }

/// <summary>
/// The stamp of this package, "BuildInfo.txt", and what it says about this start: the same package as last time, the first
/// start, or another package over the old one. Read once, when first asked for.
/// </summary>
public sealed class BuildInfo : Singleton<BuildInfo>
{
    static readonly string[] descriptions = ["null", "正常打开", "卸载安装/首次安装", "覆盖安装"];

    sealed record Stamp(string Text, string Time, string NumberText, int Number, EAppOpenType OpenType);

    static Stamp read;
    static Stamp Current => read ??= _ReadBuildInfo();
    static BuildInfo() => FrameLoop.Beginning += () => read = null;

    public static string currDataStr => Current.Text;
    public static string _buildTime => Current.Time;
    public static string buildTime => Current.Text == null ? "" : buildNum == 0 ? _buildTime : $"{_buildTime}({buildNum})";
    public static string _buildDate => _buildTime.Split("::")[0];
    public static int buildNum => Current.Number;
    public static string buildNumStr => Current.NumberText;
    public static EAppOpenType appOpenType => Current.OpenType;
    public static string appOpenTypeStr => descriptions[(int)appOpenType];
    /// <summary>When this package was first started on this device.</summary>
    public static DateTime FirstStart => File.GetLastWriteTimeUtc(SavedStamp);
    public string getStageBuildTime => buildTime;

    /// <summary>Before the first scene: a later reader could no longer tell the first start.</summary>
    public static void __Init()
    {
        Platform.Log(LogKind.Log, $"BuildInfo....{_buildTime}....{buildNumStr}....{appOpenTypeStr}");
        Mark("..SubsystemRegistration...0.用于注册子系统的回调。.");
        Mark("...AfterAssembliesLoaded..1..加载所有程序集并初始化预加载的资源时回调。。.");
        Mark("...BeforeSplashScreen..2.在显示启动屏幕之前。。.");
        Mark("...BeforeSceneLoad.3..加载场景之前。.");
        Scenes.Loaded += AfterSceneLoad;
    }

    static void AfterSceneLoad(Scene scene, LoadMode mode)
    {
        Scenes.Loaded -= AfterSceneLoad;
        Mark("...AfterSceneLoad..4..加载场景后。.");
    }

    /// <summary>Shows in a support log how far a start came.</summary>
    static void Mark(string phase) => Platform.Note("BuildInfo--init()" + phase);

    static string SavedStamp => Platform.DataFolder + "/userData/BuildInfo.txt";

    static Stamp _ReadBuildInfo()
    {
        Platform.Note("BuildInfo....读取安装包内的....打包信息...StreamingAssets/BuildInfo.txt");
        string text = StgFile.ReadAllText_StreamingAssets("BuildInfo.txt", "");
        Platform.Note("BuildInfo....读取安装包内的....打包信息..." + text);
        string[] fields = text?.Split('▅') ?? [];
        string number = fields.Length > 2 ? fields[2] : "";
        _ = int.TryParse(number, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out int value);
        var stamp = new Stamp(text, fields.Length > 1 ? "20" + fields[1] : "BuildTime__null", number, value, CheckIsNewVersion(text));
        CLogCat.CParameter.versionCodeStr = number;
        return stamp;
    }

    static EAppOpenType CheckIsNewVersion(string stamp)
    {
        if (Platform.DataFolder == null) return EAppOpenType.e01_open;
        bool isKnown = File.Exists(SavedStamp);
        if (isKnown && CFile.ReadAllText(SavedStamp, null) == stamp) return EAppOpenType.e01_open;
        Keep(SavedStamp, stamp);
        return isKnown ? EAppOpenType.e03_coverInstall : EAppOpenType.e02_newInstall;
    }

    // What the package brings is copied later than the stamp is saved; a program closed in between still owes the copy.

    static string CopyMark(string folder) => SavedStamp + "." + Path.GetFileName(folder.TrimEnd('/'));

    /// <summary>Whether this package's files have not yet been copied completely into the folder.</summary>
    public static bool IsCopyOwed(string folder) => (CFile.ReadAllText(CopyMark(folder), null) ?? "none") != (currDataStr ?? "");

    public static void CopyIsDone(string folder) => Keep(CopyMark(folder), currDataStr);

    /// <summary>On a full disk the program starts all the same, and the next start counts as a first one too.</summary>
    static void Keep(string path, string stamp)
    {
        try { CFile.WriteAllText(path, stamp ?? "", null); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Platform.Log(LogKind.Warning, $"{path} cannot be written: {e.Message}");
        }
    }
}
