/*
 * Answers questions about the device, the installed app and the channel it came through. Some
 * answers are read from Platform, AppConfig or Preferences; the others go through Ask, whose first
 * argument is what the caller gets without a host. The channel name and the debug flag are kept in
 * static fields once known, and Begin puts both back to their unasked state.
 */
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>Questions about the device and this installation. Memory is told in bytes, disk space in megabytes.</summary>
public sealed partial class NativeBridgeHelper
{
    public static string mChannel = "";
    /// <summary>-1 not asked yet, 0 no, 1 yes.</summary>
    public static int buildMode = -1;

    public static long getAvailableRAM(bool mainThread) => Ask(-1000L, "getAvailableRAM");
    public static long getAppRAMUsage(bool mainThread) => Ask(0L, "getUsageRAM");
    /// <summary>
    /// The flag picks just the fallback; a host's answer counts on either thread. The factor turns
    /// megabytes into bytes, and its L keeps the product a long: 4096 MB gives 4294967296, too much
    /// for an int.
    /// </summary>
    public static long getTotalRAM(bool mainThread) => Ask(mainThread ? Platform.MemoryMegabytes * 1048576L : -10000L, "getTotalRAM");
    public static float getAppCPUUsage(bool mainThread) => Ask(0f, "getCpuUsage");
    public static long getCpuNumber(bool mainThread) => mainThread ? Platform.ProcessorCount : -10;
    public static int getAvailableDiskSpace() => Ask(-1, "getAvailableDiskSpace");
    public float GetDPI() => Platform.Dpi;

    public static bool hasNotchScreen() => Ask(false, "hasNotchScreen");
    public static bool hasNavigationBar() => Ask(false, "hasNavigationBar");
    public static bool IsIPhoneXSeries() => false;
    public static string getDeviceModel() => Platform.DeviceModel + "__" + Platform.DeviceName;
    public static string getSystemVersion() => Platform.SystemText;
    public static string getAppVersion() => Platform.AppVersion;
    public static string getAssetBundleVersion() =>
        AppConfig.isUseAssetBundleLoad ? $"{BuildInfo.buildTime}/{MainAssetsManager.versionStr()}" : "FileMode";
    public static bool isMobileNet() => Platform.Network == NetworkKind.Carrier;
    public static string getIPAddress() => IPManager.GetIP(ADDRESSFAM.IPv4);

    public static string getChannelName()
    {
        // An empty answer is not held on to, so the next call asks again. The fallback "AppStore"
        // is kept like a real answer.
        if (string.IsNullOrEmpty(mChannel)) mChannel = Ask("AppStore", "getChannel");
        return mChannel;
    }

    public static bool isYouXuePai() => getChannelName() == "youxuepai";

    public static void setOpenInstallData(string channel, string bindData)
    {
        Preferences.Set("openInstallChannel", channel);
        Preferences.Set("openInstallData", bindData);
        Preferences.Save();
    }

    public static string getOpenInstallChannel() => Preferences.GetText("openInstallChannel");

    public static bool isNativeDebugBuild()
    {
        // A "no" is stored as 0, which is not negative, so it too spares later calls the question.
        if (buildMode < 0) buildMode = Ask(false, "isDebugBuild") ? 1 : 0;
        return buildMode == 1;
    }

    public static int getNativeTestType() => Ask(0, "getNativeTestType");
    public static bool CheckIsNotInPelloran() => (Platform.AppId ?? "").Trim() != "com.quorble.zentari";

    public bool isSEEWOTC02A()
    {
        bool isTablet = Ask(false, "isSEEWOTC02A");
        CLog.E(tag, $"是否是希沃学习机={isTablet}");
        return isTablet;
    }
}
