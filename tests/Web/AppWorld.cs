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
    public override ITimer CreateTimer(TimerCallback callback, object state, TimeSpan due, TimeSpan period) => new Wait(journal, () => callback(state));

    sealed class Wait(Journal journal, Action end) : ITimer
    {
        readonly int before = journal.Entries.Length;
        volatile bool isOver;

        public bool Change(TimeSpan due, TimeSpan period)
        {
            if (due > TimeSpan.Zero) _ = Task.Run(() =>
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

/// <summary>The program's libraries in a data folder of their own, against the sample service.</summary>
sealed class AppWorld : IDisposable
{
    public readonly string Folder = SafePath.Full(Directory.CreateTempSubdirectory("world").FullName);
    public readonly List<string> Log = [];
    readonly string packagedFolder = Platform.PackagedFolder;
    public StageFixture Stage { get; private set; }
    public LocalService Service { get; private set; }

    public AppWorld(bool withService = true)
    {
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
        CommParameter.baseURL = Service?.Address + "/v1/";
    }

    void Keep(byte type, string tag, string time, string text, LogStack stack, string color) { lock (Log) Log.Add(text); }

    /// <summary>Frames until then. Each waits for the answers that are on their way.</summary>
    public void Until(Func<bool> condition, int frames = 5000)
    {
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
        Directory.Delete(Folder, true);
    }
}
