/*
 * Measures video playback in two ways. MeasureLive runs one player in real time on a silent sound
 * device, for the time to open and to seek, the cost of a frame, and what many opens leave behind.
 * MostApart moves both the clock and the sound device by hand, so that ten minutes pass as fast as
 * the machine allows. Measure makes the test videos in a temporary folder, and afterwards resets
 * the audio system and deletes the folder, even after a failure.
 */
using System.Diagnostics;
using MusicEngine.Audio;
using StageEngine;
using StgUtils;
using Tests.Media;

namespace Bench;

/// <summary>Videos in real time, with a sound card that only counts; and ten minutes of one as fast as it can.</summary>
sealed class VideoFigures : IFigures
{
    const string Opening = "video: open to the first picture, 720p, median", Seeking = "video: seek to the picture, 720p, slowest of 20",
        Left = "video: left over after 100 opens", Step = "video: one frame beside the others, 720p", Apart =
            "video: picture and sound apart in 10 minutes, most";

    public void Measure(Table table)
    {
        if (!new[] { Opening, Seeking, Left, Step, Apart }.Any(table.Wants)) return;
        string folder = Directory.CreateTempSubdirectory("video").FullName;
        try
        {
            MeasureLive(table, MadeVideo.Make(folder, 60, 30, "large.mp4", background: "testsrc2=s=1280x720"));
            if (table.Wants(Apart)) table.Add(Apart, MostApart(MadeVideo.Make(folder, 600, 25, "long.mp4")), "ms", "40");
        }
        finally
        {
            AudioSystem.Use(null);
            Directory.Delete(folder, true);
        }
    }

    sealed class RealClock : IClock
    {
        readonly long start = Stopwatch.GetTimestamp();
        public double Now => Stopwatch.GetElapsedTime(start).TotalSeconds;
    }

    static VideoPlayer NewPlayer(IClock clock, out FrameLoop loop)
    {
        loop = new FrameLoop(clock);
        MixerOutput.Attach(loop);
        return new SceneObject("video").Add<VideoPlayer>();
    }

    /// <summary>
    /// Runs frames until the condition holds and gives the milliseconds that took, the pauses
    /// included. It has no limit of its own: a condition that may never come true must bring one.
    /// </summary>
    static double Until(FrameLoop loop, Func<bool> done)
    {
        long start = Stopwatch.GetTimestamp();
        while (!done())
        {
            loop.RunFrame();
            Thread.Sleep(1);
        }
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }

    static void MeasureLive(Table table, string file)
    {
        AudioSystem.Use(new SilentDevice());
        VideoPlayer video = NewPlayer(new RealClock(), out FrameLoop loop);
        // Counts on the player being unprepared again once Url is set, even to the same file;
        // otherwise Until would return at once.
        double Open()
        {
            video.Url = file;
            video.Play();
            return Until(loop, () => video.IsPrepared);
        }

        // Left out of the figures, as the first open also pays for what is loaded only once.
        Open();
        var times = Enumerable.Range(0, 9).Select(_ => Open()).Order().ToArray();
        table.Add(Opening, times[4], "ms");

        int sought = 0;
        video.SeekCompleted += () => sought++;
        double slowest = 0;
        for (int i = 1; i <= 20; i++)
        {
            // Taken before the seek begins, so that one completed at once is counted too.
            int before = sought;
            // Jumps far back and forth, to 37.5, 15.5 and 52.5 seconds at first, and stays below
            // 59.5 in a video of 60.
            video.Time = i * 37 % 59 + 0.5;
            slowest = Math.Max(slowest, Until(loop, () => sought > before));
        }
        table.Add(Seeking, slowest, "ms", "300");

        video.Url = file;
        video.Play();
        Until(loop, () => video.IsPrepared);
        double worked = 0;
        long bytes = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 300; i++)
        {
            long start = Stopwatch.GetTimestamp();
            loop.RunFrame();
            // Only the frame itself is added up; the pause after it lets real time go on for the
            // video.
            worked += Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            Thread.Sleep(15);
        }
        table.Add(Step, worked / 300, "ms", "1");
        table.Add("  allocated each time", (GC.GetAllocatedBytesForCurrentThread() - bytes) / 300, "bytes");

        (int threads, int handles, long memory) = Held();
        for (int i = 0; i < 100; i++) Open();
        video.Url = "";
        // Threads may need a while to end. The counter of seeks, no longer needed, serves as the
        // limit and gives up after about 2,000 frames.
        Until(loop, () => Process.GetCurrentProcess().Threads.Count <= threads || ++sought > 2000);
        (int threadsNow, int handlesNow, long memoryNow) = Held();
        table.Add(Left + ", threads", Math.Max(0, threadsNow - threads), "", "0");
        table.Add(Left + ", open files", Math.Max(0, handlesNow - handles), "", "0");
        table.Add(Left + ", memory", Math.Max(0, memoryNow - memory) / 1e6, "MB", "5");
    }

    /// <summary>
    /// Finalizers may let go of further objects, so the memory is read with another collection
    /// after they have run. It covers managed memory only.
    /// </summary>
    static (int Threads, int Handles, long Memory) Held()
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
        using Process own = Process.GetCurrentProcess();
        return (own.Threads.Count, own.HandleCount, GC.GetTotalMemory(true));
    }

    sealed class MadeClock : IClock { public double Now { get; set; } }

    /// <summary>Each second of the video begins with a beep: milliseconds between it and its picture.</summary>
    static double MostApart(string file)
    {
        ManualAudioDevice device = ManualAudioDevice.Install();
        var clock = new MadeClock();
        VideoPlayer video = NewPlayer(clock, out FrameLoop loop);
        video.Url = file;
        video.Play();
        // -1 means not yet seen or heard in the current second.
        double most = 0, seen = -1, heard = -1;
        int second = 0;
        for (int frame = 0; second < 599; frame++)
        {
            clock.Now = frame / 60.0;
            double from = device.Seconds;
            device.Heard.Clear();
            device.Advance(1 / 60.0);
            loop.RunFrame();
            int at = device.Heard.FindIndex(s => Math.Abs(s) > 0.2f);
            // Two values, left and right, make one moment: index 480 is moment 240, 5 ms after the
            // step began.
            if (heard < second && at >= 0) heard = from + at / 2 / 48000.0;
            if (video.Texture == null || !video.IsPlaying) continue;
            // At 25 pictures a second, second 3 begins with picture 75. The time is that of the
            // device after its step, so it is exact to 1/60 second.
            if (seen < 0 && MadeVideo.NumberIn(video.Texture) >= second * 25) seen = device.Seconds;
            if (seen < 0 || heard < 0) continue;
            // The first second is not judged, since playback is only starting.
            if (second > 0) most = Math.Max(most, Math.Abs(seen - heard));
            second++;
            // The beep is over long before the next one.
            (seen, heard) = (-1, -1);
            // Frame number F is used again here and F + 12 is passed over by the outer loop.
            // Thirteen steps of the device thus lead from F to F + 13, and clock and sound stay in
            // step.
            for (int i = 0; i < 12; i++, frame++)
            {
                clock.Now = frame / 60.0;
                device.Advance(1 / 60.0);
                loop.RunFrame();
            }
        }
        return most * 1000;
    }
}
