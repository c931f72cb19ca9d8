using com.quorble.Audio;
using CSAdapter;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace AppScripts;

/// <summary>Switches the app on, in the order in which its parts need each other.</summary>
public static class AppBaseSetup
{
    const int DesignLong = 1334, DesignShort = 750, TabletShort = 1000;

    static bool isRegistered;

    static AppBaseSetup() => FrameLoop.Beginning += () => isRegistered = false;

    public static void Init()
    {
        AppConfig.Init();
        ScreenResolution.init();
        // The bundles are not checked yet.
        SystemTipsUI.onLoadGoEvent = null;
        AppConfig.LoadData();
        CLogCat.__Init();
        CCanvas.SetScreenSize(PlatformUtil._isIpad ? TabletShort : DesignShort, DesignLong,
            AppConfig.GetBool("appStartUpIsPortraitScreen"));
        CommParameterAdapter.Init0();
        CommInit.Init();
        CommParameterAdapter.Init();
        CLogFileUploadUtilAdapter._Init();
        AISceneManagerAdapter._Init();
        NativeBridgeHelper.Instance.init();
        AndroidCallbackHelper.instance.init();
        CSceneManager.Init();
        SetPortrait();
        Platform.NeverSleep = true;
        // The first screen comes again when the content had to be renewed.
        if (isRegistered) return;
        isRegistered = true;
        CommInit.Init2();
        CEventManager.Instance.Register("OnStartApp", _ => initAnalytics());
        LoopMemoryCheck.GetInstance();
    }

    public static void SetPortrait()
    {
        bool isClassroom = ApplicationData.Instance.appType is Appersion.TeachingEdition or Appersion.InstitutionEdition
            or Appersion.Harvoke or Appersion.Plumvey;
        ScreenResolution.setOrientation(!isClassroom && !PlatformUtil.isRaviVuraziRaro());
    }

    /// <summary>Each edition is counted under a key of its own, from the settings; without one nothing is counted.</summary>
    public static void initAnalytics()
    {
        string edition = ApplicationData.Instance.appType switch
        {
            Appersion.StandardEdition or Appersion.ResellerEdition => "standard",
            Appersion.TeachingEdition => "teaching",
            Appersion.InstitutionEdition => "institution",
            _ => "other",
        };
        bool isAndroid = PlatformUtil.isAndroid();
        string key = AppConfig.GetStr($"analytics_{edition}_{(isAndroid ? "android" : "ios")}_key");
        if (key == "") return;
        GA.StartWithAppKeyAndChannelId(key, isAndroid ? NativeBridgeHelper.getChannelName() : "App Store");
        GA.SetLogEnabled(true);
        GA.SetLogEncryptEnabled(true);
    }
}
