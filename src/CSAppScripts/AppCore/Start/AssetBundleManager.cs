using System.Text.Json.Nodes;
using CSUtils;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>Asks the service how to start, keeps its answer, and then brings the content up to date.</summary>
public static class AssetBundleManager
{
    const string tag = "AssetBundleManager";

    /// <summary>Brings the games' own bundles up to date: progress, then whether it worked.</summary>
    public static Action<Action<float, string>, Action<bool>> onLittleGame_Init;
    /// <summary>The user has closed the offer of a new version; this run does not ask again.</summary>
    public static bool userIsRefuseUplade;

    /// <summary>The question how to start, while it may still be answered.</summary>
    static APIRequest asking;

    static AssetBundleManager() => StageEngine.FrameLoop.Beginning += () =>
    {
        asking = null;
        onLittleGame_Init = null;
        userIsRefuseUplade = false;
    };

    static ApplicationData State => ApplicationData.Instance;

    /// <param name="onCheckAgreement">Gets what goes on with the start, and runs it once the user may go on.</param>
    public static void Init(bool isForceCheckMd5, Action<float, string> onProgress,
        Action<bool> onComplete, Action<Action> onCheckAgreement)
    {
        CLog.i(tag, "Init");
        asking?.Cancel();
        asking = APIRequest.Create();
        asking.SetTimeOut(5, 5).SetFailRepeatReqCount(0)
            // Either button asks again; who closes the dialog finds the ways on behind it.
            .SetReqFailTips("启动接口请求失败", "请检查网络，重新请求", _ => Init(isForceCheckMd5, onProgress, onComplete, onCheckAgreement))
            .Send(APIRequest.kHttpMethodGET, "asset_boudle_info", new() { ["platform"] = "1" }, (_, isSuccess, text) =>
            {
                if (!isSuccess)
                {
                    CLog.E(tag, "不进行循环请求....");
                    // The dialog that asks to try again can be closed; then the launch screen has to offer a way on.
                    onComplete(false);
                    return;
                }
                if (string.IsNullOrEmpty(text)) SystemTipsUI.TipsView("系统提示", "错误");
                JsonNode data = APIRequest.AnswerOf(isSuccess, text).At("data");
                if (data is not JsonObject)
                {
                    CLog.E(tag, "ERROR：数据异常！");
                    // The launch screen offers to try again, and after that to go on without.
                    onComplete(false);
                    return;
                }
                Keep(data);
                if (HasToUpdate())
                {
                    CLog.W(tag, "提示更新或者强制____________________");
                    CSUpdatePanel.GetInstance();
                    return;
                }
                string address = AppConfig.isUseNetworkUpdate && State.is_open_update ? State.assetbundle_url_prefix : null;
                onCheckAgreement?.Invoke(() => MainAssetsManager.StartUpdate(isForceCheckMd5, address, onProgress, (_, isUpdated) =>
                {
                    if (isUpdated && onLittleGame_Init != null) UpdateGame(onProgress, onComplete);
                    else onComplete(isUpdated);
                }));
            });
    }

    static bool HasToUpdate() => !userIsRefuseUplade && State.appType != Appersion.Harvoke && (State.has_new_version || State.force_update);

    // The answer

    static readonly HashSet<string> settingsFirst =
    [
        "has_new_version", "force_update", "new_version_code", "ios_download_url", "android_download_url",
        "update_description", "advertising_video_url",
    ];

    /// <summary>Named in a settings file, which then counts more than what the service says.</summary>
    static bool IsSetHere(string key) => settingsFirst.Contains(key) && AppConfig.rawDataDic.ContainsKey(key);

    static void Keep(JsonNode data)
    {
        string Text(string key) => IsSetHere(key) ? AppConfig.GetStr(key) : data.Text(key);
        bool Flag(string key) => IsSetHere(key) ? AppConfig.GetBool(key) : data.Flag(key);

        ApplicationData state = State;
        state.index_file_url = Text("index_file_url");
        state.new_asset_bundle_ver = Text("assetbundle_version");
        state.assetbundle_url_prefix = Text("assetbundle_url_prefix");
        state.is_open_update = Flag("is_open_update");
        state.in_review = Flag("in_review");
        state.has_new_version = Flag("has_new_version");
        state.force_update = Flag("force_update");
        state.new_version_code = Text("new_version_code");
        state.ios_download_url = Text("ios_download_url");
        state.android_download_url = Text("android_download_url");
        state.update_description = Text("update_description");
        state.advertising_video_url = Text("advertising_video_url");
        state.privacy_policy = Text("privacy_policy");
        state.service_agreement = Text("service_agreement");
        state.update_notification_txt = Text("update_notification_txt");
        state.default_notification_txt = Text("default_notification_txt");
        state.isShowAnniversary = Flag("show_anniversary");
        RegisterDataToAppConfig(data);
        CLogFileUploadUtil.StartupApp_IsUploadLogFile(data.Text("startupApp_isUploadLogFile"));
        ChooseVideoPlayer(data);
        state.isOpenUploadGameData = Flag("is_open_upload_gamedata") || data.At("is_open_upload_gamedata") == null;
        if (state.appType is Appersion.InstitutionEdition or Appersion.Plumvey)
        {
            state.privacy_policy = state.service_agreement = "1";
            state.default_notification_txt = ClassroomTerms.First;
            state.update_notification_txt = ClassroomTerms.Changed;
        }
        state.instrumentsShowList = [.. data.At("musical_instruments").Items().Select(i => i.AsInt())];
    }

    static void ChooseVideoPlayer(JsonNode data)
    {
        static bool IsOn(string text) => text.Trim().ToLowerInvariant() is "1" or "true";
        string library = data.Text("use_video_library"), check = data.Text("MVideoPlayer_isAllCheckFrameRate");
        MVideoPlayer.isUse = !(library == "" ? AppConfig.GetBool("use_video_library") : IsOn(library));
        MVideoPlayer.isAllCheckFrameRate = AppConfig.GetBool("MVideoPlayer_isAllCheckFrameRate",
            check == "" ? MVideoPlayer.isAllCheckFrameRate : IsOn(check));
    }

    /// <summary>The answer is where the service changes any setting of a running program.</summary>
    public static void RegisterDataToAppConfig(JsonNode jsondata)
    {
        if (!AppConfig.GetBool("serverDataIsRegister", true) || jsondata is not JsonObject fields) return;
        foreach ((string key, JsonNode value) in fields)
            if (!IsSetHere(key)) AppConfig.RegisterData(key.ToLowerInvariant(), value.AsText());
        CEventManager.Instance.Send(CEventName.cNetCfgRefresh);
    }

    // The content

    public static void UpdateGame(Action<float, string> onProgress, Action<bool> onComplete)
    {
        SystemTipsUI.onLoadGoEvent = (path, parent, noExistIsError) => MainAssetsManager.LoadGo(path, parent, noExistIsError);
        if (onLittleGame_Init != null) onLittleGame_Init(onProgress, onComplete);
        else onComplete(true);
    }

    /// <summary>Goes in with the content that is there.</summary>
    public static void ForceEnter(Action<float, string> onProgress, Action<bool> onComplete)
    {
        // Its failure would be told over the menu.
        asking?.Cancel();
        MainAssetsManager.ForceEnter(onProgress, () => UpdateGame(onProgress, _ => onComplete(true)));
    }
}
