/*
 * Plays a lesson made of three items against a sample service and checks that they act as one
 * lesson: a common time bar, one report for each item and one for the whole, a place to go on
 * from, and a way forward when reports fail or a practice cannot be opened. Tests begin with
 * OpenCombined, drive the screens through Child and read from room.Journal what the service was
 * asked. PassFirstItem is the usual way into the second item. Clock counts within the current
 * item, while the bar spans the three. Faults have to be queued before the step whose request they
 * are meant to meet.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using CSNotation;
using Games;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Lessons;

// The sample lesson of three items: two quizzes after the first, one inside the second, a tablature after the third.
public sealed partial class LessonPlayTests
{
    /// <summary>
    /// The sum of the film lengths set in OpenCombined, 13 + 12 + 10 seconds, in milliseconds.
    /// Tests divide a place on the common bar by it to get a slider value, so it must change
    /// together with those lengths.
    /// </summary>
    const float CombinedLength = 35000;

    /// <summary>
    /// The film lengths are set before the lesson opens, since the bar is built from them: item 61
    /// takes 0 to 13000, item 62 goes on to 25000 and the last one to 35000. The journal is emptied
    /// as well, so a second call within one test forgets the reports of the first visit.
    /// </summary>
    void OpenCombined(bool isResumed = false)
    {
        VideoPlayer.BlankLength = path => path.Contains("/61/") ? 13 : path.Contains("/62/") ? 12 : 10;
        room.Journal.Clear();
        LessonCatalog.Open("6", isResumed);
        Assert.Equal("三个小本领，我们一个一个学！", Child.Read("TransferPanel/View/Desc"));
        Child.WaitUntil(() => Player != null && Clock > 0, "running lesson");
    }

    /// <summary>
    /// Waits until the quiz is there and the transition has gone, so that the tap falls on the
    /// option and not on the cover. The 30 seconds leave room for film that still has to run before
    /// the quiz.
    /// </summary>
    void Answer(int option)
    {
        Child.WaitUntil(() => Child.Sees("Quiz/Panel") && !Child.Sees("TransitionViewBG"), "quiz", 30);
        Child.Wait(0.5f);
        Child.Tap("Quiz/Panel/Options/Option" + option);
        GoOn();
    }

    /// <summary>
    /// Answers both quizzes of item 61. The Right button is looked for but not tapped: its
    /// countdown brings the second quiz, for which Answer waits. On return item 62 is current and
    /// the panel is gone, so Clock belongs to the second item.
    /// </summary>
    void PassFirstItem()
    {
        Answer(1);
        Child.Find("TransferPanel/View/Right");
        Answer(2);
        Child.WaitUntil(() => LessonData.Instance.currentLessonId == "62" && !Child.Sees("TransferPanel"), "second item");
    }

    /// <summary>
    /// Joins the first text under each of the dots p0 to p2. In these tests L marks an item with a
    /// practice still open at its end, N one without, and P one whose practices are done, so LNL
    /// turns into PNL after the first item.
    /// </summary>
    string ItemLabels => string.Concat(Enumerable.Range(0, 3).Select(i => Dot("p" + i).GetInChildren<Text>().Value));
    SceneObject Dot(string name) => Child.Find("EventNodeContent/" + name);

    [Fact]
    public void A_combined_lesson_plays_its_items_on_one_bar_and_reports_each_once()
    {
        OpenCombined();
        Assert.Equal(("/00:35", "LNL"), (Child.Read("bottomNode/allTime"), ItemLabels));
        // 20000 lies in the second item, but the quizzes of the first are unanswered, so the move
        // is held back: item 61 stays current and the slider returns to the first tenth.
        Slider.Value = 20000 / CombinedLength;
        Assert.Equal("61", LessonData.Instance.currentLessonId);
        Assert.True(Slider.Value < 0.1f);

        Answer(1);
        Assert.Equal("继续学习 (3)", Child.Read("TransferPanel/View/Right"));
        room.TakePicture("between practices");
        // Left repeats the quiz that was just answered. Hence the three reports below: 611 with
        // is_repeat 0, 611 again with 1, then 612 with 0.
        Child.Tap("TransferPanel/View/Left");
        PassFirstItem();
        Assert.Equal(
            ["611 0", "611 1", "612 0"],
            room.Journal.For("students/practice_score").Select(e => $"{e["material_id"]} {e["is_repeat"]}"));
        Assert.Contains("\"chosen\":[2]", room.Journal.For("students/practice_score")[^1]["result"]);

        // The second item has no practice at its end, but the quiz inside it holds.
        Until(1000);
        // One second into the second item is 13000 + 1000 on the common bar, which reads 00:14.
        ShowBars();
        Assert.Equal(("00:14", "PNL"), (Child.Read("bottomNode/playTime"), ItemLabels));
        // 30000 lies in the third item, yet the move ends at 11590 on the second item's clock,
        // which is 13000 + 11590 = 24590 on the bar, because the quiz inside that item has not
        // been answered.
        Slider.Value = 30000 / CombinedLength;
        Child.Wait(0.5f);
        room.TakePicture("combined bar");
        Assert.Equal("62", LessonData.Instance.currentLessonId);
        Assert.Equal(11590, Clock, 1f);
        Child.Tap("bottomNode/playButton");
        Answer(2);

        Child.WaitUntil(() => Child.Sees("StavePraticeLayer"), "tablature", 30);
        Child.Wait(6);
        room.TakePicture("tablature after an item");
        Child.WaitUntil(() => Child.Sees("NewResultRankPanel"), "grade", 40);
        Child.Wait(1);
        room.TakePicture("grade after an item");
        Assert.Equal("", Child.Read("NewResultRankPanel/View/Ranking"));
        Assert.Equal("631", room.Journal.For("practice_score_new").Single()["material_id"]);
        SceneObject.FindComponent<StavePractice>().OnGameResultPlayNextClick();
        // Whatever the service answers, and when.
        Assert.Equal(1, LessonCatalog.ProgressOf("6"));
        Assert.Equal("再看这一段", Child.Read(Panel + "Again"));
        GoOn();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        // The two items without an open end are reported under their own ids and the last report
        // names the lesson itself, id 6. The three carry 6 as intercection_id, which ties them
        // together.
        Assert.Equal(
            ["61 6", "62 6", "6 6"],
            room.Journal.For("complete_lesson/").Select(e => $"{e.Path.Split('/')[^1]} {e["intercection_id"]}"));
        Assert.Equal((1, 0), (LessonCatalog.ProgressOf("6"), KeptPlace("6")));
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void Who_leaves_a_combined_lesson_in_its_last_practice_has_not_learned_it_yet_and_goes_on_there()
    {
        OpenCombined();
        PassFirstItem();
        Answer(2);
        Child.WaitUntil(() => Child.Sees("StavePraticeLayer"), "tablature", 30);
        // Three quizzes are answered and the tablature alone is open, yet the progress stays at
        // 0.5 and does not reach 1 before that practice is done.
        Assert.Equal(0.5f, LessonCatalog.ProgressOf("6"));
        LeaveTablature();
        OpenCombined(isResumed: true);
        // Eight seconds are less than the ten of the third film, so this wait fails if the resumed
        // lesson plays that film from its start before it opens the tablature.
        Child.WaitUntil(() => Child.Sees("StavePraticeLayer"), "tablature", 8);
        LeaveTablature();

        void LeaveTablature()
        {
            // The bars must have gone before the tap, which then brings them back for Leave. A tap
            // made earlier would meet bars that are still on their way out.
            Child.WaitUntil(() => !Child.Sees("controlContentNode"), "end of the bars");
            Child.Tap("StavePraticeLayer");
            Leave();
        }
    }

    [Fact]
    public void Who_leaves_between_two_practices_of_an_item_goes_on_with_the_second()
    {
        OpenCombined();
        Answer(1);
        Child.Find("TransferPanel/View/Right");
        // It counts down to the next practice, but not behind another window.
        room.SwitchWindow(() => Child.Wait(10));
        // The ten seconds spent in the other window outlast the countdown, which starts at 3. Had
        // it run on there, the button would be gone and this tap would find nothing.
        Child.Tap("TransferPanel/View/Right");
        SeePractice("Quiz/Panel");
        ShowPracticeBars();
        Leave();
        OpenCombined(isResumed: true);
        Answer(2);
        Child.WaitUntil(() => LessonData.Instance.currentLessonId == "62" && !Child.Sees("TransferPanel"), "second item");
        Leave();
    }

    [Fact]
    public void A_lost_report_of_an_item_is_sent_again_after_a_while_and_the_next_visit_goes_on_there()
    {
        OpenCombined();
        // The first two attempts get status 500 and the third gets through. The journal therefore
        // lists three requests, while Kept counts the one that was accepted.
        room.Service.Faults.Next("complete_lesson/61", Fault.Status(500), 2);
        PassFirstItem();
        Until(2000);
        ShowBars();
        Child.Tap("bottomNode/playButton");
        float left = Clock;
        Child.WaitUntil(() => Kept("complete_lesson/61") == 1, "report that gets through", 60);
        Assert.Equal(3, room.Journal.For("complete_lesson/61").Length);
        Leave();

        // Opened without resuming, the lesson offers the kept place as lastTimeView, and the tap
        // leads there, across the border into item 62.
        OpenCombined();
        Child.Wait(0.7f);
        Child.Tap("lastTimeView");
        Child.Wait(0.5f);
        Assert.Equal("62", LessonData.Instance.currentLessonId);
        Assert.InRange(Clock, left - 500, left + 300);
        Leave();

        // Opened for resuming, it goes to the kept place unasked. The film already runs when Clock
        // is read, so the upper bound is wider than in the visit before.
        OpenCombined(isResumed: true);
        Child.WaitUntil(() => !Child.Sees("TransferPanel") && IsFilmRunning, "lesson that goes on");
        Assert.Equal("62", LessonData.Instance.currentLessonId);
        Assert.InRange(Clock, left - 500, left + 1000);
        Leave();
    }

    [Fact]
    public void A_report_of_an_item_that_was_lost_before_the_child_left_reaches_the_service()
    {
        OpenCombined();
        room.Service.Faults.Next("complete_lesson/61", Fault.Status(500), 2);
        PassFirstItem();
        Until(500);
        // Nothing has been accepted yet when the child leaves, so the report that arrives later
        // must have been sent from outside the lesson.
        Assert.Equal(0, Kept("complete_lesson/61"));
        Leave();
        Child.WaitUntil(() => Kept("complete_lesson/61") == 1, "report after the lesson", 60);
    }

    [Theory, InlineData(null), InlineData("""{"portal":"login"}""")]
    public void A_failing_service_loses_no_practice_result_and_the_next_practice_follows(string foreign)
    {
        OpenCombined();
        // The count of -1 keeps the fault in force until Clear is called, so the results of both
        // quizzes fail and wait in the Outbox.
        room.Service.Faults.Next("students/practice_score", foreign == null ? Fault.Status(500) : Fault.Body(foreign), -1);
        PassFirstItem();
        Until(500);
        Leave();
        room.Service.Faults.Clear();
        // Emptied after the failures, so the ids compared below come from the repeated sending
        // alone. They are sorted because the order of arrival does not matter here.
        room.Journal.Clear();
        Child.WaitUntil(() => Outbox.Count == 0, "results that get through", 120);
        Assert.Equal(["611", "612"], room.Journal.For("students/practice_score").Select(e => e["material_id"]).Order());
    }

    [Fact]
    public void A_practice_after_which_the_service_names_no_other_opens_again()
    {
        OpenCombined();
        // The answer promises a next practice but gives -1 as its id. The lesson then opens 611
        // once more, so PassFirstItem starts with that quiz again and the journal holds 611 twice.
        room.Service.Faults.Next("students/practice_score", Fault.Body("""{"error":0,"data":{"has_next":true,"next_practice_id":-1}}"""));
        Answer(1);
        Child.Find("TransferPanel/View/Right");
        PassFirstItem();
        Assert.Equal(["611", "611", "612"], room.Journal.For("students/practice_score").Select(e => e["material_id"]));
        Leave();
    }

    [Fact]
    public void An_item_whose_practice_cannot_be_opened_is_left_unfinished()
    {
        // Renaming the key takes the questions from the quizzes, so neither practice of item 61
        // can be opened. The address is filled in by hand because this text replaces the answer of
        // the service.
        string lesson = File.ReadAllText(Platform.PackagedFolder + "/lessons/6.json").Replace("\"questions\"", "\"lost\"");
        room.Service.Faults.Next("lesson_info", Fault.Body(lesson.Replace("${base}", room.Service.Address)), 2);
        OpenCombined();
        for (int practice = 0; practice < 2; practice++)
        {
            Child.WaitUntil(() => Child.Sees("background/Sorry"), "excuse", 30);
            Child.Wait(5);
            Child.Tap("PassButton");
            Child.Wait(0.5f);
        }
        Child.WaitUntil(() => LessonData.Instance.currentLessonId == "62" && !Child.Sees("TransferPanel"), "second item");
        ShowBars();
        // The child gets on to item 62, but the first label stays L and nothing is reported, since
        // a practice that was skipped for want of content does not count as done.
        Assert.Equal("LNL", ItemLabels);
        Assert.Empty(room.Journal.For("complete_lesson").Concat(room.Journal.For("practice_score")));
        Leave();
    }

    /// <summary>Most of them report nothing that the service would answer.</summary>
    [Theory]
    [InlineData("game", "")]
    [InlineData("demo", "\"show_type\": 6, \"score\": { \"url\": \"${base}/lessons-files/3/island.bgt\" }")]
    [InlineData("jianpu_demo", "\"score\": { \"url\": \"${base}/lessons-files/3/island.bgt\" }")]
    public void After_a_practice_of_any_kind_the_item_s_next_one_follows(string type, string content)
    {
        JsonNode lesson = JsonNode.Parse(File.ReadAllText(Platform.PackagedFolder + "/lessons/6.json"));
        JsonNode practices = lesson["data"]["knowledge_set"][0]["practice_materials"];
        JsonNode practice = type == "game"
            ? JsonNode.Parse(File.ReadAllText(GameCatalog.Find(55).File))["data"]["materials"][0].DeepClone()
            : JsonNode.Parse($$"""{ "type": "{{type}}", "name": "?", {{content}} }""");
        // The replaced practice keeps the id 611, so the service can still name the one that
        // follows it.
        practice["id"] = 611;
        practices[0] = practice;
        room.Service.Faults.Next("lesson_info", Fault.Body(lesson.ToJsonString().Replace("${base}", room.Service.Address)), 2);
        OpenCombined();
        if (type == "game")
        {
            Child.WaitUntil(() => LittleGameBase.GetCurrGame(55) is { IsPaused: false }, "game", 30);
            Child.Wait(0.5f);
            GameTests.all.First(play => play.Type == 55).Play(Child);
            GoOn();
        }
        else foreach (string button in (string[])["Again", "Next"])
        {
            Child.WaitUntil(() => Child.Sees("NewResultRankPanel"), "grade", 60);
            Child.Wait(1);
            Child.Tap("NewResultRankPanel/View/Buttons/" + button);
            Child.Wait(1);
            Assert.False(Child.Sees("NewResultRankPanel"));
        }
        Child.WaitUntil(() => Child.Sees("Quiz/Panel"), "quiz", 40);
        Assert.Equal("61", LessonData.Instance.currentLessonId);
        Answer(2);
        Child.WaitUntil(() => LessonData.Instance.currentLessonId == "62" && !Child.Sees("TransferPanel"), "second item");
        Leave();
    }

    [Fact]
    public void Chords_that_were_played_through_are_reported_and_lead_to_the_item_s_next_practice()
    {
        JsonNode lesson = JsonNode.Parse(File.ReadAllText(Platform.PackagedFolder + "/lessons/6.json"));
        lesson["data"]["knowledge_set"][0]["practice_materials"][0] = JsonNode.Parse("""
            { "id": 611, "type": "chord_group", "instrument_type": "ukulele", "chords": [{ "name": "C", "frets": [3, 0, 0, 0], "fingers": [3, 0, 0, 0] }] }
            """);
        room.Service.Faults.Next("lesson_info", Fault.Body(lesson.ToJsonString().Replace("${base}", room.Service.Address)), 2);
        OpenCombined();
        Child.WaitUntil(() => Child.Sees("ChordPractice") && !Child.Sees("TransitionViewBG"), "chords", 30);
        // Ten strums make up the practice. GoOn is called between them but not after the tenth,
        // which has to lead to the transition panel by itself.
        for (int run = 1; run <= 10; run++)
        {
            Child.Wait(1.2f);
            Child.Strum("3 0 0 0");
            if (run < 10) Child.GoOn();
        }
        Child.Find("TransferPanel/View/Right");
        Answer(2);
        Child.WaitUntil(() => LessonData.Instance.currentLessonId == "62" && !Child.Sees("TransferPanel"), "second item");
        Assert.Equal(["611", "612"], room.Journal.For("students/practice_score").Select(e => e["material_id"]));
        Leave();
    }

    [Fact]
    public void A_developer_plays_three_items_of_their_own_without_the_service()
    {
        // The films are placed beforehand under the three ids that follow lessonId 170. The lesson
        // is put together from them without asking the service, and without practices its labels
        // read NNN.
        foreach (string id in (string[])["171", "172", "173"]) CSUtils.CFile.WriteAllText(LessonUtil.lessonPath(id) + "main.mp4", "film");
        room.Journal.Clear();
        CSceneManager.Open("BITPlayer", "mode=play&combine=1&localTest=1&lessonId=170");
        Assert.Equal("课程 171", Child.Read("TipsText/Text"));
        Assert.Equal(("/16:17", "NNN"), (Child.Read("bottomNode/allTime"), ItemLabels));
        Assert.Empty(room.Journal.For("lessons/"));
        Player.OnBackButton();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Theory, InlineData(0, ""), InlineData(1, ""), InlineData(1, "missing.mp3"), InlineData(1, "1/long.mp3"), InlineData(2, "")]
    public void A_transition_without_buttons_always_goes_on(int type, string voice)
    {
        OpenCombined();
        Child.Wait(0.5f);
        // The film is paused first, so that the lesson does not bring up a transition of its own
        // while the panel is tested. The panel has to close by itself with no voice, a missing one
        // or a long one.
        Child.Tap("bottomNode/playButton");
        var panel = Player.Object.GetInChildren<TransferPanel>(true);
        panel.showTransfer(type, "接下来", voice == "" ? "" : $"{room.Service.Address}/lessons-files/{voice}", false);
        Child.Wait(0.5f);
        Assert.True(panel.Object.Active && !Child.Sees("TransferPanel/View/Right"));
        Child.WaitUntil(() => !panel.Object.Active, "way on");
        Leave();
    }

    [Fact]
    public void The_diploma_names_the_course()
    {
        OpenCombined();
        Leave();
        PanelManager.ShowPanel("DiplomaPanel");
        Child.Wait(0.6f);
        room.TakePicture("diploma");
        Assert.Contains("音乐启蒙", Child.Read("DiplomaPanel/View/Content"));
        Child.Tap("DiplomaPanel/View/Ok");
        Assert.False(Child.Sees("DiplomaPanel"));
    }

    [Fact]
    public void A_combined_lesson_without_items_offers_the_way_back()
    {
        // The document says that the lesson is combined but lists no items. The player must answer
        // with a dialog whose single button leads back to the menu.
        File.WriteAllText($"{lessons}/lessons/40.json", """{ "error": 0, "data": { "id": 40, "is_combination": true } }""");
        LessonCatalog.Open(new LessonEntry("40", IsCombined: true));
        Child.Find("DialogPanel/View/Only");
        Child.Wait(0.5f);
        Child.Tap("DialogPanel/View/Only");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }
}
