namespace CSGames;

public static class Stage_PlatformUtil
{
    public static bool isAndroid => Platform.Code == PlatformCode.Android;
    public static bool isAndroidOrEditorSimulate => true;
    public static bool isWin => OperatingSystem.IsWindows();
    public static bool isMacOS => OperatingSystem.IsMacOS();
    public static bool isIOS => OperatingSystem.IsIOS();
    // The program is never an editor, and these two devices are not told apart.
    public static bool isWinEditor => false;
    public static bool isEditor => false;
    public static bool isIpad => false;
    public static bool isiPhoneX => false;
}
