using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts.ScriptApi;

/// <summary>The program itself: its state, system messages, and what it hands over to the outside.</summary>
public static class App
{
    public static bool isDebug() => AppConfig.isDebug;
    public static string version() => Platform.AppVersion;
    public static int hour() => DateTime.Now.Hour;
    public static int day() => DateTime.Now.DayOfYear;
    /// <summary>The service runs on this machine, to try the program out.</summary>
    public static bool isLocalService() => Uri.TryCreate(CommParameter.baseURL, UriKind.Absolute, out Uri uri) && uri.IsLoopback;

    /// <summary>A JSON text as tables; nil when it is none.</summary>
    public static JsonNode json(string text) => JsonReading.Parse(text);

    public static void useUI(LuaTable manager) => PanelManager.Init(manager);
    public static void useCoupons(LuaTable manager) => CouponManager.Init(manager);

    public static void toast(string text) => SystemTipsUI.Toast(text);
    /// <summary>Goes after so many seconds; 0 leaves it its usual time.</summary>
    public static void toast(string text, float seconds)
    {
        SystemTipsUI.ToastManager.CToastCard card = SystemTipsUI.Toast(text);
        if (card == null || seconds <= 0) return;
        CDelay end = CDelay.Delay(seconds);
        end.onDelayCallback = _ => card.Death();
        // Its card may carry the next text by then.
        card.onEndEvent += _ => end.isStopDelay = true;
    }
    public static void wait(string text) => SystemTipsUI.WaitOpen(text, EWaitType.e01_rotateBox);
    public static void waitEnd() => SystemTipsUI.WaitClose();
    public static void copy(string text) => NativeBridgeHelper.CopyTextToClipboard(text);

    public static void log(string text) => Platform.Log(LogKind.Log, text, () => "");
    public static void logError(string text) => Platform.Log(LogKind.Warning, text, () => "");

    /// <summary>After so many seconds, however slow the game runs.</summary>
    public static void after(float seconds, LuaFunction function) => Tween.Delay(seconds, () => function.Run()).Unscaled();
}
