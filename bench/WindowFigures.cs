/*
 * Measures the whole program from outside: how long its start script takes, and how much processor
 * time and memory it uses in a real window. The second Measure leads one app through the menu, a
 * still screen, the minimised state and a busy game, in that order. Run keeps the app going for
 * some seconds and returns its load; calls whose result is dropped let it settle first.
 */
using System.Diagnostics;
using CSAppScripts;
using Desktop;
using SDL;
using StageEngine;

namespace Bench;

/// <summary>What the program takes of a desktop, in a real window and real time, the graphics driver included. Needs a display.</summary>
sealed class WindowFigures : IFigures
{
    const string Name = "in a window", Start = "./run when nothing changed";
    /// <summary>
    /// The label of its row below spells the number out and must be changed with it.
    /// </summary>
    const int BusyGame = 59;

    public void Measure(Table table)
    {
        if (table.Wants(Start) && !OperatingSystem.IsWindows())
        {
            // The first call builds what has changed.
            TimeStart();
            table.Add(Start, TimeStart(), "s", "below 2");
        }
        if (!table.Wants(Name)) return;
        if (OperatingSystem.IsLinux() && Environment.GetEnvironmentVariable("DISPLAY") == null)
        {
            Console.WriteLine($"{Name}: there is no display");
            return;
        }
        string data = Directory.CreateTempSubdirectory("bench").FullName;
        // The app is disposed of when this block ends, before its data folder is deleted.
        try
        {
            using DesktopApp app = new(Options.Read(["--data", data]));
            Measure(table, app);
        }
        finally { Directory.Delete(data, true); }
    }

    static void Measure(Table table, DesktopApp app)
    {
        app.Open();
        Run(app, 8);
        table.Add(Name + ": the menu with its breathing mascot", Run(app, 4).Cores, "cores");
        SceneObject.Find("Zaze").Active = false;
        Run(app, 1);
        table.Add("  a screen on which nothing changes", Run(app, 4).Cores, "cores", "below 0.1");
        // Only the event is sent; the window itself is not asked to shrink.
        Push(SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED);
        Run(app, 1);
        table.Add("  minimised", Run(app, 4).Cores, "cores", "below 0.05");
        Push(SDL_EventType.SDL_EVENT_WINDOW_RESTORED);

        GameCatalog.Open(BusyGame);
        Run(app, 7);
        (double cores, double rate) = Run(app, 5);
        // Processor seconds per second divided by frames per second: 0.9 cores at 60 frames are 15
        // ms. Two full cores at 60 frames give the limit of 33.
        table.Add("  type 59, processor time a frame", cores * 1000 / rate, "ms", "below 33: 60 frames on two cores");
        table.Add("  frames a second", rate, "", "60");
        table.Add("  memory", Environment.WorkingSet / 1048576.0, "MB", "below 400");
    }

    static double TimeStart()
    {
        var watch = Stopwatch.StartNew();
        using Process run = Process.Start(new ProcessStartInfo(Recordings.Root + "/run", "--help") { RedirectStandardOutput = true });
        // Read to the end before waiting, because a process whose output pipe is full would never
        // exit.
        run.StandardOutput.ReadToEnd();
        run.WaitForExit();
        return watch.Elapsed.TotalSeconds;
    }

    static unsafe void Push(SDL_EventType type)
    {
        SDL_Event happening = new() { type = (uint)type };
        // SDL copies the event into its queue, so a pointer to a local variable is enough.
        SDL3.SDL_PushEvent(&happening);
    }

    /// <summary>
    /// Counts the processor time of all threads, so the result can exceed 1: 6 seconds used in 4
    /// make 1.5 cores. The last frame may overrun, so both figures are divided by the time that
    /// really passed.
    /// </summary>
    static (double Cores, double Rate) Run(DesktopApp app, double seconds)
    {
        (TimeSpan used, int frame, var watch) = (Environment.CpuUsage.TotalTime, Time.Frame, Stopwatch.StartNew());
        while (watch.Elapsed.TotalSeconds < seconds) app.RunFrame();
        return ((Environment.CpuUsage.TotalTime - used) / watch.Elapsed, (Time.Frame - frame) / watch.Elapsed.TotalSeconds);
    }
}
