/*
 * Runs the desktop program inside this process and measures the opening of a puzzle, its frames,
 * and frames with two moving hands. FromTheMenu gives each measurement an app of its own with an
 * empty data folder, brought as far as the menu. Nothing goes on by itself here: Until runs frames
 * until a condition holds, such as a scene in front or a component that has appeared. The
 * measuring methods open a game by its number and wait for it in this way.
 */
using System.Diagnostics;
using CSAppScripts;
using CSGames;
using Desktop;
using StageEngine;
using StgComm;

namespace Bench;

/// <summary>A game opened from the menu, its files on the device, and played. Needs a build of the content.</summary>
sealed class GameFigures : IFigures
{
    const string Opening = "open the puzzle from the menu, until it runs", Frame = "frame of the running puzzle, undrawn";
    const string Hands = "frame with both 3D hands moving: processor time outside the driver";
    const int Puzzle = 44, Fingering = 111;

    public void Measure(Table table)
    {
        // Both rows share one app, since the frame is measured in the puzzle that the last opening
        // leaves running.
        if (table.Wants(Opening) || table.Wants(Frame)) FromTheMenu(app => MeasurePuzzle(table, app));
        if (table.Wants(Hands)) FromTheMenu(app => MeasureHands(table, app));
    }

    static void FromTheMenu(Action<DesktopApp> measure)
    {
        string data = Directory.CreateTempSubdirectory("bench").FullName;
        // The app is disposed on leaving this block, hence before its data folder is deleted.
        try
        {
            using DesktopApp app = new(Options.Read(["--fast", "--seconds", "1", "--data", data]));
            app.Open();
            Until(app, () => IsInFront("MainUIScene"));
            measure(app);
        }
        finally { Directory.Delete(data, true); }
    }

    static void MeasurePuzzle(Table table, DesktopApp app)
    {
        double seconds = 0;
        // Opens the puzzle four times and goes back to the menu in between. Only the last time is
        // kept, and the loop is left with the puzzle still open.
        for (int i = 0; i < 4; i++)
        {
            long start = Stopwatch.GetTimestamp();
            GameCatalog.Open(Puzzle);
            Until(app, () => SceneObject.FindComponent<ExchangePuzzleMain>() != null);
            seconds = Stopwatch.GetElapsedTime(start).TotalSeconds;
            if (i == 3) break;
            CSceneManager.BackScene();
            Until(app, () => IsInFront("MainUIScene"));
        }
        table.Add(Opening, seconds * 1000, "ms", "below 300");
        table.Time(Frame, app.RunFrame, "below 1");
    }

    /// <summary>Setting a step up allocates its tables, once a beat; the frames in between are what is counted.</summary>
    static void MeasureHands(Table table, DesktopApp app)
    {
        // Of the 12 steps the first 4 are warm-up; the other 8 give 160 counted frames.
        const int WarmUp = 4, Steps = 8, FramesAStep = 20;
        GameCatalog.Open(Fingering);
        Until(app, () => SceneObject.FindComponent<CHand>() != null);
        PianoFingering3DArtMgr art = SceneObject.FindComponent<GRhythm_PianoFingering3D>().artMgr;
        List<(double Ours, double Whole, long Bytes)> frames = [];
        for (int step = -WarmUp; step < Steps; step++)
        {
            // Alternates between 0 and 12, for negative steps too, as -3 & 1 is 1. So the first
            // hand goes from 60, 64, 67 to 72, 76, 79 and back, and has a way to move in each
            // step.
            int octave = (step & 1) * 12;
            art.SetFingering(0, [60 + octave, 0, 64 + octave, 0, 67 + octave], 0, 1, false);
            art.SetFingering(1, [43 + octave, 0, 40 + octave, 0, 36 + octave], 0, 1, false);
            for (int i = 0; i < FramesAStep; i++)
            {
                (long bytes, long start) = (GC.GetAllocatedBytesForCurrentThread(), Stopwatch.GetTimestamp());
                double before = ProcessorTime.Now;
                app.RunFrame();
                double moving = ProcessorTime.Now - before;
                // Switched off for this one call only. The frame is drawn here by hand, apart from
                // RunFrame, so that its building time can be read from LastFrame.
                Drawing.OnDemand = false;
                Drawing.RenderFrame();
                Drawing.OnDemand = true;
                // Taken before the result is added, so that the growing list isn't counted.
                bytes = GC.GetAllocatedBytesForCurrentThread() - bytes;
                if (step >= 0)
                    frames.Add(
                        (moving + Drawing.LastFrame.BuildMilliseconds, Stopwatch.GetElapsedTime(start).TotalMilliseconds, bytes));
            }
        }
        table.Add(Hands, Median(frames.Select(frame => frame.Ours)), "ms", "below 2");
        table.Add("  allocated in the median frame", Median(frames.Select(frame => (double)frame.Bytes)), "bytes", "0");
        table.Add("  on average, with the frames in which keys sound", frames.Average(frame => frame.Bytes), "bytes");
        table.Add("  whole frame, with the driver", Median(frames.Select(frame => frame.Whole)), "ms");
    }

    /// <summary>
    /// Takes the upper of the two middle values when their number is even: index 80 of 160. There
    /// must be at least one value.
    /// </summary>
    static double Median(IEnumerable<double> values) => values.Order().ElementAt(values.Count() / 2);

    static bool IsInFront(string scene) => CSceneManager.GetCurrentScene().Name == scene;

    /// <summary>
    /// Asks before each frame, so none is run if the condition already holds. The condition has to
    /// come true by running frames alone.
    /// </summary>
    static void Until(DesktopApp app, Func<bool> condition)
    {
        while (!condition()) app.RunFrame();
    }
}
