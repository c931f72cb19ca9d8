using CSUtils;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Tests.Web;

/// <summary>The program's libraries in a data folder of their own, against the sample service.</summary>
sealed class AppWorld : IDisposable
{
    public readonly string Folder = SafePath.Full(Directory.CreateTempSubdirectory("world").FullName);
    public readonly List<string> Log = [];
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
        AppConfig.appCfgDic = [];
        CSConfig.appCfgDic = [];
        AppConfig.isUseAssetBundleLoad = true;
        CommParameter.baseURL = Service?.Address + "/v1/";
    }

    void Keep(byte type, string tag, string time, string text, LogStack stack, string color) { lock (Log) Log.Add(text); }

    /// <summary>Frames pass as fast as they can until the network has answered.</summary>
    public void Until(Func<bool> condition, int seconds = 20)
    {
        var watch = System.Diagnostics.Stopwatch.StartNew();
        for (double last = 0; !condition(); Thread.Yield())
        {
            double now = watch.Elapsed.TotalSeconds;
            Assert.True(now < seconds, "It never happened.");
            Stage.Step((float)(now - last));
            last = now;
        }
    }

    public void Dispose()
    {
        CLog.onLogEvent -= Keep;
        Service?.Dispose();
        Stage.Dispose();
        Directory.Delete(Folder, true);
    }
}
