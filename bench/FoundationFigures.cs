/*
 * Measures how fast log lines get to disk and how fast a configuration value is read. For the
 * first, Measure starts CLogTxtSave on a temporary folder and gives CLog a PageSink that passes
 * the lines on to it; Log then measures once without and once with stacks. Both are static, so
 * they are reset before the folder is deleted.
 */
using System.Diagnostics;
using CSUtils;

namespace Bench;

sealed class FoundationFigures : IFigures
{
    sealed class PageSink : ILog
    {
        /// <summary>
        /// A line that comes without a time gets the current one of CLog.
        /// </summary>
        public void _SLog(byte type, string tag, string time, string log, LogStack stackTrace, string colorStr) =>
            CLogTxtSave.AddLog(type, tag, time ?? CLog.currTimeStr, log, stackTrace, colorStr);
    }

    public void Measure(Table table)
    {
        const string lines = "log lines into a file-writing sink", reads = "configuration reads nobody listens to";
        if (table.Wants(lines))
        {
            string folder = Directory.CreateTempSubdirectory("classroom-bench-").FullName;
            CSConfig.SetStage3d(true, false);
            CLogTxtSave.Init(folder, "log", true);
            CLog.Init(new PageSink());
            Log(table, lines + ", without a stack", false);
            Log(table, lines + ", each with its stack", true);
            // The sink goes first, so that no later line reaches the writer while it is cleared.
            CLog.Init(null);
            CLogTxtSave.ClearAll();
            Directory.Delete(folder, true);
        }
        if (table.Wants(reads))
        {
            CSConfig.RegisterData("volume", "5");
            const int count = 1_000_000;
            long start = Stopwatch.GetTimestamp();
            for (int i = 0; i < count; i++) CSConfig.GetInt("volume");
            table.Add(reads, count / Stopwatch.GetElapsedTime(start).TotalSeconds / 1e6, "million a second", "above 5");
        }
    }

    static void Log(Table table, string name, bool withStack)
    {
        const int count = 100_000;
        // Warming lines are saved before the clock starts, or their writing would count in the
        // rate.
        for (int i = 0; i < 20_000; i++) CLog.i("Bench", "warming up", withStack);
        CLogTxtSave.SaveAllLogData();

        var waits = new double[count];
        long start = Stopwatch.GetTimestamp();
        for (int i = 0; i < count; i++)
        {
            long before = Stopwatch.GetTimestamp();
            CLog.i("Bench", "a line of ordinary length about something that has happened", withStack);
            waits[i] = Stopwatch.GetElapsedTime(before).TotalMicroseconds;
        }
        // Saves what is still waiting before the clock is read, so the rate covers the writing,
        // while the waits hold only the calls.
        CLogTxtSave.SaveAllLogData();
        table.Add(name, count / Stopwatch.GetElapsedTime(start).TotalSeconds, "a second", "all on disk, above 100,000");
        Array.Sort(waits);
        table.Add("  time of the caller for a line", waits[count / 2], "microseconds", "below 10");
    }
}
