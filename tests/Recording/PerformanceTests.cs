/*
 * Drives recorded mini-games through the child's taps and checks what becomes of the film, the
 * homework and the result when steps succeed, fail or are cut short. A test usually opens a game
 * by type and card, consents to the recording, waits for the preview and presses its done button,
 * which sets off a token request, a storage upload and, for homework, job_submit. Faults are
 * queued on the service before the tap that meets them. Afterwards the test compares the service's
 * journal, the films on disk and the visible panels. Room, child and service are shared state, so
 * tests end by leaving the game or returning to the menu, and some restore the sign-in.
 */
using CSAppScripts;
using CSGames;
using Games;
using MusicEngine.Recording;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Tests.Recording;

/// <summary>A recorded game from the consent to the service, and with each step failing in turn.</summary>
[Collection("stage")]
public sealed class PerformanceTests(Classroom room) : RecordingRoom(room)
{
    /// <summary>
    /// Consented joins two button paths with a space, the form HandIn splits: first the right-hand
    /// button of the consent panel, then the done button of the preview.
    /// </summary>
    const string Homework = "小乐队作业", Main = "btns/Btn_SubmitB", Consented = "RecordTipPanel/View/Right " + Main;

    /// <summary>
    /// Only presses the button and does not wait for the recording to begin. Tests that need a
    /// running film wait for ScreenRecorder.IsRecording themselves.
    /// </summary>
    void Consent() => Press("RecordTipPanel/View/Right");

    /// <summary>From the beginning of the film to its way to the teacher.</summary>
    void HandIn(string buttons)
    {
        // Paths are separated by single spaces, so no path may contain one. A path may be
        // repeated: "Widgets/play Widgets/play Widgets/ok" taps play twice and then ok. The long
        // limit of 200 lets a whole round pass before the next button appears.
        foreach (string button in buttons.Split(' '))
        {
            Child.WaitUntil(() => Child.Sees(button), button, 200);
            Child.Wait(5);
            Child.Tap(button);
        }
    }

    [Theory]
    [InlineData(64, "录下小乐队")]
    [InlineData(58, "录下水果节奏", true)]
    public void A_recorded_round_is_previewed_uploaded_and_shared(int type, string card, bool isUnderVeil = false)
    {
        Open(type, card);
        // The veil is on before consent and goes off only after the preview was seen, so the
        // entire recording is made under it. The colour check on the film then shows whether the
        // camera picture survived that.
        if (isUnderVeil) SafeEyeUtil.Instance.turnOn();
        Consent();
        Child.Wait(3);
        Room.TakePicture($"{type} recorded");
        WaitFor(Main);
        Child.Wait(4);
        Room.TakePicture($"{type} preview");
        if (isUnderVeil) SafeEyeUtil.Instance.turnOff();
        // Assert.Single both fetches the path and fails when there is no film or more than one.
        var film = new Film(Assert.Single(Films));
        // Looks at one spot of the picture, given as fractions of its size, and is content if any
        // of the colours found there is near the front wall of the made camera.
        Assert.Contains(film.Colors(0.26f, 0.08f), color => Film.IsNear(color, MadeCamera.FrontWall));
        Assert.True(film.Sound().Max() > 0.05f, "The music is missing.");
        // While the film is merely in the preview the round must not have been reported. The one
        // result is expected further down, after the share panel has been closed.
        Assert.Empty(Room.Journal.For(ResultCall));
        // The camera must have been given back by the time the preview is shown.
        Assert.Equal(0, ((MadeCamera)WebCamTexture.Device).OpenCount);

        Child.Tap("Btn_Save");
        WaitForWords($"文件在 {Path.GetFileName(Platform.DataFolder)}/{Platform.ProductName}");
        Child.Wait(1);
        Room.TakePicture($"{type} saved");
        string saved = Assert.Single(Directory.GetFiles(AlbumFolder));
        // Backslashes become slashes so that the pattern's leading slash also matches on Windows.
        // Doubled braces stand for single ones in an interpolated string, so the year is matched
        // by four digits. The card goes into the pattern unescaped, so a card with regex
        // characters would need escaping.
        Assert.Matches($@"/\d{{4}}-\d\d-\d\d \d\d\.\d\d {card}\.mp4$", saved.Replace('\\', '/'));
        // Removes the copy so that a later check for a single file in the album does not count it.
        File.Delete(saved);

        Assert.Equal("完成", Child.Read(Main));
        Child.Tap(Main);
        Child.Find("ShareWXPanel");
        Child.Wait(1);
        Room.TakePicture($"{type} shared");
        JournalEntry token = Assert.Single(Room.Journal.For("play_score_upload_token"));
        // The duration told to the service may differ from that of the video stream by 0.6: a film
        // of 20 seconds passes with 19.5 but not with 19.
        Assert.Equal(film.Seconds("v"), double.Parse(token["duration"]), 0.6);
        Press("ShareWXPanel/View/Right");
        // The shared address carries the page's own address escaped, hence http%3A. Since # must
        // follow songName= directly, the song name has to be empty here.
        Assert.Matches(@"/vez5/normal\.html\?url=http%3A.*&userName=.*&songName=#/reverir_share$", Platform.Clipboard);
        Assert.Single(Room.Journal.For(ResultCall));
        Leave();
        Assert.Empty(Films);
    }

    [Fact]
    public void Homework_outlasts_every_failure_on_its_way_and_counts_only_when_it_was_accepted()
    {
        Open(64, Homework);
        Consent();
        WaitFor(Main);
        string film = Assert.Single(Films);
        Assert.Equal("提交", Child.Read(Main));

        // The same refusal is expected to read differently by step: at the token the child sees
        // NoToken, at job_submit the service's own message. Where that message is empty, or error
        // holds a text instead of a number, NotHandedIn takes its place.
        Fault refusal = Fault.Body("""{"error":1,"message":"现在不行"}""");
        (string Step, Fault Fault, string Words)[] failures =
        [
            ("play_score_upload_token", refusal, UploadChain.NoToken),
            ("play_score_upload_token", Fault.Status(500), UploadChain.NoToken),
            ("storage", Fault.Status(500), UploadChain.UploadFailed),
            ("job_submit", refusal, "现在不行"),
            ("job_submit", Fault.Body("""{"error":1,"message":"","msg":""}"""), UploadChain.NotHandedIn),
            ("job_submit", Fault.Body("""{"error":"Log in first"}"""), UploadChain.NotHandedIn),
            ("job_submit", Fault.Status(500), UploadChain.NotHandedIn),
        ];
        foreach ((string step, Fault fault, string words) in failures)
        {
            // The count of -1 keeps the fault in force until Clear, so repeated tries within one
            // step cannot slip through.
            Room.Service.Faults.Next(step, fault, -1);
            Press(Main);
            WaitForWords(words);
            Assert.False(Shows(APIRequest.TryLater), $"The child is told twice that {step} failed.");
            Room.Service.Faults.Clear();
            // Neighbouring rows expect the same words, NoToken twice and NotHandedIn three times.
            // Without this wait the old message would satisfy the next row before its own failure
            // had happened.
            Child.WaitUntil(() => !Shows(words), "end of the words");
            // What must hold after each failure: the film is still on disk, the button can be
            // pressed again and no result was reported.
            Assert.True(File.Exists(film) && Child.Sees(Main) && Room.Journal.For(ResultCall).Length == 0, $"After {step} failed.");
        }

        // The service may have taken it and only its answer was lost: stored anew, it would reach the teacher twice.
        string stored = Room.Journal.For("storage")[^1]["key"];
        Kill();
        // Nor does another film that is handed in first change that.
        Open(91, "按钟作业");
        HandIn(Consented);
        // Two films exist until the second homework is accepted. The one that remains is the film
        // of game 64.
        Child.WaitUntil(() => Films.Length == 1, "accepted homework", 60);
        Leave();
        Open(64, Homework);
        Press(Main);
        Child.Find(ResultPanel);
        string[] steps = ["play_score_upload_token", "storage", "job_submit", ResultCall];
        // Reduces the journal to the four steps in their order. Array.Find gives null for other
        // paths and OfType drops those. Only job_submit and then the result may remain, so a new
        // token or a second upload would make the lists differ.
        Assert.Equal(steps[2..], Room.Journal.Entries.Select(entry => Array.Find(steps, entry.Path.Contains)).OfType<string>());
        Assert.Equal(stored, Room.Journal.For("job_submit")[0]["video_url"]);
        // Sorted before comparing, so the order in which these entries arrived does not matter,
        // only that each status occurs once.
        Assert.Equal(["0", "1", "4"], Room.Journal.For("app_up_log").Select(entry => entry["status"]).Order());
        Assert.Empty(Films);
        Leave();
    }

    /// <summary>
    /// The buttons differ because the games end their recording in different ways. The number after
    /// them is how many add_quillo_currency calls are expected: one by default, none for game 105
    /// and for the two rows played in a challenge.
    /// </summary>
    [Theory]
    [InlineData(80, "舞台秀作业", "Widgets/play Widgets/play Widgets/ok")]
    [InlineData(105, "跟着示范交作业", "RecordBegin RecordComplete Btn_Complete", 0)]
    [InlineData(108, "体态律动作业", "RecordBegin LeftButtons/Complete Result/Buttons/Complete")]
    [InlineData(11, "录下我的节拍", Consented)]
    [InlineData(14, "视唱录像作业", Consented)]
    [InlineData(47, "小鱼交作业", Consented)]
    [InlineData(64, Homework, Consented)]
    [InlineData(91, "按钟作业", Consented)]
    [InlineData(134, "录下我的演奏", Consented)]
    [InlineData(140, "捕鱼交作业", Consented)]
    [InlineData(64, Homework, Consented, 0, true)]
    [InlineData(108, "体态律动作业", "RecordBegin LeftButtons/Complete Result/Buttons/Complete", 0, true)]
    public void Homework_counts_although_the_child_leaves_before_the_service_has_taken_it(
        int type, string card, string buttons, int claims = 1, bool isInChallenge = false)
    {
        if (isInChallenge) OpenChallenge(type, card); else Open(type, card);
        // Three failures keep the homework on its way while the child goes back, so its acceptance
        // has to come from a repeated try outside the game. The fault is set before HandIn, whose
        // last tap starts the sending.
        Room.Service.Faults.Next("job_submit", Fault.Status(500), 3);
        HandIn(buttons);
        Child.WaitUntil(() => Room.Journal.For("job_submit").Length > 0, "hand-in", 60);
        Room.TakePicture($"{type} handed in");
        CSceneManager.BackScene();
        Child.WaitUntil(() => Room.Journal.For(ResultCall).Length > 0, "result");
        Assert.False(SceneObject.FindComponents<Text>().Exists(text => text.Value.StartsWith("提交成功")), "Said over the next screen.");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        // Gives late or doubled claims time to arrive before they are counted, and a late panel
        // time to cover the menu.
        Child.Wait(5);
        Assert.Equal(claims, Room.Journal.For("add_quillo_currency").Length);
        Assert.True(Classroom.MenuIsInFront);
        Assert.Empty(Films);
        Assert.Empty(Room.Faults);
    }

    [Theory]
    [InlineData(64, Homework, Consented)]
    [InlineData(80, "舞台秀作业", "Widgets/play Widgets/play Widgets/shareBtn")]
    [InlineData(91, "按钟作业", Consented)]
    [InlineData(108, "体态律动作业", "RecordBegin LeftButtons/Complete Result/Buttons/Complete")]
    public void Homework_counts_although_the_program_is_killed_as_soon_as_the_service_has_taken_it(int type, string card, string buttons)
    {
        Open(type, card);
        string[] calls = [ResultCall, "add_quillo_currency"];
        // Both calls fail while the game is still open, so neither can have got through when the
        // program is killed. The film vanishing marks the moment the homework was accepted.
        foreach (string call in calls) Room.Service.Faults.Next(call, Fault.Status(500), 9);
        HandIn(buttons);
        Child.WaitUntil(() => Films.Length == 0, "accepted homework", 60);
        Kill();
        // Waits for the outbox to be empty as well as for the result, because the claim may follow
        // it. The further wait would bring a duplicate to light before each call is counted as
        // one.
        Child.WaitUntil(() => Room.Journal.For(ResultCall).Length > 0 && Outbox.Count == 0, "result");
        Child.Wait(4);
        Assert.All(calls, call => Assert.Single(Room.Journal.For(call)));
        Assert.Empty(Room.Faults);
    }

    [Theory]
    [InlineData(64, Homework, "ChallengeResultPanel")]
    [InlineData(14, "视唱录像作业", "resultPanel")]
    public void What_follows_homework_waits_until_the_child_has_read_that_it_was_taken(int type, string card, string panel)
    {
        // Game 14 ends in "resultPanel" only in the institution edition, so the edition is set
        // after entering and before the game opens. Game 64 reaches its panel through a challenge
        // instead.
        if (type == 14)
        {
            Enter();
            ApplicationData.Instance.appType = Appersion.InstitutionEdition;
            GameCatalog.Open(type, card);
        }
        else OpenChallenge(type, card);
        HandIn(Consented);
        Child.WaitUntil(() => Films.Length == 0, "accepted homework", 60);
        Child.Wait(1);
        // Shortly after acceptance the panel must still be absent, and then it must come by
        // itself. Checking only the second half would miss a panel that covers the words at once.
        Assert.False(Child.Sees(panel));
        WaitFor(panel);
        Assert.Single(Room.Journal.For(ResultCall));
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Theory]
    [InlineData(91, "按钟作业", "RecordTipPanel/View/Right", Main, false)]
    [InlineData(108, "体态律动作业", "RecordBegin LeftButtons/Complete", "Result/Buttons/Complete", true)]
    public void Homework_on_its_way_is_not_offered_again_to_a_child_who_comes_back(
        int type, string card, string record, string done, bool isInChallenge)
    {
        // Both visits begin in the same way, by challenge or by catalogue, so that the second
        // differs from the first only in the homework still being sent.
        void Begin() => Assert.True(isInChallenge ? BeginChallenge(type, card) : GameCatalog.Open(type, card));
        Enter();
        Begin();
        HandIn(record);
        WaitFor(done);
        // Five failures are meant to outlast the way to the menu and back. The empty journal after
        // the second Begin confirms that the homework was still undecided when the child returned.
        Room.Service.Faults.Next("job_submit", Fault.Status(500), 5);
        Press(done);
        Child.WaitUntil(() => Room.Journal.For("job_submit").Length > 0, "hand-in", 60);
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Begin();
        Assert.Empty(Room.Journal.For(ResultCall));
        // The first path in record is the button that starts a recording. Finding it while done is
        // absent shows that the game begins afresh instead of offering the film already on its
        // way.
        Child.Find(record.Split(' ')[0]);
        Assert.False(Child.Sees(done));
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Child.WaitUntil(() => Room.Journal.For(ResultCall).Length > 0, "result");
        Assert.Single(Room.Journal.For(ResultCall));
        Assert.Empty(Room.Faults);
    }

    [Theory]
    [InlineData(11, "录下我的节拍")]
    [InlineData(91, "按钟作业")]
    public void A_film_that_is_left_in_its_preview_is_there_when_its_game_opens_again(int type, string card)
    {
        Open(type, card);
        Consent();
        WaitFor(Main);
        Leave();
        Open(type, card);
        Child.Find(Main);
        Leave();
        // Opening and leaving again neither uses the film up nor makes a second one.
        Assert.Single(Films);
    }

    /// <summary>Some games keep the result beside the film, others give full stars for a film alone.</summary>
    [Theory]
    [InlineData(11, "录下我的节拍")]
    [InlineData(14, "视唱录像作业", "sings the whole song")]
    [InlineData(64, Homework, "taps the drum on the screen")]
    [InlineData(91, "按钟作业", null, "100")]
    [InlineData(134, "录下我的演奏")]
    [InlineData(14, "视唱录像作业", "sings the whole song", null, true)]
    public void Homework_that_is_handed_in_on_a_later_visit_loses_no_stars(
        int type, string card, string story = null, string score = null, bool isLongAgo = false)
    {
        Open(type, card);
        Consent();
        // With a story, the first play in GameTests that fits both type and story is acted out,
        // and First throws if there is none. Game 91 has no story and taps its bells; games 11 and
        // 134 are just left to run.
        if (story != null) GameTests.all.First(play => play.Type == type && play.Story == story).Play(Child);
        else if (type == 91) Child.TapBells();
        WaitFor(Main);
        Leave();
        // The restart happens after the film was left in its preview, so film and result must be
        // found again although the noted folder is wrong and the voice files look a month old.
        if (isLongAgo) Room.Restart(MoveDataOfLastMonth);
        Open(type, card);
        Press(Main);
        // Results with -1 stars are passed over, so the wait goes on until one comes that carries
        // an actual rating.
        JournalEntry Earned() => Room.Journal.For(ResultCall).FirstOrDefault(result => result["getStar"] != "-1");
        Child.WaitUntil(() => Earned() != null, "result", 60);
        Assert.Equal("3", Earned()["getStar"]);
        if (score != null) Assert.Equal(score, Earned()["score"]);
        // Game 14 also sends the recorded voice. In the row from long ago that file bears a date
        // 30 days back and must still be uploaded.
        if (type == 14) Child.WaitUntil(() => Room.Journal.For("upload/record").Length > 0, "recording of the voice");
        Child.Wait(4);
        Leave();
    }

    /// <summary>What was noted names the folder in which the data lay then.</summary>
    static void MoveDataOfLastMonth()
    {
        string notes = Platform.DataFolder + "/preferences.json";
        // Folder names in the preferences now lead to a place that does not hold the data, so
        // whatever relies on a full path noted earlier will miss its file.
        File.WriteAllText(notes, File.ReadAllText(notes).Replace(Platform.DataFolder, "/another/place"));
        foreach (string voice in Directory.GetFiles(Platform.DataFolder, "*.mp3", SearchOption.AllDirectories))
            File.SetLastWriteTimeUtc(voice, DateTime.UtcNow.AddDays(-30));
    }

    [Fact]
    public void A_round_that_counted_although_its_film_was_refused_does_not_count_again_with_it()
    {
        Open(91, "按钟作业");
        Consent();
        // The refusal lasts until Clear, yet the round reaches its Next button and counts. The
        // film stays behind for the second visit.
        Room.Service.Faults.Next("job_submit", Fault.Status(500), -1);
        HandIn(Main);
        WaitFor(ReviewButtons + "Next");
        Room.Service.Faults.Clear();
        Leave();
        Assert.True(GameCatalog.Open(91, "按钟作业"));
        Press(Main);
        WaitFor(ReviewButtons + "Next");
        Assert.Empty(Films);
        Room.TakePicture("91 counted before");
        // Counts over both visits: handing in the film later must add neither a second result nor
        // a second claim.
        Assert.All([ResultCall, "add_quillo_currency"], call => Assert.Single(Room.Journal.For(call)));
        Leave();
    }

    [Theory]
    [InlineData(14, "视唱录像作业")]
    [InlineData(64, Homework)]
    [InlineData(134, "录下我的演奏")]
    [InlineData(140, "捕鱼交作业", false)]
    [InlineData(14, "念节奏作业")]
    [InlineData(14, "视唱录像作业", true, Appersion.InstitutionEdition)]
    public void A_round_that_counted_before_its_film_was_ready_does_not_count_again_with_it(
        int type, string card, bool isAsked = true, Appersion edition = Appersion.StandardEdition)
    {
        // Results and claims as a pair, read afresh at each call. The pair taken between the
        // visits must equal the one after the film was handed in.
        int[] Counted() => [Room.Journal.For(ResultCall).Length, Room.Journal.For("add_quillo_currency").Length];
        Enter();
        ApplicationData.Instance.appType = edition;
        Assert.True(GameCatalog.Open(type, card));
        Consent();
        // The start has to be awaited first. Otherwise the wait for the end would be fulfilled at
        // once, before the recording had begun.
        Child.WaitUntil(() => ScreenRecorder.IsRecording, "film");
        Child.WaitUntil(() => !ScreenRecorder.IsRecording, "end", 120);
        // The file still comes, but the game does not hear of it in time.
        ScreenRecorder.Discard();
        // Where the game asks about the missing film, the child cancels. Game 140 is the one row
        // in which no question is expected.
        if (isAsked) Answer("m_cancelButton");
        Child.WaitUntil(() => Counted()[0] > 0, "result", 60);
        Child.Wait(4);
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        int[] before = Counted();
        Assert.True(GameCatalog.Open(type, card));
        Press(Main);
        // The second visit ends differently by case: game 134 at its Next button, the standard
        // edition at ResultPanel, and game 14 in the institution edition at resultPanel.
        WaitFor(type == 134 ? ReviewButtons + "Next" : edition == Appersion.StandardEdition ? ResultPanel : "resultPanel");
        Room.TakePicture($"{type} film after its result");
        Assert.Empty(Films);
        Assert.Equal(before, Counted());
        Leave();
    }

    [Fact]
    public void A_film_leaves_out_the_time_in_another_window()
    {
        Open(139, "录下吉他秀");
        Consent();
        Child.WaitUntil(() => ScreenRecorder.IsRecording, "film");
        Child.Wait(2);
        // Ten seconds pass in the other window after two in the game. Were they filmed, the length
        // would be above 12 seconds, far outside the 2.5 plus or minus 0.6 allowed below.
        Room.SwitchWindow(() => Child.Wait(10));
        ScreenRecorder.StopRecording();
        Child.WaitUntil(() => ScreenRecorder.IsPreviewAvailable, "the finished film");
        Assert.Equal(2.5, new Film(ScreenRecorder.PreviewPath).Seconds("v"), 0.6);
        // The game's own count of the duration must leave out the absence too, and within a
        // narrower margin: 2.3 to 2.7.
        Assert.Equal(2.5, LittleGameBase.GetCurrGame(139).videoDuration, 0.2);
        Leave();
    }

    [Fact]
    public void A_fish_song_s_film_is_kept_before_the_service_has_answered_to_its_result()
    {
        Open(47, "小鱼交作业");
        Consent();
        // This text marks the moment the game waits for the answer to its result. Only text in an
        // active object counts, since a hidden one could hold the same words.
        Child.WaitUntil(() => SceneObject.FindComponents<Text>().Any(text => text.Object.ActiveInScene && text.Value == "请稍等！"), "end", 60);
        Assert.False(ScreenRecorder.IsRecording);
        Leave();
        Open(47, "小鱼交作业");
        WaitFor(Main);
        Leave();
    }

    /// <summary>The fish hides itself when it is through.</summary>
    [Theory]
    [InlineData(47, "小鱼交作业", "RecordTipPanel/View/Right", Main)]
    [InlineData(14, "念节奏作业", "RecordTipPanel/View/Right", Main + " DialogPanel/View/Right")]
    [InlineData(80, "舞台秀作业", "Widgets/play Widgets/play", "Widgets/ok DialogPanel/View/Right")]
    [InlineData(108, "体态律动作业", "RecordBegin LeftButtons/Complete", "Result/Buttons/Complete")]
    public void A_challenge_offers_homework_after_a_restart_and_goes_on_when_it_was_handed_in(
        int type, string card, string record, string handIn)
    {
        // The first path in handIn is the button that shows the film is ready, for example
        // Widgets/ok out of "Widgets/ok DialogPanel/View/Right". It is awaited before the kill and
        // pressed after it.
        string done = handIn.Split(' ')[0];
        OpenChallenge(type, card);
        HandIn(record);
        WaitFor(done);
        Child.Wait(1);
        Kill();
        OpenChallenge(type, card);
        HandIn(handIn);
        WaitFor("ChallengeResultPanel");
        JournalEntry result = Assert.Single(Room.Journal.For(ResultCall));
        if (type == 14) Assert.Equal("1", result["pass_cut"]);
        Press("ChallengeResultPanel/View/Continue");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void Homework_is_kept_when_the_program_is_closed_while_its_file_is_still_being_made()
    {
        Open(64, Homework);
        Consent();
        // The waiting sign shows that the round is over but its file is not finished. Restarting
        // at any later point would test an ordinary finished film.
        WaitFor("Result/Waiting");
        Room.Restart(() => { });
        Open(64, Homework);
        Assert.Equal("提交", Child.Read(Main));
        Leave();
    }

    /// <summary>The child asks in vain twice, then leaves, or the program ends before the service has heard anything.</summary>
    [Theory]
    [InlineData(64, "录下小乐队", false)]
    [InlineData(64, "录下小乐队", true)]
    [InlineData(58, "录下水果节奏", true)]
    public void What_was_played_counts_once_the_child_is_done_with_its_film_whatever_becomes_of_that(int type, string card, bool isKilled)
    {
        Open(type, card);
        Consent();
        WaitFor(Main);
        Child.Wait(1);
        string[] calls = [ResultCall, "add_quillo_currency"];
        // Two refusals match the two passes of the loop below, so the child's tries are both in
        // vain.
        Room.Service.Faults.Next("play_score_upload_token", Fault.Body("""{"error":1}"""), 2);
        // Before a kill the result and the claim must not get through, or the test would not show
        // that they are kept and sent by the next start.
        if (isKilled)
            foreach (string call in calls) Room.Service.Faults.Next(call, Fault.Status(500), 9);
        for (int i = 0; i < 2; i++)
        {
            Press(Main);
            WaitForWords(UploadChain.NoToken);
            Child.WaitUntil(() => !Shows(UploadChain.NoToken), "end of the words");
        }
        // Two failures alone do not end the round outside a challenge: the film stays on offer and
        // the result panel stays away until the child leaves.
        Assert.True(Child.Sees(Main) && !Child.Sees(ResultPanel));
        if (isKilled) Kill();
        else Leave();
        Child.WaitUntil(() => Room.Journal.For(ResultCall).Length > 0 && Outbox.Count == 0, "result");
        Child.Wait(4);
        Assert.All(calls, call => Assert.Single(Room.Journal.For(call)));
        Assert.False(Child.Sees(ResultPanel));
        Assert.Empty(Room.Faults);
    }

    /// <summary>The round is over and its film is in the preview, since the service did not take it.</summary>
    void FilmThatIsRefused(int type, string card)
    {
        // Ends with the words of failure on the screen and the film still in its preview, and
        // callers go on from there. The refusal does not last: a later press of the done button
        // can succeed.
        Open(type, card);
        Consent();
        WaitFor(Main);
        Child.Wait(1);
        Room.Service.Faults.Next("play_score_upload_token", Fault.Body("""{"error":1}"""));
        Child.Tap(Main);
        WaitForWords(UploadChain.NoToken);
    }

    [Theory]
    [InlineData(64, "录下小乐队")]
    [InlineData(58, "录下水果节奏")]
    public void A_round_that_is_filmed_anew_is_not_covered_by_the_panel_of_the_one_before_and_has_its_own(int type, string card)
    {
        FilmThatIsRefused(type, card);
        // As a host that still waits for the coins of the first round.
        Action<Action> show = LittleGameBase.ShowsAfterRound(type);
        Child.Tap("btns/Btn_ReplayL");
        Consent();
        bool isShownLate = false;
        show(() => isShownLate = true);
        Child.WaitUntil(() => Child.Sees(Main) || Child.Sees(ResultPanel), "second film", 60);
        Assert.False(Child.Sees(ResultPanel));
        // Filming anew ends the first round, which is reported by then. The second adds its own
        // result only after its share panel is closed, which makes two.
        Assert.Single(Room.Journal.For(ResultCall));
        Child.Wait(1);
        Child.Tap(Main);
        Press("ShareWXPanel/View/Left");
        WaitFor(ResultPanel);
        Assert.Equal(2, Room.Journal.For(ResultCall).Length);
        Assert.False(isShownLate);
        Leave();
    }

    /// <summary>A lesson hides its game when the child leaves it, and before it is played anew.</summary>
    [Fact]
    public void Nothing_of_a_round_is_shown_late_once_its_game_was_hidden()
    {
        FilmThatIsRefused(64, "录下小乐队");
        // Must be fetched before HideAll, since the test is about a callback handed out for a
        // round that is hidden afterwards.
        Action<Action> show = LittleGameBase.ShowsAfterRound(64);
        LittleGameBase.HideAll(false);
        bool isShownLate = false;
        show(() => isShownLate = true);
        Child.Wait(1);
        Assert.False(isShownLate);
        Leave();
    }

    [Theory, InlineData(1), InlineData(2)]
    public void A_challenge_goes_on_when_the_film_of_its_game_was_sent_or_has_failed_twice(int failures)
    {
        OpenChallenge(64, "录下小乐队");
        // With one failure the second press succeeds and the share panel comes up first. With two,
        // the second press fails as well and the challenge goes on without that panel.
        Room.Service.Faults.Next("play_score_upload_token", Fault.Body("""{"error":1}"""), failures);
        HandIn(Consented);
        WaitForWords(UploadChain.NoToken);
        Child.Wait(4);
        // After a single failure the challenge must not go on by itself, so the child can still
        // try again.
        Assert.True(Child.Sees(Main) && !Child.Sees("ChallengeResultPanel"));
        Press(Main);
        if (failures == 1)
        {
            WaitFor("ShareWXPanel");
            Child.Wait(1);
            Assert.False(Child.Sees("ChallengeResultPanel"), "The challenge goes on behind the panel.");
            Press("ShareWXPanel/View/Left");
        }
        WaitFor("ChallengeResultPanel");
        Child.Wait(1);
        Room.TakePicture($"challenge after {failures} failures");
        Assert.Single(Room.Journal.For(ResultCall));
        Assert.True(Child.Sees("ChallengeResultPanel/View/Again"), "The film can be sent from here.");
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void A_challenge_goes_on_although_its_question_about_sharing_came_under_another_screen_or_was_closed_unanswered()
    {
        OpenChallenge(64, "录下小乐队");
        Consent();
        WaitFor(Main);
        SceneObject done = Child.Find(Main);
        // The click is raised directly and the other scene opened right after it, so the upload
        // finishes while the game is covered. The share question must then wait until the child is
        // back.
        ClickListener.Get(done).onClick(done);
        CSceneManager.Open("MetronomeScene");
        Child.WaitUntil(() => Room.Journal.For("storage").Any(upload => upload.Status == 200), "upload");
        Child.Wait(1);
        CSceneManager.BackScene();
        WaitFor("ShareWXPanel");
        // As when the login gets lost.
        PanelManager.ClearAllStackLayer();
        // The question was closed without an answer, so pressing again has to bring it up anew.
        // Otherwise the challenge could not go on.
        Press(Main);
        Press("ShareWXPanel/View/Left");
        WaitFor("ChallengeResultPanel");
        Assert.Single(Room.Journal.For(ResultCall));
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void A_guest_s_film_in_a_challenge_waits_for_whoever_signs_in_to_send_it()
    {
        Enter();
        UserHelper.Instance.LogOut();
        Assert.True(BeginChallenge(64, "录下小乐队"));
        // Dropped connections rather than an answer from the service: the guest must be told of
        // the failure but not asked to sign in.
        Room.Service.Faults.Next("play_score_upload_token", Fault.Drop, -1);
        HandIn(Consented);
        WaitForWords(UploadChain.NoToken);
        Child.Wait(1);
        Assert.False(Child.Sees("LoginPanel"), "An account does not mend the line.");
        Room.Service.Faults.Clear();
        SceneObject done = Child.Find(Main);
        ClickListener.Get(done).onClick(done);
        // Stops the chain directly after the click, before it can have led anywhere, so no login
        // panel may follow.
        UploadChain.Stop();
        Child.Wait(1);
        Assert.False(Child.Sees("LoginPanel"), "The child has stopped it itself.");
        Press(Main);
        WaitFor("LoginPanel");
        Assert.False(Shows(UserHelper.SignInFirst), "Words hide the panel's buttons.");
        // Closing the login panel unanswered must leave the film as it was, so that the next press
        // asks for the login again.
        PanelManager.PopPanel("LoginPanel");
        Press(Main);
        foreach ((string name, string typed) in new[] { ("Phone", "13900000077"), ("Code", "1234") })
        {
            var field = Child.Find("LoginPanel/View/" + name).Get<InputField>();
            Child.Wait(1);
            Child.Tap(field.Object);
            Assert.True(field.HasFocus, "The preview hides the panel.");
            field.Value = typed;
        }
        Room.TakePicture("guest signs in");
        Press("LoginPanel/View/SignIn");
        Child.WaitUntil(() => UserHelper.Instance.isLogin && !Child.Sees("LoginPanel"), "sign-in");
        Press(Main);
        Press("ShareWXPanel/View/Left");
        WaitFor("ChallengeResultPanel");
        // The round was played as a guest, yet its single result has to carry the id of the
        // account that signed in afterwards.
        Assert.Equal(UserHelper.Instance.UID, Assert.Single(Room.Journal.For(ResultCall)).Headers["uid"]);
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
        // Whose films the next tests look for after a restart.
        Room.SignIn();
    }

    [Theory]
    [InlineData("declined")]
    [InlineData("no ffmpeg")]
    [InlineData("disk full")]
    [InlineData("disk full at the end")]
    public void Without_a_film_the_round_still_has_its_result(string why)
    {
        Open(64, "录下小乐队");
        // The cases fail at different points: no consent at all, an encoder program that cannot be
        // found, one that fails from the start, and one swapped in while the film is running. Only
        // the last brings up a dialog, which is cancelled.
        if (why == "no ffmpeg") Ffmpeg.Program = "no-such-program";
        if (why == "disk full") Ffmpeg.Program = FailingEncoder();
        Press(why == "declined" ? "RecordTipPanel/View/Left" : "RecordTipPanel/View/Right");
        if (why == "disk full at the end")
        {
            Child.Wait(5);
            Ffmpeg.Program = FailingEncoder();
            Assert.Equal("视频未录制成功", TipTitle());
            Room.TakePicture("no film");
            Answer("m_cancelButton");
        }
        WaitFor(ResultPanel);
        Assert.Single(Room.Journal.For(ResultCall));
        Assert.Empty(Films);
        Leave();
    }

    [Fact]
    public void Without_a_camera_the_child_is_asked_once_and_the_screen_is_recorded_all_the_same()
    {
        Open(64, "录下小乐队");
        // The camera is taken away after the game has opened but before consent, so its absence is
        // met when the recording is about to start.
        WebCamTexture.Use(null);
        Consent();
        Assert.Equal("请求从新获取摄像头", TipTitle());
        Assert.False(ScreenRecorder.IsRecording);
        Answer("m_confirmButton");
        // Confirming looks for a camera once more. If that fails too, no second dialog may appear,
        // and the film is made with a notice in place of the camera picture.
        Child.Wait(6);
        Assert.False(IsTipOpen);
        Assert.Equal(CameraTake.NoCamera, Child.Read("RawImage/NoCamera"));
        Room.TakePicture("no camera");
        WaitFor(Main);

        // To record anew gives up the take; to leave in the middle leaves nothing.
        Press("btns/Btn_ReplayL");
        Assert.Empty(Films);
        // With a camera again no dialog stands in the way, so leaving right after consent cuts
        // into the take itself.
        WebCamTexture.Use(new MadeCamera());
        Consent();
        Leave();
        Child.Wait(0.1f);
        Assert.Empty(Films);
        Assert.False(ScreenRecorder.IsRecording);
    }

    [Theory, InlineData(58, "录下水果节奏"), InlineData(11, "录下我的节拍"), InlineData(91, "录下按钟")]
    public void A_glance_at_another_window_leaves_the_dialog_about_the_camera_alone(int type, string card)
    {
        Open(type, card);
        WebCamTexture.Use(null);
        Consent();
        TipTitle();
        // Leaving the window and coming back while the dialog is open must neither bring the
        // consent panel back nor start the recording. Only the answer to the dialog does that.
        Room.SwitchWindow();
        Assert.False(Child.Sees("RecordTipPanel"));
        Assert.False(ScreenRecorder.IsRecording);
        Answer("m_cancelButton");
        Child.WaitUntil(() => ScreenRecorder.IsRecording, "film", 1);
        Assert.False(LittleGameBase.GetCurrGame(type).IsPaused);
        Leave();
    }

    [Theory, InlineData(58, "录下水果节奏"), InlineData(91, "录下按钟", true)]
    public void A_game_that_was_covered_while_it_looked_for_a_camera_can_still_be_filmed(int type, string card, bool looksAgain = false)
    {
        Open(type, card);
        WebCamTexture.Use(null);
        Consent();
        Answer("m_confirmButton");
        Child.Cover(LittleGameBase.GetCurrGame(type), seconds: 6);
        // After being covered the game asks for consent again. Game 91 then also repeats its
        // question about the camera, which is cancelled, while game 58 goes straight on to record.
        Consent();
        if (looksAgain) Answer("m_cancelButton");
        Child.WaitUntil(() => ScreenRecorder.IsRecording, "film", 1);
        Leave();
    }

    [Fact]
    public void Homework_is_of_the_child_who_signs_in_for_it_and_of_nobody_else()
    {
        Enter();
        UserHelper.Instance.LogOut();
        Assert.True(GameCatalog.Open(64, Homework));
        Consent();
        WaitFor(Main);
        Room.SignIn();
        // Fails the upload after the child has signed in and pressed the button, so the film is
        // tied to that child although nothing was handed in yet.
        Room.Service.Faults.Next("storage", Fault.Status(500));
        Press(Main);
        WaitForWords(UploadChain.UploadFailed);
        Room.SignIn("13900000000");
        Press(Main);
        WaitForWords(UploadChain.NotHandedIn);
        // Under the other account the attempt must end before job_submit is called. Back in the
        // first account the same film goes through exactly once.
        Assert.Empty(Room.Journal.For("job_submit"));
        Room.SignIn();
        Press(Main);
        Child.Find(ResultPanel);
        Assert.Single(Room.Journal.For("job_submit"));
        Assert.Single(Room.Journal.For(ResultCall));
        Leave();
    }

    [Fact]
    public void In_a_show_consent_starts_the_hosts_capture_and_refusal_leaves()
    {
        Open(64, "小乐队上台");
        Press("RecordTipPanel/View/Left");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");

        Open(64, "小乐队上台");
        // The panel has to be there before the callbacks are registered, and these before consent,
        // because it is consent that calls them.
        Child.Find("RecordTipPanel");
        int captures = 0;
        bool isPlaying = false;
        LittleGameBase.registerCaptureCallBack(64, () => captures++, null, null, plays => isPlaying = plays);
        Consent();
        Child.Wait(1);
        // Compared as one tuple: the host's capture was started once, the game was reported as
        // playing, and the program's own recorder stayed off.
        Assert.Equal((1, true, false), (captures, isPlaying, ScreenRecorder.IsRecording));
        Leave();
    }
}
