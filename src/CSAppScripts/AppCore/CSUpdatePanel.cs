/*
 * Shows the update notice and leads either to the download page or on with the start. GetInstance
 * builds the panel once and Init fills it from ApplicationData, so the service's answer must be
 * there before the first call. Closing invokes onEnterApp, which has to be set by then. The update
 * button opens the page, and from then on download progress events move the slider.
 */
using System.Globalization;
using CSUtils;
using StageEngine;
using StgUtils;
using UI00;

namespace CSAppScripts;

/// <summary>Tells that there is a new version, and where. Unless it is compulsory it can be closed, and the start goes on.</summary>
public sealed class CSUpdatePanel : Component
{
    const string DownloadEvent = "OnDownloadAppProgress";

    /// <summary>Goes on with the start.</summary>
    public static Action onEnterApp;
    static CSUpdatePanel _instance;

    Text m_descText, m_progressText;
    Slider m_progressSlider;
    Button m_closeButton, m_updateButton;

    public static CSUpdatePanel GetInstance()
    {
        if (_instance != null) return _instance;
        SceneObject made = BuiltIn.LoadGo("Prefabs/Launch/CSUpdatePanel", UIBase.uiLayer3_ui);
        _instance = made.GetOrAdd<CSUpdatePanel>();
        _instance.Init();
        return _instance;
    }

    public void Init()
    {
        Transform.SetLast();
        m_descText = Transform.Find("view/scroll Rect/mask/m_descText").Get<Text>();
        m_progressSlider = Transform.Find("view/m_progressSlider").Get<Slider>();
        m_progressText = Transform.Find("view/m_progressSlider/m_progressText").Get<Text>();
        m_closeButton = Transform.Find("view/m_closeButton").Get<Button>();
        m_updateButton = Transform.Find("view/m_updateButton").Get<Button>();
        m_closeButton.Clicked.Add(Close);
        m_updateButton.Clicked.Add(OnUpdateButtonClick);

        ApplicationData state = ApplicationData.Instance;
        m_descText.Value = !string.IsNullOrEmpty(state.update_description) ? state.update_description
            : $"亲，您当前版本{Platform.AppVersion}太老啦，无法支持新的功能特性，请升级至\n最新版本{state.new_version_code}后享受Pelloran给您带来的全新体验!";
        m_closeButton.Object.Active = !state.force_update;
        m_progressSlider.Object.Active = false;
        // Equal version texts close the panel at once, force_update or not, and the start goes on.
        if (Platform.AppVersion == state.new_version_code) Close();
    }

    public void Close()
    {
        Object.Active = false;
        // Set before onEnterApp, so that the code it runs already sees the refusal.
        AssetBundleManager.userIsRefuseUplade = true;
        onEnterApp?.Invoke();
    }

    public void OnUpdateButtonClick()
    {
        string page = ApplicationData.Instance.android_download_url;
        // Without an address from the service the configured market page counts, and failing that
        // download.html on WebHost.
        if (string.IsNullOrEmpty(page)) page = AppConfig.GetStr("app_market_url", CSAdapter.CommParameterAdapter.WebHost + "download.html");
        NativeBridgeHelper.openAppMarket(page);
        // A host that downloads by itself tells how far it is.
        CEventManager.Instance.Register(DownloadEvent, this, onGetProgressEvent);
    }

    public void onGetProgressEvent(object[] parameters)
    {
        // Anything but a leading int of 0 or more is ignored, including null, an empty array or a
        // boxed float.
        if (parameters is not [int percent, ..] || percent < 0) return;
        m_progressSlider.Object.Active = true;
        // 45 gives 0.45 on the slider and "45.00%" as text; from 100 on the text says that the
        // installation starts.
        m_progressSlider.Value = percent / 100f;
        m_progressText.Value = percent < 100 ? $"下载进度:{percent.ToString("0.00", CultureInfo.InvariantCulture)}%" : "正在启动安装...";
    }

    protected override void OnDestroyed() => CEventManager.Instance.UnRegister(DownloadEvent, onGetProgressEvent);
}
