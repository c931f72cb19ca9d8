/*
 * Plays the djembe and lane practices as different hosts open them: through a scene, directly with
 * the ShowAs methods, or as a branch of a sequence. OpenScene and LeaveScene frame the scene
 * tests. SkipToTheEnd moves a running practice close to its end, and the outcome is read from the
 * result panel, the service's journal and the films. Layer holds the state of a djembe run and
 * Lane that of a lane run, so the code chooses between them by scene or view.
 */
using CSAppScripts;
using CSNotation;
using Games;
using MusicEngine.Recording;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Tests.Djembe;

// Rooms with a loudspeaker, other editions, sequences of practices, and a login elsewhere.
public sealed partial class DrumTests
{
    /// <summary>
    /// Goes through LoadResourceScene and returns half a second after the wanted scene has become
    /// the current one. The text in more is put at the end of the query, so it must start with an
    /// ampersand, as in &amp;isCanRecord=true.
    /// </summary>
    void OpenScene(string scene, string more = "", Appersion edition = Appersion.StandardEdition)
    {
        Enter();
        ApplicationData.Instance.appType = edition;
        string score = scene == "DrumGameScene" ? "drumLane" : "djembe";
        CSceneManager.Open("LoadResourceScene", $"redirect={scene}&scoreId={score}&lessonId=8&practiceId=85{more}");
        Child.WaitUntil(() => CSceneManager.GetCurrentScene().Name == scene, scene);
        Child.Wait(0.5f);
    }

    /// <summary>
    /// Closes panel after panel until PopPanel says there is none, then goes back. The check of the
    /// faults comes last, so that it also covers the way back to the menu.
    /// </summary>
    void LeaveScene()
    {
        while (PanelManager.PopPanel()) Child.Wait(0.3f);
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Theory]
    [InlineData(true, false)]
    [InlineData(false, true)]
    public void The_loudspeaker_is_not_taken_for_the_drum(bool hasMusic, bool hasMetronome)
    {
        OpenScene("DrumDjembePracticeScene");
        (Device.HearsItself, Device.EchoDelay) = (true, 0.03);
        Child.Tap("Bottom/Settings");
        // The cases tap either no toggle or both: (true, false) is how the settings stand when the
        // scene opens, (false, true) needs both turned.
        if (!hasMusic) Child.Tap("musicToggle");
        if (hasMetronome) Child.Tap("metronomeToggle");
        Child.Tap("Setting", 0.1f, 0.5f);
        WaitFor("NewResultRankPanel");
        // The ear needs the first measures to learn the room.
        Assert.Equal(new int[16], PlayData.Instance.play_beats_status_arr.TakeLast(16));
        LeaveScene();
    }

    [Theory]
    [InlineData("DrumDjembePracticeScene", "Bottom/Ctrl")]
    [InlineData("DrumGameScene", "ControllerButton")]
    public void A_minimised_window_and_a_login_elsewhere_pause_the_run(string scene, string playButton)
    {
        // The lane keeps a bool, the djembe layer a number that is 1 during a run.
        bool IsRunning() => scene == "DrumGameScene" ? Lane.isRun : Layer.isRun == 1;

        Enter();
        Room.SignIn();
        OpenScene(scene);
        Child.Tap(playButton);
        Child.WaitUntil(IsRunning, "start");
        Room.Minimise();
        Assert.False(IsRunning());
        Child.Tap(playButton);
        Child.WaitUntil(IsRunning, "start again");
        // Only the next check_login is answered with this error; the check is then called directly
        // instead of waited for.
        Room.Service.Faults.Next("check_login", Fault.Body("""{"error":40001}"""));
        CheckSignInStatus.Instance.CheckSignInStatusCallBack();
        WaitFor("DialogPanel");
        Assert.False(IsRunning());
        LeaveScene();
        Room.SignIn();
    }

    [Theory]
    [InlineData("DrumStaveScene", Appersion.InstitutionEdition, 1)]
    [InlineData("DrumStaveScene", (Appersion)1, 1)]
    [InlineData("DrumGameScene", Appersion.InstitutionEdition, 1)]
    [InlineData("DrumGameScene", (Appersion)1, 0)]
    public void Other_editions_ask_for_no_coins_and_reach_the_panel(string scene, Appersion edition, int posts)
    {
        OpenScene(scene, "", edition);
        var view = SceneObject.FindComponent<DrumPractice>();
        view.BranchPlay();
        SkipToTheEnd(view);
        WaitFor(ResultPanel);
        // 85 is the practiceId that OpenScene puts into the address. The lane in edition 1 reaches
        // the panel without posting, hence the 0 among the cases.
        Assert.Equal(posts, Room.Journal.For(ResultCall + "85").Length);
        Assert.Empty(Room.Journal.For("add_quillo_currency"));
        LeaveScene();
    }

    [Fact]
    public void A_result_that_is_answered_under_another_screen_has_its_panel_when_the_child_is_back()
    {
        OpenScene("DrumGameScene");
        var view = SceneObject.FindComponent<DrumPractice>();
        view.BranchPlay();
        SkipToTheEnd(view);
        WaitFor(ResultPanel);
        // The first panel is taken away, so the wait after the cover can be met only by the panel
        // of the second result.
        PanelManager.PopPanel();
        Child.Cover(view, meanwhile: () => view.SumitResultScore(0, "A", 1));
        WaitFor(ResultPanel);
        LeaveScene();
    }

    void SkipToTheEnd(DrumPractice view)
    {
        Child.WaitUntil(() => view is DrumGamePractice ? Lane.isRun : Layer.isRun == 1, "start");
        // The lane is set to the full width of its first track; the layer keeps a last hundredth
        // to play. Neither is stopped by a call, so the ending and the result take their usual
        // way.
        if (view is DrumGamePractice) Lane.displacement = Lane.musicScoreRender.trackRenderArr[0].totalWidth;
        else Layer.SetProgress(0.99f);
    }

    static BITResource LaneResource()
    {
        const string url = "http://scores/step.bgt";
        LessonUtil.CreateLessonPath(LessonData.Instance.getCurrentLessonId());
        // Puts the packaged score at the path that belongs to the address. Overwriting matters:
        // another test writes text that is no score to this very path.
        File.Copy(Platform.PackagedFolder + "/bgt/drumLane.bgt", LessonUtil.URLtoLessonPath(url, false), true);
        return new BITResource { id = 7, type = ResourceType.ResourceType_DrumGamePractice, data = new VideoStaveData { bgtName = url } };
    }

    [Fact]
    public void A_djembe_score_that_cannot_be_read_is_not_replaced_by_the_one_before()
    {
        SceneObject place = NewView().Object.getParent();
        var view = DrumDjembePractice.Create();
        BITResource resource = LaneResource();
        view.ShowAsPassPractice(place, resource, null, 1);
        // A score that loads must come first, or there would be none to be taken by mistake.
        Assert.True(Layer.IsLoaded);
        view.Hidden();

        File.WriteAllText(LessonUtil.URLtoLessonPath(((VideoStaveData)resource.data).bgtName, false), "no score");
        // The path stays the same, so the new id marks this as another resource.
        resource.id++;
        view.ShowAsPassPractice(place, resource, null, 1);
        view.BranchPlay();
        // Waits past the countdown, so a run that was going to start would have started.
        Child.Wait(DrumDjembePractice.COUNTDOWN_TIME + 0.5f);
        Assert.Equal((true, 0), (Child.Sees("failureNode"), Layer.isRun));
        view.Hidden();
    }

    [Fact]
    public void A_demonstration_on_the_lane_plays_itself_and_posts_nothing()
    {
        SceneObject place = NewView().Object.getParent();
        var view = DrumGamePractice.Create();
        bool isOver = false;
        view.playNextCallback = () => isOver = true;
        var demonstration = new BITEvent { obj = new BITEvent_BranchTimeline { subType = BITEventType.BITEventType_Pause } };
        view.ShowAsBranchTimeline(place, LaneResource(), demonstration, null, 0, 0);
        Lane.initMIDIPlayer();
        Lane.enableMIDIPlay = true;
        Lane._turnOnTrack(0);
        Lane.turnOffMetronome();
        // Index of the first beat that has something to play; it is looked for again once it has
        // sounded.
        int first = Array.FindIndex(Lane.musicScoreRender.trackRenderArr[0].beatRenderArr, beat => beat.isEmpty != 1);

        view.BranchPlay();
        Child.WaitUntil(() => Lane.isRun, "start");
        List<float> heard = Device.Heard = [];
        Lane._playMIDI();
        // Listens until 0.1 seconds before the count-in ends, and all of it must be silent.
        // Another 0.25 reaches 0.15 past the end, by when the first note must have sounded.
        Child.Wait((float)CountIn - 0.1f);
        Assert.All(heard, sample => Assert.Equal(0, sample, 0.001f));
        Child.Wait(0.25f);
        Assert.True(heard.Max() > 0.02f);
        Device.Heard = null;
        Child.Wait(0.4f);
        Room.TakePicture("lane demonstration");
        // About 0.55 seconds after the count-in, the first beat is no longer to be found on the
        // lane, though nobody has drummed.
        Assert.Null(Lane.FindDrumBeat(first));
        Child.WaitUntil(() => isOver, "end", 40);
        Assert.Equal((true, 0), (view.Held.practicePassed, Room.Journal.For(ResultCall).Length));
        Lane._stopMIDI();
    }

    [Theory]
    [InlineData("DrumStaveScene")]
    [InlineData("DrumGameScene")]
    public void A_run_goes_on_when_the_screen_cannot_be_recorded(string scene)
    {
        OpenScene(scene, "&isCanRecord=true&isReplayKit=true");
        // With no such program to start, the recording of the screen fails.
        Ffmpeg.Program = "no-such-program";
        Press("RecordTipPanel/View/Right");
        Child.WaitUntil(() => SceneObject.FindComponents<Text>().Any(text => text.Value == UploadChain.ScreenRefused), "the refusal");
        Room.TakePicture("refused " + scene);
        Assert.False(Child.Sees("CameraImage"));
        SkipToTheEnd(SceneObject.FindComponent<DrumPractice>());
        WaitFor(ResultPanel);
        Assert.Empty(Films);
        LeaveScene();
    }

    /// <summary>
    /// Mode 1 posts to practice_score_new, mode 2 to ResultCall followed by 7, the id from
    /// LaneResource.
    /// </summary>
    [Theory]
    [InlineData(false, 1, "students/practice_score_new")]
    [InlineData(true, 2, ResultCall + "7")]
    public void The_host_of_a_sequence_builds_the_fields_and_gets_the_answer_and_the_buttons(bool isLane, int mode, string call)
    {
        SceneObject place = NewView().Object.getParent();
        Room.SignIn();
        BITResource resource = LaneResource();
        DrumPractice view = isLane ? DrumGamePractice.Create() : DrumDjembePractice.Create();
        view.OpenBranch(new BranchVisit { Parent = place, Resource = resource, Mode = mode });
        List<string> told = [];
        view.registerActionCallback(() => told.Add("again"), () => told.Add("next"), () => told.Add("panel"));
        view.registerResultCallback((_, level, _, id) => new() { ["step"] = id + level }, (_, _, _) => told.Add("answer"));

        // Again must lead to a second full run, so both rounds post a result and bring up the
        // panel anew.
        foreach (string button in (string[])["Again", "Continue"])
        {
            view.BranchPlay();
            SkipToTheEnd(view);
            Press($"{ResultPanel}/View/{button}");
            Child.Wait(0.5f);
        }
        Assert.Equal(["answer", "panel", "again", "answer", "panel", "next"], told);
        // The field that the host built is the id followed by the level: 7 and F.
        Assert.Equal(["7F", "7F"], Room.Journal.For(call).Select(entry => entry["step"]));
        Assert.Equal(3, ResultData.Instance.resultTypeInt);
        view.Hidden();
        // A hidden view must have left the shared callback; otherwise closing a later panel would
        // still call it.
        Assert.DoesNotContain(view, ResultData.Instance.onClosePanelCallback.GetInvocationList().Select(closing => closing.Target));
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void A_recording_is_made_anew_saved_uploaded_and_shared()
    {
        OpenScene("DrumStaveScene", "&isCanRecord=true&isReplayKit=false");
        var view = SceneObject.FindComponent<DrumPractice>();
        Press("RecordTipPanel/View/Right");
        SkipToTheEnd(view);
        WaitFor("Btn_ReplayL");
        Press("Btn_ReplayL");
        // Asking for a replay drops the kept film; 8 is the lessonId in OpenScene's address.
        Assert.Null(KeptRecording.Find(Take.KeyOf("8")));
        SkipToTheEnd(view);
        WaitFor("Btn_Save");
        WithAlbum("1", album =>
        {
            Press("Btn_Save");
            Child.WaitUntil(() => SceneObject.FindComponents<Text>().Any(text => text.Value == UploadChain.Saved), "the album's answer");
            // There is one film although there were two runs, and it is the one handed to the
            // album.
            Assert.Contains(Assert.Single(Films), Assert.Single(album.Calls));
        });
        Room.TakePicture("preview saved");
        Press("Btn_SubmitB");
        WaitFor(ResultPanel);
        view.OpenSharePanel();
        Child.Find("ShareWXPanel");
        LeaveScene();
    }

    [Fact]
    public void Who_leaves_as_soon_as_the_recording_is_handed_in_keeps_the_result()
    {
        OpenScene("DrumStaveScene", "&isCanRecord=true&isReplayKit=false");
        Press("RecordTipPanel/View/Right");
        SkipToTheEnd(SceneObject.FindComponent<DrumPractice>());
        WaitFor("Btn_SubmitB");
        Press("Btn_SubmitB");
        // Leaves in the gap after the homework has arrived and before the result panel is up. The
        // result must still reach the service, exactly once, and bring no panel up over the menu.
        Child.WaitUntil(() => Room.Journal.For("job_submit").Length == 1, "homework at the service");
        Assert.False(Child.Sees(ResultPanel));
        LeaveScene();
        Child.WaitUntil(() => Room.Journal.For(ResultCall).Length == 1, "result at the service");
        Assert.False(Child.Sees(ResultPanel));
    }

    [Theory, InlineData("DrumStaveScene"), InlineData("DrumGameScene")]
    public void No_run_begins_while_the_result_of_a_film_is_on_its_way(string scene)
    {
        OpenScene(scene, "&isCanRecord=true&isReplayKit=false");
        Press("RecordTipPanel/View/Right");
        SkipToTheEnd(SceneObject.FindComponent<DrumPractice>());
        WaitFor("Btn_SubmitB");
        Child.Wait(1);
        // A tap takes longer than the service's answer.
        ClickListener.Get(Child.Find("Btn_SubmitB")).onClick(null);
        Child.WaitUntil(() => !Child.Sees("Btn_SubmitB"), "stored film");
        // The film is stored, but the answer to the result is still out; the open wait tip marks
        // that time.
        Assert.True(SystemTipsUI.tipsWaitIsOpen);
        Child.WaitUntil(() => !SystemTipsUI.tipsWaitIsOpen, "taken result");
        // The child reads that its film has arrived.
        var screen = SceneObject.FindComponent<DjembeScreen>();
        // Without a DjembeScreen the scene is the lane. Each scene's own play control is called,
        // and neither may start a run before the result panel is there.
        if (screen != null) screen.onCtrl();
        else Lane.PauseOrStart();
        Assert.False(screen != null ? screen.bPlaying : Lane.isTimer == 1);
        WaitFor(ResultPanel);
        LeaveScene();
    }
}
