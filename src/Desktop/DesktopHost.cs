using System.Collections.Concurrent;
using System.Globalization;
using System.Text.Json.Nodes;
using CSAppScripts;
using StageEngine;
using StgUtils;
using static SDL.SDL3;

namespace Desktop;

/// <summary>What a phone would do for the app, done with a desktop's means. Whatever is missing here has no effect.</summary>
/// <param name="window">For dialogs; null when nobody is there to answer them.</param>
public sealed unsafe partial class DesktopHost : IHost
{
    const string Yes = "1", No = "0";
    /// <summary>How sharing ended. "Told" shows nothing, since the user was told already what to do next.</summary>
    const string Told = "1", ShareFailed = "2", NotShared = "3";

    static readonly ConcurrentDictionary<nint, Action<string>> asked = new();
    static int lastQuestion;
    static bool isReadingPage;

    // A desktop has neither a lamp nor a status bar; it only remembers how they were set.
    string flashMode;
    int windowFlags;

    readonly GlWindow window;
    readonly Dictionary<string, Func<object[], object>> methods;

    public DesktopHost(GlWindow window)
    {
        this.window = window;
        Platform.AddressOpener = url =>
        {
            if (!SDL_OpenURL(url) && window != null) SystemTipsUI.Toast("没有找到浏览器，打不开这个网页");
        };
        if (window != null)
        {
            Platform.Vibrator = SdlVibration.Pulse;
            Platform.ClipboardReader = () => SDL_GetClipboardText() ?? "";
            Platform.ClipboardWriter = text => SDL_SetClipboardText(text);
        }
        methods = new()
        {
            // Pages
            ["nativeBridge_openURL"] = a => OpenPage(Text(a, 0)),
            ["launchWebBrowse"] = a => OpenPage(Text(a, 0)),
            ["openAppMarket"] = a => OpenPage(Text(a, 0)),
            ["updateApk"] = a => OpenPage(Text(a, 0)),
            ["CopyTextToClipboard"] = a => Platform.Clipboard = Text(a, 0),

            // Files
            ["openPic"] = _ => Pick("onImagePicked", "Pictures", "png;jpg;jpeg;webp;bmp;gif"),
            ["openVideoPic"] = _ => Pick("onVideoPicked", "Videos", "mp4;mov;mkv;webm;avi"),
            ["cropImageUri"] = a => Answer("onImagePicked", Text(a, 0)),
            ["savePhotoAlbum"] = a => SaveTo(Environment.SpecialFolder.MyPictures, a),
            ["saveVideoToPhotoAlbum"] = a => SaveTo(Environment.SpecialFolder.MyVideos, a),
            ["uploadVideo"] = a => Upload(Text(a, 0), Text(a, 1), Text(a, 2)),
            ["stopUpload"] = a => StopUpload(Text(a, 0)),

            // Sharing: the link goes to the clipboard, a file to a place of the user's choice.
            ["share"] = a => File.Exists(Text(a, 0)) ? ShareFile(Text(a, 0)) : ShareLink(Text(a, 0)),
            ["ShareUrl"] = a => ShareLink(Text(a, 0)),
            ["ShareUrlFull"] = a => ShareLink(Text(a, 0)),
            ["shareFile"] = a => ShareFile(Text(a, 0)),
            ["ShareImage"] = a => ShareFile(Text(a, 0)),
            ["isWechatInstalled"] = _ => false,

            // What a user asks for and a desktop lacks is not passed over in silence.
            ["OpenChatWithUID"] = _ => Say("这台设备不能聊天，请用手机联系老师"),
            ["callTelephone"] = a => Say("这台设备不能打电话，请用手机拨打 " + Text(a, 0)),
            ["nativeBridge_openTaobaoItemId"] = _ => Say("这台设备不能打开商店"),

            // Dialogs
            ["showAndroidDialog"] = a => Ask(Text(a, 0), Text(a, 1), Text(a, 2), Text(a, 3)),

            // The device
            ["getRequestHeaderDictStr"] = _ => Headers(),
            ["Camera.open"] = _ => flashMode ??= "off",
            ["Camera.release"] = _ => flashMode = null,
            ["Camera.getFlashMode"] = _ => flashMode,
            ["Camera.setFlashMode"] = a => flashMode = Text(a, 0),
            ["Window.addFlags"] = a => windowFlags |= (int)a[0],
            ["Window.clearFlags"] = a => windowFlags &= ~(int)a[0],
            ["getChannel"] = _ => "desktop",
            ["isDebugBuild"] = _ => AppConfig.isDebug,
            ["isScreenCasting"] = _ => false,
            ["getDefaultScreenSize"] = _ => "1280x720",
            ["getTotalRAM"] = _ => MachineLoad.TotalMemory,
            ["getUsageRAM"] = _ => Environment.WorkingSet,
            ["getAvailableRAM"] = _ => MachineLoad.FreeMemory(),
            ["getCpuUsage"] = _ => MachineLoad.ProcessorUse(),
            ["getAvailableDiskSpace"] = _ => DiskSpace(),
        };
        DesktopControls.AddTo(methods);
        new CameraPipeline().AddTo(methods);
    }

    /// <summary>What a desktop has no use for: push tags, messaging, statistics, a phone's screen.</summary>
    static readonly HashSet<string> leftOut =
    [
        "addTag", "deleteTag", "cleanTag", "setTags", "setUnreadNoticeCount",
        "loginEaseMob", "logoutEaseMob", "setEaseMobSound", "sendTextToTeacher", "sendWorkToTeacher", "openWXApp", "updateUserInfo",
        "daskoPreInitEnv", "daskoInitEnv", "daskoSetEncryptEnabled", "daskoSetLogEnable", "daskoOnEvent", "daskoOnPageStart", "daskoOnPageEnd",
        "daskoOnPause", "daskoOnResume", "daskoOnProfileSignIn", "daskoOnProfileSignOff",
        "adaptXKPDirection", "setScreenResolution", "hasNavigationBar", "hasNotchScreen", "isSEEWOTC02A", "videoProcessUpdateFrame",
        "onLaunchSceneStart", "onAppStart", "getNativeTestType", "native_setCookie", "deleteSelf", "startAudioRecord", "checkAudioRecordStatus",
    ];

    /// <summary>Null also for what is left out.</summary>
    public object Call(string method, object[] arguments)
    {
        if (methods.TryGetValue(method, out Func<object[], object> action)) return action(arguments);
        if (AppConfig.isDebug && !leftOut.Contains(method)) Platform.Log(LogKind.Warning, $"The host has no method '{method}'.");
        return null;
    }

    static string Text(object[] arguments, int index) =>
        index < arguments.Length ? Convert.ToString(arguments[index], CultureInfo.InvariantCulture) : "";

    static object Answer(string message, string text)
    {
        NativeBridgeHelper.Receive(message, text);
        return null;
    }

    static object Say(string text)
    {
        SystemTipsUI.Toast(text);
        return null;
    }

    // Pages

    static object OpenPage(string url)
    {
        isReadingPage = true;
        Platform.OpenAddress(url);
        return null;
    }

    /// <summary>The window has the focus again: a page that was opened has been read.</summary>
    public static void UserIsBack()
    {
        if (!isReadingPage) return;
        isReadingPage = false;
        NativeBridgeHelper.Receive("OnWebViewClosed");
    }

    // The device

    static string Headers() => new JsonObject
    {
        ["platform"] = "1",
        ["build"] = BuildInfo.buildNumStr,
        ["version"] = Platform.AppVersion,
        ["bundle-id"] = Platform.AppId,
        ["device-id"] = Platform.DeviceId,
        ["device-model"] = Platform.DeviceModel,
        ["device-os"] = Platform.SystemText,
        ["os"] = Platform.SystemText,
        ["lang"] = SystemLanguage.Name,
        ["locale"] = "CN",
        ["is-pad"] = PlatformUtil._isIpad ? Yes : No,
    }.ToJsonString();

    static int DiskSpace()
    {
        try { return (int)Math.Min(int.MaxValue, new DriveInfo(Path.GetFullPath(Platform.DataFolder)).AvailableFreeSpace >> 20); }
        catch (Exception e) when (e is IOException or ArgumentException or UnauthorizedAccessException) { return -1; }
    }
}
