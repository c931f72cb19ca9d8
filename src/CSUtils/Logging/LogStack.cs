using System.Collections.Concurrent;
using System.Diagnostics;
using System.Reflection;
using System.Text;

namespace CSUtils;

/// <summary>
/// The stack text of a log entry. Most entries ask for one and hardly anybody reads it, so nothing is looked up before
/// <see cref="Text"/> is read. A sink that reads it later, or on another thread, takes <see cref="Keep"/> along.
/// </summary>
public readonly struct LogStack
{
    static readonly object running = new();
    static readonly ConcurrentDictionary<MethodBase, string> lines = new();

    readonly object source;
    readonly bool withCaller;

    LogStack(object source, bool withCaller = false) { this.source = source; this.withCaller = withCaller; }

    /// <summary>The stack of the code that is logging now.</summary>
    public static LogStack Caller => new(running);

    /// <summary>Where the exception came from, followed by who is logging it.</summary>
    public static LogStack Of(Exception exception, bool withCaller = false) => exception == null ? default : new(exception, withCaller);

    public static implicit operator LogStack(string text) => new(text);

    public bool IsEmpty => source is null or "";

    public string Text => source switch
    {
        null => null,
        string text => text,
        StackTrace trace => Write(trace),
        Exception e => CLog.GetInfo(e, "", 0, withCaller ? Write(Walk()) : ""),
        _ => Write(Walk()),
    };

    /// <summary>The same stack, readable after the log call has returned.</summary>
    public LogStack Keep() => source == running ? new(Walk()) : withCaller ? new(Text) : this;

    public override string ToString() => Text ?? "";

    static StackTrace Walk() => new(!CLog.IsDevice);

    static string Write(StackTrace trace)
    {
        int first = FirstCaller(trace);
        if (!CLog.IsDevice) return CLog.GetStackTrace("", trace, first);

        var text = new StringBuilder();
        for (int i = first; i < trace.FrameCount; i++)
        {
            StackFrame frame = trace.GetFrame(i);
            if (frame.GetMethod() is not { } method) continue;
            if (!lines.TryGetValue(method, out string line)) lines[method] = line = new StackTrace(frame).ToString();
            text.Append(line);
        }
        return text.ToString();
    }

    // The innermost frames belong to the sink, then come those of the log, in a number that depends on what was inlined.
    static int FirstCaller(StackTrace trace)
    {
        int i = 0;
        while (i < trace.FrameCount && !IsLog(trace.GetFrame(i))) i++;
        while (i < trace.FrameCount && IsLog(trace.GetFrame(i))) i++;
        return i < trace.FrameCount ? i : 0;
    }

    static bool IsLog(StackFrame frame) => frame.GetMethod()?.DeclaringType == typeof(CLog);
}
