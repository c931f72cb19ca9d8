/*
 * Plays the drum screen as a pupil would, by tapping its buttons and pressing the pads of a
 * simulated MIDI kit, and then reads grades, note colours and posted results. A test opens a
 * score, taps the play button and calls Play, which presses the pads in time with the layer and
 * waits for the result. Beats count from the start of measure 0, which comes before the written
 * notes, so the first written beat is number 4. Restart renews the room and the kit while saved
 * settings stay.
 */
using com.quorble.Audio;
using CSAppScripts;
using Games;
using MultiScore;
using SampleService;
using StageEngine;
using Tests.Devices;
using Tests.Media;
using Xunit;

namespace Tests.MultiScore;

[Collection("stage")]
public sealed class DrumScreenTests : ScreenRoom
{
    const int Bass = 36, Snare = 38, HiHat = 42, SnareRim = 37;
    /// <summary>
    /// Two measures of quarters. The third beat of the first one asks for bass and hi-hat together,
    /// so a lone bass misses it.
    /// </summary>
    const string Groove = """@Stave{\program 118} @M{\time 4/4 \tempo 90 \key C}, `4 4 4 4 `,c,, d,, c,,+f#,, d,,; `4 4 4 4 `,c,, d,, c,, d,,;""";

    MadeMidi kit;

    public DrumScreenTests(Classroom room) : base(room) => Restart();

    void Restart()
    {
        room.Restart(() => { });
        // Made anew after each restart of the room, so a test that restarts must press the pads of
        // the new kit.
        kit = new MadeMidi();
    }

    void OpenGroove() => Open("JazzDrumScene", $"score_id=9&MusicMode=0&section=[2,1]&bgtPath={Write("groove", Groove)}");

    /// <summary>One entry for each second from this one on, as the piece is played at 60.</summary>
    void Play(int firstBeat, params int[][] beats)
    {
        for (int i = 0; i < beats.Length; i++)
        {
            // The layer's time follows the written tempo of 90: beat 4 lies at 4 * 60 / 90 = 2.67
            // seconds.
            float time = (firstBeat + i) * 60 / 90f;
            // The run is asked for as well as the time, so that no pad is pressed while the layer
            // is paused.
            Child.WaitUntil(() => Layer.IsRun == 1 && Layer.CurPlayTime >= time, "beat");
            foreach (int pad in beats[i]) kit.Press(pad);
        }
        WaitForResult();
    }

    [Fact]
    public void A_score_is_played_in_sections_to_a_grade_and_a_post()
    {
        OpenGroove();
        room.TakePicture("drum-start");
        Child.Tap("playButton");
        // Three beats of four are right, which gives an A; the third lacks its hi-hat.
        Play(4, [Bass], [Snare], [Bass], [Bass]);
        Assert.Equal(("A", "下一段落"), (Child.Read("scoreText"), Child.Read("content/button2")));
        int first = Layer.getTrackRender(0).measureRenderArr[1].beatOffsetLength;
        // The first two heads turn green, and the one of the incomplete beat stays black although
        // its bass was struck.
        Assert.Equal([Color.green, Color.green, Color.black], Enumerable.Range(first, 3).Select(beat => HeadColor(0, beat, 0)));

        Child.Tap("content/button2");
        // The rim counts for a written snare, so this section has no miss.
        Play(8, [Bass], [SnareRim], [Bass], [Snare]);
        room.TakePicture("drum-result");
        Child.WaitUntil(() => room.Journal.For("play_score").Length == 1, "post");
        JournalEntry post = room.Journal.For("play_score")[0];
        // The post carries the flawless second section, 100 for four beats, and not the A of the
        // first.
        Assert.Equal("9 S 100 4", $"{post["score_id"]} {post["score_level"]} {post["score"]} {post["beat_count"]}");
        Child.Tap("content/button2");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_pad_that_was_mapped_anew_counts_after_a_restart()
    {
        OpenGroove();
        Child.Tap("settingButton");
        Child.Tap("checkBtn");
        // Outside the mapping mode a press merely selects the drum that the pad plays.
        kit.Press(HiHat);
        Child.Wait(0.15f);
        Assert.Equal("闭镲,开镲", Child.Read("DrumSettings/Title"));
        Child.Tap("DrumSettings/Mode");
        Child.Tap("DrumItem-5");
        // In the mapping mode a press gives the pad to the chosen drum. After a short while the
        // panel moves on to another drum by itself, which the title below shows.
        kit.Press(40);
        Child.Wait(1.2f);
        room.TakePicture("drum-keys");
        Assert.Equal("底鼓", Child.Read("DrumSettings/Title"));
        Child.Tap("DrumItem-10");
        kit.Press(51);
        // The mode is left right after the press, before the panel has moved on; that pending move
        // must not fill the title afterwards.
        Child.Tap("DrumSettings/Mode");
        Child.Wait(1.2f);
        Assert.Equal("", Child.Read("DrumSettings/Title"));

        Restart();
        OpenGroove();
        Child.Tap("playButton");
        // Pad 40 now plays the snare, and the usual snare pad no longer does: the second beat
        // counts and the fourth is missed. A new mapping replaces the old one.
        Play(4, [Bass], [40], [Bass, HiHat], [Snare]);
        int first = Layer.getTrackRender(0).measureRenderArr[1].beatOffsetLength;
        Assert.Equal((Color.green, Color.black), (HeadColor(0, first + 1, 0), HeadColor(0, first + 3, 0)));
        Child.Tap("ResultPanel/content/Close");

        kit.IsPlugged = false;
        Child.Wait(3);
        Child.Tap("playButton");
        room.TakePicture("drum-tip");
        Assert.True(Child.Sees("Image/btn_Detail"));

        // A saved map whose key is no pitch must be discarded, so that the snare answers to its
        // own pad again and not to 40.
        Preferences.Set(JazzDrumKeyMap.DrumKeyMapSettins, """{"x":[5]}""");
        JazzDrumKeyMap.Instance.Init();
        Assert.Equal([Snare], JazzDrumKeyMap.Instance.getPitchMap(Snare));
    }

    [Fact]
    public void A_run_rests_while_its_kit_is_away_and_a_keyboard_that_leaves_takes_no_kit_along()
    {
        kit.HasKeyboard = true;
        OpenGroove();
        Child.Wait(1);
        // The keyboard leaves while the kit stays plugged in; the run below can start only if the
        // kit is still known.
        kit.HasKeyboard = false;
        Child.Wait(2);
        Child.Tap("playButton");
        Child.WaitUntil(() => Layer.IsRun == 1, "run");

        // Pulling the plug pauses the run, and tapping play without a kit shows the hint instead
        // of going on.
        kit.IsPlugged = false;
        Child.WaitUntil(() => Child.Sees("Bottom/playButton"), "pause");
        Child.Tap("playButton");
        Assert.True(Child.Sees("Image/btn_Detail"));
        kit.IsPlugged = true;
        // The hint goes away by itself once the kit is back, but the run waits for another tap.
        Child.WaitUntil(() => !Child.Sees("Image/btn_Detail"), "kit");
        Child.Tap("playButton");
        Play(4, [Bass], [Snare], [Bass], [Bass]);
        // The missing hi-hat accounts for the one lost beat, so the pause itself has cost none.
        Assert.Equal("A", Child.Read("scoreText"));
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void An_examination_goes_through_its_downloaded_pieces()
    {
        GameCatalog.Open(0, "架子鼓考级");
        Child.WaitUntil(() => Child.Sees("Bottom/playButton"), "examination");
        Child.Wait(0.5f);
        Assert.False(Child.Sees("listenButton"));
        Child.Tap("playButton");
        room.TakePicture("drum-count");
        // No pad is pressed, which gives a D; the next piece is offered all the same.
        WaitForResult();
        Assert.Equal(("D", "下一首"), (Child.Read("scoreText"), Child.Read("content/button2")));
        Child.Tap("content/button2");
        Child.Wait(0.3f);
        room.TakePicture("drum-second");
        Assert.Equal("动次打次", Child.Read("titleTextNode"));
        Assert.Empty(room.Faults);
    }

    /// <summary>The crash cymbal on the second beat belongs to no pad, and is not asked for.</summary>
    [Fact]
    public void Two_drum_rows_are_played_together_and_named_by_their_hands()
    {
        const string Hands = """
            @Stave{\program 118} @M{\time 4/4 \tempo 90 \key C}, `4 4 4 4 `,f#,, f#,,+c#, f#,, f#,,;
            @Stave{\program 118} `2 2 `,c,, d,,;
            """;
        Open("JazzDrumScene", $"bgtPath={Write("hands", Hands)}");
        Assert.Equal(("R", "L"), (Child.Read("stringContentNode-0/textObj"), Child.Read("stringContentNode-1/textObj")));
        Child.Tap("playButton");
        // The hi-hat of the upper row and the drums of the lower row make up one beat together. On
        // the third beat the snare is left out, so that beat is missed and the grade is A.
        Play(4, [HiHat, Bass], [HiHat], [HiHat], [HiHat]);
        int first = Layer.getTrackRender(1).measureRenderArr[1].beatOffsetLength;
        // The lower row has half notes, so its second head belongs to the third beat.
        Assert.Equal(("A", Color.green, Color.black), (Child.Read("scoreText"), HeadColor(1, first, 0), HeadColor(1, first + 1, 0)));
        Child.Tap("ResultPanel/content/Close");
        room.TakePicture("drum-hands");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void Drums_that_no_pad_plays_cost_nothing()
    {
        const string Rare = """@Stave{\program 118} @M{\time 4/4 \tempo 90 \key C}, `4 4 4 4 `,c#,+c,, a#,, d,, a#,,; `4 4 4 4 `,g,, g,, b,, c#,;""";
        Open("JazzDrumScene", $"bgtPath={Write("rare", Rare)}");
        Child.Tap("playButton");
        // Beats two and four and the whole second measure hold drums without a pad. Pressing
        // nothing there must still leave full marks, and the second drum of the first beat is not
        // missed either.
        Play(4, [Bass], [], [Snare]);
        Assert.Equal("S", Child.Read("scoreText"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_accompaniment_is_heard_while_its_switch_is_on(bool isExamination)
    {
        // Eight seconds are as long as three measures of four beats at 90: measure 0 and the two
        // written ones.
        string folder = Platform.DataFolder + "/band", score = Write("groove", Groove),
            tone = MediaFiles.WriteTone(folder + "/tone.wav", 8);
        File.Copy(score, folder + "/groove.bgt", true);
        room.Service.AddFolder("band", folder);
        string band = room.Service.Address.TrimEnd('/') + "/band";
        string pieces = $$"""[{"name":"一","bgt":"{{band}}/groove.bgt","audio_url":"{{band}}/tone.wav"}]""";
        // An examination gets its pieces as a list of web addresses, while a single score names
        // local files; both ways must lead to the same sound.
        Open("JazzDrumScene", isExamination ? "enterType=2&bgtlist=" + pieces : $"bgtPath={score}&audio_url={tone}");
        // The metronome would be heard too and spoil the measurement of loudness below.
        Child.Tap("tog_Metronome");
        // The switch is off when the screen opens, so the silent round comes first and the tap
        // turns it on for the second.
        foreach (bool isOn in new[] { false, true })
        {
            if (isOn) Child.Tap("tog_Accompany");
            Child.Tap("playButton");
            Child.WaitUntil(() => Layer.IsRun == 1, "run");
            Child.Wait(2);
            Assert.Equal(isOn, LoudestWithin(0.5f) > 0.05f);
            // The track has to run within 0.1 seconds of the notes, not merely be audible.
            if (isOn) Assert.Equal(Layer.CurPlayTime, AudioProcess.TrackTime(0).Value, 0.1f);
            Child.Tap("pauseButton");
        }
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_section_that_was_listened_to_ends_without_a_grade_and_brings_the_buttons_back()
    {
        OpenGroove();
        Child.Tap("tog_Metronome");
        Child.Tap("listenButton");
        // The first drum comes at 2.67 seconds, after measure 0, so past 3 the drums themselves
        // are heard.
        Child.WaitUntil(() => Layer.CurPlayTime > 3, "drums");
        Assert.True(LoudestWithin(1) > 0.01f);
        Child.WaitUntil(() => Child.Sees("Bottom/playButton"), "buttons");
        Assert.False(Child.Sees("ResultPanel/content"));
    }

    /// <summary>
    /// The beat is due at 1000. 99 ms early or late counts, 100 does not, and one drum out of range
    /// spoils the beat. The offset is that of the drum that completes it: 950 and 1099 give 99.
    /// </summary>
    [Theory]
    [InlineData(901, 1000, 0)]
    [InlineData(900, 1000, DrumHits.NotHit)]
    [InlineData(950, 1099, 99)]
    [InlineData(950, 1100, DrumHits.NotHit)]
    public void A_beat_counts_when_all_its_drums_come_less_than_100_ms_from_it(int bassAt, int snareAt, int offset)
    {
        var hits = new DrumHits();
        // The bass is struck before its beat is announced, so an early hit must be remembered
        // until Expect comes.
        hits.Hit(bassAt, [Bass]);
        hits.Expect(1000, 3, [Bass, Snare]);
        hits.Hit(snareAt, [Snare]);
        Assert.Equal(offset, hits.playStatusDict[3]);
    }
}
