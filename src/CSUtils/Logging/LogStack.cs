using System.Collections.Concurrent;
using System.Diagnostics;
using System.Reflection;

namespace CSUtils;

/// <summary>
/// The stack text of a log entry. Most entries ask for one and hardly anybody reads it, so nothing is looked up before
/// <see cref="Text"/> is read. A sink that reads it later, or on another thread, takes <see cref="Keep"/> along.
/// </summary>
public readonly struct LogStack
{
    static readonly object running = new();
    static readonly ConcurrentDictionary<MethodBase, Line> lines = new();

    /// <summary>What a method is in a stack: as text, and as the log pages show it.</summary>
    sealed record Line(string Text, string Folded);

    // A text, the lines of one, an exception, or the mark for the stack that is running now.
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
        Line[] kept => string.Concat(kept.Select(line => line?.Text)),
        Exception e => CLog.GetInfo(e, "", 0, withCaller ? Caller.Text : ""),
        _ => Walk().Text,
    };

    /// <summary>Writes it in the one line that a log page has for it.</summary>
    internal void WriteFolded(TextWriter page)
    {
        if (source is Line[] kept) foreach (Line line in kept) page.Write(line?.Folded);
        else page.Write(LogPage.Folded(Text));
    }

    /// <summary>The same stack, readable after the log call has returned.</summary>
    public LogStack Keep() => source == running ? Walk() : withCaller ? new(Text) : this;

    public override string ToString() => Text ?? "";

    static LogStack Walk()
    {
        var trace = new StackTrace(!CLog.IsDevice);
        int first = FirstCaller(trace);
        if (!CLog.IsDevice) return CLog.GetStackTrace("", trace, first);

        // A trace is a large object; a line for each method, made once, is all that has to be kept of it.
        var text = new Line[trace.FrameCount - first];
        for (int i = 0; i < text.Length; i++)
        {
            StackFrame frame = trace.GetFrame(first + i);
            if (frame.GetMethod() is not { } method) continue;
            if (!lines.TryGetValue(method, out text[i])) lines[method] = text[i] = LineOf(frame);
        }
        return new(text);
    }

    static Line LineOf(StackFrame frame)
    {
        string text = new StackTrace(frame).ToString();
        return new(text, LogPage.Folded(text));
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
