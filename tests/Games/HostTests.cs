using System.Text.Json.Nodes;
using com.quorble.Audio;
using CSAppScripts;
using CSGames;
using CSUtils;
using SampleService;
using StageEngine;
using StgUtils;
using StgComm;
using Xunit;

namespace Games;

/// <summary>What the homework screen makes of results.</summary>
[Collection("stage")]
public sealed class HostTests(Classroom room) : IClassFixture<Classroom>
{
    string Address => room.Service.Address;
    const string Panel = "LessonCompleteNewPanel2";

    HomeWorkScene Open(int type = 44)
    {
        room.Enter();
        room.Journal.Clear();
        Assert.True(GameCatalog.Open(type));
        HomeWorkScene host = null;
        room.Child.WaitUntil(() => (host = SceneObject.FindComponent<HomeWorkScene>()) != null, "host");
        room.Child.Wait(1);
        return host;
    }

    /// <summary>The sample material with something changed.</summary>
    HomeWorkScene OpenChanged(string from, string to)
    {
        room.Enter();
        string sample = File.ReadAllText(GameCatalog.All.First(game => game.Type == 44).File).Replace("${base}", room.Service.Address);
        Assert.Contains(from, sample);
        CSceneManager.Open("LoadResourceScene", new Dictionary<string, object>
        {
            ["redirect"] = "HomeWorkScene",
            ["materialIndex"] = "0",
            ["gameType"] = "44",
            ["lessonId"] = "100",
            ["materialId"] = "4401",
            ["type"] = "game",
            ["isHorization"] = "1",
            ["jsonData"] = sample.Replace(from, to),
        });
        HomeWorkScene host = null;
        room.Child.WaitUntil(() => (host = SceneObject.FindComponent<HomeWorkScene>()) != null, "host");
        return host;
    }

    static bool IsGameRunning => ExchangePuzzleController.Instance.gameStatus == ExchangePuzzleGameStatus.Playing;

    [Fact]
    public void A_guide_video_is_shown_once_and_then_the_game_waits_for_its_button()
    {
        room.Enter();
        string film = $"\"guide_video\": \"{Address}/lessons-files/1/film.mp4\"";
        OpenChanged("\"guide_video\": \"\"", film);
        room.Child.Wait(1);
        room.TakePicture("guide");
        VideoPlayer shown = SceneObject.FindComponent<VideoPlayer>();
        double place = 0;
        room.SwitchWindow(() =>
        {
            place = shown.Time;
            room.Child.Wait(0.5f);
            Assert.Equal(place, shown.Time);
        });
        Assert.True(shown.Time > place);
        room.Child.Tap("m_backBtn");
        room.Child.Wait(0.5f);
        Assert.False(IsGameRunning || room.Child.Sees("PlayVideoPanel"));
        room.Child.Tap("Canvas/PlayCtrl");
        Assert.True(IsGameRunning);
        Leave();

        OpenChanged("\"guide_video\": \"\"", film);
        room.Child.Wait(1);
        Assert.True(IsGameRunning);
        Leave();
    }

    [Fact]
    public void A_guide_sound_comes_before_the_game_and_can_be_skipped()
    {
        room.Enter();
        string sound = $"\"guide_audio\": \"{Address}/samples/GSimple_ExchangePuzzle/march.mp3\"";
        OpenChanged("\"guide_audio\": \"\"", sound);
        room.Child.Wait(1);
        Assert.False(IsGameRunning);
        room.Child.WaitUntil(() => IsGameRunning, "game after the sound", 60);
        Leave();

        OpenChanged("\"guide_audio\": \"\"", sound);
        room.Child.Wait(1);
        room.Child.Tap("Canvas/PlayCtrl");
        room.Child.Wait(60);
        Assert.False(IsGameRunning);
        room.Child.Tap("Canvas/PlayCtrl");
        Assert.True(IsGameRunning);
        Leave();
    }

    [Fact]
    public void A_game_that_is_paused_by_its_own_button_while_the_guide_speaks_does_not_begin()
    {
        room.Enter();
        JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(109).File).Replace("${base}", Address));
        sample["data"]["materials"][0]["guide_audio"] = Address + "/samples/GAnswer_ZAZEGoHome/violin.mp3";
        GameCatalog.Open(109, null, new Dictionary<string, object> { ["jsonData"] = sample.ToJsonString() });
        room.Child.Find("PauseButton");
        room.Child.Wait(0.5f);
        Assert.True(AudioManager.Instance.isPlaying);
        room.Child.Tap("PauseButton");
        Assert.False(AudioManager.Instance.isPlaying);
        room.Child.Wait(10);
        Assert.True(LittleGameBase.GetCurrGame(109).IsPaused);
        Leave();
    }

    /// <summary>The fruit kitchen's music is no guide, and the composer's apples are explained after it.</summary>
    [Theory]
    [InlineData(62, "guide_audio", "violin.mp3")]
    [InlineData(58, "startMusic", "violin.mp3 high.mp3")]
    [InlineData(123, "guide_audio", "violin.mp3 high.mp3")]
    public void The_little_train_leaves_out_its_own_guide_after_the_host_s(int type, string opening, string expected)
    {
        room.Enter();
        JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(type).File).Replace("${base}", Address));
        JsonNode material = sample["data"]["materials"][0];
        material["guide_audio"] = Address + "/samples/GAnswer_ZAZEGoHome/violin.mp3";
        material["game_group"]["game_data"][0]["material_data"][0][opening] = Address + "/samples/GAnswer_ZAZEGoHome/high.mp3";
        List<string> heard = [];
        void Listen(byte type, string tag, string time, string text, LogStack stack, string color)
        {
            if (text.StartsWith("播放音频...PlayMp3", StringComparison.Ordinal)) heard.Add(Path.GetFileName(text));
        }
        CLog.onLogEvent += Listen;
        GameCatalog.Open(type, null, new Dictionary<string, object> { ["jsonData"] = sample.ToJsonString() });
        room.Child.WaitUntil(() => heard.Count > 0, "guide");
        room.Child.Wait(1);
        Assert.Single(heard);
        room.Child.Wait(10);
        CLog.onLogEvent -= Listen;
        Assert.Equal(expected, string.Join(' ', heard));
        Leave();
    }

    [Fact]
    public void Nothing_goes_on_behind_an_open_result_when_the_window_is_in_front_again()
    {
        HomeWorkScene host = Open();
        host.onResultCallback(1, 0, 0, 0, 1, -1, "{}", "", -1, 0);
        room.Child.WaitUntil(() => room.Child.Sees(Panel), "panel");
        ExchangePuzzleController.Instance.gameStatus = ExchangePuzzleGameStatus.End;
        room.SwitchWindow();
        Assert.False(IsGameRunning);
        Leave();
    }

    [Fact]
    public void A_game_over_a_tuner_leaves_it_the_microphone()
    {
        room.Enter();
        CSceneManager.Open("KalimbaTunerScene");
        room.Child.WaitUntil(() => AudioProcess.AudioPtr != 0, "tuner");
        room.Child.Wait(1);
        GameCatalog.Open(44);
        room.Child.WaitUntil(() => SceneObject.FindComponent<HomeWorkScene>() != null, "host");
        room.Child.Wait(1);
        CSceneManager.BackScene();
        room.Child.WaitUntil(() => SceneObject.FindComponent<HomeWorkScene>() == null, "way back to the tuner");
        Assert.NotEqual(0, AudioProcess.AudioPtr);
        room.Leave();
        Assert.Equal(0, AudioProcess.AudioPtr);
    }

    /// <summary>Also one that hides the button by which it goes on.</summary>
    [Theory, InlineData(44), InlineData(89), InlineData(112)]
    public void A_game_pauses_when_the_account_was_signed_in_elsewhere_until_the_child_has_signed_in_again(int type)
    {
        Open(type);
        Assert.False(LittleGameBase.GetCurrGame(type).IsPaused);
        bool hidesButton = !room.Child.Sees("Canvas/PlayCtrl");
        room.Service.Faults.Next("check_login", Fault.Body("""{"error":40001}"""));
        CheckSignInStatus.Instance.CheckSignInStatusCallBack();
        room.Child.WaitUntil(() => room.Child.Sees("DialogPanel"), "question");
        Assert.True(LittleGameBase.GetCurrGame(type).IsPaused);
        room.SignIn();
        PanelManager.ClosePanel("DialogPanel");
        room.Child.Wait(0.5f);
        room.Child.Tap("Canvas/PlayCtrl");
        Assert.False(LittleGameBase.GetCurrGame(type).IsPaused);
        Assert.Equal(hidesButton, !room.Child.Sees("Canvas/PlayCtrl"));
        Leave();
    }

    [Theory, InlineData(false), InlineData(true)]
    public void Only_the_screen_that_made_a_call_hears_that_it_failed(bool isLeft)
    {
        Open();
        // In its first moments a new installation only says that it is loading.
        room.Child.Wait(15);
        room.Service.Faults.Next("get_rank", Fault.Status(500), -1);
        bool isEnded = false;
        APIRequest.Create().Send(APIRequest.kHttpMethodGET, "score/get_rank", null, (_, _, _) => isEnded = true);
        if (isLeft) Leave();
        room.Child.WaitUntil(() => isEnded, "end of the call");
        room.Child.Wait(0.5f);
        Assert.Equal(!isLeft, SceneObject.FindComponents<Text>().Exists(text => text.Value == "500   接口请求失败"));
        if (!isLeft) Leave();
        room.Service.Faults.Clear();
    }

    [Theory]
    [InlineData("BITPlayer", "mode=play&lessonId=48")]
    [InlineData("LoadResourceScene", "redirect=BITPlayer&mode=play&lessonId=48")]
    public void A_screen_that_asks_the_service_while_it_opens_says_that_there_is_no_network(string screen, string parameters)
    {
        room.Enter();
        // A new installation is left to the system's own question at first.
        room.Child.Wait(10);
        string service = CommParameter.baseURL;
        (CommParameter.baseURL, Platform.Network, LessonData.Instance.responseTextStr) = ("http://host.example/v1/", NetworkKind.None, "");
        CSceneManager.Open(screen, parameters);
        room.Child.Wait(1);
        (CommParameter.baseURL, Platform.Network) = (service, NetworkKind.Local);
        Assert.Contains(SceneObject.FindComponents<Text>(), text => text.Value == "请打开网络");
        room.Child.Tap(SceneObject.Find("tipsView/view/m_confirm2Button"));
        room.Child.Wait(0.5f);
        Leave();
    }

    [Theory, InlineData(Appersion.StandardEdition), InlineData(Appersion.TeachingEdition)]
    public void A_result_after_the_login_has_ended_waits_for_its_account_and_the_child_is_told(Appersion edition)
    {
        Open();
        ApplicationData.Instance.appType = edition;
        room.Service.Faults.Next("get_quillo_currency_info", Fault.Body("""{"error":40001}"""));
        APIRequest.Create().Send(APIRequest.kHttpMethodGET, "currency/get_quillo_currency_info", null, null);
        room.Child.WaitUntil(() => !UserHelper.Instance.isLogin, "end of the login");
        int posted = room.Journal.For("play_score").Length;
        bool? isTaken = null;
        GameDataUnUploadManager.Post("students/play_score/5", new() { ["score"] = "71" }, (_, isSuccess, _) => isTaken = isSuccess);
        room.Child.WaitUntil(() => room.Child.Sees("DialogPanel"), "question");
        Assert.Equal((false, posted, false), (isTaken, room.Journal.For("play_score").Length, IsGameRunning));
        Leave();
        room.SignIn();
        Outbox.SendAll();
        room.Child.WaitUntil(() => Outbox.Count == 0, "upload");
        Assert.Equal("71", Classroom.Posted("score"));
    }

    void Leave()
    {
        PanelManager.PopPanel();
        if (!Classroom.MenuIsInFront) CSceneManager.BackScene();
        room.Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Theory]
    [InlineData(4, 10, true, true, false)]
    [InlineData(5, 10, false, false, true)]
    [InlineData(6, 10, true, false, true)]
    [InlineData(7, 10, true, false, false)]
    [InlineData(3, 47, true, false, true)]
    [InlineData(-1, 47, true, false, false)]
    [InlineData(2, 47, true, true, false)]
    [InlineData(3, 27, true, true, false)]
    [InlineData(3, 10, true, true, false)]
    public void A_result_of_the_old_form_is_posted_shown_and_left_by_its_mode(int mode, int type, bool isPosted, bool isShown, bool isLeft)
    {
        HomeWorkScene host = Open();
        host.gameType = type;
        host.onResultCallback(0, 1, 1, 1, 1, mode, "{}", "", -1, 0);
        room.Child.Wait(1);
        Assert.Equal((isPosted, isShown, isLeft),
            (room.Journal.For("play_score").Length == 1, room.Child.Sees(Panel), Classroom.MenuIsInFront));
        Leave();
    }

    [Fact]
    public void The_question_whether_to_record_goes_with_its_game()
    {
        room.Enter();
        GameCatalog.Open(124, "录下花儿的歌");
        room.Child.Find("RecordTipPanel");
        HomeWorkScene host = SceneObject.FindComponent<HomeWorkScene>();
        LittleGameBase.SetData(124, LittleGameBase.GetCurrGame(124).jsonDataStr, host.Object, LittleGameMode.Homework);
        room.Child.Wait(0.2f);
        Assert.False(room.Child.Sees("RecordTipPanel"));
        Leave();
    }

    [Theory]
    [InlineData(0, 30, 5, 3, "5")]
    [InlineData(0, 30, 5, 2, "2")]
    [InlineData(8, 10, 5, 4, "3")]
    [InlineData(10, 10, 5, 3, null)]
    [InlineData(0, 0, 5, 3, null)]
    public void Stars_earn_coins_up_to_the_day_s_limit(int today, int limit, int most, int stars, string asked)
    {
        HomeWorkScene host = Open();
        host.OnGetCurrencyInfoCallBack(new()
        {
            currencyCountDay = today,
            limitCountDay = limit,
            maxCurrencyCount = most,
            totalCurrencyCount = 100,
        });
        const string LimitReached = "该课程当日Quillo币获取已达上限";
        room.Child.WaitUntil(() => CountToasts(LimitReached) == 0, "end of the last toast");
        // Some games post a result without stars first.
        host.onResultCallback(0, 0, 0, 0, 0, ResultMode.PostOnly, "", "", -1, 0);
        host.onResultCallback_2021(new GameResultInfo { getStar = stars });
        room.Child.WaitUntil(() => room.Child.Sees(Panel), "panel");
        Assert.Equal(asked, room.Journal.For("add_quillo_currency").FirstOrDefault()?["currency_count"]);
        Assert.Equal(asked == null ? 1 : 0, CountToasts(LimitReached));
        room.Child.WaitUntil(() => Outbox.Count == 0, "both results on their way");
        Leave();
    }

    [Fact]
    public void The_service_gets_the_fields_of_a_result_and_of_its_coins_in_their_order()
    {
        Open().onResultCallback_2021(new GameResultInfo { getStar = 3 });
        room.Child.WaitUntil(() => room.Child.Sees(Panel), "panel");
        Assert.Equal(
            "score getStar score_level lesson_id completed score_type game_type home_work result_data integral show_integral_time pass_cut "
                + "game_model isCanNextQuestion",
            string.Join(' ', room.Journal.For("play_score")[0].Fields.Keys));
        Assert.Equal(
            "add_type currency_count material_id lesson_id scene_sign",
            string.Join(' ', room.Journal.For("add_quillo_currency")[0].Fields.Keys));
        Leave();
    }

    [Fact]
    public void A_result_whose_coins_come_late_is_shown_when_the_tuner_over_its_game_is_closed()
    {
        HomeWorkScene host = Open();
        room.Service.Faults.Next("add_quillo_currency", Fault.Hold);
        host.onResultCallback_2021(new GameResultInfo { getStar = 3 });
        room.Child.Cover(LittleGameBase.GetCurrGame(host.gameType), "KalimbaTunerScene", DailyCoins.Patience + 1);
        room.Child.WaitUntil(() => room.Child.Sees(Panel), "panel");
        // The child gets them all the same.
        Assert.Equal("+5", room.Child.Read(Panel + "/View/Coins/Award"));
        room.Service.Faults.Clear();
        Leave();
    }

    [Fact]
    public void What_homework_has_earned_waits_for_its_child_when_somebody_else_has_signed_in()
    {
        HomeWorkScene host = Open();
        LittleGameBase game = LittleGameBase.GetCurrGame(host.gameType);
        var film = new Take(Take.NewPath());
        string[] calls = ["students/play_score/", "add_quillo_currency"];
        room.SignIn("13900000000");
        game.CountHomework(film, () => game.GameEnd(new GameResultInfo { getStar = 3 }), 0);
        room.Child.Wait(6);
        Assert.All(calls, call => Assert.Empty(room.Journal.For(call)));
        room.SignIn();
        room.Child.WaitUntil(() => Outbox.Count == 0, "result");
        Assert.All(calls, call => Assert.Single(room.Journal.For(call)));
        Leave();
    }

    [Theory]
    [InlineData(500, "")]
    [InlineData(200, """{"error":1,"msg":"busy"}""")]
    [InlineData(200, """{"error":0,"data":{"total_currency_count":7}}""")]
    public void Coins_are_asked_for_when_nobody_has_told_the_day_s_limit(int status, string answer)
    {
        room.Enter();
        Preferences.Delete("full_coin_award");
        room.Service.Faults.Next("get_quillo_currency_info", Fault.Status(status, answer), 100);
        Open().onResultCallback_2021(new GameResultInfo { getStar = 3 });
        room.Child.WaitUntil(() => room.Child.Sees(Panel), "panel");
        Assert.Equal("5", Assert.Single(room.Journal.For("add_quillo_currency"))["currency_count"]);
        room.Service.Faults.Clear();
        Leave();
    }

    [Fact]
    public void The_next_question_runs_although_the_game_was_paused_before_its_panel_came()
    {
        HomeWorkScene host = Open();
        room.Child.Tap("Canvas/PlayCtrl");
        Assert.False(IsGameRunning);
        LittleGameBase.GetCurrGame(44).GameEnd(new GameResultInfo { getStar = 3, isCanNextQuestion = true, nextQusetion = () => { } });
        // A finished game that goes on while its panel is on the way would end a second time.
        host.onPlayCtrlClick();
        Assert.False(IsGameRunning);
        room.Child.GoOn();
        Assert.True(IsGameRunning && room.Child.Sees("PlayCtrl/PauseImgae"));
        Leave();
    }

    /// <summary>"Next" repeats the question there, and "again" loses those that were solved.</summary>
    [Fact]
    public void A_question_whose_time_ran_out_is_offered_once_more_in_plain_words()
    {
        room.Enter();
        GameCatalog.Open(35);
        room.Child.WaitUntil(() => room.Child.Sees(Panel), "end of the time", 140);
        Assert.Equal(("再试一次", "从头开始"), (room.Child.Read(Panel + "/View/Next"), room.Child.Read(Panel + "/View/Again")));
        room.TakePicture("second try");
        room.Child.Tap(Panel + "/Leave");
        room.Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    static int CountToasts(string words) =>
        SystemTipsUI.GetInstance().root.Find("toastParent").Object.GetAllInChildren<Text>().Count(toast => toast.Value == words);

    static int WordsAboutDelay => CountToasts(GameDataUnUploadManager.OnItsWay);

    [Fact]
    public void Whoever_waits_for_the_answer_to_a_result_hears_that_it_comes_later_but_for_a_guest()
    {
        room.Enter();
        room.Service.Faults.Next("practice_score", Fault.Status(500), -1);
        int WordsAfterTwo(bool isAwaited = true)
        {
            room.Child.WaitUntil(() => WordsAboutDelay == 0, "end of the last toast");
            for (int i = 0; i < 2; i++)
                GameDataUnUploadManager.Get("students/practice_score_new", new() { ["score"] = "1" }, isAwaited: isAwaited);
            room.Child.Wait(1);
            return WordsAboutDelay;
        }
        Assert.Equal(1, WordsAfterTwo());
        Assert.Equal(0, WordsAfterTwo(isAwaited: false));
        UserHelper.Instance.LogOut();
        Assert.Equal(0, WordsAfterTwo());
        room.SignIn();
        room.Service.Faults.Clear();
        // A refusal has words of its own.
        room.Service.Faults.Next("practice_score", Fault.Body("""{"error":7,"message":"成绩无效"}"""), -1);
        Assert.Equal(0, WordsAfterTwo());
        room.Service.Faults.Clear();
        room.Child.WaitUntil(() => Outbox.Count == 0, "results", 120);
    }

    static bool IsAsked => SceneObject.FindComponents<Text>().Exists(text => text.Value == "你有数据未上传，是否重新上传?");

    [Fact]
    public void A_result_that_is_not_kept_is_sent_again_when_the_child_wants_it()
    {
        HomeWorkScene host = Open();
        ApplicationData.Instance.isOpenUploadGameData = false;
        room.Service.Faults.Next("play_score", Fault.Status(500), 4);
        host.onResultCallback(0, 0, 0, 1, 1, 0, "{}", "", -1, 0);
        for (int i = 0; i < 2; i++)
        {
            room.Child.WaitUntil(() => IsAsked, "question", 30);
            room.Child.Wait(1);
            room.Child.Tap(SystemTipsUI.GetInstance().root.Find("tipsView/view/m_confirmButton").Object);
            room.Child.Wait(1);
        }
        room.Child.Wait(5);
        Assert.False(IsAsked);
        string[] ids = [.. room.Journal.For("play_score").Select(call => call.Headers["Idempotency-Key"])];
        Assert.Equal((5, 1), (ids.Length, ids.Distinct().Count()));

        // Sent by a sister who signs in meanwhile it would count as hers.
        room.Service.Faults.Next("play_score", Fault.Status(500), 100);
        GameDataUnUploadManager.Post("students/play_score/1", new() { ["isCanNextQuestion"] = "False" });
        room.SignIn("13900000000");
        room.Child.Wait(5);
        Assert.False(IsAsked);
        // A challenge says nothing of questions, and is in its next game by then.
        GameDataUnUploadManager.Post("students/play_score/1", []);
        room.Child.Wait(5);
        Assert.False(IsAsked);
        room.Service.Faults.Clear();
        room.SignIn();
        ApplicationData.Instance.isOpenUploadGameData = true;
        Leave();
    }

    [Fact]
    public void A_result_that_can_t_be_posted_is_kept_and_sent_later()
    {
        HomeWorkScene host = Open();
        room.Service.Faults.Next("play_score", Fault.Status(500), 1000);
        host.onResultCallback(0, 0, 0, 1, 1, 0, "{}", "", -1, 0);
        room.Child.Wait(1);
        Assert.Equal((1, false), (Outbox.Count, IsAsked));
        room.Child.WaitUntil(() => WordsAboutDelay == 1, "word about the delay");
        // The child may leave before the next question.
        host.onResultCallback_2021(new GameResultInfo { getStar = 3, isCanNextQuestion = true, nextQusetion = () => { } });
        room.Child.Wait(10);
        Assert.Equal(2, Outbox.Count);
        // Nor does a tuner hold up the child.
        bool isOver = false;
        new IntegralDataHandle().PostToServer(() => isOver = true, "5", true);
        room.Child.WaitUntil(() => isOver, "end of the tuner", 8);

        room.Service.Faults.Clear();
        room.Child.WaitUntil(() => Outbox.Count == 0, "next call that succeeds", 120);
        Leave();
    }
}
