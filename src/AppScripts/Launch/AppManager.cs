using CSUtils;
using StgUtils;

namespace AppScripts;

public sealed class AppManager : StgSingleton<AppManager>
{
    public const int FramesPerSecond = 60;
    public void ApplicationDidFinishLaunching() => CLog.i("AppManager", $"FrameRate {FramesPerSecond}");
}
