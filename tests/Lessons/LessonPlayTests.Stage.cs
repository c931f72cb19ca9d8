using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using Games;
using SampleService;
using StageEngine;
using Xunit;

namespace Lessons;

// What runs, and what the bars and buttons say about it.
public sealed partial class LessonPlayTests
{
    /// <summary>As quickly as a child does it, who does not wait for the button to arrive.</summary>
    void TapTwice(string button)
    {
        Vector2 place = Child.PlaceOf(Child.Find(button));
        foreach (TouchPhase phase in (TouchPhase[])[TouchPhase.Began, TouchPhase.Ended, TouchPhase.Began, TouchPhase.Ended])
        {
            Touches.Feed(0, place, phase);
            Child.Wait(0.06f);
        }
    }

    /// <summary>The clock of the puzzle runs exactly while the large button offers to stop it.</summary>
    void SeePuzzle(bool isRunning, string after)
    {
        Child.Wait(0.8f);
        string before = Child.Read("Top/Time");
        Child.Wait(1.1f);
        room.TakePicture($"puzzle, {after}");
        Assert.Equal(
            (after, isRunning, isRunning, !isRunning, !isRunning),
            (after, Child.Read("Top/Time") != before, Child.Sees("GamePause"), Child.Sees("GamePlay"), Child.Sees("controlContentNode")));
    }

    [Theory, InlineData("96"), InlineData("10")]
    public void The_large_button_over_a_game_shows_what_a_tap_on_it_does(string id)
    {
        if (id == "10")
        {
            OpenBlocks();
            Child.Wait(1);
            for (int i = 0; i < 3; i++) TapBar("ffBtn");
        }
        else
        {
            OpenWith(id, [[1000, 12, 7, 1]], change: UsePuzzle);
        }
        SeePractice("Puzzle0");
        SeePuzzle(true, "begun");
        TapTwice("GamePause");
        SeePuzzle(false, "two taps on pause");
        Child.Tap("bottomNode/playButton");
        SeePuzzle(true, "play in the bar");
        Child.Tap("GamePause");
        Child.Wait(1);
        TapTwice("GamePlay");
        SeePuzzle(true, "two taps on play");
        Child.Tap("GamePause");
        Child.Wait(1);
        Child.Tap("topNode/backButtonn");
        Child.Wait(0.5f);
        Child.Tap("CourseNotCompleteTipPanel/View/Right");
        SeePuzzle(true, "stayed");
        room.Minimise();
        SeePuzzle(false, "minimised");
        Child.Tap("GamePlay");
        SeePuzzle(true, "played on");
        Child.Tap("GamePause");
        Leave();
    }

    [Fact]
    public void The_arrow_above_a_result_asks_as_it_does_in_the_game_and_who_stays_is_back_at_the_result()
    {
        const string arrow = "LessonCompleteNewPanel2/Leave", question = "CourseNotCompleteTipPanel/View/";
        OpenWith("99", [[1000, 12, 7, 1], [500, 12, 6, 1]], change: UsePuzzle);
        Lose();
        TapTwice(arrow);
        Child.Find(question + "Right");
        room.TakePicture("question above a result");
        room.Minimise();
        Child.Tap(question + "Right");
        Child.Wait(0.5f);
        Child.Tap(Panel + "Again");
        SeePuzzle(true, "again");

        // What was lost is played again next time, what was won is not.
        Lose();
        LeaveAndComeBack();
        SeePractice("Puzzle0");
        SolvePuzzle();
        SeePractice("Quiz/Panel/Options/Option2");
        Child.Tap("Quiz/Panel/Options/Option2");
        LeaveAndComeBack();
        Until(2500);
        Leave();

        void Lose()
        {
            SeePractice("Puzzle0");
            Child.Wait(122);
        }

        void LeaveAndComeBack()
        {
            Child.Find(arrow);
            Child.Wait(0.5f);
            Child.Tap(arrow);
            Child.Wait(0.5f);
            Child.Tap(question + "Left");
            Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
            LessonCatalog.Open(new LessonEntry("99", Type: 1), true);
            Child.WaitUntil(() => Player != null && Clock > 0, "running lesson");
        }
    }

    [Theory]
    [InlineData(2, "NewResultRankPanel/View/Buttons/Again"), InlineData(8, "NewResultRankPanel/View/Buttons/Again")]
    [InlineData(6, Panel + "Again")]
    public void A_practice_that_begins_anew_runs_whatever_paused_the_lesson_behind_its_result(int practice, string again)
    {
        OpenWith($"{900 + practice}", [[1000, 12, practice, 3]],
            change: document => document["events"][0]["ruleArr"] = new JsonArray(1, 2, 3));
        SeePractice(practice switch { 2 => "StavePraticeLayer", 6 => "Quiz/Panel/Options/Option2", _ => "BranchTimelineLayer" });
        if (practice == 6) Child.Tap("Quiz/Panel/Options/Option2");
        Child.WaitUntil(() => Child.Sees(again), "result", 60);
        room.Minimise();
        Child.Tap(again);
        Child.Wait(4);
        room.TakePicture($"again {practice}");
        Assert.False(Child.Sees("controlContentNode"));
        Player.seekTo(500, false, false);
        Child.Wait(0.1f);
        Leave();
    }

    [Theory, InlineData(2), InlineData(8), InlineData(14)]
    public void Who_closes_the_result_of_a_score_is_back_at_a_paused_practice(int practice)
    {
        OpenWith($"{930 + practice}", [[1000, 12, practice, 3]], change: document =>
        {
            document["events"][0]["ruleArr"] = new JsonArray(1, 2, 3);
            document["resources"][13]["type"] = 25;
        });
        CloseResult();
        Child.Tap("bottomNode/playButton");
        CloseResult();
        Child.Tap("topNode/backButtonn");
        Child.Wait(0.5f);
        Child.Tap("CourseNotCompleteTipPanel/View/Left");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");

        void CloseResult()
        {
            Child.WaitUntil(() => Child.Sees("NewResultRankPanel"), "result", 60);
            Child.Wait(0.5f);
            Child.Tap("NewResultRankPanel/View/Close");
            Child.Wait(4);
            room.TakePicture($"closed {practice}");
        }
    }

    [Fact]
    public void The_next_round_of_chords_is_heard_whatever_paused_the_lesson_behind_the_result_of_the_last()
    {
        OpenWith("920", [[1000, 12, 9, 3]], change: document => document["events"][0]["ruleArr"] = new JsonArray(1, 4));
        SeePractice("ChordPractice");
        Action[] pauses = [() => { }, () => room.Minimise(), StayAfterArrow];
        foreach (Action pause in pauses)
        {
            PlayRound();
            pause();
            room.TakePicture("chords");
            Child.Tap(Panel + "Next");
            Child.Wait(4);
            room.TakePicture("chords next");
            Assert.False(Child.Sees("controlContentNode"));
        }
        PlayRound();
        GoOn();
        Until(2000);
        Leave();

        void PlayRound()
        {
            Child.Wait(1);
            Child.Strum("3 0 0 0");
            Child.WaitUntil(() => Child.Sees("LessonCompleteNewPanel2"), "result", 10);
            Child.Hush();
            Child.Wait(1);
        }

        void StayAfterArrow()
        {
            Child.Tap("LessonCompleteNewPanel2/Leave");
            room.Minimise();
            Child.Tap("CourseNotCompleteTipPanel/View/Right");
            Child.Wait(0.5f);
        }
    }

    [Theory, InlineData(6, Panel + "Again"), InlineData(8, "NewResultRankPanel/View/Buttons/Again")]
    public void A_result_that_comes_while_the_child_is_asked_takes_the_place_of_the_question(int practice, string again)
    {
        OpenWith($"{910 + practice}", [[1000, 12, practice, 3]]);
        SeePractice(practice == 6 ? "Quiz/Panel/Options/Option2" : "BranchTimelineLayer");
        room.Journal.Clear();
        foreach (string call in (string[])["quillo_currency", "play_score"]) room.Service.Faults.Next(call, Fault.Status(500), 100);
        if (practice == 6) Child.Tap("Quiz/Panel/Options/Option2");
        Child.WaitUntil(() => room.Journal.For("play_score").Length > 0, "result on its way", 60);
        Player.OnBackButton();
        Child.Find("CourseNotCompleteTipPanel");
        Child.WaitUntil(() => Child.Sees(again), "result");
        Child.Wait(0.5f);
        room.TakePicture($"result after the question {practice}");
        Assert.False(Child.Sees("CourseNotCompleteTipPanel"));
        Child.Tap(again);
        Child.Wait(4);
        Assert.False(Child.Sees("controlContentNode"));
        Player.seekTo(500, false, false);
        Child.Wait(0.1f);
        room.Service.Faults.Clear();
        Leave();
    }

    static void UsePuzzle(JsonNode document)
    {
        string lesson = File.ReadAllText(Path.Combine(PackagedContent.Root, "tests", "Lessons", "lesson.json"));
        document["resources"][6]["data"] = JsonNode.Parse(lesson)["data"]["event_data"]["resources"][5]["data"].DeepClone();
    }

    [Fact]
    public void The_film_that_introduces_a_game_is_paused_by_the_large_button_and_a_game_that_opens_behind_another_window_waits()
    {
        OpenWith("97", [[1000, 12, 7, 1], [6000, 12, 7, 11]], change: UsePuzzle);
        SeePractice("Puzzle0");
        Child.Wait(0.5f);
        foreach (bool isRunning in (bool[])[false, true, false])
        {
            Child.Tap(isRunning ? "GamePlay" : "GamePause");
            Child.Wait(1);
            float before = Clock;
            Child.Wait(0.5f);
            room.TakePicture("introduction " + isRunning);
            Assert.Equal((isRunning, isRunning), (Clock > before, Child.Sees("GamePause")));
        }
        Child.Tap("GamePlay");
        Until(6900);
        Child.WaitUntil(() => !IsFilmRunning, "game");
        SeePuzzle(true, "introduced");

        Player.seekTo(900, true, false);
        Child.Find("Puzzle0");
        room.Minimise();
        Child.Wait(2);
        Assert.False(IsFilmRunning);
        Assert.True(Child.Sees("GamePlay"));
        Leave();
    }

    [Fact]
    public void A_game_without_the_large_buttons_rests_after_another_window_too_and_goes_on_by_the_bar()
    {
        OpenWith("91", [[1000, 12, 7, 1]], change: document =>
        {
            JsonNode game = document["resources"][6];
            (game["sub_type"], game["data"]["url"]["game_type"]) = (118, 118);
            game["data"]["url"]["game_group"]["game_data"] = JsonNode.Parse("""[{ "material_data": [{}] }]""");
        });
        SeePractice("TimeRing");
        Child.WaitUntil(() => AudioManager.Instance.isPlaying, "words");
        room.Minimise();
        Assert.False(AudioManager.Instance.isPlaying);
        Child.Tap("bottomNode/playButton");
        Assert.True(AudioManager.Instance.isPlaying, "The words that were cut short are not said again.");

        Image time = Child.Find("TimeRing").Get<Image>();
        Child.WaitUntil(() => time.FillAmount < 1, "turn", 60);
        room.Minimise();
        float left = time.FillAmount;
        Child.Wait(12);
        room.TakePicture("fireworms that wait");
        Assert.Equal(left, time.FillAmount);
        Child.Tap("bottomNode/playButton");
        Child.Sing(200);
        Child.WaitUntil(() => Child.Sees("Worm1/Halo"), "fireworm that hears the child", 2);
        Child.Hush();
        LeaveByArrow();
    }

    /// <summary>Of a game that hides the large buttons.</summary>
    void LeaveByArrow()
    {
        Child.Tap("GameBackButton");
        Child.Wait(0.5f);
        Child.Tap("CourseNotCompleteTipPanel/View/Left");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Theory, InlineData(73, "PlayButton"), InlineData(132, "PauseButton"), InlineData(138, "SwitchInstrumentBtn")]
    public void A_game_that_goes_on_by_its_own_button_rests_again_behind_the_next_window(int type, string button)
    {
        OpenWith("90", [[1000, 12, 7, 1]], change: events => PutGame(events, type));
        LittleGameBase game = null;
        Child.WaitUntil(() => (game = LittleGameBase.GetCurrGame(type)) is { IsPaused: false }, "game");
        Child.Wait(2);
        room.Minimise();
        Assert.True(game.IsPaused);
        room.TakePicture($"{type} after another window");
        Child.Tap(button);
        Child.Wait(1);
        room.TakePicture($"{type} gone on with");
        Assert.False(game.IsPaused || Child.Sees("controlContentNode"));
        room.SwitchWindow();
        Assert.True(game.IsPaused);
        LeaveByArrow();
    }

    /// <summary>One film, several of them, and blocks.</summary>
    [Theory, InlineData("1"), InlineData("6"), InlineData("10")]
    public void A_lesson_that_opens_behind_another_window_waits_for_the_child(string id)
    {
        LessonCatalog.Open(id);
        room.SwitchWindow(() =>
        {
            Child.Wait(10);
            Assert.True(Player != null && Clock < 100);
        });
    }

    [Fact]
    public void A_film_that_stands_after_another_window_says_how_to_go_on_and_bars_leave_by_themselves()
    {
        OpenWith("98", [[20000, 1, 4]]);
        Until(5000);
        Assert.False(Child.Sees("controlContentNode"));
        room.Minimise();
        Child.Wait(5);
        room.TakePicture("film after another window");
        Assert.False(IsFilmRunning);
        Child.Tap("bottomNode/playButton");
        Child.Wait(4);
        Assert.False(Child.Sees("controlContentNode"));
        Child.Tap("videoContentNode");
        Assert.True(Child.Sees("controlContentNode"));
        Child.Wait(4);
        Assert.True(IsFilmRunning);
        Assert.False(Child.Sees("controlContentNode"));
        Leave();
    }
}
