/*
 * Shows the offer of a new version over the launch screen and sends the user to the download.
 * GetInstance builds the panel once and fills it from ApplicationData, which must hold the
 * service's answer by then. From there either Close hides it and runs onEnterApp, or the update
 * button opens a page or, on Windows, starts a download whose progress events move the bar.
 */
using System.Globalization;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;
using UI00;

namespace CSAppScripts;

/// <summary>Tells that there is a new version, and where. Unless it is compulsory it can be closed, and the start goes on.</summary>
public sealed class CSUpdatePanel : Component
{
    const string DownloadEvent = nameof(AIEventType.OnDownloadAppProgress);

    /// <summary>Goes on with the start.</summary>
    public static Action onEnterApp;
    static CSUpdatePanel _instance;

    /// <summary>Colours of the progress text, from left to right. May be missing.</summary>
    public Texture tex;

    Text m_descText, m_progressText;
    Slider m_progressSlider;
    Button m_closeButton, m_updateButton;

    /// <summary>
    /// Init runs only for a newly made panel; later calls get the same one as it stands, even if it
    /// was closed.
    /// </summary>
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
        // Comes last because Close may run onEnterApp at once, still inside GetInstance. Equal
        // version texts mean there is nothing to offer, even when force_update is set.
        if (Platform.AppVersion == state.new_version_code) Close();
    }

    public void Close()
    {
        Object.Active = false;
        // Set before the start goes on, since AssetBundleManager reads it to decide whether to
        // show this panel again.
        AssetBundleManager.userIsRefuseUplade = true;
        onEnterApp?.Invoke();
    }

    public void OnUpdateButtonClick()
    {
        ApplicationData state = ApplicationData.Instance;
        switch (Platform.Code)
        {
            case PlatformCode.Android:
                state.android_download_url = PageOr(state.android_download_url, "app_market_url");
                NativeBridgeHelper.openAppMarket(state.android_download_url);
                break;
            case PlatformCode.Windows:
                // Hidden so that a second tap cannot register the handler twice or start another
                // download.
                m_updateButton.Object.Active = false;
                CEventManager.Instance.Register(DownloadEvent, this, onGetProgressEvent);
                NativeBridgeHelper.androidUpdate(state.android_download_url);
                ShowProgress(0, "正在后台下载...");
                break;
            default:
                state.ios_download_url = PageOr(state.ios_download_url, "app_store_url");
                NativeBridgeHelper.OpenURL(state.ios_download_url);
                break;
        }
    }

    /// <summary>
    /// The service's address wins, then the setting, then download.html on the web host. Callers
    /// store the result back in the state.
    /// </summary>
    static string PageOr(string page, string setting) =>
        string.IsNullOrEmpty(page) ? AppConfig.GetStr(setting, CSAdapter.CommParameterAdapter.WebHost + "download.html") : page;

    public void onGetProgressEvent(object[] parameters)
    {
        // Anything but a whole number from 0 up in first place is ignored. 45 gives a bar at 0.45
        // and the text "45.00%".
        if (parameters is not [int percent, ..] || percent < 0) return;
        ShowProgress(percent / 100f, percent < 100 ? $"下载进度:{percent.ToString("0.00", CultureInfo.InvariantCulture)}%" : "下载完成");
        if (percent < 100) return;
        Tween.Scale(m_progressSlider.Transform, 1, 0.1f).OnEnd(() =>
        {
            m_progressText.Value = "正在启动安装...";
            m_progressSlider.Object.Active = false;
        });
    }

    void ShowProgress(float progress, string text)
    {
        m_progressSlider.Object.Active = true;
        m_progressSlider.Value = progress;
        m_progressText.Value = text;
        if (tex == null) return;
        // Full progress would point one past the last column: with a width of 200, 0.5 gives
        // column 100, but 1 gives 200, which is cut to 199.
        int x = Math.Min((int)(progress * tex.Width), tex.Width - 1);
        // Pixels lie row by row, so this reads column x of the middle row.
        m_progressText.Color = tex.GetPixels()[tex.Height / 2 * tex.Width + x];
    }

    /// <summary>
    /// Runs on every platform, though only the Windows branch registers the handler.
    /// </summary>
    protected override void OnDestroyed() => CEventManager.Instance.UnRegister(DownloadEvent, onGetProgressEvent);
}
