using System.Text.Json.Nodes;
using StgUtils;

namespace StgComm;

/// <summary>
/// What this library asks of the program above it. Set once at start-up, before the first request; a missing hook is skipped.
/// </summary>
public static class CommParameter
{
    /// <summary>Ends in a slash; calls are given relative to it.</summary>
    public static string baseURL;
    /// <summary>Other addresses of the same service, the statistics for example: they too may know who is logged in.</summary>
    public static readonly List<string> serviceUrls = [];
    /// <summary>The service inside this program, and what it wants to hear with a sign-in.</summary>
    public static (string Address, string Key) ownService;
    /// <summary>Carried by requests while nobody is logged in.</summary>
    public static string guestToken = "";

    /// <summary>Adds or replaces headers before every call.</summary>
    public static Action<WebCall> onSetRequestHeaders;
    public static Func<int, bool> onNativeBridgeHelper_requestPermission;
    public static Action<string, object[]> onEventManager_Send;
    public static Action<bool, UserData> onLoginEvent;
    /// <summary>Asks the service whether the login still stands, in the edition that does.</summary>
    public static Action checkLogin;
    public static Action<bool> onNativeBridgeHelper_SetEaseMobSound;
    public static Func<Dictionary<string, string>> onNativeBridgeHelper_getRequestHeaderDict;
    public static Action<string, int> onOpenURL;
    /// <summary>The id of a result and the answer with which the service has taken it.</summary>
    public static Action<string, JsonNode> onResultTaken;
    /// <summary>Title, message, confirm, cancel, answer.</summary>
    public static Action<string, string, string, string, Action<bool>> onNativeBridgeHelper_ShowAlert;

    static CommParameter() => StageEngine.FrameLoop.Beginning += () =>
    {
        (baseURL, guestToken, ownService) = (null, "", default);
        serviceUrls.Clear();
        (onSetRequestHeaders, onNativeBridgeHelper_requestPermission, onEventManager_Send, onLoginEvent) = (null, null, null, null);
        (onNativeBridgeHelper_SetEaseMobSound, onNativeBridgeHelper_getRequestHeaderDict, onOpenURL,
            onNativeBridgeHelper_ShowAlert) = (null, null, null, null);
        (onResultTaken, checkLogin) = (null, null);
    };

    /// <summary>A finger that wanders right, left and right along the upper edge, then to the lower left.</summary>
    public static void SetOpenDeveloperView() => AddDeveloperGate([3, 4, 3, 1], UI_DeveloperPanel.OpenView);

    /// <summary>This path of corners asks for the developers' password. Without one in the settings nothing matches.</summary>
    public static void AddDeveloperGate(int[] path, Action open) => ListenerScreenFingerPos.AddEvent("打开开发者界面", (corners, _) =>
    {
        if (!corners.AsSpan().StartsWith(path)) return;
        SystemTipsUI.InputFieldView(null, "打开开发者界面", "请输入内部开发者密码", "打开", "关闭", (isOpen, text) =>
        {
            if (!isOpen) return;
            string password = AppConfig.GetStr("developer_password", "");
            if (password != "" && string.Equals(text, password, StringComparison.OrdinalIgnoreCase)) open();
            else SystemTipsUI.TipsView("密码错误", "无法打开");
        });
    });
}
