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
        CFile.WriteAllText(
            world.Folder + "/Table.txt",
            "note█ Keys 〓\r\n\ta\n\n b\na\n█KEYS〓c█map〓x=2\nx/y=1\n=3█lists〓aↂbↂa\nc█flag〓TRUE█size〓12x█path〓${App_persistentDataPath}/a{{b}}",
            null);
        AssetCfg table = new Table().LoadData(world.Folder);
        Assert.Equal(["a", "b", "a"], table.dataDic["keys"]);
        Assert.Equal(["z", "a", "b"], table.GetStringArr("Keys", ["z"]));
        Assert.Equal(["x/y", "x"], table.GetStringDic("map").Keys);
        Assert.Equal([["a", "b"], ["c"]], table.GetStringArrArr("lists"));
        Assert.Equal((true, 5, "none"), (table.GetBool("flag"), table.GetInt("size", 5), table.GetStr("missing", "none")));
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
        world.Start();
        AppConfig.Init();
        Assert.Equal("own", AppConfig.GetStr("NAME"));

        CFile.WriteAllText(world.Folder + "/packaged/BuildInfo.txt", "x▅1▅2", null);
        world.Start();
        AppConfig.Init();
        Assert.Equal(("packaged", false, true), (AppConfig.GetStr("name"), AppConfig.isDebug, AppConfig.isUseAssetBundleLoad));
        Assert.Equal("Name = packaged\nisUseAssetBundleLoad=0\n", AppConfig.GetAppConfigStr());
    }
}
