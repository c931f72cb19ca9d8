/*
 * Gives the tests two helpers: a recorder that listens to CLog while an action runs, and a
 * temporary folder that is deleted on disposal.
 */
using CSUtils;

namespace Tests.Foundation;

/// <summary>What the current thread logs while it runs something.</summary>
static class LogLines
{
    public static List<(byte Kind, string Text, string Stack)> During(Action action)
    {
        int thread = Environment.CurrentManagedThreadId;
        List<(byte, string, string)> lines = [];
        void Take(byte kind, string tag, string time, string text, LogStack stack, string color)
        {
            // Tests in other collections may log at the same time, so lines from other threads are
            // dropped. The stack is turned into text here, during the call, and not kept for
            // later.
            if (Environment.CurrentManagedThreadId == thread) lines.Add((kind, text, stack.Text));
        }
        CLog.onLogEvent += Take;
        // Unsubscribes even when the action throws; the event is static and would go on calling
        // Take.
        try { action(); }
        finally { CLog.onLogEvent -= Take; }
        return lines;
    }
}

/// <summary>A folder that goes with the test.</summary>
sealed class TempFolder : IDisposable
{
    /// <summary>
    /// Brought into the form of SafePath, so that tests can compare it with other paths as text.
    /// </summary>
    public string Path { get; } = SafePath.Full(Directory.CreateTempSubdirectory("classroom-").FullName);
    public string this[string name] => Path + "/" + name;
    public void Dispose() => Directory.Delete(Path, true);
}
