/*
 * Opens the sessions in their other forms and under failing requests, and holds the helpers that
 * build and end games for the whole class. Changed turns a card's sample into opening parameters,
 * and FinishInWords ends a game through its callback of separate values. The tests then press
 * panels, call a scene directly where a press would not reach the case, and compare the journal's
 * posts and the Outbox. Static fields, preferences and the screen's size outlive a scene, so some
 * tests put them back themselves.
 */
using System.Reflection;
using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using CSUtils;
using SampleService;
using StageEngine;
using StgComm;
using Xunit;

namespace Games;

// The other kinds of each session, and sessions whose service fails.
public sealed partial class SessionTests
{
    /// <summary>A card's sample with something changed, as the parameter that carries it.</summary>
    Dictionary<string, object> Changed(string card, Action<JsonNode> change)
    {
        // Enter has to come before the address is read. The method only prepares the parameters:
        // the caller opens the session itself and may add keys such as "allCount" first.
        Enter();
        JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(0, card).File).Replace("${base}", room.Service.Address));
        // The change gets the "data" node and works on it in place. The file is read anew at each
        // call, so changes don't add up.
        change(sample["data"]);
        return new() { ["jsonData"] = sample.ToJsonString() };
    }

    /// <summary>
    /// Ends a game by the older callback of separate values with mode 0, after which a dialog has
    /// to be pressed. It waits for the type to be in the pool, since GetCurrGame needs the game to
    /// exist.
    /// </summary>
    void FinishInWords(int type, int status = 0)
    {
        Child.WaitUntil(() => LittleGameBase.activeGamePool.ContainsKey(type), "game " + type);
        Child.Wait(0.5f);
        LittleGameBase.GetCurrGame(type)._onResultCallback(status, 1, 1, 1, 1, 0, "{}", "", 0, 0);
    }

    /// <summary>
    /// Cards that lead to the same scene are tried once, with the first of them standing for the
    /// rest.
    /// </summary>
    [Fact]
    public void Every_screen_that_has_a_sample_is_reached_and_left()
    {
        Enter();
        // A sample that names no redirect counts as one for HomeWorkScene.
        static string RedirectOf(GameEntry card) =>
            JsonNode.Parse(File.ReadAllText(card.File)).At("open").Text("redirect", "HomeWorkScene");
        foreach (GameEntry card in GameCatalog.All.Where(card => card.IsInMenu).DistinctBy(RedirectOf))
        {
            GameCatalog.Open(card.Type, card.Name);
            Child.WaitUntil(() => CSceneManager.GetCurrentScene().Name == RedirectOf(card), RedirectOf(card));
            Child.Wait(0.3f);
            CSceneManager.BackScene();
            ExpectMenu();
        }
    }

    /// <summary>A game's material may name the lesson that it belongs to, or nobody names one.</summary>
    [Theory]
    [InlineData("HomeWorkScene", "")]
    [InlineData("MusicChallengeScene", "")]
    [InlineData("MusicChallengeScene", "4321")]
    public void A_game_finds_its_files_whatever_lesson_it_belongs_to(string redirect, string lessonId)
    {
        Enter();
        JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(44).File).Replace("${base}", room.Service.Address));
        JsonNode material = sample["data"]["materials"][0];
        // In two of the three cases the material stays without a lesson of its own.
        if (lessonId != "") material["lesson_id"] = lessonId;
        // Opens the loading scene directly, because the catalogue would choose the redirect
        // itself.
        CSceneManager.Open("LoadResourceScene", new Dictionary<string, object>
        {
            ["redirect"] = redirect,
            ["jsonData"] = sample.ToJsonString(),
            ["gameType"] = "44",
        });
        Child.WaitUntil(() => LittleGameBase.activeGamePool.ContainsKey(44), "puzzle");
        string picture = material["game_group"]["game_data"][0]["material_data"][0].Text("finishImg");
        // The address is turned into the local path that the lesson's files are looked up by. A
        // file there proves that saving and looking up agree on the lesson.
        Assert.True(File.Exists(LessonUtil.URLtoLessonPath(picture, false)));
        CSceneManager.BackScene();
        ExpectMenu();
    }

    /// <summary>
    /// A score is opened and left first, so that a name remains which the cards could wrongly take
    /// over.
    /// </summary>
    [Fact]
    public void Picture_cards_do_not_go_by_the_name_of_the_score_before()
    {
        Enter();
        CSceneManager.Open("LoadResourceScene", "redirect=StavePractice&scoreId=ukulele");
        Child.WaitUntil(() => CSceneManager.GetCurrentScene().Name == "StavePractice", "score");
        // Without a name left behind here, the check for an empty one at the end would prove
        // nothing.
        Assert.NotEmpty(StavePracticeData.Instance.scoreName);
        CSceneManager.BackScene();
        ExpectMenu();
        GameCatalog.Open(0, "卡片曲谱");
        Child.WaitUntil(() => SceneObject.FindComponent<MovePicturePlayGameScene>() != null, "cards");
        Child.Wait(0.5f);
        room.TakePicture("cards");
        Assert.Equal("", ResultData.Instance.staveName);
        CSceneManager.BackScene();
        ExpectMenu();
    }

    /// <summary>
    /// One film is made findable under the tag 12393. Once the stage has opened a game of its own,
    /// the same question must be answered with no.
    /// </summary>
    [Fact]
    public void A_film_that_waits_for_its_upload_is_not_taken_for_the_next_game_s()
    {
        Enter();
        string film = Take.NewPath();
        // WriteAllBytes doesn't create missing folders.
        Directory.CreateDirectory(Path.GetDirectoryName(film));
        File.WriteAllBytes(film, [0, 0, 0, 8, .. "moov"u8]);
        LittleGameBase.jobVideoPathTag = "12393";
        // The preference has the same key as the tag, which is how FindJobVideo gets from the
        // homework to its film.
        Preferences.Set("12393", film);
        Assert.True(LittleGameBase.FindJobVideo());
        Assert.True(GameCatalog.Open(0, "按钟上舞台"));
        Press("gameShowTypeParent/9111");
        Press("Record1/RecordBtn");
        Child.WaitUntil(() => LittleGameBase.activeGamePool.Count > 0, "game");
        Assert.False(LittleGameBase.FindJobVideo());
        CSceneManager.BackScene();
        ExpectMenu();
    }

    /// <summary>
    /// The first try is left silent and fails, the second succeeds, and a third follows from the
    /// result panel. Only then is the film kept.
    /// </summary>
    [Fact]
    public void On_a_stage_a_rhythm_is_tried_again_after_a_failure_and_after_a_result_and_its_film_can_be_kept()
    {
        Open("按钟上舞台", Changed("按钟上舞台", data =>
        {
            string rhythm = File.ReadAllText(GameCatalog.Find(14, "看谱念节奏").File).Replace("${base}", room.Service.Address);
            JsonNode group = JsonNode.Parse(rhythm)["data"]["materials"][0]["game_group"].DeepClone();
            // Lowers the share that is needed to pass, so the single tone that Pass sounds is
            // enough.
            group["game_data"][0]["material_data"][0]["passPrecent"] = 0.1;
            (data["materials"][0]["game_type"], data["materials"][0]["game_group"]) = (14, group);
        }));
        Press("gameShowTypeParent/9111");
        Press("Record1/RecordBtn");
        Press("RecordTipPanel/View/Right");
        // Nothing is sung until this post arrives, which makes the first try a failure. The next
        // one starts without a press.
        Child.WaitUntil(() => room.Journal.For("play_score").Length == 1, "first try");
        // Kept for all rounds: the tries run in the same layer, whose time starts again.
        MNModeSingLayer game = MNModeSingLayer.mnLayer;
        Pass("second try");
        Press(Panel + "/View/Again");
        Press("RecordTipPanel/View/Right");
        Pass("another round");
        Press(Panel + "/View/Next");
        Press("VideoCaptureResultPanel/View/Right");
        Child.Find("submitBtn");
        Child.Hush();
        room.Leave();
        Assert.Empty(room.Faults);

        // Sounds a tone once the round runs and its time has passed 2 * 60 / 84, about 1.43. The
        // time is checked as well, because a round that has only just started is too early for the
        // tone.
        void Pass(string round)
        {
            Child.WaitUntil(() => game.IsRun == 1 && game.curPlayTime > 2 * 60 / 84f, round);
            Child.SoundNote(220);
        }
    }

    [Fact]
    public void Two_children_of_one_machine_each_find_their_own_film_of_the_same_homework()
    {
        Enter();
        // Signs in first and then builds the key, as the key has to differ between the children
        // for the same homework.
        void Use(string phone)
        {
            room.SignIn(phone);
            LittleGameBase.jobVideoPathTag = Take.KeyOf("12393");
        }
        Dictionary<string, string> films = [];
        foreach (string phone in (string[])["13900000001", "13800000000"])
        {
            Use(phone);
            // For the second child this is the real check: the first one's film of the same
            // homework exists by now and must not be found.
            Assert.False(LittleGameBase.FindJobVideo());
            films[phone] = Take.NewPath();
            CFile.WriteAllBytes(films[phone], [[0, 0, 0, 8, .. "moov"u8]]);
            LittleGameBase.RememberTake(films[phone]);
        }
        // Goes through the children again, so the first finds its own film although the second
        // one's was stored later.
        foreach ((string phone, string film) in films)
        {
            Use(phone);
            Assert.True(LittleGameBase.FindJobVideo());
            Assert.Equal(film, LittleGameBase.jobUploadVideoPathDic[LittleGameBase.jobVideoPathTag]);
            // Removes the film again, so that a later test with this homework finds none.
            Take.Left(LittleGameBase.jobVideoPathTag).Delete();
        }
    }

    [Fact]
    public void A_challenge_that_is_left_while_it_loads_is_over()
    {
        Dictionary<string, object> with =
            Changed("音乐大挑战", challenge => challenge["materials"][0]["guide_audio"] = room.Service.Address + "/late.mp3");
        // Holds back the answer for the added sound, which keeps the challenge in its loading
        // screen for as long as the test needs.
        room.Service.Faults.Next("late.mp3", Fault.Hold);
        Assert.True(GameCatalog.Open(0, "音乐大挑战", with));
        Child.WaitUntil(() => LoadNextGameData.isChallenge, "loading screen");
        CSceneManager.BackScene();
        // The download is released only after the scene was left. Its late arrival must not open
        // the challenge after all.
        room.Service.Faults.Release();
        ExpectMenu();
        Assert.False(LoadNextGameData.isChallenge);
    }

    /// <summary>
    /// The show gets a second level. Kind 0 plays one game and posts index 0, kind 2 plays both
    /// levels and posts 0 and 1.
    /// </summary>
    [Theory]
    [InlineData("0", "0")]
    [InlineData("2", "0 1")]
    public void A_show_plays_one_game_or_whole_levels(string kind, string posted)
    {
        Dictionary<string, object> with = Changed("拼图闯关", show => show["data"].AsArray().Add(show["data"][0].DeepClone()));
        // A single game opens at once, with the files that its show has fetched before.
        Open("拼图闯关");
        Child.WaitUntil(() => LittleGameBase.activeGamePool.ContainsKey(44), "the show's files");
        CSceneManager.BackScene();
        ExpectMenu();
        // Another lesson is made current, so the game has to find its files although they were
        // fetched under a different one.
        LessonData.Instance.lessonId = "another";
        with["data_type"] = kind;
        Open("拼图闯关", with);
        // The show goes on without the service.
        room.Service.Faults.Next("mini/upload_data", Fault.Body("""{"error":1}"""));
        // The number of expected posts is also the number of games to end.
        foreach (string _ in posted.Split(' '))
        {
            FinishInWords(44);
            Press("DialogPanel/View/Right");
            Child.Wait(0.3f);
        }
        ExpectMenu();
        // Distinct allows the refused upload to be sent again. Only the levels that were reported
        // matter here.
        Assert.Equal(posted.Split(' '), room.Journal.For("mini/upload_data").Select(post => post["index"]).Distinct());
    }

    [Fact]
    public void A_question_bank_that_is_left_says_so_once_and_leaves_no_panel()
    {
        Open("游戏题库");
        int left = 0;
        // Registered before the press on the back button, so each message counts, including a
        // second one.
        CEventManager.Instance.Register(TestLibraryScene.LeftEvent, _ => left++);
        Child.WaitUntil(() => LittleGameBase.activeGamePool.Count > 0, "game");
        Press("Canvas/Back");
        ExpectMenu();
        Assert.Equal((1, false), (left, Child.Sees("DialogPanel")));
    }

    /// <summary>Mode 4 leaves the next try to the game itself.</summary>
    [Theory, InlineData(0), InlineData(4)]
    public void A_submission_that_gets_lost_leaves_the_second_try_alone(int mode)
    {
        Open("游戏题库");
        // The count of 100 leaves no room for a repeated attempt to succeed during the test.
        room.Service.Faults.Next("new_question/submit", Fault.Status(500), 100);
        Child.WaitUntil(() => LittleGameBase.activeGamePool.Count > 0, "game");
        var host = SceneObject.FindComponent<TestLibraryScene>();
        host.onResultCallback(1, 1, 1, 1, 1, mode, "{}", "", -1, 0);
        // With mode 0 the test takes the result panel away and starts the second try itself. With
        // mode 4 it does nothing, because the game goes on by itself.
        if (mode == 0)
        {
            PanelManager.PopPanel();
            host.replay();
        }
        // Gives the lost submission time to be given up. A panel that came up only now would cover
        // the second try.
        Child.Wait(5);
        Assert.False(Child.Sees(Panel));
        CSceneManager.BackScene();
        ExpectMenu();
    }

    /// <summary>
    /// Type 104 is reported as 35, and both tell the time a second time under "time_consumed". Type
    /// 16 gives only "total_time".
    /// </summary>
    [Theory]
    [InlineData(16, 16, false)]
    [InlineData(35, 35, true)]
    [InlineData(104, 35, true)]
    public void A_question_bank_gets_the_time_that_bar_lines_took(int type, int toldType, bool tellsTwice)
    {
        OpenBank(type);
        // Type 104 has its bars on a road, the others on a desk, so each takes the matching
        // exercise.
        PlaceBarLines.Divide(Child, type == 104 ? PlaceBarLines.road[0] : PlaceBarLines.desk[0]);
        Child.WaitUntil(() => room.Journal.For("new_question/submit").Length == 1, "submission", 20);
        JsonNode told = JsonNode.Parse(room.Journal.For("new_question/submit")[0]["result_data"]);
        Assert.InRange(told.Number("total_time"), 0.1, 10);
        Assert.Equal((toldType, tellsTwice), (told.Int("game_type"), told.At("time_consumed") != null));
        CSceneManager.BackScene();
        ExpectMenu();
    }

    [Fact]
    public void A_question_of_the_bank_asks_for_all_its_trucks()
    {
        Enter();
        JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(104).File).Replace("${base}", room.Service.Address));
        // Takes the whole list of entries, where OpenBank would keep only the first. The type is
        // needed in the first entry alone.
        JsonNode trucks = sample.At("data").At("materials").At(0).At("game_group").At("game_data").DeepClone();
        trucks[0]["game_type"] = 104;
        JsonObject bank = new() { ["data"] = new JsonArray(new JsonObject { ["game_id"] = "9306", ["game_data"] = trucks }) };
        Open("游戏题库", new() { ["jsonData"] = bank.ToJsonString(), ["gameType"] = "104" });
        GameTests.all.First(play => play.Type == 104).Play(Child);
        Press("DialogPanel/View/Right");
        ExpectMenu();
        // One question with one id gives three posts, one for each truck.
        Assert.Equal(3, room.Journal.For("new_question/submit").Length);
    }

    /// <summary>A question has its content in "game_data", or only names its type there and has it in "game_group".</summary>
    [Theory]
    [InlineData(28, "拼木琴")]
    [InlineData(38)]
    [InlineData(40)]
    [InlineData(44)]
    [InlineData(46)]
    [InlineData(47, "小鱼分段练")]
    [InlineData(65, "小鱼来示范")]
    [InlineData(101, null, 3)]
    [InlineData(136, null, 3)]
    public void A_question_bank_plays_a_game_wherever_its_content_stands(int type, string card = null, int stars = 0)
    {
        // Tries both forms of a question: content in "game_data", then "game_data" with the type
        // alone and the content in "game_group".
        foreach (bool isGrouped in (bool[])[false, true])
        {
            Enter();
            JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(type, card).File).Replace("${base}", room.Service.Address));
            JsonNode group = sample.At("data").At("materials").At(0).At("game_group").DeepClone();
            JsonNode first = isGrouped ? new JsonObject() : group.At("game_data").At(0).DeepClone();
            first["game_type"] = type;
            JsonObject question = new() { ["game_id"] = "9305", ["game_data"] = new JsonArray(first) };
            if (isGrouped) question["game_group"] = group;
            JsonObject bank = new() { ["data"] = new JsonArray(question) };
            Open("游戏题库", new() { ["jsonData"] = bank.ToJsonString(), ["gameType"] = $"{type}" });
            // Waits for a running game, as one that is merely in the pool may not take any input
            // yet.
            Child.WaitUntil(() => LittleGameBase.GetCurrGame(type) is { IsRunning: true }, "game");
            Child.Wait(0.5f);
            // Type 28 is put together from 8 pieces, 46 is only waited for, and 47 is played along
            // and needs a press. The rest use the play of GameTests, chosen by card name where one
            // is given, since a type can have several.
            if (type == 28) PuzzleMusical.PutTogether(Child, "Xylophone", 8);
            else if (type == 46) Child.Wait(40);
            else if (type == 47)
            {
                CursorFishGame.PlayAlong(Child, CursorFishGame.LittleFish);
                Press(Panel + "/View/Continue");
            }
            else GameTests.all.First(play => play.Type == type && (card == null || play.Name == card)).Play(Child);
            Child.WaitUntil(() => room.Journal.For("new_question/submit").Length == 1, "submission", 70);
            // Stars are checked only in the rows that name a number. The default 0 means that
            // there is nothing to look for.
            if (stars > 0) Child.Find($"{Panel}/View/Stars/Star{stars}/Full");
            // A demonstration is only watched.
            if (type == 65) Assert.Equal("0", room.Journal.For("new_question/submit")[0]["completed_status"]);
            if (type == 47) Assert.NotEqual("0", room.Journal.For("new_question/submit")[0]["score"]);
            CSceneManager.BackScene();
            ExpectMenu();
        }
    }

    /// <summary>
    /// Plays with three right notes and looks at the score while the result panel is up: the first
    /// note must still be green. Afterwards the game has to start again from the panel.
    /// </summary>
    [Fact]
    public void A_question_bank_leaves_the_coloured_notes_in_view()
    {
        OpenBank(91);
        Child.WaitForMusic();
        Child.TapBells(right: 3);
        Child.WaitUntil(() => Child.Sees(Panel), "result", 60);
        Child.Wait(1.5f);
        room.TakePicture("bank review");
        Assert.Equal(Color.green, Child.Find("beatContentNode/ccNode-1/imageNode-doColor").Get<SpriteRenderer>().Color);
        Press(Panel + "/View/Again");
        Child.WaitForMusic();
        CSceneManager.BackScene();
        ExpectMenu();
    }

    [Fact]
    public void An_examination_waits_for_its_tip_and_tells_the_scripts_of_its_end()
    {
        Open("音乐大挑战", new() { ["isLevelExam"] = "1", ["allCount"] = "1", ["sub_name"] = "第一级" });
        MusicChallengeScene.is22DemandPanel = true;
        Child.Find("LevelExaminationTipPanel");
        // Checked while the tip is open: no game may have been made before the child has answered
        // it.
        Assert.Empty(LittleGameBase.activeGamePool);
        Press("LevelExaminationTipPanel/View/Only");
        Finish(78);
        Press("LevelExaminationCompletePanel/View/Only");
        // The field is static and would change the end of later challenges, so it is put back
        // here, before the challenge's last panel is dismissed.
        MusicChallengeScene.is22DemandPanel = false;
        Press("ChallengeResultPanel22/View/Continue");
        ExpectMenu();
        Assert.Equal(true, ((LuaTable)LuaManager.Instance.GetLuaEnv()["Global"])["isNeedLevelRefrushData"]);
    }

    /// <summary>
    /// One of three requests fails after the game has opened. Two of them send something and must
    /// be kept for later, while the one that only asks for the currency has nothing to keep.
    /// </summary>
    [Theory]
    [InlineData("currency/get_quillo_currency_info")]
    [InlineData("currency/add_quillo_currency")]
    [InlineData("students/play_score")]
    public void Sight_singing_keeps_its_result_and_shows_one_panel_whichever_request_fails(string call)
    {
        Open("认谱视唱");
        room.Service.Faults.Next(call, Fault.Status(500), 100);
        Child.Find("Mask");
        // The mask has to be found before its absence is awaited. Otherwise the wait could end
        // before the announcement had begun.
        Child.WaitUntil(() => !Child.Sees("Mask"), "end of the announcement");
        Finish(99);
        Child.Find(Panel);
        Child.Wait(0.6f);
        // Decided by the name of the request: "get_" marks the one that only reads.
        bool isKept = !call.Contains("get_");
        Assert.Equal(isKept ? 1 : 0, Outbox.Count);
        room.Service.Faults.Clear();
        // Takes the failed attempts out of the journal, so the single entry at the end is the one
        // sent later from the Outbox.
        if (isKept) room.Journal.Clear();
        Child.WaitUntil(() => Outbox.Count == 0, "what is accepted later", 120);
        Press(Panel + "/View/Continue");
        ExpectMenu();
        Assert.False(Child.Sees(Panel));
        Assert.Single(room.Journal.For(isKept ? call : "play_score"));
    }

    /// <summary>
    /// The scene is left right after the result, before anything is awaited. The only post must be
    /// that result with its 2 stars, with no second one for a game broken off.
    /// </summary>
    [Fact]
    public void Sight_singing_that_is_left_while_its_result_is_on_its_way_is_not_told_to_be_broken_off()
    {
        Open("认谱视唱");
        Child.Find("Mask");
        Child.WaitUntil(() => !Child.Sees("Mask"), "end of the announcement");
        Finish(99);
        AISingMusicScene.Instance.onBackClick();
        ExpectMenu();
        Assert.Equal("2", Assert.Single(room.Journal.For("play_score"))["getStar"]);
    }

    /// <summary>There the song shows its own panel and reports in the older form.</summary>
    [Theory, InlineData(Appersion.TeachingEdition), InlineData(Appersion.InstitutionEdition)]
    public void The_song_of_sight_singing_counts_and_leads_on_in_other_editions(Appersion edition)
    {
        Open("认谱视唱", new() { ["gameMode"] = "singMusic" });
        ApplicationData.Instance.appType = edition;
        Child.Find("Mask");
        Child.WaitUntil(() => !Child.Sees("Mask"), "end of the announcement");
        // The song is sung through here and not ended by Finish, because its own panel and its
        // older report are what is tested.
        MNModeSing.SingAll(Child);
        Press("GoNextButton");
        ExpectMenu();
        // The last four characters of the posted path name the material, 9402.
        Assert.Equal(("0", "9402"), (Classroom.Posted("completed"), room.Journal.For("play_score")[^1].Path[^4..]));
    }

    /// <summary>
    /// The result is handed to the scene as a record while the connection drops. The stars must not
    /// wait for the service, and the answer waits in the Outbox until it can be sent.
    /// </summary>
    [Fact]
    public void A_question_whose_answer_finds_no_service_shows_its_stars_and_counts_later()
    {
        Open("游戏题库");
        room.Service.Faults.Next("new_question/submit", Fault.Drop, -1);
        Child.WaitUntil(() => LittleGameBase.activeGamePool.Count > 0, "game");
        SceneObject.FindComponent<TestLibraryScene>().onResultCallback_2021(new() { isPostToServer = true, getStar = 3 });
        // A limit of 8 makes sure that the panel doesn't wait for a long row of attempts.
        Child.WaitUntil(() => Child.Sees(Panel), "result", 8);
        Assert.Equal(1, Outbox.Count);
        room.Service.Faults.Clear();
        Press(Panel + "/View/Continue");
        Child.WaitUntil(() => Outbox.Count == 0, "accepted result", 120);
        CSceneManager.BackScene();
        ExpectMenu();
    }

    [Fact]
    public void The_windows_of_a_stage_are_filmed_and_handed_in_one_after_the_other()
    {
        Open("我的小舞台", Changed("我的小舞台", data =>
        {
            data["ai_stage"]["record_video_type"] = 1;
            // Changed before the material is cloned below, so both windows get the short recording
            // without the adjusting step.
            JsonNode settings = data["materials"][0]["property"];
            (settings["record_duration"], settings["is_have_adjusting"]) = (0.5, false);
            JsonNode second = data["materials"][0].DeepClone();
            second["id"] = 9502;
            data["materials"].AsArray().Add(second);
        }));
        // Each window comes with the sign that its film is kept: the first shows a play button in
        // its frame, the last brings up what follows when all are filmed.
        foreach ((string window, string next) in ((string, string)[])[("Record1", "Record1/DisplayStgUI/PlayObj"), ("Record2", "Compoun")])
        {
            Press($"TwoVideo/{window}/RecordBtn");
            Press("CompleteRecord/Buttons/CompleteBtn");
            Child.WaitUntil(() => Child.Sees(next), "kept film", 600);
            if (window == "Record1") Press("TwoVideo/" + next);
        }
        room.TakePicture("stage of two finished");
        JsonNode request = JsonNode.Parse(MoreVideoRecordLayer.Instance.GetVideoPathData());
        // Counts different paths that exist on disk, so two windows that share one film would give
        // 1.
        Assert.Equal(2, request["input_paths"].Items().Select(path => path.AsText()).Distinct().Count(File.Exists));
        Press("HotBtn");
        Child.WaitUntil(() => Child.Find("HotScrollView").GetAllInChildren<Text>().Any(text => text.Value == "老师的示范"), "a teacher's work");
        Press("HotScrollView/Back");

        // Two answers are queued: the first work is accepted and the second refused. The stage
        // then stays open for another try.
        room.Service.Faults.Next("job_submit", Fault.Body("""{"error":0}"""));
        room.Service.Faults.Next("job_submit", Fault.Body("""{"error":1,"message":"不行"}"""));
        Press("submitBtn");
        Child.Find("MoreVideoRecordLayer/Back");
        Press("submitBtn");
        Press(Panel + "/View/Continue");
        ExpectMenu();
        JournalEntry[] works = room.Journal.For("job_submit");
        // The second press sends only the refused 9502. The accepted 9501 isn't handed in again.
        Assert.Equal(["9501", "9502", "9502"], works.Select(work => work["material_id"]));
        // Three posts with two addresses: the repeated work goes out with the address that it had
        // before.
        Assert.Equal(2, works.DistinctBy(work => work["video_url"]).Count());
    }

    [Fact]
    public void A_lost_login_frees_the_camera_of_a_tablets_stage_and_the_window_is_filmed_anew()
    {
        Dictionary<string, object> with = Changed("我的小舞台", data => data["materials"][0]["property"]["record_duration"] = 2);
        // The field is private, so it is reached by reflection to make this machine count as a
        // tablet.
        FieldInfo shape = typeof(StgUtils.PlatformUtil).GetField("isTablet", BindingFlags.Static | BindingFlags.NonPublic);
        (int width, int height) = (Platform.ScreenWidth, Platform.ScreenHeight);
        shape.SetValue(null, true);
        try
        {
            Enter();
            // The size is set before the stage opens, because the stage is laid out for the screen
            // that it finds.
            Platform.SetScreen(1334, 1000);
            Open("我的小舞台", with);
            Child.Wait(0.5f);
            room.TakePicture("stage tablet");
            Assert.Equal(250, Child.Find("mask2").getContentRectSize().y, 0.5f);
        }
        finally
        {
            // Done in a finally block, so a failed check doesn't leave the tablet's shape and size
            // to other tests.
            shape.SetValue(null, null);
            Platform.SetScreen(width, height);
        }
        Press("Record1/RecordBtn");
        Child.Find("Adjusting/Pad/HalfBoby");
        Press("Adjusting/NextBtn");
        Child.WaitUntil(() => Child.Sees("RecordWindow/Time"), "recording");
        CSceneManager.Interrupt();
        // The interruption must let go of the recording, or the second one below could not begin.
        Assert.False(VideoProcess.isNoNull());
        Press("Record1/RecordBtn");
        Press("Adjusting/NextBtn");
        Assert.Equal(-65, Child.Find("CompleteRecord/Buttons/CompleteBtn").getPosition().y, 0.01f);
        Press("CompleteRecord/Buttons/CompleteBtn");
        Child.WaitUntil(() => Child.Sees("Compoun"), "finished work", 600);
        Press("submitBtn");
        Press(Panel + "/View/Continue");
        ExpectMenu();
    }

    [Fact]
    public void A_lost_login_pauses_the_piano_score()
    {
        Enter();
        GameEntry card = GameCatalog.All.First(card => card.Name == "钢琴曲谱");
        GameCatalog.Open(card.Type, card.Name);
        // The staff is missing until the score has loaded, and the wait asks for it before that.
        static bool IsRunning() => LittleStar.Staff != null && LittleStar.Staff.IsRun == 1;
        Child.WaitUntil(IsRunning, "play", 30);
        CSceneManager.Interrupt();
        // The pause has to last: a score that started again by itself would be running after this
        // time.
        Child.Wait(4);
        Assert.False(IsRunning());
        CSceneManager.BackScene();
        ExpectMenu();
    }

    /// <summary>
    /// The first press on the record button comes before an instrument is chosen and may only bring
    /// a word. After the choice of 2, the game of that material opens, and its points are counted
    /// up on the result panel.
    /// </summary>
    [Fact]
    public void A_stage_with_instruments_plays_the_chosen_one_and_points_reach_the_total()
    {
        Open("我的小舞台", Changed("我的小舞台", data =>
        {
            JsonNode puzzle = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(44).File)
                .Replace("${base}", room.Service.Address))["data"]["materials"][0];
            data["materials"] = new JsonArray(puzzle.DeepClone(), puzzle.DeepClone());
            (data["materials"][0]["id"], data["materials"][1]["id"]) = (1, 2);
            // The key is written with a space inside and has to stay so. Its score ids 1 and 2
            // match the ids of the two materials.
            data["ai_stage"]["multi_ select"] = JsonNode.Parse("""[{"score_id":1},{"score_id":2}]""");
        }));
        Press("Record1/RecordBtn");
        Child.Wait(0.1f);
        room.TakePicture("stage no choice");
        Assert.Contains(SceneObject.FindComponents<Text>(), text => text.Value == "请先选择乐器");
        Assert.False(Child.Sees("GameContent") || Child.Sees("Adjusting"));
        Press("gameShowTypeParent/2");
        Press("Record1/RecordBtn");
        Child.Find("Puzzle0");
        MoreVideoHomeWork host = MoreVideoRecordLayer.Instance.moreVideoHomeWork;
        Assert.Equal("2", host.materialId);
        // Holds the answer to the score back, so the panel counts while the post is still on its
        // way.
        room.Service.Faults.Next("play_score", Fault.Hold);
        (host.curIntegralCount, host.addintegrallCount, host.isHaveIntegral) = (12, 3, true);
        host.ShowVideoCaptureResultPanel();
        Child.Wait(0.6f);
        room.TakePicture("points");
        // The total of 12 already contains the 3 new points, so the count begins at 12 - 3 = 9 and
        // then rises to 12.
        Assert.Equal(("9", "3"), (Child.Read("View/Integral"), Child.Read("View/BG")));
        Child.WaitUntil(() => Child.Read("View/Integral") == "12", "new total");
        room.Service.Faults.Release();
        Press("VideoCaptureResultPanel/View/Left");
        Press("GameBack");
        Press("CourseNotCompleteTipPanel/View/Left");
        Press("MoreVideoRecordLayer/Back");
        Press("CourseNotCompleteTipPanel/View/Left");
        ExpectMenu();
    }

    [Fact]
    public void A_backing_track_waits_for_its_place_in_the_score_and_starts_at_its_own_speed()
    {
        Open("拼图闯关");
        Child.Find("Puzzle0");
        AudioProcessPlayManager backing = AudioProcessPlayManager.Instance;
        backing.addAudioTrackName(LessonUtil.lessonPath("9200") + "march.mp3", 2);
        (backing.bgtHeadTime, backing.curPlayTime) = (1, 0.5f);
        backing._playBG();
        // At 0.5 the score hasn't reached the head time of 1, so the track is put off. At 5 it
        // has, and the next call starts it.
        Assert.True(backing.needSkipBgAudio);
        backing.curPlayTime = 5;
        backing._playBG();
        Child.Wait(0.2f);
        // The track is read 0.2 after its start, so the range leaves room above 2 for the time
        // that has passed.
        Assert.InRange(com.quorble.Audio.AudioProcess.TrackTime(0).Value, 2, 2.5f);
        Press("Canvas/Back");
        ExpectMenu();
    }

    /// <summary>
    /// A known name gives a shader that carries this name as its program, and an unknown one gives
    /// null instead of an exception.
    /// </summary>
    [Fact]
    public void Shared_drawing_programs_are_found_by_name()
    {
        Enter();
        Assert.Equal("Custom/GrayShader", AssetArray.GetShader("Custom/GrayShader").Program);
        Assert.Null(AssetArray.GetShader("none"));
    }
}
