using StageEngine;

namespace StgUtils;

/// <summary>The older set of the same questions, some with other answers.</summary>
public static class CSystemInfo
{
    public static bool isAndroid() => PlatformUtil.isAndroid();
    public static bool isEditorAndroid() => false;
    public static bool isAndroidOrEditorSimulate() => true;
    public static bool isWin() => PlatformUtil.isWin();
    public static bool isWinEditor() => false;
    public static bool isIOS() => PlatformUtil.isIOS();
    public static bool isEditor() => false;
    public static bool isIpad() => false;
    public static bool isiPhoneX() => Platform.ScreenWidth == 1624 || Platform.ScreenHeight == 1624;
    public static bool isMacOS() => PlatformUtil.isMacOS();
    /// <summary>Stands in asset addresses and sandbox paths.</summary>
    public static string currPlatformName => "Android";
}
