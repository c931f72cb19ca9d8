/*
 * Plays chords to the program through Child.Strum and checks what it hears, shows, counts and
 * posts. Chords are written as frets with a space between the strings, and each strum is followed
 * by a wait or a condition that gives the program time to judge it. Some tests go through a whole
 * lesson or tool, while others create a ChordScroll or ChordPractice themselves and have to
 * destroy it. The constructor sets the ukulele and Dispose silences the child and resets the blank
 * film, because these settings outlive a single test.
 */
using CSAppScripts;
using CSNotation;
using Games;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Tests.Chords;

/// <summary>A child strums chords into the microphone: in a lesson, in the practice of its own and against the clock.</summary>
[Collection("stage")]
public sealed class PlayingTests : IClassFixture<Classroom>, IDisposable
{
    /// <summary>
    /// The four strings of the ukulele in the order Child.Strum takes them; 0 is an open string.
    /// </summary>
    const string C = "3 0 0 0", Am = "0 0 0 2", F = "0 1 0 2", G7 = "2 1 2 0";

    readonly Classroom room;
    Child Child => room.Child;

    public PlayingTests(Classroom room)
    {
        this.room = room;
        room.Enter();
        ApplicationData.Instance.instrumentType = InstrumentType.ukulele;
    }

    public void Dispose()
    {
        Child.Hush();
        VideoPlayer.BlankLength = null;
    }

    void Strum(string frets, float seconds)
    {
        Child.Strum(frets);
        Child.Wait(seconds);
    }

    /// <summary>
    /// Goes back to the menu and checks on the way out that the room has noted no fault.
    /// </summary>
    void Leave(string button)
    {
        Child.Tap(button);
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// The two labels read together, for example 1/3; the slash is part of one of them.
    /// </summary>
    string Progress => Child.Read("CurrentValueText") + Child.Read("TotalValueText");

    /// <summary>
    /// Each chord gets 1.7 s, time for it to be judged and for the row to move on before the next
    /// strum.
    /// </summary>
    void PlayRow(params string[] chords)
    {
        foreach (string chord in chords) Strum(chord, 1.7f);
    }

    [Fact]
    public void A_lesson_hears_its_selected_chord_and_stops_for_three_run_throughs()
    {
        // Stands in for the film with a blank one of 39 s, enough for the clock to pass the 34000
        // ms awaited at the end.
        VideoPlayer.BlankLength = _ => 39;
        LessonCatalog.Open("7");
        var strip = Child.Find("ChordScroll").Get<ChordScroll>();
        float Clock() => SceneObject.FindComponent<MediaPlayer>().CurrentTimeMs;
        Child.WaitUntil(() => Clock() > 9400, "listening");
        // The strip asks for C at this point, so a clean Am must not bring up the flag.
        Strum(Am, 0.8f);
        room.TakePicture("strip wrong");
        Assert.False(Child.Sees("matchFlag"));
        // Am has C's second and third string, and not its first.
        float Level(int n) => Child.Find("Chord0/chordBorder/string" + n).Rect.Size.y;
        Assert.True(Level(2) > 40 && Level(3) > 40, $"{Level(2)} {Level(3)}");
        Strum(C, 0.9f);
        room.TakePicture("strip right");
        Assert.True(Child.Sees("Chord0/matchFlag"));
        // Only the first chord was played right. The strip goes on with the film and does not wait
        // for the others.
        Child.WaitUntil(() => strip.currentChordIndex == 2, "third chord");

        Child.Find("ChordPractice");
        // The practice opens behind a transition, so the first strum has to wait until that is
        // gone.
        Child.WaitUntil(() => !Child.Sees("TransitionViewBG"), "end of the transition");
        Child.Wait(1);
        room.TakePicture("practice in lesson");
        for (int run = 0; run < 3; run++)
        {
            Assert.Equal($"{run}/3", Progress);
            PlayRow(C, Am, F, G7);
            Child.Find("LessonCompleteNewPanel2");
            Child.Wait(1);
            room.TakePicture("run " + run);
            // The first two runs are continued here. The third panel stays open, so that 3/3 can
            // be read before its button is tapped.
            if (run < 2) Child.GoOn();
            Child.Wait(1.2f);
        }
        Assert.Equal("3/3", Progress);
        Child.Tap("LessonCompleteNewPanel2/View/Continue");
        Child.WaitUntil(() => !Child.Sees("ChordPractice") && Clock() > 34000, "film");
        room.FinishLesson("7");
    }

    [Fact]
    public void A_lesson_stops_for_chords_in_time_and_goes_on_ten_seconds_after_they_passed()
    {
        VideoPlayer.BlankLength = _ => 24;
        LessonCatalog.Open("14");
        Child.Find("Metronome");
        Child.Find("ChordPracticeRhythm");
        ChordRhythm.Strum(Child, ChordRhythm.Right, tempo: 60);
        room.TakePicture("rhythm passed");
        // The button counts down and shows 8 of the ten seconds when it is read.
        Assert.Equal(("100%", "往下学(8)"), (Child.Read("percent"), Child.Read("buttom/right")));
        // Nothing is tapped: the lesson has to close the practice itself when the countdown is
        // over, and the film has to run on.
        Child.WaitUntil(() => !Child.Sees("ChordPracticeRhythm")
            && SceneObject.FindComponent<MediaPlayer>().CurrentTimeMs > 19100, "film", 15);
        room.FinishLesson("14");
    }

    [Fact]
    public void A_guest_goes_from_run_to_run_and_the_lesson_moves_on_by_itself()
    {
        UserHelper.Instance.LogOut();
        // Practice data is static and must be chosen before the view is created and given its
        // resource.
        ChordPractice.SetPracticeData(File.ReadAllText(Platform.PackagedFolder + "/chords.json"), 1);
        ChordPractice practice = ChordPractice.Create();
        List<string> told = [];
        practice.OpenBranch(new BranchVisit
        {
            Parent = Child.Find("Canvas"),
            Resource = new BITResource { id = 1, data = ChordPractice.practiceData with { capo = 2 } },
            Succeed = () => told.Add("passed"),
            Leave = () => told.Add("left"),
        });
        practice.setPracticeRuleArr([1, 2]);
        Assert.Equal("请将你的变调夹夹到第2品", Child.Read("CapoText"));
        // Two runs of four chords, since the rule set above asks for two. The capo is passed to
        // the strum as well, so that the sound matches what the practice expects.
        foreach (string chord in new[] { C, Am, F, G7, C, Am, F, G7 })
        {
            Child.Strum(chord, capo: 2);
            Child.Wait(1.7f);
        }
        // Single() also proves that the visit has not been left yet. That follows without a tap,
        // once the 4 on the button has run out.
        Assert.Equal(("2/2", "往下学 (4)", "passed"), (Progress, Child.Read("nextButton"), told.Single()));
        Child.Wait(4);
        Assert.Equal(["passed", "left"], told);
        practice.Object.destroy();
        room.SignIn();
    }

    [Fact]
    public void The_strip_follows_taps_and_seeks()
    {
        ChordScroll strip = ChordScroll.Create();
        ChordPractice.SetPracticeData(File.ReadAllText(Platform.PackagedFolder + "/chords.json"), 0);
        strip.Show(Child.Find("Canvas"), new BITResource { id = 1, data = ChordPractice.practiceData }, BITShowMode.BITShowMode_Record);
        List<int> selected = [];
        strip.registerSetIndexCallback((_, index, _) => selected.Add(index));
        Child.Wait(0.1f);
        Child.Tap("Chord1");
        // A second tap on the same chord takes the selection back, which is reported as -1.
        Child.Tap("Chord1");
        Assert.Equal([1, -1], selected);

        // The times are lengths, one after the other, and x is a share of the full way of 191. At
        // 1150, 150 ms after the start, only the first step is complete: 0.5 x 191 = 95.5. At 1050
        // none is, so the offset is 0. A time of -1 goes straight to the end.
        var scroll = new BITEvent_Scroll { children = [new() { time = 100, x = 0.5f }, new() { time = 100, x = 1 }] };
        foreach ((int time, float offset) in new[] { (1150, 95.5f), (1050, 0), (-1, 191) })
        {
            strip.Move(new BITEvent { absoluteTime = 1000, obj = scroll }, time, false);
            Assert.Equal(offset, strip.Row.Offset);
        }
        var played = new BITEvent_ChordData
        {
            children = [new() { time = 10, index = 2, status1 = 1 },
            new() { time = 99, index = 3, status1 = 1 }]
        };
        // At time 50 the entry of time 10 has happened and that of time 99 has not, so only chord
        // 2 carries the flag.
        strip.PlaybackData(new BITEvent { obj = played }, 50, false);
        Assert.Equal((true, false), (Child.Sees("Chord2/matchFlag"), Child.Sees("Chord3/matchFlag")));

        strip.setChordData(new PracticeChordData { index = 1, status = 1, statusArr = [] }, 2);
        Assert.True(Child.Sees("Chord1/DoneFlag"));

        strip.setCurrentIndex(2, -1);
        strip.setRecognizeEnable(true);
        List<int> verdicts = [];
        strip.registerChordDataCallback((_, status, _, _, _, index, _, _, _, _, _) => verdicts.AddRange([status, index]));
        // The callback is static and reaches the strip while recognition is on. Status 0 yields no
        // verdict; 2 and 1 are passed on, each with the selected index 2.
        foreach (int status in new[] { 0, 2, 1 }) ChordScroll.audioCallBackWithValidLocal([], [], status, 1, 1);
        strip.setRecognizeEnable(false);
        Assert.Equal([2, 2, 1, 2], verdicts);
        strip.clearFlag();
        Assert.False(Child.Sees("Chord2/matchFlag"));

        strip.smoothScrollTo(3);
        // The glide to chord 3 stops at 191, the furthest the row goes; the one to chord 1 ends at
        // 184.
        Child.WaitUntil(() => strip.Row.Offset == 191, "end of the glide");
        strip.smoothScrollTo(1);
        Child.WaitUntil(() => strip.Row.Offset == 184, "second glide");

        ItemOperate bar = ItemOperate.Create();
        List<int> modes = [];
        strip.registerOpreateCallback(bar.Object, bar, null, (_, _, mode) => modes.Add(mode));
        Child.Wait(0.1f);
        room.TakePicture("strip bar");
        Child.Tap(bar.recognizeObj);
        Assert.Equal([2], modes);

        // Data of another kind leaves the strip empty: the chords shown before must be gone.
        strip.Show(Child.Find("Canvas"), new BITResource { id = 2, data = new SampleData() }, BITShowMode.BITShowMode_Record);
        Assert.False(Child.Sees("Chord0"));
        strip.Object.destroy();
    }

    [Fact]
    public void An_instrument_shows_the_chord_of_a_view_until_that_is_hidden()
    {
        Devices.MadeUkulele ukulele = new();
        BLEHelper link = BLEHelper.instance;
        // Subscribed before the scan, so that the discovery itself makes the connection. It is
        // removed afterwards because the link is shared.
        link.onDeviceDiscoved += link.ConnectToDevice;
        link.StartScan();
        Child.WaitUntil(() => link.isConnected, "the instrument");
        link.onDeviceDiscoved -= link.ConnectToDevice;
        // Gives the last frame the instrument received within half a second of the step.
        byte[] LightsAfter(Action step)
        {
            step();
            Child.Wait(0.5f);
            return ukulele.Frames[^1];
        }

        ChordScroll strip = ChordScroll.Create();
        ChordPractice practice = ChordPractice.Create();
        try
        {
            ChordPractice.SetPracticeData(File.ReadAllText(Platform.PackagedFolder + "/chords.json"), 1);
            var chords = new BITResource { id = 1, data = ChordPractice.practiceData };
            strip.Show(Child.Find("Canvas"), chords, BITShowMode.BITShowMode_Record);
            // Lights F directly and then puts the lights out, to get two frames to compare with.
            // Chord 2 of this practice is F, so selecting it must send the same bytes.
            byte[] lit = LightsAfter(() => link.TurnOnLight(4, new sbyte[] { 0, 1, 0, 2 }, false, 0));
            byte[] dark = LightsAfter(() => link.TurnOffAllLight());
            Assert.Equal(lit, LightsAfter(() => strip.setCurrentIndex(2, -1)));
            Assert.Equal(dark, LightsAfter(strip.Hidden));

            practice.Show(Child.Find("Canvas"), chords, BITShowMode.BITShowMode_Branch);
            Assert.Equal(dark, LightsAfter(() =>
            {
                // The next chord is on its way when the practice closes.
                practice.setChordData(new PracticeChordData { index = 0, status = 1, statusArr = [], freArr = [] });
                practice.Hidden();
                Child.Wait(1);
            }));
            // The row still went on to chord 1 after the practice was hidden, yet the last frame
            // stayed dark.
            Assert.Equal(1, practice.getChordScroll().currentChordIndex);
        }
        finally
        {
            // Runs after a failure too, since a view or a connection left behind would reach into
            // later tests.
            practice.Object.destroy();
            strip.Object.destroy();
            link.DisconnectAll();
        }
    }

    [Fact]
    public void The_practice_of_its_own_waits_for_each_chord_and_posts_each_run_through()
    {
        room.TapTool("换和弦");
        var practice = Child.Find("ChordPractice").Get<ChordPractice>();
        Child.Wait(1);
        Assert.Equal("0/10", Progress);
        practice.setPracticeRuleArr([1, 2]);
        // Other tests share the journal, so the posts are counted from here.
        int posts = room.Journal.For("play_score").Length;
        // None of these is C, the first chord, so the row has to stay where it is. The C below is
        // played while the window is switched away and must not count either.
        PlayRow("0 0 0 0", Am, F, G7);
        room.SwitchWindow(() => Strum(C, 1.7f));
        Assert.Equal(0, practice.getChordScroll().currentChordIndex);
        // Waits 0.6 s for the picture and 1.1 s after it, together the same 1.7 s as in PlayRow.
        Strum(C, 0.6f);
        room.TakePicture("practice alone");
        Child.Wait(1.1f);
        PlayRow(Am, F, G7);
        Assert.Equal("1/2", Progress);
        PlayRow(C, Am, F, G7);
        room.TakePicture("practice done");
        Child.WaitUntil(() => room.Journal.For("play_score").Length == posts + 2, "two posts");
        Assert.Equal("1", Classroom.Posted("is_pass"));
        Child.Tap("againButton");
        Assert.Equal(("0/2", 0), (Progress, practice.getChordScroll().currentChordIndex));
        // Hands over a result without any sound: time 1 and needTime 3 give 1/3, and chord 1 is
        // done, so the row goes on to 2.
        practice.setChordData(new PracticeChordData { time = 1, needTime = 3, index = 1, status = 1, statusArr = [], freArr = [] });
        Child.Wait(1.1f);
        Assert.Equal(("1/3", 2), (Progress, practice.getChordScroll().currentChordIndex));
        Leave("ActionBar/Back");
    }

    [Fact]
    public void In_rhythm_the_row_moves_on_and_counts_what_came_in_time()
    {
        room.TapTool("换和弦");
        var practice = Child.Find("ChordPractice").Get<ChordPractice>();
        Child.Wait(0.5f);
        ChordScrollFull row = practice.getChordScroll();
        // Both the practice and its row hold the mode. The chords are then added anew and the game
        // restarted under it.
        practice.gameMode = row.gameMode = ChordGameMode.Rhythm;
        row.addChords(1, ChordPractice.practiceData.chordInforArr);
        row.RestartGame();
        // The row holds C, Am, F and G7. C and F come in time, the F at the second place is wrong,
        // and nothing is played for G7: 2/4. Each strum waits for the row, as the row does not
        // wait for the strums.
        foreach ((int index, string chord) in new[] { C, F, F }.Index())
        {
            Child.WaitUntil(() => row.currentChordIndex == index, "chord " + index);
            Child.Strum(chord);
        }
        Child.Find("resultPanel");
        Assert.Equal("2/4", Progress);
        Leave("nextButton");
    }

    [Fact]
    public void A_minute_counts_the_guitar_chords_that_were_right()
    {
        // Set before the tool is opened, in place of the ukulele from the constructor. The strums
        // below therefore have six strings.
        ApplicationData.Instance.instrumentType = InstrumentType.guitar;
        room.TapTool("和弦一分钟");
        Child.Find("ChordGameScene");
        Child.Wait(1);
        Child.Tap("ChordGameScene/Content");
        Strum("0 0 0 2 2 0", 0.8f);
        room.TakePicture("minute");
        Child.Wait(1.7f);
        Child.Cover(SceneObject.FindComponent<ChordGameScene>(), "KalimbaTunerScene");
        // Am is asked for.
        Strum("0 1 0 2 3 0", 2.5f);
        // The 1 comes from the strum before the other screen was laid over the game. The chord
        // just played is not the one asked for; the Am that follows makes the 2 named in the
        // dialog.
        Assert.Equal("1", Child.Read("Progress"));
        Strum("0 1 2 2 0 0", 2.5f);
        Child.WaitUntil(() => Child.Sees("View/Left"), "dialog", 60);
        Child.Wait(0.5f);
        room.TakePicture("minute over");
        Assert.Equal(("0.0", "你总共弹对了2个和弦，继续努力哦！"), (Child.Read("Time"), Child.Read("View/Content")));
        Child.Tap("View/Left");
        Child.Wait(1);
        Assert.Equal("0", Child.Read("Progress"));
        // The second round starts from a full minute and no points; a little over a second has
        // passed since the tap.
        Assert.StartsWith("58.", Child.Read("Time"));
        Leave("BackButton");
    }

    [Fact]
    public void The_passing_chords_start_at_a_tap_and_stop_at_their_end()
    {
        CSceneManager.Open("ChordGame");
        SceneObject row = Child.Find("ChordGame/ContentNode");
        Child.Wait(0.5f);
        Child.Tap("ChordGame");
        Child.Wait(3);
        room.TakePicture("passing");
        Child.Wait(32);
        // After 35 s in all the row must stand within 5 units of its end. One that was still
        // moving would not stay in so narrow a range.
        Assert.InRange(row.getPosition().x, -8005, -8000);
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }
}
