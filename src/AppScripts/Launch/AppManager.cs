using com.quorble.Audio;
using CSAdapter;
using CSAppScripts;
using CSGames;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace AppScripts;

public sealed class AppManager : StgSingleton<AppManager>
{
    public const int FramesPerSecond = 60;
    public void ApplicationDidFinishLaunching() => CLog.i("AppManager", $"FrameRate {FramesPerSecond}");
}
