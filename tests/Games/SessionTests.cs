/*
 * Plays whole sessions in the running app: a card or game is opened through GameCatalog, the
 * child's taps lead through it, and the session ends with the menu in front again. The Classroom
 * fixture is shared by the tests, and with it the child, the service with its ordered faults, and
 * the journal of requests. Enter therefore brings these back to a known state, and Open does so
 * before it opens a card. Finish stands in for playing a game by handing it a made result, while
 * Press does what the child does between games. ExpectMenu closes nearly every play, and the
 * journal then shows what the service was sent.
 */
using System.Text.Json;
using System.Text.Json.Nodes;
using CSAppScripts;
using CSAppScripts.ScriptApi;
using CSGames;
using CSUtils;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Games;

/// <summary>The hosts that play more than one game, each from its card to the menu.</summary>
[Collection("stage")]
public sealed partial class SessionTests(Classroom room) : IClassFixture<Classroom>
{
    /// <summary>
    /// Root of the panel's paths; callers append the button or text they want, as in Panel +
    /// "/View/Continue". The sung steps with ratings end on LessonCompleteNewPanel3 instead, so the
    /// two must not be mixed up.
    /// </summary>
    const string Panel = "LessonCompleteNewPanel2";

    Child Child => room.Child;

    /// <summary>
    /// The order matters: faults go first, because a result that is still being refused would keep
    /// the Outbox from emptying, and the journal goes last.
    /// </summary>
    void Enter()
    {
        room.Enter();
        room.Service.Faults.Clear();
        // The test before may have left a result that the service refused until now.
        Child.WaitUntil(() => Outbox.Count == 0, "earlier results on their way", 120);
        // Cleared only after the wait, so that late posts of an earlier test are not counted by
        // this one.
        room.Journal.Clear();
    }

    /// <summary>
    /// Faults ordered before this call are lost, since Enter clears them. Order them after it, or
    /// call room.Enter and GameCatalog.Open yourself.
    /// </summary>
    void Open(string card, Dictionary<string, object> with = null)
    {
        Enter();
        Assert.True(GameCatalog.Open(0, card, with));
    }

    /// <summary>
    /// The path also names the picture, with spaces for slashes: "Question/Listen" becomes
    /// "Question Listen". The pause comes before the picture and the tap, so both meet the screen a
    /// moment after the object was found.
    /// </summary>
    void Press(string path)
    {
        Child.Find(path);
        Child.Wait(0.6f);
        room.TakePicture(path.Replace('/', ' '));
        Child.Tap(path);
    }

    void ExpectMenu()
    {
        // The menu is checked again after a short pause, so a menu that only flashes by before
        // another screen does not pass.
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Child.Wait(0.3f);
        Assert.True(Classroom.MenuIsInFront);
        // These are the room's own faults, not the ones that a test orders through
        // room.Service.Faults.
        Assert.Empty(room.Faults);
    }

    /// <summary>The games have their own plays; here they only end.</summary>
    void Finish(
        int type, int status = 0, EGameResultCallType form = EGameResultCallType.onResultCallback_2021, bool isCovered = false, int stars = 2)
    {
        // The wait lets callers finish a game straight after the press that leads to it; the pool
        // has the type as a key once the game is there.
        Child.WaitUntil(() => LittleGameBase.activeGamePool.ContainsKey(type), "game " + type);
        Child.Wait(0.5f);
        LittleGameBase game = LittleGameBase.GetCurrGame(type);
        // Kept as a local function because the same end must run either at once or while another
        // screen covers the game.
        void End() => game.GameEnd(new GameResultInfo { status = status, getStar = stars, resultCallType = form });
        if (isCovered) Child.Cover(game, meanwhile: End);
        else End();
    }

    /// <summary>
    /// The second result is refused while the third game is played, so the challenge has to go on
    /// without it and deliver it later.
    /// </summary>
    [Fact]
    public void A_challenge_posts_each_of_its_games_once_also_after_a_failure()
    {
        Open("音乐大挑战");
        foreach ((int index, int type) in ((int[])[78, 55, 99]).Index())
        {
            // Ordered before the second game ends, and for 100 answers, so that repeated tries are
            // refused too until the faults are cleared.
            if (index == 1) room.Service.Faults.Next("students/play_score/9102", Fault.Status(500), 100);
            Child.WaitUntil(() => Child.Read("Position") == $"{index + 1}/3", "position");
            Finish(type);
        }
        Press("ChallengeResultPanel/View/Continue");
        ExpectMenu();
        room.Service.Faults.Clear();
        Child.WaitUntil(() => Outbox.Count == 0, "results on their way", 120);
        // The refused tries stand in the journal as well; only those answered with 200 count as
        // delivered.
        IEnumerable<JournalEntry> taken = room.Journal.For("play_score").Where(post => post.Status == 200);
        // The last four characters of the path are the id. Sorting is needed because 9102 may
        // arrive after 9103.
        Assert.Equal(["GET 9101", "GET 9102", "GET 9103"], taken.Select(post => $"{post.Method} {post.Path[^4..]}").Order());
        Assert.False(LoadNextGameData.isChallenge);
    }

    /// <summary>They leave by a way of their own, without a dialog.</summary>
    [Fact]
    public void The_fish_the_volcano_and_the_snow_monsters_lead_to_the_next_game_of_a_challenge()
    {
        // Takes the first material from the game's sample file. The clone is needed because a
        // JsonNode that already has a parent cannot be put into another array.
        static JsonNode Material(int type) =>
            JsonNode.Parse(File.ReadAllText(GameCatalog.Find(type).File)).At("data").At("materials").At(0).DeepClone();
        Enter();
        JsonArray games = [Material(68), Material(47), Material(87), Material(78)];
        JsonNode run = new JsonObject { ["data"] = new JsonObject { ["materials"] = games } };
        // The samples hold "${base}" where the address of the service belongs. The count is passed
        // apart from the materials and has to match them: four games, hence "2/4" after the first.
        Open("音乐大挑战", new() { ["jsonData"] = run.ToJsonString().Replace("${base}", room.Service.Address), ["allCount"] = "4" });

        Child.WaitUntil(() => Child.Sees("TouchArea"), "volcano");
        // Nobody plays the volcano. The test waits for the round to run out, which is why the
        // limit is so long.
        Child.WaitUntil(() => Child.Sees("ResultPanel/Panel/ContinueBtn"), "end of the round", 200);
        Press("ResultPanel/Panel/ContinueBtn");
        ExpectPosition("2/4");
        Child.WaitUntil(() => LittleGameBase.activeGamePool.ContainsKey(47), "fish");
        // The fish is left through its own Back, not through GameEnd, and the challenge must still
        // move on to the third game.
        SceneObject.FindComponent<CursorFishGamePractice>().Back();
        ExpectPosition("3/4");
        EndMelodies();
        ExpectPosition("4/4");
        // Exactly one post may carry this type: an end that reported twice would fail here, as
        // would one that reported nothing.
        Assert.Single(room.Journal.For("play_score"), post => post["game_type"] == "87");
        Finish(78);
        Press("ChallengeResultPanel/View/Continue");
        ExpectMenu();
    }

    /// <summary>Without a film.</summary>
    void EndMelodies()
    {
        Press("RecordButton");
        // Calls the end directly, so no melody has to be played; the recording only has to be
        // begun.
        SceneObject.FindComponent<GWait_PianoGameSnowMonster>().gameOverCall();
    }

    /// <summary>The piano waterfall, for one, reports in the form that only homework and lessons listen for.</summary>
    [Theory, InlineData(false), InlineData(true)]
    public void Challenges_and_question_banks_take_every_form_of_result_also_under_another_screen(bool isCovered)
    {
        Open("音乐大挑战");
        // Finish would send onResultCallback_2021 by default. The forms given in this test are the
        // other ones.
        Finish(78, form: EGameResultCallType.onResultCallbackNormal, isCovered: isCovered);
        Child.WaitUntil(() => Child.Read("Position") == "2/3", "second game");
        // Leaves in the middle of the challenge, as its second game has already shown that the
        // result was taken.
        CSceneManager.BackScene();
        ExpectMenu();
        Open("游戏题库");
        Finish(78, form: EGameResultCallType.onResultCallbackNormal, isCovered: isCovered);
        // The bank puts its panel between two questions, whereas the challenge above went on by
        // itself.
        Press(Panel + "/View/Continue");
        Child.WaitUntil(() => LittleGameBase.activeGamePool.ContainsKey(55), "second question");
        CSceneManager.BackScene();
        ExpectMenu();
        // The line shows an end of its own, and no panel.
        OpenBank(37, 78);
        Finish(37, form: EGameResultCallType.onResultCallback, isCovered: isCovered);
        Child.WaitUntil(() => LittleGameBase.activeGamePool.ContainsKey(78), "question after the line");
        CSceneManager.BackScene();
        ExpectMenu();
    }

    [Fact]
    public void A_show_goes_from_game_to_game_in_one_screen()
    {
        Open("拼图闯关");
        // Each round has its own closing words: the first says that this one is passed, the second
        // that all are. The same button then leads to the next puzzle or to the menu.
        foreach (string words in (string[])["已经过关了！", "已经全部通关了！"])
        {
            Child.Find("Puzzle0");
            Child.Wait(3);
            ExchangePuzzle.PutTogether(Child, 3);
            Assert.EndsWith(words, Child.Read("DialogPanel/View/Content"));
            Press("DialogPanel/View/Right");
        }
        ExpectMenu();
        // The indexes count from 1 and must arrive in the order of play.
        Assert.Equal(["1", "2"], room.Journal.For("mini/upload_data").Select(post => post["index"]));
    }

    /// <summary>
    /// The first submission is answered with an award, the second is refused throughout. The child
    /// must get on in both cases, and the bank must report its leaving just once.
    /// </summary>
    [Fact]
    public void A_question_bank_submits_each_question_and_a_lost_one_stays_lost_without_the_service()
    {
        Open("游戏题库");
        int left = 0;
        CEventManager.Instance.Register(TestLibraryScene.LeftEvent, _ => left++);
        // The award in this answer, 5, is what the panel must show as "+5".
        room.Service.Faults.Next("new_question/submit", Fault.Body("""{"error":0,"data":{"integral":5,"total_integral_count":5}}"""));
        Finish(78);
        Assert.Equal("+5", Child.Read(Panel + "/View/Coins/Award"));
        Press(Panel + "/View/Continue");
        room.Service.Faults.Next("new_question/submit", Fault.Status(500), 100);
        Finish(55, status: 1);
        // With no answer from the service there is no award to show, so the coins stay away.
        Assert.False(Child.Sees(Panel + "/View/Coins"));
        Assert.Equal("跳过学习", Child.Read(Panel + "/View/Continue"));
        Press(Panel + "/View/Continue");
        ExpectMenu();
        // Distinct, because a refused submission may stand in the journal more than once.
        Assert.Equal(["9301 0", "9302 1"], room.Journal.For("new_question/submit")
            .Select(post => $"{post["game_id"]} {post["index"]}").Distinct());
        Assert.Equal(1, left);
    }

    /// <summary>
    /// Three steps follow one another: reading the notes, singing along, which is done twice, and
    /// singing from the score. The material id shows which of the sung steps is open.
    /// </summary>
    [Fact]
    public void Reading_the_notes_is_a_step_that_is_not_kept_and_leads_to_the_next()
    {
        Open("认谱视唱");
        Assert.Equal("先来认一认音符", Child.Read("Mask"));
        room.TakePicture("step");
        Child.WaitUntil(() => !Child.Sees("Mask"), "end of the announcement");
        AISingMusicScene.Instance.onPlayCtrlClick();
        room.Minimise();
        Assert.True(AISingMusicScene.Instance.isPlaying);
        // The pieces only group the notes for the reader; Shoot gets one string of 14 digits.
        ShotDown.Shoot(Child, "1231" + "345" + "6543" + "231");
        Assert.Equal("进入模唱", Child.Read(Panel + "/View/Step"));
        Press(Panel + "/View/Step");
        Assert.Equal("听一听，跟着唱", Child.Read("Mask"));
        Assert.Equal("9401", AISingMusicScene.Instance.materialId);
        SingFruitGame.Sing(Child);
        Child.WaitUntil(() => Child.Sees("LessonCompleteNewPanel3/View/Ratings/Rating1/Star5/Full"), "ratings", 30);
        Child.Wait(1.5f);
        room.TakePicture("ratings");
        // Repeats the same step, which adds a post of its own to the list checked at the end.
        Press("LessonCompleteNewPanel3/View/Again");
        SingFruitGame.Sing(Child);
        Child.WaitUntil(() => Child.Sees("LessonCompleteNewPanel3/View/Ratings/Rating1/Star5/Full"), "ratings of the second run", 30);
        Child.Wait(1.5f);
        Assert.Equal("进入视唱", Child.Read("LessonCompleteNewPanel3/View/Step"));
        Press("LessonCompleteNewPanel3/View/Step");
        Assert.Equal("9402", AISingMusicScene.Instance.materialId);
        Child.WaitUntil(() => Child.Sees(Panel), "result of the last step", 60);
        Press(Panel + "/View/Continue");
        ExpectMenu();
        JournalEntry[] posts = room.Journal.For("play_score");
        // Four posts in the order of play: the notes, the two sung runs and the last step. Only
        // the last one goes without not_save = 1.
        Assert.Equal([true, true, true, false], posts.Select(post => post["not_save"] == "1"));
        // Joining the keys compares the names and their order, so a field that is added, dropped
        // or moved fails here.
        Assert.Equal(
            "score getStar score_level lesson_id completed score_type game_type result_data show_integral_time integral game_model "
                + "pass_cut not_save isCanNextQuestion isShowButton",
            string.Join(' ', posts[0].Fields.Keys));
    }

    /// <summary>
    /// The same film is handed in against one failure after another: a refused token, a lost
    /// answer, a refused submission. After each the child must still be on the stage with its work
    /// and able to press submitBtn again.
    /// </summary>
    [Fact]
    public void A_stage_is_filmed_kept_and_handed_in_again_after_a_refusal()
    {
        // Seeing this button serves as the sign that the finished work is still open.
        const string WayOut = "MoreVideoRecordLayer/Back";
        Open("我的小舞台");
        room.Service.Faults.Next("play_score", Fault.Status(500), 100);
        Press("Record1/RecordBtn");
        Press("Adjusting/NextBtn");
        Child.Wait(2.5f);
        room.TakePicture("stage countdown");
        Child.Wait(3);
        room.TakePicture("stage filming");
        Press("CompleteRecord/Buttons/CompleteBtn");
        Child.WaitUntil(() => Child.Sees("Compoun"), "finished work", 600);
        room.Service.Faults.Next("product/create", Fault.Body("""{"error":1}"""));
        Press("submitBtn");
        // The request alone is not enough: the progress must be gone too, or the next press would
        // meet an upload that is still running.
        Child.WaitUntil(() => room.Journal.For("product/create").Length == 1 && !Child.Sees("UploadingProgress"), "refused token", 600);
        Child.Find(WayOut);
        // The film has arrived, but nobody hears of it.
        room.Service.Faults.Next("storage", Fault.Cut, -1);
        Press("submitBtn");
        Child.WaitUntil(() => room.Journal.For("product/create").Length == 2 && !Child.Sees("UploadingProgress"), "lost answer", 600);
        // Takes away the cut line, and also what is left of the refusals for play_score ordered at
        // the start.
        room.Service.Faults.Clear();
        room.Service.Faults.Next("students/job_submit", Fault.Body("""{"error":1,"message":"不行"}"""));
        Press("submitBtn");
        Child.WaitUntil(() => room.Journal.For("job_submit").Length == 1, "submission", 600);
        Child.Wait(1);
        // A refused submission must neither close the work nor show the panel of success.
        Assert.True(Child.Sees(WayOut) && !Child.Sees(Panel));
        Press("submitBtn");
        Press(Panel + "/View/Again");
        Assert.False(Child.Sees(WayOut));
        Press("shareBtn");
        Child.Find("ShareWXPanel");
        Press("ShareWXPanel/View/Right");
        Assert.Matches(@"/ac/normal\.html\?url=http.*#/stageShare$", Platform.Clipboard);
        room.Service.Faults.Next("product/index", Fault.Status(500), 6);
        Press("ProductionBtn");
        // Nothing is pressed between this word and the cover looked for next, so the works have to
        // appear by themselves once the six refusals are used up.
        Child.WaitUntil(() => Child.Read("MyProductionScrollView/Empty").StartsWith("网络不太好"), "word that the works could not be asked for");
        Child.Find("Cover/PlayObj");
        Press("MyProductionScrollView/Back");
        MoreVideoRecordLayer layer = MoreVideoRecordLayer.Instance;
        layer.Play();
        Child.WaitUntil(() => layer.player.IsPlaying, "play from the start");
        layer.Pause();
        Child.Wait(0.3f);
        Assert.False(layer.player.IsPlaying);
        layer.SetGuideBg(1);
        // The guide is switched on and off by hand, only to take its picture and tap its button.
        Child.Find("MoreVideoRecordLayer").Transform.Find("GuideBg").Object.Active = true;
        Child.Wait(0.3f);
        room.TakePicture("stage guide");
        Child.Tap("GuideBg/NextBtn");
        Child.Find("MoreVideoRecordLayer").Transform.Find("GuideBg").Object.Active = false;
        Press("submitBtn");
        Press(Panel + "/View/Continue");
        ExpectMenu();
        // submitBtn was pressed five times, yet only the first two asked for a token. The later
        // ones must do with the film that had already arrived.
        Assert.Equal(2, room.Journal.For("product/create").Length);
    }

    /// <summary>
    /// First a plain run, then one on a bad line with nothing stored. The child must be told about
    /// a missing sound and get it as soon as the line allows.
    /// </summary>
    [Fact]
    public void The_questions_of_the_bank_are_asked_and_counted()
    {
        Open("乐理小测验");
        Press("Question/Listen");
        Child.WaitUntil(() => AudioManager.Instance.isPlaying, "sound of the question");
        // The answers given are 1, 3 and 2, and two of them are right, so the count at the end
        // also shows that a wrong one is left out.
        Child.Tap("Options/Option1");
        Child.Tap("QuestionBankNewPanel/Next");
        Assert.False(AudioManager.Instance.isPlaying);
        foreach (int option in (int[])[3, 2])
        {
            Press("Options/Option" + option);
            Press("QuestionBankNewPanel/Next");
        }
        Assert.Contains("答对了 2 题", Child.Read("DialogPanel/View/Content"));
        Press("DialogPanel/View/Only");
        ExpectMenu();

        // Without the sound or the picture the child could only guess. It is told why, and gets them once the line is good.
        bool Says(string words) => SceneObject.FindComponents<Text>().Exists(text => text.Value == words);
        bool IsTold() => Says(APIRequest.TryLater);
        // The run above has stored its files here. Left in place, they would let the quiz play
        // without asking the service.
        Directory.Delete(QuestionBankUtils.GetRootPath(), true);
        Open("乐理小测验");
        room.Service.Faults.Next("GAnswer_ZAZEGoHome", Fault.Drop, -1);
        Child.WaitUntil(IsTold, "word of the network", 60);
        Child.Wait(0.6f);
        room.TakePicture("quiz opens without its sound");
        // The first words must be gone, or the next wait would take them for the answer to the new
        // press.
        Child.WaitUntil(() => !IsTold(), "end of the words");
        Press("Question/Listen");
        Child.WaitUntil(IsTold, "word of the network");
        Child.Wait(0.6f);
        room.TakePicture("quiz without its sound");
        room.Service.Faults.Clear();
        // A sound that the service does not have gets other words than a bad line. The fault is
        // for one answer, so the press after it brings the sound.
        room.Service.Faults.Next("GAnswer_ZAZEGoHome", Fault.Status(404));
        Press("Question/Listen");
        Child.WaitUntil(() => Says(QuestionFiles.NoSound), "word of a sound that does not exist");
        Press("Question/Listen");
        Child.WaitUntil(() => AudioManager.Instance.isPlaying, "sound that the line brings after all");
        Child.Tap("Options/Option1");
        Child.Tap("QuestionBankNewPanel/Next");
        Child.Find("Question/Picture");
        room.TakePicture("quiz with a late picture");

        // One picture may stand in the question and in an option.
        SceneObject[] places = [Child.Find("Question/Picture"), Child.Find("Options/Option1").Transform.Find("Picture").Object];
        string picture = room.Service.Address + "/samples/GAnswer_ZAZEGoHome/pictures-2.png";
        // The same address is asked for twice in a row, and both places must come up: neither
        // request may be dropped as a duplicate.
        foreach (SceneObject place in places) CSAppScripts.ScriptApi.QuestionFiles.show(place, picture);
        Child.WaitUntil(() => places.All(place => place.Active), "both pictures");
        CSceneManager.BackScene();
        ExpectMenu();
    }

    [Fact]
    public void A_question_of_the_bank_may_have_six_options_and_pictures_as_options()
    {
        room.Enter();
        const string Pictures = "/samples/GSimple_Puzzle/";
        string[] words = [.. Enumerable.Range(1, 6).Select(i => $"第{i}个选项的文字有十三个字")];
        // The blanks around each address are deliberate: the quiz has to cope with them. The two
        // pictures take turns, beginning with guzheng.
        string[] pictures = [.. words.Select((_, i) => " " + room.Service.Address + Pictures + (i % 2 == 0 ? "guzheng.png " : "erhu.png "))];
        // Three questions: six texts, six pictures, and the first four pictures. The right answer
        // is the last option, counted from 0: 5, 5 and 3.
        IEnumerable<object> questions = ((string[][])[words, pictures, pictures[..4]])
            .Select((options, i) => new { question_id = $"{i}", data = new { topic_main = "哪一个对？", options, answer = options.Length - 1 } });
        Open("乐理小测验");
        room.Service.Faults.Next("get_material", Fault.Body(JsonSerializer.Serialize(new { error = 0, data = questions })));
        for (int i = 0; i < 3; i++)
        {
            Child.Wait(0.5f);
            // The options on the screen count from 1, so answer 5 is Option6 and the 3 of the last
            // question is Option4.
            Child.Tap("Options/Option" + (i == 2 ? 4 : 6));
            room.TakePicture("bank " + i);
            Child.Tap("QuestionBankNewPanel/Next");
        }
        Assert.Contains("答对了 3 题", Child.Read("DialogPanel/View/Content"));
        Press("DialogPanel/View/Only");
        ExpectMenu();
    }

    [Fact]
    public void A_question_of_the_bank_and_its_options_may_be_sounds()
    {
        room.Enter();
        // The first sound becomes the question and the other two its options, so answer 1 means
        // "same", shown as Option2.
        string[] sounds = [.. new[] { "cuckoo", "other", "same" }.Select(name => $" {room.Service.Address}/samples/GAnswer_ChoiceGame/{name}.mp3 ")];
        var question = new { question_id = "1", data = new { topic_main = sounds[0], options = sounds[1..], answer = 1 } };
        room.Service.Faults.Next("get_material", Fault.Body(JsonSerializer.Serialize(new { error = 0, data = new[] { question } })));
        // Not through Open, whose Enter would clear the answer ordered just above.
        Assert.True(GameCatalog.Open(0, "乐理小测验"));
        foreach (string speaker in (string[])["Question/Listen", "Option1/Speaker", "Option2/Speaker"])
        {
            Press(speaker);
            Child.WaitUntil(() => AudioManager.Instance.isPlaying, "sound of " + speaker);
            // Stopped so that the next wait can only be met by the next speaker's sound.
            AudioManager.Instance.StopMp3();
        }
        // Listening to an option is not choosing it, so there is no way on yet.
        Assert.False(Child.Sees("QuestionBankNewPanel/Next"));
        Child.Tap("Options/Option2");
        Child.Tap("QuestionBankNewPanel/Next");
        Assert.Contains("答对了 1 题", Child.Read("DialogPanel/View/Content"));
        Press("DialogPanel/View/Only");
        ExpectMenu();
    }

    [Fact]
    public void The_menu_fills_the_upright_screen_again_after_a_tool_that_lies()
    {
        Enter();
        (Vector2, Vector2) Layout() => (CSAppScripts.ScriptApi.Screens.canvas().Rect.Size, Child.Find("ToolRow").Rect.AnchoredPosition);
        (Vector2, Vector2) before = Layout();
        room.TapTool("和弦");
        // Waits for the turned screen as well. Going back sooner might compare a layout that had
        // not changed.
        Child.WaitUntil(() => !Classroom.MenuIsInFront && !ScreenResolution.isPortrait, "chord library");
        CSceneManager.BackScene();
        ExpectMenu();
        // The size of the canvas and the place of the tool row must both be exactly as before.
        Assert.Equal(before, Layout());
    }

    /// <summary>
    /// A running game must run again after the switch, and one that the child paused must stay
    /// paused.
    /// </summary>
    [Fact]
    public void A_window_switch_leaves_a_game_as_the_child_left_it()
    {
        room.Enter();
        GameCatalog.Open(44);
        Child.Find("Puzzle0");
        Child.Wait(1);
        static bool IsRunning() => ExchangePuzzleController.Instance.gameStatus == ExchangePuzzleGameStatus.Playing;
        List<bool> told = [];
        LittleGameBase.GetCurrGame(44).onSetPlayingStatusCallback += told.Add;
        room.SwitchWindow();
        Assert.True(IsRunning());
        // Who clicks everything twice means one pause.
        for (int i = 0; i < 2; i++) Child.Tap("Canvas/PlayCtrl");
        room.SwitchWindow();
        Assert.False(IsRunning());
        // The whole list is compared, so one call too many, such as from the second click, fails
        // as well.
        Assert.Equal([false, true, false, true], told);
        Child.Tap("Canvas/PlayCtrl");
        Assert.True(IsRunning());

        // The click on the play sign has brought the window to the front.
        room.SwitchWindow(after: 0);
        // With after: 0 the tap follows the return at once. Together they must leave the game
        // running, not start it and stop it again.
        Child.Tap("Canvas/PlayCtrl");
        Assert.True(IsRunning());
        Child.Tap("Canvas/Back");
        ExpectMenu();
    }

    /// <summary>The clock of the second runs from when it has its material.</summary>
    [Theory, InlineData(44), InlineData(16)]
    public void A_game_that_opens_behind_another_window_waits_for_the_child(int type)
    {
        room.Enter();
        GameCatalog.Open(type);
        // The block runs while the other window is in front, so the game loads and is found paused
        // there, and runs only after the return.
        room.SwitchWindow(() =>
        {
            Child.WaitUntil(() => LittleGameBase.GetCurrGame(type) != null, "game");
            Child.Wait(1);
            Assert.True(LittleGameBase.GetCurrGame(type).IsPaused);
        });
        Assert.False(LittleGameBase.GetCurrGame(type).IsPaused);
        Child.Tap("Canvas/Back");
        ExpectMenu();
    }

    [Fact]
    public void A_lesson_that_opens_behind_another_window_waits_for_the_child()
    {
        room.Enter();

        // Gives null as long as there is no lesson, and also finds a player whose object is
        // switched off.
        static MediaPlayer Film() => SceneObject.FindComponent<LessonPlayer>()?.Object.GetInChildren<MediaPlayer>(true);
        LessonCatalog.Open("2");
        room.SwitchWindow(() =>
        {
            // The pattern fails for null and for a length of 0, so one wait covers both the
            // missing lesson and the film that has not loaded.
            Child.WaitUntil(() => Film() is { DurationMs: > 0 }, "lesson", 60);
            Child.Wait(1);
        });
        // Other than the games above, the lesson does not start by itself on return; it takes the
        // child's tap.
        Assert.False(Film().IsPlaying);
        room.TakePicture("lesson that waits");
        Child.Tap("bottomNode/playButton");
        Assert.True(Film().IsPlaying);
        CSceneManager.BackScene();
        ExpectMenu();
    }

    [Fact]
    public void A_challenge_rests_behind_another_window_and_is_then_as_the_child_left_it()
    {
        Open("音乐大挑战");
        Child.WaitUntil(() => LittleGameBase.activeGamePool.ContainsKey(78), "game");
        // The sign shows what a tap would do: PauseImgae while the game runs, PlayImgae while it
        // rests. Each pass ends with a tap, so the state goes from running to paused to running,
        // and the return must bring back the one from before the switch.
        foreach (string sign in (string[])["PauseImgae", "PlayImgae", "PauseImgae"])
        {
            room.SwitchWindow(() => Assert.True(Child.Sees("PlayCtrl/PlayImgae")));
            Assert.True(Child.Sees("PlayCtrl/" + sign));
            Child.Tap("Canvas/PlayCtrl");
        }
        Child.Tap("Canvas/Back");
        ExpectMenu();
    }

    [Theory, InlineData(70), InlineData(91), InlineData(96), InlineData(101), InlineData(136)]
    public void Bells_and_bands_that_rested_behind_another_window_wait_for_the_child(int type)
    {
        room.Enter();
        GameCatalog.Open(type);
        // A missing staff counts as not running, so this can be asked before the game has loaded.
        static bool IsRunning() => LittleStar.Staff is { IsRun: 1 };
        Child.WaitUntil(IsRunning, "play", 30);
        // The time after the return gives the game the chance to start by itself, which it must
        // not do.
        room.SwitchWindow(() => Assert.False(IsRunning()), after: 5);
        Assert.False(IsRunning());
        Child.Tap("Canvas/PlayCtrl");
        Child.WaitUntil(IsRunning, "play", 10);
        Child.Tap("Canvas/Back");
        ExpectMenu();
    }

    [Fact]
    public void No_redirect_leaves_the_loading_screen_standing_when_it_is_given_nothing()
    {
        room.Enter();
        // Each piece ends with a blank, or the names on both sides of a join would become one. The
        // last name belongs to no scene and must lead back to the menu too.
        string redirects = "HomeWorkScene MusicChallengeScene MoreVideoRecordScene GameShowScene TestLibraryScene AISingMusicScene "
            + "QuestionBankScene KeyboardPianoAndClockScene MovePicturePlayGameScene PianoGameForMusicScore BITMediaBlockPlayer BITPlayer "
            + "BITStudent BITTeacher StavePractice StaveVertical DrumGameScene DrumStaveScene cursorFishGameScene DrumDjembePracticeScene "
            + "GameScene NumberedScoreScene KalimbaGameScene NoSuchScene";
        room.Service.Faults.Next("new_question/detail", Fault.Status(500), 100);
        foreach (string redirect in redirects.Split(' '))
        {
            CSceneManager.Open("LoadResourceScene", "redirect=" + redirect);
            // Without this pause the wait could be met by the menu that was in front before the
            // scene opened.
            Child.Wait(0.3f);
            Child.WaitUntil(() => Classroom.MenuIsInFront, "menu after " + redirect);
            Child.Wait(0.1f);
        }
        room.Service.Faults.Clear();
    }

    /// <summary>
    /// Three kinds of bad material: no entry, an entry without fields, and an entry whose score is
    /// not a score.
    /// </summary>
    [Theory]
    [InlineData("[]")]
    [InlineData("[{}]")]
    [InlineData("""[{"bgt":"${base}/broken/score.bgt"}]""")]
    public void Every_game_says_that_its_material_is_bad_posts_nothing_and_goes_back(string entries)
    {
        room.Enter();
        room.Journal.Clear();
        // Each game tried asks for the file anew, so the fault must not run out.
        room.Service.Faults.Next("broken/score.bgt", Fault.Body("no score"), int.MaxValue);
        // One game for each type is enough. Type 0 is left out: it is what this class opens the
        // hosts with.
        foreach (GameEntry game in GameCatalog.All.Where(game => game.Type != 0 && game.IsInMenu).DistinctBy(game => game.Type))
        {
            JsonNode sample = JsonNode.Parse(File.ReadAllText(game.File));
            if (sample.At("open").Has("redirect") || LittleGameTypeList.Of(game.Type).NeedsNoMaterial) continue;
            // Only the first material's game_group is replaced; the rest of the sample stays good.
            // In this raw string double braces are filled in and single ones are JSON, so "[{}]"
            // gives {"game_data":[{"material_data":[{}]}]}.
            sample.At("data").At("materials").At(0)["game_group"] = JsonNode.Parse($$"""{"game_data":[{"material_data":{{entries}}}]}""");
            // The address is put in after the entries, because the third kind holds "${base}" as
            // well.
            GameCatalog.Open(game.Type, game.Name,
                new Dictionary<string, object> { ["jsonData"] = sample.AsText().Replace("${base}", room.Service.Address) });
            // The menu has to go first, or the next line would be met by the menu from which the
            // game was opened.
            Child.WaitUntil(() => !Classroom.MenuIsInFront, "loading screen");
            Child.WaitUntil(() => Classroom.MenuIsInFront, "menu after " + game.Name);
            Child.Wait(0.05f);
        }
        Assert.Empty(room.Journal.For("play_score"));
        Assert.Empty(room.Faults);
    }
}
