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

    public static void Init()
    {
        AppConfig.Init();
        ScreenResolution.init();
        AppConfig.LoadData();
        CLogCat.__Init();
        CCanvas.SetScreenSize(PlatformUtil._isIpad ? TabletShort : DesignShort, DesignLong, AppConfig.GetBool("appStartUpIsPortraitScreen"));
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
        CommInit.Init2();
        CEventManager.Instance.Register("OnStartApp", _ => initAnalytics());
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
        string key = AppConfig.GetStr("analytics_key_" + ApplicationData.Instance.appType, "");
        if (key == "") return;
        GA.StartWithAppKeyAndChannelId(key, NativeBridgeHelper.getChannelName());
        GA.SetLogEnabled(true);
        GA.SetLogEncryptEnabled(true);
    }
}
