/*
 * Starts the scripts that draw the menu and answers the events they send. OnCreated prepares the
 * canvas and the settings and registers the handlers, so these are in place when OnFirstFrame
 * starts the scripts through LuaManager. If the scripts do not get ready, a dialog leads back to
 * the launch screen with the content cleared. On Android a background task then copies packaged
 * files to the writable folder.
 */
using CSAdapter;
using CSAppScripts;
using CSGames;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;
using UI00;

namespace AppScripts;

/// <summary>The screen that stays below all others: here the scripts start and draw the menu.</summary>
public sealed partial class MainUIScene : Component
{
    const string tag = "MainUIScene", Fatal = "致命错误";

    /// <summary>What the app's screens expect in the writable folder, and where it comes from.</summary>
    static readonly (string From, string To, bool BySize)[] builtIn =
    [
        ("/MIDI/default.sf2", "/default.sf2", true), ("/bgt/demo.bgt", "/bgt/demo.bgt", false),
        ("/video/lesson_complete_video_2.mp4", "/video/lesson_complete_video_2.mp4", false),
        ("/video/lesson_complete_video_1.mp4", "/video/lesson_complete_video_1.mp4", false),
    ];

    /// <summary>
    /// An exception is logged and goes no further up; whatever follows the failing call within the
    /// same step is skipped.
    /// </summary>
    static void Guard(Action step)
    {
        try { step(); }
        catch (Exception e) { CLog.Ex(tag, Fatal, e); }
    }

    protected override void OnCreated() => Guard(() =>
    {
        if (AppConfig.GetBool("isUseUIBaseMode"))
        {
            CCanvas.SetScreenMatchMode(ScaleMode.Expand);
            CCanvas.m_canvas = Get<Canvas>();
            UiRect[] layers = null;
            UIBase.SetUILayer(CCanvas.m_canvas, ref layers);
        }
        ScreenResolution.SetRealAppropriateResolution();
        APIRequest.resetNativeHeaders();
        ApplicationData.Instance.openReplayKit = AppConfig.GetInt("openReplayKit", 1);
        LittleGameBase.SetIsReplayKitAll(ApplicationData.Instance.openReplayKit);
        CEventManager.Instance.Register("OnStartApp", this, _ => Guard(AppStarted));
        CEventManager.Instance.Register(LocateEvent, this, _ => StartRoutine(startGetGPS()));
        CEventManager.Instance.Register(ReadLocationEvent, this, _ => getLocation());
    });

    /// <summary>
    /// A desktop has no service that tells where an installation came from: whoever hands it out names that in the settings.
    /// </summary>
    static void AppStarted()
    {
        NativeBridgeHelper.onAppStart();
        if (UserHelper.Instance.isLogin)
        {
            GameDataUnUploadManager.Instance.UploadAllGameData();
            WaitingRecordings.Resume();
        }
        // Without the key shareChannel stays as it is, and CommParameterAdapter.SetHeaders asks
        // the native bridge if it is empty. A key with an empty value clears it and hands nothing
        // to the bridge.
        if (!AppConfig.HasKey("install_channel")) return;
        (string channel, string data) = (AppConfig.GetStr("install_channel"), AppConfig.GetStr("install_data"));
        CLog.i(tag, $"Installed through channel={channel} data={data}");
        CommParameterAdapter.shareChannel = channel;
        if (channel != "") NativeBridgeHelper.setOpenInstallData(channel, data);
    }

    protected override void OnEnabled() => Time.TargetFrameRate = AppManager.FramesPerSecond;

    protected override void OnFirstFrame() => Guard(() =>
    {
        if (ApplicationData.Instance.appType == Appersion.StandardEdition) UtilTools.ShowStatusBar();
        // A second try, after the content was renewed, begins with new scripts.
        LuaManager.Instance.Init(!LuaManager.Instance.IsReady);
        // Tested again because Init may leave the manager not ready. The steps below are carried
        // out all the same.
        if (!LuaManager.Instance.IsReady) OfferRepair();
        if (AppConfig.GetBool("isUseCSHotFix")) StgHotFixManage.Instance.StartRun();
        if (!PlatformUtil.isAndroid()) return;
        (string from, string to) = (Platform.PackagedFolder, Platform.DataFolder);
        // The folders are read beforehand and handed in, so the task itself does not touch
        // Platform.
        BackgroundWork.Run(() => Task.Run(() => CopyBuiltIn(from, to)));
    });

    static void OfferRepair() => SystemTipsUI.TipsView("哎呀！", "菜单打不开了，\n把内容重新准备一下就好。", "好的", () =>
    {
        // Clearing comes before the launch screen opens, so that its loading does not begin with
        // the old data.
        MainAssetsManager.ClearABData();
        CSceneManager.OpenScene("AppLaunchScene");
    });

    /// <summary>Beside the menu, which does not wait for it.</summary>
    static void CopyBuiltIn(string packaged, string data)
    {
        foreach ((string from, string to, bool bySize) in builtIn)
        {
            var source = new FileInfo(packaged + from);
            var target = new FileInfo(data + to);
            if (!source.Exists)
            {
                CLog.E(tag, "www.error:" + source.FullName + " is missing");
                continue;
            }
            // Only default.sf2 is compared by size; the others, once there, stay even if the
            // packaged file differs.
            if (target.Exists && !bySize) continue;
            bool isScore = to.EndsWith(".bgt", StringComparison.Ordinal);
            if (isScore) CLog.i(tag, $"des:{target.FullName}\nsrc:{source.FullName}\nbgt www.bytes.Length:{source.Length}");
            // The try sits inside the loop, so a full disk or a refused write costs this file and
            // not the ones after it.
            try
            {
                // Equal length counts as the same file: 900 bytes against a packaged 1000 are
                // replaced, 1000 against 1000 are left.
                if (!target.Exists || target.Length != source.Length) Copy(source, target);
                CLog.i(tag, isScore ? target.FullName : "move bgt to " + target.FullName);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException) { CLog.Ex(tag, Fatal, e); }
        }
    }

    static void Copy(FileInfo source, FileInfo target)
    {
        target.Directory.Create();
        // A second program may be doing the same.
        string part = $"{target.FullName}.{Environment.ProcessId}.tmp";
        // The bytes go to a name of their own first, so a copy cut short does not stand under the
        // target's name. The true overwrites a leftover part.
        source.CopyTo(part, true);
        CFile.PutInPlace(part, target.FullName);
    }
}
