/*
 * Checks how asset bundles are looked up and how they get from the installed package or a content
 * server into the data folder. The constructor writes a small package of lists and bundle files,
 * and Stamp gives it a build stamp and restarts the world. Update runs the real update and steps
 * frames until it reports a state and a success flag. The tests then compare the files in the data
 * folder and the requests in the service's journal.
 */
using CSGames;
using CSUtils;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;
using static CSGames.LittleGameAssetsTools.HandleData;

namespace Tests.Web;

/// <summary>
/// Tests of one collection run one after another, which the static state of the platform, BuildInfo
/// and AppConfig requires.
/// </summary>
[Collection("stage")]
public sealed class AssetTests : IDisposable
{
    readonly AppWorld world = new();
    string Packaged => world.Folder + "/packaged/AssetBundles";
    string Local => world.Folder + "/data/AssetBundles";

    public AssetTests()
    {
        // The list mixes letter case, line endings and tabs and names Sound.ab a second time
        // without files. The reader has to cope with that: Sound/ and Click.mp3 must come out as
        // assets/resourcesab/sound/click.mp3.
        Write(
            Packaged,
            "ab-fileList.txt",
            "█Sound.ab█Assets/ResourcesAB/Sound/\r\n\tClick.mp3\r\n\tIcons.png▌1_01_002_003▌1_01_002_004\r\n█Sound.ab\r\n"
                + "█main.ab█Assets/ResourcesAB/\nUI/Click.png\nScenes/Menu.scene");
        // The repeated main.ab has to count once, as the check of relyArr expects.
        Write(Packaged, "ab-rely.txt", "➜sound.ab\n\tmain.ab\n\tmain.ab\n");
        Write(Packaged, "ABLoadCfg.txt", "█loadOmitPrefixArr〓Resources/");
        Write(Packaged, "sound.ab", "one");
        Stamp("x▅26-03-01::10-20▅57");
    }

    public void Dispose() => world.Dispose();

    static void Write(string folder, string name, string text)
    {
        Directory.CreateDirectory(folder);
        File.WriteAllText(folder + "/" + name, text);
    }

    /// <summary>
    /// Call it after the bundle files are written, since the MD5 list must describe their final
    /// content. The restart lets the program meet the new stamp.
    /// </summary>
    void Stamp(string stamp)
    {
        AssetsUpdateTools.FileMd5Util.GenFileMd5List(Packaged);
        Write(world.Folder + "/packaged", "BuildInfo.txt", stamp);
        world.Start();
    }

    (int State, bool IsSuccess) Update(string url = null, bool isForced = false)
    {
        (int, bool)? end = null;
        MainAssetsManager.StartUpdate(isForced, url, null, (state, isSuccess) => end = (state, isSuccess));
        // The end may be reported frames later, so end stays null until the callback has run.
        world.Until(() => end != null);
        return end.Value;
    }

    [Fact]
    public void An_asset_answers_to_its_path_its_route_its_name_and_its_ids()
    {
        Update();
        AssetBundleData data = MainAssetsManager.data;
        // The full path in another letter case, the route without its extension and the route with
        // it all lead to one asset.
        foreach (string path in new[] { "ASSETS/resourcesab/Sound/Click.mp3", "Sound/Click", "sound/click.mp3" })
            Assert.Equal("assets/resourcesab/sound/click.mp3", ABObj.Find(path, null, data).assetsPath);
        // Two assets are called click, an mp3 and a png; the requested type decides between them.
        Assert.Equal("assets/resourcesab/ui/click.png", ABObj.Find("click", typeof(Sprite), data).assetsPath);
        Assert.True(ABObj.Find("menu", typeof(Scene), data).isScene);
        // Matches 1_01_002_004, the second of the two ids that the list gives Icons.png.
        CInt4 id = CInt4.Get(1, 1, 2, 4);
        // An asset with several ids needs the id in its path as well, or its two sprites could not
        // be told apart.
        Assert.Equal("assets/resourcesab/sound/icons.png➜1_01_002_004✪", data.GetAssetsPath(id, typeof(Sprite)));
        // Both ids starting with 1, 1 are found, though the last two arguments are 0.
        Assert.Equal([CInt4.Get(1, 1, 2, 3), id], MainAssetsManager.FindPrefabArrayC(1, 1, typeof(Sprite), 0, 0));
        Assert.Equal(["main.ab"], ABPackage.Get("Sound.ab", data).relyArr);

        var made = new SceneObject();
        // No file of the list has this id, so the path has to lead to the registered object
        // itself.
        id = CInt4.Get(9, 1, 1, 1);
        MainAssetsManager.GameObjectCustomFakeTypeRegister(id, made);
        Assert.Same(made, data.Load(data.GetAssetsPath(id, typeof(SceneObject)), typeof(SceneObject)));
    }

    [Fact]
    public void Each_new_package_reaches_the_sandbox_whole_and_a_known_one_costs_nothing()
    {
        // The stamp's parts 26-03-01::10-20 and 57 become a full date with the build number in
        // brackets. The data folder is still empty, hence a new install.
        Assert.Equal(("2026-03-01::10-20(57)", "2026-03-01", EAppOpenType.e02_newInstall),
            (BuildInfo.buildTime, BuildInfo._buildDate, BuildInfo.appOpenType));
        Assert.Equal((0, true), Update());
        Assert.Equal("one", File.ReadAllText(Local + "/sound.ab"));

        // The same package again: what lies there is left alone.
        world.Start();
        // A text of its own shows whether the next update copies the file again.
        File.WriteAllText(Local + "/sound.ab", "own");
        Assert.Equal((EAppOpenType.e01_open, (0, true)), (BuildInfo.appOpenType, Update()));
        Assert.Equal("own", File.ReadAllText(Local + "/sound.ab"));

        // Closed after the stamp of a new package was saved and before its files were there.
        Write(Packaged, "sound.ab", "two");
        // No Update follows this stamp before the next restart, which plays the part of a program
        // closed too early.
        Stamp("x▅26-03-02::10-20▅58");
        Assert.Equal(EAppOpenType.e03_coverInstall, BuildInfo.appOpenType);
        world.Start();
        // The stamp now counts as known, yet the files are still old. The update therefore cannot
        // rely on the open type to decide whether to copy.
        Assert.Equal(EAppOpenType.e01_open, BuildInfo.appOpenType);
        Update();
        Assert.Equal("two", File.ReadAllText(Local + "/sound.ab"));
    }

    [Fact]
    public void The_games_of_a_new_package_take_the_place_of_an_update_that_broke_off()
    {
        string packaged = CopyStreamingAssetsFile.streamingAssetsFilePath, games = LittleGameAssetsTools.persistentLoadPath;
        string temp = FolderCommit.TempOf(games);
        Write(packaged, "fileList.txt", "/puzzle.ab");
        Write(packaged, "puzzle.ab", "packaged");
        // The only file of the update had been moved to its place.
        Write(temp, "puzzle.ab", "of the update");
        // Made while puzzle.ab is still there, so after the deletion the list names a file that is
        // gone from the temporary folder, just as after a move.
        AssetsUpdateTools.FileMd5Util.GenFileMd5List(temp);
        File.Delete(temp + "/puzzle.ab");

        CopyStreamingAssetsFile.Start();
        // Finishing must not bring the old update back over the games that were just copied.
        FolderCommit.Finish(games);
        Assert.Equal("packaged", File.ReadAllText(games + "/puzzle.ab"));
    }

    [Fact]
    public void The_content_server_brings_what_is_missing_and_a_bad_file_changes_nothing()
    {
        string server = world.Folder + "/server";
        // The .xen files describe the package, not the server; GenFileMd5List writes the server's
        // own once its content is final.
        foreach (string file in Directory.GetFiles(Packaged).Where(f => !f.EndsWith(".xen")))
            Write(server, Path.GetFileName(file), File.ReadAllText(file));
        Write(server, "sound.ab", "new");
        // The space in the folder name also tests how addresses are escaped.
        for (int i = 0; i < 12; i++) Write(server + "/more files", i + ".ab", "new" + i);
        AssetsUpdateTools.FileMd5Util.GenFileMd5List(server);
        world.Service.AddFolder("bundles", server);
        string url = world.Service.Address + "/bundles";
        AppConfig.isUseNetworkUpdate = true;

        // "bad7" is as long as "new7", so the length alone cannot give it away.
        world.Service.Faults.Next("7.ab", Fault.Body("bad7"));
        Assert.Equal((2, false), Update(url));
        // sound.ab may have arrived well, but no file is replaced until the whole update is good.
        Assert.Equal("one", File.ReadAllText(Local + "/sound.ab"));

        world.Service.Journal.Clear();
        Assert.Equal((1, true), Update(url));
        Assert.Equal("new", File.ReadAllText(Local + "/sound.ab"));
        Assert.Equal("new7", File.ReadAllText(Local + "/more files/7.ab"));
        // Thirteen bundles differ from the package: sound.ab and twelve new ones. At most 12
        // requests mean that something was kept from the failed try, and at least one is needed
        // for 7.ab.
        Assert.InRange(world.Service.Journal.For(".ab").Length, 1, 12);

        world.Service.Journal.Clear();
        Assert.Equal((0, true), Update(url));
        // A second update in the same run is answered without asking the server.
        Assert.Empty(world.Service.Journal.Entries);
        world.Start();
        AppConfig.isUseNetworkUpdate = true;
        Assert.Equal((3, true), Update(url));
        // After a restart the version file is enough to see that nothing is new.
        Assert.Equal("GET bundles/ab-version.xen", Assert.Single(world.Service.Journal.Entries).ToString());
        // The flag is static and would otherwise send later tests to the network.
        AppConfig.isUseNetworkUpdate = false;
    }
}
