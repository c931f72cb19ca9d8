/*
 * Plays lessons as a teacher sees them and, in the last test, in the institution edition. For a
 * teacher the film halts at moments of the lesson, the event list marks the row it stands at, and
 * a press of play moves on. The role or edition is set before the lesson is opened, then the test
 * edits the lesson's JSON through Open or OpenMarked and drives the bars and the list by taps.
 * Results are read from the clock, the marked row and the journal of requests.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using Games;
using SampleService;
using StageEngine;
using Xunit;

namespace Lessons;

public sealed partial class LessonPlayTests
{
    /// <summary>
    /// Single throws when no row or more than one has an active image, so a read also checks that
    /// exactly one row is marked. The result is the name of that row, such as "Row2".
    /// </summary>
    string CurrentRow =>
        Child.Find("EventNodeScroll/scrollRect/mask/content").getChildren().Single(row => row.getChildByName("Image").Active).Name;

    [Fact]
    public void For_a_teacher_the_list_follows_the_lesson_a_row_jumps_and_no_gate_holds()
    {
        LessonCatalog.BecomeTeacher();
        // The space at the end has to be trimmed: the opened address is expected to hold
        // "/pages/guide?", with the query directly behind the path.
        Open("41", lesson => lesson["materials"][0]["pre_guide_url"] = "${base}/pages/guide ");
        Child.Wait(2);
        // Two seconds have passed, yet the clock stands near 1000 because the film has halted at
        // the first row. After the press of play, five more seconds only take it to 4000.
        Assert.Equal(1000, Clock, 40f);
        Assert.Equal("Row0", CurrentRow);
        Assert.False(Child.Sees("TipsText") || Child.Sees("ExampleObj"));
        Child.Tap("bottomNode/playButton");
        Child.Find("TipsText");
        Child.Wait(5);
        Assert.Equal(4000, Clock, 40f);
        Assert.Equal("Row2", CurrentRow);

        ShowBars();
        // Without a browser of its own the program hands the guide page to the system's.
        string opened = null;
        Platform.AddressOpener = address => opened = address;
        Child.Tap("ExampleObj");
        Child.Wait(0.1f);
        Assert.Contains("/pages/guide?", opened);
        Child.Tap("EvaluateObj");
        Child.Wait(0.5f);
        Child.Tap("ORGEvaluatePanel/View/Rhythm/Star2");
        Child.Find("Rhythm/Star2/Full");
        room.TakePicture("evaluation");
        Child.Tap("ORGEvaluatePanel/View/Save");
        Child.Wait(3);

        Child.Tap("scrollRect/arrow");
        Child.Wait(0.6f);
        room.TakePicture("teacher");
        // The second one also stands among the materials, without a name.
        Assert.Equal(("标题", "图片"), (Child.Read("content/Row0/title"), Child.Read("content/Row2/title")));
        Child.Tap("content/Row12");
        // Taps are blocked for a while.
        Child.Tap("content/Row0");
        Child.Wait(1);
        Assert.Equal(16000, Clock, 40f);
        Assert.Equal("Row12", CurrentRow);
        MoveTo(23000);
        Child.Wait(4);
        // Two failures come before an answer of 200, so this passes only if the times are sent
        // again without another tap.
        room.Service.Faults.Next("update_class_data", Fault.Status(500), 2);
        Child.Tap("bottomNode/playButton");
        Child.Find("LiveLessonCompletePanel/View/Back");
        Child.Wait(0.5f);
        room.TakePicture("end with open practices");
        Child.WaitUntil(() => room.Journal.For("update_class_data").Any(times => times.Status == 200), "times that get through", 60);
        Assert.Equal("1", room.Journal.For("update_class_data")[^1]["class_id"]);
        Child.Tap("LiveLessonCompletePanel/View/Back");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        // Taught to the end, the lesson still counts no progress.
        Assert.Equal(0, LessonCatalog.ProgressOf("41"));
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void The_list_of_a_combined_lesson_names_its_moments()
    {
        LessonCatalog.BecomeTeacher();
        OpenCombined();
        Assert.Equal("快还是慢", Child.Find("EventNodeScroll/scrollRect/mask/content")
            .getChildren()[0].getChildByName("title").GetInChildren<Text>().Value);
        Leave();
    }

    /// <summary>
    /// Resource types; each gets the id type + 100, so 9 becomes 109. The position here is also the
    /// row: marks[1] is "Row1".
    /// </summary>
    static readonly int[] marks = [0, 9, 11, 16, 27];

    /// <summary>Some resources only mark a moment: a text, a marker, a branch, free practice, a guided game.</summary>
    void OpenMarked(string id)
    {
        IEnumerable<string> resources = marks.Select(type => $$"""{ "id": {{type + 100}}, "type": {{type}}, "name": "{{type}}" }""");
        IEnumerable<string> events = marks.Select(type => $$"""{ "time": 1000, "type": 1, "resourceId": {{type + 100}} }""");
        string document = $$"""
            { "resources": [{{string.Join(',', resources)}}],
              "events": [{{string.Join(',', events)}}, { "time": 15000, "type": 2, "resourceId": 100 }] }
            """;
        Open(id, lesson => lesson["event_data"] = JsonNode.Parse(document));
    }

    [Fact]
    public void A_marked_moment_waits_for_the_teacher_and_passes_unseen_for_a_child()
    {
        OpenMarked("58");
        // Cleared only after opening, so that just the requests of the playing film are counted.
        room.Journal.Clear();
        Until(7000);
        Assert.False(Child.Sees("Quiz") || Child.Sees("ScrollText") || Child.Sees("LessonCompleteNewPanel2"));
        Assert.Empty(room.Journal.For("play_score"));
        Leave();

        LessonCatalog.BecomeTeacher();
        OpenMarked("59");
        for (int i = 0; i < marks.Length; i++)
        {
            // These moments share the time 1000, so a stop is told from the next by its row and
            // not by the clock.
            Child.WaitUntil(() => !IsFilmRunning, "moment " + i);
            Assert.Equal("Row" + i, CurrentRow);
            ShowBars();
            Child.Tap("bottomNode/playButton");
            Child.Wait(0.2f);
        }
        Leave();
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void In_an_institution_a_paused_game_goes_on_by_the_button_of_the_bar()
    {
        ApplicationData.Instance.appType = Appersion.InstitutionEdition;
        Open("51", lesson => lesson["study_status"] = "completed");
        // A completed lesson lets the slider pass the quiz at 12000; this lands 100 ms before the
        // puzzle at 16000.
        MoveTo(15900);
        Child.Tap("bottomNode/playButton");
        SeePractice("Puzzle0");
        Child.Tap("GamePause");
        Child.Wait(1);
        room.TakePicture("paused game of an institution");
        Assert.Equal(Child.PlaceOf(Child.Find("bottomNode/playButton")).x, Child.PlaceOf(Child.Find("GamePlay")).x, 1f);
        Child.Tap("GamePlay");
        Child.Wait(1);
        Assert.True(Child.Sees("GamePause"));
        // As the lesson is already completed, no question has to be answered on the way to the
        // menu.
        Player.OnBackButton();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }
}
