/*
 * Takes a child through the staff practice, from the menu and inside a lesson, up to the rank
 * panel and the posts it causes. PlayToTheEnd waits for a run to start and finish, and
 * LetThePiecePlayItself turns a running practice into a well played one by letting the microphone
 * hear the piece. A run without that help gives the silent child who fails. The tests share one
 * Classroom, which the constructor enters, signs in to and clears of earlier posts.
 */
using com.quorble.Audio;
using com.quorble.Midi;
using CSAppScripts;
using CSNotation;
using Games;
using MusicEngine.Audio;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Tests.Staff;

/// <summary>The staff's practice from the menu and in a lesson, up to the rank panel.</summary>
[Collection("stage")]
public sealed class StaffScreenTests : IClassFixture<Classroom>, IDisposable
{
    const string Panel = "NewResultRankPanel/View/";

    /// <summary>
    /// A plain raw string, so each ${base} stays in the text as it is written. Resource 27 is the
    /// staff shown on the timeline; resource 28 joins the same score to a film, and the posts of
    /// its practice carry that id.
    /// </summary>
    const string Lesson = """
        { "error": 0, "data": { "id": 41, "name": "音阶", "course_id": 1, "video_url": "${base}/lessons-files/2/film.mp4", "property": {},
          "materials": [{ "id": 27, "type": "score", "show_type": 6, "url": "${base}/lessons-files/2/scale.bgt" }],
          "event_data": {
            "resources": [
              { "id": 27, "type": 24, "data": { "bgtName": "${base}/lessons-files/2/scale.bgt", "show_type": 6 } },
              { "id": 28, "type": 25, "data": { "bgtName": "${base}/lessons-files/2/scale.bgt", "videoUrl": "${base}/lessons-files/2/film.mp4" } }],
            "events": [
              { "time": 1000, "type": 1, "resourceId": 27, "x": 0, "y": 0 },
              { "time": 1000, "type": 4, "resourceId": 27, "x": 0.25 },
              { "time": 2000, "type": 2, "resourceId": 27 },
              { "time": 1000, "type": 12, "resourceId": 28, "subType": 3, "ruleArr": [1, 1, 3] }] } } }
        """;

    readonly Classroom room;
    readonly string answers = Directory.CreateTempSubdirectory("staff").FullName;

    public StaffScreenTests(Classroom room)
    {
        this.room = room;
        room.Enter();
        room.SignIn();
        room.Journal.Clear();
    }

    public void Dispose()
    {
        // The blank film's length and the device's hearing are kept outside this object, so they
        // are put back for the tests that follow.
        VideoPlayer.BlankLength = null;
        Device.HearsItself = false;
        Directory.Delete(answers, true);
    }

    Child Child => room.Child;
    /// <summary>
    /// Read again at each use, so after a change of scene it gives the layer of the current one.
    /// </summary>
    static MusicalNotationLayer Layer => MusicalNotationLayer.mnLayer;

    JournalEntry[] Posts(string call) => room.Journal.For(call);

    static ManualAudioDevice Device => (ManualAudioDevice)AudioSystem.Device;

    /// <summary>On a piano, with the microphone before the loudspeaker, and without the ear taking that for an echo.</summary>
    static void LetThePiecePlayItself()
    {
        // Call it once the practice is running. The metronome goes off so that its clicks do not
        // reach the microphone among the notes.
        Device.HearsItself = true;
        Layer._turnOnAllTrack();
        Layer.turnOffMetronome();
        MidiPlayer.midi_changeTrackInstrument(0, 0, 0);
        AudioProcess.enableES(0);
    }

    void PlayToTheEnd()
    {
        // Waiting for the start comes first: before it IsRun may still be 0, and the wait for the
        // end would be over at once.
        Child.WaitUntil(() => Layer.IsRun == 1, "start");
        Child.Wait(4);
        room.TakePicture("staff playing");
        Child.WaitUntil(() => Layer.IsRun == 0, "end", 40);
    }

    [Fact]
    public void Listening_posts_nothing_and_playing_ends_in_one_post_and_a_rank()
    {
        room.TapTool("曲谱练习");
        Child.WaitUntil(() => Child.Sees("GameModeButton") && Layer.trackNum > 0, "practice screen");
        Child.Wait(1);
        room.TakePicture("staff start");
        Child.Tap("GameModeButton/Button");
        Assert.Equal(("试听", "节拍器 OFF"), (Child.Read("GameModeButton"), Child.Read("MetroButton")));
        Child.Tap("PlayButton");
        PlayToTheEnd();
        // Gives a panel or a post the time to come, so that finding neither is a real result.
        Child.Wait(3);
        Assert.False(Child.Sees(Panel + "Grade"));
        Assert.Empty(Posts("score/playresult"));
        Child.Tap("PlayButton");
        Child.Wait(1);
        // After a run to the end the next one starts from the beginning, so one second in, little
        // progress has been made.
        Assert.InRange(Layer.getPlayProgress(), 0.01f, 0.2f);
        Child.Tap("button_pause");
        Child.Wait(0.5f);

        // Back from listening to playing; this second run is the one that counts.
        Child.Tap("GameModeButton/Button");
        Child.Tap("PlayButton");
        LetThePiecePlayItself();
        PlayToTheEnd();
        Assert.StartsWith("A", Child.Read(Panel + "Grade"));
        Assert.Equal("第 1 名", Child.Read(Panel + "Ranking"));
        Child.Wait(1);
        room.TakePicture("staff rank");
        // Single also proves that neither the full listening run nor the one broken off by a pause
        // has posted anything.
        JournalEntry post = Assert.Single(Posts("score/playresult"));
        Assert.Equal(("piano", "100", "1", "22"), (post["mid"], post["tempo"], post["state"], post["duration"]));

        Child.Tap(Panel + "Buttons/Again");
        // Read straight after the tap: the new run has begun and the points of the last one are
        // gone.
        Assert.Equal((1, "0"), (Layer.IsRun, Child.Read("Score")));
        Child.Tap("button_pause");
        Child.Wait(0.5f);
        Child.Tap("BackButton");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void The_track_panel_never_lets_the_last_staff_go()
    {
        CSceneManager.Open("StaffPanelsScene", []);
        Child.Tap("Tools/Tracks");
        Child.Wait(0.5f);
        room.TakePicture("staff tracks");
        // The first tap hides staff 0. The second asks the same of staff 1, by now the last one
        // shown, and must change nothing.
        Child.Tap("0/ShowButton");
        Child.Tap("1/ShowButton");
        Assert.Equal(("非显示", "显示"), (Child.Read("0/ShowButton"), Child.Read("1/ShowButton")));
        // With one staff left it becomes the current track, and the two are no longer combined.
        Assert.Equal((1, false), (Layer.curTrackIndex, Layer.combineFlag));
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Fact]
    public void A_lesson_holds_a_child_who_plays_nothing_and_lets_on_one_who_plays()
    {
        // The film has no real pictures here, so it is given a length of 24 s.
        VideoPlayer.BlankLength = _ => 24;
        Directory.CreateDirectory(answers + "/lessons");
        // The answer is stored under the path by which the service is asked for lesson 41, and
        // must be there before the lesson opens.
        File.WriteAllText(answers + "/lessons/41.json", Lesson);
        room.Service.AddAnswers(answers);
        LessonCatalog.Open("41");
        // The timeline moves the staff to 0.25, a value that a float holds exactly, so it can be
        // compared with ==.
        Child.WaitUntil(() => Child.Sees("MusicalNotationBIT") && Layer.getPlayProgress() == 0.25f, "staff on the timeline");
        room.TakePicture("staff in lesson");
        // Ten seconds after an event with two of countdown.
        var late = new BITEvent { absoluteTime = 500, obj = new BITEvent_Play { x = 0.2f, countdown = 2 } };
        SceneObject.FindComponent<MusicalNotationBIT>().BITPlay(late, 10500, false, 1);
        // The event is 10500 - 500 = 10000 ms old. Two of its ten seconds went on the countdown,
        // so the staff has played 8 s beyond 0.2.
        Assert.Equal(0.2f + 8 / Layer.totalTime, Layer.getPlayProgress(), 0.001f);

        Child.WaitUntil(() => Child.Sees("countdownTextNode"), "countdown");
        Assert.Equal("4", Child.Read("countdownTextNode"));
        Child.Wait(1.5f);
        room.TakePicture("staff countdown");
        MediaPlayer film = SceneObject.FindComponent<BITVideoPlayer>()._mediaPlayer;
        // During the countdown the film must stand still, or it would run ahead of the notes.
        Assert.Equal(0, film.CurrentTimeMs);
        PlayToTheEnd();
        // Film time is in milliseconds and staff time in seconds; they may differ by 300 ms.
        Assert.Equal(1000 * Layer.totalTime, film.CurrentTimeMs, 300f);
        Assert.Equal(("F", "我听不到声音……看看麦克风接好了吗？\n通关条件需1次达到B级，已完成0/1次"),
            (Child.Read(Panel + "Grade"), Child.Read(Panel + "Tip")));
        JournalEntry post = Assert.Single(Posts("students/play_score/28"));
        // No sound at all gives 0 points, grade F and no pass, still posted once under the film's
        // resource and the lesson.
        Assert.Equal(("0", "F", "0", "41"), (post["score"], post["score_level"], post["is_pass"], post["lesson_id"]));
        Child.Wait(1);
        room.TakePicture("staff unheard");
        Child.Tap(Panel + "Buttons/Next");
        Child.Wait(0.3f);
        room.TakePicture("staff locked");
        // Next must not let the child on before the practice is passed, so the panel is still
        // there.
        Assert.True(Child.Sees(Panel + "Grade"));
        Assert.Single(Posts("data_statistics"));

        Child.Tap(Panel + "Close");
        var view = SceneObject.FindComponent<MusicalNotationBIT>();
        view.BranchPlay();
        Child.Wait(6);
        Assert.Equal(1000 * Layer.curPlayTime, film.CurrentTimeMs, 300f);
        // Skips to near the end, since this silent run just has to finish and make its post.
        view.setPlayProgress(0.95f);
        PlayToTheEnd();
        Child.Wait(1);

        Child.Tap(Panel + "Buttons/Again");
        Child.WaitUntil(() => Layer.IsRun == 1, "start");
        LetThePiecePlayItself();
        PlayToTheEnd();
        Child.Wait(1);
        Child.Tap(Panel + "Buttons/Next");
        Child.WaitUntil(() => !Child.Sees("MusicalNotationBIT"), "lesson");
        // Third post of three: the first silent run, the one started by BranchPlay, and this one,
        // which passes and lets the lesson go on.
        Assert.Equal("1", Posts("students/play_score/28")[2]["is_pass"]);
        Assert.Empty(room.Faults);
    }
}
