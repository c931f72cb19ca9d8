/*
 * Forwards analytics calls to the host application by method name. All of them go through Tell,
 * which does nothing when there is no host, so callers need no check. StartWithAppKeyAndChannelId
 * also remembers the keys and reports the first resume; that state is reset when
 * FrameLoop.Beginning is raised. The Event overload with a number adds it to the attributes and
 * then uses the plain overload.
 */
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

    static IHost Activity => NativeBridgeHelper.getAndoridInstance();

    /// <summary>
    /// The host matches these names as text, so a misspelt one is not caught by the compiler.
    /// </summary>
    static void Tell(string method, params object[] arguments) => Activity?.Call(method, arguments);

    public static void ProfileSignIn(string userId) => Tell("daskoOnProfileSignIn", userId);
    public static void ProfileSignOff() => Tell("daskoOnProfileSignOff");
    /// <summary>
    /// Passes the keys on without storing them; AppKey and ChannelId are filled only by
    /// StartWithAppKeyAndChannelId.
    /// </summary>
    public static void preInitDaskoAnalytics(string appKey, string channelId) => Tell("daskoPreInitEnv", Activity, appKey, channelId);

    public static void StartWithAppKeyAndChannelId(string appKey, string channelId)
    {
        (AppKey, ChannelId) = (appKey, channelId);
        Tell("daskoInitEnv", Activity, appKey, channelId, "");
        // A repeated start sends the keys to the host again, but the resume is reported only the
        // first time.
        if (hasInit) return;
        hasInit = true;
        onResume();
    }

    public static void onResume() => Tell("daskoOnResume", Activity);
    public static void onPause() => Tell("daskoOnPause", Activity);
    public static void SetLogEnabled(bool value) => Tell("daskoSetLogEnable", value);
    public static void SetLogEncryptEnabled(bool value) => Tell("daskoSetEncryptEnabled", value);
    public static void PageBegin(string pageName) => Tell("daskoOnPageStart", pageName);
    public static void PageEnd(string pageName) => Tell("daskoOnPageEnd", pageName);
    public static void Event(string eventId) => Tell("daskoOnEvent", Activity, eventId ?? "");
    public static void Event(string eventId, string label) => Tell("daskoOnEvent", Activity, eventId ?? "", label ?? "");

    /// <summary>
    /// The host gets a copy, so the caller may change its dictionary afterwards. Null attributes
    /// throw here, unlike in the overload below.
    /// </summary>
    public static void Event(string eventId, Dictionary<string, string> attributes) =>
        Tell("daskoOnEvent", Activity, eventId ?? "", new Dictionary<string, string>(attributes));

    /// <summary>With a number to add up. Counting never disturbs the caller.</summary>
    public static void Event(string eventId, Dictionary<string, string> attributes, int value)
    {
        const string Count = "__ct__";
        attributes ??= [];
        bool hadCount = attributes.ContainsKey(Count);
        // Written without regard to the device's language: a value of 3 travels as "__ct__" = "3".
        attributes[Count] = value.ToString(CultureInfo.InvariantCulture);
        // A failing host is only logged, and the clean-up below still runs.
        try { Event(eventId, attributes); }
        catch (Exception e) { Platform.Log(LogKind.Log, $"The event {eventId} was not counted: {e.Message}"); }
        // Takes the extra key out of the caller's dictionary again. The host keeps it, because the
        // plain overload has sent a copy.
        if (!hadCount) attributes.Remove(Count);
    }
}
