/*
 * Plays the video homework from the choice of a window through filming, review and result to the
 * hand-in, and checks which films stay and what the service is told. OpenWindows builds a stage of
 * two windows from catalogue files, FinishWork brings a stage to its finished film, and
 * LeaveTheGame and LeaveTheStage walk back out, the first to the windows and the second to the
 * menu. The tests press scene objects by name, so a press relies on the panel that the step before
 * it has opened. Films, Room.Journal and Room.Faults then show the outcome.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using CSUtils;
using Games;
using MusicEngine.Recording;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Tests.Recording;

/// <summary>A game in a window of the video homework: it says when to film, and the layer around it films.</summary>
[Collection("stage")]
public sealed class VideoHomeworkTests(Classroom room) : RecordingRoom(room)
{
    const string Card = "乐队上舞台", Consent = "RecordTipPanel/View/Right", CapturePanel = "VideoCaptureResultPanel/View";

    /// <summary>
    /// The catalogue files hold ${base} where an address belongs; putting in the test service's
    /// address makes the game load its material from there.
    /// </summary>
    JsonNode Data(string file) => JsonReading.Parse(File.ReadAllText(file).Replace("${base}", Room.Service.Address)).At("data");

    /// <summary>
    /// A stage of two windows, each with the game of this card or the second with its own.
    /// Where the screen is filmed, the host starts the game.
    /// </summary>
    void OpenWindows(int type, bool asksFirst = false, bool filmsScreen = false, bool records = false, int second = 0)
    {
        Enter();
        JsonNode material = Data(GameCatalog.Find(type, null).File).At("materials").At(0);
        // The flag decides who films: the stage show films the screen, the other one the window's
        // game alone. The record_video_type below has to agree with it, 0 for the screen and 1
        // otherwise.
        material["property"][filmsScreen ? "is_enter_stageShow" : "is_need_alone_video"] = true;
        if (asksFirst) material["property"]["isReplayKit"] = 1;
        if (records) material["game_group"]["game_data"][0]["material_data"][0]["is_have_record"] = true;
        JsonNode last = second == 0 ? material : Data(GameCatalog.Find(second, null).File).At("materials").At(0);
        // Both windows must be filmed in the same way. The value is cloned because a JsonNode can
        // have only one parent; for a filmed screen it is null.
        last["property"]["is_need_alone_video"] = material["property"]["is_need_alone_video"]?.DeepClone();
        string windows = $$"""{"record_video_type":{{(filmsScreen ? 0 : 1)}},"init_video_index":1}""";
        // The materials go in as text, so the same node can fill both windows. Put into one
        // JsonArray twice, it would throw because it already has a parent.
        string stage = $$$"""{"data":{"ai_stage":{{{windows}}},"materials":[{{{material}}},{{{last}}}]}}""";
        Assert.True(GameCatalog.Open(0, Card, new Dictionary<string, object> { ["jsonData"] = stage }));
    }

    /// <summary>
    /// Breaks the running game off and confirms the question. It returns once a window's record
    /// button is there again, with a second more for the broken-off film to end.
    /// </summary>
    void LeaveTheGame()
    {
        Press("GameBack");
        Press("CourseNotCompleteTipPanel/View/Left");
        Child.Find("RecordBtn");
        Child.Wait(1);
    }

    /// <summary>
    /// Goes back to the menu and checks how many films are left, by default none. The question
    /// comes up only in some states of the stage, so it is answered just when the menu is not in
    /// front after 0.6 seconds.
    /// </summary>
    void LeaveTheStage(int films = 0)
    {
        Press("MoreVideoRecordLayer/Back");
        Child.Wait(0.6f);
        if (!Classroom.MenuIsInFront) Press("CourseNotCompleteTipPanel/View/Left");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Child.Wait(0.5f);
        Assert.Equal(films, Films.Length);
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void The_chosen_game_is_filmed_from_the_consent_to_its_end_and_handed_in()
    {
        Open(0, Card);
        Press("gameShowTypeParent/9512");
        Room.TakePicture("stage choice");
        Press("Record1/RecordBtn");
        Press(Consent);
        Child.Wait(2);
        LeaveTheGame();
        // A film that was broken off must be gone before the next one begins, or the check for a
        // single film below would count it.
        Child.WaitUntil(() => Films.Length == 0, "end of the broken-off film");

        Press("Record1/RecordBtn");
        Child.Find(Consent);
        Child.Wait(2);
        Room.TakePicture("stage consent");
        // The panel has been open for two seconds without an answer, and filming must not begin
        // before the child agrees.
        Assert.False(ScreenRecorder.IsRecording);
        Child.Tap(Consent);
        Child.Wait(5);
        Room.TakePicture("stage game");
        Assert.True(ScreenRecorder.IsRecording && Child.Sees("TopLeft/LeftRawImageParent"));
        WaitFor("Compoun");
        Child.Wait(1);
        Room.TakePicture("stage finished");
        Assert.True(new Film(Assert.Single(Films)).Sound().Max() > 0.05f, "The game's music is missing.");
        // One result although the game was started twice: the broken-off round reports nothing.
        Assert.EndsWith("/9512", Assert.Single(Room.Journal.For(ResultCall)).Path);

        SceneObject submit = Child.Find("submitBtn");
        // The click goes straight to the listener because the layer is covered at that moment and
        // can't be tapped.
        Child.Cover(CSGames.MoreVideoRecordLayer.Instance, meanwhile: () => ClickListener.Get(submit).onClick(submit));
        Press(ResultPanel + "/View/Continue");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Single(Room.Journal.For("job_submit"));
        Assert.Empty(Room.Faults);
    }

    /// <summary>
    /// Films the first window and keeps the take, up to the panel from which the work is handed in.
    /// It leaves the submission to the caller, who can queue faults first.
    /// </summary>
    void FinishWork()
    {
        Open(0, "我的小舞台");
        Press("Record1/RecordBtn");
        Press("Adjusting/NextBtn");
        Press("CompleteRecord/Buttons/CompleteBtn");
        WaitFor("Compoun");
    }

    /// <param name="foreign">What some network answers in the service's place.</param>
    [Theory, InlineData(true), InlineData(false), InlineData(false, """{"portal":"login"}""")]
    public void The_finished_work_reaches_the_teacher_although_nobody_is_there_when_the_service_has_time_for_it(
        bool isKilled, string foreign = null)
    {
        FinishWork();
        // The fault has no end, so the hand-in can't succeed while the child is still there. A
        // foreign body arrives as a proper answer but must not pass for the service's consent.
        Room.Service.Faults.Next("job_submit", foreign == null ? Fault.Drop : Fault.Body(foreign), -1);
        Press("submitBtn");
        Child.WaitUntil(() => Room.Journal.For("job_submit").Length > 0, "hand-in");
        if (isKilled) Kill();
        else
        {
            WaitForWords(UploadChain.NotHandedIn);
            CSceneManager.BackScene();
            Room.Service.Faults.Clear();
            // Without this the failed attempts would count in the check for a single hand-in
            // below.
            Room.Journal.Clear();
        }
        // A journal entry alone could be an attempt that failed; only the empty Outbox shows that
        // the work has been taken.
        Child.WaitUntil(() => Room.Journal.For("job_submit").Length > 0 && Outbox.Count == 0, "work at the service", 60);
        Assert.Single(Room.Journal.For("job_submit"));
        Assert.Empty(Room.Faults);
    }

    /// <summary>A brother or sister who comes first films a work of their own.</summary>
    [Theory]
    [InlineData("product/create", UploadChain.NoToken)]
    [InlineData("storage", UploadChain.UploadFailed)]
    [InlineData("storage", UploadChain.UploadFailed, true)]
    [InlineData("job_submit", "现在不行")]
    public void Finished_work_that_did_not_get_through_is_offered_to_its_own_child_until_it_is_handed_in(
        string step, string words, bool isOnlyAnswerLost = false)
    {
        // This Card hides the constant of the class and opens the small stage, the same one that
        // FinishWork uses.
        const string Card = "我的小舞台", Back = "MoreVideoRecordLayer/Back";
        FinishWork();
        Store service = Room.Service.Store;
        // Counts the works whose film is really in the folder. A place that was given out but
        // never filled doesn't count.
        int Works() => service.Recordings.Count(work => File.Exists(Path.Combine(service.UploadFolder, work.Key)));
        int before = Works();
        Fault refusal = Fault.Body($$"""{"error":1,"message":"{{words}}"}""");
        // The words serve twice: as the message of a refused hand-in and as what the child must
        // read. In the other cases the program finds them itself, after a lost answer or a status
        // of 500.
        Room.Service.Faults.Next(step, step == "job_submit" ? refusal : isOnlyAnswerLost ? Fault.Cut : Fault.Status(500), -1);
        Press("submitBtn");
        WaitForWords(words);
        Press(Back);
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Room.Service.Faults.Clear();
        Assert.Single(Room.Journal.For(ResultCall));

        Room.SignIn("13900000000");
        Open(0, Card);
        Child.Find("Record1/RecordBtn");
        // The other child is offered an empty stage, while the first child's film stays on the
        // disk; hence 1 film here.
        LeaveTheStage(films: 1);
        Room.SignIn();

        Open(0, Card);
        WaitFor("Compoun");
        // Leaving without handing in must not use up the offer, so the stage is opened a second
        // time and has to show the finished work again.
        Press(Back);
        Open(0, Card);
        WaitFor("Compoun");
        Child.Wait(1);
        Room.TakePicture("stage offered " + step.Replace('/', ' '));
        Press("submitBtn");
        Press(ResultPanel + "/View/Continue");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Single(Room.Journal.For("job_submit"));
        // The result was reported when the work was finished. Handing in later must not report it
        // again.
        Assert.Empty(Room.Journal.For(ResultCall));
        // One film more than before, also where the storage had taken it the first time and only
        // the answer was lost.
        Assert.Equal(before + 1, Works());

        Open(0, Card);
        Child.Find("Record1/RecordBtn");
        LeaveTheStage();
    }

    [Fact]
    public void A_child_may_leave_while_a_slow_service_takes_the_finished_work()
    {
        const string Back = "MoreVideoRecordLayer/Back";
        FinishWork();
        // A tap takes longer than the service's answer.
        ClickListener.Get(Child.Find("submitBtn")).onClick(null);
        Assert.True(SystemTipsUI.tipsWaitIsOpen && !Child.Sees("UploadingProgress"), "One sign is enough.");
        // The way out appears while the hand-in is still waiting, and the child takes it at once.
        Child.WaitUntil(() => Child.Sees(Back), "way out");
        Room.TakePicture("stage handing in");
        ClickListener.Get(Child.Find(Back)).onClick(null);
        Child.WaitUntil(() => Room.Journal.For("job_submit").Length > 0, "hand-in");
        // These seconds give a late answer the chance to open the result panel over the menu,
        // which the next check rules out.
        Child.Wait(2);
        Assert.True(Classroom.MenuIsInFront && !Child.Sees(ResultPanel));
        Assert.Empty(Films);
        Assert.Single(Room.Journal.For("job_submit"));
        Assert.Single(Room.Journal.For(ResultCall));
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void The_film_that_a_show_makes_itself_stays_when_the_next_window_opens_the_same_show()
    {
        OpenWindows(105);
        foreach (string window in (string[])["Record1", "Record2"])
        {
            Press(window + "/RecordBtn");
            Press("RecordBegin");
            Press("RecordComplete");
            Press("Btn_Complete");
            Press(ResultPanel + "/View/Next");
            Press(CapturePanel + "/Right");
        }
        WaitFor("Compoun");
        // Both windows hold the same game, so the second show could overwrite or delete the first
        // one's film. Two files show that it did not.
        Assert.Equal(2, Films.Length);
        Press("submitBtn");
        Press(ResultPanel + "/View/Continue");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void A_stage_goes_on_when_the_album_has_the_film_that_its_show_was_keeping_already()
    {
        OpenWindows(105);
        // With null the album gives no answer of its own. The test sends it a second after the
        // child has pressed on, and only then is the next window expected.
        WithAlbum(null, _ =>
        {
            Press("Record1/RecordBtn");
            Press("RecordBegin");
            Press("RecordComplete");
            Press("Btn_Complete");
            Press(ResultPanel + "/View/Next");
            Press(CapturePanel + "/Right");
            Child.Wait(1);
            NativeBridgeHelper.Receive("onSaveFile", "1");
            WaitFor("Record2/RecordBtn");
        });
        LeaveTheStage();
    }

    /// <summary>
    /// The arrow is pressed while a take is waiting to be kept. The right button of the question
    /// stays on the stage, where the take can still be completed. The second round checks the same
    /// for a film that replaces a finished one.
    /// </summary>
    [Fact]
    public void The_arrow_asks_before_a_film_that_is_not_kept_yet_is_lost()
    {
        Open(0, "我的小舞台");
        for (int work = 1; work <= 2; work++)
        {
            if (work > 1) Press("Compoun/Buttons/ReplayRecordBtn");
            Press("Record1/RecordBtn");
            Press("Adjusting/NextBtn");
            WaitFor("CompleteRecord/Buttons/CompleteBtn");
            Press("MoreVideoRecordLayer/Back");
            Press("CourseNotCompleteTipPanel/View/Right");
            Press("CompleteRecord/Buttons/CompleteBtn");
            WaitFor("Compoun");
        }
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void The_camera_films_a_game_anew_until_its_take_is_kept_and_then_the_next_window_waits()
    {
        const int Type = 6, Second = 58;
        OpenWindows(Type, second: Second);
        Press("Record1/RecordBtn");
        Child.Find("GameBack");
        Child.Wait(2);
        Press("GamePlay");
        Child.Wait(1);
        Press("GamePlay");
        Child.Wait(1);
        // Opens the capture panel in the middle of the game. Its left button throws the take away
        // and films anew, the right one keeps it.
        LittleGameBase.GetCurrGame(Type).OnCaptureResultCallBack();
        Child.Wait(1);
        Room.TakePicture("stage capture panel");
        Press(CapturePanel + "/Left");

        Child.Wait(1);
        LittleGameBase.GetCurrGame(Type).GameEnd(new GameResultInfo { getStar = 2 });
        Assert.Equal("看录像", Child.Read(ResultPanel + "/View/Next"));
        Press(ResultPanel + "/View/Next");
        Press(CapturePanel + "/Right");
        WaitFor("Record2/RecordBtn");
        Child.Wait(1);
        Room.TakePicture("stage second window");
        var film = new Film(Assert.Single(Films));
        // The first take ran for 5 seconds at least (2 + 1 + 1 + 1), so a film of at most 2.9
        // seconds can't contain it.
        Assert.InRange(film.Seconds("v"), 1, 2.9);
        Assert.True(Film.IsNear(film.Colors(0.05f, 0.05f)[5], MadeCamera.FrontWall), "It is not the camera's picture.");

        Press("Record2/RecordBtn");
        Child.Wait(1);
        // Only the second window's game is active, so the first one has been taken down.
        Assert.Equal(Second, Assert.Single(LittleGameBase.activeGamePool).Key);
        LeaveTheGame();
        // The broken-off film of the second window is gone, and the kept one of the first is still
        // there.
        Assert.Single(Films);
        LeaveTheStage();
    }

    [Fact]
    public void A_film_that_was_made_anew_is_told_to_the_service_with_its_own_length()
    {
        OpenWindows(6);
        foreach (string window in (string[])["Record1", "Record2"])
        {
            Press(window + "/RecordBtn");
            Child.Find("GameBack");
            Child.Wait(4);
            LittleGameBase.GetCurrGame(6).OnCaptureResultCallBack();
            Press(CapturePanel + "/Left");
            Child.Wait(1);
            LittleGameBase.GetCurrGame(6).GameEnd(new GameResultInfo { getStar = 2 });
            Press(ResultPanel + "/View/Next");
            Press(CapturePanel + "/Right");
        }
        Press("Compoun/Buttons/shareBtn");
        Child.WaitUntil(() => Room.Journal.For("product/create").Length > 0, "work at the service");
        // The discarded takes ran for at least 4 seconds and the new ones for about 1. A length
        // from 1 to 3 therefore can't come from a discarded take.
        Assert.InRange(double.Parse(Room.Journal.For("product/create")[0]["duration"]), 1, 3);
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void Of_a_film_of_the_screen_that_is_made_anew_at_once_nothing_stays()
    {
        OpenWindows(20, filmsScreen: true);
        Press("Record1/RecordBtn");
        // The first round films anew and the second keeps its take. Waiting for IsRecording at the
        // top of the loop shows that the new film begins by itself.
        foreach (string choice in (string[])["/Left", "/Right"])
        {
            Child.WaitUntil(() => ScreenRecorder.IsRecording, "film");
            Child.Wait(2);
            LittleGameBase.GetCurrGame(20).GameEnd(new GameResultInfo { getStar = 2 });
            Press(ResultPanel + "/View/Next");
            Press(CapturePanel + choice);
        }
        WaitFor("Compoun");
        Assert.Single(Films);
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void The_camera_films_the_desk_bells_once_the_child_agrees_and_leaves_their_coloured_notes_in_view()
    {
        OpenWindows(91);
        Press("Record1/RecordBtn");
        Press(Consent);
        Child.WaitForMusic();
        Child.TapBells(right: 3);
        WaitFor(ResultPanel);
        Child.Wait(1);
        Room.TakePicture("stage review");
        // The note keeps the colour it got from the taps, and the camera's small picture must not
        // lie over the notes during the review.
        Assert.Equal(Color.green, Child.Find("beatContentNode/ccNode-1/imageNode-doColor").Get<SpriteRenderer>().Color);
        Assert.False(Child.Sees("LeftRawImageParent"));
        Press(ResultPanel + "/View/Next");
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void A_lost_login_pauses_the_game_of_a_window_which_is_then_filmed_anew()
    {
        OpenWindows(6);
        Press("Record1/RecordBtn");
        Child.Find("GameBack");
        Child.Wait(2);
        CSceneManager.Interrupt();
        Child.Wait(1);
        Room.TakePicture("stage lost login");
        // The interruption pauses the game and ends the camera, and the unfinished film is
        // removed. The game can go on without being filmed, but the window then has to be played
        // anew for a film.
        Assert.True(Child.Sees("GamePlay/PlayImgae") && !VideoProcess.isNoNull());
        Assert.Empty(Films);
        Press("GamePlay");
        Child.Wait(1);
        LeaveTheGame();
        Press("Record1/RecordBtn");
        Child.Find("GameBack");
        Child.WaitUntil(() => VideoProcess.isNoNull(), "camera");
        Child.Wait(1);
        LeaveTheGame();
        LeaveTheStage();
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_fish_practice_is_filmed_in_a_window_also_at_the_second_try_until_its_result_is_left(bool filmsScreen)
    {
        OpenWindows(47, asksFirst: true, filmsScreen);
        Press("Record1/RecordBtn");
        Press(Consent);
        Child.Wait(2);
        LeaveTheGame();
        Press("Record1/RecordBtn");
        Press(Consent);
        Child.WaitUntil(() => CursorFishGame.Strip is { isRun: true }, "running strip");
        Room.TakePicture("stage fish");
        // Jumping to 0.97 of the strip brings the end within reach without playing the whole
        // practice. The strip is paused while its position changes.
        CursorFishGame.Strip.Pause();
        CursorFishGame.Strip.SliderController(0.97f);
        CursorFishGame.Strip.Play();
        Press(ResultPanel + "/View/Continue");
        // A filmed screen is done after one window, while the camera goes on to the second. That
        // is why the two cases leave the stage in different ways.
        WaitFor(filmsScreen ? "Compoun" : "Record2/RecordBtn");
        Assert.Single(Films);
        Assert.Single(Room.Journal.For(ResultCall));
        if (!filmsScreen)
        {
            LeaveTheStage();
            return;
        }
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void Fruit_on_a_stage_shows_that_it_is_recorded()
    {
        const string Sign = "PerformanceRecorder(Clone)/Record";
        OpenWindows(58, filmsScreen: true, records: true);
        Press("Record1/RecordBtn");
        Child.Find(Consent);
        Child.Wait(1);
        Room.TakePicture("stage fruit consent");
        // The sign belongs to the recording of the game's sound and is there before the consent,
        // while the film of the screen has to wait for it.
        Assert.True(Child.Sees(Sign));
        Assert.False(ScreenRecorder.IsRecording);
        Child.Tap(Consent);
        Child.WaitUntil(() => ScreenRecorder.IsRecording, "film");
        double began = Time.Now;
        Child.Wait(4);
        Room.TakePicture("stage fruit");
        Room.SwitchWindow(() => Child.Wait(4));
        Assert.True(Child.Sees(Sign));
        Child.WaitUntil(() => Child.Sees(ResultPanel), "result", 60);
        double played = Time.Now - began;
        Press(ResultPanel + "/View/Next");
        Press(CapturePanel + "/Right");
        WaitFor("Compoun");
        // The other window was in front for 4 seconds. A film that stood still meanwhile would be
        // about that much shorter than the time played, far more than the one second allowed.
        Assert.True(new Film(Assert.Single(Films)).Seconds("v") > played - 1, "The stage went on behind the other window, and its film did not.");
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    /// <summary>
    /// Queues one answer for one request of the list. Calls in a row are used up in their order, so
    /// they must follow the order in which the list asks for its pages.
    /// </summary>
    void Answer(int total, params string[] names) => Room.Service.Faults.Next("product/index", Fault.Body(new JsonObject
    {
        ["error"] = 0,
        ["paging"] = new JsonObject { ["total"] = total },
        ["data"] = new JsonArray([.. names.Select(name => new JsonObject { ["source_name"] = name, ["video_url"] = "http://x/" + name })]),
    }.ToJsonString()));

    /// <summary>
    /// The names that the tests give begin with 曲, which keeps other texts of the panel out.
    /// </summary>
    string[] Shown() =>
        [.. Child.Find("MyProductionScrollView").GetAllInChildren<Text>()
            .Select(text => text.Value).Where(name => name.StartsWith("曲"))];

    [Fact]
    public void A_list_of_works_that_is_opened_again_while_its_next_page_is_on_its_way_shows_each_work_once()
    {
        Open(0, "我的小舞台");
        SceneObject works = Child.Find("ProductionBtn");
        // The first opening takes the first two answers, and its second page is still on its way
        // when the list is opened again. The remaining four serve the second opening, up to an
        // empty page.
        Answer(5, "曲1", "曲2");
        Answer(5, "曲3", "曲4");
        Answer(5, "曲1", "曲2");
        Answer(5, "曲3", "曲4");
        Answer(5, "曲5");
        Answer(5);
        ClickListener.Get(works).onClick(works);
        Child.WaitUntil(() => Shown().Length > 0, "first page");
        ClickListener.Get(works).onClick(works);
        Child.WaitUntil(() => Shown().Contains("曲5"), "last page");
        Child.Wait(0.5f);
        // A late page of the first opening that was added to the new list would show 曲3 and 曲4
        // twice.
        Assert.Equal(["曲1", "曲2", "曲3", "曲4", "曲5"], Shown().Order());
        Press("MyProductionScrollView/Back");
        LeaveTheStage();
    }

    [Fact]
    public void The_list_of_works_brings_every_page_and_starts_over_when_there_is_a_new_work()
    {
        Open(0, "我的小舞台");
        Child.Find("ProductionBtn");
        // Six failures use up the tries of one request, so the list has to tell the child that the
        // network is at fault.
        Room.Service.Faults.Next("product/index", Fault.Status(500), 6);
        SceneObject works = Child.Find("ProductionBtn");
        Child.Cover(CSGames.MoreVideoRecordLayer.Instance, seconds: 3, meanwhile: () => ClickListener.Get(works).onClick(works));
        Child.WaitUntil(() => Child.Read("MyProductionScrollView/Empty").StartsWith("网络不太好"), "true word");
        Assert.False(Shows(APIRequest.TryLater), "The list says it itself.");
        Room.Journal.Clear();
        Room.Service.Faults.Next("product/index", Fault.Body("""{"portal":"login"}"""));
        Child.WaitUntil(() => Room.Journal.For("product/index").Length > 0, "second try");
        Child.Wait(0.1f);
        // The foreign answer has no list in it. It must not be taken for an empty one, so the
        // words about the network stay until the service itself says that there are 0 works.
        Assert.StartsWith("网络不太好", Child.Read("MyProductionScrollView/Empty"));
        Answer(0);
        Child.WaitUntil(() => Child.Read("MyProductionScrollView/Empty") == "这里还没有作品", "the service's word");
        Press("MyProductionScrollView/Back");
        Room.Journal.Clear();

        Answer(3, "曲1", "曲2");
        Room.Service.Faults.Next("product/index", Fault.Status(500), 6);
        Press("ProductionBtn");
        // One request for the first page and six for the second make 7.
        Child.WaitUntil(() => Room.Journal.For("product/index").Length == 7, "second page that does not come");
        Press("MyProductionScrollView/Back");
        Room.Journal.Clear();
        Answer(3, "曲1", "曲2");
        Answer(3, "曲3");
        // A page without works ends the list, so this opening asks for pages 0, 1 and 2.
        Answer(3);
        Press("ProductionBtn");
        Child.WaitUntil(() => Shown().Length == 3, "second page");
        Child.Wait(0.5f);
        Press("MyProductionScrollView/Back");
        // Opened again, the list asks for page 2 once more. The total is now 4 and not 3, which
        // tells of a new work, so it starts over with page 0 and ends at the empty page 1.
        Answer(4);
        Answer(4, "曲0", "曲1", "曲2", "曲3");
        Answer(4);
        Press("ProductionBtn");
        Child.WaitUntil(() => Shown().Length == 4, "new work");
        Child.Wait(0.5f);
        Assert.Equal(["0", "1", "2", "2", "0", "1"], Room.Journal.For("product/index").Select(entry => entry["page"]));

        // Scrolled on, an item shows another work, which has no cover of its own.
        UIWarpContentItem item = Child.Find("MyProductionScrollView").GetInChildren<UIWarpContentItem>();
        Image cover = item.Transform.Find("Cover").Get<Image>();
        Sprite plain = cover.Sprite;
        // Emptied here, the cover shows whether setting the index puts the plain picture back or
        // leaves what was there.
        cover.Sprite = null;
        item.Index = 0;
        Assert.Same(plain, cover.Sprite);
        Press("MyProductionScrollView/Back");
        LeaveTheStage();
    }

    /// <summary>
    /// A refused share leaves the message of the last submission as it is, so the report has 刚才的话.
    /// A refused submission replaces it with the service's own word, 不行.
    /// </summary>
    [Theory]
    [InlineData(true, "刚才的话")]
    [InlineData(false, "不行")]
    public void The_statistics_get_the_words_of_the_last_submission_also_after_a_refused_share(bool isOnlyShare, string told)
    {
        Open(44, null);
        Child.WaitUntil(() => LittleGameBase.GetCurrGame(44) != null, "game");
        LittleGameBase game = LittleGameBase.GetCurrGame(44);
        game.message = "刚才的话";
        Room.Service.Faults.Next("students/job_submit", Fault.Body("""{"error":1,"message":"不行"}"""));
        game.OnSubmitJobCallBack("key", isOnlyShare);
        Child.WaitUntil(() => Room.Journal.For("app_up_log").Length == 1, "report");
        Assert.Equal(told, Room.Journal.For("app_up_log")[0]["logs"]);
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Fact]
    public void A_game_that_can_not_be_filmed_can_be_left()
    {
        Open(0, Card);
        Press("gameShowTypeParent/9511");
        Press("Record1/RecordBtn");
        // No program has this name, so the film can't be started after the consent.
        Ffmpeg.Program = "no-such-program";
        Press(Consent);
        Child.Wait(2);
        Room.TakePicture("stage refused");
        // The panel is there for the child to decline, after which the game runs without a film
        // and can be left like any other.
        Press("RecordTipPanel/View/Left");
        LeaveTheGame();
        LeaveTheStage();
    }
}
