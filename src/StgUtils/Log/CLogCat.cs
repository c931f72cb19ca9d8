using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>
/// Where everything that is logged arrives, from any thread: it goes to the log pages and to the engine's console,
/// and the first exceptions of a run are shown.
/// </summary>
public sealed partial class CLogCat : ILog
{
    /// <summary>Preference: the pages of this device are to be uploaded.</summary>
    public const string cIsUploadLogFile = "__isUploadLogFile_";
    /// <summary>Ends each line that this sink writes to the console, so that it does not take its own lines for new ones.</summary>
    const string tagg = "→";
    const int MostPopups = 8, LongestPopup = 600, LongestDeviceInfo = 80;

    static CLogCat _instance;
    static int exPopupCount;

    public sealed class CParameter
    {
        /// <summary>Title, message, button. May be called from any thread.</summary>
        public static Action<string, string, string> onExceptionTips;
        /// <summary>Names the log folder; set when the build stamp is read.</summary>
        public static string versionCodeStr;
        public string ipV4 = "127.0.0.1";
        public volatile bool isSendLog;
        public bool isSaveToLocal = true;
    }

    public readonly CParameter parameter = new();
    public bool isInitEnd { get; private set; }
    public string deviceInfo { get; private set; }
    public static bool isShowTestLog { get; set; }

    public string logCurrSaveDir => CLogTxtSave.saveRootDir;
    public string currLogFilePath => CLogTxtSave.currLogFilePath;
    public string GetCurrNewFilePath(string fileName) => CLogTxtSave.GetCurrNewFilePath(fileName);

    static CLogCat() => FrameLoop.Beginning += () =>
    {
        _instance?.Clear(true);
        ClearAll();
    };

    public static CLogCat GetInstance() => _instance ??= new CLogCat();

    /// <summary>The first thing at start-up.</summary>
    public static void __Init() => GetInstance().Init(true);

    public static void __Init2() => CLogCatMono.GetObj(GetInstance());

    public void Init(bool isRealtimeSave, bool editorIsSaveLog = false, bool isSendLog = false)
    {
        if (isInitEnd) return;
        isInitEnd = true;
        exPopupCount = 0;
        CSConfig.SetStage3d(true, false);
        // The pages lie in a folder of this build.
        CParameter.versionCodeStr = BuildInfo.buildNumStr;

        string device = $"{Platform.AppId}_{Platform.DeviceModel}_{Platform.DeviceName}";
        deviceInfo = device.Length > LongestDeviceInfo ? device[..LongestDeviceInfo] : device;
        if (parameter.isSaveToLocal)
            CLogTxtSave.Init(
                Platform.DataFolder,
                $"logList/currLogList/{CParameter.versionCodeStr}_{Platform.AppVersion}",
                isRealtimeSave,
                "log");
        CLog.Init(this);
        Platform.Logged += OnEngineLog;
        BuildInfo.__Init();
        __Init2();
        CDelay.Delay(ConnectDelay).onDelayCallback = _ => _ConnectTcpServer(isSendLog);
    }

    public void Clear(bool isRemove)
    {
        Platform.Logged -= OnEngineLog;
        tcpConnect2T4L?.CloseConnect();
        tcpConnect2T4L = null;
        if (CLog.logObj == this) CLog.Init(null);
        if (_instance == this) _instance = null;
        CLogTxtSave.ClearAll(isRemove);
    }

    public static void ClearAll() => CLogTxtSave.ClearAll(true);
    public static void BackDelectLogFile() => Task.Run(() => CLogTxtSave.LimiteLogfileNumber(100));

    public void _SLog(byte type, string tag, string time, string log, LogStack stackTrace, string colorStr)
    {
        log ??= "null-log";
        _SendLog(type, tag ?? "", time, log, stackTrace, colorStr);
        StageLog((CLogType)type, tag + "....." + log, stackTrace, colorStr);
    }

    void _SendLog(byte type, string tag, string time, string log, LogStack stackTrace, string colorStr)
    {
        if (string.IsNullOrEmpty(time)) time = CLog.currTimeStr;
        if (parameter.isSendLog) Push(type, tag, time, log, stackTrace, colorStr);
        if (!parameter.isSaveToLocal) return;
        try { CLogTxtSave.AddLog(type, tag, time, log, stackTrace, colorStr); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Console.Error.WriteLine("The log page cannot be written. " + e.Message);
        }
    }

    /// <summary>A line of the app's own log, which this sink has passed on to the engine's console.</summary>
    public static bool IsOwnLine(string text) => text.EndsWith(tagg, StringComparison.Ordinal);

    void OnEngineLog(string text, Func<string> stack, LogKind kind)
    {
        if (IsOwnLine(text)) return;
        text = Secrets.Hide(text);
        string trace = kind is LogKind.Log or LogKind.Warning ? "" : stack();
        _SendLog((byte)kind, "", null, text, trace, null);
        if (kind == LogKind.Exception) CheckErrTips(text + "\n" + trace, true);
    }

    // Information is for the pages; the console shows it to developers only.
    static void StageLog(CLogType type, string text, LogStack stack, string color)
    {
        if (!string.IsNullOrEmpty(color)) text = CString.SetColor(text, color);
        switch (type)
        {
            case CLogType.Log when AppConfig.isDebug: Platform.Log(LogKind.Log, text + tagg); break;
            case CLogType.Warning: Platform.Log(LogKind.Warning, text + tagg, () => stack.Text); break;
            case CLogType.Error when AppConfig.isDebug: Platform.Log(LogKind.Error, text + tagg, () => stack.Text); break;
            case CLogType.Exception:
                CheckErrTips(text + "\n" + stack.Text, true);
                Platform.Log(LogKind.Error, CString.SetColor(text, "bb22ff") + tagg, () => stack.Text);
                break;
            case CLogType.ExceptionError: Platform.Log(LogKind.Error, CString.SetColor(text, "9922ff") + tagg, () => stack.Text); break;
        }
    }

    public static void CheckErrTips(string message, bool isTips)
    {
        if (Interlocked.Increment(ref exPopupCount) > MostPopups) return;
        if (FrameLoop.OnMainThread) Preferences.Set(cIsUploadLogFile, 1);
        if (isTips) ShowTips(message, "知道了", "程序报错了");
    }

    public static void ShowTips(string msg, string comfirm, string title) =>
        CParameter.onExceptionTips?.Invoke(title, msg.Length > LongestPopup ? msg[..LongestPopup] : msg, comfirm);
}

/// <summary>Keeps the logger's time, sends the delayed events that are due, and keeps the log folder small.</summary>
public sealed class CLogCatMono : Component
{
    const float TrimInterval = 120;

    static CLogCatMono _instance;
    CLogCat logCat;
    double nextTrim;

    public static CLogCatMono GetObj(CLogCat logCat)
    {
        if (_instance != null) return _instance;
        _instance = new SceneObject("CLogCat.Mono").Add<CLogCatMono>();
        _instance.logCat = logCat;
        KeepAcrossScenes(_instance.Object);
        return _instance;
    }

    /// <summary>The first address of a developer machine's name.</summary>
    public static string GetIp(string domainName)
    {
        System.Net.IPAddress[] addresses = System.Net.Dns.GetHostAddresses(domainName);
        for (int i = 0; i < addresses.Length; i++) Platform.Log(LogKind.Log, $"域名解析ip_{i}_____{addresses[i]}");
        return addresses[0].ToString();
    }

    protected override void OnCreated() => Stamp();
    /// <summary>Not sooner: what others have to tell when the program quits belongs in the pages.</summary>
    protected override void OnDestroyed() => logCat?.Clear(false);

    protected override void OnFrame()
    {
        Stamp();
        CEventManager.Instance.IUpdate(Time.Now);
        if (logCat is not { parameter.isSaveToLocal: true } || Time.Now < nextTrim) return;
        nextTrim = Time.Now + TrimInterval;
        CLogCat.BackDelectLogFile();
    }

    static void Stamp()
    {
        CLog.currTime = Time.RealNow;
        CLog.frameCount = Time.Frame;
    }
}
