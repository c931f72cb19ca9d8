using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Where the program runs. To the app's code it is always an Android device.</summary>
public static class PlatformUtil
{
    static bool? isTablet;
    static PlatformUtil() => FrameLoop.Beginning += () => isTablet = null;

    /// <summary>From the shape of the screen at the first question; turning or resizing later changes nothing.</summary>
    public static bool _isIpad => isTablet ??= IsTabletScreen(Platform.ScreenWidth, Platform.ScreenHeight);

    public static bool IsTabletScreen(int width, int height) => width == 1000 || height == 1000 || Ratio(width, height) < 1.6675f;
    static float Ratio(int width, int height) => (float)Math.Max(width, height) / Math.Min(width, height);

    public static bool isAndroid() => Platform.Code == PlatformCode.Android;
    public static bool DefIsAndroid() => true;
    public static bool DefIsEditor() => false;
    public static bool DefIsIOS() => false;
    public static bool isAndroidOrEditorSimulate() => true;
    public static bool isEditorAndroid() => false;
    public static bool isEditorIOS() => false;
    public static bool isWin() => Platform.Code is PlatformCode.Windows or PlatformCode.WindowsEditor;
    public static bool isWinEditor() => Platform.Code == PlatformCode.WindowsEditor;
    public static bool isIOS() => Platform.Code is PlatformCode.Phone or PlatformCode.MacEditor;
    public static bool isNoEditorIOS() => Platform.Code == PlatformCode.Phone;
    public static bool isEditor() => Platform.Code is PlatformCode.WindowsEditor or PlatformCode.MacEditor;
    public static bool isMacOS() => Platform.Code is PlatformCode.Mac or PlatformCode.MacEditor;
    public static bool isIpad() => _isIpad;
    public static bool isiPhoneX() => false;
    public static bool isiPhoneX2() => false;
    public static bool isRaviVuraziRaro() => Platform.DeviceModel?.Contains("Droidlogic", StringComparison.Ordinal) == true;
    public static bool isJingDongXiaoKePing() => Platform.DeviceName?.Contains("小课屏", StringComparison.Ordinal) == true;
    public static bool isLearningMachine() => isAndroid() && Ratio(Platform.ScreenWidth, Platform.ScreenHeight) < 1.5f;

    /// <summary>Whether the user has granted a permission, by its system name.</summary>
    public static Func<string, bool> isPermitted = _ => true;

    static readonly (string Name, string Label)[] permissions =
    [
        ("android.permission.CAMERA", "相机"),
        ("android.permission.RECORD_AUDIO", "麦克风"),
        ("android.permission.ACCESS_FINE_LOCATION", "高精度位置"),
        ("android.permission.ACCESS_COARSE_LOCATION", "粗粒度位置"),
        ("android.permission.READ_EXTERNAL_STORAGE", "读外部存储"),
        ("android.permission.WRITE_EXTERNAL_STORAGE", "写外部存储"),
    ];

    /// <summary>For the log pages: nothing is wrong that a console should tell.</summary>
    public static void PermissionStateLog() =>
        CLog.E("", "当前权限状态" + string.Concat(permissions.Select(p => $"______{p.Label}={isPermitted(p.Name)}")));

    /// <summary>A development aid: a number that grows with every call on this machine.</summary>
    public static string getNewUserId()
    {
        string path = Path.GetFullPath($"{Platform.DataFolder}/../../.stgBuild/{Platform.AppId}__getNewUserId.txt");
        long value = File.Exists(path) ? long.Parse(File.ReadAllText(path)) + 1 : RandomSource.Range(1000000, 100000000) + 2147483647L;
        CFile.WriteAllText(path, value.ToString());
        return value.ToString();
    }
}
