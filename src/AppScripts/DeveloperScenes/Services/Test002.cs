/*
 * Offers one method per service check; the unzip check also runs by itself on the first frame.
 * Files that the checks make go into a developer folder under the data folder. The web server
 * outlives the method that starts it, so it is closed when the scene object is destroyed and also
 * when the app quits. The game check runs in stages: set up the data, wait, load the bundle, then
 * build the game.
 */
using System.IO.Compression;
using CSAppScripts;
using CSGames;
using CSRunTime;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;
using static StageEngine.DevLog;

namespace AppScripts;

/// <summary>One-shot checks of the app's services.</summary>
public sealed class Test002 : DevScript
{
    const int BalanceGame = 4;

    /// <summary>
    /// CreateDirectory leaves an existing folder alone, so each use makes sure that the folder is
    /// there.
    /// </summary>
    static string Folder => Directory.CreateDirectory(Platform.DataFolder + "/developer").FullName;

    protected override void OnFirstFrame() => Test_UnZip();
    /// <summary>
    /// Sent whether or not Test_WebServer was ever called.
    /// </summary>
    protected override void OnDestroyed() => CloseWebServer();

    static void CloseWebServer() => Command.Cmd("CloseCWebListener");

    /// <summary>The archive is made of the packaged scores when it is first needed.</summary>
    public void Test_UnZip()
    {
        string archive = Folder + "/scores.zip";
        // CreateFromDirectory throws if the archive exists. Scores that change later therefore
        // reach it only after the old archive is deleted.
        if (!File.Exists(archive)) ZipFile.CreateFromDirectory(Platform.PackagedFolder + "/bgt", archive);
        ZipManager.UnZip(archive, archive + ".zzz", _ => { });
        CLog.i(Object.Tag, "结束");
    }

    public void Test_RunTime()
    {
        CSRunTime_Test.Test_RunTime();
        CLog.i(Object.Tag, "结束");
    }

    public void Test_WebServer()
    {
        // Without the setting, pages come from the developer folder, which is the web root as
        // well.
        string pages = AppConfig.GetStr("dev_webSrcDir", Folder);
        Command.Cmd("StartupWebListener", "port=9000", "webRootDir=" + Folder, "isTest=1", "webSrcDir=" + pages);
        CMonoMonitor.RegisterAppQuitEvent("dsdsd", CloseWebServer);
    }

    public void Test_MainAssetsManager() =>
        MainAssetsManager.StartUpdate(false, "", (_, _) => { },
            (_, _) => LogError("ddddd....." + MainAssetsManager.Load<Font>("Font/FZY4JW").Name));

    public void Test_LittleGameAssetsTools()
    {
        LogError("....002");
        LittleGameAssetsTools.HandleData.Init(null, null);
        // The bundle is loaded only after this delay, and test_InitGame must follow the load
        // because it takes its template from there.
        CDelay.Wait(2).SetCallGo(this).onDelayCallback = _ =>
        {
            LittleGameAssetsTools.LoadAssetBundle(BalanceGame);
            LogError(".....4..");
            test_InitGame();
        };
    }

    public void test_InitGame()
    {
        SceneObject game = LittleGameAssetsTools.LoadGo("GAnswer_BalanceGame/Prefabs/GAnswer_BalanceGame", Object);
        if (game == null)
        {
            LogError("The balance game's template is not loaded.");
            return;
        }
        Image[] background = [.. game.getChildByName("BGimage").GetAllInChildren<Image>()];
        Log("加载图集...........");
        // Fetched once and shared by all the background images. The game is made active only
        // afterwards, so it is switched on with its pictures in place.
        Sprite picture = SpriteAtlasUtil.GetSpriteAtlas("GAnswer_BalanceGame/Sprites/Sprites_BalanceGame").GetSprite("background2");
        foreach (Image part in background) part.Sprite = picture;
        game.Active = true;
    }

    public void Test_Varint() => Varint_test.VarintTests();
    /// <summary>
    /// CopyFile is an iterator: calling it copies nothing until StartRoutine steps through it.
    /// </summary>
    public void Test_CopyFile() => StartRoutine(TestSwitch.CopyFile("W5-M1-H4"));
}
