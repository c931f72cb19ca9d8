using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>Switches the shared libraries on in their order, whatever program is built on them.</summary>
public static class CommInit
{
    const string tag = "CommInit";
    const int DiscoveryPort = 39000;
    /// <summary>With "isDebug", corners touched one after the other: right, left, right, left along the lower edge.</summary>
    static readonly int[] clearDataPath = [2, 1, 2, 1];

    static bool codeExIsPopup;

    /// <summary>Early, after the settings were first read and the screen is set up.</summary>
    public static void Init()
    {
        CLogCat.GetInstance().Init(true);
        AutoCodeUI.RegisterUI_StgUtils.RegisterUIType();
        SystemTipsUI.__Init();
        AppConfig.LoadData();
        Platform.LogsPlainLines = AppConfig.isDebug;
        SystemTipsUI.GetInstance();
        CLog.E(tag, $"测试信息......installerName=....identifier={Platform.AppId}....buildGUID={typeof(CommInit).Module.ModuleVersionId:N}");
        CLog.E(tag, "测试信息......streamingAssetsPath=" + Platform.PackagedFolder);
        CLog.E(tag, "测试信息......persistentDataPath=" + Platform.DataFolder);
        codeExIsPopup = AppConfig.GetBool("codeExIsPopup");
        CLogCat.CParameter.onExceptionTips = ShowException;
        _ = ScreenResolution.m_currUIScreenSize;
        StgUpdateTools.Register();
        AssetsUpdateTools.CParameter.onUnZip = ZipManager.UnZip;
        Platform.LowMemory += () => CLog.Ee(tag, "运行内存不足--Pelloran无法正常运行");
        PlatformUtil.PermissionStateLog();
        Loom.Init();
        RegisterCmd_CSUtils.Register();
        RegisterCmd_StgUtils.Register();
        Register_CSUtils.RegisterWeProtoType();
        Register_StgUtils.RegisterWeProtoType();
        AssetBundleUtils.__Init();
        Register_StageCommon.RegisterWeProtoType();
        RegisterUI_StageCommon.RegisterUIType();
    }

    static void ShowException(string title, string message, string button)
    {
        if (!codeExIsPopup || CommParameter.onNativeBridgeHelper_ShowAlert == null) return;
        title = $"{title}({BuildInfo.buildTime})({MainAssetsManager.versionStr()})";
        // Exceptions are reported from any thread.
        FrameLoop.Post(() => CommParameter.onNativeBridgeHelper_ShowAlert?.Invoke(title, message, button, "", null));
    }

    /// <summary>At the end of the program's own start, with scene stack and host in place.</summary>
    public static void Init2()
    {
        LogTracker.Init();
        APIRequest.resetNativeHeaders();
        CLogFileUploadUtil.Init();
        LogFileShare._Init();
        ListenerScreenFingerPos.Instance.Init();
        BangsDeviceUtils.Instance.Init();
        Test_LAN();
        ListenerScreenFingerPos.AddEvent("是否清楚全部数据", AskToClearData);
        CommParameter.SetOpenDeveloperView();
        ListenerScreenFingerAdapter.__OpenCWebServer();
    }

    static void Test_LAN()
    {
        LocalIP.GetLocalIP();
        if (!AppConfig.GetBool("isLANNetwork", false, false, "")) return;
        LANNetwork.Start(DiscoveryPort, $"{Platform.AppId}_{Platform.DeviceModel}_{Platform.DeviceName}");
        CMonoMonitor.RegisterAppQuitEvent("isLANNetwork", LANNetwork.Stop);
    }

    static void AskToClearData(int[] corners, string path)
    {
        if (!AppConfig.isDebug || !corners.AsSpan().StartsWith(clearDataPath)) return;
        SystemTipsUI.TipsView2("是否清楚全部数据", "清楚全部数据，重新打开app", "清除全部", "放弃", isYes =>
        {
            if (isYes) ClearData();
        });
    }

    static void ClearData()
    {
        try
        {
            CLogCat.GetInstance().Clear(true);
            Preferences.DeleteAll();
            if (Directory.Exists(Platform.DataFolder)) Directory.Delete(Platform.DataFolder, true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { CLog.Ee(tag, "数据清除失败..", e); }
        Platform.Quit();
    }
}
