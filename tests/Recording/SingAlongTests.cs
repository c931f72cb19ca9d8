/*
 * Plays the singing games of type 93 and the accompanied practice of type 138 from opening to
 * result, with a driven child in place of a real one. A test enters the room, opens a card whose
 * sample JSON it has edited by text replacement, presses through the panels and waits for the
 * staff to run. It then checks three kinds of evidence: the film files left on disk, the service
 * calls in the journal and the state of the staff. The staff, the current game and the queued
 * service faults are shared, so faults and callbacks must be set before the step that meets them.
 */
using com.quorble.Midi;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using CSAppScripts;
using CSGames;
using Games;
using SampleService;
using StageEngine;
using StgComm;
using Xunit;

namespace Tests.Recording;

/// <summary>
/// The tests share static state such as LittleStar.Staff, the camera and the replay switch. xUnit
/// does not run classes of one collection in parallel, so a class that touches this state belongs
/// in the same collection.
/// </summary>
[Collection("stage")]
public sealed class SingAlongTests(Classroom room) : RecordingRoom(room)
{
    const string Plain = "来视唱啦", Main = "btns/Btn_SubmitB", Agree = "RecordTipPanel/View/Right", NoProperty = "\"property\": {}";
    /// <summary>
    /// Filmed starts with Entry, so replacing Entry by it keeps the stave flag and only adds
    /// recording. The closing comma lets a test append further properties directly, as the guide
    /// video does.
    /// </summary>
    const string Entry = "\"is_show_stave\": 1,", Filmed = Entry + "\"is_have_record\": 1,";

    string Film => Room.Service.Address + "/samples/GRhythm_PianoGameForMusicScore/intro.mp4";
    static LittleGameBase Game => LittleGameBase.GetCurrGame(93);

    /// <summary>
    /// Builds the game's JSON from the catalogue sample. The changes are applied in order, each to
    /// the outcome of the one before, and each replaces every occurrence of its old text.
    /// </summary>
    string Changed(int type, string card, params (string Old, string Instead)[] changes)
    {
        string sample = File.ReadAllText(GameCatalog.Find(type, card).File).Replace("${base}", Room.Service.Address);
        // Replace does nothing when the text is absent, so a reworded sample would leave a test
        // running on unedited material. The check reads the sample before any replacement, so a
        // change cannot rely on text that an earlier one brings in.
        Assert.All(changes, change => Assert.Contains(change.Old, sample));
        return changes.Aggregate(sample, (text, change) => text.Replace(change.Old, change.Instead));
    }

    void Sing(string card, params (string, string)[] changes) =>
        GameCatalog.Open(93, card, new Dictionary<string, object> { ["jsonData"] = Changed(93, card, changes) });

    /// <summary>
    /// Besides running, the staff must be near its beginning, so a run already well under way is
    /// not taken for a new start. The pattern is also false while there is no staff, which makes it
    /// usable during loading.
    /// </summary>
    static void AwaitStart(Child child) => child.WaitUntil(() => LittleStar.Staff is { IsRun: 1, CurPlayTime: < 2 }, "start", 40);

    [Fact]
    public void Filmed_homework_survives_a_refusal_and_is_handed_in_at_the_second_try()
    {
        Enter();
        Sing(Plain, (Entry, Filmed), (NoProperty, "\"property\": { \"is_job\": true }"));
        Press(Agree);
        AwaitStart(Child);
        // Stopping in the middle hides the camera picture, and the next press must bring it back
        // before the child sings.
        Child.Tap("PlayCtrl");
        Assert.False(Child.Sees("Camera/RawImage"));
        Press("PlayCtrl");
        Assert.True(Child.Sees("Camera/RawImage"));
        SingFruitGame.Sing(Child);
        WaitFor(Main);
        Room.TakePicture("sing-along preview");
        // Only the first hand-in is refused; the second press below meets the normal answer. The
        // fault has to be queued before the button is pressed.
        Room.Service.Faults.Next("job_submit", Fault.Body("""{"error":1,"msg":"no"}"""));
        Press(Main);
        Child.WaitUntil(() => Room.Journal.For("job_submit").Length == 1, "refusal", 600);
        // Absence proves little at the moment of the refusal. The pause gives a wrongly sent
        // result or a wrongly deleted film time to show itself.
        Child.Wait(3);
        Assert.Single(Films);
        Assert.Empty(Room.Journal.For(ResultCall));
        Press(Main);
        WaitFor(ResultPanel);
        Child.AwaitPost("getStar=3");
        Leave();
    }

    const string HandIn = "Btn_SubmitB";

    void VisitPerformance()
    {
        Enter();
        // The old text is only the key, so is_job goes in front of it and the value that follows
        // stays attached to its own key.
        Sing("小小歌唱家", ("\"is_picture_recording\"", "\"is_job\": true, \"is_picture_recording\""));
    }

    /// <summary>
    /// Stops with the song filmed and the hand-in button in view but not pressed, so each test
    /// decides what the service or the account does next.
    /// </summary>
    void Perform()
    {
        VisitPerformance();
        Press("StartRecordBtn");
        Press(Agree);
        AwaitStart(Child);
        WaitFor(HandIn);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void A_child_that_no_camera_sees_is_told_before_it_sings(bool isBusy)
    {
        Enter();
        // Covers two ways of having no picture: a camera that exists but is busy, and no camera at
        // all. In the second case the null on the next line replaces the busy-flagged one just
        // set.
        WebCamTexture.Use(new MadeCamera { IsBusy = isBusy });
        if (!isBusy) WebCamTexture.Use(null);
        Sing("小小歌唱家");
        Press("StartRecordBtn");
        Child.Wait(1);
        Press(Agree);
        Assert.True(Shows(CameraTake.NoCamera));
        AwaitStart(Child);
        Child.Wait(1);
        Assert.Empty(Films);
        Leave();
    }

    [Fact]
    public void A_performance_is_of_the_child_who_was_filmed_whoever_signs_in_before_it_is_joined_with_its_clips()
    {
        Perform();
        // The owner is read before another account signs in, because UserHelper then holds the
        // other user's id.
        string owner = UserHelper.Instance.UID;
        Room.SignIn("13900000000");
        Press(HandIn);
        Child.WaitUntil(() => Shows(UploadChain.NotHandedIn), "refusal", 3000);
        Room.SignIn();
        Press(HandIn);
        Child.WaitUntil(() => Child.Sees(ResultPanel), "accepted homework", 3000);
        string[] steps = ["play_score_upload_token", "job_submit", "product/save", ResultCall];
        // Single demands exactly one call of each step, and its uid header must be the owner's. A
        // second call, such as one made under the other account, would fail the test even if the
        // owner's call were right.
        Assert.All(steps, step => Assert.Equal(owner, Assert.Single(Room.Journal.For(step)).Headers["uid"]));
        Leave();
        Assert.Empty(Films);
    }

    [Fact]
    public void A_performance_whose_hand_in_was_not_answered_is_handed_in_as_the_same_film_on_a_later_visit()
    {
        Perform();
        Room.Service.Faults.Next("job_submit", Fault.Status(500), -1);
        Press(HandIn);
        Child.WaitUntil(() => Shows(UploadChain.NotHandedIn), "lost answer", 3000);
        string stored = Room.Journal.For("storage")[^1]["key"];
        IEnumerable<string> WorksMade() => Room.Journal.For("product/save").Select(entry => entry.Headers["Idempotency-Key"]);
        // WorksMade is evaluated anew whenever it is enumerated. Spreading it into an array fixes
        // the keys known now; otherwise the later comparison would set the journal against itself.
        string[] made = [.. WorksMade()];
        // The lasting 500 answer has to go before the later visit, so that the visit meets just
        // the one refusal queued for it.
        Room.Service.Faults.Clear();
        Kill();
        VisitPerformance();
        Room.Service.Faults.Next("job_submit", Fault.Body("""{"error":1,"message":"现在不行"}"""));
        Press(HandIn);
        WaitForWords("现在不行");
        Press(HandIn);
        Child.WaitUntil(() => Child.Sees(ResultPanel), "accepted homework", 3000);
        // The refused and the accepted hand-in must both name the file stored before the game was
        // killed. A film uploaded again under a new key would differ here.
        Assert.Equal([stored, stored], Room.Journal.For("job_submit").Select(entry => entry["video_url"]));
        // Repeating a save with the same idempotency key is allowed, and Distinct folds such
        // repeats together. A fresh key would lengthen the list and mean a second work.
        Assert.Equal(made, WorksMade().Distinct());
        Leave();
        Assert.Empty(Films);
    }

    [Fact]
    public void A_challenge_gets_the_film_and_one_record_without_a_preview()
    {
        Enter();
        BeginChallenge(Changed(93, Plain, (Entry, Filmed)));
        Child.Find("RecordTipPanel");
        List<GameResultInfo> results = [];
        // Both callbacks feed one list, so the result is caught whichever the game uses, and
        // Single below fails if it reports through both.
        Game.onResultCallback_new = Game.onResultCallback_2021 = results.Add;
        Press(Agree);
        SingFruitGame.Sing(Child);
        Child.WaitUntil(() => results.Count > 0, "result", 120);
        GameResultInfo result = Assert.Single(results);
        Assert.Equal((10, 0), (result.mode, result.passCut));
        Assert.InRange(result.score, 65, 100);
        Assert.Single(Films);
        Leave();
    }

    [Fact]
    public void Where_nothing_can_film_the_child_is_told_and_gets_its_result()
    {
        Enter();
        // The switch is static and outlives this game, so the finally block must turn it on again
        // or later tests would find nothing to film with.
        LittleGameBase.SetIsReplayKitAll(0);
        try
        {
            Sing(Plain, (Entry, Filmed));
            Press(Agree);
            AwaitStart(Child);
            Room.TakePicture("sing-along camera");
            const float HalfThePicture = 124;
            float beforeTheMiddle = Child.PlaceOf(Child.Find("Camera")).x - Child.PlaceOf(Child.Find("Record")).x;
            // The picture's centre may lie at most half its width to the right of Record. With
            // Record at x 100, a camera at 200 gives 100 and passes, while one at 230 gives 130
            // and fails.
            Assert.InRange(beforeTheMiddle, 0, HalfThePicture);
            Press("PlayCtrl");
            Press("PlayCtrl");
            SingFruitGame.Sing(Child);
            Child.AwaitPost("getStar=3");
            WaitFor(ResultPanel);
            Room.TakePicture("sing-along without a film");
            Assert.Empty(Films);
        }
        finally { LittleGameBase.SetIsReplayKitAll(1); }
        Leave();
    }

    [Fact]
    public void A_performance_without_clips_is_shared_and_becomes_no_work()
    {
        Enter();
        // Renaming the key keeps the JSON valid and the array in place, but the game no longer
        // finds clips under videoUrlArr.
        Sing("小小歌唱家", ("\"videoUrlArr\": [", "\"others\": ["));
        Press("StartRecordBtn");
        Press(Agree);
        AwaitStart(Child);
        WaitFor("Btn_Share");
        Press("Btn_Share");
        WaitFor("ShareWXPanel/View/Right");
        Assert.Empty(Room.Journal.For("product/save"));
        Press("ShareWXPanel/View/Right");
        Press("Btn_SubmitB");
        WaitFor(ResultPanel);
        Leave();
    }

    [Fact]
    public void The_chosen_notation_stays_when_the_child_plays_again()
    {
        Enter();
        // Replacing Entry by itself changes nothing, yet it makes Changed insist that the sample
        // shows a stave, without which the notation switch would prove nothing.
        Sing(Plain, (Entry, Entry));
        Press("ScoreTypeSwitchButton");
        SingFruitGame.Sing(Child);
        WaitFor(ResultPanel);
        Press(ResultPanel + "/View/Again");
        AwaitStart(Child);
        Assert.Equal("简谱", Child.Read("ScoreTypeSwitchButton/Text"));
        Leave();
    }

    [Fact]
    public void On_a_stage_the_guide_is_left_out_the_host_films_and_a_silent_run_ends_once()
    {
        Enter();
        Sing(Plain, (Entry, Filmed + $"\"video_url\": \"{Film}\","), (NoProperty, "\"property\": { \"is_need_alone_video\": true }"));
        Child.Find("RecordTipPanel");
        string told = "";
        // The callbacks append to one string, so the comparison below checks order and number
        // together: a second start would read "start start pause" and fail. Nobody sings here, so
        // the run ends in silence.
        LittleGameBase.registerCaptureCallBack(93, () => told += "start ", () => told += "pause", null, null);
        Press(Agree);
        Child.AwaitPanel();
        Assert.Equal("start pause", told);
        Assert.Single(Room.Journal.For(ResultCall));
        Leave();
    }

    /// <summary>
    /// The second card is given no is_have_record flag, yet it too must ask for consent after its
    /// own button is pressed.
    /// </summary>
    [Theory, InlineData(Plain, Filmed, "ScoreTypeSwitchButton"), InlineData("小小歌唱家", Entry, "StartRecordBtn")]
    public void After_the_guide_the_child_begins_its_filmed_song_by_a_button_of_the_game(string card, string entry, string button)
    {
        Enter();
        Sing(card, (Entry, entry + $"\"video_url\": \"{Film}\","));
        Child.Find("PlayVideoPanel");
        Child.WaitUntil(() => !Child.Sees("PlayVideoPanel"), "end of the guide", 600);
        Press(button);
        Press(Agree);
        AwaitStart(Child);
        Leave();
    }

    [Fact]
    public void A_trial_lesson_shows_its_guide_first_then_its_demonstration_and_pictured_rests()
    {
        Enter();
        string videos = $"\"video_url\": \"{Film}\", \"demo_video_url\": \"{Film}\", \"rest_image_url\": \"{Film}.png\",";
        // The course type is added beside the property object, not inside it, because the
        // replacement text begins after the closing brace.
        Sing("唱歌摘果子", (Entry, Entry + videos), (NoProperty, NoProperty + ", \"zudidu_course_type\": 1"));
        Child.Find("PlayVideoPanel");
        Child.WaitUntil(() => !Child.Sees("PlayVideoPanel"), "end of the guide", 600);
        Child.Wait(4);
        // Even some seconds after the guide the staff must stand still; the song waits for the tap
        // on PlayCtrl.
        Assert.Equal(0, LittleStar.Staff.IsRun);
        Child.Tap("PlayCtrl");
        AwaitStart(Child);
        Assert.True(Child.Sees("SingFruitEmptyBeat") && Child.Sees("DemoFilm"));
        Room.TakePicture("sing-along trial start");
        // The word is read at seven and a half quarters, while it is still black. Looking much
        // later could find it already turned white as a missed fruit.
        Child.WaitUntil(() => LittleStar.Staff.CurPlayTime > 7.5f * LittleStar.Quarter, "fruit");
        Text name = Child.Find("SingFruitBeat/Text").Get<Text>();
        Assert.Equal(Color.black, name.Color);
        Room.TakePicture("sing-along trial");
        Child.WaitUntil(() => name.Color == Color.white, "missed fruit");
        Leave();
    }

    [Fact]
    public void In_the_next_part_of_a_short_song_all_fruit_hang_again()
    {
        Enter();
        const string Next = """{ "mode": 4, "data": {}, "next": [{ "index": 1, "precent": 0 }] }""";
        // Two identical parts make the counts comparable: whatever hangs at the start of the first
        // part must hang again at the start of the second.
        const string Parts = $""" "more_times": 1, "beat_note_width": 20, "parts": [{Next}, {Next}], """;
        Sing("唱歌摘果子", ("\"is_follow_sing\"", Parts + "\"is_follow_sing\""));
        AwaitStart(Child);
        int hung = Fruit();
        SingFruitGame.Sing(Child, [(8, 60), (9, 64), (10, 67)]);
        Child.Wait(0.5f);
        Assert.True(Fruit() < hung);
        // The end of the first part is awaited before the next start, so that AwaitStart can only
        // be met by the second part.
        Child.WaitUntil(() => LittleStar.Staff.IsRun == 0, "next part", 30);
        AwaitStart(Child);
        Room.TakePicture("sing-along second harvest");
        Assert.Equal(hung, Fruit());
        Leave();

        // Counts the beats of the first content node whose fruit is active. A beat without a fruit
        // yields null, which the pattern rejects, so picked fruit and plain beats both drop out.
        static int Fruit() =>
            LittleStar.Staff.GetbeatContentNode(0).getChildren()
                .Count(beat => beat.Transform.Find("SingFruitBeat") is { Object.Active: true });
    }

    [Fact]
    public void Digits_keep_their_size_when_the_teacher_has_sung_them_and_their_words_stay_in_view_below_a_film()
    {
        Enter();
        Sing("跟着视频吹", (Entry, Entry + "\"isShowNumberd\": true,"));
        Press("ScoreTypeSwitchButton");
        AwaitStart(Child);
        Child.WaitUntil(() => LittleStar.Staff.CurPlayTime > 5 * LittleStar.Quarter, "second note");
        Room.TakePicture("sing-along digits");
        float SizeOf(int beat) => LittleStar.Staff.GetBeatNode(0, beat).Transform.LocalScale.x;
        Assert.Equal(SizeOf(4), SizeOf(1));
        const float HalfAWord = 18;
        // The position is the word's middle, so it needs at least half a word of room above the
        // lower edge: at y 10 part of an 18-unit half would be cut off.
        Assert.InRange(Child.PlaceOf(Child.Find("lyricsContentNode/ccNode-0/lyricsNode")).y, HalfAWord, 100);
        Leave();
    }

    [Theory]
    [InlineData("\"is_repeat_music\": 1,")]
    [InlineData("\"is_follow_sing\": 1, \"startNoteIndexArr\": [1], \"endNoteIndexArr\": [3],")]
    public void A_stored_creation_is_repeated_for_the_child_to_answer(string form)
    {
        Enter();
        // One bar of rest is followed by c, e and g as two quarters and a half, which fill a 4/4
        // bar. In MIDI numbers these are 60, 64 and 67, and the test expects them twice: once to
        // hear and once to answer.
        var creation = new JsonObject { ["ms"] = @"@Stave{\program 0} @M{\time 4/4 \tempo 96 \key C}, `1 `,o; `4 4 2 `,c e g;" };
        var answer = new JsonObject { ["error"] = 0, ["data"] = new JsonObject { ["creation_data"] = creation } };
        Room.Service.Faults.Next("product/get", Fault.Body(answer.ToJsonString()));
        string voices = """ "is_use_MSData": 1, "midi_soundfile": "default.sf2", "midi_preset": [{ "bank": 0, "preset": 12 }], """;
        Sing(Plain, (Entry, Entry + voices + form));
        AwaitStart(Child);
        static int[] Pitches() =>
            [.. LittleStar.Staff.getTrackRender(0).beatRenderArr.Where(beat => beat.isEmpty != 1).Select(beat => beat.pitchArr[0])];
        Assert.Equal([60, 64, 67, 60, 64, 67], Pitches());
        Child.Wait(5);
        // Shown again after a practice with other instruments, it has its voices.
        MidiToolbox.midiToolbox_free();
        LittleGameBase.SetData(93, Game.jsonDataStr, Game.Transform.Parent.Object, Game.littleGameMode);
        Assert.Equal(1, MidiToolbox.trackCount);
        // Entered twice before the service has answered, another creation does not begin without its score.
        string other = Regex.Replace(Game.jsonDataStr, @"(preset\W+)12", "${1}13");
        for (int i = 0; i < 2; i++) LittleGameBase.SetData(93, other, Game.Transform.Parent.Object, Game.littleGameMode);
        Assert.Equal([60, 64, 67, 60, 64, 67], Pitches());
        Leave();
    }

    [Theory]
    [InlineData("双手陪练", 0)]
    [InlineData("按钟陪练", 24)]
    public void A_real_instrument_is_heard_in_time_and_its_run_is_shared(string card, int higher)
    {
        Open(138, card);
        Press("SwitchInstrumentBtn");
        if (higher == 0)
        {
            Press("HandBtn");
            Press("RightHand");
        }
        AwaitStart(Child);
        // The instrument sounds each written pitch raised by the given semitones. With 24, a
        // written 60 is heard as 84, two octaves up, and must still count as right.
        LittleStar.AlongTheStaff(Child, pitch => Child.Sound(pitch + higher));
        WaitFor("LessonCompleteNewPanel3/View");
        Assert.Equal(1, LittleStar.Staff.speedValue);
        Child.AwaitPost("getStar=3");
        Child.Wait(1.5f);
        Room.TakePicture("real " + card);
        Press("LessonCompleteNewPanel3/View/Step");
        Child.WaitUntil(() => Child.Sees("ShareWXPanel"), "MP3 to share", 3000);
        // The share panel has to be taken off first, since the Close button pressed next belongs
        // to the panel beneath it.
        PanelManager.PopPanel();
        Press("LessonCompleteNewPanel3/View/Close");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Theory, InlineData("钢琴陪练", "\"gameType\": 0", "\"gameType\": 0"), InlineData("双手陪练", "\"handMode\": 2", "\"handMode\": 0")]
    public void As_homework_the_practice_passes_a_note_by_itself_and_counts_only_those_played(string card, string hands, string hand)
    {
        Enter();
        // The shorter times let notes pass without an answer soon enough for a test. For the first
        // card the gameType replacement is the same text, so it merely checks that the sample has
        // that value.
        string material = Changed(138, card, (hands, hand), ("\"wait_time\": 3, \"pass_time\": 12", "\"wait_time\": 0.4, \"pass_time\": 1"));
        // The card is opened as type 93, but its material and gameType are those of 138, so the
        // homework frame runs the practice inside it.
        GameCatalog.Open(93, Plain, new Dictionary<string, object> { ["jsonData"] = material, ["gameType"] = "138" });
        Child.WaitUntil(() => Child.Sees("ScoreBg/Value") && Child.Points() == "30", "third note", 30);
        Room.TakePicture("practice as homework");
        WaitFor(ResultPanel);
        Child.AwaitPost("getStar=1");
        // What comes next within the practice takes the place of going on.
        Press(ResultPanel + "/View/Close");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }
}
