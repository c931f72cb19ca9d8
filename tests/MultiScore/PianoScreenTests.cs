/*
 * Plays the score screen end to end as a user would: each test writes a score, opens
 * MultiScoreScene in a game mode, taps its controls and reads back colours, results and requests.
 * Playing is simulated through the audio device, by tones put on its microphone or by letting it
 * hear its own output. Time moves when the test waits, so the order of striking and waiting
 * decides where in the score a sound falls. Layer gives the position and the drawn notes, Practice
 * the results, and room.Journal what reached the service.
 */
using System.Text.Json.Nodes;
using com.quorble.Audio;
using com.quorble.Midi;
using CSAppScripts;
using CSNotation;
using Games;
using MultiScore;
using SampleService;
using StageEngine;
using StgComm;
using Tests.Music;
using Xunit;

namespace Tests.MultiScore;

/// <summary>
/// Layer, Practice and Device are reached through statics, so two of these tests must not run at
/// once. xUnit runs the classes of one collection one after another, and ChainTests shares this
/// one.
/// </summary>
[Collection("stage")]
public sealed class PianoScreenTests(Classroom room) : ScreenRoom(room)
{
    /// <summary>
    /// The upper stave has 4+3+4+3 = 14 beats, numbered 0 to 13, and the lower four whole notes
    /// that begin with the bars. At tempo 120 a quarter lasts 0.5 s, so the 16 quarters take 8 s.
    /// Several tests rest on these numbers, and on the score being laid out in two lines.
    /// </summary>
    const string TwoLines = """
        @Stave{\program 0 \part 1} @M{\time 4/4 \tempo 120 \key C},
        `4 4 4 4 `,c e g e; `4 4 2 `,f a g; `4 4 4 4 `,c e g e; `4 4 2 `,f d c;
        @Stave{\program 0 \clef 2 \part 1}
        `1 `,c,; `1 `,f,; `1 `,c,; `1 `,g,;
        """;

    /// <summary>
    /// The text in more is appended as it stands, so it has to begin with an ampersand.
    /// </summary>
    void OpenMode(int mode, int edition, string more = "") =>
        Open("MultiScoreScene", $"game_mode={mode}&MusicMode={edition}&score_id=7&bgtPath={Write("twoLines", TwoLines)}{more}");

    /// <summary>
    /// Leaves a steady chord on the microphone that sounds until the next Strike or until Dispose.
    /// Pitch 69 is 440 Hz and 12 steps double it, so 60 gives about 261.6 Hz; the divisor must be
    /// 12.0, as whole-number division would drop the semitones.
    /// </summary>
    void Strike(params int[] pitches)
    {
        // The silence of 0.2 s gives the new tones an onset of their own. It also moves the screen
        // on by that time, which the tests have to reckon with.
        Device.Microphone = null;
        Child.Wait(0.2f);
        Device.Microphone = time =>
            pitches.Sum(pitch => 0.2f * (float)Math.Sin(2 * Math.PI * 440 * Math.Pow(2, (pitch - 69) / 12.0) * time));
    }

    [Fact]
    public void Reading_waits_for_the_right_notes_and_shows_them_after_five_seconds()
    {
        OpenMode(1, 1);
        room.TakePicture("piano-start");
        Child.Tap("playButton");
        // The score opens with 60 over 48, so both tones are wrong. With the pause in Strike, 4.2
        // s have passed at the first check and 5.7 s at the second, on either side of the five
        // seconds.
        Strike(62, 54);
        Child.Wait(4);
        Assert.False(Child.Sees("KeyboardTips/Skip"));
        Child.Wait(1.5f);
        room.TakePicture("piano-help");
        Assert.True(Child.Sees("KeyboardTips/Skip"));
        Assert.Empty(Practice.playResultDict);

        Strike(60, 48);
        // CurMicroBeatIndex runs one ahead of the moment that is waited for: 2 means that moment 0
        // is done and moment 1 is next.
        Child.WaitUntil(() => Layer.CurMicroBeatIndex == 2, "second beat");
        // Keys are track and beat, so one chord has answered the first beat of both staves.
        Assert.Equal(["0-0", "1-0"], Practice.playResultDict.Keys);
        Assert.Equal(Color.green, HeadColor(1, 0, 0));
        Assert.False(Child.Sees("KeyboardTips/Skip"));
        // The lower stave holds its whole note through the bar, so the second beat asks for the
        // upper note alone.
        Strike(64);
        Child.WaitUntil(() => Layer.CurMicroBeatIndex == 3, "third beat");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_note_counts_that_was_played_just_before_the_judge_line_reached_it()
    {
        OpenMode(1, 1);
        Child.Tap("playButton");
        Strike(60, 48);
        Child.WaitUntil(() => Layer.CurPlayTime > 0.1f, "run");
        Strike(64);
        // Shows that the tone really came early: the run was just past 0.1 s, Strike took 0.2 s,
        // and the second quarter is due at 0.5 s.
        Assert.InRange(Layer.CurPlayTime, 0.25f, 0.45f);
        Child.WaitUntil(() => Layer.CurMicroBeatIndex == 3, "third beat");
        Assert.Equal(["0-0", "1-0", "0-1"], Practice.playResultDict.Keys);
    }

    /// <summary>
    /// The beats are 0 c, 1 e, 2 g, 3 held g, 4 a, 5 c+e, 6 held c+e, 7 g. A tilde marks a note
    /// that is held over and not struck again.
    /// </summary>
    const string Tied = "@Stave{\\program 0 \\part 1} @M{\\time 4/4 \\tempo 120 \\key C}, `4 4 2 `,c e g; `4 4 2 `,~g a c+e; `2 2 `,~c+~e g;";

    [Fact]
    public void A_held_note_is_not_waited_for()
    {
        Open("MultiScoreScene", $"game_mode=1&MusicMode=1&score_id=7&bgtPath={Write("tied", Tied)}");
        Child.Tap("playButton");
        // Each pair names the moment that must be waited for after these pitches are struck.
        // Striking 67 at moment 2 leads to 4, since 3 is held, and 60 with 64 at moment 5 leads
        // past 6 to 7.
        foreach ((int next, int[] pitches) in ((int, int[])[])[(1, [60]), (2, [64]), (4, [67]), (5, [69]), (7, [60, 64])])
        {
            Strike(pitches);
            Child.WaitUntil(() => Practice.IsWaiting && Layer.CurMicroBeatIndex == next + 1, $"moment {next}", 4);
        }
        // Beat 3 was not struck, yet it takes the green of the stroke that it prolongs.
        Assert.Equal(Color.green, HeadColor(0, 3, 0));
    }

    /// <summary>The first string of its chord, an F sharp beside C, lies under the hand.</summary>
    [Fact]
    public void A_guitar_with_a_capo_and_a_muted_string_is_heard_in_reading_mode()
    {
        // Strings count from 1 and the capo adds 2 to each: string 3 open is 55 + 2 = 57, the
        // pitch plucked below. The chord sounds 62, 57, 54 and 50 on strings 2 to 5. Its dead
        // string 1 is strummed as x, so the screen must go on without it.
        const string Song = """
            {"format": "score", "measures": [{"time": [4, 4], "tempo": 120}],
             "tracks": [{"program": 25, "tune": [64, 59, 55, 50, 45, 40], "capo": 2, "bars": [{"beats": [
              {"d": 4, "n": [{"s": 3, "f": 0}]},
              {"d": 4, "n": [{"s": 1, "f": 2, "dead": true}, {"s": 2, "f": 1}, {"s": 3, "f": 0}, {"s": 4, "f": 2}, {"s": 5, "f": 3}]},
              {"d": 2, "n": [{"s": 3, "f": 0}]}]}]}]}
            """;
        Open("MultiScoreScene", $"game_mode=1&bgtPath={Write("capo", Song)}");
        Child.Tap("playButton");
        Child.WaitUntil(() => Practice.IsWaiting, "first note");
        Child.Pluck(Instrument.Guitar, 57);
        Child.WaitUntil(() => Practice.IsWaiting && Layer.CurMicroBeatIndex == 2, "chord", 4);
        Child.Strum("x 1 0 2 3 x", capo: 2);
        Child.WaitUntil(() => Layer.CurMicroBeatIndex == 3, "last note", 4);
    }

    [Fact]
    public void A_held_note_has_the_result_of_its_stroke()
    {
        Open("MultiScoreScene", $"game_mode=3&MusicMode=1&score_id=7&bgtPath={Write("tied", Tied)}");
        Child.Tap("playButton");
        // The screen plays the piece to itself: all tracks sound into its own microphone, without
        // metronome clicks among them. With enableES(0) its own sound may count as playing; the
        // tests that use 1 expect the opposite.
        Device.HearsItself = true;
        Practice._turnOnAllTrack();
        Practice.turnOffMetronome();
        AudioProcess.enableES(0);
        WaitForResult();
        // All eight beats have a result, the held ones 3 and 6 included, and none has status 0,
        // which stands for a miss.
        Assert.Equal(8, Practice.playResultDict.Count);
        Assert.DoesNotContain(Practice.playResultDict, result => result.Value.status == 0);
    }

    [Theory]
    [InlineData(1, false)]
    [InlineData(1, true)]
    [InlineData(0, true)]
    public void Reading_waits_for_the_notes_of_the_place_that_was_tapped(int edition, bool isPaused)
    {
        OpenMode(1, edition);
        Child.Tap("playButton");
        Child.Wait(0.3f);
        if (isPaused) Child.Tap("playButton");
        // The two numbers are the place within the node as parts of its width and height, so this
        // hits the far left of the second line, where its first beat lies.
        Child.Tap("lineNode-1/stringNode/stringContentNode-0", 0.02f, 0.5f);
        Child.Wait(0.3f);
        // A tap moves a running screen on to waiting there, while a paused one stays paused until
        // playButton is tapped again.
        Assert.Equal(!isPaused, Practice.IsWaiting);
        if (isPaused) Child.Tap("playButton");
        Child.Wait(0.3f);
        LineInfor second = Layer.multipleLineRenderArr[1];
        // The start index of the line is the moment waited for, and the current index is again one
        // ahead of it.
        Assert.Equal((true, second.microBeatStartIndex + 1), (Practice.IsWaiting, Layer.CurMicroBeatIndex));
        Assert.Equal(Layer.getBeatRender(0, second.beatStartIndexArr[0]).pitchArr[0], Practice.LastPitchArr[0]);
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// The last button reads "view the evaluation report" in edition 0 and "start again" in edition
    /// 1, and of the two only the latter posts a result.
    /// </summary>
    [Theory]
    [InlineData(0, "查看评测报告", 0)]
    [InlineData(1, "重新开始", 1)]
    public void Improving_stops_at_the_end_of_a_line_and_goes_on_with_the_next(int edition, string lastButton, int posts)
    {
        OpenMode(2, edition);
        Child.Tap("handButton");
        room.TakePicture("piano-hands");
        Child.Tap("Hand3");
        Child.Tap("speedButton");
        room.TakePicture("piano-speed");
        Child.Tap("playButton");
        WaitForResult();
        room.TakePicture("piano-section");
        Assert.Equal(("F", 0), (Child.Read("scoreText"), Layer.CurLineIndex));
        // Nobody plays, so the first track is missed and turns red. The second stays black because
        // it is not judged after the choice of Hand3.
        Assert.Equal((Color.red, Color.black), (HeadColor(0, 0, 0), HeadColor(1, 0, 0)));

        Child.Tap("content/button2");
        WaitForResult();
        Assert.Equal((1, lastButton), (Layer.CurLineIndex, Child.Read("content/button2")));
        Child.WaitUntil(() => room.Journal.For("play_score").Length == posts, "post");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void An_evaluation_is_posted_with_its_results_and_its_sound_and_opens_a_coloured_report()
    {
        OpenMode(3, 1, "&taskid=3&classid=4");
        Child.Tap("playButton");
        Child.Wait(1);
        room.TakePicture("piano-count");
        Device.HearsItself = true;
        Practice._turnOnAllTrack();
        Practice.turnOffMetronome();
        AudioProcess.enableES(0);
        // The first line is heard and the second is not, which gives one run with both hits and
        // misses to look for in the post and in the report.
        Child.WaitUntil(() => Layer.CurLineIndex == 1, "second line");
        Practice._turnOffAllTrack();
        Device.HearsItself = false;
        WaitForResult();

        JournalEntry post = Assert.Single(room.Journal.For("play_score"));
        JsonNode results = JsonNode.Parse(post["score_data"]);
        // The play type is the game mode, the task and class come from the parameters of the
        // screen, and 8 is the length of the piece in seconds.
        Assert.Equal("7 3 3 4 8", $"{post["score_id"]} {post["play_type"]} {post["task_id"]} {post["class_id"]} {post["play_duration"]}");
        Assert.NotEqual(0, (int)results["0-1"]["status"]);
        // Beat 13 is the last of the upper stave and lies in the silent second line.
        Assert.Equal(0, (int)results["0-13"]["status"]);
        // The encoder is a process of its own and takes real time.
        string folder = Platform.DataFolder + "/AudioRecord";
        // That no .wav is left is taken as the sign that the recording has been converted.
        // EnumerateFiles throws if the folder does not exist, so a recording must have been made
        // by then.
        Child.WaitUntil(() => !Directory.EnumerateFiles(folder, "*.wav", SearchOption.AllDirectories).Any(), "MP3", 3000);
        Child.WaitUntil(() => room.Journal.Entries.Any(entry => entry["key"] != ""), "upload");

        Child.Tap("content/button2");
        Child.Wait(0.4f);
        room.TakePicture("piano-report");
        Assert.DoesNotContain(HeadColor(0, 1, 0), new[] { Color.black, Color.red });
        Assert.Equal(Color.red, HeadColor(0, 12, 1));
        Child.Tap("detailsButton");
        room.TakePicture("piano-details");
        // The points shown under details are two parts of the posted score and have to add up to
        // it.
        Assert.Equal(int.Parse(post["score"]), int.Parse(Child.Read("scoreType1/Text")) + int.Parse(Child.Read("scoreType2/Text")));
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void An_earlier_evaluation_opens_as_a_report_that_back_leaves_at_once()
    {
        // Has to be set before the screen opens, which draws its report from it: status 1 gives
        // the blue beat and status 4 the yellow one. The level B is taken from score_level.
        ApplicationData.Instance.evaluating_json = """{"0-0":{"status":1,"offsetTime":-5},"0-1":{"status":4,"offsetTime":5}}""";
        OpenMode(3, 1, "&enterType=2&score_level=B");
        Assert.Equal(("B", Layer.blueBeatColor, Layer.yellowBeatColor), (Child.Read("levelText"), HeadColor(0, 0, 0), HeadColor(0, 1, 0)));
        Child.Tap("iconsButton");
        room.TakePicture("piano-legend");
        Child.Tap("ReportPanel/content/Close");
        Child.Tap("Top/backButton");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Fact]
    public void Settings_are_kept_and_feedback_reaches_the_service()
    {
        OpenMode(4, 0);
        Child.Tap("settingButton");
        Child.Tap("safeEyesToggle");
        room.TakePicture("piano-settings");
        Assert.Equal(1, Preferences.GetInt("safeEyesToggle"));
        MSPSettingPanel panel = SceneObject.FindComponent<MSPSettingPanel>();
        panel.onChoiceClick(1);
        Child.Tap("feedbackText");
        // The choice was clicked before the texts of the choices were waited for, and it must not
        // bring up the Mask of Button2.
        Assert.False(Child.Sees("feedbackPanel/Btns/Button2/Mask"));
        Child.WaitUntil(() => Child.Read("Button3") != "", "choices");
        // Looked at again where some network answers in the service's place, they are still there.
        room.Service.Faults.Next("get_feedback", Fault.Body("""{"portal":"login"}"""));
        Child.Wait(0.3f);
        Child.Tap("settingText");
        Child.Wait(0.3f);
        Child.Tap("feedbackText");
        Child.WaitUntil(() => room.Journal.For("get_feedback").Length == 2, "answer");
        Child.Wait(0.2f);
        // The button still has its text from the first answer, as the second one held no choices.
        Child.Tap("Button3");
        room.TakePicture("piano-feedback");
        room.Service.Faults.Next("set_feedback", Fault.Body("""{"error":1,"msg":"服务器忙"}"""));
        Child.Tap("submitBtn");
        Child.WaitUntil(() => SceneObject.FindComponents<Text>().Exists(text => text.Value == "服务器忙"), "refusal");
        // What was chosen is still there, and goes once however often it is tapped until the answer.
        panel.onSubmitClick();
        panel.onSubmitClick();
        Child.WaitUntil(() => SceneObject.FindComponents<Text>().Exists(text => text.Value == "已提交反馈"), "thanks");
        // One request was refused and one accepted, so the second of the two clicks in a row sent
        // nothing.
        Assert.Equal(2, room.Journal.For("set_feedback").Length);
        JournalEntry sent = room.Journal.For("set_feedback")[1];
        Assert.Equal(("识别不准", "7"), (sent["choose"], sent["score_id"]));
    }

    [Fact]
    public void Listening_sounds_the_score_in_step_with_the_judge_line_and_judges_nothing()
    {
        OpenMode(1, 1);
        Child.Tap("listenButton");
        Child.Wait(3);
        Assert.True(LoudestWithin(0.5f) > 0.01f);
        // As after a frame that hung while the sound went on.
        Layer.Clock.Time -= 0.2f;
        Child.Wait(2);
        // The clock was set back by 0.2 s, so a difference within 0.04 s shows that it has caught
        // up with the sound.
        Assert.Equal(MidiPlayer.curTime, Layer.CurPlayTime, 0.04f);
        Child.WaitUntil(() => Layer.IsGameEnd, "end");
        // Gives a result panel or a post the time to appear, so that their absence means
        // something.
        Child.Wait(0.3f);
        Assert.False(Child.Sees("ResultPanel/content"));
        Assert.Empty(Practice.playResultDict);
        Assert.Empty(room.Journal.For("play_score"));
    }

    [Fact]
    public void A_tempo_button_sets_the_speed_and_a_lost_result_is_sent_again()
    {
        room.Enter(Appersion.InstitutionEdition);
        OpenMode(2, 1);
        Assert.Equal(0.5f, Layer.speedValue);
        Child.Tap("speedButton");
        Child.Tap("Tempo80");
        room.TakePicture("piano-tempo");
        // The score is written at 120, so a tempo of 80 is a speed of 80 / 120, about 0.67.
        Assert.Equal((80 / 120f, "80", true),
            (Layer.speedValue, Child.Read("speedSlider/Handle Slide Area/Handle/Text (1)"), Child.Sees("Tempo80/on")));
        // A speed set by the slider is no longer that of the button, which therefore loses its
        // mark.
        Child.Tap("speedSlider", 0.9f, 0.5f);
        Assert.True(Layer.speedValue > 1 && !Child.Sees("Tempo80/on"));

        room.Service.Faults.Next("play_score", Fault.Drop, -1);
        // Starts at nine tenths of the piece, so that the result comes soon.
        Practice.SetProgress(0.9f);
        Child.Tap("playButton");
        WaitForResult();
        Child.Wait(1);
        Assert.Equal(1, Outbox.Count);
        room.Service.Faults.Clear();
        // The journal is emptied with the restart, so a play_score found in it afterwards is the
        // one sent again from the Outbox.
        room.Restart(room.Journal.Clear);
        Child.WaitUntil(() => Outbox.Count == 0, "result that was sent again", 600);
        Assert.Equal("7", room.Journal.For("play_score")[^1]["score_id"]);
    }

    [Fact]
    public void A_piece_that_is_played_once_more_is_posted_on_its_own()
    {
        OpenMode(4, 1);
        for (int run = 1; run <= 2; run++)
        {
            Child.Tap("playButton");
            Child.WaitUntil(() => room.Journal.For("play_score").Length == run, "post", 30);
        }
        // 14 is one run through the piece. Results carried over from the first run would make the
        // second count larger.
        Assert.Equal(["14", "14"], room.Journal.For("play_score").Select(post => post["beat_count"]));
    }

    [Fact]
    public void A_further_voice_is_expected_and_has_results_and_colours_of_its_own()
    {
        Open("MultiScoreScene", "game_mode=4&MusicMode=0&bgtPath=bgt/staffSigns.bgt");
        // A voiceNum above 0 marks a bar with a further voice. The score must have one within its
        // first 100 moments, or First below throws.
        int measure = Array.FindIndex(Layer.getTrackRender(0).measureRenderArr, bar => bar.voiceNum > 0);
        int first = Enumerable.Range(0, 100).First(microBeat => Layer.MeasureOf(microBeat) == measure), line = Layer.LineOf(first);
        List<int[]> expected = [];
        // Notes the pitches that each beat asks for, and must be set before Play for the first
        // beat to be among them.
        Practice.onBeatCollisionDelegate = (_, pitches) => expected.Add(pitches);
        Practice.setPlayMode(MultiScorePractice.PlayMode.Section);
        Practice.setHandMode(HandMode.RightHand);
        Layer.setProgressMicroBeatIndex(first);
        Practice.Play();
        // Results of a further voice have longer keys than the track and beat of the first voice:
        // line, track, bar, voice and beat.
        Child.WaitUntil(() => Practice.playResultDict.ContainsKey($"{line}-0-{measure}-1-1"), "result of the second voice");
        Child.Wait(0.4f);
        room.TakePicture("piano-voices");
        // The first moment asks for 76 and 67 together and the second for 65 alone. With a silent
        // microphone the beat of the second voice then turns red.
        Assert.Equal([[76, 67], [65]], expected[..2]);
        Assert.Equal(Color.red, Layer.FindBeatNode(0, 1, 1, first + 1, line).getChildByName("skimageNode-doColor").Get<Image>().Color);
        Assert.Empty(room.Faults);
    }
}
