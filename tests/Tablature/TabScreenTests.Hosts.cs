/*
 * Runs the practice screens together with what comes from outside: an instrument over Bluetooth, a
 * backing recording, filming, a class, a challenge, and hosts that embed the practice. Most tests
 * open a screen, act through Child as a learner would, and then check Layer, the journal of
 * service calls or files on disk. The embedding tests call the practice's own methods instead and
 * pass in resources and callbacks. Several tests change things that outlive a screen, such as the
 * device link or the edition, and put them back in a finally block.
 */
using System.Text;
using com.quorble.Audio;
using CSAppScripts;
using CSNotation;
using CSUtils;
using Games;
using MusicEngine.Recording;
using SampleService;
using StageEngine;
using StgComm;
using Tests.Devices;
using Tests.Recording;
using Xunit;
using static CSAppScripts.BITEventType;

namespace Tests.Tablature;

// The tablature with what others bring to it: an instrument, recordings, a live class, another edition.
public sealed partial class TabScreenTests
{
    /// <summary>
    /// Goes through LoadResourceScene, which redirects to the practice with lesson and practice
    /// ids. The extra text is appended to the query as it is, so it must be empty or begin with
    /// "&amp;".
    /// </summary>
    void OpenForClass(string more)
    {
        CSceneManager.Open("LoadResourceScene", "redirect=StavePractice&scoreId=ukulele&practiceId=7&lessonId=9" + more);
        Child.Find("playButton");
        Child.Wait(1);
    }

    [Fact]
    public void An_instrument_starts_the_score_and_flashes_the_note_after_the_awaited_one()
    {
        Open("StavePractice", "ukulele", "playButton");
        MadeUkulele ukulele = new();
        BLEHelper link = BLEHelper.instance;
        // The handler connects to whatever device the scan finds. It is taken off again once
        // connected, since the helper is a shared instance.
        link.onDeviceDiscoved += link.ConnectToDevice;
        link.StartScan();
        Child.WaitUntil(() => link.isConnected, "the instrument");
        link.onDeviceDiscoved -= link.ConnectToDevice;
        try
        {
            SceneObject.FindComponent<StavePractice>().changeGameMode(GameMode.GameMode_ErrorWait2);
            ukulele.PressPlay();
            foreach (int beat in new[] { 4, 5, 6 })
            {
                // Waiting for both values matters: the run must have stopped, and on this beat.
                // After another 1.5 seconds it must still stand there, so nothing but a played
                // note moves it on.
                Child.WaitUntil(() => Layer.curErrorBeatIndex == beat && Layer.isRun == 0, "the stop");
                Child.Wait(1.5f);
                Assert.Equal((beat, 0), (Layer.curBeatIndex, Layer.isRun));
                // The lights are read before the call that lights the notes of beat + 1. If that
                // call changes nothing, the next note was already the one shown.
                int[] lit = link.GetCurrentTurnOnLight();
                link.TurnOnLight(4, Layer.beatRenderArr[beat + 1].soundArr, true, true);
                Assert.Equal(link.GetCurrentTurnOnLight(), lit);
                // Stands in for the recognizer reporting this beat as played; the run must go on
                // at once, without another frame.
                CCStaveLayer.audioCallBack(5, beat, 0, 0, 0, 0);
                Assert.Equal(1, Layer.isRun);
            }
            Child.Tap("playButton");
            Leave();
            // Taken before the lights are turned off by hand. Equal frames show that leaving the
            // screen had already sent the same command.
            byte[] last = ukulele.Frames[^1];
            link.TurnOffAllLight();
            Assert.Equal(ukulele.Frames[^1], last);
        }
        finally
        {
            // The link would otherwise stay connected for the tests that follow, even when this
            // one fails.
            link.DisconnectAll();
        }
    }

    [Fact]
    public void A_recording_begins_after_the_count_in_and_gives_way_to_the_score_at_another_speed()
    {
        Open("StavePractice", "ukulele", "playButton");
        string file = Path.Combine(Platform.DataFolder, "silent.wav");
        var recorder = new WavRecorder(8000);
        recorder.Start(file);
        // 8000 * 15 samples at 8000 a second are 15 seconds of silence. Whatever is heard later
        // must therefore come from the score and not from this file.
        recorder.Write(new float[8000 * 15]);
        recorder.Stop();
        Layer.addAudioTrackName(file, TrackAudioType.Accompaniment);
        Layer.setBackAudioEnable(true);
        SceneObject.FindComponent<StavePractice>().changeGameMode(GameMode.GameMode_Listen);
        Child.Tap("playButton");
        Child.Wait(1);
        // One second in, the count-in is still running and the track has no time yet. After three
        // more it must follow the play time less the head time, within 0.1 seconds.
        Assert.Null(AudioProcess.TrackTime(0));
        Child.Wait(3);
        Assert.Equal(Layer.curPlayTime - Layer.bgtHeadTime, AudioProcess.TrackTime(0).Value, 0.1f);

        Child.Tap("playButton");
        Child.Tap("moreButton");
        Child.Tap("speedSlider", 0.2f, 0.5f);
        Child.Tap("playButton");
        Child.Wait(1);
        // At the changed speed the recording must not play at all; the sound measured next shows
        // that the score has taken over.
        Assert.Null(AudioProcess.TrackTime(0));
        // A fresh list collects only the next two seconds, and the former one is put back
        // afterwards. Without the swap, earlier sound could satisfy the check.
        List<float> kept = Device.Heard, heard = Device.Heard = [];
        Child.Wait(2);
        Device.Heard = kept;
        Assert.True(heard.Max() > 0.01f, "Nothing is heard.");
        Child.Tap("playButton");

        // Turned off first, so the check below shows that choosing the practice mode turns the
        // metronome on again.
        Layer._turnMetronomeOn(false);
        Child.Tap("modeChangeButton");
        Child.Tap("lianxiButton");
        Child.Tap("playButton");
        Child.WaitUntil(() => Layer.isRun == 1, "the practice");
        Assert.True(((ISounding)Layer).Sound.IsMetronomeOn);
        Child.Tap("playButton");
        Leave();
    }

    /// <summary>
    /// Camera and picture size are set before the screen opens, so that the recording starts with
    /// them. The first tap on play brings up a panel about recording, and its right button begins
    /// the run.
    /// </summary>
    void BeginFilmedForClass()
    {
        WebCamTexture.Use(new MadeCamera());
        NativeBridgeHelper.recordingScreenSize = (320, 180);
        OpenForClass("&isReplayKit=true");
        Child.Tap("playButton");
        Child.Wait(0.6f);
        Child.Tap("RecordTipPanel/View/Right");
    }

    [Fact]
    public void A_recorded_class_practice_is_previewed_before_its_coins()
    {
        BeginFilmedForClass();
        // Only the next post of the result fails, so the journal holds a first entry with status
        // 500 and a second try at posts[1].
        room.Service.Faults.Next("students/play_score/", Fault.Status(500));
        PlayToTheEnd(Layer, "tab recorded");
        Child.WaitUntil(() => Child.Sees("btns/Btn_SubmitB"), "the preview", 60);
        Child.Wait(1);
        // The coins did not wait for the result, which was taken at the second try.
        JournalEntry[] posts = room.Journal.For("students/play_score/"), calls = room.Journal.Entries;
        JournalEntry coins = Assert.Single(room.Journal.For("add_quillo_currency"));
        // The journal keeps calls in order, so a smaller index means an earlier call.
        Assert.True(Array.IndexOf(calls, coins) < Array.IndexOf(calls, posts[1]));
        room.TakePicture("tab preview");
        // The completion panel must wait until the preview has been submitted.
        Assert.False(Child.Sees("LessonCompleteNewPanel2"));
        Child.Tap("btns/Btn_SubmitB");
        Child.Find("LessonCompleteNewPanel2");
        Child.Wait(3);
        Child.Tap("LessonCompleteNewPanel2/View/Continue");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_class_practice_whose_film_is_lost_has_its_result()
    {
        BeginFilmedForClass();
        Child.Wait(3);
        // The encoder is replaced only after three seconds of filming, so the recording starts
        // normally and fails later. No preview can follow, and the completion panel has to come
        // without it.
        Ffmpeg.Program = RecordingRoom.FailingEncoder();
        PlayToTheEnd(Layer, "tab lost film");
        Child.Find("LessonCompleteNewPanel2");
        Child.Wait(3);
        Assert.False(SceneObject.FindComponent<StavePractice>().isPlaying);
        Child.Tap("LessonCompleteNewPanel2/View/Continue");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Fact]
    public void A_paused_class_practice_stays_paused_when_its_film_is_lost()
    {
        BeginFilmedForClass();
        // The run must really have started before the next tap, or that tap would not be a pause.
        Child.WaitUntil(() => Layer.isRun == 1, "start");
        Child.Tap("playButton");
        Ffmpeg.Program = RecordingRoom.FailingEncoder();
        // As a full disk ends it.
        ScreenRecorder.StopRecording();
        Child.WaitUntil(() => ScreenRecorder.State == ScreenRecordingState.Failed, "the loss", 20);
        Child.Wait(1);
        // Handling the lost film must not start the music again.
        Assert.False(SceneObject.FindComponent<StavePractice>().isPlaying);
        Leave();
    }

    [Fact]
    public void Coins_that_come_under_another_screen_are_shown_when_the_child_is_back()
    {
        OpenForClass("");
        var practice = SceneObject.FindComponent<StavePractice>();
        // The callback is called by hand with a successful answer while another screen covers the
        // practice. The panel must then appear after the return and not get lost.
        Child.Cover(practice, meanwhile: () => practice.postGameScoreCallback(null, true, """{"error":0}"""));
        Child.Find("LessonCompleteNewPanel2");
        Child.Wait(3);
        Child.Tap("LessonCompleteNewPanel2/View/Continue");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    /// <summary>Only the answer to the result names the film's place, and that may come in the next run.</summary>
    [Theory, InlineData(true), InlineData(false)]
    public void A_challenge_is_filmed_and_its_film_is_saved_and_handed_in(bool isAnswered)
    {
        // The fault stays in force through the whole first run, until Clear below lifts it.
        if (!isAnswered) room.Service.Faults.Next("challenge/work", Fault.Status(500), -1);
        WebCamTexture.Use(new MadeCamera());
        CSceneManager.Open("LoadResourceScene", "redirect=StavePractice&scoreId=ukulele&challenge=1&challenge_id=5");
        Child.Find("playButton");
        Child.Wait(1);
        Child.Tap("playButton");
        PlayToTheEnd(Layer, "tab filmed");
        Child.WaitUntil(() => Child.Sees(Panel + "Buttons/Next"), "the film", 30);
        room.TakePicture("tab film offered");
        Child.Tap(Panel + "Help");
        Child.Wait(0.3f);
        room.TakePicture("tab rank explained");
        Child.Tap(Panel + "Explained");

        // Read before Next is tapped; the album and the record on disk are both checked against
        // this path.
        string film = ResultData.Instance.videoPath;
        RecordingRoom.WithAlbum("1", album =>
        {
            Child.Tap(Panel + "Buttons/Next");
            // The message depends on whether the service answered: the film is handed in already,
            // or it will follow later.
            string told = isAnswered ? UploadChain.AlreadyUploaded : "作品还在路上，网络好了会自动送到";
            Child.WaitUntil(() => SceneObject.FindComponents<Text>().Any(text => text.Value == told), "the upload", 30);
            Assert.Contains(film, Assert.Single(album.Calls));
        });
        // The record lies beside the film with the extension .work and holds Base64 text of a
        // UTF-8 JSON object. A change to that format breaks this check.
        string record = Encoding.UTF8.GetString(Convert.FromBase64String(File.ReadAllText(Path.ChangeExtension(film, ".work"))));
        Assert.Equal(("ukulele", "F"), (JsonReading.Parse(record).Text("mid"), JsonReading.Parse(record).Text("level")));
        PanelManager.PopPanel();
        Child.Wait(3);
        Leave();
        if (isAnswered) return;
        room.Service.Faults.Clear();
        // Clearing the journal during the restart makes sure that the upload found next belongs to
        // the new run. The film must then go out by itself, from what was kept on disk.
        room.Restart(room.Journal.Clear);
        Child.WaitUntil(() => room.Journal.For("storage").Any(upload => upload.Status == 200), "film that follows its result", 120);
    }

    [Fact]
    public void An_institution_has_its_own_tuner_and_takes_its_points_from_the_post()
    {
        // The edition belongs to a shared instance, so it is remembered here and restored in the
        // finally block.
        Appersion usual = ApplicationData.Instance.appType;
        try
        {
            OpenForClass("");
            ApplicationData.Instance.appType = Appersion.InstitutionEdition;
            Child.Tap("tunerButton");
            Child.Wait(1);
            Child.Tap("VADUzaruVover(Clone)/Back");
            Child.Wait(1);
            Child.Tap("playButton");
            PlayToTheEnd(Layer, "tab institution");
            Child.Find("LessonCompleteNewPanel2");
            // In this edition no separate request for coins may be sent.
            Assert.Empty(room.Journal.For("add_quillo_currency"));
            PanelManager.PopPanel();
            Child.Wait(3);
            Leave();
        }
        finally
        {
            ApplicationData.Instance.appType = usual;
        }
    }

    [Fact]
    public void A_recorded_lesson_and_a_live_class_drive_the_strip()
    {
        Open("StavePractice", "ukulele", "playButton");
        SceneObject.FindComponent<StavePractice>().changeGameMode(GameMode.GameMode_Practice);
        // Times in the moves count from the event's absoluteTime. At 1200 the event is 200 old:
        // the move at 100 is due and the one at 400 is not, so the progress is 0.1.
        BITEventData_Move[] moves = [new() { time = 100, x = 0.1f }, new() { time = 400, x = 0.3f }];
        var scroll = new BITEvent { type = BITEventType_Scroll, absoluteTime = 1000, obj = new BITEvent_Scroll { children = moves } };
        Layer.Move(scroll, 1200, false);
        Assert.Equal(0.1f, Layer.getPlayProgress(), 0.001f);
        // With true the strip plays the rest of the event by itself, and after half a second it
        // has reached 0.3.
        Layer.Move(scroll, 1200, true);
        Child.Wait(0.5f);
        Assert.Equal(0.3f, Layer.getPlayProgress(), 0.001f);

        // Results behind the cursor are shown at once, the others when their beats come.
        int now = Layer.curBeatIndex;
        // Status 0 colours its beat red and status 5 green. The second result lies one beat ahead
        // and stays white until the run has passed the cursor's beat.
        BITEventData_StaveData[] results = [new() { beatIndex = now, status = 0 }, new() { beatIndex = now + 1, status = 5 }];
        Layer.PlaybackData(new BITEvent { obj = new BITEvent_StaveData { children = results } }, 1500, false);
        Assert.Equal((Color.red, Color.white), (ColorOf(Layer, "beatContentNode", now), ColorOf(Layer, "beatContentNode", now + 1)));
        Layer.enableAudioProcess = false;
        Layer.Play(false, -1, -1);
        Child.WaitUntil(() => Layer.curBeatIndex > now, "the next beat");
        Assert.Equal(Color.green, ColorOf(Layer, "beatContentNode", now + 1));
        Layer.Pause();

        bool hasEnded = false;
        Layer.setInLiveFlag(true);
        Layer.setOnGameOverEventCallback(_ => hasEnded = true);
        // The event holds this same array, so the change reaches scroll as well. At 2000 both
        // moves are past and the last one counts.
        moves[^1].x = 0.95f;
        Layer.Move(scroll, 2000, false);
        Child.Wait(0.5f);
        Assert.Equal(0.95f, Layer.getPlayProgress(), 0.001f);
        // Starts from 0.95, so only the last twentieth of the score has to play before the end is
        // reported.
        Layer.Item.onPlayClick();
        Child.WaitUntil(() => hasEnded, "the end");
        Assert.Equal((0, true), (Layer.Item.playStatus, Layer.isGameOver));
        Leave();
    }

    [Fact]
    public void A_pass_practice_posts_the_fields_of_its_host_and_leaves_the_buttons_to_it()
    {
        // The open screen only lends its place; the practice under test is created separately and
        // plays on a strip handed to it.
        Open("StavePractice", "ukulele", "playButton");
        SceneObject place = SceneObject.FindComponent<StavePractice>().Object;
        CCStaveLayer lent = CCStaveLayer.Create(false);
        lent.initAudioWarp();
        StavePractice practice = StavePractice.Create();
        List<string> told = [];
        var resource = new BITResource
        {
            id = 8,
            type = ResourceType.ResourceType_Stave,
            data = new StaveData { bgtName = SongInLesson() },
        };
        practice.ShowAsBranchTimeline(place, lent, resource, null, "9");
        // The host builds the posted fields itself from the level and the resource id, which is
        // why the post below must carry "8" as material_id.
        practice.registerResultCallback((_, level, _, id) => new() { ["material_id"] = id, ["score_level"] = level },
            (_, _, _) => told.Add("answer"), null);
        practice.registerActionCallback(() => told.Add("again"), () => told.Add("next"), () => told.Add("panel"));
        practice.BranchPlay();
        PlayToTheEnd(lent, "tab pass");
        Child.Tap(Panel + "Buttons/Next");
        JournalEntry post = Assert.Single(room.Journal.For("students/practice_score_new"));
        Assert.Equal(("8", "F", 3), (post["material_id"], post["score_level"], ResultData.Instance.resultTypeInt));
        // The order is part of the rule: the answer first, then the panel, then next. "again" must
        // not appear, as that button is not touched.
        Assert.Equal(["answer", "panel", "next"], told);
        Assert.False(practice.Object.Active);
        Child.Wait(1);
        Leave();
    }

    [Fact]
    public void A_numbered_practice_comes_back_with_its_own_song_after_its_view_has_shown_another()
    {
        room.TapTool("简谱练习");
        SceneObject place = Child.Find("nsLayer").getParent();
        NumberedScorePractice view = NumberedScorePractice.Create();
        var own = new BITResource
        {
            id = 44,
            type = ResourceType.ResourceType_NumberedScoreVideo,
            data = new VideoStaveData { bgtName = SongInLesson() },
        };
        view.ShowAsBranchTimeline(place, own, null);
        float seconds = view.numberedScoreLayer.totalTime;
        var other = new BITResource { id = 43, type = ResourceType.ResourceType_NumberedScore, data = new StaveData() };
        view.Show(place, other, BITShowMode.BITShowMode_Master);
        // Guards the test itself: if both songs were equally long, the last comparison would prove
        // nothing.
        Assert.NotEqual(seconds, view.numberedScoreLayer.totalTime);
        // Shown a second time with the same resource, the view must load its own song again and
        // not keep the one shown in between.
        view.ShowAsBranchTimeline(place, own, null);
        Assert.Equal(seconds, view.numberedScoreLayer.totalTime);
        EngineObject.DestroyNow(view.Object);
        Child.Tap("Bar/BackButton");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    /// <summary>
    /// Copies a packaged song to the place where the lesson would keep the file for this address,
    /// so it is found there under the returned name. Overwriting is allowed because more than one
    /// test calls this.
    /// </summary>
    static string SongInLesson()
    {
        const string Address = "http://localhost/passSong.bgt";
        string file = LessonUtil.URLtoLessonPath(Address, false);
        Directory.CreateDirectory(Path.GetDirectoryName(file));
        File.Copy(Platform.PackagedFolder + "/bgt/ukuleleSong.bgt", file, true);
        return Address;
    }

    [Fact]
    public void A_line_wider_than_the_page_follows_its_beats()
    {
        string file = Path.Combine(Platform.DataFolder, "wide.bgt");
        // Writes a two-part line with 32 short notes in one part, which makes it wider than the
        // page.
        File.WriteAllText(file,
            @"@Stave{\program 106 \tune 69,64,60,67}@M{\time 4/4 \tempo 120},`" + Times("32 ") + "`," + Times("1:3 ") + ";");
        (StavePracticeData.Instance.bgt_url, StavePracticeData.Instance.mp3_url1, StavePracticeData.Instance.mp3_url2) = (file, "", "");
        CSceneManager.Open("StaveVertical", []);
        Child.Find("staveVerticalCell-1");
        Child.Wait(0.5f);
        StaveVerticalLayer page = StaveVerticalLayer.staveLayer;
        SceneObject line = Child.Find("staveVerticalCell-1");
        Child.Drag(line, Child.PlaceOf(line) - new Vector2(250, 20));
        Child.Wait(0.3f);
        // A drag of 250 to the left must move the line by more than 200 without starting the run.
        Assert.True(Line().ScrollX < -200 && page.isRun == 0, "The line does not follow the finger.");
        Child.Tap("Controls/Play");
        Child.WaitUntil(() => page.isGameOver, "the end");
        Child.Wait(0.5f);
        room.TakePicture("tab wide");
        // At the end the line must stand at its furthest offset, so the last beats are in view and
        // it has not scrolled beyond them.
        Assert.Equal(page.maxCellOffset(page.lineRenderArr[1].lineWidth), Line().ScrollX, 1f);
        Child.Tap("Top/BackButton");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);

        CCStaveCell Line() => page.cellOfRow(1).Get<CCStaveCell>();
        static string Times(string text) => string.Concat(Enumerable.Repeat(text, 32));
    }
}
