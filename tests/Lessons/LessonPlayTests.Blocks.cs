/*
 * Plays lesson 10 in the block player and moves through it by button, dot and slider, comparing
 * the block's id, the state of the film and the clock after each move. The blocks follow each
 * other as 1001, 1002, 1003, 1005 and 1004. Clock counts the milliseconds of the current film,
 * while the slider spans both films together. OpenBlocks comes first in the tests that play, since
 * it sets the film lengths and waits until the clock runs. Some tests leave and open the lesson
 * again with isResumed, which relies on the progress kept from the visit before. The final two
 * look at grading and at failed answers.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using Games;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Lessons;

// The sample lesson of blocks: a video of 13 seconds, a picture with voice, a puzzle, further material and a video of 12 seconds.
public sealed partial class LessonPlayTests
{
    const string Bar = "bottomNode/";

    static int Block => SceneObject.FindComponent<BITMediaBlockPlayer>().GetCurRes().id;
    static bool IsFilmRunning => Player.Object.GetInChildren<MediaPlayer>(true).IsPlaying;

    void OpenBlocks()
    {
        // Blank films stand in for the real ones, 13 seconds for the path with "loud" and 12 for
        // the other, which makes the 25 seconds that the bar shows. The journal is emptied before
        // the lesson opens, so that requests found later belong to this visit.
        VideoPlayer.BlankLength = path => path.Contains("loud") ? 13 : 12;
        room.Journal.Clear();
        LessonCatalog.Open("10");
        Child.WaitUntil(() => Player != null && Clock > 0, "running lesson");
    }

    /// <summary>The game's sample takes the place of the puzzle.</summary>
    void OpenBlockOf(int type)
    {
        // The packaged lesson stays as it is: the changed copy goes to the test's own lessons
        // folder. It must be written before OpenBlocks loads the lesson. Of the three steps
        // forward the first still ends in the first film, the second at the picture and the third
        // at the replaced block.
        JsonNode lesson = JsonNode.Parse(File.ReadAllText(Platform.PackagedFolder + "/lessons/10.json"));
        lesson["data"]["materials"][2] = SampleOf(type);
        File.WriteAllText($"{lessons}/lessons/10.json", lesson.ToJsonString());
        OpenBlocks();
        Child.Wait(1);
        for (int i = 0; i < 3; i++) TapBar("ffBtn");
    }

    /// <summary>
    /// Stepping back must take the game's back button away; stepping forward then returns to the
    /// game's block.
    /// </summary>
    void StepAwayAndBack()
    {
        Player.doPause();
        Child.Wait(0.1f);
        TapBar("rewBtn");
        Assert.False(Child.Sees("GameBackButton"));
        TapBar("ffBtn");
    }

    void AskAndStay()
    {
        Child.Tap("topNode/backButtonn");
        Child.Wait(0.5f);
        Child.Tap("CourseNotCompleteTipPanel/View/Right");
        Child.Wait(0.5f);
    }

    void TapBar(string button)
    {
        // The bars hide by themselves, so a hidden button is first brought back by a tap on
        // GamePause, if a game shows it, or else on the video.
        if (!Child.Sees(Bar + button)) Child.Tap(Child.Sees("GamePause") ? "GamePause" : "videoContentNode");
        Child.Tap(Bar + button);
    }

    [Fact]
    public void A_lesson_of_blocks_is_played_to_its_end_panel_and_counts()
    {
        OpenBlocks();
        Assert.Equal("/00:25", Child.Read(Bar + "allTime"));
        // The display must show the very player that sits under the lesson's player, not a second
        // one.
        Assert.Same(Player.Object.GetInChildren<MediaPlayer>(), Child.Find("VideoDisplayUI").Get<VideoDisplay>().Player);
        Child.WaitUntil(() => !IsFilmRunning, "end of the first video", 20);
        Child.Wait(1);
        Assert.Equal(1001, Block);
        room.TakePicture("blocks-video");
        TapBar("playButton");
        Child.Tap("AudioBtn");
        // Playing the voice has stored its file in the folder of lesson 10.
        Assert.True(File.Exists(LessonUtil.URLtoLessonPath(((BITMediaBlockPlayer)Player).GetCurRes().audioUrl, "10", false)));
        Child.Wait(1);
        room.TakePicture("blocks-picture");
        // The bars hide a part of it until a tap.
        foreach (bool isBare in (bool[])[true, false])
        {
            // The first double tap hides the bars and the second brings them back, so isBare is
            // true and then false.
            TapTwice("BITImage");
            Child.Wait(0.5f);
            room.TakePicture($"blocks-picture {isBare}");
            Assert.Equal(isBare, !Child.Sees("controlContentNode"));
        }
        TapBar("playButton");
        SolvePuzzle();
        TapBar("playButton");
        SeePractice("ExpandItem2");
        ShowPracticeBars();
        Assert.True(Child.Sees("topNode/backButtonn"));
        Child.WaitUntil(() => !Child.Sees("controlContentNode"), "end of the bars");
        Child.Wait(0.5f);
        room.TakePicture("blocks-cards");
        Child.Tap("ExpandItem0");
        Child.WaitUntil(() => Child.Find("BITExpand/Picture").Get<Image>().Sprite != null, "picture");
        Child.Tap("BITExpand/Close");
        Child.Tap("ExpandItem1");
        Child.WaitUntil(() => AudioManager.Instance.isPlaying, "further sound");
        Child.Tap("ExpandItem2");
        // Opening the further film must silence the further sound that was still playing.
        Assert.False(AudioManager.Instance.isPlaying);
        var further = Child.Find("BITExpand/Film").Get<MediaPlayer>();
        Child.WaitUntil(() => further.IsPlaying, "further video");
        room.TakePicture("blocks-further");
        TapBar("ffBtn");
        // Stepping on to the next block also stops the further film.
        Assert.False(further.IsPlaying);
        // The limit on the clock shows that the second film starts from its beginning.
        Child.WaitUntil(() => Block == 1004 && IsFilmRunning && Clock < 1000, "second video", 20);
        Child.WaitUntil(() => !IsFilmRunning, "end of the second video", 20);
        Assert.Equal(1, Slider.Value, 0.01f);
        Assert.Equal("00:25", Child.Read(Bar + "playTime"));
        TapBar("playButton");
        GoOn();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        // The lesson is reported as complete after its end panel has been left for the menu.
        Assert.Contains("GET students/complete_lesson/10", Heard());
        Assert.Equal(1, LessonCatalog.ProgressOf("10"));
    }

    /// <summary>The puzzle, or the cards as the last block.</summary>
    [Theory, InlineData(1003, "Puzzle0"), InlineData(1005, "ExpandItem2")]
    public void Who_leaves_a_lesson_of_blocks_in_a_practice_goes_on_with_it(int block, string node)
    {
        JsonNode lesson = JsonNode.Parse(File.ReadAllText(Platform.PackagedFolder + "/lessons/10.json"));
        // Without the second film, at index 4, the cards of block 1005 become the last block.
        lesson["data"]["materials"].AsArray().RemoveAt(4);
        File.WriteAllText($"{lessons}/lessons/10.json", lesson.ToJsonString());
        OpenBlocks();
        // Until the list has left.
        for (; Block != block; Child.Wait(4)) TapBar("ffBtn");
        SeePractice(node);
        Player.doPause();
        Child.Wait(0.1f);
        Leave();
        // The lesson is opened anew, so the block asserted below can only come from the saved
        // progress.
        LessonCatalog.Open("10", isResumed: true);
        SeePractice(node);
        Assert.Equal(block, Block);
        if (block == 1003)
        {
            // The picture before it was seen on the visit before.
            SolvePuzzle();
            Assert.Contains("GET students/complete_lesson/10", Heard());
        }
        Player.doPause();
        Child.Wait(0.1f);
        Leave();
    }

    [Fact]
    public void A_lesson_of_blocks_is_stepped_both_ways()
    {
        OpenBlocks();
        Child.Wait(3);
        TapBar("rewBtn");
        Assert.InRange(Slider.Value, 0, 0.02f);
        (string Button, int Block, bool Runs)[] steps =
        [
            ("ffBtn", 1001, true), ("ffBtn", 1002, false), ("ffBtn", 1003, false), ("ffBtn", 1005, false), ("ffBtn", 1004, true),
            ("rewBtn", 1005, false), ("rewBtn", 1003, false), ("rewBtn", 1002, false), ("rewBtn", 1001, true),
        ];
        foreach ((string button, int block, bool runs) in steps)
        {
            TapBar(button);
            // The practices get 2 seconds to show their layer; films and the picture need less.
            Child.Wait(block is 1003 or 1005 ? 2 : 0.5f);
            // Who stays is back at the picture.
            if (block == 1002) AskAndStay();
            Assert.Equal((block, runs, block == 1002), (Block, IsFilmRunning, Child.Sees("AudioBtn")));
            Assert.Equal(block is 1003 or 1005, Child.Sees("BranchTimelineLayer"));
        }
        // The step back from the picture lands about 3 seconds into the first film, and the wait
        // of 0.5 seconds adds to that, so the clock is near 3500.
        Assert.InRange(Clock, 3000, 4500);
        TapBar("speedButton");
        Assert.False(IsFilmRunning);
        room.TakePicture("blocks-speed");
        Child.Find("SpeedSlider").Get<Slider>().Value = 2;
        TapBar("playButton");
        float before = Clock;
        Child.Wait(1);
        // At double speed, one second of waiting moves the clock by about 2000 milliseconds.
        Assert.Equal(2000, Clock - before, 200f);
    }

    [Fact]
    public void A_lesson_of_blocks_follows_dots_and_slider_and_leads_on_to_the_next_lesson_and_the_diploma()
    {
        OpenBlocks();
        Child.Wait(3);
        TapBar("playButton");
        Child.Tap("EventNodeContent/1");
        Assert.Equal((1002, true), (Block, Child.Sees("AudioBtn")));
        Slider.Value = 0.95f;
        TapBar("playButton");
        Child.WaitUntil(() => IsFilmRunning, "second video");
        Assert.Equal((1004, false), (Block, Child.Sees("BITImage")));
        // 0.95 of the 25 seconds is 23.75, and without the 13 of the first film 10.75 seconds
        // remain, so the clock stands near 10750.
        Assert.InRange(Clock, 10000, 11000);

        if (!Child.Sees("controlContentNode")) Child.Tap("videoContentNode");
        Child.Tap("topNode/backButtonn");
        Child.Wait(0.5f);
        Child.Tap("CourseNotCompleteTipPanel/View/Left");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        LessonCatalog.Open("10", isResumed: true);
        Child.WaitUntil(() => Player != null && IsFilmRunning, "running lesson");
        Assert.Equal(1004, Block);
        Assert.InRange(Clock, 9000, 11000);

        foreach (string tuner in (string[])["PelloranTunerScene", "VADUzaruVover"])
        {
            // The edition decides which tuner the button opens, so it is set before each click and
            // put back after the loop.
            ApplicationData.Instance.appType = tuner == "VADUzaruVover" ? Appersion.TeachingEdition : Appersion.StandardEdition;
            Player.OnTunerButtonClick();
            Child.Wait(0.5f);
            room.TakePicture("blocks-" + tuner);
            Child.Tap(tuner + "(Clone)/Back");
            Child.WaitUntil(() => Child.Sees("VideoDisplayUI"), "lesson");
        }
        ApplicationData.Instance.appType = Appersion.StandardEdition;
        // Coming back from a tuner leaves the film paused near the place where it was left.
        Assert.False(IsFilmRunning);
        Assert.InRange(Clock, 10000, 12000);

        var first = (BITMediaBlockPlayer)Player;
        // Lesson 10 is named as its own successor, so the same sample serves as the next lesson.
        LessonData.Instance.next_lesson_id = "10";
        // Over a mobile connection the learner decides.
        Platform.Network = NetworkKind.Carrier;
        foreach (string button in (string[])["Left", "Right"])
        {
            // Left declines and must leave the player alive, which this check proves on the second
            // round; Right then goes on.
            Assert.True(first != null);
            first.goNextLessonCallback();
            Child.Wait(0.5f);
            Child.Tap("DialogPanel/View/" + button);
            Child.Wait(0.5f);
        }
        Platform.Network = NetworkKind.Local;
        // The variable is not assigned again, so it equals null only through the engine's own
        // comparison, once the old player is destroyed.
        Child.WaitUntil(() => first == null && Player != null && Clock > 0, "next lesson");
        ((BITMediaBlockPlayer)Player).goOpenDiplomaCallback();
        Child.Find("DiplomaPanel");
        room.TakePicture("blocks-diploma");
        PanelManager.ClosePanel("DiplomaPanel");
    }

    /// <summary>A block without a rule has three zeros for one.</summary>
    [Fact]
    public void A_practice_that_asks_for_no_grade_does_not_speak_of_one()
    {
        CSNotation.HeldPractice held = new();
        held.Take([0, 0, 0]);
        // ResultData is shared, so a tip from an earlier test is cleared before the check that
        // none is written.
        ResultData.Instance.tipstr = "";
        held.Count(new CSNotation.PracticeGrade());
        Assert.Equal((true, ""), (held.practicePassed, ResultData.Instance.tipstr));
    }

    const string LeaveByButton = "topNode/backButtonn CourseNotCompleteTipPanel/View/Left";

    /// <summary>
    /// The first three rows, a failed status, a reported error and a page that is not JSON, end in
    /// a dialog with a single button. The last two get a valid answer without content and have to
    /// leave by the back button.
    /// </summary>
    [Theory]
    [InlineData("BITMediaBlockPlayer", "", "DialogPanel/View/Only")]
    [InlineData("BITMediaBlockPlayer", """{"error":1,"msg":"服务器忙"}""", "DialogPanel/View/Only")]
    [InlineData("BITMediaBlockPlayer", "<html>Welcome</html>", "DialogPanel/View/Only")]
    [InlineData("BITMediaBlockPlayer", """{"error":0,"data":{"materials":[]}}""", LeaveByButton)]
    [InlineData("BITPlayer", """{"error":0,"data":{"video_url":""}}""", LeaveByButton)]
    public void A_player_that_gets_no_lesson_says_so_once_and_leads_back(string player, string answer, string buttons)
    {
        // The shared LessonData may still hold the text of an earlier lesson, which must not take
        // the place of the missing answer.
        LessonData.Instance.responseTextStr = "";
        room.Service.Faults.Next("lessons/10", answer == "" ? Fault.Status(500) : Fault.Body(answer), -1);
        CSceneManager.Open(player, "mode=play&lessonId=10");
        foreach (string button in buttons.Split(' '))
        {
            Child.Find(button);
            Child.Wait(0.5f);
            // Checked before each tap, so a general message on top of the player's own would fail
            // the test.
            Assert.DoesNotContain(SceneObject.FindComponents<Text>(), text => text.Value == APIRequest.TryLater);
            Child.Tap(button);
        }
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        room.Service.Faults.Clear();
    }
}
