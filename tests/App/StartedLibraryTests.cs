/*
 * Checks the state of the shared libraries once the program has started, as well as a few things
 * they do without it. AppRun plays the program: most tests bring it to the menu first, and
 * app.Service hands out files over a local address for the download tests. Results come back
 * through callbacks into nullable locals, where null means "not told yet" and the test lets the
 * world run until that changes. Handlers on static events are removed in a finally block, since
 * they would otherwise outlive the test.
 */
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Tests.App;

/// <summary>The shared libraries as the program's own start leaves them.</summary>
[Collection("stage")]
public sealed class StartedLibraryTests : IDisposable
{
    /// <summary>
    /// xUnit builds a new instance of the class for each test, so each one gets its own run and
    /// Dispose ends it.
    /// </summary>
    readonly AppRun app = new();

    public void Dispose() => app.Dispose();

    [ATitle4(7, 1, 2, 90, "Started")]
    public sealed class Started : WeProto
    {
        /// <summary>
        /// None of the three fields is a plain number or text, so a round trip works only if the
        /// library can write and read these types.
        /// </summary>
        [AField(1)] public LimitF range;
        [AField(2)] public Vector3 place;
        [AField(3)] public Vector4 color;
    }

    [Fact]
    public void The_start_registers_records_and_codecs()
    {
        // The listener has to be in place before ToMenu, because the registrations happen during
        // the start and are not repeated for late listeners here.
        List<string> registered = [];
        void Hear(WeProto prototype, object link) => registered.Add(prototype.m__typeTag);
        WeProto.onRegisterEvent += Hear;
        try { app.ToMenu(); }
        finally { WeProto.onRegisterEvent -= Hear; }
        // Superset takes the required tags first, so further registrations do no harm.
        Assert.Superset(new HashSet<string> { "命令参数", "CWeArr", "源代码生成引用项目", "app信息" }, registered.ToHashSet());

        WeProto.Register<Started>();
        var record = new Started { range = new(0.5f, 2), place = new(1, -2, 3), color = new(1, 0, 0.25f, 1) };
        Started fromBytes = WeProto.DeSerializationByte<Started>(WeProto.SerializableByte(record));
        Started fromText = WeProto.DeSerializationString<Started>(WeProto.SerializableString(record));
        // Both forms, bytes and text, must give back the same values; the range is compared by its
        // two ends, 0.5 and 2.
        foreach (Started read in (Started[])[fromBytes, fromText])
            Assert.Equal((0.5f, 2, record.place, record.color), (read.range.min, read.range.max, read.place, read.color));
    }

    [Fact]
    public void An_art_set_joins_the_index_and_scripts_reach_it()
    {
        app.ToMenu();
        app.Service.AddFolder("abs", AppRun.Content + "/abs");
        // The address must be in the configuration before SubArtUpdate starts, as the call itself
        // is given only the art set.
        AppConfig.appCfgDic["subArtABUrl"] = app.Service.Address + "/abs/";
        bool? arrived = null;
        MainAssetsManager.SubArtUpdate([CArt.art02], 0, null, null, (isSuccess, _) => arrived = isSuccess);
        // Waits for either outcome; the assertion after it separates a failed download from a
        // finished one.
        app.World.Until(() => arrived != null);
        Assert.True(arrived);

        CSpriteAtlas atlas = MainAssetsManager.GetSpriteAtlas("Art02/garden");
        Assert.Same(atlas, MainAssetsManager.GetSpriteAtlas("Art02/garden"));
        Assert.True(atlas.HasKey("tulip"));
        // The key's four numbers become the name with fixed widths: 2, 1, 1, 1 gives 2_01_001_001.
        Assert.Equal("2_01_001_001", atlas.GetSprite(CInt4.Get(2, 1, 1, 1)).Name);
        Assert.Contains(CInt4.Get(2, 1, 1, 2), new ArtFindPrefab(2, 1, 1, "Sprite", 0, 0).FindPrefab());
        Assert.Empty(new ArtFindPrefab(2, 1, 1, "Sprite", 3, 9).FindPrefab());

        // Lua's "and" returns the first false or nil operand, otherwise the last one. The path
        // therefore comes back only if the callback ran before StartUpdate returned, reported
        // success, and bundle loading is on.
        const string chunk = """
            MainAssetsManager.StartUpdate(false, nil, nil, function(_, ok) ended = ok end)
            return ended and MainAssetsManager.data.isUseAssetBundleLoad and MainAssetsManager.GetCopyDirPath('a', true)
            """;
        Assert.Equal(Platform.DataFolder + "/AssetBundles/a", CSAppScripts.LuaManager.Instance.GetLuaEnv().DoString(chunk)[0]);
    }

    [Fact]
    public void Without_bundles_assets_come_from_the_package()
    {
        AppConfig.isUseAssetBundleLoad = false;
        (int, bool)? end = null;
        // The assertion follows without a wait, so the callback must come during the call itself.
        MainAssetsManager.StartUpdate(false, null, null, (state, isSuccess) => end = (state, isSuccess));
        Assert.Equal((0, true), end);
        Assert.NotNull(MainAssetsManager.Load<SceneObject>("Assets/ResourcesAB/Prefabs/Panels/ToolCard.prefab"));
        // Without the copy flag the name comes back as it went in; with it, the Lua chunk above
        // gets a path below the data folder.
        Assert.Equal("a", MainAssetsManager.GetCopyDirPath("a", false));
        Assert.False(Directory.Exists(Platform.DataFolder + "/AssetBundles"));
    }

    [Fact]
    public void A_picture_goes_with_the_last_copy_that_shows_it()
    {
        var texture = new Texture(2, 2);
        var original = new SceneObject();
        original.Add<RawImage>().Texture = texture;
        // Only the two copies count as users: the object they were made from still shows the
        // texture when the second copy goes, and the texture goes all the same.
        SceneObject first = CObjectMemory.Instantiate(original), second = CObjectMemory.Instantiate(original);
        CObjectMemory.DestroyImmediate(first);
        Assert.True(texture != null);
        CObjectMemory.DestroyImmediate(second);
        // The local variable still holds its reference, so this is the engine's own comparison,
        // which treats a destroyed object as null.
        Assert.True(texture == null);
    }

    [Fact]
    public void An_archive_that_is_gone_after_its_download_is_told_and_fails_the_lesson()
    {
        app.ToMenu();
        string served = Platform.DataFolder + "/served";
        CFile.WriteAllText(served + "/gone.zip", "soon gone");
        app.Service.AddFolder("files", served);
        void TakeAway(byte kind, string tag, string time, string text, LogStack stack, string color)
        {
            // The log line about the finished download is the signal to delete the file, before
            // the lesson can make use of it. Both texts must match, or other log lines would
            // trigger the deletion.
            if (text.Contains("大文件.下载完成") && text.Contains("gone.zip"))
                File.Delete(CLessonUtil.URLtoLessonPath(app.Service.Address + "/files/gone.zip"));
        }
        bool? end = null;
        CLog.onLogEvent += TakeAway;
        try
        {
            // With two dollar signs single braces are plain JSON and only double braces insert a
            // value.
            string json = $$"""{"id":"9","steps":[{"sound":"{{app.Service.Address}}/files/gone.zip"}]}""";
            CJsonFileDownloadManager.Instance.ParseDownloadStr(json, "9", null, isSuccess => end = isSuccess, false, 0, false);
            app.World.Until(() => end != null);
        }
        finally { CLog.onLogEvent -= TakeAway; }
        // A null would fail here too, so the lesson must really have been told of the failure.
        Assert.False(end);
        app.WaitFor("zip资源下载失败,请退出游戏重新进入");
    }

    [Fact]
    public void The_encoding_scene_logs_what_its_buttons_try()
    {
        app.ToMenu();
        CSceneManager.Open("CUnCode");
        app.WaitFor("的付费婚");
        // As the debug settings have it.
        Platform.LogsPlainLines = true;
        List<string> lines = [];
        void Hear(string text, Func<string> stack, LogKind kind) => lines.Add(text);
        Platform.Logged += Hear;
        try { app.Tap("Unicode"); }
        finally { Platform.Logged -= Hear; }
        Assert.Contains(@"StringToUnicode = \u4F60\u8BF4lo55_.,\u7ED3\u5A5A", lines);
        Assert.Contains("UnicodeToString = 你说lo55_.,结婚", lines);
    }
}
