/*
 * Plays the desk bell game through its screen, as a child would, and follows the film of a round:
 * held back for homework, shown and dropped, kept for a challenge, or not made at all. The tests
 * open a card, answer the question about recording and let the music run. Then they compare the
 * screen, the service's journal of calls and the list in Films. The Classroom is shared, so each
 * test finds its way back to the menu before it ends.
 */
using CSAppScripts;
using CSGames;
using Games;
using SampleService;
using StageEngine;
using StgComm;
using Xunit;

namespace Tests.Recording;

/// <summary>
/// Tests of one xUnit collection do not run side by side, which these need because they change
/// singletons such as ApplicationData.Instance.
/// </summary>
[Collection("stage")]
public sealed class DeskBellRecordingTests(Classroom room) : RecordingRoom(room)
{
    /// <summary>
    /// Main is one button with two captions: "提交" over homework and "完成" over a film that is none.
    /// </summary>
    const string Card = "按钟作业", Main = "btns/Btn_SubmitB", Next = ReviewButtons + "Next";

    /// <summary>
    /// Needs a result that is already on its way. The faults are checked last, so that those of the
    /// way back to the menu count too.
    /// </summary>
    void LeaveByResult()
    {
        WaitFor(Next);
        Press(Next);
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void Filmed_homework_waits_over_a_visit_and_is_handed_in_once()
    {
        Room.Enter();
        Room.Service.Faults.Next("lessons/", Fault.Status(500), -1);
        LessonCatalog.Open("1");
        Child.WaitUntil(() => !Classroom.MenuIsInFront, "lesson that does not come");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Room.Service.Faults.Clear();
        Open(91, Card);
        Press("RecordTipPanel/View/Right");
        Child.WaitForMusic();
        SceneObject camera = Child.Find("ReplayPanel");
        Vector2 grabbed = Child.PlaceOf(camera);
        Room.TakePicture("bells filmed");
        Child.Drag(camera, grabbed + new Vector2(200, -100));
        // The drag asks for 200 to the right; up to 50 of it may be lost, but the panel must not
        // run ahead of the finger.
        Assert.InRange(Child.PlaceOf(camera).x - grabbed.x, 150, 201);
        Child.TapBells(late: -0.1);
        Assert.Equal("130", Child.Read("scoreObj/scoreTxt"));
        WaitFor(Main);
        Child.Wait(1);
        Room.TakePicture("bells preview");
        // Leaving the preview without handing in must not report a result yet.
        Assert.Empty(Room.Journal.For(ResultCall));
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");

        // Neither film nor result are of a child who signs in over it.
        string owner = UserHelper.Instance.UID;
        // Each pass reopens the card, finds the waiting film, and breaks the hand-in in another
        // way: by a different account, then by a storage error.
        foreach (Action trouble in (Action[])[
            () => Room.SignIn("13900000000"),
            () => Room.Service.Faults.Next("storage", Fault.Status(500))])
        {
            Assert.True(GameCatalog.Open(91, Card));
            WaitFor(Main);
            // The preview comes without the recording question, which shows that the film of the
            // first round was kept.
            Assert.False(Child.Sees("RecordTipPanel"));
            Assert.Equal("提交", Child.Read(Main));
            // The trouble starts only when the preview is open, so it hits the hand-in and not the
            // opening.
            trouble();
            Press(Main);
            WaitForWords("提交失败！！！");
            LeaveByResult();
            Assert.Empty(Room.Journal.For("job_submit"));
            Room.SignIn();
        }
        Child.WaitUntil(() => Room.Journal.For(ResultCall).Length > 0 && Outbox.Count == 0, "result");
        // Two failed attempts still leave exactly one result, and it carries the UID read before
        // anyone else signed in.
        Assert.Equal(owner, Assert.Single(Room.Journal.For(ResultCall)).Headers["uid"]);
        Assert.Equal("1", Assert.Single(Room.Journal.For("play_score_upload_token"))["is_homework"]);
        Room.Journal.Clear();

        // Homework leads to stars and coins also where the material does not ask for the newer panel.
        string sample = File.ReadAllText(GameCatalog.Find(91, Card).File);
        // Replace returns the text unchanged if it finds no match, so the searched words must
        // agree with the sample down to the space.
        GameCatalog.OpenSample(sample.Replace("\"newOverPanel\": true", "\"newOverPanel\": false"));
        WaitFor(Main);
        Press(Main);
        LeaveByResult();
        Assert.Equal("9103", Assert.Single(Room.Journal.For("job_submit"))["material_id"]);
        Assert.Empty(Films);
    }

    [Fact]
    public void A_film_that_is_no_homework_is_shown_before_the_result_and_not_sent()
    {
        Open(91, "录下按钟");
        Press("RecordTipPanel/View/Right");
        Child.WaitForMusic();
        Child.Wait(4);
        Room.TakePicture("bells on camera");
        WaitFor(Main);
        Child.Wait(2);
        Room.TakePicture("bells over result");
        Assert.Equal("完成", Child.Read(Main));
        Press(Main);
        LeaveByResult();
        Assert.Single(Room.Journal.For(ResultCall));
        // No token was asked for, so the film was never on its way to the storage.
        Assert.Empty(Room.Journal.For("play_score_upload_token"));
        Assert.Empty(Films);
    }

    [Theory]
    [InlineData("Left", 0)]
    [InlineData("Right", 1)]
    public void A_challenge_gets_one_record_with_the_pass_mark_and_the_film_if_there_is_one(string answer, int films)
    {
        Open(91, "录下按钟");
        Press("RecordTipPanel/View/" + answer);
        var game = SceneObject.FindComponent<RhythmPressClockNew2>();
        List<GameResultInfo> results = [];
        // Both callbacks fill one list, so a record that came through both would make two entries
        // and fail Assert.Single.
        game.onResultCallback_new = game.onResultCallback_2021 = results.Add;
        ApplicationData.Instance.isChallenge = true;
        try
        {
            Child.WaitUntil(() => results.Count > 0, "record", 60);
            // Leaves time for a surplus second record to arrive.
            Child.Wait(2);
        }
        finally { ApplicationData.Instance.isChallenge = false; }
        GameResultInfo result = Assert.Single(results);
        Assert.Equal((0, 1, EGameResultCallType.onResultCallback_new), (result.status, result.passCut, result.resultCallType));
        Assert.Equal(films, Films.Length);
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Fact]
    public void The_end_panel_shares_a_picture_and_its_own_result_leads_back()
    {
        Open(91, "小钟叮当");
        Child.WaitForMusic();
        var game = SceneObject.FindComponent<RhythmPressClockNew2>();
        game.BranchPause();
        var panel = new PressClockGameOver(game);
        SceneObject card = Child.Find("scoreObj");
        panel.ShareImg(game.Transform, card);
        WaitFor("SharePanel");
        // Sharing hides the card that was handed in.
        Assert.False(card.Active);
        Assert.True(File.Exists(Platform.DataFolder + "/share.png"));
        PanelManager.ClosePanel("SharePanel");

        panel.Init([false, null, false, "", "小钟叮当", false, "", false, 9101, 91, 0f, 0]);
        Child.Wait(1);
        Room.TakePicture("bells older result");
        Assert.False(Child.Sees("Result/btns/share"));
        Press("Result/btns/continue");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Fact]
    public void On_the_stage_the_host_films_the_round()
    {
        Open(0, "按钟上舞台");
        Press("gameShowTypeParent/9111");
        Press("Record1/RecordBtn");
        Press("RecordTipPanel/View/Right");
        Child.WaitForMusic();
        Child.Wait(4);
        Room.TakePicture("bells on stage");
        Assert.True(ScreenRecorder.IsRecording);
        WaitFor("Compoun");
        // The result must name 9111, the game picked on the stage, although the card was opened
        // with 0.
        Assert.EndsWith("/9111", Assert.Single(Room.Journal.For(ResultCall)).Path);
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Fact]
    public void A_child_who_declines_plays_without_a_film_also_after_a_pause()
    {
        Open(91, Card);
        Press("RecordTipPanel/View/Left");
        Child.WaitForMusic();
        Press("Canvas/PlayCtrl");
        // The same button pauses and resumes: IsRun is 0 after the first press, and the second
        // lets the bells go on.
        Assert.Equal(0, Child.Strip().IsRun);
        Press("Canvas/PlayCtrl");
        Child.TapBells();
        LeaveByResult();
        Assert.Empty(Films);
        Assert.Equal("3", Classroom.Posted("getStar"));
    }
}
