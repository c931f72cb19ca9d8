/*
 * Checks how the program's text configuration is read and which source of a setting wins. Table
 * reads the block format through AssetCfg, while the other tests go through AppConfig with its
 * packaged file, its file in the data folder and a remote one. Each test builds its own AppWorld,
 * because the paths, the network state and AppConfig are static, and the shared collection keeps
 * the tests from overlapping.
 */
using CSUtils;
using StageEngine;
using StgUtils;
using Xunit;

namespace Tests.Web;

[Collection("stage")]
public sealed class ConfigurationFileTests
{
    sealed class Table : AssetCfg { public override string fileName => "/Table.txt"; }

    [Fact]
    public void The_block_text_gives_its_lines_as_they_are_asked_for()
    {
        using var world = new AppWorld(false);
        // A █ opens a block and 〓 parts its key from its text. The second KEYS block, the empty
        // lines and the line without a key are there to be ignored.
        CFile.WriteAllText(
            world.Folder + "/Table.txt",
            "note█ Keys 〓\r\n\ta\n\n b\na\n█KEYS〓c█map〓x=2\nx/y=1\n=3█lists〓aↂbↂa\nc█flag〓TRUE█size〓12x█path〓${App_persistentDataPath}/a{{b}}",
            null);
        AssetCfg table = new Table().LoadData(world.Folder);
        Assert.Equal(["a", "b", "a"], table.dataDic["keys"]);
        // The given defaults come first, and the second "a" is dropped, though dataDic above keeps
        // it.
        Assert.Equal(["z", "a", "b"], table.GetStringArr("Keys", ["z"]));
        // With the last argument true, TRUE is lowered first and then equals the default, so one
        // entry is left.
        Assert.Equal(["true"], table.GetStringArr("flag", ["true"], true));
        // The line "=3" has no key and is left out; x/y comes before x although the file has it
        // second.
        Assert.Equal(["x/y", "x"], table.GetStringDic("map").Keys);
        Assert.Equal([["a", "b"], ["c"]], table.GetStringArrArr("lists"));
        // "12x" is no number, so the default 5 is returned.
        Assert.Equal((true, 5, "none"), (table.GetBool("flag"), table.GetInt("size", 5), table.GetStr("missing", "none")));
        // The placeholder becomes the data folder, and doubled braces stand for single ones.
        Assert.Equal(Platform.DataFolder + "/a{b}", table.GetStr("path"));
    }

    [Fact]
    public void The_sandbox_file_wins_until_a_new_package_comes()
    {
        using var world = new AppWorld(false);
        CFile.WriteAllText(world.Folder + "/packaged/AppConfig.txt", "Name = packaged\r\n//isDebug=1\nisUseAssetBundleLoad=0", null);
        CFile.WriteAllText(world.Folder + "/data/AppConfig.txt", "name own", null);
        CFile.WriteAllText(world.Folder + "/packaged/BuildInfo.txt", "x▅1▅1", null);
        world.Start();
        // The first start meets a new package; at this second one it is known, so the file in the
        // data folder counts.
        world.Start();
        AppConfig.Init();
        Assert.Equal("own", AppConfig.GetStr("NAME"));

        CFile.WriteAllText(world.Folder + "/packaged/BuildInfo.txt", "x▅1▅2", null);
        world.Start();
        AppConfig.Init();
        Assert.Equal(("packaged", false, true), (AppConfig.GetStr("name"), AppConfig.isDebug, AppConfig.isUseAssetBundleLoad));
        // The line that is commented out is gone and the line endings are unified.
        Assert.Equal("Name = packaged\nisUseAssetBundleLoad=0\n", AppConfig.GetAppConfigStr());
    }

    [Theory]
    [InlineData(0.4, 0.05)]
    [InlineData(60, 1.9)]
    public void Remote_settings_wait_up_to_two_seconds_for_the_network(double offline, double least)
    {
        using var world = new AppWorld();
        world.Service.AddFolder("settings", world.Folder + "/remote");
        CFile.WriteAllText(world.Folder + "/remote/AppConfig.txt", "name=remote", null);
        CFile.WriteAllText(world.Folder + "/data/AppConfig.txt", $"name=own\nkept=1\ncfgUrl={world.Service.Address}/settings", null);
        Platform.Network = NetworkKind.None;
        // Disposed with the test, so that in the 60 second case it cannot switch the network on
        // during a later one.
        using var connecting = new Timer(_ => Platform.Network = NetworkKind.Local, null,
            TimeSpan.FromSeconds(offline), Timeout.InfiniteTimeSpan);

        AppConfig.LoadData();
        // The remote file replaces name but leaves kept, which it does not mention. The local
        // service answers even while the platform reports no network, so both cases end alike.
        Assert.Equal(("remote", 1), (AppConfig.GetStr("name"), AppConfig.GetInt("kept")));
        const string Waited = "AppConfig.cfgUrl.等待网络的时间.......";
        Assert.True(double.Parse(Assert.Single(world.Log, line => line.StartsWith(Waited))[Waited.Length..]) >= least);
        // Offline for 60 s, the wait gives up after about two and logs it; after 0.4 s the network
        // is back in time.
        Assert.Equal(offline > 2, world.Log.Contains("没有网络....被迫停止....."));
    }
}
