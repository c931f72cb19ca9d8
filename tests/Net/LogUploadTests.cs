using System.IO.Compression;
using CSAppScripts;
using CSUtils;
using Desktop;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Tests.App;
using Tests.Web;
using Xunit;

namespace Tests.Net;

[Collection("stage")]
public class LogUploadTests
{
    static bool IsMarked => Preferences.Has(CLogCat.cIsUploadLogFile);

    [Fact]
    public void After_an_exception_the_pages_reach_the_service_without_secrets_and_the_mark_goes()
    {
        using AppRun app = new();
        NativeBridgeHelper.Host = new DesktopHost(null);
        string settings = "developer_password=open-sesame\n//oss_accessKeySecret hush-hush\nanalytics_standard_android_key=abracadabra\n";
        CFile.WriteAllText(Platform.DataFolder + "/AppConfig.txt", settings, null);
        app.ToMenu();
        AppConfig.RegisterData("httpDNS_token", "987654321");
        CSConfig.GetStr("developer_password");
        CSAppScripts.SignIn.Send("13900000001", "1234", null);
        app.World.Until(() => UserHelper.Instance.isLogin);
        string token = UserHelper.Instance.TOKEN;
        NativeBridgeHelper.Instance.openStage("app://lesson?access_token=" + token);
        NativeBridgeHelper.ShareUrlFull("https://pupil:hush-hush@example.org/work?token=" + token, "", "", "", default);
        Platform.Log(LogKind.Log, $"{{\"token\": \"{token}\"}}");

        CLog.Ex("test", "the drum is broken");
        Assert.True(IsMarked);
        app.World.Stage.Step(31);
        app.World.Until(() => !IsMarked);

        string page = Assert.Single(Directory.GetFiles(app.Service.Store.UploadFolder, "*", SearchOption.AllDirectories));
        Assert.EndsWith("_(临时文件_0).html", page);
        string text = File.ReadAllText(page);
        Assert.Contains("the drum is broken", text);
        Assert.All(["open-sesame", "hush-hush", "987654321", token, "code=1234", "abracadabra"],
            secret => Assert.DoesNotContain(secret, text));
    }

    [Fact]
    public void A_file_that_keeps_failing_is_retried_alone_and_keeps_its_place_and_the_mark()
    {
        using AppWorld world = new(withService: false);
        Platform.DataFolder = world.Folder + "/.hidden";
        CLogCat.GetInstance().Init(true);
        string logs = CLogCat.GetInstance().logCurrSaveDir;
        foreach (string name in new[] { "/old.html", "/bad.html", "/all.zip", "/.trash/x.html" }) CFile.WriteAllText(logs + name, "x");
        CFile.WriteAllText(Platform.DataFolder + "/cache/crashLogs/c.txt", "x");
        List<string[]> batches = [];
        CLogFileUploadUtil.CParameter.onGetUserId = () => "123456789";
        CLogFileUploadUtil.CParameter.onUploadToCDN = (files, end) =>
        {
            batches.Add([.. files.Select(file => file.remotePath)]);
            foreach (var file in files)
                FrameLoop.Post(() => end(file.localPath.EndsWith("old.html") || file.localPath.EndsWith("c.txt")
                    || file.localPath.EndsWith(".HTM"), file.localPath));
        };

        CLogFileUploadUtil.UploadLogFile();
        world.Stage.Steps(20);

        Assert.Equal([5, 1, 1, 1], batches.Select(batch => batch.Length));
        Assert.EndsWith($"/1234/123456789/{Platform.DeviceModel}__{Platform.DeviceName}/bad.html", batches[1][0]);
        Assert.True(IsMarked && File.Exists(logs + "/bad.html") && !File.Exists(logs + "/all.zip"));
        string old = logs.Replace("/currLogList/", "/oldLogList/");
        Assert.True(File.Exists(old + "/old.html") && File.Exists(old + "/oldCrashLogs/c.txt"));
    }

    [Theory]
    [InlineData(2, 0)]
    [InlineData(3, 1)]
    public void Holding_the_launch_screen_long_enough_shares_the_logs(float seconds, int shares)
    {
        using AppRun app = new();
        Platform.Network = NetworkKind.None;
        app.Launch();
        app.WaitFor("网络未连接");
        List<string> shared = [];
        LogFileShare.onNativeBridgeHelper_shareFile = shared.Add;

        Vector2 middle = new(Platform.ScreenWidth / 2, Platform.ScreenHeight / 2);
        Touches.Feed(0, middle, TouchPhase.Began);
        app.World.Stage.Run(seconds);
        Touches.Feed(0, middle, TouchPhase.Ended);
        app.Frames(2);
        Assert.Equal(shares, shared.Count);
    }

    [Fact]
    public void Five_quick_clicks_share_the_pages_but_not_the_dumped_answers()
    {
        using AppWorld world = new(withService: false);
        CLogCat.GetInstance().Init(true);
        CFile.WriteAllText(APIRequest.httpResqDataDir + "/login.json", "{}");
        List<string> shared = [];
        LogFileShare.onNativeBridgeHelper_shareFile = shared.Add;
        world.Stage.Run(1);

        foreach (float pause in new[] { 0.3f, 0.3f, 0.3f, 0.6f, 0.3f, 0.3f, 0.3f, 0.3f, 0.3f })
        {
            Assert.Empty(shared);
            LogFileShare.ShareLogClickButton(3, 0.5f);
            world.Stage.Run(pause);
        }

        using ZipArchive zip = ZipFile.OpenRead(Assert.Single(shared));
        Assert.EndsWith(".html", Assert.Single(zip.Entries).FullName);
    }

    [Fact]
    public void The_tracker_sends_what_differs_from_the_line_before_and_only_to_a_named_service()
    {
        using AppWorld world = new();
        LogTracker.Init();
        LogTracker.Log("nowhere to go");
        AppConfig.RegisterData("LogTracker_serviceAddr", world.Service.Address);
        LogTracker.Init();

        foreach (string text in new[] { "a & b", "a & b", "乙", "a & b" }) LogTracker.Log(text, LogTrackerType.LoginError);
        CLog.LogUpload(CLogType.Error, "lost", "https://host/f?token=abc");
        CLog.Ee("test", "thrown");
        BackgroundWork.Settle();

        JournalEntry[] lines = world.Service.Journal.For("logstores/zentari/track");
        Assert.Equal(
            ["DownloadError lost https://host/f?token=***", "Exception thrown ", "LoginError a & b ", "LoginError a & b ", "LoginError 乙 "],
            lines.Select(line => $"{line["Type"]} {line["Message"]} {line["URL"]}").Order(StringComparer.Ordinal));
    }
}
