/*
 * Runs the network clients against a service on the same machine and checks small helpers for
 * addresses, durations and settings. A test first queues the reply for a name with Faults.Next,
 * then sends the request and at last reads in the Journal what arrived. Clients that answer
 * through a callback need world.Until or steps of the stage before their result can be checked.
 * The tests of the helpers need no service.
 */
using System.Net;
using System.Text;
using CServer;
using CSUtils;
using SampleService;
using StageEngine;
using StgUtils;
using StgUtils.Loader;
using Tests.Web;
using Xunit;

namespace Tests.Net;

/// <summary>
/// Classes of one collection do not run at the same time. This matters here because tests change
/// static state, such as LocalIP.HostAddresses and the data of AppConfig.
/// </summary>
[Collection("stage")]
public class ClientTests
{
    /// <summary>
    /// After 302 the POST goes on as a GET without its form, so stars is empty; 307 demands the
    /// same method and body again.
    /// </summary>
    [Theory]
    [InlineData(302, "GET", "")]
    [InlineData(307, "POST", "7")]
    public void A_redirect_keeps_method_and_body_when_it_asks_for_that(int status, string method, string stars)
    {
        using AppWorld world = new();
        // The location is a path without a host, so the client has to complete it from the address
        // it called.
        world.Service.Faults.Next("first", new Fault(FaultKind.Reply, Reply.Empty(status) with { Location = "/v1/location" }));
        var call = new WebCall("POST", world.Service.Address + "/first");
        call.Form.Add(new("stars", "7"));
        call.SendAndWait();

        JournalEntry second = Assert.Single(world.Service.Journal.For("location"));
        Assert.Equal((method, stars), (second.Method, second["stars"]));
    }

    [Fact]
    public void The_blocking_client_turns_every_outcome_into_a_result()
    {
        using AppWorld world = new();
        // Replies are queued before the calls because the client blocks until it has its answer.
        world.Service.Faults.Next("x", Fault.Body("fine"));
        world.Service.Faults.Next("y", Fault.Status(404, "gone"));

        // The dictionary is sent as headers, and the entry with an empty value is left out. The
        // body is the three bytes alone.
        CHttpResult posted = CHttp.Post(world.Service.Address + "/x", new() { ["a"] = "1", ["b"] = "" }, [1, 2, 3], true);
        CHttpResult missing = CHttp.Get(world.Service.Address + "/y", null, true);
        // Nothing listens on a free port, so there is no HTTP status at all and the code stays 0,
        // unlike the 404 above.
        CHttpResult refused = CHttp.Get($"http://127.0.0.1:{Wire.FreePort()}/");

        Assert.Equal((true, "fine", "4"), (posted.isSuccess, Encoding.UTF8.GetString(posted.dataBytes), posted.headerDic["ContentLength"]));
        JournalEntry sent = world.Service.Journal.Entries[0];
        Assert.True(sent.BodyLength == 3 && sent.Headers.ContainsKey("a") && !sent.Headers.ContainsKey("b"));
        Assert.Equal((false, 404, "gone"), (missing.isSuccess, missing.code, missing.dataText));
        Assert.Equal((false, 0), (refused.isSuccess, refused.code));
        Assert.Contains("] [] [HTTP-GET] Error:  ", refused.RefText);
    }

    /// <summary>
    /// The 500 reply also carries 3000 bytes. They must not reach the file, which keeps the 3
    /// characters of "old".
    /// </summary>
    [Theory]
    [InlineData(200, 3000)]
    [InlineData(500, 3)]
    public void A_download_replaces_the_old_file_only_when_it_is_whole(int status, int length)
    {
        using AppWorld world = new();
        string path = world.Folder + "/saved/f.bin", progress = null;
        CFile.WriteAllText(path, "old");
        world.Service.Faults.Next("f.bin", Fault.Status(status, new string('x', 3000)));
        // Null means not ended yet; the wait below goes on until the end event sets true or false.
        bool? isSaved = null;

        var loader = new CFileDownLoader(CMono.mono, world.Service.Address + "/f.bin", path, 60);
        loader.d_ProgressEvent = text => progress = text;
        loader.onEndEvent = outcome => isSaved = outcome;
        loader.S_StartLoad();
        world.Until(() => isSaved != null);

        Assert.Equal((status == 200, length), (isSaved.Value, File.ReadAllText(path).Length));
        // 3000 bytes are 2.93 KB, and the text shows whole kilobytes cut down to 2.0. A failed
        // download reports no progress.
        Assert.Equal(status == 200 ? "接收到的数据==2.0KB/2.0KB" : null, progress);
        // The range begins at 0 although a file is already there: the old one is replaced, not
        // continued.
        Assert.Equal("bytes = 0-", world.Service.Journal.Entries[0].Headers["Range"]);
    }

    [Fact]
    public void The_small_downloaders_bring_bytes_pictures_and_files()
    {
        using AppWorld world = new();
        string address = world.Service.Address;
        // The address has to be registered before the scene object below creates its components.
        AppConfig.RegisterData("sample_download_url", address + "/big.bin");
        // big.bin is queued twice because it is loaded into two places.
        foreach (string name in (string[])["bytes", "big.bin", "big.bin"]) world.Service.Faults.Next(name, Fault.Body("abc"));
        world.Service.Faults.Next("gone", Fault.Status(404));
        world.Service.Faults.Next("broken.png", Fault.Body("no picture"));
        List<byte[]> answers = [];

        var tools = new SceneObject("Tools", typeof(CDownFileReference), typeof(CDownLoaderDemo)).Add<CDownFile>();
        tools.StartRoutine(tools.I_HttpPost3(address + "/bytes", [1, 2], answers.Add));
        tools.StartRoutine(tools.I_HttGet(address + "/gone", 5, answers.Add));
        CDownload.GetObj().DownloadImg(address + "/broken.png", _ => Assert.Fail("That is no picture."));
        string[] files = [Platform.DataFolder + "/big.bin", Platform.DataFolder + "/mmm/kk/big.bin"];
        // The transfers end in no fixed order, so the wait covers both answers, both files and the
        // logged error of the picture.
        world.Until(() => answers.Count == 2 && files.All(File.Exists) && world.Log.Any(line => line.Contains("访问web_加载出错")));

        // A failed transfer answers with null. Sorting puts null first, whichever answer came
        // earlier.
        Assert.Equal([null, "abc"], answers.Select(bytes => bytes == null ? null : Encoding.UTF8.GetString(bytes)).Order());
        JournalEntry sent = Assert.Single(world.Service.Journal.For("bytes"));
        // I_HttpPost3 sends its two bytes as the body of a GET.
        Assert.Equal(("GET", 2), (sent.Method, sent.BodyLength));
    }

    [Fact]
    public void A_transfer_arrives_while_another_screen_covers_its_own()
    {
        using AppWorld world = new();
        world.Service.Faults.Next("bytes", Fault.Body("abc"));
        List<byte[]> answers = [];
        CDownFile screen = new SceneObject("Screen").Add<CDownFile>();
        screen.StartRoutine(screen.I_HttGet(world.Service.Address + "/bytes", 5, answers.Add));
        // Suspending right after the start lets the reply come in while the screen is covered.
        screen.Object.Suspend();
        world.Stage.Steps(5);
        // The background work gets time to finish between the two runs of steps, so an empty list
        // afterwards means the answer is held back, not merely late.
        BackgroundWork.Settle();
        world.Stage.Steps(5);
        Assert.Empty(answers);
        // Only one reply was queued: the screen must get the held answer, not ask again.
        screen.Object.Active = true;
        world.Until(() => answers.Count > 0);
        Assert.Equal("abc", Encoding.UTF8.GetString(answers[0]));
    }

    [Fact]
    public void The_ticker_tells_the_time_after_three_seconds_and_then_every_ten()
    {
        using StageFixture stage = new();
        // The ticks are taken in stage time. In 24 seconds they fall at 3, 3 + 10 and 3 + 20; the
        // next would be at 33.
        List<int> ticks = [];
        CGetNetworkTime time = CGetNetworkTime.GetInstance(CMono.mono);
        time.d_GetNetworkTime += _ => ticks.Add((int)Math.Round(Time.Now));
        stage.Run(24);

        Assert.Equal([3, 13, 23], ticks);
        // systemTime counts Unix seconds; it may lag by up to a minute but lead by one second at
        // most.
        Assert.InRange(time.systemTime - DateTimeOffset.UtcNow.ToUnixTimeSeconds(), -60, 1);
    }

    [Fact]
    public void Objects_are_stored_listed_and_missed_under_a_signature_without_the_secret()
    {
        using AppWorld world = new();
        var storage = new COssClientAgent(world.Service.Address, "keyid", "very-secret");
        world.Service.Faults.Next("box/a.txt", Fault.Body(""));
        storage.S_PutObject("box", "a.txt", new MemoryStream("abc"u8.ToArray()));
        // The listing is XML, and S_EndListObjects takes the keys out of it.
        world.Service.Faults.Next("box", Fault.Body("<ListBucketResult><Contents><Key>a.txt</Key></Contents></ListBucketResult>"));
        Assert.Equal(["a.txt"], COssClientAgent.S_EndListObjects(storage.S_BeginListObjects("box", "a", null, null)));
        world.Service.Faults.Next("box/b.txt", Fault.Status(404));
        // A 404 is an answer here, not an error, and must come back as false.
        Assert.False(storage.S_DoesObjectExist("box", "b.txt"));

        JournalEntry put = world.Service.Journal.Entries[0];
        Assert.Equal(("PUT box/a.txt", 3), (put.ToString(), put.BodyLength));
        Assert.Contains("Credential=keyid/", put.Headers["Authorization"]);
        // The constructor itself refuses this plain http address, before any request is made.
        Assert.Throws<ArgumentException>(() => new COssClientAgent("http://storage.example", "keyid", "very-secret"));
    }

    /// <summary>
    /// The two methods choose differently. In the first case GetLocalIP takes the last home
    /// address, while _CurrIp returns the first one without its final number. With IPv6 alone they
    /// give the loopback address and an empty text.
    /// </summary>
    [Theory]
    [InlineData("10.0.0.5 192.168.1.2 fe80::1 192.168.7.3", "192.168.7.3", "192.168.1.")]
    [InlineData("10.0.0.5 172.16.0.9", "10.0.0.5", "172.16.0.")]
    [InlineData("fe80::1", "127.0.0.1", "")]
    public void A_home_network_address_is_preferred(string addresses, string own, string prefix)
    {
        // HostAddresses is a static delegate, so the real one is kept and put back in finally;
        // otherwise later tests would see the invented addresses.
        Func<IPAddress[]> real = LocalIP.HostAddresses;
        LocalIP.HostAddresses = () => [.. addresses.Split(' ').Select(IPAddress.Parse)];
        try { Assert.Equal((own, prefix), (LocalIP.GetLocalIP(), LocalIP._CurrIp())); }
        finally { LocalIP.HostAddresses = real; }
    }

    [Fact]
    public void The_neighbour_table_lists_devices_only()
    {
        // Two table formats are mixed, columns and the lines with "at". The row with flags 0x0 has
        // no answer from a device, and the last two are broadcast and multicast.
        var devices = CTools.ReadTable("""
            192.168.1.1      0x1         0x2         02:42:ac:11:00:02     *        eth0
            192.168.1.9      0x1         0x0         00:00:00:00:00:00     *        eth0
            ? (192.168.1.7) at a:b:c:d:e:f on en0
            ? (192.168.1.255) at ff:ff:ff:ff:ff:ff on en0
            ? (224.0.0.251) at 1:0:5e:0:0:fb on en0
            """);
        // Each part of the hardware address is padded to two digits, so a:b:c:d:e:f becomes
        // 0A0B0C0D0E0F.
        Assert.Equal(["192.168.1.1 0242AC110002", "192.168.1.7 0A0B0C0D0E0F"], devices.Select(device => $"{device.Key} {device.Value}"));
    }

    /// <summary>
    /// 90061 seconds are 1 day, 1 hour, 1 minute and 1 second, of which the first two are shown.
    /// Units of zero are left out, and negative time becomes 0 seconds.
    /// </summary>
    [Theory]
    [InlineData(90_061, "1天1小时")]
    [InlineData(3600, "1小时")]
    [InlineData(61, "1分钟1秒")]
    [InlineData(-5, "0秒")]
    public void A_duration_shows_its_two_largest_units(int seconds, string text) =>
        Assert.Equal(text, seconds.S_时间字符().Replace("<color=#00ff00>", "").Replace("</color>", ""));

    [Fact]
    public void A_new_toolbox_file_reads_back_with_five_entries_a_group()
    {
        using Foundation.TempFolder folder = new();
        var settings = new CToot.Cxml();
        settings.S_创建xml文件(folder["配置文件.txt"], ["a", "b"]);
        settings.S_读取xml(folder["配置文件.txt"]);
        Assert.Equal(["0m", "1m", "2m", "3m", "4m"], settings.o_数据列表["b"].Select(entry => entry.m值));
        // In base 62 the z stands for 35: 35 * 62 + 35 = 2205.
        Assert.Equal(2205, "zz".S_62进制到10进制());
    }
}
