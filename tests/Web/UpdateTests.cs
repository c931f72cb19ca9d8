/*
 * Checks the file update from reading its list to putting the new files in place. Run plays one
 * start of the program against a folder that serves as the server, or against none when server is
 * null, and returns once the update has ended or its Killer has struck. Write, Reset and Read set
 * up and compare folders as dictionaries from relative path to text. The test of slow lines does
 * without Run and moves the bytes and the clock itself.
 */
using CSUtils;
using StgUtils;
using Xunit;
using static CSUtils.AssetsUpdateTools;

namespace Tests.Web;

[Collection("stage")]
public sealed class UpdateTests
{
    const string Md5 = "0cc175b9c0f1b6a831c399e269772661";

    /// <summary>
    /// Each row holds the text, whether it is whole, and the paths expected from it. A line
    /// starting with █ names the folder for the files after it, and ██ leads back to the root. In
    /// the third row the size ? ends the reading, so a is kept and c is not reached. The last four
    /// rows would lead out of the folder and yield nothing.
    /// </summary>
    public static readonly TheoryData<string, bool, string> Lists = new()
    {
        { $"█\r\n\t{Md5}█1█a\r\n█d/e\r\n{Md5}█1█b\r\n", true, "a d/e/b" },
        { $"\uFEFF█d\r\n\t{Md5}█1█a\r\n██\n\t{Md5}█1█b\n\nx█y\n", true, "d/a b" },
        { $"█\n\t{Md5}█1█a\n\t{Md5}█?█b\n\t{Md5}█1█c", false, "a" },
        { $"█\n\t{Md5}█1█../a", false, "" },
        { $"█d/../../e\n\t{Md5}█1█a", false, "" },
        { $"█\n\t{Md5}█1█/etc/a", false, "" },
        { $"█\n\t{Md5}█1█c:\\a", false, "" },
    };

    [Theory]
    [MemberData(nameof(Lists))]
    public void A_list_is_read_whole_or_known_to_be_broken(string text, bool isWhole, string paths)
    {
        Assert.Equal(isWhole, FileMd5Util.TryReadTxt(text, out var files));
        Assert.Equal(paths, string.Join(' ', files.Keys));
    }

    sealed class Killed : Exception;

    /// <summary>Ends the run at its n-th log line; every file operation writes one.</summary>
    sealed class Killer(int linesLeft) : ILog
    {
        public bool IsDead { get; private set; }
        public void _SLog(byte type, string tag, string time, string log, LogStack stack, string color)
        {
            // With linesLeft 0 the first line already throws, with 4 the fifth. The count stays
            // below one from then on, so a killed run dies again at any further line.
            if (linesLeft-- > 0) return;
            IsDead = true;
            throw new Killed();
        }
    }

    [Fact]
    public void An_update_killed_at_any_moment_leaves_the_old_files_or_the_new_ones()
    {
        using var world = new AppWorld(false);
        string server = world.Folder + "/server", local = world.Folder + "/data/AssetBundles";
        // Numbers 0 to 4 exist only before and 40 to 44 only after, while 5 to 39 are in both,
        // some with the same text. So the update has to delete, add, replace and leave alone.
        Dictionary<string, string> before = Files("old", 0, 40), after = Files("new", 5, 45);
        Write(server, after);
        FileMd5Util.GenFileMd5List(server);

        int kept = 0, resumed = 0;
        Reset(local, before);
        // There is no upper bound: the kill point moves on by four lines until a run gets through
        // alive.
        for (int point = 0; ; point += 4)
        {
            var killer = new Killer(point);
            Run(world, server, local, killer);
            bool wasKilled = killer.IsDead;

            // The next start finds no server.
            Run(world, null, local, null);
            Dictionary<string, string> found = Read(local);
            bool isNew = found.OrderBy(f => f.Key).SequenceEqual(after.OrderBy(f => f.Key));
            bool isOld = found.OrderBy(f => f.Key).SequenceEqual(before.OrderBy(f => f.Key));
            Assert.True(isNew || isOld, $"A mixture after {point} lines: {string.Join(' ', found.Values.Distinct())}");
            if (!wasKilled) break;
            // After a kill that left the old files nothing is reset, so the next run starts with
            // whatever the broken one left behind.
            if (isOld) kept++;
            else
            {
                resumed++;
                Reset(local, before);
            }
        }
        // Both outcomes must have come up several times, or the loop would pass without having
        // tested one of the two phases.
        Assert.True(kept > 3 && resumed > 3, $"Killed {kept} times before and {resumed} times while the files were put in place.");

        // Of a broken-off update that was withdrawn nothing stays on the disk.
        Write(FolderCommit.TempOf(local), Files("withdrawn", 0, 9));
        Run(world, server, local, null);
        Assert.False(Directory.Exists(FolderCommit.TempOf(local)));
    }

    [Fact]
    public void A_finished_update_that_cannot_be_put_in_place_leaves_the_way_in_open_and_waits()
    {
        using var world = new AppWorld(false);
        string local = world.Folder + "/data/AssetBundles", temp = FolderCommit.TempOf(local);
        Dictionary<string, string> after = Files("new", 0, 9);
        Write(temp, after);
        FileMd5Util.GenFileMd5List(temp);
        // The list and the version belong beside the folder, not in it: the target has no slash
        // before the name. Together with the folder they make up a download that is finished but
        // not yet in place.
        File.Move(temp + "/" + FileMd5Util.cMd5ListName, temp + FileMd5Util.cMd5ListName, true);
        File.WriteAllText(temp + FileMd5Util.cVersionName, "new");
        // A folder bearing the name of the last file, d2/8.ab, keeps that file from being written.
        string inTheWay = local + "/" + after.Keys.Last();
        Directory.CreateDirectory(inTheWay);

        Run(world, null, local, null);
        Assert.NotEqual(after, Read(local));
        Directory.Delete(inTheWay);
        Run(world, null, local, null);
        Assert.Equal(after.OrderBy(file => file.Key), Read(local).OrderBy(file => file.Key));
    }

    [Fact]
    public void An_archive_is_unpacked_from_its_place_and_fetched_again_when_that_fails()
    {
        using var world = new AppWorld(false);
        string server = world.Folder + "/server", local = world.Folder + "/data/AssetBundles";
        Write(server, new() { ["a.ab"] = "a", ["d/pages.zip"] = "zip" });
        FileMd5Util.GenFileMd5List(server);
        var unpacked = new List<string>();
        Action<string, string, Action<bool>> before = CParameter.onUnZip;
        try
        {
            foreach (bool isSuccess in (bool[])[false, true, true])
            {
                Action unpack = null;
                // Unpacking is put off until Run has returned, so the update must report its end
                // without waiting for done. The first round fails, the second fetches and unpacks
                // again, and the third finds nothing to do, which makes two entries.
                CParameter.onUnZip = (file, _, done) => unpack = () =>
                {
                    unpacked.Add(file + " " + File.ReadAllText(file));
                    done(isSuccess);
                };
                Run(world, server, local, null);
                unpack?.Invoke();
            }
        }
        finally { CParameter.onUnZip = before; }
        Assert.Equal(Enumerable.Repeat(local + "/d/pages.zip zip", 2), unpacked);
    }

    /// <summary>Five files at a time share the line.</summary>
    /// <param name="breaks">The seconds at which all that are on their way begin anew.</param>
    [Theory]
    [InlineData(100_000, true)]
    [InlineData(100_000, true, 12, 24)]
    [InlineData(30_000, false)]
    public void Many_files_arrive_over_a_line_that_is_quick_enough_for_one(int bytesPerSecond, bool isSuccess, params int[] breaks)
    {
        // Seven files make 2,800,000 bytes, 28 seconds at 100,000 a second. Shared by five, each
        // gets 2,000 bytes per tenth of a second and needs 20 seconds, although alone it would
        // take 4.
        const int Size = 400_000;
        using var world = new AppWorld(false);
        string server = world.Folder + "/server";
        Write(server, Enumerable.Range(0, 7).ToDictionary(i => i + ".ab", i => new string((char)('a' + i), Size)));
        FileMd5Util.GenFileMd5List(server);
        StgUpdateTools.Register();
        List<DownFileData> onTheirWay = [];
        CParameter.onStartBigFileDownLoad = onTheirWay.Add;
        CParameter.onCancelBigFileDownLoad = down => onTheirWay.Remove(down);

        bool? end = null;
        var update = new AssetsUpdateTools();
        update.Start(server, world.Folder + "/data/AssetBundles", false, null, (_, ok, _) => end = ok);
        world.Until(() => update._updatePart.m_isDownloading);
        for (int tenths = 0; end == null; tenths++)
        {
            update.Update(tenths / 10f);
            // A copy is walked, because finished downloads leave the list inside the loop and
            // their end may bring in the next.
            foreach (DownFileData down in onTheirWay.ToArray())
            {
                // Negative progress takes back what had been counted, as a transfer that begins
                // anew has to.
                if (breaks.Any(second => second * 10 == tenths)) down.onProgressEvent(-down.alreadyDownloadSize, Size, "");
                down.onProgressEvent(bytesPerSecond / 10 / onTheirWay.Count, Size, "");
                if (down.alreadyDownloadSize < Size) continue;
                onTheirWay.Remove(down);
                CFile.CopyFile(down.downloadUrl, down.fileSavePath, null);
                down.onEndEvent(true, "");
            }
        }
        Assert.Equal(isSuccess, end);
    }

    /// <summary>
    /// Number 3 becomes 3.ab, 4 becomes d1/4.ab and 5 becomes d2/5.ab. Every fourth file reads
    /// "same" whatever the content asked for.
    /// </summary>
    static Dictionary<string, string> Files(string content, int from, int to) =>
        Enumerable.Range(from, to - from).ToDictionary(i => (i % 3 == 0 ? "" : "d" + i % 3 + "/") + i + ".ab",
            i => i % 4 == 0 ? "same" : content);

    static void Write(string folder, Dictionary<string, string> files)
    {
        foreach ((string path, string text) in files)
        {
            Directory.CreateDirectory(Path.GetDirectoryName(folder + "/" + path));
            File.WriteAllText(folder + "/" + path, text);
        }
    }

    static void Reset(string folder, Dictionary<string, string> files)
    {
        foreach (string old in new[] { folder, folder + ".temp" })
            if (Directory.Exists(old)) Directory.Delete(old, true);
        Write(folder, files);
        File.WriteAllText(folder + FileMd5Util.cVersionName, "old");
    }

    static Dictionary<string, string> Read(string folder) =>
        Directory.GetFiles(folder, "*", SearchOption.AllDirectories)
            .Where(f => !f.EndsWith(FileMd5Util.cxen))
            .ToDictionary(f => CFile.GetRelativePath(folder, f), File.ReadAllText);

    static void Run(AppWorld world, string server, string local, Killer killer)
    {
        world.Start();
        StgUpdateTools.Register();
        CParameter.isShowLog = true;
        CSConfig.RegisterData("ABUpdate_isShowLog", "1");
        bool isOver = false;
        // Set only after the start, so that its log lines do not count towards the kill point. It
        // is cleared at the end, or a dead Killer would go on throwing.
        CLog.logObj = killer;
        try { new StgUpdateTools().Start(server, local, false, null, (_, _, _) => isOver = true); }
        catch (Killed) { }
        // The catch above covers only a death inside Start; one in a later frame is noticed
        // through IsDead.
        world.Until(() => isOver || killer?.IsDead == true);
        CLog.logObj = null;
    }
}
