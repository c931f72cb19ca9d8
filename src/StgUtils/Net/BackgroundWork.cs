namespace StgUtils;

/// <summary>
/// Counts what other threads are doing for the program. A run with a made clock waits for it before each frame, so that
/// an answer comes in the same frame every time, however long it really took.
/// </summary>
public static class BackgroundWork
{
    static readonly object door = new();
    static int running;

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
