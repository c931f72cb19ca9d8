/*
 * Gives the tests control over time and a private copy of the program's surroundings. The three
 * clocks are TimeProviders that change when a timer fires: once the service has logged a request,
 * without the pause between retries, or when a test calls Pass. AppWorld points the static
 * settings of the platform and of the web code at a temporary folder and, if wanted, at a running
 * LocalService. Start may be called again to act as a restart, since the folder and the service
 * stay. Until drives the frames, and Dispose must run to put the static state back.
 */
using CSUtils;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Tests.Web;

/// <summary>Time runs out when the service has the request, however busy the machine is.</summary>
sealed class ClockOfTheService(Journal journal) : TimeProvider
{
    /// <summary>How many seconds each call would have waited.</summary>
    public List<double> Waits { get; } = [];

    /// <summary>
    /// The due time passed here is not looked at; a wait begins when Change is called on the timer.
    /// </summary>
    public override ITimer CreateTimer(TimerCallback callback, object state, TimeSpan due, TimeSpan period) =>
        new Wait(journal, Waits, () => callback(state));

    sealed class Wait(Journal journal, List<double> waits, Action end) : ITimer
    {
        /// <summary>
        /// Counted when the timer is made, so one further journal entry is enough to end the wait.
        /// </summary>
        readonly int before = journal.Entries.Length;
        /// <summary>
        /// Set by Dispose on one thread and read by the spinning task on another, hence volatile.
        /// </summary>
        volatile bool isOver;

        public bool Change(TimeSpan due, TimeSpan period)
        {
            // An infinite timeout is minus one millisecond, so switching the timer off lands here
            // too and records no wait.
            if (due <= TimeSpan.Zero) return true;
            waits.Add(due.TotalSeconds);
            // Spinning blocks its thread, so it runs on the pool and Change returns at once.
            _ = Task.Run(() =>
            {
                SpinWait.SpinUntil(() => isOver || journal.Entries.Length > before);
                if (!isOver) end();
            });
            return true;
        }

        public void Dispose() => isOver = true;
        public ValueTask DisposeAsync()
        {
            Dispose();
            return default;
        }
    }
}

/// <summary>Nobody waits before a line that has broken is tried again.</summary>
sealed class ClockWithoutPauses : TimeProvider
{
    /// <summary>
    /// Timers with another due time than the retry pause, such as a timeout, still run in real
    /// time.
    /// </summary>
    public override ITimer CreateTimer(TimerCallback callback, object state, TimeSpan due, TimeSpan period) =>
        base.CreateTimer(callback, state, due == WebCall.Pause ? TimeSpan.Zero : due, period);
}

/// <summary>Time passes when the test says so.</summary>
sealed class ClockByHand : TimeProvider
{
    readonly List<Alarm> alarms = [];
    TimeSpan now;

    public void Pass(double seconds)
    {
        Alarm[] due;
        lock (alarms)
        {
            now += TimeSpan.FromSeconds(seconds);
            due = [.. alarms.Where(alarm => alarm.Due <= now)];
        }
        // Rung outside the lock and from a copy, because a callback may dispose its alarm or
        // create another and so change the list.
        foreach (Alarm alarm in due) alarm.Ring();
    }

    public override ITimer CreateTimer(TimerCallback callback, object state, TimeSpan due, TimeSpan period)
    {
        var alarm = new Alarm(this, () => callback(state));
        // Set before the alarm joins the list: a fresh one has Due zero, and a Pass in between
        // would ring it.
        alarm.Change(due, period);
        lock (alarms) alarms.Add(alarm);
        return alarm;
    }

    sealed class Alarm(ClockByHand clock, Action ring) : ITimer
    {
        public TimeSpan Due { get; private set; }
        public Action Ring => ring;

        public bool Change(TimeSpan due, TimeSpan period)
        {
            // A negative time means never. Otherwise, with now at 5 s and due 2 s, Due is 7 s and
            // Pass(2) rings it.
            lock (clock.alarms) Due = due < TimeSpan.Zero ? TimeSpan.MaxValue : clock.now + due;
            return true;
        }

        public void Dispose() { lock (clock.alarms) clock.alarms.Remove(this); }

        public ValueTask DisposeAsync()
        {
            Dispose();
            return default;
        }
    }
}

/// <summary>The program's libraries in a data folder of their own, against the sample service.</summary>
sealed class AppWorld : IDisposable
{
    public readonly string Folder = SafePath.Full(Directory.CreateTempSubdirectory("world").FullName);
    public readonly List<string> Log = [];
    /// <summary>
    /// Read before the constructor calls Start, which overwrites it; Dispose puts it back for later
    /// tests.
    /// </summary>
    readonly string packagedFolder = Platform.PackagedFolder;
    public StageFixture Stage { get; private set; }
    public LocalService Service { get; private set; }

    public AppWorld(bool withService = true)
    {
        // Comes before Start, which reads the address and the key of the service.
        if (withService) Service = new LocalService(Folder + "/service");
        Start();
        CLog.onLogEvent += Keep;
    }

    /// <summary>As if the program had been closed and started again.</summary>
    public void Start()
    {
        Stage?.Dispose();
        Stage = new StageFixture { ExpectsErrors = true };
        Platform.DataFolder = Folder + "/data";
        Platform.PackagedFolder = Folder + "/packaged";
        // Without a service the address is null and this becomes just "/v1/".
        CommParameter.baseURL = Service?.Address + "/v1/";
        CommParameter.ownService = (Service?.Address, Service?.Key);
    }

    void Keep(byte type, string tag, string time, string text, LogStack stack, string color) { lock (Log) Log.Add(text); }

    /// <summary>Frames until then. Each waits for the answers that are on their way.</summary>
    public void Until(Func<bool> condition, int frames = 5000)
    {
        // The condition is tested before each frame, so one that already holds costs none, and the
        // test fails after the given number of frames.
        for (; !condition(); frames--)
        {
            Assert.True(frames > 0, "It never happened.");
            BackgroundWork.Settle();
            Stage.Step();
        }
    }

    public void Dispose()
    {
        CLog.onLogEvent -= Keep;
        Service?.Dispose();
        Stage.Dispose();
        Platform.PackagedFolder = packagedFolder;
        // Last, because the service keeps its files inside this folder.
        Directory.Delete(Folder, true);
    }
}
