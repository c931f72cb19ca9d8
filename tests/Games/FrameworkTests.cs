/*
 * Exercises the layer between hosts and games with no real host: reading materials, finding assets
 * and bundles, the life of game objects, countdown, scores and pitch detection. Each test gets a
 * new stage and a canvas called place, onto which games are put. Much of the state touched here is
 * static, such as the platform folders, the network switch and the singletons for lessons and
 * scores. The tests therefore share one collection, which keeps them from running side by side,
 * and several put back what they changed.
 */
using BGTAndMidiManager;
using com.quorble.Midi;
using CSAppScripts;
using CSGames;
using CSUtils;
using MusicEngine.Scores;
using StageEngine;
using Xunit;
using static CSGames.LittleGameAssetsTools;

namespace Games;

/// <summary>What hosts and games rely on, without a host.</summary>
[Collection("stage")]
public sealed class FrameworkTests : IDisposable
{
    readonly StageFixture stage = new() { ExpectsErrors = true };
    readonly SceneObject place = new("Canvas", typeof(UiRect), typeof(Canvas));

    public void Dispose()
    {
        // The switch is static and two tests turn it on, so it would otherwise outlive this
        // instance.
        StgUtils.AppConfig.isUseNetworkUpdate = false;
        stage.Dispose();
    }

    /// <summary>The games as they are packaged.</summary>
    void UseContent()
    {
        // The data folder has to point at the packaged content before InitData reads from it.
        // Tests that create real games call this first.
        Platform.DataFolder = Platform.PackagedFolder;
        HandleData.InitData("");
    }

    [Theory]
    [InlineData(999, "Add its row")]
    [InlineData(5, "is retired")]
    public void Who_adds_a_game_is_told_what_is_missing(int type, string words)
    {
        List<string> told = [];
        void Listen(byte kind, string tag, string time, string text, LogStack stack, string color) => told.Add(text);
        // The listener is attached only around the one call, so that messages of other work are
        // not collected. Detaching works because both conversions of the local function give equal
        // delegates.
        CLog.onLogEvent += Listen;
        LittleGameBase.SetData(type, "{}", place, LittleGameMode.None);
        CLog.onLogEvent -= Listen;
        Assert.Contains(told, text => text.Contains(words));
    }

    /// <summary>
    /// The rows fix which place wins. Material at the top level goes before that of the group, so
    /// "twice" is not read. A top-level entry without material_data falls through to the group, and
    /// an empty material_data is passed over for the next one. An entry that holds only an id
    /// counts as empty though it is grouped, and text that is not JSON gives an empty material
    /// instead of an exception.
    /// </summary>
    [Theory]
    [InlineData("""{"game_data":[{"material_data":["here"]}]}""", false)]
    [InlineData("""{"game_data":[{"material_data":["here"]}],"game_group":{"game_data":[{"material_data":["twice"]}]}}""", false)]
    [InlineData("""{"game_data":[{"game_type":44}],"game_group":{"game_data":[{"material_data":["here"]}]}}""", true)]
    [InlineData("""{"game_data":[],"game_group":{"game_data":[{"material_data":[]},{"material_data":["here"]}]}}""", true)]
    [InlineData("""{"game_data":null,"game_group":[{"material_data":["here"]}]}""", true)]
    [InlineData("""[{"material_data":["here"]}]""", true)]
    [InlineData("""{"game_group":{"game_data":[{"material_data":[{"id":1}]}]}}""", true, "")]
    [InlineData("""{"game_data":[{"game_type":44}],"game_group":{}}""", false, "")]
    [InlineData("no material", false, "")]
    public void The_content_of_a_material_is_found_in_each_of_its_forms(string text, bool isGrouped, string entry = "here")
    {
        var material = GameMaterial.Read(text);
        Assert.Equal((isGrouped, entry == ""), (material.IsGrouped, material.IsEmpty));
        if (entry != "") Assert.Equal(entry, (string)material.Entry);
    }

    [Fact]
    public void An_asset_is_found_by_every_name_and_first_in_the_folder_of_the_running_game()
    {
        // Names are compared in lower case, so the mixed case given here must come back lowered in
        // both the bundle's name and the game's folder.
        ABPackage puzzle = ABPackage.Get("GSimple_Puzzle-Art", "Assets/Games/GSimple_Puzzle/ResourcesAB/");
        ABPackage exchange = ABPackage.Get("gsimple_exchangepuzzle", "");
        Assert.Equal(("gsimple_puzzle-art", "gsimple_puzzle"), (puzzle.abFileName, puzzle.gameDirName));
        Assert.Equal([19], puzzle.gemeTypes);

        ABObj first = ABObj.Get("assets/games/gsimple_puzzle/resourcesab/shared/icon.png");
        ABObj second = ABObj.Get("assets/games/gsimple_exchangepuzzle/resourcesab/shared/icon.png");
        first.SetParent(puzzle);
        second.SetParent(exchange);
        // Both icons answer to the same three names. Without a folder the one registered first
        // wins; with the folder of the other game its own icon does.
        foreach (string name in (string[])["shared/icon", "shared/icon.png", "icon"])
        {
            Assert.Same(first, ABObj.Find(name, null, null));
            Assert.Same(second, ABObj.Find(name, typeof(Sprite), "gsimple_exchangepuzzle"));
        }
        // A full path is unambiguous and beats the folder of the running game. A routed name is
        // translated first and then looked up like any other.
        Assert.Same(second, ABObj.Find(second.assetsPath, null, "gsimple_puzzle"));
        ABObj.pathRoutingDic["old"] = "shared/icon";
        Assert.Same(first, ABObj.Find("old", null, null));
    }

    [Fact]
    public void Bundles_to_fetch_are_handed_out_once_with_all_they_need()
    {
        Platform.DataFolder = "/data";
        // A header row carries type, bundle and folder; a row that begins with a tab names a file
        // below it. The malformed header and the one without a type are there to show that reading
        // survives them.
        HandleData.ReadABFileList(["█44█gsimple_exchangepuzzle█a/", "█0█common-art█b/",
            "█0█common█c/", "\tx.png", "broken█header", "██shared█d/"]);
        // The two bundles need each other, so following the needs must stop at what has been
        // visited. The font is needed too but has no row in the checksum list, and it is not
        // handed out.
        HandleData.ReadABRelyList([
            "➜gsimple_exchangepuzzle.ab", "\tcommon-art.ab", "\tfont_cjk.ab", "\tshared.ab", "➜shared.ab",
            "\tgsimple_exchangepuzzle.ab"
        ]);
        HandleData.ReadABMd5(["1█10█gsimple_exchangepuzzle.ab", "1█10█common-art.ab", "1█10█shared.ab", "1█10█common.ab"],
            "http://content", 0);
        StgUtils.AppConfig.isUseNetworkUpdate = true;
        // With true the call only looks: the next call still gets all four. With false it hands
        // them out, and a third call finds nothing left.
        Assert.Equal(["gsimple_exchangepuzzle", "common-art", "shared", "common"], HandleDownloadABData.GetABDownloadInfoArr(44, true));
        Assert.Equal(4, HandleDownloadABData.GetABDownloadInfoArr(44, false).Length);
        Assert.Empty(HandleDownloadABData.GetABDownloadInfoArr(44, false));

        // A transfer that failed may be tried again.
        HandleDownloadABData.DownloadCompleteSaveMd5(HandleDownloadABData.saveFilePath_currDownDic.Keys.First());
        // The test has written no file for this transfer, so reporting its end only releases it,
        // and exactly this one bundle is offered again.
        Assert.Single(HandleDownloadABData.GetABDownloadInfoArr(44, false));
    }

    [Theory]
    [InlineData(PlatformCode.Android)]
    [InlineData(PlatformCode.WindowsEditor)]
    [InlineData(PlatformCode.Android, "https://away")]
    public void The_index_is_ready_also_when_no_bundle_needs_another_or_the_server_is_away_and_the_editor_routes_by_its_own_files(
        PlatformCode code, string server = "")
    {
        // The packaged folder is static and is moved to the temporary folder for this test, so its
        // old value is kept and put back before the first assertion can fail.
        string folder = Directory.CreateTempSubdirectory("index").FullName, packaged = Platform.PackagedFolder;
        (Platform.Code, Platform.DataFolder, Platform.PackagedFolder) = (code, folder, folder);
        Directory.CreateDirectory(folder + "/Games");
        // Only the packaged table has a route; the one in the load folder, written below, is
        // empty. Whether "a/x.png" is routed afterwards thus tells which of the two was read.
        File.WriteAllText(folder + "/Games/LittleGame_routingTable.txt", "a/x.png█a/y.png");
        File.WriteAllText(folder + "/Games/LittleGame_routingABRely.txt", "");
        Directory.CreateDirectory(persistentLoadPath);
        foreach ((string name, string text) in new[]
        {
            ("ab-fileList.txt", "█44█gsimple_exchangepuzzle█a/\r\n\tx.png\r\n"), ("ab-rely.txt", "➜gsimple_exchangepuzzle\r\n"),
            ("ab-md5List.xen", "1█10█gsimple_exchangepuzzle.ab\r\n"), ("LittleGame_routingTable.txt", ""),
            ("LittleGame_routingABRely.txt", ""),
        })
            File.WriteAllText($"{persistentLoadPath}/{name}", text);
        // The server has brought a newer one than the list on the disk knows.
        string bundle = persistentLoadPath + "/gsimple_exchangepuzzle.ab";
        File.WriteAllText(bundle, "newer");
        StgUtils.AppConfig.isUseNetworkUpdate = server != "";
        // The answer comes at once and is a failure, so Init has to finish within the call, and
        // with true, from the files on the disk.
        AssetsUpdateTools.CParameter.onHttpGet = (_, _, answer) => answer(false, -1, null, null);
        List<bool> ends = [];
        HandleData.Init(server, ends.Add);
        Platform.PackagedFolder = packaged;
        Assert.Equal([true], ends);
        // On Android the bundle must survive Init, with or without a server. In the editor it must
        // be gone.
        Assert.Equal(code == PlatformCode.Android, File.Exists(bundle));
        Assert.Equal(code == PlatformCode.WindowsEditor, ABObj.pathRoutingDic.ContainsKey("a/x.png"));
        Directory.Delete(folder, true);
    }

    [Fact]
    public void Each_type_has_one_live_game_and_one_game_is_shown()
    {
        UseContent();
        LittleGameBase puzzle = LittleGameBase.SetData(44, "{}", place, LittleGameMode.Homework);
        // A second request for a type returns the live game instead of building another, hence the
        // single child.
        Assert.Same(puzzle, LittleGameBase.SetData(44, "{}", place, LittleGameMode.Homework));
        Assert.Equal(1, place.Transform.ChildCount);

        LittleGameBase.SetData(55, "{}", place, LittleGameMode.Homework);
        // Opening another type only hides this game; it stays registered under its own type.
        Assert.False(puzzle.Object.Active);
        Assert.Same(puzzle, LittleGameBase.GetCurrGame(44));

        // Closed and opened again in one frame: the old one goes later, and must not take the new one along.
        LittleGameBase.SetData(44, "{}", place, LittleGameMode.Homework);
        LittleGameBase.HideAll(true);
        LittleGameBase fresh = LittleGameBase.SetData(44, "{}", place, LittleGameMode.Homework);
        // Destruction takes effect in a later frame, so the steps let the old game go before the
        // new one is checked.
        stage.Steps(2);
        Assert.NotSame(puzzle, fresh);
        // The variable still holds a reference. The comparison is true because the engine's
        // operator treats a destroyed object as null, which Assert.Null would not see.
        Assert.True(puzzle == null);
        Assert.Same(fresh, LittleGameBase.GetCurrGame(44));

        // A replay puts a new object in place of the old one and must carry over its data, its
        // activity and its entry in the pool.
        LittleGameBase again = LittleGameBase.Replay(fresh);
        stage.Steps(3);
        Assert.Same(again, LittleGameBase.GetCurrGame(44));
        Assert.True(again.Object.Active && LittleGameBase.activeGamePool.ContainsKey(44));
        Assert.Equal(fresh.jsonDataStr, again.jsonDataStr);
    }

    [Fact]
    public void Settings_of_a_material_reach_the_game_and_its_result_the_callback_it_asks_for()
    {
        UseContent();
        LessonData.Instance.lessonId = "";
        const string material =
            """{"id":123,"property":{"is_enter_stageShow":true,"integral":5,"show_intrgral_time":2,"isGuitar":1},"game_group":{"game_data":[{}]}}""";
        LittleGameBase game = LittleGameBase.SetData(44, material, place, LittleGameMode.Homework);
        (int time, int points) settings = default;
        LittleGameBase.getIntegral(44, (time, points) => settings = (time, points));
        Assert.Equal((2, 5), settings);
        Assert.True(game.baseData.isNeedAloneVideo && game.isGuitar);
        Assert.Equal(0, game.baseData.lesson_id);

        // GameEnd must reach the 2021 callback alone, and the info arrives with the type and the
        // material's id although the caller passed it blank. The call with ten values must reach
        // the plain callback alone. The other two registrations stay silent.
        List<string> heard = [];
        LittleGameBase.registerGameResultCallback2(44, _ => heard.Add("new"));
        LittleGameBase.registerGameResultCallbackNormal(44, _ => heard.Add("normal"));
        LittleGameBase.registerGameResultCallback_2021(44, info => heard.Add($"{info.gameType} {info.score_id}"));
        LittleGameBase.registerGameResultCallback(44, (status, score, level, passCut, allCut, mode, json, live, time, integral) =>
            heard.Add($"{status}{score}{level}{passCut}{allCut}{mode}{json}{live}{time}{integral}"));
        game.GameEnd(new GameResultInfo());
        game._onResultCallback(1, 2, 3, 4, 5, 6, "j", "l", 9, 10);
        Assert.Equal(["44 123", "123456jl910"], heard);
    }

    [Fact]
    public void A_countdown_shows_each_number_for_a_second_and_ends_once()
    {
        UseContent();
        int ended = 0;
        CountDownPanel panel = CountDownPanel.Create(place, new(3, 1, () => ended++));
        string Shown() => panel.Object.Transform.Find("centerBg/Image").Object.Get<Image>().Sprite.Name;
        panel.Play(0);
        List<string> numbers = [];
        // Sixteen steps of 0.25 make four seconds, and the picture is read at 0, 1, 2 and 3. The
        // zero has its full second too: up to the last step nothing has ended, and that step ends
        // it. A quarter is exact in binary, so no rounding shifts the change.
        for (int i = 0; i < 16; i++)
        {
            if (i % 4 == 0) numbers.Add(Shown());
            Assert.Equal(0, ended);
            stage.Step(0.25f);
        }
        Assert.Equal(["count_3", "count_2", "count_1", "count_0"], numbers);
        Assert.Equal(1, ended);

        // Stopped after 2.5 seconds, the panel must not end later by itself, and the next Play
        // starts from three again, not from where it stood.
        panel.Play(0);
        stage.Run(2.5f);
        panel.Stop();
        stage.Run(5);
        panel.Play(0);
        Assert.Equal(("count_3", 1), (Shown(), ended));
    }

    [Fact]
    public void A_score_comes_as_a_list_of_notes_in_time()
    {
        VandrelScoreData score = VDMiDiManager.Instance.GetMusicScoreRenderData(Platform.PackagedFolder + "/bgt/xiaoxingxing.bgt",
            0, 48, 30, 1334, 750, 1);
        List<VandrelNoteData> notes = score.GetNoteDataList(score.trackBeatDic[0], true);
        // The remainder by 12 drops the octave, so 79 becomes 67. The check is on the tune and not
        // on the octave it is written in.
        Assert.Equal([60, 60, 67, 67, 69, 69, 67], notes.Take(7).Select(note => note.pitch % 12 + 60));
        Assert.Equal(notes.Select(note => note.offsetTime).Order(), notes.Select(note => note.offsetTime));
        Assert.True(notes[^1].offsetTime < score.totalTime && notes[^1].beatOffsetWidth < score.GetTrackRenderWidth(0));
        // The index is one past the last track and must give zero instead of an exception.
        Assert.Equal(0, score.GetTrackRenderWidth(score.trackNum));
        VDMiDiManager.Instance.DestroyMidiPlayer();
    }

    [Fact]
    public void Of_a_list_of_scores_the_chosen_one_is_played()
    {
        UseContent();
        LessonData.Instance.lessonId = Platform.DataFolder + "/bgt/";
        List<MusicScoreRenderInfo> scores = BGTManager.Instance.MusicScoreRenderInfoList;
        // The list belongs to a singleton and may already hold scores, so the positions are
        // counted from here.
        int first = scores.Count;
        foreach (string name in (string[])["demo.bgt", "juhuatai.bgt"])
        {
            // The index passed is the place that the new score will take in the list. A player
            // that ignored it would play another score, whose length differs.
            MidiPlayerManager.Instance.InitMIDIPlayer([name], scores.Count);
            Assert.Equal(scores[^1].musicScoreRender.totalTime, (float?)ScoreEngine.Find(MidiPlayer.msRenderPtr)?.Seconds);
        }
        // Guards the check in the loop: if both scores had the same length, it could not tell them
        // apart.
        Assert.NotEqual(scores[first].musicScoreRender.totalTime, scores[^1].musicScoreRender.totalTime);
        MidiPlayerManager.Instance.FreeMidi();
        BGTManager.Instance.FreeBGT();
        LessonData.Instance._Release();
    }

    /// <summary>
    /// Three samples within 1 Hz agree and the fourth is dropped: 440, 440.5 and 441 beside 700
    /// give 440.5. With 440, 441 and 442 the spread of the three is 2, and nothing is reported. The
    /// stray sample may come at any place, as the zero in the third row does. A steady 27 is below
    /// what is accepted, while a steady 2000 is not too high.
    /// </summary>
    [Theory]
    [InlineData(440.5, new double[] { 440, 440.5, 441, 700 })]
    [InlineData(0, new double[] { 440, 441, 442, 700 })]
    [InlineData(440.2, new double[] { 440, 0, 440.4, 440.2 })]
    [InlineData(0, new double[] { 27, 27, 27, 27 })]
    [InlineData(2000, new double[] { 2000, 2000, 2000, 2000 })]
    public void Three_of_four_samples_must_agree_on_a_pitch(double expected, double[] samples)
    {
        float heard = 0;
        AudioTuneManager tune = new() { isNeedFilterData = true, isStartTune = true, OnAudioTuneCall = fre => heard = fre };
        foreach (double sample in samples) tune.dealWithFre((float)sample, 0);
        Assert.Equal(expected, heard, 0.01);
    }

    /// <summary>In a quick run the note before has hardly died away.</summary>
    [Theory, InlineData(1.4f, true), InlineData(1.2f, false)]
    public void A_tone_that_has_had_its_answer_counts_again_when_it_is_struck_anew(float louder, bool counts)
    {
        float heard = 0;
        AudioTuneManager tune = new() { isStartTune = true, OnAudioTuneCall = fre => heard = fre };
        tune.dealWithFre(440, 0.1f);
        // Marks the tone as answered. Fourteen more samples at the same level must then stay
        // unheard, since they are the same note sounding on.
        tune.TakeTone();
        heard = 0;
        for (int sample = 0; sample < 14; sample++) tune.dealWithFre(440, 0.1f);
        Assert.Equal(0, heard);
        // The bound lies between these two rows: a rise from 0.1 to 0.14 is a new stroke, one to
        // 0.12 is not.
        tune.dealWithFre(440, 0.1f * louder);
        Assert.Equal(counts, heard > 0);
    }
}
