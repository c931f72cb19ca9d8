/*
 * Takes the tab strip through its main uses: passages, recorded homework, repeated runs, the
 * stand-alone scene and a lesson with its practice. The tests open a place, wait until the strip
 * runs, act as the child, and then compare play time, pictures, films and the posts in the
 * service's journal. The helpers below wait on the strip's state instead of fixed times where they
 * can. Faults provoked on purpose are cleared before the closing checks, so only unexpected ones
 * count there.
 */
using CSAppScripts;
using CSGames;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Tests.Recording;
using Xunit;

namespace Games;

/// <summary>The tab strip in all its places: a game with passages and recordings, its own scene, and a lesson.</summary>
[Collection("stage")]
public sealed partial class FishTests(Classroom room) : RecordingRoom(room)
{
    const string Rank = "NewUIResultRankPanel/View/";

    /// <summary>
    /// Looked up anew at each use, because a lesson replaces the strip with another one and at
    /// times has none.
    /// </summary>
    static FishStrip Strip => CursorFishGame.Strip;

    void UntilRunning() => Child.WaitUntil(() => Strip != null && Strip.isRun, "running strip");
    /// <summary>
    /// Needs a strip that is already there, as it has no null check. Called before the run has
    /// begun it would return at once, so UntilRunning comes first.
    /// </summary>
    void UntilStopped() => Child.WaitUntil(() => !Strip.isRun, "end of the run", 40);

    /// <summary>Waits until the first note is asked for, and gives its beat.</summary>
    int FirstNote()
    {
        UntilRunning();
        // The collision index is one ahead of the beat being asked for, hence the minus one. A
        // beat counts only when one of its notes is visible, so beats without a visible note are
        // passed over.
        Child.WaitUntil(() => Strip.BeatNode(Strip.collisionIndex - 1) is { } beat
            && beat.getChildren().Exists(note => note.ActiveInScene), "first note");
        return Strip.collisionIndex - 1;
    }

    [Fact]
    public void A_passage_is_played_alone_with_its_film_in_step_and_has_no_result()
    {
        Open(47, "小鱼分段练");
        int asked = FirstNote();
        Child.Tap("SegmentParent/segment1");
        // The passage is changed while the first note is still being judged, and that late
        // judgement must not mark the note.
        AssertUnjudged(asked);

        Child.Tap("SegmentParent/segment2");
        Child.Wait(1.5f);
        Assert.Equal("2", Child.Read("FIshShowTimeBG"));
        UntilRunning();
        // The second passage runs from 12 to 21.6 seconds. Starting it again with PlayCtrl must
        // lead back to 12, not to the beginning of the piece.
        Assert.Equal(12, Strip.curPlayTime, 0.1);
        Child.Wait(3);
        Room.TakePicture("fish passage");
        // The film counts in milliseconds and the strip in seconds; they may be 0.2 seconds apart.
        Assert.Equal(Strip.curPlayTime, SceneObject.FindComponent<MediaPlayer>().CurrentTimeMs / 1000, 0.2);
        UntilStopped();
        Assert.Equal(21.6, Strip.curPlayTime, 0.1);
        Child.Wait(3);
        Assert.Empty(Room.Journal.For(ResultCall));
        Child.Tap("PlayCtrl");
        UntilRunning();
        Assert.Equal(12, Strip.curPlayTime, 0.1);

        Child.Tap("SegmentParent/segment0");
        UntilRunning();
        Assert.Equal(0, Strip.curPlayTime, 0.1);
        Leave();
    }

    [Fact]
    public void Recorded_homework_outlasts_a_failed_upload_and_is_handed_in_once()
    {
        const string Submit = "btns/Btn_SubmitB";
        Open(47, "小鱼交作业");
        Press("RecordTipPanel/View/Right");
        UntilRunning();
        Child.Wait(4);
        Room.TakePicture("fish recorded");
        WaitFor(Submit);
        Room.TakePicture("fish preview");
        Assert.True(new Film(Assert.Single(Films)).Sound().Max() > 0.02f, "The music is missing.");

        // The first try gets an error instead of an upload token, so nothing may be handed in. The
        // recording has to survive for the second press.
        Room.Service.Faults.Next("play_score_upload_token", Fault.Body("""{"error":1}"""));
        Press(Submit);
        Child.Wait(3);
        Assert.Empty(Room.Journal.For("job_submit"));
        // The failed upload is expected. Without this it would still stand among the faults later
        // on.
        Room.Faults.Clear();
        Press(Submit);
        WaitFor(ResultPanel);
        // The failed try is in the journal too, so the last entry is the one that led to the
        // upload.
        JournalEntry token = Room.Journal.For("play_score_upload_token")[^1];
        Assert.Equal("3 0 1 0 47",
            $"{token["score_type"]} {token["is_create"]} {token["is_homework"]} {token["duration"]} {token["video_type"]}");
        Assert.Single(Room.Journal.For("job_submit"));
        Assert.Single(Room.Journal.For(ResultCall));
        Leave();
    }

    [Fact]
    public void Playing_again_begins_anew_and_an_answer_of_the_run_before_counts_for_nothing()
    {
        Open(47, "小鱼弹吉他");
        UntilRunning();
        // The answer about the coins is held back, so the run ends while a request of its own is
        // still open.
        Room.Service.Faults.Next("add_quillo_currency", Fault.Hold);
        UntilStopped();
        AssertSentBeforeItsCoins();
        // The tuner hides the game while the result is on its way.
        CSceneManager.Open("KalimbaTunerScene");
        Child.Wait(4);
        CSceneManager.BackScene();
        Press(ResultPanel + "/View/Again");
        int asked = FirstNote();
        // Paused and restarted in the middle of a judgement: what was pending for the old run must
        // not mark the same beat in the new one.
        Strip.Pause();
        Strip.Restart();
        AssertUnjudged(asked);
        Leave();
    }

    /// <summary>The ear was asked for a beat that nobody played, and would have said so by now.</summary>
    void AssertUnjudged(int beat)
    {
        Child.Wait(0.8f);
        // A judged note changes its picture, as with "note_error", so the plain "note" shows that
        // no verdict came.
        Assert.Equal("note", Strip.BeatNode(beat).Transform.Child(0).Get<Image>().Sprite.Name);
    }

    /// <summary>
    /// Null leaves the service working, an empty string makes it answer with status 500, and a text
    /// is sent as the body of its answer.
    /// </summary>
    [Theory]
    [InlineData(null)]
    [InlineData("")]
    [InlineData("""{"error":1,"msg":"服务器忙"}""")]
    public void The_scene_shows_grade_and_rank_and_its_panel_also_without_the_service(string fault)
    {
        Enter();
        Room.TapTool("跟小鱼看谱");
        Child.Find("PlayToggle");
        Child.Wait(1);
        Room.TakePicture("fish scene");
        if (fault != null) Room.Service.Faults.Next("score/play_result", fault == "" ? Fault.Status(500) : Fault.Body(fault), 100);
        Child.Tap("PlayToggle");
        CursorFishGame.PlayAlong(Child, CursorFishGame.LittleFish);
        WaitFor(Rank + "Grade");
        Child.Wait(1);
        Room.TakePicture("fish rank");
        // The grade is there in all three cases, so it doesn't depend on the service. The rank
        // does, and stays empty after a fault.
        Assert.Equal("A+", Child.Read(Rank + "Grade"));
        Assert.Equal(fault == null, Child.Read(Rank + "Ranking") != "");
        // For null the comparison gives false, as it does for the empty string. Only the answer
        // with an error text of its own is shown to the child.
        Assert.Equal(fault?.Length > 0, SceneObject.FindComponents<Text>().Exists(text => text.Value == "请求报错 error=1,message=服务器忙"));
        JournalEntry post = Room.Journal.For("score/play_result")[^1];
        Assert.Equal("littleFish 1 25", $"{post["mid"]} {post["state"]} {post["duration"]}");
        Room.Faults.Clear();

        Press(Rank + "Close");
        Assert.Equal(0, Strip.curPlayTime);
        Child.Wait(3);
        Press("SongMode");
        Child.Find("StavePracticeLayer");
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void A_lesson_plays_and_scrolls_the_strip_and_its_practice_films_the_child()
    {
        Enter();
        LessonCatalog.Open("9");
        UntilRunning();
        Child.Wait(6);
        Room.TakePicture("fish lesson");
        // The film waits for the count-down.
        Assert.Equal(SceneObject.FindComponent<MediaPlayer>().CurrentTimeMs / 1000 - 3.6, Strip.curPlayTime, 0.3);
        // Nobody has played here, so in the lesson's demonstration the strip counts its beats by
        // itself.
        Assert.True(Strip.rightBeatNum >= 5);
        UntilStopped();
        Child.WaitUntil(() => Math.Abs(Strip.Progress - 0.1f) < 0.01f, "scroll to the first chord");
        Assert.NotNull(Strip.BeatNode(Strip.collisionIndex + 1));

        // The practice brings a strip of another class, which tells it apart from the
        // demonstration that has just stopped.
        Child.WaitUntil(() => Strip is CourseFishGameLayer { isRun: true }, "practice", 30);
        Child.Wait(1);
        Child.Tap("BaseGameCtrl/GamePause");
        Child.Wait(0.3f);
        // The second of two quick taps on the pause button. It opens nothing over the play button.
        Child.Tap("topNode/tunerButton");
        Child.Wait(1);
        Room.TakePicture("fish practice paused");
        Assert.False(Child.BoxOf(Child.Find("tunerButton")).Overlaps(Child.BoxOf(Child.Find("Score"))), "The tuner hides the points.");
        Child.Tap("BaseGameCtrl/GamePlay");
        SceneObject.FindComponent<LessonPlayer>().OnVideoButtonClick();
        UntilRunning();
        Child.Wait(3);
        Room.TakePicture("fish camera");
        var pushed = new Texture(8, 8);
        // The texture has to be registered under its number before the callback names that number.
        // The picture must then show this very object, not merely an equal one.
        ExternalTexture.Register(98, pushed);
        CursorFishGamePractice.updateCallBack(98, 0);
        Assert.Same(pushed, Child.Find("videoRecordDispalyNode").GetInChildren<RawImage>().Texture);
        Strip.Pause();
        // Jumps close to the end while paused, so the result comes without the whole piece being
        // played.
        Strip.SliderController(0.97f);
        Strip.Play();
        WaitFor(ResultPanel);
        Child.WaitUntil(() => Films.Any(film => film.EndsWith(".mp4")), "film", 60);
        Assert.False(Child.Sees("videoRecordDispalyNode"));
        Press(ResultPanel + "/View/Continue");
        // The strip must be gone before the lesson is finished, which shows that the practice was
        // really closed.
        Child.WaitUntil(() => Strip == null, "lesson again");
        Room.FinishLesson("9");
    }
}
