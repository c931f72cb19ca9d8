/*
 * Runs games that record inside a lesson or a challenge, and checks that the surroundings go on
 * properly after the take, a late hand-in, a switch of windows or a pause. OpenLesson builds a
 * lesson with a single game event from a sample file, gives it to the service as an answer and
 * opens it. The tests then press buttons by their paths and read the journal, the films and the
 * state of the game. Most leave by CSceneManager.BackScene and wait for the menu, since the
 * Classroom is shared. Faults are checked at the end, when the way out has been covered as well.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;
using Games;
using MusicEngine.Recording;
using SampleService;
using StageEngine;
using StgComm;
using Xunit;

namespace Tests.Recording;

/// <summary>A lesson or a challenge stops for a game that records, and goes on after it.</summary>
[Collection("stage")]
public sealed class LessonRecordingTests(Classroom room) : RecordingRoom(room)
{
    /// <summary>
    /// The second value lists the buttons in the order they are pressed. It is split at spaces, so
    /// a path must not contain one.
    /// </summary>
    [Theory]
    [InlineData("GShow_REVerirGame/sample.json", "Widgets/play Widgets/play Widgets/ok View/Continue")]
    [InlineData("GShow_BodyRhythm/sample.json", "RecordBegin Result/Buttons/Complete View/Continue")]
    [InlineData("GRhythm_RhythmInstrumentIdentifyGame/sample-record.json",
        "View/Right btns/Btn_SubmitB ShareWXPanel/View/Right View/Continue")]
    [InlineData("GRhythm_PianoGameForMusicScore/sample-job.json", "View/Right btns/Btn_SubmitB Buttons/Next")]
    [InlineData("GRhythm_MouthOrganGameScore/sample-hands.json", "Buttons/Next")]
    [InlineData("GRhythm_PianoGameForMusicScore/sample-grand.json", "View/Continue")]
    [InlineData("GWait_RhythmPressClockNew2/sample-91.json", "Buttons/Next")]
    [InlineData("GWait_RhythmPressClockNew2/sample-91-job.json", "View/Right btns/Btn_SubmitB Buttons/Next")]
    public void The_lesson_goes_on_after_the_take(string sample, string presses)
    {
        int id = OpenLesson(sample);

        foreach (string button in presses.Split(' '))
        {
            WaitFor(button);
            Child.Wait(2);
            Room.TakePicture($"lesson {id} {button.Replace('/', ' ')}");
            // The lesson's arrow lies above the film that was just taken.
            if (button == "btns/Btn_SubmitB")
            {
                // Asks to leave the lesson and then answers the tip so that the child stays; the
                // submit button must still be there for the tap below.
                Child.Tap("GameBackButton");
                Child.Wait(0.5f);
                Child.Tap("CourseNotCompleteTipPanel/View/Right");
                Child.Wait(0.5f);
            }
            Child.Tap(button);
        }
        // The pattern also matches null, so a game that has been removed counts as ended.
        Child.WaitUntil(() => SceneObject.FindComponent<CSGames.LittleGameBase>() is not { IsRunning: true }, "end of the game");
        // The game's event lies at 1000 ms, so a time beyond 2500 shows that the lesson's film
        // really went on after it.
        Child.WaitUntil(() => SceneObject.FindComponent<StgUtils.MediaPlayer>().CurrentTimeMs > 2500, "lesson that goes on");
        // The camera must have been given back by the time the lesson goes on.
        Assert.Equal(0, ((MadeCamera)WebCamTexture.Device).OpenCount);
        Assert.Empty(Room.Faults);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void Homework_in_a_lesson_counts_although_the_child_has_left_the_lesson_or_the_game(bool leavesLesson)
    {
        int lesson = OpenLesson("GRhythm_PianoGameForMusicScore/sample-job.json");
        // The first hand-ins fail, so the homework is still on its way when the child leaves.
        Room.Service.Faults.Next("job_submit", Fault.Status(500), 3);
        Press("View/Right");
        WaitFor("btns/Btn_SubmitB");
        Press("btns/Btn_SubmitB");
        Child.WaitUntil(() => Room.Journal.For("job_submit").Length > 0, "hand-in", 60);
        if (leavesLesson) CSceneManager.BackScene();
        else CSGames.LittleGameBase.HideAll(false);
        // A result that took its lesson from this singleton at the time of sending would now carry
        // the wrong id.
        LessonData.Instance.lessonId = "another";
        Child.WaitUntil(() => Room.Journal.For(ResultCall).Length > 0, "result");
        // Gives further results time to arrive before they are counted and put in order.
        Child.Wait(4);
        Assert.All(Room.Journal.For(ResultCall),
            result => Assert.Equal((ResultCall + "1", $"{lesson}"), (result.Path.Replace("v1/", ""), result["lesson_id"])));
        // The game tells first that it was handed in, then its stars.
        Assert.Equal(["-1", "1"], Room.Journal.For(ResultCall).Select(result => result["getStar"]));
        // The result of a game that was left must not bring up its panel.
        Assert.False(Child.Sees(ReviewButtons + "Next"));
        // Hiding the game leaves the lesson open, so this case still has to go back.
        if (!leavesLesson) CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    /// <summary>
    /// The last value is the expected number of add_quillo_currency calls: one unless the row says
    /// otherwise, none for the demo homework.
    /// </summary>
    [Theory]
    [InlineData("GRhythm_PianoGameForMusicScore/sample-job.json", "View/Right btns/Btn_SubmitB")]
    [InlineData("GShow_REVerirGame/sample-demo-homework.json", "RecordBegin RecordComplete Btn_Complete", 0)]
    public void Homework_on_its_way_is_no_part_of_the_round_that_begins_when_the_lesson_comes_back_to_it(
        string sample, string buttons, int claims = 1)
    {
        OpenLesson(sample);
        Room.Service.Faults.Next("job_submit", Fault.Status(500), 5);
        string[] presses = buttons.Split(' ');
        foreach (string button in presses)
        {
            WaitFor(button);
            Child.Wait(2);
            Child.Tap(button);
        }
        Child.WaitUntil(() => Room.Journal.For("job_submit").Length > 0, "hand-in", 60);
        var host = SceneObject.FindComponent<CSGames.BITMusicalBasisGame>();
        // Hides and shows the same host again, as a lesson does that comes back to its game. The
        // hand-in is still failing, so no result may exist before the new round stands.
        host.Hidden();
        host.Show(host.Object.getParent(), host.GetBITResource(), default);
        host.BranchPlay(false);
        Assert.Empty(Room.Journal.For(ResultCall));
        Child.Find(presses[0]);
        // The last button belongs to the round before and must be gone, while the first one is
        // offered anew.
        Assert.False(Child.Sees(presses[^1]));
        Child.WaitUntil(() => Room.Journal.For(ResultCall).Length > 0, "result");
        Child.Wait(4);
        Assert.Equal(claims, Room.Journal.For("add_quillo_currency").Length);
        // The late result belongs to the old round; the new one must still wait at its first
        // button.
        Assert.True(Child.Sees(presses[0]));
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void A_glance_at_another_window_does_not_cost_the_result_of_homework_that_was_just_taken()
    {
        OpenLesson("GRhythm_RhythmBirdGame/sample-filmed.json");
        Press("View/Right");
        WaitFor("btns/Btn_SubmitB");
        Press("btns/Btn_SubmitB");
        // An empty list means that the homework was accepted, as its film is then no longer kept.
        // Only now is the window minimised.
        Child.WaitUntil(() => Films.Length == 0, "accepted homework");
        Room.Minimise(after: 0);
        Press("View/Continue");
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    /// <summary>The film begins a moment after the tap that asks for it.</summary>
    [Fact]
    public void A_lesson_s_filmed_game_waits_for_a_child_who_is_called_away_as_the_film_begins()
    {
        OpenLesson("GRhythm_RhythmBirdGame/sample-filmed.json");
        SceneObject begin = Child.Find("View/Right");
        Child.Wait(1);
        // The touch is fed by hand with short waits, so that the window can be switched right
        // after the finger lifts, before the film has begun.
        foreach (TouchPhase phase in (TouchPhase[])[TouchPhase.Began, TouchPhase.Ended])
        {
            Touches.Feed(0, Child.PlaceOf(begin), phase);
            Child.Wait(0.02f);
        }
        var game = SceneObject.FindComponent<CSGames.LittleGameBase>();
        // The action runs while the child is away; after five seconds there the game must be
        // paused.
        Room.SwitchWindow(() =>
        {
            Child.Wait(5);
            Assert.True(game.IsPaused);
        });
        Press("playButton");
        WaitFor("btns/Btn_SubmitB");
        // Being called away must neither lose the film nor split it in two.
        Assert.Single(Films);
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    /// <summary>
    /// Covers both answers, no film being the default, and games that ask in either of two kinds of
    /// panel.
    /// </summary>
    [Theory]
    [InlineData("GRhythm_RhythmBirdGame/sample-filmed.json")]
    [InlineData("GWait_RhythmPressClockNew2/sample-91-job.json")]
    [InlineData("GSimple_ExchangePuzzle/sample-record.json")]
    [InlineData("GRhythm_RhythmBirdGame/sample-filmed.json", true)]
    [InlineData("GSimple_ExchangePuzzle/sample-record.json", true)]
    public void A_lesson_goes_on_with_its_game_when_a_child_who_was_away_has_answered(string sample, bool wantsFilm = false)
    {
        string panel = "RecordTipPanel/View/" + (wantsFilm ? "Right" : "Left");
        OpenLesson(sample);
        Child.WaitUntil(() => IsTipOpen || Child.Sees(panel), "question");
        Room.SwitchWindow();
        var game = SceneObject.FindComponent<CSGames.LittleGameBase>();
        // The counter is attached before the answer, so it sees the start that the answer causes.
        PlayCounter counter = PlayCounter.On(game);
        if (IsTipOpen) Answer(wantsFilm ? "m_confirmButton" : "m_cancelButton");
        else Press(panel);
        Child.WaitUntil(() => Child.Sees("BaseGameCtrl/GamePause"), "button that pauses the game", 3);
        // Playing and started exactly once: neither the return to the window nor the answer may
        // start the game a second time.
        Assert.Equal((false, 1), (game.IsPaused, counter.Count));
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void A_child_who_was_away_is_not_asked_again_when_the_film_cannot_begin()
    {
        OpenLesson("GRhythm_RhythmFruitGame/sample-record.json");
        Child.Find("RecordTipPanel");
        Room.SwitchWindow();
        // No film can begin with a program that does not exist, so the game has to go on without
        // one after the child says yes.
        Ffmpeg.Program = "no-such-program";
        Press("RecordTipPanel/View/Right");
        Child.WaitUntil(() => Child.Sees("BaseGameCtrl/GamePause"), "button that pauses the game", 3);
        Assert.False(Child.Sees("RecordTipPanel"));
        Assert.False(SceneObject.FindComponent<CSGames.LittleGameBase>().IsPaused);
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    /// <summary>
    /// With true, the child has already been away once during the lesson's film and has started it
    /// again by hand.
    /// </summary>
    [Theory, InlineData(false), InlineData(true)]
    public void A_show_that_is_paused_in_the_moment_before_it_begins_stays_so(bool wasAwayBefore)
    {
        OpenLesson("GRhythm_GuitarMusicGame/sample-record.json");
        if (wasAwayBefore)
        {
            Child.WaitUntil(() => SceneObject.FindComponent<StgUtils.MediaPlayer>() is { IsPlaying: true }, "lesson's film");
            Room.SwitchWindow();
            Press("bottomNode/playButton");
        }
        Press("RecordTipPanel/View/Right");
        // Tapped straight after the answer, so the pause falls into the time before the show
        // moves.
        Child.Tap("BaseGameCtrl/GamePause");
        ClipPlayer dancer = SceneObject.FindComponent<ClipPlayer>();
        // Long enough for a start that ignored the pause to show up as a speed other than 0.
        Child.Wait(6);
        Assert.Equal(0, dancer.Speed);
        Child.Tap("BaseGameCtrl/GamePlay");
        Child.WaitUntil(() => dancer.Speed == 1, "show", 6);
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    /// <summary>
    /// Wraps the first material of a sample in a lesson of its own and returns the material's id,
    /// which also serves as the lesson's id.
    /// </summary>
    int OpenLesson(string sample)
    {
        Enter();
        JsonNode material = JsonReading.Parse(File.ReadAllText($"{PackagedContent.Root}/src/CSGames/Games/{sample}"))
            .At("data").At("materials").At(0);
        JsonNode data = material.At("game_group").At("game_data").At(0).At("material_data").At(0);
        // Shortens recording and waiting where the sample has them. The node is part of the
        // material, so this must happen before the material is written out below.
        if (data.Has("record_time")) data["record_time"] = 1;
        if (data.Has("wait_time")) data["wait_time"] = 0.1;
        int id = material.Int("id");
        string folder = Platform.DataFolder + "/answers";
        // With two dollar signs only double braces are filled in, so the single ones stay JSON and
        // ${base} is written as it stands. The event at 1000 ms points to the game through
        // resourceId 1.
        CFile.WriteAllText($"{folder}/lessons/{id}.json", $$"""
            { "error": 0, "data": { "id": {{id}}, "name": "上台", "video_url": "${base}/lessons-files/1/film.mp4", "materials": [], "event_data": {
              "resources": [{ "id": 1, "type": 26, "sub_type": {{material.Int("game_type")}}, "data": { "url": {{material.ToJsonString()}} } }],
              "events": [{ "time": 1000, "type": 12, "resourceId": 1, "subType": 1 }] } } }
            """);
        // The answers must be known to the service before the lesson is asked for.
        Room.Service.AddAnswers(folder);
        LessonCatalog.Open($"{id}");
        return id;
    }

    [Fact]
    public void A_film_of_the_screen_goes_on_when_the_kalimba_has_been_tuned_in_the_pause()
    {
        // The instrument is kept in a singleton; it is changed once the lesson is open and put
        // back before the game goes on.
        InstrumentType before = ApplicationData.Instance.instrumentType;
        OpenLesson("GRhythm_RhythmInstrumentIdentifyGame/sample-record.json");
        ApplicationData.Instance.instrumentType = InstrumentType.kalimba;
        Press("View/Right");
        Child.WaitUntil(() => ScreenRecorder.IsRecording, "film");
        Press("BaseGameCtrl/GamePause");
        Child.Wait(1);
        Child.Tap("topNode/tunerButton");
        Child.Tap("Canvas/Back");
        Child.Wait(0.5f);
        ApplicationData.Instance.instrumentType = before;
        Child.Tap("BaseGameCtrl/GamePlay");
        WaitFor("btns/Btn_SubmitB");
        // One film shows that the visit to the tuner neither ended the recording nor began
        // another.
        Assert.Single(Films);
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void A_challenge_keeps_the_take_for_its_end()
    {
        OpenChallenge(64, "录下小乐队");
        Press("RecordTipPanel/View/Right");
        WaitFor("btns/Btn_SubmitB");
        // Records the game a second time, and the question about the film comes again.
        Press("btns/Btn_ReplayL");
        Press("RecordTipPanel/View/Right");
        WaitFor("btns/Btn_SubmitB");
        // Read while the second take is on preview; the last entry is compared after the challenge
        // has ended.
        string videos = SceneObject.FindComponent<CSGames.MusicChallengeScene>().VideoInfoToJson();
        Press("btns/Btn_SubmitB");
        Press("ShareWXPanel/View/Left");
        WaitFor("ChallengeResultPanel");
        Child.Wait(1);
        Room.TakePicture("challenge with a take");
        // The film that was recorded anew is not offered.
        Assert.Equal("上传1个作品", Child.Find("ChallengeResultPanel/View/Again/Text").Get<Text>().Value);
        JsonNode video = JsonReading.Parse(videos).Items().Last();
        Assert.Equal((64, "100"), (video.Int("gameId"), video.At("paramsDict").Text("type")));
        // The path was noted before the submit, so this shows that the file outlives the rest of
        // the challenge.
        Assert.True(File.Exists(video.Text("path")));
        Assert.Empty(Room.Faults);
    }
}
