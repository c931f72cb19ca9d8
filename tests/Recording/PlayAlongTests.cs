/*
 * These tests play the staff games as a child does and check what is filmed, posted and kept. Each
 * opens a card, answers the question about filming in RecordTipPanel where one comes, waits for
 * the start, and then looks at the screen, the film files and the journal of the service. OpenWith
 * changes the card's material first, for cases that no card has. The games leave static state
 * behind, so a test ends in the menu, mostly through Leave, which also checks that no faults were
 * noted.
 */
using com.quorble.Audio;
using CSAppScripts;
using CSGames;
using Games;
using StageEngine;
using StgComm;
using Xunit;

namespace Tests.Recording;

[Collection("stage")]
public sealed class PlayAlongTests(Classroom room) : RecordingRoom(room)
{
    const string Homework = "录下我的演奏", Main = "btns/Btn_SubmitB";

    /// <summary>Opens a card with something changed in its material.</summary>
    void OpenWith(int type, string card, string old, string instead)
    {
        Enter();
        string sample = File.ReadAllText(GameCatalog.Find(type, card).File).Replace("${base}", Room.Service.Address);
        // Replace does nothing when the words are missing, and the test would then run on the
        // unchanged material and prove nothing.
        Assert.Contains(old, sample);
        GameCatalog.Open(type, card, new Dictionary<string, object> { ["jsonData"] = sample.Replace(old, instead) });
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Filmed_homework_waits_until_it_is_handed_in(bool filmsScreen)
    {
        Open(134, Homework);
        // The flag is static, so it outlives this game and applies to the second opening below as
        // well.
        LittleGameBase.isReplayKitAll = filmsScreen;
        Press("RecordTipPanel/View/Right");
        Child.AwaitStart();
        Child.Wait(3);
        Room.TakePicture("play-along filmed " + filmsScreen);
        if (!filmsScreen)
        {
            // A texture registered under a number and announced with that number has to appear in
            // one of the game's own views.
            var pushed = new Texture(8, 8);
            ExternalTexture.Register(96, pushed);
            KeyPlayGame.updateCallBack(96, 0);
            KeyPlayGame game = KeyPlayGame.newPianoGameMusicPlay;
            Assert.Contains(game.Object.GetAllInChildren<RawImage>(), view => view.Texture == pushed);
            // The game is told through this event that its film is done, so the handler has to be
            // attached before the round ends.
            NativeBridgeHelper.Instance.onAndroidRecordFinish += game.RecordVideoOnComplete;
        }
        // The first look for the film comes only after three seconds.
        Child.WaitUntil(() => LittleGameBase.GetCurrGame(134).Get<PerformanceRecorder>().IsResultOpen, "film's end", 100);
        // The time is taken when the result is open and not when the playing ends, so the preview
        // has two seconds from there.
        double ended = Time.Now;
        WaitFor(Main);
        Assert.InRange(Time.Now - ended, 0, 2);
        Room.TakePicture("play-along preview " + filmsScreen);
        string first = Assert.Single(Films);
        if (!filmsScreen)
        {
            Press("btns/Btn_ReplayL");
            Child.AwaitStart();
            Assert.True(Child.Sees("KeyboardMask"), "A child at a real piano is no longer heard.");
            WaitFor(Main);
            // There is still just one film, but under another name: the new take has replaced the
            // first one.
            Assert.NotEqual(first, Assert.Single(Films));
        }
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        // Going back from the preview is no hand-in, so nothing may have been posted.
        Assert.Empty(Room.Journal.For(ResultCall));

        Open(134, Homework);
        // No take is made this time. The button is there because the film of the last visit is
        // offered again.
        Press(Main);
        Child.AwaitPanel();
        LittleGameBase.isReplayKitAll = true;
        string[] steps = ["play_score_upload_token", "storage", "job_submit"];
        // Each request is turned into the step its path contains. Others give null, which OfType
        // drops, so the comparison covers both the order and the number of the three steps.
        Assert.Equal(steps, Room.Journal.Entries.Select(entry => Array.Find(steps, entry.Path.Contains)).OfType<string>());
        Child.WaitUntil(() => Room.Journal.For(ResultCall).Any(post => post["getStar"] == "3"), "result");
        Assert.Empty(Films);
        Leave();
    }

    [Fact]
    public void A_child_that_cuts_the_guide_short_by_a_button_of_the_game_is_still_filmed()
    {
        Enter();
        string voice = Room.Service.Address + "/samples/GRhythm_CreativeMS/compose.mp3";
        OpenWith(134, Homework, "\"guide_audio\": \"\"", $"\"guide_audio\": \"{voice}\"");
        // The guide has to be sounding before the next tap, or there would be nothing to cut
        // short.
        Child.WaitUntil(() => AudioManager.Instance.isPlaying, "guide");
        Press("SwitchType/bg");
        Press("RecordTipPanel/View/Right");
        Child.AwaitStart();
        Leave();
    }

    [Fact]
    public void A_spoken_first_part_waits_until_the_child_has_said_whether_to_be_filmed()
    {
        Enter();
        string voice = Room.Service.Address + "/samples/GRhythm_PianoGameForMusicScore/prompt.mp3";
        const string Parts = "\"parts\": [";
        // The spoken part is put before the others, which moves the former first part to index 1,
        // where "next" points.
        OpenWith(134, Homework, Parts, Parts + $$""" { "mode": 5, "audio_url": "{{voice}}", "next": [{ "index": 1 }] }, """);
        Child.Find("RecordTipPanel");
        Child.Wait(8);
        // After eight seconds without an answer the staff must still stand. Only the answer below
        // lets it start.
        Assert.Equal(0, LittleStar.Staff.IsRun);
        Press("RecordTipPanel/View/Right");
        Child.AwaitStart();
        Leave();
    }

    [Fact]
    public void A_film_that_is_no_homework_goes_with_the_game_and_its_sound_is_kept()
    {
        OpenWith(134, Homework, "\"is_job\": true", "\"is_job\": false");
        Press("RecordTipPanel/View/Right");
        Child.AwaitStart();
        WaitFor(Main);
        Room.TakePicture("play-along preview of no homework");
        Press(Main);
        Child.AwaitPanel();
        // The film outlasts the result panel, since the child can still listen to it there. It is
        // gone only after Leave, as the end of the test checks.
        Assert.Single(Films);

        string sound = "";
        ((PlayAlongGame)LittleGameBase.GetCurrGame(134)).WithRecording(path => sound = path);
        // The path comes through a callback, possibly many frames later, so the test waits until
        // the string is filled.
        Child.WaitUntil(() => sound != "", "MP3", 3000);
        Assert.True(new FileInfo(sound).Length > 1000);
        Press(ReviewButtons + "Listen");
        Child.Wait(0.5f);
        Room.TakePicture("play-along played back");

        PanelManager.ClosePanel("PianoResultRankPanel");
        SceneObject.FindComponent<HomeWorkScene>().replay();
        Press("RecordTipPanel/View/Left");
        Child.AwaitStart();
        Child.AwaitPanel();
        // Without this the next wait would be met at once by the path of the first MP3.
        sound = "";
        ((PlayAlongGame)LittleGameBase.GetCurrGame(134)).WithRecording(path => sound = path);
        Child.WaitUntil(() => sound != "", "MP3 without a film", 3000);
        Child.Wait(1);
        Room.TakePicture("play-along declined");
        Assert.True(Child.Sees(ReviewButtons + "Listen"));
        Leave();
        Assert.Empty(Films);
    }

    [Fact]
    public void The_result_buttons_repeat_the_material_and_go_on()
    {
        Open(109, "双手弹小星星");
        // Only two notes are played, at 10 points each, which makes the 20 below. The rest of the
        // round runs out without the child.
        Child.InTime(Child.Press, LittleStar.Melody.Take(2));
        Child.Wait(0.5f);
        Assert.Equal("20", Child.Points());
        Child.AwaitPanel();
        ResultData.Instance.shareButtonCallBack();
        // No film was made in this round, so sharing can only answer with a message.
        WaitForWords(UploadChain.NoFile);
        Press(ReviewButtons + "Again");
        Child.AwaitStart();
        Child.Wait(2);
        Room.TakePicture("play-along again");
        Assert.Equal("0", Child.Points());
        Child.AwaitPanel();
        Press(ReviewButtons + "Next");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void The_score_scene_judges_a_piano_colours_the_notes_and_shares_the_run()
    {
        Open(0, "钢琴曲谱");
        Child.AwaitStart();
        Child.Tap("RightHand");
        Child.Wait(1);
        // Each 67 is sounded as 63, so the run has wrong notes beside the right ones and both
        // colours of note heads can be checked.
        Child.InTime(pitch => Child.Sound(pitch == 67 ? 63 : pitch));
        WaitFor("GameOverPanel");
        Child.Wait(1);
        Room.TakePicture("score scene");
        Assert.Equal("78", Child.Read("TotalScore"));
        Color HeadOf(int beat) => BeatFlash.HeadsOf(LittleStar.Staff.GetBeatNode(0, beat)).First().Get<SpriteRenderer>().Color;
        Assert.Equal((Color.Parse("#4AD326"), Color.Parse("#FF4848")), (HeadOf(2), HeadOf(3)));

        Press("ShareButton");
        Child.WaitUntil(() => Child.Sees("ShareWXPanel"), "MP3 to share", 3000);
        PanelManager.PopPanel();
        Press("OnceAgainButton");
        Child.AwaitStart();
        Assert.Equal("0", Child.Points());
        // Nobody plays in the second run. It has to reach its end by time alone.
        WaitFor("GameOverPanel");
        Press("NextGameButton");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        // This scene shows and shares its score but posts no result, not even after two runs.
        Assert.Empty(Room.Journal.For(ResultCall));
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void After_a_pass_the_associated_material_begins_at_its_last_part()
    {
        Open(132, "双手口风琴");
        Child.InTime(Child.Press);
        Child.AwaitPanel();
        Leave();
        Open(132, "口风琴再来一遍");
        Child.Find("MouthOrganGameScore(Clone)");
        Assert.Equal(PlayAlongPart.PlayAlong, LittleGameBase.GetCurrGame(132).curMode);
        Leave();
    }

    [Fact]
    public void Missing_videos_are_passed_over_and_a_pause_holds_the_waiting_time_and_the_slow_track()
    {
        // Renaming the key leaves the material without any video address.
        OpenWith(132, "口风琴", "\"video_url\"", "\"no_video\"");
        Child.AwaitStart();
        Child.Wait(2);
        // The track is slowed to 0.75, so it is further on in its own time than the staff: 1.5 on
        // the staff goes with 2.0 in the track.
        Assert.Equal(LittleStar.Staff.CurPlayTime / 0.75f, AudioProcess.TrackTime(0).Value, 0.1f);
        Child.WaitUntil(() => LittleStar.Staff.IsRun == 0, "first note");
        Child.Tap("PauseButton");
        // The nine paused seconds are longer than the whole wait for the note, so they would end
        // it if they counted. The key pressed meanwhile must earn nothing. After seven more
        // seconds the staff still waits with 0 points, and only after another 1.3 are there 10,
        // though no key was pressed since the pause.
        Child.Wait(9);
        Child.Press(60);
        Child.Tap("PauseButton");
        Child.Wait(7);
        Assert.Equal(("0", 0), (Child.Points(), LittleStar.Staff.IsRun));
        Child.Wait(1.3f);
        Assert.Equal("10", Child.Points());
        Leave();
    }

    [Fact]
    public void On_a_stage_two_staves_have_no_keys_and_the_host_films()
    {
        OpenWith(109, "双手弹小星星", "\"property\": {}", "\"property\": { \"is_need_alone_video\": true }");
        Child.Find("RecordTipPanel");
        string told = "";
        // Both callbacks add to one string, so the comparison below also proves their order and
        // that each came once.
        LittleGameBase.registerCaptureCallBack(109, () => told += "start ", () => told += "pause", null, null);
        Press("RecordTipPanel/View/Right");
        Child.Wait(9);
        Room.TakePicture("play-along on a stage");
        // Neither the keys nor the switch for them may be seen, although the same card has no such
        // limit without the changed property.
        Assert.False(Child.Sees("Keyborad") || Child.Sees("SwitchType/bg"));
        Child.AwaitPanel();
        Assert.Equal("start pause", told);
        Assert.Single(Room.Journal.For(ResultCall));
        Press(ReviewButtons + "Again");
        Child.WaitUntil(() => LittleStar.Staff is { IsRun: 1 }, "staff once more");
        // Two ways lead to a new start, the button of the result and the one within the running
        // game. Both have to bring the staff to run again.
        Child.Tap("AgainButton");
        Child.WaitUntil(() => LittleStar.Staff is { IsRun: 1 }, "staff from its start");
        Leave();
    }
}
