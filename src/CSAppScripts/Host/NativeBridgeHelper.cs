/*
 * Links the app with its native host in both directions. Outward calls use Tell, which expects no
 * answer, or Ask, which falls back to a given value without a host or when the answer has the
 * wrong type. Inward messages enter through Receive, which looks the name up in a table and posts
 * its handler to the frame loop; there it runs on the one Instance and raises an event or calls a
 * stored delegate. Begin empties the static slots when the frame loop begins, so the host and
 * those callbacks must be set after that.
 */
using System.Globalization;
using System.Runtime.InteropServices;
using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>The one way from the app to its host and back. Without a host every question has a fixed answer.</summary>
public sealed partial class NativeBridgeHelper : Component
{
    const string tag = "NativeBridgeHelper", Fault = "错误";

    public delegate void NativeCallback(string content);

    static NativeBridgeHelper _instance;
    /// <summary>
    /// The messages that Receive accepts. A new one needs an entry here besides its method, or
    /// Receive throws.
    /// </summary>
    static readonly Dictionary<string, Action<NativeBridgeHelper, string>> messages = new()
    {
        ["onImagePicked"] = (b, t) => b.onImagePicked(t),
        ["onVideoPicked"] = (b, t) => b.onVideoPicked(t),
        ["onPictureUrl"] = (b, t) => b.onPictureUrl(t),
        ["openStage"] = (b, t) => b.openStage(t),
        ["readNotice"] = (b, t) => b.readNotice(t),
        ["onGetMessageCount"] = (b, t) => b.onGetMessageCount(t),
        ["onMessageClick"] = (b, t) => b.onMessageClick(t),
        ["onShared"] = (b, t) => b.onShared(t),
        ["onAlertCallback"] = (b, t) => b.onAlertCallback(t),
        ["onDownloadApkProgress"] = (b, t) => b.onDownloadApkProgress(t),
        ["onQiniuUploadCallback"] = (b, t) => b.onQiniuUploadCallback(t),
        ["onQiniuUploadProgress"] = (b, t) => b.onQiniuUploadProgress(t),
        ["onSaveFile"] = (b, t) => b.onSaveFile(t),
        ["OnWebViewClosed"] = (b, _) => b.OnWebViewClosed(),
        ["setEmChatConnectConflictFlag"] = (b, t) => b.setEmChatConnectConflictFlag(t),
        ["setHTTPProxy"] = (b, t) => b.setHTTPProxy(t),
        ["setConfigurationChanged"] = (b, t) => b.setConfigurationChanged(t),
    };

    /// <summary>
    /// Being explicit, this constructor runs before the first use of any static member, so even
    /// setting Host has already subscribed Begin.
    /// </summary>
    static NativeBridgeHelper()
    {
        FrameLoop.Beginning += Begin;
        ScreenResolution.onSetScreenOrientationEvent = SetScreenOrientation;
    }

    static void Begin()
    {
        // Static state would otherwise carry over from one beginning to the next. The instance and
        // its own fields, such as onImagePickedCallback, are not reset here.
        Host = null;
        onAlertClickCallBack = null;
        saveFileCallback = null;
        webViewCloseAction = null;
        (onEndCallback, onProgress) = (null, null);
        mChannel = "";
        buildMode = -1;
        recordingScreenSize = default;
        CUploadData.filePath_uploadDic.Clear();
        ScreenResolution.onSetScreenOrientationEvent = SetScreenOrientation;
    }

    /// <summary>Installed by the program before the app starts.</summary>
    public static IHost Host { get; set; }

    /// <summary>
    /// Picked paths are handed to these. They belong to the instance, so they last until somebody
    /// replaces them.
    /// </summary>
    public NativeCallback onImagePickedCallback, onVideoPickedCallback;
    /// <summary>A recording of the camera has ended: "1" when the film exists.</summary>
    public NativeCallback onAndroidRecordFinish;
    public NativeCallback onComposSuccessCallback, onComposeFailedCallback, onComposeProgressCallback;
    public int messageCount, noticeCount;

    public static Action<bool> onAlertClickCallBack;
    public static Action<string> saveFileCallback;
    public static Action webViewCloseAction;
    /// <summary>Slots for the scripts' own use.</summary>
    public static Action<string, bool, string> onEndCallback;
    public static Action<string, float> onProgress;

    public static NativeBridgeHelper Instance
    {
        get
        {
            // Created on first use and kept across scenes, so that messages find the same object,
            // and the callbacks set on it, after a change of scene.
            if (_instance != null) return _instance;
            var o = new SceneObject("NativeBridgeHelper");
            KeepAcrossScenes(o);
            return _instance = o.Add<NativeBridgeHelper>();
        }
    }

    public void init()
    {
        // Call it once the host is set: the last step also tells the host the saved recording
        // size, and without a host that message is dropped.
        messageCount = 0;
        LogFileShare.onNativeBridgeHelper_requestPermission = requestPermission;
        LogFileShare.onNativeBridgeHelper_shareFile = shareFile;
        init_RecordingScreenSize();
    }

    // To the host

    static bool HasHost => Host != null && PlatformUtil.isAndroid();

    static void Tell(string method, params object[] arguments)
    {
        // Without a host, or on another platform than Android, the call is dropped silently, so
        // callers need no check of their own.
        if (HasHost) Host.Call(method, arguments);
    }

    static T Ask<T>(T withoutHost, string method, params object[] arguments)
    {
        if (!HasHost) return withoutHost;
        object answer = Host.Call(method, arguments);
        // The type must fit exactly, as a boxed value is not converted: a host that answers a long
        // question with an int 5 gets the fallback used instead. Choose the type of the first
        // argument to match what the host returns.
        if (answer is T fitting) return fitting;
        // A null answer yields the fallback without a warning; a wrong type is reported in debug
        // mode alone.
        if (answer != null && AppConfig.isDebug)
            Platform.Log(LogKind.Warning,
                $"The host answers {method} with {answer.GetType().Name} in place of {typeof(T).Name}, so {withoutHost} counts.");
        return withoutHost;
    }

    public static IHost getAndoridInstance() => Host;

    /// <summary>For native callees: the text with a zero behind it, until <see cref="freePtr"/>. 0 for an empty one.</summary>
    public static nint stringToPtr(string text) => string.IsNullOrEmpty(text) ? 0 : Marshal.StringToHGlobalAnsi(text);

    /// <summary>
    /// Takes what stringToPtr returned, once per pointer. The 0 for an empty text may be passed
    /// too, as FreeHGlobal ignores it.
    /// </summary>
    public static void freePtr(nint pointer) => Marshal.FreeHGlobal(pointer);

    public static void onLaunchSceneStart() => Tell("onLaunchSceneStart");
    public static void onAppStart() => Tell("onAppStart");

    /// <summary>What the host wants in every web request.</summary>
    public static Dictionary<string, string> getRequestHeaderDict()
    {
        string text = Ask<string>(null, "getRequestHeaderDictStr");
        if (string.IsNullOrEmpty(text)) return [];
        Platform.Log(LogKind.Log, "headers " + Secrets.Hide(text));
        // JSON that is not an object gives an empty dictionary, so callers never receive null.
        return (JsonReading.Parse(text) as JsonObject)?.ToDictionary(h => h.Key, h => h.Value.AsText()) ?? [];
    }

    public static Dictionary<string, string> resetNativeHeaders()
    {
        Platform.Log(LogKind.Log, "resetNativeHeaders ");
        return getRequestHeaderDict();
    }

    // From the host

    /// <summary>
    /// From any thread: a message with at most one text. It arrives on a later frame, never inside the call that caused it.
    /// </summary>
    public static void Receive(string message, string text = "")
    {
        // Looked up before posting, so that an unknown name fails in the sender's own call and not
        // on some later frame.
        if (!messages.TryGetValue(message, out var handler)) throw new ArgumentException($"The app takes no message '{message}'.");
        // Instance is read inside the posted action, so the scene object is created on the frame
        // loop and not on the host's thread.
        FrameLoop.Post(() => handler(Instance, text));
    }

    static void Guard(Action action)
    {
        // Used around callbacks from outside: an exception ends up in the log and goes no further,
        // so one failing callback does not disturb the frame loop.
        try { action(); }
        catch (Exception e) { CLog.Ex(Fault, e); }
    }

    static void Hand(string name, NativeCallback callback, string path)
    {
        Platform.Log(LogKind.Log, $"{name} {path}");
        if (callback == null) Platform.Log(LogKind.Log, name + "Callback is null ");
        else Guard(() => callback(path));
    }

    public void onImagePicked(string path) => Hand("onImagePicked", onImagePickedCallback, path);
    public void onVideoPicked(string path) => Hand("onVideoPicked", onVideoPickedCallback, path);

    public void openStage(string data)
    {
        CLog.E(tag, data);
        CEventManager.Instance.Send("ONURLCALL", data);
    }

    public void readNotice(string count)
    {
        ApplicationData.Instance.unreadNoticeCount = 0;
        CEventManager.Instance.Send(nameof(AIEventType.OnGetMessage), count);
    }

    public void onGetMessageCount(string count)
    {
        // Text that is no number leaves the last count standing and raises no event.
        if (!int.TryParse(count, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out int number)) return;
        messageCount = number;
        CEventManager.Instance.Send(nameof(AIEventType.OnGetMessage), messageCount);
    }

    /// <summary>True exactly for "1".</summary>
    public void onAlertCallback(string answer)
    {
        // The slot keeps its action after the answer, until ShowAlert or Begin replaces it.
        if (onAlertClickCallBack != null) Guard(() => onAlertClickCallBack(answer == "1"));
    }

    public void onDownloadApkProgress(string percent)
    {
        // Percentages outside 0 to 100 and unreadable texts are dropped, so listeners can rely on
        // that range.
        if (int.TryParse(percent, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out int value) && value is >= 0 and <= 100)
            CEventManager.Instance.Send(nameof(AIEventType.OnDownloadAppProgress), value);
    }

    public void onSaveFile(string result)
    {
        if (saveFileCallback == null) return;
        Platform.Log(LogKind.Log, "onSaveFile_________________________" + result);
        Guard(() => saveFileCallback(result));
    }

    public void OnWebViewClosed()
    {
        // Taken out before it runs: the action may itself call OpenUrlWithCallback, and clearing
        // the slot afterwards would wipe the new action.
        Action action = webViewCloseAction;
        webViewCloseAction = null;
        action?.Invoke();
    }

    public void setEmChatConnectConflictFlag(string flag)
    {
        Platform.Log(LogKind.Log, "setEmChatConnectConflictFlag______" + flag);
        // Only "true" during a login counts as being kicked out. Anything else writes 0 below and
        // so clears an earlier flag.
        bool isKicked = flag == "true" && UserHelper.Instance.isLogin;
        if (isKicked) CEventManager.Instance.Send("KickOut");
        Preferences.Set("connect_conflict_flag", isKicked ? 1 : 0);
    }

    /// <summary>For all later web calls; an empty text for none.</summary>
    public void setHTTPProxy(string url)
    {
        // What stands before the host is a name and a password.
        CLog.E(tag, "setHTTPProxy = " + url?[(url.LastIndexOf('@') + 1)..]);
        // A refused address is only logged; nothing goes back to the host.
        if (!AppProxy.Use(url)) CLog.E(tag, "That is no proxy's address.");
    }

    public void onPictureUrl(string uri) => sendUrl2Android(uri);

    public void setConfigurationChanged(string orientation)
    {
        CLog.E(tag, "setConfigurationChanged..系统返回的横竖屏回调......." + orientation);
        // 1 is passed on as 1 and any other number as 3, so "2" gives 3. A text that is no number
        // changes nothing.
        if (int.TryParse(orientation.Trim(), out int value)) ScreenResolution.SystemOrientationCallback(value == 1 ? 1 : 3);
    }
}
