/*
 * Checks what happens to files that arrive packed or in groups: LZMA packs, zip archives, MD5
 * record lists, the files of a lesson and art sets. The constructor writes a source folder, with a
 * Chinese folder name and a well compressible text, and lets the service offer it under files.
 * Tests may add to that folder later, as it is served from disk. Work that ends in a callback is
 * driven by world.Until, which steps frames until the callback has set its result.
 */
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;
using static CSUtils.AssetsUpdateTools;

namespace Tests.Web;

[Collection("stage")]
public sealed class PackedFileTests : IDisposable
{
    readonly AppWorld world = new();

    public PackedFileTests()
    {
        CFile.WriteAllText(At("source/a.txt"), "plain");
        CFile.WriteAllText(At("source/歌/b.txt"), new string('音', 3000));
        world.Service.AddFolder("files", At("source"));
    }

    public void Dispose() => world.Dispose();

    string At(string path) => world.Folder + "/" + path;

    [Fact]
    public void A_folder_survives_packing_and_a_pack_that_leads_outside_changes_nothing()
    {
        Assert.True(Lzma7zip.Compress(At("source"), At("all.zupk"), null, null));
        // The repeated character alone takes 9000 bytes in UTF-8, so at most 500 proves that the
        // pack is compressed.
        Assert.InRange(new FileInfo(At("all.zupk")).Length, 14, 500);
        Assert.True(Lzma7zip.DoCompress(At("all.zupk"), At("out"), null, null));

        // The entry is called ../x, which from the folder out would land beside it, just where the
        // check below looks.
        File.WriteAllBytes(At("bad.upk"), [1, 0, 0, 0, 0, 0, 0, 0, 24, 0, 0, 0, 1, 0, 0, 0, 4, 0, 0, 0, .. "../x!"u8]);
        Lzma7zip.CompressFile(At("bad.upk"), At("bad.zupk"));
        Assert.False(Lzma7zip.DoCompress(At("bad.zupk"), At("out"), null, () => Assert.Fail("It ended well")));
        Assert.False(File.Exists(At("x")));
        // The files of the good pack, unpacked into the same folder before, are still whole.
        Assert.Equal(new string('音', 3000), File.ReadAllText(At("out/歌/b.txt")));
    }

    [Theory]
    [InlineData("secret", ZipManager.ZipStatusType.Finish)]
    [InlineData("", ZipManager.ZipStatusType.Error)]
    public void An_archive_with_a_password_opens_with_it_only(string password, ZipManager.ZipStatusType end)
    {
        ZipManager.Instance.MakeZipFile(At("source"), At("all.zip"), null, password: "secret");
        List<(ZipManager.ZipStatusType Status, float Share)> reports = [];
        ZipManager.Instance.UnZip(At("all.zip"), At("out"), password, null, (_, _, status, share, _, _) => reports.Add((status, share)));
        world.Until(() => reports.Exists(report => report.Status != ZipManager.ZipStatusType.Running));
        // Nothing follows the end.
        double ended = Time.RealNow;
        // Goes on stepping frames for 0.2 s, so that a late report would still get into the list.
        world.Until(() => Time.RealNow > ended + 0.2f);
        // The last report carries a share of 1 after success and -1 after an error.
        Assert.Equal((end, password == "" ? -1 : 1), reports[^1]);
        Assert.Single(reports, report => report.Status != ZipManager.ZipStatusType.Running);
        Assert.Equal(password != "", File.Exists(At("out/歌/b.txt")));
    }

    [Fact]
    public void The_list_of_records_keeps_only_complete_files()
    {
        // The size is beyond 32 bits, so a record that cut it down would fail the comparison at
        // the end.
        var late = new Md5File("歌/b", "m2", 1L << 40, 1) { fileType = AssetsUpdateTools.EFileType.e02_new };
        string path = FileMd5Util.FileMd5Dic_SaveToBytes(new() { ["a"] = new("a", "m1", 1, 0), ["歌/b"] = late }, At("source"));
        // The record of 歌/b is still marked as new and is left out of what is read.
        Assert.Equal(["a"], FileMd5Util.FileMd5Dic_ReadBytes(path).Keys);
        // OpenWrite keeps the existing bytes, so the progress goes into the saved list without
        // writing it anew. The stream must be closed before the list is read.
        using (FileStream records = File.OpenWrite(path)) late.RefreshProgress(records);
        Assert.Equal(late, FileMd5Util.FileMd5Dic_ReadBytes(path)["歌/b"]);
    }

    [Fact]
    public void A_lesson_s_files_are_fetched_once_and_a_broken_archive_fails_it()
    {
        // It downloads well but cannot be unpacked, so lesson 8 has to fail after the transfer.
        File.WriteAllText(At("source/broken.zip"), "no archive");
        bool Fetch(string id, string file)
        {
            bool? end = null;
            // The help address leads to a page and must not be fetched as a file; FilesOf below
            // names a.txt alone.
            string json = $$"""{"id":"{{id}}","steps":[{"sound":"{{world.Service.Address}}/files/{{file}}","help":"http://x/y.html?a"}]}""";
            CJsonFileDownloadManager.Instance.ParseDownloadStr(json, id, null, isSuccess => end = isSuccess, false, 0, false);
            world.Until(() => end != null);
            return end.Value;
        }
        Assert.Equal([true, true, false], [Fetch("7", "a.txt"), Fetch("7", "a.txt"), Fetch("8", "broken.zip")]);
        // The second call for lesson 7 succeeds without another GET.
        Assert.Single(world.Service.Journal.For("files/a.txt"), entry => entry.Method == "GET");
        Assert.Equal(["/lesson_data/files/a.txt"], DJsonIdFileManage.FilesOf("7").Keys);
        // The next use of Instance makes a new manager, so the list it gives must come from what
        // was saved. Lesson 8 failed and is not in it.
        EngineObject.DestroyNow(CJsonFileDownloadManager.Instance.Object);
        Assert.Equal(["7"], CJsonFileDownloadManager.Instance.getDownloadList().Select(row => row.lessonId));
    }

    [Fact]
    public void An_art_set_that_fails_is_reported_and_the_others_arrive()
    {
        CFile.WriteAllText(At("source/Art02/a.txt"), "art");
        // Art02 gets files and a list, while Art01 has no folder on the server and therefore
        // fails.
        FileMd5Util.GenFileMd5List(At("source/Art02"));
        AppConfig.appCfgDic["subArtABUrl"] = world.Service.Address + "/files/";
        (bool, string)? end = null;
        MainAssetsManager.SubArtUpdate([CArt.art01, CArt.art02], 0, null, null, (isSuccess, failed) => end = (isSuccess, failed));
        world.Until(() => end != null);
        // One failure makes the whole result false and names the set, but does not keep Art02 from
        // arriving.
        Assert.Equal((false, "Art01"), end);
        Assert.True(File.Exists(Platform.DataFolder + "/abs/Art02/a.txt"));
    }
}
