using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Text;

namespace CSUtils;

public enum CLogType : byte { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4, ExceptionError = 5 }

public static class TLogType
{
    public const byte Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4, ExceptionError = 5;
}

/// <summary>Where log entries go. May be called from any thread.</summary>
public interface ILog
{
    /// <param name="time">None for entries that the sink is to stamp itself.</param>
    void _SLog(byte type, string tag, string time, string log, LogStack stackTrace, string colorStr);
}

/// <summary>The one front through which everything logs. Without a sink and without listeners an entry vanishes.</summary>
public static class CLog
{
    public static ILog logObj { get; set; }
    public static event Action<byte, string, string, string, LogStack, string> onLogEvent;
    public static Action<CLogType, string, string> onLogUploadEvent;

    /// <summary>Seconds since start-up and frame number, written by the sink's driver on every frame.</summary>
    public static double currTime;
    public static int frameCount;
    public static string currTimeStr => string.Create(System.Globalization.CultureInfo.InvariantCulture, $"{currTime:0.000}_{frameCount}");

    /// <summary>False when an entry would vanish, so that costly messages need not be built.</summary>
    public static bool IsHeard => logObj != null || onLogEvent != null;

    internal static bool IsDevice => CSConfig.isStage3d && !CSConfig.isStage3dEditor;

    public static void Init(ILog log) => logObj = log;

    public static void i(string tag, string msg, bool isShowStackTrace = true, string colorStr = null) =>
        log(TLogType.Log, tag, msg, isShowStackTrace, colorStr);
    public static void W(string tag, string msg, bool isShowStackTrace = false, string colorStr = null) =>
        log(TLogType.Warning, tag, msg, isShowStackTrace, colorStr);
    public static void E(string tag, string msg, bool isShowStackTrace = true, string colorStr = null) =>
        log(TLogType.Error, tag, msg, isShowStackTrace, colorStr);
    public static void I(string tag, string msg, string stackTrace, bool isAddStackTrace = false, string colorStr = null) =>
        LogStackTrace(TLogType.Log, tag, msg, stackTrace, isAddStackTrace, colorStr);

    public static void Ex(string tag, string msg, Exception exception, string colorStr = null) =>
        _FunLog(TLogType.Exception, tag, null, With(msg, exception), LogStack.Of(exception), colorStr);
    public static void Ex(string tag, Exception exception, string colorStr = null) => Ex(tag, "错误", exception, colorStr);
    public static void Ex(string tag, string ex, string colorStr = null) => log(TLogType.Exception, tag, ex, true, colorStr);
    public static void Ex(string tag, string msg, Exception exception, StackTrace lastStackTrace, string colorStr = null)
    {
        LogStack stack = exception == null ? default : GetInfo(exception, "", 0, GetStackTrace("", lastStackTrace));
        _FunLog(TLogType.Exception, tag, null, With(msg, exception), stack, colorStr);
    }

    public static void Ee(string tag, string msg, Exception exception, bool isShowStackTrace = true, string colorStr = null) =>
        _FunLog(TLogType.ExceptionError, tag, null, msg + "__" + exception?.Message, LogStack.Of(exception, isShowStackTrace), colorStr);
    public static void Ee(string tag, Exception exception, bool isShowStackTrace = true, string colorStr = null) =>
        Ee(tag, "", exception, isShowStackTrace, colorStr);
    public static void Ee(string tag, string msg, bool isShowStackTrace = true, string colorStr = null) =>
        log(TLogType.ExceptionError, tag, msg, isShowStackTrace, colorStr);

    public static void log(byte type, string tag, string msg, bool isShowStackTrace = false, string colorStr = null) =>
        _FunLog(type, tag, null, msg, isShowStackTrace ? LogStack.Caller : "", colorStr);

    public static void LogStackTrace(byte type, string tag, string msg, string stackTraceStr, bool isAddStackTrace = false,
        string colorStr = null)
    {
        if (isAddStackTrace && IsHeard) stackTraceStr += LogStack.Caller.Text;
        _FunLog(type, tag, null, msg, stackTraceStr, colorStr);
    }

    /// <summary>Delivers one entry. A failing listener is nobody's concern, a failing sink is the caller's.</summary>
    [MethodImpl(MethodImplOptions.NoInlining)] // stacks are cut at this class
    public static void _FunLog(byte type, string tag, string time, string log, LogStack stackTrace, string colorStr)
    {
        // Any caller may quote an address or an answer, and the pages are uploaded.
        if (IsHeard) log = Secrets.Hide(log);
        logObj?._SLog(type, tag, time, log, stackTrace, colorStr);
        try { onLogEvent?.Invoke(type, tag, time, log, stackTrace, colorStr); }
        catch { }
    }

    public static void LogUpload(CLogType type, string log, string url = "", string colorStr = null) =>
        onLogUploadEvent?.Invoke(type, log, url);

    /// <summary>On a device the platform's plain text; elsewhere one line a frame with its source file.</summary>
    /// <param name="shieldLine">Innermost frames to leave out.</param>
    public static string GetStackTrace(string msg, StackTrace trace = null, int shieldLine = 0, string end = "")
    {
        trace ??= new StackTrace(!IsDevice);
        if (IsDevice) return trace.ToString();

        var text = new StringBuilder(msg);
        if (text.Length > 0) text.Append("\nstackTrace==");
        for (int i = shieldLine; i < trace.FrameCount; i++)
        {
            StackFrame frame = trace.GetFrame(i);
            if (frame.GetFileName() is not { Length: > 0 } file) continue;
            text.Append(frame.GetMethod()?.ToString() ?? "null")
                .Append(" (at ")
                .Append(ShortPath(file))
                .Append(':')
                .Append(frame.GetFileLineNumber())
                .Append(")\n");
        }
        return text.Append('\n').Append(end).ToString();
    }

    public static string GetInfo(Exception exception, string msg = "", int shieldLine = 0, string end = "") =>
        GetStackTrace(msg + "..." + exception.Message, new StackTrace(exception, true), shieldLine, end);

    static string ShortPath(string file)
    {
        file = file.Replace('\\', '/');
        int assets = file.IndexOf("Assets/", StringComparison.Ordinal);
        return assets > 0 ? file[assets..] : file;
    }

    static string With(string msg, Exception exception) => exception == null ? msg : msg + "__" + exception.Message;
}
