using System.Diagnostics;

namespace Bench;

/// <summary>
/// The whole program as its own process: from the double click to the menu, and
/// closed again at once. Needs a build of the content.
/// </summary>
sealed class AppFigures : IFigures
{
    const string First = "first start to the menu, with its copy of the content", Next = "next start to the menu";

    public void Measure(Table table)
    {
        if (!table.Wants(First) && !table.Wants(Next)) return;
        string data = Directory.CreateTempSubdirectory("bench").FullName;
        try
        {
            Start(data, out double first, out _);
            Start(data, out double next, out long memory);
            table.Add(First, first, "s", "below 6");
            table.Add(Next, next, "s", "below 3");
            table.Add("  memory at most", memory / 1048576.0, "MB", "below 350");
        }
        finally { Directory.Delete(data, true); }
    }

    /// <summary>Half a second of game time, undrawn: the menu stands after a third of it.</summary>
    static void Start(string data, out double seconds, out long memory)
    {
        ProcessStartInfo start = new("dotnet",
        [
            typeof(Desktop.DesktopApp).Assembly.Location, "--fast", "--seconds", "0.5", "--data", data
        ])
        { RedirectStandardError = true };
        long begin = Stopwatch.GetTimestamp();
        using Process program = Process.Start(start);
        memory = 0;
        while (!program.WaitForExit(20))
        {
            program.Refresh();
            try { memory = Math.Max(memory, program.WorkingSet64); }
            catch (InvalidOperationException) { /* It ended just now. */ }
        }
        seconds = Stopwatch.GetElapsedTime(begin).TotalSeconds;
    }
}
