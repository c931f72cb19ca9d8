/*
 * Plays lessons through the interface against a local service and checks the screen, the film's
 * clock, the stored preferences and the requests that arrive. The constructor signs in a new
 * child, fixes the film's length and gives the service a temporary folder; Open then writes a
 * lesson there and starts it. Helpers such as Until, MoveTo, AnswerQuiz and Leave carry a test
 * along the lesson's timeline, where the quiz stands at 12 seconds and the puzzle at 16. The
 * classroom is shared by the tests of the class, so Dispose sets shared settings back and removes
 * the folder.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;
using CSGames;
using Games;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Lessons;

/// <summary>
/// Lessons of 24 seconds, with a caption, a picture, a sound, a quiz and a puzzle, played by a child from the menu to the menu.
/// </summary>
[Collection("stage")]
public sealed partial class LessonPlayTests : IClassFixture<Classroom>, IDisposable
{
    const string Panel = "LessonCompleteNewPanel2/View/";

    readonly Classroom room;
    readonly string lessons = Directory.CreateTempSubdirectory("lessons").FullName;
    /// <summary>
    /// The start of this test on the program's clock in seconds, from which Hurry measures its ten
    /// minutes.
    /// </summary>
    readonly double began;

    /// <summary>Every play has a child of its own: coins are counted by the day.</summary>
    static int children;

    Child Child => room.Child;

    /// <summary>
    /// xUnit builds a new instance for each test case, so this runs before each of them. The film's
    /// length has to be known before a lesson opens, and the folder has to exist before Open writes
    /// into it.
    /// </summary>
    public LessonPlayTests(Classroom room)
    {
        this.room = room;
        room.Enter();
        room.SignIn($"139000000{children++:00}");
        RandomSource.Seed(1);
        began = Time.Now;
        // MoveTo divides by 24000 and relies on this length. Tests that set another one have to
        // move by other means.
        VideoPlayer.BlankLength = _ => 24;
        Directory.CreateDirectory(lessons + "/lessons");
        room.Service.AddAnswers(lessons);
    }

    /// <summary>
    /// These settings are static and would reach the next test. The folder holds lesson files by
    /// now, so it is deleted with its contents.
    /// </summary>
    public void Dispose()
    {
        VideoPlayer.BlankLength = null;
        room.Service.Faults.Clear();
        (ApplicationData.Instance.isShowEvaluation, LessonData.Instance.org_classId) = (false, "");
        Directory.Delete(lessons, true);
    }

    /// <summary>No lesson takes ten minutes: something keeps the child from going on.</summary>
    void Hurry()
    {
        if (Time.Now < began + 600) return;
        room.TakePicture("stuck");
        Assert.Fail($"The child does not get on, at {Clock}.");
    }

    static LessonPlayer Player => SceneObject.FindComponent<LessonPlayer>();
    /// <summary>
    /// Milliseconds, or -1 while the scene has no media player. Waiting for a value above 0
    /// therefore covers both a missing player and a film that has not begun.
    /// </summary>
    static float Clock => SceneObject.FindComponent<MediaPlayer>() is { } video ? video.CurrentTimeMs : -1;

    /// <summary>Each id is a lesson of its own for the service and for what the device remembers.</summary>
    void Open(string id, Action<JsonNode> change = null, int type = 1, bool isResumed = false)
    {
        JsonNode lesson = JsonNode.Parse(File.ReadAllText(Path.Combine(PackagedContent.Root, "tests", "Lessons", "lesson.json")));
        change?.Invoke(lesson["data"]);
        File.WriteAllText($"{lessons}/lessons/{id}.json", lesson.ToJsonString());
        LessonCatalog.Open(new LessonEntry(id, Type: type), isResumed);
        Child.WaitUntil(() => Player != null && Clock > 0, "running lesson");
    }

    /// <summary>
    /// Returns at once when the film is already further on, so it cannot be used to wait for a jump
    /// back. A practice that holds the film before the given time makes it fail after 30 seconds.
    /// </summary>
    void Until(float milliseconds) => Child.WaitUntil(() => Clock >= milliseconds, $"second {milliseconds / 1000}", 30);

    /// <summary>
    /// The practice can be in the scene while the transition still covers it, so both are awaited
    /// before a test goes on to tap.
    /// </summary>
    void SeePractice(string node)
    {
        Child.Find(node);
        Child.WaitUntil(() => !Child.Sees("TransitionViewBG"), "end of the transition");
    }

    /// <summary>
    /// Patience is the time in seconds for the panel to appear. The half second after it lets the
    /// panel arrive before the tap.
    /// </summary>
    void GoOn(float patience = 20)
    {
        Child.WaitUntil(() => Child.Sees(Panel + "Continue"), "way on", patience);
        Child.Wait(0.5f);
        Child.Tap(Panel + "Continue");
    }

    /// <summary>
    /// Option2 is the right answer of the template's quiz: the first test sees it reported with
    /// score=100 and getStar=3.
    /// </summary>
    void AnswerQuiz()
    {
        SeePractice("Quiz/Panel/Options/Option2");
        Child.Tap("Quiz/Panel/Options/Option2");
        GoOn();
    }

    void SolvePuzzle()
    {
        SeePractice("Puzzle0");
        Child.Wait(0.5f);
        ExchangePuzzle.PutTogether(Child, 2);
        GoOn();
    }

    /// <summary>What reached the service since the last call, without files, logs and the login watchdog.</summary>
    string Heard()
    {
        string heard = string.Join(
            '\n',
            room.Journal.Entries.Where(e => e.Path.StartsWith("v1/") && !e.Path.EndsWith("check_login") && !e.Path.Contains("uploads/log"))
                .Select(e => $"{e.Method} {e.Path[3..]} {Told(e)}".Trim())
                .Order());
        room.Journal.Clear();
        return heard;
    }

    /// <summary>
    /// Keeps only the fields the tests compare, in the order in which the request holds them.
    /// Expected texts have to follow that order.
    /// </summary>
    static string Told(JournalEntry e) =>
        string.Join(
            ' ',
            e.Fields.Where(f => f.Key is "include_children" or "score" or "getStar" or "completed" or "currency_count"
                or "intercection_id" or "is_last" or "is_integral")
                .Select(f => $"{f.Key}={f.Value}"));

    [Fact]
    public void A_child_learns_a_lesson_from_the_menu_to_the_menu()
    {
        // Drops what signing in has sent, so that the first Heard begins with the lesson.
        room.Journal.Clear();
        Open("7");
        Assert.Equal("GET lessons/7 include_children=true", Heard());
        Assert.Equal("/00:24", Child.Read("bottomNode/allTime"));

        Until(1500);
        Assert.Equal("欢迎上课", Child.Read("TipsText/Text"));
        Assert.True(Child.Sees("controlContentNode") && !Child.Sees("topNode/Title"));
        Until(5000);
        ShowBars();
        Child.Find("topNode/Title");
        Assert.False(Child.Sees("TipsText"));
        Assert.True(Child.Sees("BITImage/Holder/Picture"));
        Until(6500);
        Assert.True(SceneObject.FindComponent<BITAudioPlayer>().Get<AudioSource>().IsPlaying);
        Until(8900);
        Assert.Equal("3/4", Child.Read("Metronome/BarInput/Text"));
        room.TakePicture("metronome in a lesson");
        Until(9900);
        // Picture, sound and metronome have to be gone before the quiz comes at 12 seconds.
        Assert.False(Child.Sees("BITImage") || Child.Sees("BITAudioPlayer") || Child.Sees("Metronome"));

        SeePractice("Quiz/Panel");
        Child.Wait(1);
        Assert.All([1, 2], option => Assert.True(Child.Find($"Options/Option{option}/Picture").Get<Image>().Enabled));
        AnswerQuiz();
        Assert.Equal(
            [
                "GET currency/add_quillo_currency currency_count=5", "GET currency/get_quillo_currency_info",
                "GET students/play_score/4", "POST students/play_score/4 score=100 getStar=3 completed=0",
            ],
            Heard().Split('\n'));
        // The second number counts the practices passed: "2-1" after the quiz, "2-2" after the
        // puzzle.
        Assert.Equal("2-1", Preferences.GetText($"LessonPracticeStatus-{UserHelper.Instance.UID}-7-1"));

        Until(15500);
        SolvePuzzle();
        Child.Wait(0.2f);
        // Passing the last practice already reports the lesson as complete, without further
        // fields. The report with is_last=1 follows only when the film has ended and the child
        // goes on.
        Assert.Equal(
            "GET currency/get_quillo_currency_info\nGET students/complete_lesson/7\nPOST students/play_score/5 score=0 getStar=-1 completed=0",
            Heard());
        Assert.Equal("2-2", Preferences.GetText($"LessonPracticeStatus-{UserHelper.Instance.UID}-7-1"));

        GoOn();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Child.Wait(0.2f);
        Assert.Equal(
            "GET currency/get_quillo_currency_info\nGET students/complete_lesson/7 intercection_id=7 is_last=1 is_integral=1\nGET students/study_time",
            Heard());

        // What was learned once holds nobody any more.
        Open("7");
        MoveTo(20000);
        Assert.Equal(20000, Clock, 1f);
        Assert.Equal(Color.Parse("#2ECC71"), Dot(11).getChildByName("DotNode").getColor());
        // Once played to its end, the lesson lets the child go without a question, so Leave would
        // not fit here.
        Child.Tap("topNode/backButtonn");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.True(room.Faults.Count == 0, string.Join('\n', room.Faults));
    }

    /// <summary>
    /// The index runs along the events of the lesson; 12 is the puzzle.
    /// </summary>
    SceneObject Dot(int index) => Child.Find("EventNodeContent/" + index);

    Slider Slider => Child.Find("bottomNode/VideoSeekSlider").Get<Slider>();

    /// <summary>A tap on the video brings the bars back, which leave by themselves.</summary>
    void ShowBars()
    {
        if (!Child.Sees("controlContentNode")) Child.Tap("videoContentNode");
    }

    /// <summary>As a finger on the slider does it.</summary>
    void MoveTo(float milliseconds)
    {
        ShowBars();
        Slider.Value = milliseconds / 24000;
        Child.Wait(0.1f);
    }

    [Fact]
    public void The_ukulele_is_connected_in_a_lesson_and_its_button_pauses_it()
    {
        Tests.Devices.MadeUkulele ukulele = new();
        Open("31");
        Player.OnBlueButtonClick();
        Child.Wait(0.5f);
        room.TakePicture("ukulele-found");
        Child.Tap("Image/Name");
        Child.Wait(0.2f);
        room.TakePicture("ukulele-connected");
        // Behind the panel it does nothing.
        ukulele.PressPlay();
        Child.Tap("BluePanel/View/Close");

        ukulele.PressPlay();
        Child.Wait(0.2f);
        float paused = Clock;
        Child.Wait(1);
        // Equal clocks a second apart show that the press after closing the panel has paused the
        // film.
        Assert.Equal(paused, Clock);
        // Connection and radio are static and are taken down so that later lessons do not meet the
        // ukulele.
        BLEHelper.instance.DisconnectAll();
        HostDevices.Radio = null;
    }

    [Fact]
    public void Moving_shows_what_belongs_there_and_stops_at_an_open_practice()
    {
        // Until the messages of an earlier lesson are gone.
        Child.Wait(5);
        // Resource 4 is the quiz. Its first question gets a sound, whose start and end are checked
        // further down.
        Open("8",
            data => data["event_data"]["resources"][4]["data"]["url"]["questions"][0]["sound"] = "${base}/lessons-files/1/phrase.mp3");
        MoveTo(4000);
        Assert.True(Child.Sees("BITImage") && !Child.Sees("TipsText"));
        MoveTo(2000);
        Assert.True(Child.Sees("TipsText") && !Child.Sees("BITImage"));
        // Three attempts to pass the quiz, to 21.6, 21 and 22 seconds, may show the message only
        // once.
        Child.Tap("bottomNode/VideoSeekSlider", 0.9f, 0.5f);
        MoveTo(21000);
        MoveTo(22000);
        Assert.Single(SceneObject.FindComponents<Text>(), text => text.Value.StartsWith("请先通过本练习", StringComparison.Ordinal));
        // The film is held 10 ms before the quiz at 12000. The label cuts 11.99 seconds down to
        // "00:11" and does not round it up.
        Assert.Equal(11990, Clock, 1f);
        Assert.Equal("00:11", Child.Read("bottomNode/playTime"));

        // Left through the slider the quiz is still to be passed: the first press of play steps back to it, the second opens it.
        Child.Tap("bottomNode/playButton");
        SeePractice("Quiz/Panel/Options/Option2");
        ShowPracticeBars();
        Child.Tap("VideoSeekSlider/Handles/Handle");
        Assert.False(Child.Sees("Quiz"));
        Child.Tap("bottomNode/playButton");
        Assert.Equal(11990, Clock, 1f);
        Child.Wait(1);
        Assert.False(Child.Sees("Quiz"));
        Child.Tap("bottomNode/playButton");
        Child.WaitUntil(() => AudioManager.Instance.isPlaying, "sound of the question");
        AnswerQuiz();
        Assert.False(AudioManager.Instance.isPlaying);

        MoveTo(3500);
        Assert.Equal(3500, Clock, 1f);
        // A quarter of the screen is an eighth of the lesson, less the way that is no drag yet.
        Child.Drag(Child.Find("videoContentNode"), new Vector2(667 + 333, 375));
        Assert.InRange(Clock, 5500, 6500);
        // The sound begins at 5.5 seconds.
        Assert.Equal(Clock / 1000 - 5.5f, SceneObject.FindComponent<BITAudioPlayer>().Get<AudioSource>().Time, 0.01f);
        Assert.True(Child.Sees("controlContentNode"));
        // Up and down does nothing.
        Child.Drag(Child.Find("videoContentNode"), new Vector2(667, 600));
        Assert.InRange(Clock, 5500, 6500);
        Assert.True(Child.Sees("controlContentNode"));
        Leave();
    }

    /// <summary>
    /// Waits for the bars to leave first, so that their return comes from this touch. The touch is
    /// fed as a press and a release at a bare point of the screen, where no answer is hit.
    /// </summary>
    void ShowPracticeBars()
    {
        Child.WaitUntil(() => !Child.Sees("controlContentNode"), "end of the bars");
        // Beside the questions.
        foreach (TouchPhase phase in (TouchPhase[])[TouchPhase.Began, TouchPhase.Ended])
        {
            Touches.Feed(0, new(60, 400), phase);
            Child.Wait(0.1f);
        }
    }

    /// <summary>
    /// Fits a lesson not yet played to its end, where the back button brings up a question. After
    /// the end the menu comes directly and the tap on the panel would find nothing.
    /// </summary>
    void Leave()
    {
        ShowBars();
        Child.Tap("topNode/backButtonn");
        Child.Wait(0.5f);
        Child.Tap("CourseNotCompleteTipPanel/View/Left");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    /// <summary>What is left when the program is killed now.</summary>
    static int KeptPlace(string id) =>
        JsonNode.Parse(File.ReadAllText(Platform.DataFolder + "/preferences.json")).Int($"lastPlayedTimeKey-{UserHelper.Instance.UID}-{id}");

    [Fact]
    public void Who_leaves_may_go_on_there_next_time()
    {
        Open("9");
        Until(6500);
        ShowBars();
        Child.Tap("bottomNode/playButton");
        float left = Clock;
        Leave();
        // The kept place lies half a second before the one left: from 6500 about 6000 is kept.
        Assert.Equal(left - 500, KeptPlace("9"), 200f);
        // A short visit that leaves the offer alone does not cost the place.
        Open("9");
        Child.Wait(1);
        Leave();
        Open("9");
        Child.Wait(1);
        // A normal opening starts at the beginning and offers the kept place, which this tap
        // accepts. With isResumed the lesson starts there by itself and makes no offer.
        Child.Tap("lastTimeView");
        Assert.Equal(left - 500, Clock, 200f);
        Assert.True(Child.Sees("BITImage") && IsFilmRunning);
        Leave();

        Open("9", isResumed: true);
        Assert.Equal(left - 500, Clock, 200f);
        Child.Wait(0.5f);
        Assert.True(IsFilmRunning && !Child.Sees("lastTimeView"));
        // Who goes back means it.
        MoveTo(3000);
        Leave();
        Open("9", isResumed: true);
        Assert.Equal(2500, Clock, 200f);
        Leave();
    }

    [Fact]
    public void Who_sees_a_lesson_again_after_its_end_and_leaves_may_go_on_there_too()
    {
        OpenWith("79", [[9000, 1, 4]]);
        MoveTo(20000);
        Child.Tap("bottomNode/playButton");
        Child.WaitUntil(() => Child.Sees(Panel + "Again"), "end panel");
        Child.Wait(0.5f);
        Child.Tap(Panel + "Again");
        Until(4000);
        ShowBars();
        Child.Tap("topNode/backButtonn");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu without a question");
        // The film runs on from 4000 while the child leaves and half a second is taken off, hence
        // the wide tolerance around 3500.
        Assert.Equal(3500, KeptPlace("79"), 500f);
    }

    [Fact]
    public void The_menu_goes_on_with_a_lesson_where_it_was_left()
    {
        VideoPlayer.BlankLength = _ => 116;
        // Progress and place are written by hand as if lesson 1 had been left at six seconds. The
        // event then makes the menu show them, and its button reads "go on".
        Preferences.Set(LessonCatalog.ProgressKey("1", 1), "9-1");
        Preferences.Set($"lastPlayedTimeKey-{UserHelper.Instance.UID}-1", 6000);
        CEventManager.Instance.Send("RefreshLoginStatus");
        Child.Wait(0.1f);
        Assert.Equal("继续", Child.Read("Left/Hero/Go"));
        Child.Tap("Left/Hero");
        Child.WaitUntil(() => Player != null && Clock > 0 && IsFilmRunning, "running lesson");
        Assert.InRange(Clock, 5900, 7000);
        Leave();
    }

    [Fact]
    public void A_lost_game_lets_the_lesson_go_on_but_shows_until_it_is_won()
    {
        Open("10");
        MoveTo(11900);
        Child.Tap("bottomNode/playButton");
        AnswerQuiz();
        SeePractice("Puzzle0");
        // While the puzzle is open, the place kept on disk is still that of the quiz just passed.
        Assert.InRange(KeptPlace("10"), 12000, 12100);
        // Long enough for the puzzle's time to run out without a move. The panel then offers to
        // skip it.
        Child.Wait(122);
        Assert.Equal("跳过学习", Child.Read(Panel + "Continue"));
        GoOn();
        Child.Wait(0.5f);
        ShowBars();
        SceneObject dot = Dot(12);
        Assert.Equal(Color.Parse("#F37759"), dot.getChildByName("DotNode").getColor());
        Until(19000);
        ShowBars();
        // The dot of a lost game opens it again. Winning turns the same dot from orange to green.
        Child.Tap(dot);
        SolvePuzzle();
        Assert.Equal(Color.Parse("#2ECC71"), dot.getChildByName("DotNode").getColor());
        Child.Wait(0.5f);
        Leave();
    }

    [Fact]
    public void A_played_score_is_reviewed_and_repeated_before_the_lesson_goes_on()
    {
        const string sample = "samples/GWait_RhythmPressClockNew2/chime";
        Open("28", lesson =>
        {
            // The cast to a nullable number lets resources without a sub_type pass as null instead
            // of throwing.
            JsonNode puzzle = lesson["event_data"]["resources"].AsArray().First(resource => (int?)resource["sub_type"] == 44);
            (puzzle["sub_type"], puzzle["data"]["url"]["game_type"]) = (91, 91);
            // With two dollar signs only double braces are filled in, so "${base}" stays in the
            // text as it is while the sample's path is inserted.
            puzzle["data"]["url"]["game_group"]["game_data"][0] = JsonNode.Parse($$"""
                {
                  "wxp": 1, "yf": 1,
                  "material_data": [{ "bgt": "${base}/{{sample}}.bgt", "mp3": "${base}/{{sample}}-song.mp3", "mode": 2, "newOverPanel": true }]
                }
                """);
        });
        MoveTo(11900);
        Child.Tap("bottomNode/playButton");
        AnswerQuiz();
        const string buttons = "PianoResultRankPanel/View/Buttons/";
        // The score is played twice: "Again" leads back to the bells, "Next" lets the lesson go
        // on.
        foreach (string button in (string[])["Again", "Next"])
        {
            Child.TapBells();
            Child.WaitUntil(() => Child.Sees(buttons + button), "review", 40);
            Child.Wait(1);
            room.TakePicture("review in a lesson");
            Child.Tap(buttons + button);
        }
        Until(19000);
        Leave();
    }

    [Theory, InlineData("61", Appersion.ResellerEdition), InlineData("62", Appersion.Harvoke),
        InlineData("63", Appersion.InstitutionEdition)]
    public void A_quiz_leads_on_in_every_edition(string id, Appersion edition)
    {
        ApplicationData.Instance.appType = edition;
        Open(id);
        Until(11900);
        AnswerQuiz();
        // The clock gets past 12 seconds only when the answered quiz has released the film.
        Until(13000);
        Leave();
        ApplicationData.Instance.appType = Appersion.StandardEdition;
    }

    [Fact]
    public void A_guest_learns_too()
    {
        UserHelper.Instance.LogOut();
        Open("11");
        room.Journal.Clear();
        Until(11900);
        AnswerQuiz();
        Until(13000);
        // The quiz was answered, but a guest's score is not sent.
        Assert.Equal(0, Scores("play_score"));

        Player.OnTunerButtonClick();
        Child.Tap("LeftArea/Dropdown");
        Child.Tap("Dropdown list/Panel");
        Child.Tap("LoginPanel/View/Phone");
        room.Leave();
    }

    /// <summary>
    /// The position gives the lesson its id, "20" to "27", so each case has a lesson of its own. A
    /// ninth entry would get "28", which the test of the played score uses.
    /// </summary>
    static readonly string[] requests =
    [
        "lessons/", "lessons-files/", "get_quillo_currency_info", "add_quillo_currency", "play_score/4", "play_score/5",
        "complete_lesson", "study_time"
    ];
    public static TheoryData<string> Requests => [.. requests];

    /// <summary>So often the program asks before it gives up.</summary>
    const int Attempts = 6;

    [Theory, MemberData(nameof(Requests))]
    public void A_service_that_fails_costs_no_result_and_keeps_nobody(string request)
    {
        string id = "2" + Array.IndexOf(requests, request);
        room.Journal.Clear();
        if (request == "lessons/")
        {
            // As many failures as attempts, so the opening has to give up and return to the menu.
            // The lesson file is copied by hand because Open would wait for a film that does not
            // start.
            room.Service.Faults.Next(request, Fault.Status(500), Attempts);
            File.Copy(Path.Combine(PackagedContent.Root, "tests", "Lessons", "lesson.json"), $"{lessons}/lessons/{id}.json");
            LessonCatalog.Open(id);
            Child.WaitUntil(() => !Classroom.MenuIsInFront, "loading screen");
            Child.WaitUntil(() => Classroom.MenuIsInFront, "way back");
        }
        Open(id);
        room.Service.Faults.Next(request, Fault.Status(500),
            request switch { "lessons-files/" => 60, "complete_lesson" => Attempts * 2, _ => Attempts });
        // Remembers that the panel was already there half a second ago. The first sight sets it,
        // the next turn taps and clears it, and a tap without effect is repeated two turns later.
        // A transition or a vanished panel also clears it, so a new panel gets its full moment.
        bool isPanelOpen = false;
        for (; !Classroom.MenuIsInFront; Child.Wait(0.5f))
        {
            Hurry();
            if (Child.Sees("TransitionViewBG") || !Child.Sees(Panel + "Continue") && isPanelOpen) isPanelOpen = false;
            else if (Child.Sees(Panel + "Continue"))
            {
                // It needs a moment to arrive.
                if (isPanelOpen) Child.Tap(Panel + "Continue");
                isPanelOpen = !isPanelOpen;
            }
            else if (Child.Sees("Quiz/Panel/Options/Option2")) Child.Tap("Quiz/Panel/Options/Option2");
            else if (Child.Sees("Puzzle0")) ExchangePuzzle.PutTogether(Child, 2);
        }
        // Results that were refused wait in the outbox and are sent again. The counts that follow
        // then show that each score was accepted exactly once, neither lost nor doubled.
        Child.WaitUntil(() => Outbox.Count == 0, "accepted results", 300);
        Assert.Equal((1, 1), (Scores("play_score/4"), Scores("play_score/5")));
        Assert.Single(room.Journal.For("complete_lesson"), call => call.Status == 200 && call["is_last"] == "1");
        Assert.True(room.Faults.Count == 0, string.Join('\n', room.Faults));
    }

    /// <summary>
    /// Counts accepted requests that carry a score; the plain GET of the same path is left out.
    /// </summary>
    int Scores(string request) => room.Journal.For(request).Count(e => e.Status == 200 && e.Fields.ContainsKey("score"));
    int Kept(string request) => room.Journal.For(request).Count(e => e.Status == 200);

    /// <summary>Real films take as long as they take to decode; here only their time passes.</summary>
    [Theory, InlineData("1", 116), InlineData("2", 77)]
    public void The_lessons_of_the_program_can_be_played_to_the_end(string id, int seconds)
    {
        VideoPlayer.BlankLength = _ => seconds;
        // The order matters: the hippo goes to the low keys first, then the bird to the high ones.
        // An empty queue makes the condition false, and the turn falls through to the branches
        // below.
        var animals = new Queue<(string Name, string Keys)>([("hippo", "bassArea"), ("bird", "highArea")]);
        room.Journal.Clear();
        LessonCatalog.Open(id);
        Child.WaitUntil(() => Player != null && Clock > 0, "running lesson");
        // Each turn looks at the screen and takes one step. A panel is handled before any
        // practice, so a practice still in the scene behind it is not played again.
        for (; !Classroom.MenuIsInFront; Child.Wait(0.5f))
        {
            Hurry();
            if (Child.Sees("TransitionViewBG")) continue;
            if (Child.Sees(Panel + "Next") || Child.Sees(Panel + "Continue"))
            {
                Child.Wait(0.5f);
                Child.Tap(Panel + (Child.Sees(Panel + "Next") ? "Next" : "Continue"));
            }
            else if (Child.Sees("Quiz/Panel")) AnswerByTrying();
            else if (Child.Sees("Puzzle0")) ExchangePuzzle.PutTogether(Child, 2);
            else if (Child.Sees("Anims/hippo") && animals.TryDequeue(out var animal))
            {
                Child.Drag("Anims/" + animal.Name, "Piano/" + animal.Keys);
                Child.Wait(3);
            }
            else if (Child.Sees("PanelOptions/Option0")) AnswerByTrying("PanelOptions/Option", 0);
            // No microphone hears the child here.
            else if (Child.Sees("Buttons/Next")) Child.Tap("Buttons/Next");
        }
        // Once when the last practice was passed, once at the end.
        Assert.Equal(2, Kept("complete_lesson/" + id));
        Assert.True(room.Faults.Count == 0, string.Join('\n', room.Faults));
    }

    /// <summary>
    /// Taps the options in turn until the end panel shows or no further option exists. It returns
    /// even when none has passed; the calling loop then tries again until Hurry stops it. Quiz
    /// options count from 1, those under PanelOptions from 0.
    /// </summary>
    void AnswerByTrying(string option = "Quiz/Panel/Options/Option", int first = 1)
    {
        Child.Wait(1);
        for (int i = first; Child.Sees(option + i) && !Child.Sees("LessonCompleteNewPanel2"); i++)
        {
            Child.Tap(option + i);
            Child.Wait(1.5f);
        }
    }
}
