using System.Text;
using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>Sent by name.</summary>
public enum LogTrackerType { Default = 0, DownloadError = 1, NetworkError = 4, LoginError = 5, Exception = 6 }

/// <summary>
/// Reports single error lines to a web log service, one GET each, and waits for no answer. Lines may come from any thread.
/// Nothing is sent unless the setting "LogTracker_serviceAddr" names the service: a host, or a whole address.
/// </summary>
public static class LogTracker
{
    const string tag = "LogTracker", DefaultStore = "zentari";
    const string Reserved = "@&;:<>=?\"'/\\!#%+$,{}|^[]`";

    public static string project = "harvoke", logstore = DefaultStore, serviceAddr = "";
    public static bool logEnable = true;

    static readonly Lock gate = new();
    static string lastLog, baseInfo = "";
    static bool isSetUp;

    static LogTracker() => FrameLoop.Beginning += () =>
    {
        CLog.onLogEvent -= OnEntry;
        AppDomain.CurrentDomain.UnhandledException -= OnUncaught;
        CLog.onLogUploadEvent = null;
        (logstore, serviceAddr, logEnable) = (DefaultStore, "", true);
        (lastLog, baseInfo, isSetUp) = (null, "", false);
    };

    public static void Init()
    {
        SetUp();
        logstore = AppConfig.GetStr("LogTracker_logstore", DefaultStore);
        serviceAddr = AppConfig.GetStr("LogTracker_serviceAddr", "");
        if (serviceAddr != "" && !WebCall.IsSafeSource(Service)) CLog.W(tag, "LogTracker_serviceAddr must use https; nothing is sent.");
    }

    static string Service => serviceAddr.Contains("://") ? serviceAddr.TrimEnd('/') : $"https://{project}.{serviceAddr}";

    static void SetUp()
    {
        if (isSetUp) return;
        isSetUp = true;
        CLog.onLogEvent += OnEntry;
        AppDomain.CurrentDomain.UnhandledException += OnUncaught;
        CLog.onLogUploadEvent = (kind, text, url) =>
            LogWithURL(url, text, kind == CLogType.Error ? LogTrackerType.DownloadError : LogTrackerType.Default);
        BuildBaseInfo();
        CLog.E(tag, $"基本信息..(app打开类型={BuildInfo.appOpenTypeStr})...Screen==({Platform.ScreenWidth}X{Platform.ScreenHeight})"
            + $"...主线程ID={Environment.CurrentManagedThreadId}......{Platform.DataFolder}");
    }

    static void OnEntry(byte kind, string tag, string time, string text, LogStack stack, string color)
    {
        if (kind is TLogType.Exception or TLogType.ExceptionError && IsOn) LogException(text, stack.Text);
    }

    // The process ends after this, so the line has to leave now.
    static void OnUncaught(object source, UnhandledExceptionEventArgs report) =>
        Call(LogTrackerType.Exception, source?.ToString(), null, report.ExceptionObject?.ToString())?.SendAndWait();

    /// <summary>Takes the user and the device anew; main thread.</summary>
    public static void ResetBaseInfo()
    {
        if (isSetUp) BuildBaseInfo();
        else SetUp();
    }

    static void BuildBaseInfo()
    {
        UserHelper user = UserHelper.Instance;
        string info = $"&UID={user.UID}&Phone={user.TELPHONE}"
            + Pair("Device_Model", Platform.DeviceModel)
            + Pair("Device_Name", Platform.DeviceName)
            + Pair("Version", Platform.AppVersion)
            + Pair("SyetemVersion", Platform.SystemText)
            + PairIfAny("Locale", APIRequest.getLocale())
            + $"&bundleId={Platform.AppId}&app_open_type={(int)BuildInfo.appOpenType}&buildTime={BuildInfo.Instance.getStageBuildTime}";
        lock (gate) baseInfo = info;
        CLog.E(tag, "基础信息___" + Secrets.Hide(System.Net.WebUtility.UrlDecode(info)), false);
    }

    public static void Log(string logString, LogTrackerType type = LogTrackerType.Default) => LogBase(type, logString, null, null);

    public static void LogWithURL(string url, string logString, LogTrackerType type = LogTrackerType.Default) =>
        LogBase(type, logString, url, null);

    public static void LogException(string logMessage, string StackTrace, string url = "") =>
        LogBase(LogTrackerType.Exception, logMessage, url, StackTrace);

    /// <summary>For the developers' console only; never sent.</summary>
    public static void NSLog(string log)
    {
        if (AppConfig.isDebug) Platform.Log(LogKind.Log, log);
    }

    static bool IsOn => logEnable && serviceAddr != "" && WebCall.IsWebAddress(Service) && WebCall.IsSafeSource(Service);

    static void LogBase(LogTrackerType type, string logString, string url, string stackTrace) =>
        Call(type, logString, url, stackTrace)?.Send(null);

    /// <summary>Null when nothing is to be sent: the tracker is off, or the line is the same as the last.</summary>
    static WebCall Call(LogTrackerType type, string logString, string url, string stackTrace)
    {
        if (!IsOn) return null;

        string head = Pair("Type", type.ToString()) + Pair("Message", Secrets.Hide(logString));
        string tail = PairIfAny("URL", Secrets.Hide(url)) + PairIfAny("StackTrace", Secrets.Hide(stackTrace));
        lock (gate)
        {
            string query = head + baseInfo + tail;
            if (query == lastLog) return null;
            lastLog = query;
            return new WebCall("GET", $"{Service}/logstores/{logstore}/track?APIVersion=0.6.0{query}");
        }
    }

    static string PairIfAny(string key, string value) => string.IsNullOrEmpty(value) ? "" : Pair(key, value);

    static string Pair(string key, string value)
    {
        var pair = new StringBuilder($"&{key}=");
        foreach (byte b in Encoding.UTF8.GetBytes(value ?? ""))
        {
            if (b == ' ') pair.Append('+');
            else if (b is < 32 or > 126 || Reserved.Contains((char)b)) pair.Append($"%{b:x2}");
            else pair.Append((char)b);
        }
        return pair.ToString();
    }
}
