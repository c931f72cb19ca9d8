/*
 * Plays the games that follow a score from the side of a scripted child. A test enters the shared
 * Classroom, opens a game from the catalog, often with its sample JSON changed first, waits for
 * the start and then acts through Child or calls the game component as a script would.
 * LittleStar.Staff tells where the music is: IsRun is 0 while the staff waits for a note and 1
 * while it moves. Each test ends by requiring that room.Faults is empty.
 */
using System.Text.Json.Nodes;
using com.quorble.Audio;
using CSAppScripts;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

/// <summary>
/// xUnit builds one Classroom for the class and hands it to every test, so what a test leaves in
/// the room, such as journal entries, can still be there for the next one. The collection keeps
/// these tests from running beside others that use the stage.
/// </summary>
[Collection("stage")]
public sealed class PlayAlongTests(Classroom room) : IClassFixture<Classroom>
{
    [Fact]
    public void A_script_can_pass_waiting_notes_send_a_star_and_move_the_clef()
    {
        room.Enter(Appersion.StandardEdition);
        GameCatalog.Open(134, "跟着谱子弹");
        Child child = room.Child;
        child.AwaitStart();
        var game = SceneObject.FindComponent<NewKeyboardPianoGameMusicPlay>();
        void AwaitNote() => child.WaitUntil(() => LittleStar.Staff.IsRun == 0, "note");

        SceneObject clef = LittleStar.Staff.GetMeasureNode1().Transform.Find("ccNode-0").Object;
        float place = clef.Transform.LocalPosition.x;
        game.SetNodePosition(30, 0);
        Assert.Equal(place + 30, clef.Transform.LocalPosition.x, 0.01f);

        // The sign of x tells whether the key of pitch 48 lies beyond the left edge of the screen.
        // It starts there, is still there 0.3 seconds after InitkeyBorad, and has come in by 0.5
        // seconds, at most a fourteenth of the screen from the edge.
        float LowC() => Child.PlaceOf(SceneObject.FindComponent<KeyboardManager>().GetKeyForPitch(48).Object).x;
        Assert.True(LowC() < 0);
        game.InitkeyBorad();
        child.Wait(0.3f);
        Assert.True(LowC() < 0);
        child.Wait(0.2f);
        Assert.InRange(LowC(), 0, Platform.ScreenWidth / 14f);

        // A note is worth ten points once per stop: the second OnAudioChord comes while the staff
        // has not yet reached another note, and the points stay at 10.
        AwaitNote();
        game.OnAudioChord();
        game.OnAudioChord();
        Assert.Equal("10", child.Points());

        AwaitNote();
        // DelayStartTune judges the frequency left in currentFre. 300 Hz is more than two
        // semitones above middle C and earns nothing, while 262 Hz is close to its 261.6 Hz and
        // brings the points from 10 to 20.
        AudioTuneManager.Instance.currentFre = 300;
        game.DelayStartTune();
        Assert.Equal("10", child.Points());
        AudioTuneManager.Instance.currentFre = 262;
        game.DelayStartTune();
        Assert.Equal("20", child.Points());

        // The star is looked for 0.4 seconds after the call, while it is still on the screen. The
        // next note is passed in the meantime, so the star must not hold up the game, and it must
        // vanish by itself.
        game.GetStar();
        child.Wait(0.4f);
        room.TakePicture("star");
        Assert.True(child.Sees("starPrefab"));
        AwaitNote();
        game.OnAudioChord();
        child.WaitUntil(() => !child.Sees("starPrefab"), "end of the star");
        game.InitUI();
        Assert.Equal("0", child.Points());
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_script_can_choose_the_music_and_hide_the_clefs_and_a_template_opens_its_mode_panels()
    {
        room.Enter(Appersion.StandardEdition);
        GameCatalog.Open(109, "双手弹小星星");
        Child child = room.Child;
        child.AwaitStart();
        var game = SceneObject.FindComponent<NewPianoGameMusicPlay>();
        child.WaitUntil(() => AudioProcess.TrackTime(0) > 0.5f, "music", 10);
        // Neither call may restart or stop the running track: after half a second its time must be
        // half a second further, give or take 0.1.
        foreach (Action choose in (Action[])[game.SetMusic, game.SetBgtSpeed])
        {
            float time = AudioProcess.TrackTime(0).Value;
            choose();
            child.Wait(0.5f);
            Assert.Equal(time + 0.5f, AudioProcess.TrackTime(0).Value, 0.1f);
        }

        SceneObject[] measures = [LittleStar.Staff.GetMeasureNode1(), LittleStar.Staff.GetMeasureNode2()];
        SceneObject[] clefs = Array.ConvertAll(measures, node => node.Transform.Find("ccNode-0").Object);
        game.HideNode();
        Assert.All(clefs, clef => Assert.False(clef.Active));

        // The panel is found beneath the button that is handed over. Exit is tried first so that
        // Enter has a hidden panel to show; a new panel that was visible anyway would prove
        // nothing.
        var button = new SceneObject("Mode");
        var panel = new SceneObject("ModePanel");
        panel.Transform.SetParent(button.Transform, false);
        game.OnExitModeButton(button);
        Assert.False(panel.Active);
        game.OnEnterModeButton(button);
        Assert.True(panel.Active);
        Assert.Empty(room.Faults);
    }

    /// <summary>On a real piano, note by note; then a film closes the material.</summary>
    [Theory]
    [InlineData(134, "跟着谱子弹")]
    [InlineData(109, "双手弹小星星")]
    [InlineData(88, "钢琴大谱表")]
    public void All_notes_right_earn_their_stars_also_behind_a_closing_film(int type, string name)
    {
        room.Enter();
        // The journal is shared with the other tests of the class, so older results have to go
        // before this test waits for its own post and reads the last play_score entry.
        room.Journal.Clear();
        JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(type, name).File));
        JsonNode entry = sample["data"]["materials"][0]["game_group"]["game_data"][0]["material_data"][0];
        entry["pianoOrKey"] = 0;
        // The film belongs to the second part, whose next index of -1 ends the material. This
        // string is not interpolated, so ${base} stays as it is until the whole sample has been
        // written out and Replace puts in the address of the service.
        entry["parts"] = JsonNode.Parse("""
            [{"mode":3},{"mode":1,"video_url":"${base}/samples/GRhythm_PianoGameForMusicScore/intro.mp4","next":[{"index":-1}]}]
            """);
        GameCatalog.Open(type, name,
            new Dictionary<string, object> { ["jsonData"] = sample.ToJsonString().Replace("${base}", room.Service.Address) });
        Child child = room.Child;
        child.AwaitStart();
        // The handler has to be in place before the wait for the film, since the film comes only
        // after the first part has been played to its end.
        LittleStar.AtEachStop(child, child.Sound);
        child.WaitUntil(() => child.Sees("VideoPanel"), "film");
        child.Wait(0.5f);
        room.TakePicture("closing film " + type);
        Assert.False(child.Sees("StaveLeft"));
        child.AwaitPost("getStar=3");
        Assert.Equal("3", room.Journal.For("play_score")[^1]["getStar"]);
        child.AwaitPanel();
        child.Wait(1.5f);
        room.TakePicture("result after the film " + type);
        Assert.False(child.Sees("VideoPanel"));
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void The_score_at_the_end_shows_what_the_child_played_and_not_the_demonstration_after_it()
    {
        room.Enter();
        JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(109, "双手弹小星星").File));
        JsonNode entry = sample["data"]["materials"][0]["game_group"]["game_data"][0]["material_data"][0];
        // The part of mode 4 is left unplayed: the test makes no sound at all. The part of mode 2
        // then demonstrates the notes, and they must not be credited to the child.
        entry["parts"] = JsonNode.Parse("""[{"mode":4},{"mode":2,"next":[{"index":-1}]}]""");
        GameCatalog.Open(109, "双手弹小星星",
            new Dictionary<string, object> { ["jsonData"] = sample.ToJsonString().Replace("${base}", room.Service.Address) });
        Child child = room.Child;
        child.WaitUntil(() => child.Sees("MusicScoreParent"), "score", 120);
        child.Wait(1.5f);
        room.TakePicture("score after a demonstration");
        SceneObject head = BeatFlash.HeadsOf(LittleStar.Staff.GetBeatNode(0, 1)).First();
        // Red marks the first note as not played. Had the demonstration been counted as the
        // child's playing, this head would have another colour.
        Assert.Equal(Color.Parse("#FF4848"), head.Get<SpriteRenderer>().Color);
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_note_played_just_before_the_run_begins_anew_does_not_count_in_it()
    {
        room.Enter();
        GameCatalog.Open(88);
        Child child = room.Child;
        child.AwaitStart();
        var game = SceneObject.FindComponent<PianoGameMusicPlay>();
        game.DealGameData(1);
        child.AwaitStart();
        child.Tap("RightHand");
        child.AwaitStart();
        // The first note is due at its beat times the length of a quarter. Singing before that
        // moment would not test a note that belongs to the old run.
        child.WaitUntil(() => LittleStar.Staff.CurPlayTime >= LittleStar.Melody[0].Beat * LittleStar.Quarter, "note");
        // The sound begins 0.05 seconds before the reset and goes on for half a second into the
        // new run, so neither a late judgement of the old note nor the held tone may bring points.
        child.Sing(261.6);
        child.Wait(0.05f);
        game.onResetButtonClick();
        child.Wait(0.5f);
        child.Hush();
        Assert.Equal("0", child.Points());
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_staff_that_waits_for_a_note_hears_it_after_a_tuner_in_the_pause()
    {
        room.Enter();
        GameCatalog.Open(134, "跟着谱子弹");
        Child child = room.Child;
        child.AwaitStart();
        child.WaitUntil(() => LittleStar.Staff.IsRun == 0, "first note");
        LittleGameBase game = SceneObject.FindComponent<LittleGameBase>();
        // The tuner is used while the staff stands at the first note. If the game did not listen
        // again afterwards, the sung middle C would go unheard and IsRun would not return to 1
        // within three seconds.
        child.TuneInThePause(game);
        child.Sing(261.6);
        child.WaitUntil(() => LittleStar.Staff.IsRun == 1, "the note, heard", 3);
        child.Hush();
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_film_that_was_left_keeps_no_empty_frame_on_the_next_score()
    {
        room.Enter();
        GameCatalog.Open(134, "录下我的演奏");
        Child child = room.Child;
        // Starts a recording from the tip panel and checks that the camera picture is there. The
        // panel gets 0.6 seconds before the tap, and the static flag is set back each time because
        // it outlives a single game.
        void Film()
        {
            child.Find("RecordTipPanel/View/Right");
            child.Wait(0.6f);
            LittleGameBase.isReplayKitAll = false;
            child.Tap("RecordTipPanel/View/Right");
            child.AwaitStart();
            Assert.True(child.Sees("RawImage"));
        }
        Film();
        LittleGameBase game = SceneObject.FindComponent<LittleGameBase>();
        // The game is set up again from its own material and under the same parent while the first
        // film is still running. A frame left over from that film would be found here without a
        // playing camera texture.
        LittleGameBase.SetData(134, game.jsonDataStr, game.Transform.Parent.Object, LittleGameMode.In_Class);
        child.Wait(0.2f);
        // Whoever is asked anew sees itself.
        Assert.True(child.Find("RawImage").Get<RawImage>().Texture is WebCamTexture { IsPlaying: true });
        game.BranchPlay();
        Film();
        StgComm.CSceneManager.BackScene();
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Theory]
    [InlineData(134, "跟着谱子弹")]
    [InlineData(109, "双手弹小星星")]
    public void The_words_of_a_song_stand_above_the_keys(int type, string name)
    {
        room.Enter();
        JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(type, name).File));
        sample["data"]["materials"][0]["game_group"]["game_data"][0]["material_data"][0]["bgt"] =
            "${base}/samples/GRhythm_MNModeSingLayer/morning.bgt";
        GameCatalog.Open(type, name,
            new Dictionary<string, object> { ["jsonData"] = sample.ToJsonString().Replace("${base}", room.Service.Address) });
        Child child = room.Child;
        child.AwaitStart();
        room.TakePicture("words " + type);
        // A word is written in the upper part of its box.
        const float Keys = 230, Rise = 20, HalfAWord = 13;
        // With these numbers the word has to stand between 243 and 330: above the 230 of the keys
        // by half its own height, and no more than 100 above them.
        Assert.InRange(Child.PlaceOf(child.Find("lyricsContentNode/ccNode-0/lyricsNode")).y + Rise, Keys + HalfAWord, Keys + 100);
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void Low_notes_of_a_large_staff_stand_on_the_paper()
    {
        room.Enter();
        using var folder = new Tests.Foundation.TempFolder();
        // Four quarter notes fill one measure, the last being the lowest. The folder is declared
        // with using, so it lasts until the test ends and the service can read the score from it
        // under the name "low".
        File.WriteAllText(folder.Path + "/low-notes.bgt", "@M{\\time 4/4 \\tempo 96 \\key C}, `4 4 4 4 `,o a, e, c,;");
        room.Service.AddFolder("low", folder.Path);
        JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(134, "跟着谱子弹").File));
        sample["data"]["materials"][0]["game_group"]["game_data"][0]["material_data"][0]["bgt"] = "${base}/low/low-notes.bgt";
        GameCatalog.OpenSample(sample.ToJsonString());
        room.Child.AwaitStart();
        room.TakePicture("low notes");
        const float Keys = 230;
        // Measures and beats count from 0, so (0, 3) is the fourth note of the first measure. Its
        // head must lie between 230 and 290, above the keys and not hidden by them.
        SceneObject lowest = LittleStar.Staff.GetBeatNode(0, 3).getChildren().First(part => part.Name.EndsWith("doColor"));
        Assert.InRange(Child.PlaceOf(lowest).y, Keys, Keys + 60);
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_script_can_begin_the_keyboard_practice_anew_in_another_place()
    {
        room.Enter(Appersion.StandardEdition);
        GameCatalog.Open(138, "钢琴陪练");
        Child child = room.Child;
        child.WaitUntil(() => SceneObject.FindComponent<KeyboardPianoAndClockPractice>() != null, "practice");
        var game = SceneObject.FindComponent<KeyboardPianoAndClockPractice>();
        // Waiting for 1 before 0 matters: a staff that has not started yet could otherwise pass
        // for one that has stopped at a note. The points must read 10 each time, so the second
        // round has to begin from zero.
        void PlayFirstNote()
        {
            child.WaitUntil(() => LittleStar.Staff.IsRun == 1, "start", 40);
            child.WaitUntil(() => LittleStar.Staff.IsRun == 0, "note");
            child.Press(60);
            Assert.Equal("10", child.Points());
        }
        PlayFirstNote();
        // The place is remembered because SetParent moves mnPractice under the game itself. It is
        // put back before PlayGame, and the second round is played where the first was.
        SceneObject place = game.mnPractice.Transform.Parent.Object;
        game.InitUI();
        game.SetParent(game.Object);
        Assert.Equal(("0", game.Transform), (child.Points(), game.mnPractice.Transform.Parent));
        game.SetParent(place);
        game.PlayGame();
        PlayFirstNote();

        FollowingKeys keys = game.Object.GetInChildren<FollowingKeys>();
        keys.Light(61);
        Assert.True(keys.keyboardManager.GetKeyForPitch(61).Transform.Find("keycorrectTips").Object.Active);

        // The callback is static, yet the meter of the practice in the scene must move.
        KeyboardPianoAndClockPractice.RecordVolumeCallback(-99.5f);
        Assert.Equal(0.5f, game.Transform.Find("Meter/Image").Get<Image>().FillAmount);
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void The_keyboard_practice_rests_behind_another_window_also_when_its_result_has_led_on_to_the_whole_piece()
    {
        room.Enter();
        Child child = room.Child;
        GameCatalog.Open(138, "钢琴陪练", new Dictionary<string, object> { ["redirect"] = "HomeWorkScene" });
        child.WaitUntil(() => LittleStar.Staff != null && LittleStar.Staff.IsRun == 1, "start", 40);
        // The child presses the right key at every stop until the result panel appears, and its
        // Step button then leads on to the whole piece.
        LittleStar.AtEachStop(child, child.Press);
        child.AwaitPanel();
        child.Wait(1);
        child.Tap("LessonCompleteNewPanel2/View/Step");
        child.WaitUntil(() => LittleStar.Staff.IsRun == 1, "whole piece", 40);
        // False comes first, so the practice is paused before true has to wake it. The component
        // is looked up in each round, which finds the practice that is in the scene by then.
        foreach (bool isInFront in (bool[])[false, true])
        {
            SceneObject.FindComponent<HomeWorkScene>().Follow(isInFront);
            Assert.Equal(!isInFront, SceneObject.FindComponent<KeyboardPianoAndClockPractice>().IsPaused);
        }
        Assert.Empty(room.Faults);
    }
}
