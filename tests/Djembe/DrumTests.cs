/*
 * Plays the djembe and lane scenes the way a child would, with taps and a simulated microphone,
 * and checks the picture, the score and the calls left in the journal. A playing test opens a
 * scene, waits until its run has begun and only then hands the strokes to Strike, because their
 * times count from that moment. The scenes, the audio device and the result data are reached
 * through static members, so the "stage" collection keeps these tests from running beside others
 * that use them. The recording tests take a film through a failed upload, a refused submission and
 * a killed program.
 */
using System.Text.Json.Nodes;
using com.quorble.Audio;
using CSAppScripts;
using CSGames;
using CSNotation;
using Games;
using MusicEngine.Audio;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Tests.Recording;
using Xunit;

namespace Tests.Djembe;

/// <summary>The djembe and the drum lane in their scenes and in a lesson, played into the microphone.</summary>
[Collection("stage")]
public sealed partial class DrumTests(Classroom room) : RecordingRoom(room), IDisposable
{
    /// <summary>
    /// A quarter note at tempo 96 lasts 0.625 seconds, and the four beats of count-in 2.5, so beat
    /// b falls 2.5 + 0.625 * b seconds after the run begins. The waits below rest on this: 4.1
    /// seconds lies after beat 2 (3.75) and before beat 3 (4.375).
    /// </summary>
    const double Beat = 0.625, CountIn = 4 * Beat;

    /// <summary>In beats: the first two measures of every sample but one, the next two of the djembe, and those of the lane.</summary>
    static readonly double[] Opening = [0, 1, 2, 3, 4, 5, 6];
    /// <summary>
    /// Both lists must ascend, because Strike looks for the last beat that has been reached. Their
    /// final stroke, 14, falls 11.25 seconds after the run begins.
    /// </summary>
    static readonly double[] Strokes = [.. Opening, 8, 9, 9.5, 10, 11, 12, 12.5, 13, 13.5, 14],
        Steps = [.. Opening, 8, 9, 10, 11, 12, 13, 14];

    /// <summary>
    /// The cast throws unless the stage runs on the manual device, whose clock and microphone the
    /// tests control.
    /// </summary>
    static ManualAudioDevice Device => (ManualAudioDevice)AudioSystem.Device;
    /// <summary>
    /// Read anew at each use, because opening a scene can replace the instance; waits test it for
    /// null before they touch isRun.
    /// </summary>
    static DrumDjembeLayer Layer => DrumDjembeLayer.ddLayer;
    static DrumGameManager Lane => DrumGameManager.panelManager;

    /// <summary>
    /// xUnit disposes the test object after each test. The device and the video player are static,
    /// so a microphone or film length left behind would reach the next test. The call to Dispose at
    /// the end finds the inherited method and not this one, which is visible only through the
    /// interface, so it does not call itself.
    /// </summary>
    void IDisposable.Dispose()
    {
        (Device.HearsItself, Device.Microphone) = (false, null);
        VideoPlayer.BlankLength = null;
        Dispose();
    }

    /// <summary>From a run that has just begun.</summary>
    static void Strike(double[] beats)
    {
        // Beat 0 comes one count-in after this moment, so a late call shifts all the strokes by
        // the same delay.
        double start = Device.Seconds + CountIn;
        // The fixed seed makes the noise the same sequence in every run.
        var noise = new Random(1);
        Device.Microphone = now =>
        {
            // Gives -1 before the first stroke and for an empty list, which is how Drum([]) plays
            // a silent child.
            int last = Array.FindLastIndex(beats, beat => start + beat * Beat <= now);
            // With no stroke yet, one second is taken as elapsed, and exp(-35) makes that
            // practically silent.
            double since = last < 0 ? 1 : now - start - beats[last] * Beat;
            // A stroke is a tone of about 191 Hz (1200 radians per second) mixed with noise, and
            // it fades to about a thousandth within 0.2 seconds. That is shorter than the closest
            // strokes used here, a quarter of a beat or 0.156 seconds, only by a little less than
            // the fade, so each new stroke still stands out as a fresh attack.
            return (float)(Math.Exp(-since * 35) * (0.5 * Math.Sin(since * 1200) + 0.6 * (noise.NextDouble() - 0.5)));
        };
    }

    /// <summary>
    /// For the djembe only, since it waits for Layer; tests of the lane wait for Lane.isRun and
    /// then call Strike themselves.
    /// </summary>
    void Drum(double[] beats)
    {
        Child.WaitUntil(() => Layer != null && Layer.isRun == 1, "start");
        Strike(beats);
    }

    /// <summary>
    /// Finding firstSeen proves that the scene has been built before anything is tapped in it.
    /// </summary>
    void OpenTool(string card, string firstSeen)
    {
        Enter();
        Room.TapTool(card);
        Child.Find(firstSeen);
        Child.Wait(0.5f);
    }

    /// <summary>
    /// Also demands that the room has noted no faults, so a test that provokes lasting ones has to
    /// leave another way.
    /// </summary>
    void BackToMenu(string button)
    {
        Press(button);
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    /// <summary>
    /// The order of the children matters to the callers: the coloured head comes first, the hand's
    /// badge third in simple mode, and the letter last in the third mode.
    /// </summary>
    List<SceneObject> Pieces(int beat) => Child.Find("beatContentNode/ccNode-" + beat).getChildren();
    Color HeadOf(int beat) => Pieces(beat).Find(piece => piece.Name == DDBeatNode.HeadName).Get<Image>().Color;
    /// <summary>
    /// The score opens with empty beats, so tests add their offsets to this index instead of
    /// counting from zero. It is -1 if no beat has a note.
    /// </summary>
    static int FirstStroke => Array.FindIndex(Layer.musicScoreRender.trackRenderArr[0].beatRenderArr, beat => beat.isEmpty != 1);

    [Fact]
    public void The_djembe_scene_has_three_modes_and_a_speed()
    {
        OpenTool("非洲鼓", "Bottom/Ctrl");
        int first = FirstStroke;
        Child.Tap("Bottom/Ctrl");
        // Beat 1 is left out on purpose: at 4.1 seconds beat 2 has been struck and shows white,
        // while beat 1 is past and shows the colour of a miss.
        Drum([0, 2]);
        Child.Wait(4.1f);
        Room.TakePicture("djembe simple");
        Assert.Equal([Color.white, Color.Parse("9F9393")],
            ((int[])[first + 2, first + 1]).Select(beat => Pieces(beat)[0].Get<Image>().Color));
        Assert.Equal(["badgeR", "badgeL"], ((int[])[first + 2, first + 1]).Select(beat => Pieces(beat)[2].getSprite().Name));

        Child.Tap("Bottom/Restart");
        // A restart has to clear both the score and the colour of the missed beat.
        Assert.Equal(("0", Color.white), (Child.Read("scoreNode/Value"), Pieces(first + 1)[0].Get<Image>().Color));
        Child.Tap("Bottom/Mode");
        Child.WaitUntil(() => Child.Read("ModeToggle2/Label").StartsWith("进阶模式\n<size=22>"), "labels");
        Room.TakePicture("djembe modes");
        Child.Tap("ModeToggle2");
        Drum(Strokes);
        // Eleven seconds lies between the strokes at 13.5 (10.94 seconds) and 14 (11.25), so the
        // picture is taken while the run still goes on.
        Child.Wait(11);
        Room.TakePicture("djembe advanced");
        Assert.True(Layer.advancedMode);

        Child.Tap("Bottom/Mode");
        Child.Tap("ModeToggle3");
        Assert.Equal(["R", "L"], ((int[])[first, first + 1]).Select(beat => Pieces(beat)[^1].Get<Text>().Value));
        Child.Tap("Bottom/Settings");
        // A tap near the right end of the slider gives the highest speed expected here, 1.5.
        Child.Tap("ControlSpeedSlider", 0.99f, 0.5f);
        Room.TakePicture("djembe settings");
        Assert.Equal((1.5f, false, true), (Layer.speedValue, Layer.enableBackAudioPlay, ((ISounding)Layer).Sound.IsMetronomeOn));
        Child.Tap("musicToggle");
        Child.Tap("Setting", 0.1f, 0.5f);
        Drum([]);
        Child.Wait(9);
        // Nine seconds at speed 1.5 are 13.5 seconds of music; less the 2.5 of count-in, the track
        // must stand at 11.
        Assert.Equal(9 * 1.5f - CountIn, AudioProcess.TrackTime(0).Value, 0.1f);
        Room.TakePicture("djembe normal");
        Child.WaitUntil(() => Child.Sees("NewResultRankPanel"), "result", 18);
        // Nothing was struck, so the grade is the lowest and no coins are asked for.
        Assert.Equal("F", Child.Read("NewResultRankPanel/View/Grade"));
        Assert.Empty(Room.Journal.For("currency"));
        Press("NewResultRankPanel/View/Close");
        BackToMenu("Top/BackButton");
    }

    [Fact]
    public void A_lesson_holds_the_child_at_each_locked_practice_and_goes_on_to_the_lane()
    {
        Enter();
        Room.SignIn();
        VideoPlayer.BlankLength = _ => 40;
        // The program's own lesson lets everybody go on.
        string answers = Directory.CreateTempSubdirectory("answers").FullName;
        JsonNode lesson = JsonNode.Parse(File.ReadAllText(Platform.PackagedFolder + "/lessons/8.json"));
        // Changes the rules of two events so that a poor result holds the child back, then serves
        // the changed lesson from a temporary folder in place of the packaged one.
        foreach (int gate in (int[])[2, 3]) lesson["data"]["event_data"]["events"][gate]["ruleArr"] = new JsonArray(1, 1, 5);
        Directory.CreateDirectory(answers + "/lessons");
        File.WriteAllText(answers + "/lessons/8.json", lesson.ToJsonString());
        Room.Service.AddAnswers(answers);
        LessonCatalog.Open("8");
        Child.WaitUntil(() => Layer != null && Layer.isRun == 1, "the demonstration", 30);
        Child.Wait(4);
        Room.TakePicture("lesson demonstration");
        Assert.True(Drawing.TakePicture().GetPixels()[^1].r == 0, "The film, which is black here, is covered.");
        // This test has given no strokes yet: in the demonstration the notes turn green by
        // themselves, and no result may be posted for it.
        Assert.Equal(Color.green, HeadOf(FirstStroke + 1));
        Child.WaitUntil(() => Child.Sees("scoreNode") && Child.Sees("countdownTextNode"), "the practice", 30);
        Assert.Empty(Room.Journal.For(ResultCall));
        foreach (string digit in (string[])["4", "3", "2"])
        {
            Assert.Equal(digit, Child.Read("countdownTextNode"));
            // Slightly more than a second, so that each reading falls a little further inside its
            // digit and not on the change.
            Child.Wait(1.05f);
        }
        Drum([0, 2]);
        Child.Wait(5);
        Room.TakePicture("lesson practice");
        Assert.True(Layer.hasBackAudioFile);
        // Strokes 0 and 2 are green and the omitted one between them is red.
        Assert.Equal([Color.green, Color.red, Color.green], Enumerable.Range(FirstStroke, 3).Select(HeadOf));
        // Three refusals, so the coins can only arrive at the fourth try.
        Room.Service.Faults.Next("add_quillo_currency", Fault.Status(500), 3);
        WaitFor(ResultPanel);
        Child.Wait(1.5f);
        Room.TakePicture("lesson result");
        JournalEntry post = Assert.Single(Room.Journal.For(ResultCall + "82"));
        Assert.Equal(("GET", "F", "8", "0", "1"), (post.Method, post["score_level"], post["lesson_id"], post["is_pass"], post["integral"]));
        // The coins were answered at the fourth try, and the result did not wait for them.
        JournalEntry[] coins = Room.Journal.For("add_quillo_currency"), calls = Room.Journal.Entries;
        Assert.Equal((4, "82"), (coins.Length, coins[^1]["material_id"]));
        Assert.True(Array.IndexOf(calls, post) < Array.IndexOf(calls, coins[^1]));

        // The result had is_pass 0, so Continue must not lead on; the same practice has to come
        // back.
        Press(ResultPanel + "/View/Continue");
        Child.Wait(0.5f);
        Room.TakePicture("lesson held back");
        ReturnToPractice();
        Drum(Strokes);
        WaitFor(ResultPanel);
        Assert.Equal(("1", "3"), (Room.Journal.For(ResultCall + "82")[^1]["is_pass"], Room.Journal.For(ResultCall)[^1]["integral"]));
        Press(ResultPanel + "/View/Continue");

        Drum([]);
        var practice = SceneObject.FindComponent<DrumDjembePractice>();
        Assert.Equal((83, false), (practice.resourceId, practice.Held.practicePassed));
        // The result call is answered with an error, yet the grade must still be shown, from what
        // the program worked out itself.
        Room.Service.Faults.Next(ResultCall, Fault.Body("""{"error":1}"""));
        WaitFor(ResultPanel);
        Assert.Equal((0, "F"), (ResultData.Instance.rankInt, ResultData.Instance.levelStr));
        Press(ResultPanel + "/View/Again");
        // One stroke comes half a beat late, at 1.5 instead of 1, and the others are in place; the
        // practice still has to pass, or the lane below would not open.
        Drum([0, 1.5, 2, 3, 4, 5, 6, .. Opening.Select(beat => beat + 8)]);
        WaitFor(ResultPanel);
        Press(ResultPanel + "/View/Continue");

        Child.WaitUntil(() => Lane != null && Lane.isTimer == 1, "the lane's countdown");
        Room.TakePicture("lesson lane countdown");
        Assert.Equal(667, Child.Find("ShowTime").getParent().Transform.LocalPosition.x, 0.5f);
        Child.Wait(4);
        var laneView = SceneObject.FindComponent<DrumGamePractice>();
        // The pause comes during the countdown. After three seconds of it the lane must not have
        // started, and once play goes on the start must come between 4.8 and 5.4 seconds later.
        laneView.BranchPause();
        Child.Wait(3);
        Assert.False(Lane.isRun);
        laneView.BranchPlay();
        Child.Wait(4.8f);
        Assert.False(Lane.isRun);
        Child.WaitUntil(() => Lane.isRun, "the video's start", 0.6f);
        // Called directly, because Drum would wait for the djembe's layer and not for the lane.
        Strike(Steps);
        Child.Wait(4.1f);
        Room.TakePicture("lesson lane");
        WaitFor(ResultPanel);
        Assert.StartsWith("A", Assert.Single(Room.Journal.For(ResultCall + "84"))["score_level"]);
        Press(ResultPanel + "/View/Continue");
        Assert.False(Child.Sees("DrumGamePanel"));
        Room.FinishLesson("8");
        Directory.Delete(answers, true);
    }

    /// <summary>
    /// Steps on at most twice, and not at all if the practice is already in sight. The final check
    /// of the resource number makes sure that it is the failed practice, 82, and not the next one.
    /// </summary>
    void ReturnToPractice()
    {
        // The lesson first steps back to just before the practice.
        for (int i = 0; i < 2 && !Child.Sees("scoreNode"); i++)
        {
            SceneObject.FindComponent<BITPlayer>().Play(true);
            Child.Wait(1);
        }
        Child.WaitUntil(() => Child.Sees("countdownTextNode") && Child.Sees("scoreNode"), "the same practice", 40);
        Assert.Equal(82, SceneObject.FindComponent<DrumDjembePractice>().resourceId);
    }

    [Fact]
    public void The_lane_runs_without_a_video_keeps_missed_notes_grey_and_ends_at_its_last_beat_after_a_seek()
    {
        OpenTool("鼓点小脚印", "ControllerButton");
        Room.TakePicture("lane start");
        // The same search as FirstStroke, which reads the djembe's layer and so cannot serve here.
        int first = Array.FindIndex(Lane.musicScoreRender.trackRenderArr[0].beatRenderArr, beat => beat.isEmpty != 1);
        Child.Tap("ControllerButton");
        Assert.Equal("3", Child.Read("ShowTime"));
        Child.WaitUntil(() => Lane.isRun, "start", 3.2f);
        Strike([0, 2]);
        Child.Wait(4.1f);
        Room.TakePicture("lane playing");
        // The struck first note is gone, while the missed one after it is still in the lane and
        // grey.
        Assert.Null(Lane.FindDrumBeat(first));
        Child.Wait(0.3f);
        Assert.Equal(Color.Parse("969696"), Child.Find($"DrumBeatItem{first + 1}/DrumNoteItem0").Get<Image>().Color);
        Assert.Equal("120", Child.Read("Score/Value"));

        Child.Tap("DrumGamePractice", 0.2f, 0.6f);
        Child.Tap("ControllerButton");
        Child.Tap("DrumGamePanel/Slider", 0.9f, 0.5f);
        // The second tap moves back from 0.9 to 0.8, so the seek is tried in both directions. Nine
        // seconds later the lane must still be running, and the result must then come without
        // another tap.
        Child.Tap("DrumGamePanel/Slider", 0.8f, 0.5f);
        Child.Tap("ControllerButton");
        Child.Wait(9);
        Assert.True(Lane.isRun);
        WaitFor(ResultPanel);
        Assert.Equal("0", Assert.Single(Room.Journal.For(ResultCall + "86"))["is_pass"]);
        BackToMenu(ResultPanel + "/View/Continue");
    }

    /// <summary>Quick notes, another tempo, a rest and a held note: all strokes that go with the music are in time.</summary>
    [Fact]
    public void The_lane_brings_each_foot_print_when_its_note_sounds()
    {
        OpenTool("鼓点小脚印", "ControllerButton");
        string song = Platform.DataFolder + "/steps.bgt";
        File.WriteAllText(song, """
            @Stave{\program 118} @M{\time 4/4 \tempo 96 \key C},
            `4 4 4 4 `,g,, g,, g,, g,,; `16 16 16 16 4 16 16 16 16 4 `,g,, g,, g,, g,, g,, g,, g,, g,, g,, g,,;
            @M{\tempo 120} `4 4 4 4 `,g,, o g,, ~g,,; `8 8 2. `,g,, g,, g,,;
            """);
        Lane.initData(song, "", true);
        // The statuses are counted at the end, so those of earlier runs must go first.
        PlayData.Instance.play_beats_status_arr.Clear();
        Child.Tap("ControllerButton");
        Child.WaitUntil(() => Lane.isRun, "start", 3.2f);
        // The last two measures run at tempo 120, where a quarter lasts 0.5 seconds, or 0.8 of
        // Beat. They begin at beat 8, so their stroke at 4.5 becomes 8 + 4.5 * 0.8 = 11.6, which
        // is 9.75 seconds after the run begins. The rest and the held note get no stroke.
        const double Quicker = 0.5 / Beat;
        Strike([0, 1, 2, 3, 4, 4.25, 4.5, 4.75, 5, 6, 6.25, 6.5, 6.75, 7,
            .. ((double[])[0, 2, 4, 4.5, 5]).Select(beat => 8 + beat * Quicker)]);
        Child.Wait(5.6f);
        Room.TakePicture("lane of quick notes");
        // Together 11 seconds: the last stroke came at 10, and its dotted half note sounds until
        // 11.5.
        Child.Wait(5.4f);
        // Four, ten, two and three strokes in the four measures make nineteen, all with the same
        // status.
        Assert.Equal(Enumerable.Repeat(5, 19), PlayData.Instance.play_beats_status_arr);
        WaitFor(ResultPanel);
        BackToMenu(ResultPanel + "/View/Continue");
    }

    [Fact]
    public void The_result_panel_opens_without_the_service()
    {
        OpenTool("鼓点小脚印", "ControllerButton");
        // Drops the calls until Clear is called, so the result has to be shown without an answer.
        Room.Service.Faults.Next("/", Fault.Drop, -1);
        Child.Tap("DrumGamePanel/Slider", 0.98f, 0.5f);
        Child.Tap("ControllerButton");
        WaitFor(ResultPanel);
        Assert.Equal(0, ResultData.Instance.rankInt);
        Room.Service.Faults.Clear();
        while (PanelManager.PopPanel()) Child.Wait(0.3f);
        // Leaves by hand, because BackToMenu would demand that no faults were noted.
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Fact]
    public void The_lane_reuses_its_objects_oldest_first_and_draws_bars_when_asked()
    {
        OpenTool("鼓点小脚印", "ControllerButton");
        DrumGameObjectPool pool = DrumGameObjectPool.objPoolInstance;
        SceneObject Take() => pool.GetGameObject("moveBG", template => EngineObject.Copy(template));
        SceneObject[] stored = [Take(), Take()];
        foreach (SceneObject item in stored) pool.StoreObj("moveBG", item);
        // The stored objects must come back in the order in which they were stored, as from a
        // queue and not a stack.
        Assert.Equal(stored, [Take(), Take()]);

        SceneObject bars = Lane.CreateBeat(4);
        Lane.CreateNote(4, bars);
        // The bar takes its width from the beat that holds it and is 34 high.
        Assert.Equal(new Vector2(bars.Rect.Size.x, 34), Assert.Single(bars.getChildren()).Rect.Size);
        BackToMenu("Top/BackButton");
    }

    [Fact]
    public void In_the_editor_a_score_shows_its_beams_follows_recorded_scrolling_and_lets_a_beat_be_chosen()
    {
        // The last scene may have asked for a recording.
        CSceneManager.currentParamsDict.Clear();
        SceneObject place = NewView().Object.getParent();
        const string url = "http://scores/beams.bgt";
        LessonUtil.CreateLessonPath(LessonData.Instance.getCurrentLessonId());
        // The file is written where the program keeps its local copy of this url. The first
        // measure has one group that begins with its sixteenth and one that ends with it; the
        // second opens with a single eighth.
        const string score = @"@Stave{\program 116} @M{\time 2/4 \tempo 90 \key C}, `16 8. 8. 16 `,a b c' a; `8 4. `,a# b;";
        File.WriteAllText(LessonUtil.URLtoLessonPath(url, false), score);
        var view = (DrumDjembePractice)BITResourceObjectFactory.CreateObject(ResourceType.ResourceType_DrumStave, 0);
        List<int> chosen = [];
        view.registerSetIndexCallback((_, _, beat) => chosen.Add(beat));
        view.Show(place, new BITResource { id = 1, data = new StaveData { bgtName = url } }, BITShowMode.BITShowMode_Editor);
        Child.Wait(0.1f);
        Room.TakePicture("djembe editor");

        int first = FirstStroke;
        float Left(SceneObject piece) => piece.Transform.LocalPosition.x;
        List<SceneObject> measure = Child.Find("measureContentNode/ccNode-1").getChildren();
        SceneObject[] beams = [.. measure.Where(piece => piece.Transform.LocalPosition.y == 70)];
        SceneObject[] stubs = [.. measure.Where(piece => piece.Transform.LocalPosition.y == 55)];
        // The lower, short beams belong to the sixteenths: the first must start at the left end of
        // its group, the second must finish at the right end of its group.
        Assert.Equal(Left(beams[0]), Left(stubs[0]), 1f);
        Assert.Equal(Left(beams[1]) + beams[1].Rect.Size.x, Left(stubs[1]) + stubs[1].Rect.Size.x, 2.5f);
        Assert.Equal(["noteHeadBass", "unit44"], Pieces(first).Select(piece => piece.getSprite().Name));
        // The fifth note is the lone eighth, so it has a tail of its own; the beamed first note
        // has none.
        Assert.Equal(["noteHeadBass", "unit44", "noteTailEighthDown"], Pieces(first + 4).Select(piece => piece.getSprite().Name));

        for (int i = 0; i < 2; i++)
        {
            Vector2 at = Child.PlaceOf(Pieces(first + 2)[0]);
            Child.Tap("scrollViewNode", at.x / Platform.ScreenWidth, 0.5f);
        }
        // The second tap on the same beat takes the choice back, which the callback tells as -1.
        Assert.Equal([first + 2, -1], chosen);

        BITEventData_Move[] moves = [new() { time = 0, x = 0.1f }, new() { time = 1000, x = 0.4f }, new() { time = 1000, x = 0.9f }];
        var scroll = new BITEvent
        {
            type = BITEventType.BITEventType_Scroll,
            absoluteTime = 5000,
            obj = new BITEvent_Scroll { children = moves },
        };
        view.Move(scroll, 6500, false);
        // The call is 1500 after the event began. With each time counted from the move before, the
        // moves fall at 0, 1000 and 2000, so the second one holds. The place is not blended
        // towards the next, which would give 0.65.
        Assert.Equal(0.4f, view.Progress, 0.001f);
    }

    [Fact]
    public void A_kept_path_outside_the_recordings_is_neither_offered_nor_deleted()
    {
        Enter();
        string other = Platform.DataFolder + "/precious.txt";
        File.WriteAllText(other, "");
        // The entry itself is stored, so Find and Forget each have to refuse it because of where
        // its path leads.
        new KeptRecording(other, default).Keep("8");
        Assert.Null(KeptRecording.Find("8"));
        KeptRecording.Forget("8");
        Assert.True(File.Exists(other));
    }

    [Theory]
    [InlineData("DrumStaveScene", "djembe", "false")]
    [InlineData("DrumGameScene", "drumLane", "true")]
    public void A_recording_is_offered_again_until_the_teacher_has_it_and_its_own_result_counts_once(string scene, string score, string isReplayKit)
    {
        void Visit() => OpenRecorded(scene, score, isReplayKit);

        Visit();
        Film(score);
        Assert.Empty(Room.Journal.For(ResultCall));
        // First visit: the film cannot be stored, so nothing is submitted and it must be offered
        // again.
        Room.Service.Faults.Next("storage", Fault.Status(500));
        Press("Btn_SubmitB");
        WaitForWords(UploadChain.UploadFailed);
        Child.Wait(0.5f);
        Room.TakePicture("not uploaded " + score);
        LeaveScene();

        Visit();
        // Second visit: the upload succeeds but the submission is refused. The result counts now,
        // while the film stays because the teacher does not have it.
        Room.Service.Faults.Next("students/job_submit", Fault.Body("""{"error":1,"message":"不行"}"""));
        Press("Btn_SubmitB");
        WaitFor(ResultPanel);
        Assert.Equal(("F", "1"), (Classroom.Posted("score_level"), Classroom.Posted("integral")));
        Assert.True(Child.Sees(ResultPanel + "/View/Stars/Star3/Full"));
        Assert.Equal(["0", "1", "4"], Room.Journal.For("app_up_log").Select(entry => entry["status"]));
        Leave();
        Assert.Single(Films);

        Visit();
        Press("Btn_SubmitB");
        WaitFor(ResultPanel);
        Assert.Equal("85", Assert.Single(Room.Journal.For("job_submit"))["material_id"]);
        // Third visit: the submission goes through, but the result and its coins were already sent
        // and must not be sent again. Only now may the film go.
        Assert.All([ResultCall, "add_quillo_currency"], call => Assert.Empty(Room.Journal.For(call)));
        Assert.Empty(Films);
        Leave();
    }
    void OpenRecorded(string scene, string score, string isReplayKit)
    {
        Enter();
        CSceneManager.Open("LoadResourceScene",
            $"redirect={scene}&scoreId={score}&lessonId=8&practiceId=85&isCanRecord=true&isReplayKit={isReplayKit}");
    }

    void Film(string score)
    {
        Press("RecordTipPanel/View/Right");
        Child.Wait(4.5f);
        // Jumps close to the end so that the recording need not last the whole song; the two
        // scenes keep their position in different ways.
        if (score == "djembe") Layer.SetProgress(0.95f);
        else Lane.displacement = Lane.musicScoreRender.trackRenderArr[0].totalWidth;
        Room.TakePicture("recording " + score);
        WaitFor("Btn_SubmitB");
        Child.Wait(1);
        Room.TakePicture("preview " + score);
    }

    [Fact]
    public void A_film_s_result_counts_although_the_program_is_killed_in_the_next_moment()
    {
        OpenRecorded("DrumGameScene", "drumLane", "false");
        Film("drumLane");
        string[] calls = [ResultCall, "add_quillo_currency"];
        // Nine refusals for each call keep the result from being delivered before the program is
        // killed, so it has to survive in the outbox.
        foreach (string call in calls) Room.Service.Faults.Next(call, Fault.Status(500), 9);
        Press("Btn_SubmitB");
        Child.WaitUntil(() => !Child.Sees("Btn_SubmitB"), "stored film", 60);
        Kill();
        Child.WaitUntil(() => Room.Journal.For(ResultCall).Length > 0 && Outbox.Count == 0, "result");
        // Leaves time for a second, unwanted delivery to show up before the calls are counted.
        Child.Wait(4);
        Assert.All(calls, call => Assert.Single(Room.Journal.For(call)));
        Assert.Empty(Room.Faults);
    }
}
