/*
 * Fills the delegates and addresses through which the shared libraries reach the app. AppBaseSetup
 * calls Init0 for the addresses, then CommInit.Init, then Init for the delegates. After that the
 * libraries call back in: SetHeaders fills the headers of a web call, and LoginChanged passes a
 * login or logout on to analytics, chat and native headers. shareChannel is shared with
 * MainUIScene, which may set it from the settings.
 */
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAdapter;

/// <summary>Gives the shared libraries what they ask of the app: addresses, headers, the login, dialogs.</summary>
public static class CommParameterAdapter
{
    const int Enlightenment = (int)InstrumentType.enlightenment;
    static readonly int[] developerPath = [1, 2, 1, 2];

    /// <summary>The service that came with the program; used where the settings name no other.</summary>
    public static string LocalService { get; set; } = "";
    /// <summary>The channel through which this installation was recommended.</summary>
    public static string shareChannel = "";

    /// <summary>
    /// Clears the channel when the frame loop begins, so that a value left in the static field is
    /// not sent on.
    /// </summary>
    static CommParameterAdapter() => FrameLoop.Beginning += () => shareChannel = "";

    /// <summary>
    /// Trims the slashes at the end and adds one, so "host" and "host/" both become "host/" and a
    /// version such as "v1/" can follow directly.
    /// </summary>
    static string Host(string setting) => AppConfig.GetStr(setting, LocalService).TrimEnd('/') + "/";

    /// <summary>Static pages: help, agreements.</summary>
    public static string WebHost => AppConfig.HasKey("web_host") ? Host("web_host") : LocalService + "/pages/";
    /// <summary>
    /// Worked out at each reading, so a changed setting shows here at once, while
    /// CommParameter.baseURL keeps what Init0 gave it.
    /// </summary>
    public static string kAPIBaseUrl => Host("api_host") + "v1/";
    public static string kAPIBaseUrl_TeachingEdtion => Host("api_host_school") + "v2/";
    public static string kAPIBaseUrl_InstitutionEdition => Host("api_host_agency") + "v9/";
    public static string kAPIBaseUrl_Plumvey => Host("api_host_agency") + "v8/";
    public static string kAPIStatsUrl => Host("stats_host") + "v3/";

    /// <summary>
    /// Both institution editions share v9, and Plumvey uses v8 on the same host setting. Editions
    /// not named here, the reseller's among them, fall to v1.
    /// </summary>
    static string BaseOf(Appersion edition) => edition switch
    {
        Appersion.TeachingEdition => kAPIBaseUrl_TeachingEdtion,
        Appersion.InstitutionEdition or Appersion.InstitutionLivePC => kAPIBaseUrl_InstitutionEdition,
        Appersion.Plumvey => kAPIBaseUrl_Plumvey,
        _ => kAPIBaseUrl,
    };

    /// <summary>
    /// Reads host settings, so AppConfig.LoadData must have run before.
    /// </summary>
    public static void Init0()
    {
        CommParameter.baseURL = BaseOf(ApplicationData.Instance.appType);
        // The launch screen can open more than once and brings this call with it; the test keeps
        // the address from being listed twice.
        if (!CommParameter.serviceUrls.Contains(kAPIStatsUrl)) CommParameter.serviceUrls.Add(kAPIStatsUrl);
    }

    /// <summary>
    /// These are plain assignments, so a repeated call replaces the delegates and does not stack
    /// them.
    /// </summary>
    public static void Init()
    {
        CSCommParameter.onLuaManager_StackLog = LuaManager.StackLog;
        CommParameter.onNativeBridgeHelper_requestPermission = NativeBridgeHelper.requestPermission;
        CommParameter.onEventManager_Send = (name, arguments) => CEventManager.Instance.Send(name, arguments);
        CommParameter.onSetRequestHeaders = SetHeaders;
        CommParameter.onLoginEvent = LoginChanged;
        CommParameter.checkLogin = () => CheckSignInStatus.Instance.CheckSignInStatusCallBack();
        CommParameter.onNativeBridgeHelper_SetEaseMobSound = NativeBridgeHelper.SetEaseMobSound;
        CommParameter.onNativeBridgeHelper_getRequestHeaderDict = NativeBridgeHelper.resetNativeHeaders;
        CommParameter.onOpenURL = (url, _) => NativeBridgeHelper.OpenURL(url);
        CommParameter.onNativeBridgeHelper_ShowAlert = NativeBridgeHelper.ShowAlert;
        CommParameter.onResultTaken = WaitingRecordings.TakePlace;
        AudioManager.CParameter.UtilTools_getLastPath = UtilTools.getLastPath;
        CLessonUtil.onPlayMp3 = (path, progress, ended, volume) => AudioManager.Instance.PlayMp3(path, progress, ended, volume);
        LogTracker.ResetBaseInfo();
        SetOpenBLETest();
    }

    /// <summary>
    /// The invariant culture keeps the device's language settings out of headers and user ids.
    /// </summary>
    static string Text(int number) => number.ToString(System.Globalization.CultureInfo.InvariantCulture);

    static void SetHeaders(WebCall call)
    {
        UserHelper user = UserHelper.Instance;
        call.Headers["device-width"] = Text(Platform.ScreenWidth);
        call.Headers["device-height"] = Text(Platform.ScreenHeight);
        call.Headers["device-name"] = Platform.DeviceName;
        call.Headers["memory_size"] = ApplicationData.Instance.memory_size;
        call.Headers["uid"] = user.UID;
        call.Headers["token"] = user.TOKEN;
        if (!string.IsNullOrEmpty(user.getInstitutions_id)) call.Headers["institutions-id"] = user.getInstitutions_id;
        // Escaped because a channel name may hold characters that do not belong in a header; a
        // space becomes %20.
        call.Headers["channel"] = Uri.EscapeDataString(NativeBridgeHelper.getChannelName());
        // The bridge is asked only while no channel is known, so one named in the settings wins.
        // An answer that is not empty is kept for later calls; an empty one is asked for again.
        if (string.IsNullOrEmpty(shareChannel)) shareChannel = NativeBridgeHelper.getOpenInstallChannel();
        if (!string.IsNullOrEmpty(shareChannel)) call.Headers["share-channel"] = shareChannel;
    }

    static void LoginChanged(bool isLogin, UserData user)
    {
        // user is read only on this branch, so a logout needs no user data.
        if (isLogin)
        {
            string uid = Text(user.uid);
            GA.ProfileSignIn(uid);
            NativeBridgeHelper.LoginEaseMob(uid, user.token, user.nickname, user.avatar_url);
            return;
        }
        if (ApplicationData.Instance.appType == Appersion.StandardEdition) ApplicationData.Instance.instrumentTypeInt = Enlightenment;
        APIRequest.resetNativeHeaders();
        GA.ProfileSignOff();
        NativeBridgeHelper.LogoutEaseMob();
    }

    /// <summary>
    /// A finger wandering along the lower corners asks for the developers' password. Without one in the settings there is no way in.
    /// </summary>
    public static void SetOpenBLETest() => CommParameter.AddDeveloperGate(developerPath, () => CSceneManager.Open("BLETest"));
}
