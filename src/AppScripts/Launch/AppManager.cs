/*
 * Holds the app's frame rate, applied at launch and whenever MainUIScene is enabled.
 */
using StageEngine;
using StgUtils;

namespace AppScripts;

public sealed class AppManager : StgSingleton<AppManager>
{
    public const int FramesPerSecond = 60;
    public void ApplicationDidFinishLaunching() => Time.TargetFrameRate = FramesPerSecond;
}
