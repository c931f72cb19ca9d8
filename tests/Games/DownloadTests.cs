/*
 * Runs the lesson download manager against a local service that can be told to fail, hang or drop
 * the line. A test puts files into Source, queues their addresses and starts a download, then
 * compares the reported end, the files on disk and the requests in the service's journal. Queueing
 * yields the path on the device at once, before anything is fetched, so a test can ask later
 * whether the file came. xUnit builds a new instance for each test case, and with it a new world.
 */
using System.IO.Compression;
using CSAppScripts;
using CSGames;
using SampleService;
using StageEngine;
using StgUtils;
using Tests.Web;
using Xunit;

namespace Games;

/// <summary>Files on their way to the device.</summary>
[Collection("stage")]
public sealed class DownloadTests : IDisposable
{
    readonly AppWorld world = new();
    readonly List<bool> ends = [];
    string Source => world.Folder + "/source";

    public DownloadTests()
    {
        Directory.CreateDirectory(Source);
        world.Service.AddFolder("files", Source);
        // The configuration is static, so setting the limit here also undoes the "1" that some
        // tests below put in its place.
        AppConfig.appCfgDic["lessonFile_reqMaxLimit"] = "3";
    }

    public void Dispose() => world.Dispose();

    /// <summary>
    /// The result is the path where the file will lie, or an empty string for an archive that is
    /// already unpacked.
    /// </summary>
    string Queue(string name, DFileType type = DFileType.Other) =>
        LoadResourceScene.addDownloadQueue("7", world.Service.Address + "/files/" + name, type);

    /// <summary>
    /// Runs one whole download and returns once an end has been reported. The list is cleared
    /// first, so ends[0] belongs to this run and a second report would show up as a second entry.
    /// </summary>
    void Fetch()
    {
        ends.Clear();
        LessonDownloadManager.Instance.DownloadLessonData(null, ends.Add, false, -1, false);
        world.Until(() => ends.Count > 0);
    }

    int Asked(string name, string method = "GET") => world.Service.Journal.For("files/" + name).Count(entry => entry.Method == method);

    [Fact]
    public void A_file_that_never_comes_is_asked_for_nine_times_and_the_others_once()
    {
        string[] names = ["a.txt", "b.txt", "c.txt", "d.txt", "e.txt"];
        foreach (string name in names) File.WriteAllText(Path.Combine(Source, name), name);
        string[] paths = [.. names.Select(name => Queue(name))];
        // The count of 1000 lies far above the nine requests expected, so c.txt can't recover by
        // using up its faults.
        world.Service.Faults.Next("files/c.txt", Fault.Status(500), 1000);
        Fetch();
        Assert.Equal([false], ends);
        Assert.Equal([1, 1, 9, 1, 1], names.Select(name => Asked(name)));
        Assert.Equal([true, true, false, true, true], paths.Select(File.Exists));

        world.Service.Faults.Clear();
        foreach (string name in names) Queue(name);
        Fetch();
        Assert.Equal((true, "c.txt"), (ends[0], File.ReadAllText(paths[2])));
        // The count covers both runs: a.txt was on disk by the second one and was not asked for
        // again.
        Assert.Equal(1, Asked("a.txt"));
    }

    [Fact]
    public void A_silent_service_is_not_asked_for_every_file()
    {
        foreach (string name in (string[])["a.txt", "b.txt", "c.txt", "d.txt"]) Queue(name);
        // Three held answers fill the limit of three requests at a time, so d.txt has to wait for
        // a free place.
        world.Service.Faults.Next("files/", Fault.Hold, 3);
        LessonDownloadManager.Instance.DownloadLessonData(null, ends.Add, false, -1, false);
        // The requests are awaited in real time, up to 20 seconds. The stage is stepped only
        // afterwards, by 21 seconds at 60 steps each, which is long enough for the held requests
        // to be given up. The journal must still show three entries then, as d.txt is not tried.
        Assert.True(SpinWait.SpinUntil(() => world.Service.Journal.For("files/").Length == 3, 20_000));
        world.Stage.Steps(21 * 60);
        world.Service.Faults.Release();
        world.Until(() => ends.Count > 0);
        Assert.Equal((false, 3, true), (ends.Single(), world.Service.Journal.For("files/").Length, LessonDownloadManager.Instance.IsCutShort));
    }

    [Fact]
    public void A_missing_file_keeps_nobody_from_one_that_the_service_was_too_busy_for()
    {
        AppConfig.appCfgDic["lessonFile_reqMaxLimit"] = "1";
        File.WriteAllText(Source + "/busy.txt", "here");
        string[] paths = [Queue("missing.txt"), Queue("busy.txt"), Queue("lost.txt")];
        // Three refusals are fewer than the tries a file gets, so busy.txt arrives once they are
        // used up. With one request at a time, it also has to get its turn between the tries for
        // missing.txt.
        world.Service.Faults.Next("files/busy.txt", Fault.Status(429), 3);
        Fetch();
        Assert.Equal([false], ends);
        Assert.Equal([false, true, false], paths.Select(File.Exists));
        Assert.Equal((9, 1), (Asked("missing.txt"), Asked("lost.txt")));
    }

    /// <summary>A page, as of a network that wants a login, a service that is out of order, or no answer at all.</summary>
    [Theory]
    [InlineData(0, "")]
    [InlineData(200, "<html>Welcome</html>")]
    [InlineData(500, "")]
    public void A_file_that_is_never_given_keeps_nobody_from_the_others_and_the_line_is_blamed_only_when_nothing_comes(int code, string body)
    {
        AppConfig.appCfgDic["lessonFile_reqMaxLimit"] = "1";
        File.WriteAllText(Source + "/b.txt", "here");
        string[] paths = [Queue("a.mp3"), Queue("b.txt")];
        // Code 0 stands for no answer at all. With code 200 the request itself succeeds, yet the
        // page must not be kept as a.mp3.
        Fault fault = code == 0 ? Fault.Drop : Fault.Status(code, body);
        world.Service.Faults.Next("files/a.mp3", fault, -1);
        Fetch();
        Assert.Equal([false], ends);
        Assert.Equal([false, true], paths.Select(File.Exists));
        // One file that arrives is enough to clear the line of blame, although the download as a
        // whole was cut short.
        Assert.Equal((9, true, false), (Asked("a.mp3"), LessonDownloadManager.Instance.IsCutShort, LessonDownloadManager.Instance.IsLineDown));

        // The next time, all the others are here.
        foreach (bool isOutOfOrder in (bool[])[false, true])
        {
            // Source holds no a.mp3, so the first pass fails without any fault being set and the
            // line is not blamed. In the second pass the fault covers all addresses under files/,
            // and as b.txt is already on disk nothing arrives, so the line counts as down.
            world.Start();
            if (isOutOfOrder) world.Service.Faults.Next("files/", fault, -1);
            foreach (string name in (string[])["a.mp3", "b.txt"]) Queue(name);
            Fetch();
            Assert.Equal((false, isOutOfOrder), (ends[0], LessonDownloadManager.Instance.IsLineDown));
        }
    }

    [Fact]
    public void A_server_that_can_t_be_reached_keeps_nobody_from_the_files_of_the_others()
    {
        AppConfig.appCfgDic["lessonFile_reqMaxLimit"] = "1";
        File.WriteAllText(Source + "/film.mp4", "here");
        // Both dead addresses are queued ahead of the film and only one request runs at a time, so
        // the film comes only if their failures don't end the download.
        foreach (string name in (string[])["a.txt", "b.txt"])
            LoadResourceScene.addDownloadQueue("7", "http://localhost:1/" + name, DFileType.Other);
        string film = Queue("film.mp4");
        Fetch();
        Assert.Equal((false, true, true), (ends.Single(), File.Exists(film), LessonDownloadManager.Instance.IsCutShort));
    }

    [Fact]
    public void A_blank_around_an_address_or_in_its_place_keeps_no_file_away()
    {
        File.WriteAllText(Source + "/a.txt", "here");
        // An address that is only a blank must not make the download fail: the end reported below
        // is still true.
        LoadResourceScene.addDownloadQueue("7", " ", DFileType.Other);
        string path = LoadResourceScene.addDownloadQueue("7", $" {world.Service.Address}/files/a.txt ", DFileType.Other);
        Fetch();
        Assert.Equal((true, true), (ends.Single(), File.Exists(path)));
    }

    [Fact]
    public void A_file_with_a_long_Chinese_name_comes()
    {
        // Escaped, a character takes nine signs (three UTF-8 bytes of three signs), so the name in
        // the address is 40 × 9 + 4 = 364 long. Many file systems stop at 255, so the name on disk
        // can't simply be the escaped one. The extension has to survive.
        string name = new string('歌', 40) + ".txt";
        File.WriteAllText(Path.Combine(Source, name), "here");
        string path = Queue(Uri.EscapeDataString(name));
        Fetch();
        Assert.Equal((true, "here", ".txt"), (ends.Single(), File.ReadAllText(path), Path.GetExtension(path)));
    }

    [Fact]
    public void A_line_that_is_gone_for_a_moment_keeps_no_file_away()
    {
        string[] names = ["a.txt", "b.txt", "c.txt", "d.txt"];
        foreach (string name in names) File.WriteAllText(Path.Combine(Source, name), name);
        string[] paths = [.. names.Select(name => Queue(name))];
        world.Service.Faults.Next("files/", Fault.Drop, -1);
        LessonDownloadManager.Instance.DownloadLessonData(null, ends.Add, false, -1, false);
        double began = Time.Now;
        // Half a second is long enough for requests to fail and short enough that tries are left
        // when the line returns.
        world.Until(() => Time.Now > began + 0.5f);
        world.Service.Faults.Clear();
        world.Until(() => ends.Count > 0);
        Assert.Equal((true, true), (ends.Single(), paths.All(File.Exists)));
    }

    [Fact]
    public void Each_of_two_addresses_with_one_name_keeps_its_own_file()
    {
        string[] texts = [new('a', 400_000), new('b', 300_000)];
        // The first letter of the text doubles as the folder name, giving a/same.txt and
        // b/same.txt. The different lengths and letters would reveal any mixing of the two files.
        foreach (string text in texts)
            File.WriteAllText(Directory.CreateDirectory(Path.Combine(Source, text[..1])).FullName + "/same.txt", text);
        string[] paths = [Queue("a/same.txt"), Queue("b/same.txt")];
        Fetch();
        Assert.Equal([true], ends);
        Assert.Equal(texts, paths.Select(File.ReadAllText));

        // In another run, asked for in the other order. What an older version has left counts as right.
        world.Start();
        File.WriteAllText(LessonUtil.lessonPath("7") + "old.txt", "old");
        // The paths must follow from the addresses alone, since nothing is remembered from the
        // first run and the order is now reversed. A file lying under its plain name is taken as
        // it is.
        Assert.Equal([paths[1], paths[0], LessonUtil.lessonPath("7") + "old.txt"],
            new[] { "b/same.txt", "a/same.txt", "a/old.txt" }.Select(name => Queue(name)));
        // All three files are on disk, so none of them may be waiting for download.
        Assert.Empty(DFile.url_dFileDic);
    }

    [Fact]
    public void An_archive_counts_as_unpacked_only_when_it_was()
    {
        File.WriteAllText(Source + "/broken.zip", "no archive");
        using (ZipArchive zip = ZipFile.Open(Source + "/good.zip", ZipArchiveMode.Create))
        using (StreamWriter entry = new(zip.CreateEntry("inside.txt").Open())) entry.Write("here");
        string broken = Queue("broken.zip", DFileType.Zip), good = Queue("good.zip", DFileType.Zip);
        Fetch();
        Assert.Equal([false], ends);
        // The .dat file beside an archive marks it as unpacked, and it must be missing after a
        // failure, or the archive would not be tried again.
        Assert.Equal((false, true), (File.Exists(broken + ".dat"), File.Exists(good + ".dat")));
        Assert.Equal("here", File.ReadAllText(Path.Combine(Path.GetDirectoryName(good), "inside.txt")));
        Assert.Equal("", Queue("good.zip", DFileType.Zip));
    }

    [Fact]
    public void An_answer_can_t_have_other_files_of_this_machine_read()
    {
        string secret = world.Folder + "/secret.txt", mine = Platform.DataFolder + "/mine.txt";
        Directory.CreateDirectory(Platform.DataFolder);
        File.WriteAllText(secret, "secret");
        File.WriteAllText(mine, "mine");
        // A file address is accepted for a file inside the app's data folder, which is then copied
        // like a download.
        string copy = LoadResourceScene.addDownloadQueue("7", "file://" + mine, DFileType.Other);
        Fetch();
        Assert.Equal((true, "mine"), (ends[0], File.ReadAllText(copy)));
        File.WriteAllText(Source + "/next.txt", "here");
        // The secret lies outside the data folder. Its refusal makes the end false but doesn't
        // hold up the file queued after it.
        string stolen = LoadResourceScene.addDownloadQueue("7", "file://" + secret, DFileType.Other), next = Queue("next.txt");
        Fetch();
        Assert.Equal((false, false, true), (ends[0], File.Exists(stolen), File.Exists(next)));
    }

    /// <summary>
    /// The query and outer blanks are cut off. A name without an extension gets .mp4, and so does a
    /// video that already ends in .MP4. A sound font goes to folder 0 instead of the lesson's own,
    /// and the dots of ".." become underscores, so that name can't lead out of the folder.
    /// </summary>
    [Theory]
    [InlineData("http://x/FtMMYa?e=1", false, "lessons/600/FtMMYa.mp4")]
    [InlineData("http://x/v.MP4", true, "lessons/600/v.MP4.mp4")]
    [InlineData("http://x/song.mp3", false, "lessons/600/song.mp3")]
    [InlineData("http://x/piano.sf2 ", false, "lessons/0/piano.sf2")]
    [InlineData("http://x/..", false, "lessons/600/__.mp4")]
    public void An_address_has_one_place_on_the_device(string url, bool isVideo, string path) =>
        Assert.Equal(Platform.DataFolder + "/" + path, LessonUtil.URLtoLessonPath(url, "600", isVideo));
}
