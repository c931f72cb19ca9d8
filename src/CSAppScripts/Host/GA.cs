using System.Globalization;
using StageEngine;

namespace CSAppScripts;

/// <summary>Counts events and pages for the host's analytics, if it has any.</summary>
public static class GA
{
    static bool hasInit;

    static GA() => FrameLoop.Beginning += () =>
    {
        hasInit = false;
        AppKey = ChannelId = null;
    };

    public static string AppKey { get; private set; }
    public static string ChannelId { get; private set; }

    static void Tell(string method, params object[] arguments) => NativeBridgeHelper.Host?.Call(method, arguments);

    public static void ProfileSignIn(string userId) => Tell("daskoOnProfileSignIn", userId);
    public static void ProfileSignOff() => Tell("daskoOnProfileSignOff");
    public static void preInitDaskoAnalytics(string appKey, string channelId) => Tell("daskoPreInitEnv", appKey, channelId);

    public static void StartWithAppKeyAndChannelId(string appKey, string channelId)
    {
        (AppKey, ChannelId) = (appKey, channelId);
        Tell("daskoInitEnv", appKey, channelId, "");
        if (hasInit) return;
        hasInit = true;
        onResume();
    }

    public static void onResume() => Tell("daskoOnResume");
    public static void onPause() => Tell("daskoOnPause");
    public static void SetLogEnabled(bool value) => Tell("daskoSetLogEnable", value);
    public static void SetLogEncryptEnabled(bool value) => Tell("daskoSetEncryptEnabled", value);
    public static void PageBegin(string pageName) => Tell("daskoOnPageStart", pageName);
    public static void PageEnd(string pageName) => Tell("daskoOnPageEnd", pageName);
    public static void Event(string eventId) => Tell("daskoOnEvent", eventId ?? "");
    public static void Event(string eventId, string label) => Tell("daskoOnEvent", eventId ?? "", label ?? "");
    public static void Event(string eventId, Dictionary<string, string> attributes) => Tell("daskoOnEvent", eventId ?? "", attributes);

    public static void Event(string eventId, Dictionary<string, string> attributes, int value) =>
        Event(eventId, new Dictionary<string, string>(attributes ?? []) { ["__ct__"] = value.ToString(CultureInfo.InvariantCulture) });
}
