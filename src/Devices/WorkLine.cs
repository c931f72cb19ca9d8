namespace Devices;

/// <summary>Does a device's jobs off the caller's thread, one after another in the order given.</summary>
public sealed class WorkLine
{
    readonly Lock door = new();
    Task last = Task.CompletedTask;

    /// <param name="failed">Hears whatever the job throws; the line goes on.</param>
    public Task Add(Func<Task> job, Action<Exception> failed = null)
    {
        async Task Run()
        {
            try { await job(); }
            catch (Exception e) { failed?.Invoke(e); }
        }

        lock (door) return last = last.ContinueWith(_ => Run(), TaskScheduler.Default).Unwrap();
    }
}
