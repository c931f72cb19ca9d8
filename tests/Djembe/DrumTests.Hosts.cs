using CSAppScripts;
using CSNotation;
using Games;
using SampleService;
using StageEngine;
using StgComm;
using Xunit;

namespace Tests.Djembe;

// Rooms with a loudspeaker, other editions, sequences of practices, and a login elsewhere.
public sealed partial class DrumTests
{
    void OpenScene(string scene, string more = "", Appersion edition = Appersion.StandardEdition)
    {
        Enter();
        ApplicationData.Instance.appType = edition;
        string score = scene == "DrumGameScene" ? "drumLane" : "djembe";
        CSceneManager.Open("LoadResourceScene", $"redirect={scene}&scoreId={score}&lessonId=8&practiceId=85{more}");
        Child.WaitUntil(() => CSceneManager.GetCurrentScene().Name == scene, scene);
        Child.Wait(0.5f);
    }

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
    public void A_login_elsewhere_pauses_the_run(string scene, string playButton)
    {
        bool IsRunning() => scene == "DrumGameScene" ? Lane.isRun : Layer.isRun == 1;

        Enter();
        Room.SignIn();
        OpenScene(scene);
        Child.Tap(playButton);
        Child.WaitUntil(IsRunning, "start");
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
        Assert.Equal(posts, Room.Journal.For(ResultCall + "85").Length);
        Assert.Empty(Room.Journal.For("add_quillo_currency"));
        LeaveScene();
    }

    void SkipToTheEnd(DrumPractice view)
    {
        Child.WaitUntil(() => view is DrumGamePractice ? Lane.isRun : Layer.isRun == 1, "start");
        if (view is DrumGamePractice) Lane.displacement = Lane.musicScoreRender.trackRenderArr[0].totalWidth;
        else Layer.SetProgress(0.99f);
    }

    [Theory]
    [InlineData(false, 1, "students/practice_score_new")]
    [InlineData(true, 2, ResultCall + "7")]
    public void The_host_of_a_sequence_builds_the_fields_and_gets_the_answer_and_the_buttons(bool isLane, int mode, string call)
    {
        SceneObject place = NewView().Object.getParent();
        Room.SignIn();
        const string url = "http://scores/step.bgt";
        LessonUtil.CreateLessonPath(LessonData.Instance.getCurrentLessonId());
        File.Copy(Platform.PackagedFolder + "/bgt/drumLane.bgt", LessonUtil.URLtoLessonPath(url, false), true);
        var resource = new BITResource { id = 7, type = ResourceType.ResourceType_DrumGamePractice, data = new VideoStaveData { bgtName = url } };
        DrumPractice view = isLane ? DrumGamePractice.Create() : DrumDjembePractice.Create();
        view.OpenBranch(new BranchVisit { Parent = place, Resource = resource, Mode = mode });
        List<string> told = [];
        view.registerActionCallback(() => told.Add("again"), () => told.Add("next"), () => told.Add("panel"));
        view.registerResultCallback((_, level, _, id) => new() { ["step"] = id + level }, (_, _, _) => told.Add("answer"));

        foreach (string button in (string[])["Again", "Continue"])
        {
            view.BranchPlay();
            SkipToTheEnd(view);
            Press($"{ResultPanel}/View/{button}");
            Child.Wait(0.5f);
        }
        Assert.Equal(["answer", "panel", "again", "answer", "panel", "next"], told);
        Assert.Equal(["7F", "7F"], Room.Journal.For(call).Select(entry => entry["step"]));
        Assert.Equal(3, ResultData.Instance.resultTypeInt);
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
        Assert.Null(KeptRecording.Find("8"));
        SkipToTheEnd(view);
        WaitFor("Btn_Save");
        WithAlbum("1", album =>
        {
            Press("Btn_Save");
            Child.WaitUntil(() => SceneObject.FindComponents<Text>().Any(text => text.Value == UploadChain.Saved), "the album's answer");
            Assert.Contains(Assert.Single(Films), Assert.Single(album.Calls));
        });
        Room.TakePicture("preview saved");
        Press("Btn_SubmitB");
        WaitFor(ResultPanel);
        view.OpenSharePanel();
        Child.Find("ShareWXPanel");
        LeaveScene();
    }
}
