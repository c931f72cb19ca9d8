/*
 * Runs the first screen: it sets the app up, loads the asset bundles and opens MainUIScene, or
 * shows buttons when loading fails. OnCreated prepares services and controls, then OnFirstFrame
 * starts the loading, at once or after WaitForNetwork has seen a connection. UpdateABAssets hands
 * AssetBundleManager.Init three methods: one shows progress, one sees to the consent, one takes
 * the result. The buttons lead back in: retry loads again with the MD5 check forced, repair goes
 * through ForceEnter, and both pass onAssetLoaded for the result. downloadFailCount carries the
 * failures in a row from one round to the next.
 */
using System.Collections;
using com.quorble.Audio;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace AppScripts;

/// <summary>The first screen: tells how far the start is, and offers a way on when something fails.</summary>
public sealed class AppLaunchScene : Component
{
    const string tag = "AppLaunchScene", MainScene = "MainUIScene";
    const int SoundsWhenMuted = 12;

    /// <summary>
    /// initUI uses these without looking them up, so they must be set before OnCreated runs.
    /// </summary>
    public SceneObject logoObj, logon1Obj, AgreementPanel;
    MobileAgreementPanel mobileAgreementPanel;
    SceneObject maskiPad, progressbarObj, sliderObj, retryBtnObj, repairObj;
    Slider slider;
    Button m_clearABBtn;
    Text loadText;
    Image progressImage;
    int downloadFailCount;

    protected override void OnCreated()
    {
        AppBaseSetup.Init();
        ManagerBase.Init();
        // Assigned and not added, so a launch screen that opens again takes the place of the
        // earlier one.
        CSUpdatePanel.onEnterApp = () => UpdateABAssets(false);
        initUI();
        // Must follow initUI, which looks up maskiPad.
        InitCanvas();
    }

    SceneObject Part(string name) => Transform.Find("Panel/" + name).Object;

    void initUI()
    {
        maskiPad = Part("MaskiPad");
        progressbarObj = Part("ProgressBar");
        sliderObj = Part("Slider");
        slider = sliderObj.Get<Slider>();
        retryBtnObj = Part("RetryButton");
        repairObj = Part("Repair");
        m_clearABBtn = Part("m_clearABBtn").Get<Button>();
        loadText = Part("DescText").Get<Text>();
        progressImage = Part("ProgressBar/Image").Get<Image>();
        mobileAgreementPanel = AgreementPanel.Get<MobileAgreementPanel>();
        AgreementPanel.Active = false;

        // Counts as a success, so the failure count starts at 0 and the buttons are hidden; the
        // text it writes is cleared again below.
        SetUIDownloadState(true);
        SetProgress(0);
        loadText.Value = "";
        bool isReseller = ApplicationData.Instance.appType == Appersion.ResellerEdition;
        logon1Obj.Active = isReseller;
        logoObj.Active = !isReseller;
        retryBtnObj.Get<Button>().Clicked.Add(retry);
        repairObj.Get<Button>().Clicked.Add(repair);
        m_clearABBtn.Clicked.Add(MainAssetsManager.ClearABData);

        // Whoever is stuck on this screen can still hand over the logs, by holding it.
        SceneObject panel = progressbarObj.Transform.Parent.Object;
        panel.Add<Image>().Color = Color.black.WithAlpha(0.01f);
        LogFileShare.ShareLogFileClick(panel, 2.5f);
        panel.Add<UprightFit>();
    }

    void InitCanvas()
    {
        CanvasScaling scaler = Get<CanvasScaling>();
        if (ApplicationData.Instance.appType is Appersion.TeachingEdition or Appersion.InstitutionEdition)
        {
            scaler.ReferenceSize = new Vector2(1334, 750);
            (scaler.Mode, scaler.Match) = (ScaleMode.Match, 0.5f);
            return;
        }
        scaler.ReferenceSize = new Vector2(PlatformUtil._isIpad || PlatformUtil.isRaviVuraziRaro() ? 1000 : 750, 1334);
        (scaler.Mode, scaler.Match) = (ScaleMode.Match, 0);
        maskiPad.Active = true;
    }

    protected override void OnFirstFrame()
    {
        NativeBridgeHelper.onLaunchSceneStart();
        CDelay.Delay(1).onDelayCallback = _ => AudioProcess.resetAudioSession(SoundsWhenMuted);
        if (Platform.Network == NetworkKind.None)
        {
            // WaitForNetwork goes straight on to the loading, without the advert panel and the
            // header reset below.
            loadText.Value = "网络未连接，请检查网络";
            StartRoutine(WaitForNetwork());
            return;
        }
        if (ApplicationData.Instance.appType != Appersion.InstitutionEdition) StartAdvertPanel.CheckStartAdver(true);
        APIRequest.resetNativeHeaders();
        UpdateABAssets(false);
    }

    IEnumerator WaitForNetwork()
    {
        while (true)
        {
            yield return Wait.Seconds(0.5f);
            if (Platform.Network != NetworkKind.None) break;
            CLog.i(tag, "__________网络未连接");
        }
        UpdateABAssets(false);
    }

    /// <summary>The whole start from the service's first answer on.</summary>
    public void UpdateABAssets(bool isForceCheckMd5)
    {
        CLog.i(tag, "UpdateABAssets");
        AssetBundleManager.Init(isForceCheckMd5, onProgress, onAssetLoaded, checkAgreement);
    }

    void SetProgress(float progress) => progressImage.FillAmount = slider.Value = progress;

    /// <summary>The large picture is not needed again in this run, and it would stay in memory.</summary>
    protected override void OnDestroyed()
    {
        Sprite sky = Transform.Find("Panel/Sky").Get<Image>().Sprite;
        if (sky == null) return;
        // The texture is reached through the sprite, so it has to go first.
        DestroyNow(sky.Texture, true);
        DestroyNow(sky, true);
        // Aggressive mode is accepted only for the highest generation. It blocks while it
        // collects, which falls here at the end of a screen.
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive);
    }

    /// <summary>A negative progress changes the text only.</summary>
    public void onProgress(float progress, string desc)
    {
        // The loader may still report when this screen is gone; then no control is touched.
        if (this == null) return;
        sliderObj.Active = true;
        loadText.Value = string.IsNullOrEmpty(desc) ? "正在加载资源...." : desc;
        if (progress >= 0) SetProgress(progress);
    }

    /// <summary>On Android the host has asked for the first consent before the app runs.</summary>
    public void checkAgreement(Action action)
    {
        // Asked for again from the failure's dialog, the start must not be begun a second time by the buttons behind it.
        if (this != null) StartDownLoad();
        // On a phone without consent the action is not run here but handed to the panel, so the
        // loading does not go on from this call.
        if (Platform.Code == PlatformCode.Phone && !MobileAgreementPanel.IsAgreed)
        {
            AgreementPanel.Active = true;
            mobileAgreementPanel.setAgreeAction(action);
            return;
        }
        action();
        if (Platform.Code == PlatformCode.Android && !MobileAgreementPanel.HasVersions) MobileAgreementPanel.StoreVersions();
    }

    public void onAssetLoaded(bool isSuccess)
    {
        CLog.i(tag, "onAssetLoaded " + isSuccess);
        if (this == null) return;
        // Bundles may be there and yet not hold what is needed.
        isSuccess = isSuccess && Scenes.Has(MainScene);
        // Comes after the check for MainScene, so bundles that loaded without that scene count as
        // a failure and bring up the buttons.
        SetUIDownloadState(isSuccess);
        if (!isSuccess) return;
        AppManager.Instance.ApplicationDidFinishLaunching();
        CSceneManager.OpenScene(MainScene);
    }

    /// <summary>After the first failure one can try again, after the second also go on with what is there.</summary>
    public void SetUIDownloadState(bool isDownloadSuccess)
    {
        // From 0 a first failure gives 1, which shows retry and clear; a second gives 2, which
        // adds repair. A success gives 0 and hides all three.
        downloadFailCount = isDownloadSuccess ? 0 : downloadFailCount + 1;
        progressbarObj.Active = false;
        sliderObj.Active = isDownloadSuccess;
        retryBtnObj.Active = m_clearABBtn.Object.Active = !isDownloadSuccess;
        repairObj.Active = downloadFailCount > 1;
        loadText.Value = downloadFailCount switch { 0 => "初始化完毕", 1 => "加载资源失败，请点击重新下载", _ => "请点击直接进入app" };
    }

    public void StartDownLoad()
    {
        // Hides the three buttons, so that one round of loading is not started on top of another.
        // The failure count is left alone, which lets a second failure in a row reach 2.
        progressbarObj.Active = retryBtnObj.Active = repairObj.Active = m_clearABBtn.Object.Active = false;
        sliderObj.Active = true;
    }

    public void retry()
    {
        CLogFileUploadUtil.UploadLogFile(false, false);
        loadText.Value = "正在重新下载...";
        StartDownLoad();
        // Unlike the first start, this one asks for the MD5 check to be forced.
        UpdateABAssets(true);
    }

    public void repair()
    {
        CLogFileUploadUtil.UploadLogFile(false, false);
        loadText.Value = "正在修复...";
        StartDownLoad();
        // No consent callback is passed here, unlike in UpdateABAssets. The result still goes
        // through onAssetLoaded, so a missing MainScene fails again.
        AssetBundleManager.ForceEnter(onProgress, onAssetLoaded);
    }
}
