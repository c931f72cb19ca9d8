namespace CSGames;

public static class Stage_PlatformUtil
{
    public static bool isAndroid => Platform.Code == PlatformCode.Android;
}
