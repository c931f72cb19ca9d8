using System.Collections.Concurrent;
using System.Globalization;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text.Json.Nodes;
using CSAdapter;
using CSAppScripts;
using CSGames;
using CSUtils;
using SDL;
using StageEngine;
using StgUtils;
using static SDL.SDL3;

namespace Desktop;

/// <summary>What a phone would do for the app, done with a desktop's means. Whatever is missing here has no effect.</summary>
/// <param name="window">For dialogs; null when nobody is there to answer them.</param>
public sealed unsafe class DesktopHost : IHost
{
    const string Yes = "1", No = "0", Shared = "0", ShareFailed = "2", NotShared = "3";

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

    // Files

    object Pick(string message, string kind, string endings)
    {
        if (window == null) return null;
        nint question = Remember(path => { if (path != null) NativeBridgeHelper.Receive(message, path); });
        // SDL reads the filter until the user has answered.
        SDL_DialogFileFilter* filter = (SDL_DialogFileFilter*)NativeMemory.Alloc((nuint)sizeof(SDL_DialogFileFilter));
        filter->name = (byte*)Marshal.StringToCoTaskMemUTF8(kind);
        filter->pattern = (byte*)Marshal.StringToCoTaskMemUTF8(endings);
        SDL_ShowOpenFileDialog(&Chosen, question, window.Handle, filter, 1, (byte*)null, false);
        return null;
    }

    static nint Remember(Action<string> answer)
    {
        nint question = Interlocked.Increment(ref lastQuestion);
        asked[question] = answer;
        return question;
    }

    /// <summary>On any thread; without a file when the user gave up.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Chosen(nint question, byte** files, int filter)
    {
        string path = files == null ? null : Marshal.PtrToStringUTF8((nint)files[0]);
        // Some desktops answer a cancelled dialog with an empty name.
        if (asked.TryRemove(question, out Action<string> answer)) answer(path == "" ? null : path);
    }

    /// <summary>Into the user's own pictures or films. A computer has no album to look into, so the folder is named.</summary>
    object SaveTo(Environment.SpecialFolder album, object[] arguments)
    {
        string source = Text(arguments, 0), name = AlbumName(Text(arguments, 1));
        // A run that nobody watches leaves the user's own albums alone.
        string albums = window == null ? Platform.DataFolder : Environment.GetFolderPath(album, Environment.SpecialFolderOption.Create);
        string folder = Path.Combine(albums, Platform.ProductName);
        BackgroundWork.Run(() => Task.Run(() =>
        {
            bool isSaved = Copy(source, FreeName(folder, name));
            NativeBridgeHelper.Receive("onSaveFile", isSaved ? Yes : No);
            if (isSaved) FrameLoop.Post(() => Say($"文件在 {Path.GetFileName(albums)}/{Platform.ProductName}"));
        }));
        return null;
    }

    /// <summary>A name that ends with a number, which only makes it unlike others, becomes the date and the game.</summary>
    static string AlbumName(string name)
    {
        string words = Path.GetFileNameWithoutExtension(name).TrimEnd([.. "0123456789._"]);
        if (words == Path.GetFileNameWithoutExtension(name)) return UtilTools.SafeName(name);
        LittleGameBase game = LittleGameBase.activeGamePool.Values.Select(agent => agent.gameObj).FirstOrDefault(game => game != null);
        string title = game != null ? game.baseData.material_name : words != "" ? words : ResultData.Instance.staveName;
        string date = DateTime.Now.ToString("yyyy-MM-dd HH.mm", CultureInfo.InvariantCulture);
        return UtilTools.SafeName($"{date} {title}".Trim() + Path.GetExtension(name));
    }

    /// <summary>An album keeps what it has: games use the same name again for the next picture.</summary>
    static string FreeName(string folder, string name)
    {
        string path = Path.Combine(folder, name);
        for (int i = 2; File.Exists(path); i++)
            path = Path.Combine(folder, $"{Path.GetFileNameWithoutExtension(name)} ({i}){Path.GetExtension(name)}");
        return path;
    }

    static bool Copy(string from, string to)
    {
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(to));
            File.Copy(from, to, true);
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or ArgumentException)
        {
            CLog.Ee("DesktopHost", $"{from} could not be copied to {to}", e);
            return false;
        }
    }

    static object Upload(string file, string key, string token)
    {
        string address = AppConfig.GetStr("upload_url", CommParameterAdapter.LocalService + "/storage");
        // The last hundredth is the storage's answer.
        void Progress(float sent) =>
            NativeBridgeHelper.Receive("onQiniuUploadProgress", FormattableString.Invariant($"{file}▅{Math.Min(sent, 0.99f)}"));
        void End(bool isStored) => NativeBridgeHelper.Receive("onQiniuUploadCallback", $"{file}▅{(isStored ? Yes : No)}");
        try
        {
            if (!WebCall.IsSafeSource(address)) throw new InvalidOperationException("Files are sent over https only, not to " + address);
            WebCall call = new("POST", address) { Timeout = 60 };
            // After a lost answer the same file comes again.
            call.Headers["Idempotency-Key"] = key;
            call.Form.Add(new("key", key));
            call.Form.Add(new("token", token));
            call.Files.Add(new("file", Path.GetFileName(file), "application/octet-stream", null) { Path = file, Sent = Progress });
            call.Send(done => End(done.IsSuccess && JsonReading.Parse(done.Text).Int("error", -1) == 0));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or InvalidOperationException)
        {
            CLog.Ee("DesktopHost", "The upload could not begin", e);
            End(false);
        }
        return null;
    }

    // Sharing

    static object ShareLink(string url)
    {
        Platform.Clipboard = url;
        SystemTipsUI.Toast("链接已复制");
        return Answer("onShared", Shared);
    }

    object ShareFile(string file)
    {
        if (window == null) return Answer("onShared", NotShared);
        nint question = Remember(path =>
            NativeBridgeHelper.Receive(
                "onShared",
                path == null ? NotShared
                    : Copy(file, path) ? Shared
                    : ShareFailed));
        fixed (byte* name = System.Text.Encoding.UTF8.GetBytes(Path.GetFileName(file) + '\0')) SDL_ShowSaveFileDialog(
            &Chosen, question, window.Handle, null, 0, name);
        return null;
    }

    static object Ask(string title, string message, string ok, string cancel)
    {
        if (cancel == "") SystemTipsUI.TipsView(title, message, ok, () => Answer("onAlertCallback", Yes));
        else SystemTipsUI.TipsView2(title, message, ok, cancel, isYes => Answer("onAlertCallback", isYes ? Yes : No));
        return null;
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
