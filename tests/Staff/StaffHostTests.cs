/*
 * Runs the staff inside the app's screens, first as a class practice with a room's echo and then
 * as a view led by a host. OpenPractice goes through the loading scene and waits for the staff,
 * and HearTheLoudspeaker feeds the played sound back to the microphone with a delay. The later
 * tests create a MusicalNotationBIT, call it as a lesson or a live class would, and read its
 * callbacks, its nodes and the posts in the room's journal. Classroom is one fixture for the whole
 * class, so each test enters it anew and clears the journal.
 */
using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.Midi;
using CSAppScripts;
using CSNotation;
using Games;
using MusicEngine.Audio;
using MusicEngine.Recording;
using SampleService;
using StageEngine;
using StgComm;
using Tests.Music;
using Xunit;

namespace Tests.Staff;

/// <summary>The staff in a room with loudspeakers, in a teacher's class, and under hosts that lead it.</summary>
[Collection("stage")]
public sealed class StaffHostTests : IClassFixture<Classroom>, IDisposable
{
    const string Panel = "NewResultRankPanel/View/";

    readonly Classroom room;
    /// <summary>
    /// GetTempFileName creates the file at once, so there is always one for Dispose to delete, also
    /// in tests that record no song.
    /// </summary>
    readonly string song = Path.GetTempFileName();

    public StaffHostTests(Classroom room)
    {
        this.room = room;
        room.Enter();
        room.Journal.Clear();
    }

    public void Dispose()
    {
        (Device.Heard, Device.Microphone) = (null, null);
        File.Delete(song);
    }

    Child Child => room.Child;
    static MusicalNotationLayer Layer => MusicalNotationLayer.mnLayer;
    static ManualAudioDevice Device => (ManualAudioDevice)AudioSystem.Device;

    /// <summary>
    /// Writes the redirect into the dictionary it is given, so pass one that is not used elsewhere.
    /// </summary>
    void OpenPractice(string backing, Dictionary<string, object> parameters)
    {
        StavePracticeData practice = StavePracticeData.Instance;
        (practice.bgt_url, practice.mp3_url2, practice.scoreId) = (Platform.PackagedFolder + "/bgt/piano.bgt", backing, "piano");
        // Who opens the practice through the loading screen need not name a score of the library.
        parameters["redirect"] = "MusicalNotationScene";
        CSceneManager.Open("LoadResourceScene", parameters);
        // The button can be there before the score is; trackNum above 0 tells that the staves are
        // loaded as well.
        Child.WaitUntil(() => Child.Sees("GameModeButton") && Layer.trackNum > 0, "practice screen");
        Child.Wait(0.5f);
    }

    /// <summary>
    /// The microphone hears the loudspeaker 30 ms late. An echo without any delay cannot be told from a player, and no room has one.
    /// </summary>
    static void HearTheLoudspeaker()
    {
        // The list is started afresh here, so its first sample belongs to this moment. It is heard
        // 0.03 s later, which also keeps the reading place behind the end of the list.
        double start = Device.Seconds + 0.03;
        List<float> stereo = Device.Heard = [];
        Device.HearsItself = false;
        Device.Microphone = time =>
        {
            if (time < start) return 0;
            double at = (time - start) * Mixer.Rate;
            // Samples lie left, right, left, right. At place 2.5 this takes the left samples 4 and
            // 6 and gives their mean.
            return float.Lerp(stereo[2 * (int)at], stereo[2 * (int)at + 2], (float)(at % 1));
        };
    }

    /// <summary>
    /// The child who plays passes. Silence must fail, and so must a piece whose own tracks sound as
    /// a piano through the loudspeaker.
    /// </summary>
    [Theory]
    [InlineData(true, false, "A", "1")]
    [InlineData(false, false, "F", "0")]
    [InlineData(false, true, "F", "0")]
    public void A_class_practice_grades_the_child_and_not_the_loudspeaker(bool childPlays, bool programPlays, string grade, string passes)
    {
        OpenPractice("", new() { ["practiceId"] = "77", ["lessonId"] = "41" });
        HearTheLoudspeaker();
        if (programPlays)
        {
            Layer._turnOnAllTrack();
            MidiPlayer.midi_changeTrackInstrument(0, 0, 0);
        }
        Child.Tap("PlayButton");
        Child.Wait(1);
        Assert.True(Layer.IsMetronomeOn);
        // The child joins after the start, while the metronome is already sounding in the room.
        if (childPlays) MadeChild.PlaysAlong(Layer, Instrument.Piano);
        Child.WaitUntil(() => Child.Sees(Panel + "Grade"), "grade", 40);
        JournalEntry post = Assert.Single(room.Journal.For("students/play_score/77"));
        // The first letter of the grade is enough here, so a sign after it does not matter.
        Assert.Equal((grade, passes, "41"), (post["score_level"][..1], post["is_pass"], post["lesson_id"]));
        // The first notes of the practice follow a few clicks, which must have told enough of the room.
        if (!childPlays) Assert.InRange(int.Parse(post["score"]), 0, 120);
        // A class practice posts under its own id and leaves out the post that a practice from the
        // menu makes.
        Assert.Empty(room.Journal.For("score/playresult"));
    }

    /// <summary>
    /// Twenty seconds of silence: the tests ask where the track stands, not how it sounds.
    /// </summary>
    static void MakeSong(string path)
    {
        var recorder = new WavRecorder(8000);
        recorder.Start(path);
        recorder.Write(new float[8000 * 20]);
        recorder.Stop();
    }

    [Fact]
    public void The_accompaniment_begins_after_a_count_in_of_the_metronome()
    {
        MakeSong(song);
        OpenPractice(song, []);
        Assert.Equal((true, "节拍器 ON"), (Layer.IsMetronomeOn, Child.Read("MetroButton")));
        Child.Tap("PlayButton");
        Child.Wait(1);
        // TrackTime is null while the recording is not playing. One second in, the count-in of 2.4
        // s is still going on.
        Assert.Null(AudioProcess.TrackTime(0));
        Child.Wait(3);
        // The strip's time includes the count-in, so after about 4 s the recording stands near 1.6
        // s.
        Assert.Equal(Layer.curPlayTime - 2.4f, AudioProcess.TrackTime(0).Value, 0.05);
        Child.Tap("button_pause");
        Assert.Null(AudioProcess.TrackTime(0));
    }

    // The lesson's view

    /// <summary>Its file is missing, so the packaged one stands in.</summary>
    static BITResource Score =>
        new() { id = 9, type = ResourceType.ResourceType_MusicalNotation, data = new StaveData { bgtName = "none.bgt" } };

    static SceneObject Screen => SceneObject.Find("Canvas");

    [Theory]
    [InlineData(1, "students/practice_score_new")]
    [InlineData(2, "students/play_score/9")]
    public void A_host_that_leads_from_practice_to_practice_gets_the_post_and_the_buttons(int mode, string path)
    {
        List<string> told = [];
        LessonData.Instance.lessonId = "41";
        MusicalNotationBIT view = MusicalNotationBIT.Create();
        view.registerActionCallback(() => told.Add("again"), () => told.Add("next"), () => told.Add("panel"));
        // The first function adds fields to the post before it is sent; the second is called when
        // the answer arrives.
        view.registerResultCallback((_, level, lesson, id) => new() { ["own"] = $"{level} {lesson} {id}" },
            (_, _, _) => told.Add("answer"));
        // A result left over from an earlier practice. Showing the score must empty the list, or
        // it would count towards this grade.
        PlayData.Instance.play_beats_status_arr.Add(0);
        view.ShowAsPassPractice(Screen, Score, null, mode);
        Assert.Equal(("9", 0), (PlayData.Instance.id, PlayData.Instance.play_beats_status_arr.Count));
        // Starts near the end, so that the grade comes soon.
        view.setPlayProgress(0.9f);
        view.BranchPlay();
        Child.WaitUntil(() => Child.Sees(Panel + "Grade"), "grade");
        Child.Wait(1);
        Child.Tap(Panel + "Buttons/Next");
        // The order matters to the host: the answer is in before the panel is announced, and the
        // next practice waits for the tap.
        Assert.Equal(["answer", "panel", "next"], told);
        Assert.Equal(("F 41 9", 3), (Assert.Single(room.Journal.For(path))["own"], ResultData.Instance.resultTypeInt));
        EngineObject.DestroyNow(view.Object);
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_score_that_is_shown_again_keeps_its_chosen_beat_and_loses_its_colours()
    {
        MusicalNotationBIT view = MusicalNotationBIT.Create();
        view.Show(Screen, Score, BITShowMode.BITShowMode_Editor);
        Child.Wait(0.5f);
        Assert.True(view.mnLayer.enableSelectBeat);
        view.mnLayer.setSelectedBeatIndex(0, 1);
        view.mnLayer.changeBeatNodeColor(0, 1, 0, false);
        // There is no lower staff to colour.
        view.mnLayer.changeBeatNodeColor(0, 1, 1, false);
        // Progress is set so that the second Show can be seen to keep it, while Hidden followed by
        // Show goes back to 0.
        view.setPlayProgress(0.01f);

        view.Show(Screen, Score, BITShowMode.BITShowMode_Editor);
        Child.Wait(0.5f);
        Assert.Equal((Color.black, true, 0.01f), (
            Child.Find("beatContentNode/ccNode-1/skimageNode-doColor").getColor(),
            Child.Sees("selectedNode"), MathF.Round(view.Progress, 3)));
        view.Hidden();
        view.Show(Screen, Score, BITShowMode.BITShowMode_Editor);
        Assert.Equal(0, view.Progress);
        EngineObject.DestroyNow(view.Object);
        Assert.Empty(room.Faults);
    }

    /// <summary>The views of a lesson stay, and share one scorer, one player and one set of recordings.</summary>
    [Fact]
    public void A_score_that_comes_again_after_other_practices_has_its_own_points_speed_and_accompaniment()
    {
        LessonData.Instance.lessonId = "41";
        // The folder must exist before the song is written into it. The resource names just
        // own.wav, which is looked for in the folder of the current lesson.
        LessonUtil.CreateLessonPath("41");
        string own = LessonUtil.lessonPath("41") + "own.wav";
        MakeSong(own);
        BITResource score = Score;
        score.data = new StaveData { bgtName = "none.bgt", accompaniment_url = "own.wav" };
        // As a practice with several tracks sets it for itself.
        MusicNotationConfig.spaceHeight = 10;
        var play = new BITEvent { obj = new BITEvent_Play() };
        MusicalNotationBIT view = MusicalNotationBIT.Create();
        view.Show(Screen, score, BITShowMode.BITShowMode_Master);
        Child.Wait(0.1f);
        // The strings span four spaces of 16, so the view has put its own space height in place of
        // the 10 set above.
        Assert.Equal(4 * 16, Child.Find("stringContentNode").Rect.Size.y);
        view.Hidden();
        view.BITPlay(play, 0, true, 1);
        // A hidden view must ignore a play event, or it would sound behind another practice.
        Assert.False(view.IsPlaying);

        // From here to the next Show, other practices change the shared state: points, speed and
        // recordings. The view has to set all three back.
        var drums = new StripScore(_ => { });
        drums.UseDrumPoints();
        drums.Init();
        MidiPlayer.setSpeed(0.5f);
        AudioProcess.clearAllTracks();
        view.Show(Screen, score, BITShowMode.BITShowMode_Master);
        view.BITPlay(play, 0, true, 1);
        Child.Wait(1);
        // Checked in turn: the recording runs, the speed is normal again, and the first entry of
        // the points is 20 and not that of the drums.
        Assert.Equal((true, 1f, 20f), (AudioProcess.TrackTime(0) > 0, MidiPlayer.getSpeed(), GameScoreClass.StatusArr[0]));
        // A practice that interrupts it leaves its own recordings, or none.
        view.BITPause(null, false);
        AudioProcess.clearAllTracks();
        view.BITPlay(play, 500, true, 1);
        Child.Wait(0.5f);
        Assert.True(AudioProcess.TrackTime(0) > 0);
        view.setPlayProgress(0.99f);
        Child.WaitUntil(() => !view.IsPlaying, "end");
        // The time is in milliseconds. A minute is past the end of the piece, so the event must
        // not start it, while time 0 afterwards must.
        view.BITPlay(play, 60000, true, 1);
        Assert.False(view.IsPlaying);
        view.BITPlay(play, 0, true, 1);
        Assert.True(view.IsPlaying);
        drums.Release();
        EngineObject.DestroyNow(view.Object);
        File.Delete(own);
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_live_class_shows_stored_results_and_is_told_of_the_end_without_a_grade()
    {
        List<string> told = [];
        MusicalNotationBIT view = MusicalNotationBIT.Create();
        view.Item.onPauseEventCallback = (_, _, x) => told.Add("pause " + x);
        view.Item.onGameOverEventCallback = _ => told.Add("over");
        // Live mode is set before Show, so the view is already in it when the score appears.
        view.setInLiveMode(3);
        view.Show(Screen, Score, BITShowMode.BITShowMode_Master);
        Child.Wait(0.1f);
        // Status 0 marks beat 1 as missed, and playing the stored result back colours it red
        // without any playing.
        var missed = new BITEvent_StaveData { children = [new() { beatIndex = 1, status = 0 }] };
        view.PlaybackData(new BITEvent { obj = missed }, 0, false);
        Child.Wait(0.5f);
        Assert.Equal(Color.red, Child.Find("beatContentNode/ccNode-1/skimageNode-doColor").getColor());

        view.Move(new BITEvent { type = BITEventType.BITEventType_Scroll, obj = new BITEvent_Scroll { children = [new() { x = 0.9f }] } },
            0, false);
        Child.Wait(0.5f);
        Assert.Equal(0.9f, view.Progress, 0.001f);
        view.Item.onPlayClick();
        Child.WaitUntil(() => !view.IsPlaying, "end");
        // Leaves time for a rank panel to appear, so that its absence below means something.
        Child.Wait(3);
        Assert.Equal(["pause 1", "over"], told);
        Assert.False(Child.Sees(Panel + "Grade"));
        EngineObject.DestroyNow(view.Object);
        Assert.Empty(room.Faults);
    }
}
