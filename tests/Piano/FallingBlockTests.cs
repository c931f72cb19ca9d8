/*
 * Plays the falling-blocks game through its screen: a score is written to a temporary file, the
 * scene is opened on it, keys are touched at chosen play times, and points, colours and the rank
 * panel are read back. OpenTracks builds a score and passes it to Open, which sets the run going;
 * Strike and WaitFor then follow the stream's own clock. Scene, audio device and practice data are
 * static, so the class belongs to the "stage" collection, whose tests do not run side by side.
 * Expected times include one bar of count-in, two seconds in 4/4 at tempo 120.
 */
using com.quorble.Audio;
using com.quorble.common;
using CSAppScripts;
using CSNotation;
using Games;
using MusicEngine.Audio;
using MusicEngine.Recording;
using SampleService;
using StageEngine;
using StgComm;
using Xunit;

namespace Tests.Piano;

/// <summary>
/// xUnit makes a new instance for each test case but one Classroom for the class, so the
/// constructor enters the room anew and Dispose undoes what would reach the next test.
/// </summary>
[Collection("stage")]
public sealed class FallingBlockTests : IClassFixture<Classroom>, IDisposable
{
    const string Panel = "ResultRankPanel/View/";

    /// <summary>After two seconds of count-in the right hand plays C D E G, half a second each, over a low F.</summary>
    const string RightHand =
        """{"program":0,"bars":[{"beats":[{"d":4,"n":[{"p":60}]},{"d":4,"n":[{"p":62}]},{"d":4,"n":[{"p":64}]},{"d":4,"n":[{"p":67}]}]}]}""";
    /// <summary>
    /// A whole note lasts two seconds here, so this F begins with the C and lies under all four
    /// quarters.
    /// </summary>
    const string LeftHand = """{"program":0,"bars":[{"beats":[{"d":1,"n":[{"p":53}]}]}]}""";
    const string Violin = """{"program":40,"bars":[{"beats":[{"d":1,"n":[{"p":84}]}]}]}""";

    readonly Classroom room;
    readonly string file = Path.GetTempFileName();

    public FallingBlockTests(Classroom room)
    {
        this.room = room;
        room.Enter();
    }

    /// <summary>
    /// The audio device is static and outlives the test, so its switch is put back here. Only one
    /// test writes the ".wav"; File.Delete passes quietly over a file that is not there.
    /// </summary>
    public void Dispose()
    {
        ((ManualAudioDevice)AudioSystem.Device).HearsItself = false;
        File.Delete(file);
        File.Delete(file + ".wav");
    }

    Child Child => room.Child;
    static WaterfallFlowMoved Stream => WaterfallFlowMoved.instance;

    /// <summary>
    /// One bar of 4/4 at tempo 120: a quarter ("d":4) lasts 0.5 s, an eighth 0.25 s, and the first
    /// note falls at play time 2.
    /// </summary>
    void OpenTracks(params string[] tracks) =>
        Open($$"""{"format":"score","version":1,"measures":[{"time":[4,4],"tempo":120}],"tracks":[{{string.Join(',', tracks)}}]}""");

    /// <summary>
    /// The practice data must be set before the scene opens, because the scene takes its score from
    /// there. The journal is cleared afterwards, so that it holds only what this run posts. The
    /// first tap on PauseButton sets the blocks going; later taps pause and resume.
    /// </summary>
    void Open(string score)
    {
        File.WriteAllText(file, score);
        (StavePracticeData.Instance.bgt_url, StavePracticeData.Instance.scoreId) = (file, "short");
        CSceneManager.Open("WaterfallFlowScene", []);
        room.Journal.Clear();
        Child.Tap("PauseButton");
    }

    /// <summary>
    /// Waits on the play time of the stream and not on elapsed time, so a pause in between does not
    /// bring the note nearer.
    /// </summary>
    void WaitFor(float seconds) => Child.WaitUntil(() => Stream.curPlayTime >= seconds, "the note");

    /// <summary>
    /// The pitch doubles as the number of the touch, so Ended meets its own Began even when several
    /// keys are down. The key is looked up at each call because the keyboard can scroll.
    /// </summary>
    static void Touch(int pitch, TouchPhase phase)
    {
        SceneObject key = PianoController.Instance.KeyOf(pitch);
        Touches.Feed(pitch, Child.PlaceOf(key) with { y = 20 }, phase);
    }

    /// <summary>
    /// Takes at least 0.14 s of play time from press to return, so strikes on one key must lie
    /// further apart than that; the quickest row here has 0.25 s.
    /// </summary>
    void Strike(int pitch, float at)
    {
        WaitFor(at);
        Touch(pitch, TouchPhase.Began);
        Child.Wait(0.1f);
        Touch(pitch, TouchPhase.Ended);
        Child.Wait(0.04f);
    }

    Color ColorOf(string block) => Child.Find(block).getColor();

    /// <summary>
    /// The distance is in milliseconds, negative when early. The rows stand on both sides of each
    /// border: up to 100 either way is 5, from 101 to 300 is 1 when early and 4 when late, beyond
    /// that 0.
    /// </summary>
    [Theory]
    [InlineData(-301, 0), InlineData(-300, 1), InlineData(-101, 1), InlineData(-100, 5), InlineData(100, 5), InlineData(101, 4)]
    [InlineData(300, 4), InlineData(301, 0)]
    public void A_press_is_judged_by_its_distance_from_the_note(int late, int status) => Assert.Equal(status, PianoGameMgr.StatusOf(late));

    [Fact]
    public void Pressed_blocks_turn_green_and_earn_points_and_a_guest_posts_nothing()
    {
        UserHelper.Instance.LogOut();
        OpenTracks(Violin, RightHand, LeftHand);
        // The violin comes first in the score, yet Right0 and Left1 are the first notes of the two
        // piano tracks; the next check ties Left1 to key 53.
        Assert.Equal((Stream.rightColor, Stream.leftColor), (ColorOf("Right0"), ColorOf("Left1")));
        Assert.Equal(Child.PlaceOf(PianoController.Instance.KeyOf(53)).x, Child.PlaceOf(Child.Find("Left1")).x, 0.5f);

        // C on time earns 60. D is due at 2.5 and struck at 2.3, 200 ms early, for 40 more. E and
        // G come 150 ms late and earn 50 each, which makes 200 at the end.
        Strike(60, 2);
        Assert.Equal("得分：60", Child.Read("Score"));
        Strike(62, 2.3f);
        Assert.Equal("得分：100", Child.Read("Score"));
        // The F was due at 2 and can be answered until 2.3, so by now it has turned to the error
        // colour.
        WaitFor(2.6f);
        Assert.Equal((Stream.correctColor, Stream.errorColor), (ColorOf("Right0"), ColorOf("Left1")));

        // The E is announced; a pause of any length does not let it pass.
        WaitFor(2.9f);
        Child.Tap("PauseButton");
        Child.Wait(2);
        Child.Tap("PauseButton");
        Strike(64, 3.15f);
        Assert.Equal("得分：150", Child.Read("Score"));
        Strike(67, 3.65f);

        // Finding the grade also waits for the run to end, since the panel appears only then.
        Child.Find(Panel + "Grade");
        string[] shares = ["Perfect", "Early", "Late", "Wrong"];
        // Five notes count, the violin's not among them: one perfect, one early, two late and the
        // missed F, hence 20, 20, 40 and 20 percent.
        Assert.Equal(["20%", "20%", "40%", "20%"], shares.Select(share => Child.Read($"{Panel}Rates/{share}/Value")));
        Assert.Equal((200, 0.2f), (ResultData.Instance.scoreInt, MathF.Round(ResultData.Instance.errorRateFloat, 2)));
        Assert.Empty(room.Journal.For("score/playresult").Concat(room.Journal.For("data_statistics")));

        Child.Wait(1);
        Child.Tap(Panel + "Buttons/Again");
        // Nobody plays the second run, so points left over from the first would show in the
        // result.
        Child.WaitUntil(() => !Stream.isRun, "end");
        Assert.Equal((0, "F"), (ResultData.Instance.scoreInt, ResultData.Instance.levelStr));
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_missed_note_of_a_quick_row_does_not_make_the_others_late()
    {
        OpenTracks($$"""{"program":0,"bars":[{"beats":[{{string.Join(',', Enumerable.Repeat("""{"d":8,"n":[{"p":60}]}""", 8))}}]}]}""");
        // Eight eighths on one key begin at 2, and the first is let pass. Each later press must go
        // to its own note for 7 × 60 = 420; given to the oldest open note, it would be 250 ms late
        // and earn less.
        for (int i = 1; i < 8; i++) Strike(60, 2 + i * 0.25f);
        Assert.Equal("得分：420", Child.Read("Score"));
    }

    [Fact]
    public void One_press_answers_both_hands_where_they_have_the_same_key()
    {
        // Both hands now have key 60 at play time 2, so the single strike earns 60 twice.
        OpenTracks(RightHand, LeftHand.Replace("53", "60"));
        Strike(60, 2);
        Assert.Equal("得分：120", Child.Read("Score"));
    }

    [Theory]
    [InlineData(true, "RL R L RL")]
    [InlineData(false, "R R R R")]
    public void The_hand_button_goes_round_when_there_are_two_hands(bool hasTwo, string expected)
    {
        OpenTracks(hasTwo ? [RightHand, LeftHand] : [RightHand]);
        Child.Wait(0.5f);
        Child.Tap("PauseButton");
        Child.Wait(0.6f);
        List<string> seen = [];
        for (int i = 0; i < 4; i++)
        {
            // Looks before it taps, so the first entry is the state before any tap: both hands,
            // then right, left and both again. With one hand nothing changes.
            seen.Add((Child.Sees("Right0") ? "R" : "") + (Child.Sees("Left1") ? "L" : ""));
            Child.Tap("HandButton");
        }
        Assert.Equal(expected, string.Join(' ', seen));
    }

    [Fact]
    public void The_keyboard_follows_a_leap_and_the_accompaniment_waits_for_the_count_in()
    {
        var recorder = new WavRecorder(8000);
        // The accompaniment must exist and be named before the scene opens. Its 40,000 silent
        // samples last longer than the 1.5 s the test follows.
        recorder.Start(StavePracticeData.Instance.mp3_url2 = file + ".wav");
        recorder.Write(new float[8000 * 5]);
        recorder.Stop();
        // The dotted half lasts 1.5 s, so the leap from 48 to 76 falls at 2 + 1.5 = 3.5.
        OpenTracks("""{"program":0,"bars":[{"beats":[{"d":2,"dot":1,"n":[{"p":48}]},{"d":4,"n":[{"p":76}]}]}]}""");
        bool IsSeen(int pitch) => Child.PlaceOf(PianoController.Instance.KeyOf(pitch)).x is var x && x > 0 && x < Platform.ScreenWidth;
        Assert.Equal((true, false), (IsSeen(48), IsSeen(76)));
        WaitFor(1.5f);
        Assert.Null(AudioProcess.TrackTime(0));
        WaitFor(3.5f);
        Assert.True(IsSeen(76));
        // The track starts when the count-in ends: 3.5 - 2 = 1.5 s.
        Assert.Equal(1.5, AudioProcess.TrackTime(0).Value, 0.05);
    }

    /// <summary>Each key is only pressed where the child sees it.</summary>
    [Theory]
    [InlineData("""
        `8 8 8 8 8 8 8 8 `,c d e f g a b c'; `8 8 8 8 8 8 8 8 `,d' e' f' g' a' b' c'' b';
        `8 8 8 8 8 8 8 8 `,a' g' f' e' d' c' b a; `8 8 8 8 8 8 8 8 `,g f e d c d e f;
        """, "")]
    [InlineData("`4 4 4 4 `,c' d' e' f'; `4 4 2 `,~f' e' d';", "`2 2 `,c,, g,,; `2 2 `,c,, ~c,,;")]
    [InlineData("`4 4 2 `,c+e+g ~c+~e+~g d+f;", "")]
    [InlineData("`4 4 4 4 `,c d e f; `4 4 2 `,g c'' d'';", "`1 `,c; `1 `,c';")]
    public void A_song_that_needs_many_keys_and_holds_notes_on_is_played_without_a_fault(string right, string left)
    {
        const string Head = "@M{\\time 4/4 \\tempo 96 \\key C}, ";
        // An empty left hand adds no second stave, so those rows are played with one hand.
        string text = "@Stave{\\program 0}" + Head + right + (left == "" ? "" : "@Stave{\\clef 2 \\program 0}" + left);
        Open(text);
        // Who looks at each hand alone and comes back to both has the first notes in view.
        Child.Wait(0.5f);
        Child.Tap("PauseButton");
        Child.Wait(0.6f);
        // Three taps lead through right and left back to both.
        for (int i = 0; i < 3; i++) Child.Tap("HandButton");
        Child.Tap("PauseButton");
        // Four quarters at tempo 96 take 4 × 60 / 96 = 2.5 s; the times of the notes below are
        // counted from the end of this bar.
        const float CountIn = 2.5f;
        foreach (Fair.FairNote note in new Fair.FairScore("blocks", text).Notes)
        {
            WaitFor(CountIn + (float)note.At);
            // Places are taken at the moment of the press, after the keyboard has had its chance
            // to scroll. A key outside the screen fails the test even if a touch there would have
            // been accepted.
            Vector2[] places = [.. note.Pitches.Select(pitch => Child.PlaceOf(PianoController.Instance.KeyOf(pitch)) with { y = 20 })];
            Assert.All(places,
                place => Assert.True(place.x > 0 && place.x < Platform.ScreenWidth, $"At {note.At} s a key lies at {place.x}."));
            for (int i = 0; i < places.Length; i++) Touches.Feed(i, places[i], TouchPhase.Began);
            Child.Wait(0.15f);
            for (int i = 0; i < places.Length; i++) Touches.Feed(i, places[i], TouchPhase.Ended);
        }
        Child.Find(Panel + "Grade");
        Assert.Equal(("A+", 0f), (ResultData.Instance.levelStr, ResultData.Instance.errorRateFloat));
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_black_key_shows_its_colour_while_it_is_lit()
    {
        OpenTracks("""{"program":0,"bars":[{"beats":[{"d":2,"n":[{"p":61}]},{"d":2,"n":[{"p":66}]}]}]}""");
        // Key 63 is never played and so keeps the picture of a black key at rest, with which the
        // lit key is compared.
        Image key = PianoController.Instance.KeyOf(61).Get<Image>(), other = PianoController.Instance.KeyOf(63).Get<Image>();
        WaitFor(2.1f);
        Assert.Equal((Stream.rightColor, false), (key.Color, key.Sprite == other.Sprite));
        // The half note on 61 ended at 3, so colour and picture must both be back although 66 is
        // now lit.
        WaitFor(3.1f);
        Assert.Equal((Color.white, true), (key.Color, key.Sprite == other.Sprite));
    }

    [Fact]
    public void Another_voice_falls_too_when_it_is_asked_for()
    {
        OpenTracks("""{"program":0,"bars":[{"beats":[{"d":1,"n":[{"p":60}]}],"voices":[[{"d":4,"n":[{"p":64}]},{"d":4},{"d":2,"n":[{"p":65}]}]]}]}""");
        // The scene has already built its blocks, so the game is created and started again from
        // the same file for the new setting to take hold.
        Stream.voiceShowArr = [0, 0, 0];
        PianoGameMgr.Instance.createGame(file, "");
        PianoGameMgr.Instance.StartGame();
        Image KeyOf(int pitch) => PianoController.Instance.KeyOf(pitch).Get<Image>();
        WaitFor(2.2f);
        Assert.Equal((Stream.rightColor, Stream.rightColor), (KeyOf(60).Color, KeyOf(64).Color));
        // The quarter on 64 ended at 2.5 and a rest follows in its voice, while the whole note on
        // 60 still sounds.
        WaitFor(2.6f);
        Assert.Equal((Stream.rightColor, Color.white), (KeyOf(60).Color, KeyOf(64).Color));
        Strike(65, 3);
        Assert.Equal("得分：60", Child.Read("Score"));
    }

    [Fact]
    public void Blocks_beyond_a_hundred_are_let_go_a_few_at_a_time()
    {
        // Ten keys to a sixteenth and sixteen such chords give 160 blocks within two seconds.
        string chord = $$"""{"d":16,"n":[{{string.Join(',', Enumerable.Range(60, 10).Select(pitch => $$"""{"p":{{pitch}}}"""))}}]}""";
        OpenTracks($$"""{"program":0,"bars":[{"beats":[{{string.Join(',', Enumerable.Repeat(chord, 16))}}]}]}""");
        // Counts blocks in play together with those waiting in the pool, so moving a block from
        // one to the other does not change the number.
        int Blocks() => new[] { Stream.Object, ObjectPool.getInstance().getPoolRootObject() }.Sum(holder =>
            holder.getChildren().Count(child => child.Name.StartsWith("Right") || child.Name == "ItemPool"));
        Child.Find(Panel + "Grade");
        int most = Blocks();
        Assert.InRange(most, 110, 160);
        Child.Wait(110);
        Assert.Equal(most - 5, Blocks());

        Child.Tap(Panel + "Buttons/Again");
        // A new round must still get its blocks after the pool has shrunk.
        Strike(60, 2);
        Assert.Equal("得分：60", Child.Read("Score"));
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_score_that_cannot_be_read_is_said_so_and_nothing_is_posted()
    {
        File.WriteAllText(file, "no score");
        string[] scenes = ["WaterfallFlowScene", "MusicalNotationScene", "PianoGameForMusicScore", "MovePicturePlayGameScene"];
        foreach (string scene in scenes)
        {
            (StavePracticeData.Instance.bgt_url, StavePracticeData.Instance.scoreId) = (file, "broken");
            room.Journal.Clear();
            CSceneManager.Open(scene, []);
            Child.WaitUntil(() => Child.Sees("failureNode/Text"), "the reason");
            Child.Wait(1);
            room.TakePicture(scene + " broken");
            Child.Tap("failureNode/Leave");
            Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
            Assert.Empty(room.Journal.For("score/playresult"));
        }
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_missing_score_does_not_leave_the_last_one_in_its_place()
    {
        OpenTracks(RightHand);
        WaitFor(1);
        // A score is already running when this file, which does not exist, is asked for. Nothing
        // of the old one may remain: the run stops, the length is 0, and starting leads straight
        // to an F.
        Stream.initData(file + ".gone", "", 40);
        Assert.Equal((false, 0f), (Stream.isRun, Stream.getTotalTime()));
        Stream.startGame();
        Child.Find(Panel + "Grade");
        Assert.Equal("F", Child.Read(Panel + "Grade"));
    }

    [Fact]
    public void A_real_piano_is_heard_and_a_wrong_note_is_not()
    {
        OpenTracks(RightHand);
        PianoController.Instance.dropdown.Value = 1;
        ((ManualAudioDevice)AudioSystem.Device).HearsItself = true;
        // Each strike comes 30 ms early, well inside the 100 ms of a perfect one. The third is 61
        // where the score has E, 64, so one note of four is wrong: 0.25.
        foreach ((int pitch, float at) in new[] { (60, 2f), (62, 2.5f), (61, 3f), (67, 3.5f) }) Strike(pitch, at - 0.03f);
        Assert.Equal((Stream.correctColor, Stream.errorColor), (ColorOf("Right1"), ColorOf("Right2")));
        Child.Find(Panel + "Grade");
        Assert.Equal(0.25f, ResultData.Instance.errorRateFloat, 0.001f);
    }

    [Fact]
    public void The_menu_card_plays_a_score_of_the_library_and_posts_it_once()
    {
        room.Journal.Clear();
        room.TapTool("钢琴方块");
        Child.Find("PauseButton");
        Child.Wait(1);
        room.TakePicture("blocks start");
        Child.Tap("AddButton");
        Child.Tap("PauseButton");
        Strike(74, 1.65f);
        room.TakePicture("blocks falling");
        Child.Tap("PauseButton");
        Child.Wait(0.6f);
        room.TakePicture("blocks paused");
        Child.Tap("StartButton");
        Child.WaitUntil(() => !Stream.isRun, "end", 40);
        Assert.Equal("F", Child.Read(Panel + "Grade"));
        // The second of waiting lets a post that was sent twice arrive before the entries are
        // counted.
        Child.Wait(1);
        room.TakePicture("blocks rank");
        JournalEntry post = Assert.Single(room.Journal.For("score/playresult"));
        Assert.Equal(("minuet", "60", "0", "29"), (post["mid"], post["score"], post["state"], post["duration"]));
        Assert.Single(room.Journal.For("data_statistics"));
        Assert.Empty(room.Faults);
    }
}
