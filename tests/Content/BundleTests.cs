/*
 * Builds small content trees with Workshop in a temporary folder and reads the results back, both
 * as bundles and through the app's AssetBundleData. Each test first writes its sources with Write,
 * then calls Build, and opens a StageFixture before it loads any built object. The tests cover
 * what goes into a bundle, how its assets are found, what is reported as missing, and when a build
 * does work again.
 */
using ContentBuild;
using StageEngine;
using Xunit;

namespace Content;

/// <summary>A small source tree of its own: one game, one shared picture.</summary>
[Collection("stage")]
public sealed class BundleTests : IDisposable
{
    /// <summary>
    /// The size of 40 by 20 comes back in the checks, and nine='4' is what makes an image of it
    /// Sliced.
    /// </summary>
    const string Svg = "<svg xmlns='http://www.w3.org/2000/svg' width='40' height='20' nine='4'><rect width='40' height='20' fill='#f00'/></svg>";
    /// <summary>
    /// xUnit makes a new object for each test, so every test has its own empty tree, and Dispose
    /// removes it with the built output.
    /// </summary>
    readonly string root = Directory.CreateTempSubdirectory("content").FullName;
    public void Dispose() => Directory.Delete(root, true);

    void Write(string name, string text)
    {
        string file = Path.Combine(root, name);
        Directory.CreateDirectory(Path.GetDirectoryName(file));
        File.WriteAllText(file, text);
    }

    /// <summary>
    /// Uses a new Workshop each time, so only what lies on disk carries over from one build to the
    /// next; built tells whether there was work to do.
    /// </summary>
    Workshop Build(out bool built)
    {
        var shop = new Workshop(root);
        built = shop.Build(false);
        return shop;
    }

    [Fact]
    public void GameFolderBecomesABundleThatShowsItsOwnAndSharedPictures()
    {
        // Replaces both widths in the text, so this picture is 60 by 20 and can be told from the
        // fish.
        Write("content/art/star.svg", Svg.Replace("40", "60"));
        Write("content/fragments/star.xml", "<image sprite='star' />");
        Write(
            "src/CSGames/Games/GTest_Game/Prefabs/Sub/Game.xml",
            "<node name='Game'><image name='fish' /><star /><image name='other' sprite='backgrounds/squid' /><AudioSource clip='pop' /></node>");
        Write("src/CSGames/Games/GTest_Game/Sprites/fish.svg", Svg);
        Write("src/CSGames/Games/GTest_Game/Sprites/Game.svg", Svg);
        Write("src/CSGames/Games/GTest_Game/Media/pop.sound", "sine C5>G5 for 0.1");
        // The game names a picture of another game only inside a string in its code. That is
        // enough for gtest_other to be listed in ab-rely.txt.
        Write("src/CSGames/Games/GTest_Game/Game.cs", "class Game { string p = \"GTest_Other/Sprites/x\"; }");
        Write("src/CSGames/Games/GTest_Other/Sprites/x.svg", Svg);

        var shop = Build(out _);
        Assert.Empty(shop.Problems);
        string lacking = Assert.Single(shop.Missing);
        Assert.StartsWith("gtest_game: picture 'backgrounds/squid', first in ", lacking);
        // Nothing changed in between, yet the second build has to report the same lacking picture
        // again.
        Assert.Equal([lacking], Build(out _).Missing);
        string games = Path.Combine(root, "out/content/AssetBundle_LittleGames");
        Assert.Contains(
            "██gtest_game█Assets/Games/GTest_Game/ResourcesAB/\r\n\tGTest_Game/Media/pop.wav\r\n",
            File.ReadAllText(Path.Combine(games, "ab-fileList.txt")));
        Assert.Equal("➜gtest_game\r\n\tgtest_other\r\n", File.ReadAllText(Path.Combine(games, "ab-rely.txt")));

        using StageFixture stage = new();
        var bundle = Bundle.Open(Path.Combine(games, "gtest_game.ab"));
        var game = (SceneObject)bundle.Get("assets/games/gtest_game/resourcesab/gtest_game/prefabs/sub/game.xml", typeof(SceneObject));
        Assert.Equal((new Vector2(40, 20), ImageType.Sliced),
            (game.Transform.Find("fish").Object.Rect.Size, game.Transform.Find("fish").Get<Image>().Type));
        Assert.Equal(new Vector2(60, 20), game.Transform.Find("star").Object.Rect.Size);
        // The lacking picture is no problem for the build, and its node still gets a size of 160
        // by 120.
        Assert.Equal(new Vector2(160, 120), game.Transform.Find("other").Object.Rect.Size);
        Assert.InRange(game.Get<AudioSource>().Clip.Length, 0.1f, 0.3f);
        // The short path without folder prefix and ending finds the same object as the full path
        // in lower case.
        Assert.Same(game, bundle.Get("GTest_Game/Prefabs/Sub/Game", typeof(SceneObject)));
        // A picture has the same name.
        Assert.Same(game, bundle.Get("Game", typeof(SceneObject)));
        // The requested type decides between Game.xml and Game.svg, which share the short name.
        Assert.IsType<Sprite>(bundle.Get("Game", typeof(Sprite)));
        bundle.Unload(true);
    }

    /// <summary>The index texts around the bundles are read by the app's own asset data.</summary>
    [Fact]
    public void AppLoadsBuiltAssetsByPathAndByName()
    {
        Write("content/art/rewards/star.svg", Svg);
        // One .sounds file can hold named sounds: the clip is found by its heading, as
        // Audios/Right, and the file's own name plays no part.
        Write("content/main/Audios/a.sounds", "[Right]\nsine C5 for 0.1");
        Write("content/main/Prefabs/Event/Quiz.xml", "<node name='Quiz'><image name='star' /></node>");
        Write("content/main/Scenes/MainUIScene.xml", "<scene><object name='Camera'/><node name='Canvas'/></scene>");
        Write("content/packaged/AssetBundles/ABLoadCfg.txt", "█loadOmitPrefixArr〓\n");
        // Only makes the games folder exist, with no game in it.
        Write("src/CSGames/Games/readme.txt", "");
        Assert.Empty(Build(out _).Problems);

        using StageFixture stage = new();
        var assets = new StgUtils.AssetBundleData();
        assets.Init(Path.Combine(root, "out/content/AssetBundles"), true, true);
        Assert.Equal(new Vector2(40, 20), assets.Load<Sprite>("star").Pixels.Size);
        Assert.Equal("Right", assets.Load<AudioClip>("Audios/Right").Name);
        Assert.NotNull(assets.Load<SceneObject>("Prefabs/Event/Quiz").Transform.Find("star").Get<Image>().Sprite);
        Assert.Equal(["Camera", "Canvas"], assets.FindScene("MainUIScene")().Select(o => o.Name));
        assets.UnLoadAssetBundle();
    }

    [Fact]
    public void OnlyAChangeBuildsAgainAndGivesANewStamp()
    {
        Write("content/art/star.svg", Svg);
        Write("src/CSGames/Games/readme.txt", "");
        Build(out bool first);
        // Both texts are kept from the first build, because the third one overwrites them.
        string stamp = File.ReadAllText(Path.Combine(root, "out/content/BuildInfo.txt"));
        string version = File.ReadAllText(Path.Combine(root, "out/content/AssetBundles/ab-version.xen"));
        Build(out bool second);
        // A new picture counts as a change although no template uses it.
        Write("content/art/moon.svg", Svg);
        Build(out bool third);
        Assert.Equal((true, false, true), (first, second, third));
        Assert.NotEqual(stamp, File.ReadAllText(Path.Combine(root, "out/content/BuildInfo.txt")));
        Assert.NotEqual(version, File.ReadAllText(Path.Combine(root, "out/content/AssetBundles/ab-version.xen")));
    }
}
