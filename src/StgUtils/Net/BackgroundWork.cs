using MusicEngine.Audio;
using StageEngine;

namespace StgUtils;

/// <summary>
/// Counts what other threads are doing for the program. A run with a made clock waits for it before each frame, so that
/// an answer comes in the same frame every time, however long it really took.
/// </summary>
public static class BackgroundWork
{
    static readonly object door = new();
    static int running, world;

    static BackgroundWork() => FrameLoop.Beginning += () => world++;

    /// <summary>Time is made by the program itself, so everybody can wait for everything.</summary>
    public static bool IsClockMade => AudioSystem.Device is null or ManualAudioDevice;

    /// <summary>
    /// Reads something on another thread and hands it over in a later frame: always the next one when the clock is made.
    /// Files that are missing or damaged give nothing and the reason.
    /// </summary>
    public static void Fetch<T>(Func<T> read, Action<T, string> done) where T : class
    {
        int madeIn = world;
        void Work()
        {
            T found = null;
            string error = null;
            try { found = read(); }
            catch (Exception e)
                when (e is IOException or InvalidDataException or UnauthorizedAccessException or ArgumentException)
            {
                error = e.Message;
            }
            FrameLoop.Post(() => { if (madeIn == world) done(found, error); });
        }

        if (IsClockMade) Work();
        else Run(() => { Work(); return Task.CompletedTask; });
    }

    /// <summary>A busy disk would bring late what is read for the first time, such as a note that has to sound in time.</summary>
    public static void ReadAhead(IEnumerable<string> files)
    {
        foreach (string file in files) Fetch(() => File.ReadAllBytes(file), (_, _) => { });
    }

    /// <summary>The work reports to the main thread before it ends here.</summary>
    public static void Run(Func<Task> work)
    {
        lock (door) running++;
        _ = Task.Run(async () =>
        {
            try { await work().ConfigureAwait(false); }
            finally
            {
                lock (door)
                {
                    running--;
                    Monitor.PulseAll(door);
                }
            }
        });
    }

    /// <summary>False when something is still going on after so many real seconds.</summary>
    public static bool Settle(float atMost = 20)
    {
        long end = Environment.TickCount64 + (long)(atMost * 1000);
        lock (door)
        {
            while (running > 0)
            {
                long left = end - Environment.TickCount64;
                if (left <= 0 || !Monitor.Wait(door, (int)left)) return running == 0;
            }
        }
        return true;
    }
}
