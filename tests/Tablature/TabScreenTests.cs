/*
 * Drives the tablature and numbered score screens through a simulated child who taps, waits and
 * reads, then checks grades, note colours and the results posted to the service. A typical test
 * opens a screen, starts the strip, lets sound reach the judging and reads the rank panel, while
 * room.Journal shows which calls were made. A run is followed through the strip's isRun, 1 while
 * it plays and 0 once it has stopped. Strips, audio device, video length and planned service
 * faults are shared state, so tests must not overlap, and Dispose puts the changed settings back.
 */
using com.quorble.Audio;
using com.quorble.Midi;
using CSAppScripts;
using CSNotation;
using Games;
using MusicEngine.Audio;
using MusicEngine.Recording;
using MusicEngine.Scores;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Tests.Music;
using Xunit;

namespace Tests.Tablature;

/// <summary>Tablature and numbered scores, from the loading screen and in a lesson, up to the rank panel.</summary>
[Collection("stage")]
public sealed partial class TabScreenTests : IClassFixture<Classroom>, IDisposable
{
    /// <summary>
    /// A constant because the InlineData attributes below build panel names from it, and attributes
    /// take only constants. The closing slash lets a child's name follow directly.
    /// </summary>
    const string Panel = "NewResultRankPanel/View/";

    readonly Classroom room;

    /// <summary>
    /// xUnit builds a new instance for every test but hands over the same Classroom. The journal is
    /// cleared last, so calls noted while signing in do not count in the checks.
    /// </summary>
    public TabScreenTests(Classroom room)
    {
        this.room = room;
        room.Enter();
        room.SignIn();
        room.Journal.Clear();
    }

    /// <summary>
    /// xUnit calls this after a failed test too, so a HearsItself left on or a planned fault left
    /// unused does not reach the next test.
    /// </summary>
    public void Dispose()
    {
        VideoPlayer.BlankLength = null;
        Device.HearsItself = false;
        Ffmpeg.Program = Ffmpeg.UsualProgram;
        room.Service.Faults.Clear();
    }

    Child Child => room.Child;
    /// <summary>
    /// Looked up again at each use, so it follows a strip that replaces an earlier one. It can be
    /// null before a tablature is shown; the lesson test checks for that.
    /// </summary>
    static CCStaveLayer Layer => CCStaveLayer.staveLayer;
    static ManualAudioDevice Device => (ManualAudioDevice)AudioSystem.Device;

    /// <summary>
    /// The redirect goes into the query string unescaped, so it can carry more parameters:
    /// "StavePractice&amp;isGuitar=1" adds isGuitar=1. The first tap comes a second after firstSeen
    /// is visible.
    /// </summary>
    void Open(string redirect, string score, string firstSeen)
    {
        CSceneManager.Open("LoadResourceScene", $"redirect={redirect}&scoreId={score}&scoreLibrary=true");
        Child.WaitUntil(() => Child.Sees(firstSeen), redirect);
        Child.Wait(1);
    }

    /// <summary>
    /// room.Faults is checked last, so an error noted along the way fails a test whose own
    /// assertions held. It is not room.Service.Faults, which holds the failures planned for the
    /// service.
    /// </summary>
    void Leave()
    {
        Child.Tap("topContentNode/BackButton");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    /// <summary>The score's own sound reaches the microphone, without the metronome.</summary>
    static void LetThePiecePlayItself(JudgedStrip strip)
    {
        Device.HearsItself = true;
        // Only the current track and the one combined with it are switched on here, so a lower row
        // must be combined before this call to be heard.
        for (int track = 0; track < strip.trackNum; track++)
            if (track == strip.curTrackIndex || track == strip.combineTrackIndex) MidiPlayer.turnOnTrack(track);
        strip.turnOffMetronome();
        AudioProcess.enableES(0);
    }

    void PlayToTheEnd(JudgedStrip strip, string picture)
    {
        // Waiting for 1 first matters: isRun is 0 before a run as well, so waiting for 0 alone
        // could return at once. The picture shows the strip 6.3 seconds into the run.
        Child.WaitUntil(() => strip.isRun == 1, "start");
        Child.Wait(6.3f);
        room.TakePicture(picture);
        Child.WaitUntil(() => strip.isRun == 0, "end", 40);
        Child.Wait(1);
    }

    /// <summary>In a lesson the program's own sound is always taken out of what is heard.</summary>
    void PlayAlongToTheEnd()
    {
        // The caller must have started the run. The player joins a strip that is already running,
        // and PlayToTheEnd then finds isRun at 1 and goes straight on to its picture.
        Child.WaitUntil(() => Layer.isRun == 1, "start");
        MadeChild.PlaysAlong(Layer, Instrument.Ukulele);
        PlayToTheEnd(Layer, "tab branch");
    }

    /// <summary>
    /// Reads a judgement from the disc behind a note, the first child whose name starts with
    /// backNode. A NotationMesh keeps its colours by corner, so the first corner stands for the
    /// whole; another Graphic gives its own colour.
    /// </summary>
    static Color ColorOf(JudgedStrip strip, string row, int beat)
    {
        List<SceneObject> pieces = strip.Transform.Find($"contentNode/{row}/ccNode-{beat}").Object.getChildren();
        Graphic disc = pieces.Find(piece => piece.Name.StartsWith("backNode")).Get<Graphic>();
        return disc is NotationMesh discs ? discs.CornerColors[0] : disc.Color;
    }

    [Fact]
    public void A_guitar_song_is_judged_posted_and_ranked()
    {
        room.TapTool("吉他谱");
        Child.Find("playButton");
        Child.Wait(1);
        room.TakePicture("tab start");
        Child.Tap("moreButton");
        Child.Tap("speedSlider", 0.1f, 0.5f);
        room.TakePicture("tab settings");
        Assert.Equal(1, Layer.speedValue);

        LetThePiecePlayItself(Layer);
        Child.Tap("playButton");
        Assert.Equal("4", Child.Read("countdownTextNode"));
        PlayToTheEnd(Layer, "tab playing");
        Assert.StartsWith("A", Child.Read(Panel + "Grade"));
        Assert.Equal(Color.green, ColorOf(Layer, "beatContentNode", Layer.beatCount - 1));
        JournalEntry post = Assert.Single(room.Journal.For("score/play_result"));
        Assert.Equal(("guitar", "80", "1", "27"), (post["mid"], post["tempo"], post["state"], post["duration"]));
        Child.Tap(Panel + "Close");

        Child.Tap("rePlayButton");
        // The added track gives clearAllTracks something to remove while the tuner is open. The
        // count of 1 after the loop has started then shows that a track was put back.
        Layer.addAudioTrackName(Platform.PackagedFolder + "/mp3/testBg.mp3", TrackAudioType.Accompaniment);
        Layer.setBackAudioEnable(true);
        string echo = "";
        // Keeps the latest log line that mentions enableES and passes over others, so echo holds
        // the last state of that switch. Being a named function, it can be taken off
        // Platform.Logged again.
        void NoteEcho(string text, Func<string> trace, LogKind kind) => echo = text.Contains("enableES") ? text : echo;
        Platform.Logged += NoteEcho;
        Platform.LogsPlainLines = true;
        Child.Tap("tunerButton");
        Child.Wait(1);
        Assert.EndsWith("enableES 0", echo);
        AudioProcess.clearAllTracks();
        Child.Tap("PelloranTunerScene(Clone)/Back");
        Child.Wait(1);

        Child.Tap("modeChangeButton");
        room.TakePicture("tab modes");
        Child.Tap("lianxiButton");
        Child.Tap("cycleButton");
        Child.Tap("cycleEndNumberInput/InputField", 0.9f, 0.5f);
        Keys.Feed("Backspace", true);
        Keys.Feed("Backspace", false);
        Keys.FeedText("1");
        Child.Wait(0.1f);
        Child.Tap("cycleEndNumberInput/plusButton");
        Child.Tap("cycleToggle");
        room.TakePicture("tab loop");
        Child.Tap("playButton");
        Child.WaitUntil(() => Layer.isRun == 1, "the loop");
        Platform.LogsPlainLines = false;
        Platform.Logged -= NoteEcho;
        Assert.EndsWith("enableES 1", echo);
        Assert.Equal(1, AudioProcess.AudioTrackCount);
        // At tempo 80 four beats last 4 × 60 / 80 = 3 seconds. The end number, typed as 1 and
        // raised once, gives a loop of two such measures, 6 seconds: after 5.5 it still runs, and
        // the countdown follows within the next second. The play time is then back at 3, where the
        // loop starts.
        Child.Wait(5.5f);
        Assert.Equal((1, true), (Layer.isRun, Layer.beatResultDict.Count > 0));
        Child.WaitUntil(() => Layer.isCountingDown, "a new countdown", 1);
        Assert.Equal(3, Layer.curPlayTime, 0.01f);
        Child.Tap("playButton");

        Child.Tap("cycleButton");
        Child.Tap("cycleEndNumberInput/plusButton");
        Child.Tap("playButton");
        Child.WaitUntil(() => Layer.isRun == 1, "the longer loop");
        Assert.Equal(3, Layer.curPlayTime, 0.1f);
        Child.Tap("playButton");

        Child.Tap("chordContentNode/ccNode-1/chordClickBg");
        Assert.Equal("Am", Child.Read("ChordAlertPanel/Card/Diagram/Name"));
        List<Text> fingers = Child.Find("ChordAlertPanel/Card/Diagram/Border/Dots").GetAllInChildren<Text>();
        Assert.Equal("132", string.Concat(fingers.Select(finger => finger.Value)));
        room.TakePicture("tab chord");
        Child.Tap("ChordAlertPanel/Card/Close");
        Leave();
    }

    [Fact]
    public void An_easy_song_waits_for_a_wrong_note_and_its_page_follows_the_sound()
    {
        Open("StavePractice", "ukulele", "playButton");
        StavePracticeData.Instance.diff = 1;
        Child.Tap("modeChangeButton");
        Child.Tap("listenButton");
        Child.Tap("moreButton");
        Child.Tap("speedSlider", 0.2f, 0.5f);
        Child.Tap("modeChangeButton");
        Child.Tap("lianxiButton");
        Assert.Equal((1, true), (Layer.speedValue, ((ISounding)Layer).Sound.IsMetronomeOn));
        Child.Tap("playButton");
        Child.WaitUntil(() => Layer.practiceWillStop && Layer.isRun == 0, "the stop", 20);
        // Compared without a tolerance further down: while the strip waits for the missing note,
        // its play time must not creep on.
        float stop = Layer.curPlayTime;
        Child.Wait(3);
        Assert.Equal(stop, Layer.curPlayTime);
        bool isFilmTold = false;
        // Only the fact of the call matters, not its five arguments. The loop below fills its
        // array before the first call, so both beats stay fixed even if curErrorBeatIndex changes,
        // and it feeds the judging's callback directly, without sound.
        Layer.registerPlayAfterCountdownCallback((_, _, _, _, _) => isFilmTold = true);
        // The song's first two notes.
        foreach (int beat in new[] { Layer.curErrorBeatIndex, Layer.curErrorBeatIndex + 1 })
            CCStaveLayer.audioCallBack(5, beat, 0, 0, 0, 0);
        Assert.Equal((1, true, Color.green), (Layer.isRun, isFilmTold, ColorOf(Layer, "beatContentNode", Layer.curErrorBeatIndex)));
        Child.Tap("playButton");

        Child.Tap("verticalButton");
        Child.WaitUntil(() => Child.Sees("staveVerticalCell-0"), "the page");
        StaveVerticalLayer page = StaveVerticalLayer.staveLayer;
        Assert.True(Platform.ScreenHeight > Platform.ScreenWidth);
        Child.Tap("Controls/Play");
        Child.WaitUntil(() => page.curLineIndex == 1, "the second line", 20);
        Child.Wait(1);
        room.TakePicture("tab page");
        Child.Tap("staveVerticalCell-0", 0.1f, 0.3f);
        Assert.Equal((0, 0), (page.isRun, page.curLineIndex));
        Child.Tap("Top/Share");
        room.TakePicture("tab share");
        Assert.True(File.Exists(Platform.DataFolder + "/share.png"));
        // It lies where the panel was opened, and a double click does not close that.
        Child.Wait(0.4f);
        Child.Tap("CloseShare");
        Child.Tap("Controls/Turn");
        Child.WaitUntil(() => Child.Sees("playButton"), "the strip");
        Child.Wait(0.5f);
        Assert.True(Platform.ScreenWidth > Platform.ScreenHeight);
        Leave();
    }

    [Fact]
    public void Muted_strings_are_not_listened_for()
    {
        Open("StavePractice", "ukulele", "playButton");
        ScoreDocument score = ScoreFile.Parse(
            @"@Stave{\program 24 \tune 69,64,60,67} @M{\time 4/4 \tempo 90}, `2 2 `,1:3+2:0+3:0+4:0 1:3+2:0+3:0+4:0; `1 `,1:0+2:1+3:0+4:2;");
        // The mutes are set on the parsed notes. The second beat loses its four strings
        // altogether, the first beat of the next bar just one of them, and the A+ at the end shows
        // that neither costs anything.
        score.Tracks[0].Bars[0].Beats[1].Notes.ForEach(note => note.Dead = true);
        score.Tracks[0].Bars[1].Beats[0].Notes[1].Dead = true;
        string song = Platform.DataFolder + "/muted.bgt";
        File.WriteAllText(song, ScoreJson.Write(score));
        Layer.initData("muted.bgt", song, MusicScoreUtil.DefaultRenderInfor);
        Child.Tap("playButton");
        PlayAlongToTheEnd();
        Assert.Equal("A+", Child.Read(Panel + "Grade"));
        Child.Tap(Panel + "Close");
        Leave();
    }

    [Fact]
    public void A_page_pauses_at_a_tap_while_it_glides_and_leads_back_to_the_guitar()
    {
        Open("StavePractice&isGuitar=1", "guitar", "playButton");
        Child.Tap("verticalButton");
        Child.WaitUntil(() => Child.Sees("staveVerticalCell-1"), "the page");
        StaveVerticalLayer page = StaveVerticalLayer.staveLayer;
        Child.Tap("Controls/Play");
        Child.WaitUntil(() => page.curLineIndex == 1, "the second line", 30);
        // Unlike the ukulele test, this one does not wait a second first: the tap falls right
        // after the line index has changed, while the page is still moving.
        Child.Tap("staveVerticalCell-0", 0.1f, 0.02f);
        Assert.Equal((0, 0), (page.isRun, page.curLineIndex));
        Child.Tap("Controls/Turn");
        Child.WaitUntil(() => Child.Sees("playButton"), "the strip");
        Child.Wait(0.5f);
        Assert.True(SceneObject.FindComponent<StavePractice>().isGuitar);
        Leave();
    }

    [Theory]
    [InlineData("practiceId=7&lessonId=9", "students/play_score/7", "is_pass", "LessonCompleteNewPanel2")]
    [InlineData("challenge=1&challenge_id=5", "challenge/work", "state", Panel + "Grade")]
    public void Silence_fails_a_class_practice_and_a_challenge(string parameters, string call, string field, string panel)
    {
        CSceneManager.Open("LoadResourceScene", "redirect=StavePractice&scoreId=ukulele&" + parameters);
        // The first two posts are answered with 500, so the result has to stay in the Outbox and
        // be sent again until a later attempt gets through.
        room.Service.Faults.Next(call, Fault.Status(500), 2);
        Child.WaitUntil(() => Child.Sees("playButton"), "the screen");
        Child.Wait(1);
        Assert.False(Child.Sees("verticalButton"));
        Child.Tap("playButton");
        PlayToTheEnd(Layer, "tab " + field);
        Child.WaitUntil(() => Child.Sees(panel), "the result");
        PanelManager.PopPanel();
        Child.Wait(3);
        Child.WaitUntil(() => Outbox.Count == 0, "result that gets through", 120);
        // Refused attempts can be in the journal too, so the filter takes entries with status 200.
        // Exactly one of them means that sending again did not deliver the result twice.
        Assert.Equal("0", Assert.Single(room.Journal.For(call), entry => entry.Status == 200)[field]);
        Leave();
    }

    [Fact]
    public void A_numbered_song_colours_its_notes_and_silence_earns_nothing()
    {
        room.TapTool("简谱练习");
        Child.Find("nsLayer");
        Child.Wait(1);
        NumberedScoreLayer strip = NumberedScoreLayer.nsLayer;
        Child.Tap("Play");
        PlayToTheEnd(strip, "numbered silent");
        Assert.Equal("F", Child.Read(Panel + "Grade"));
        // The numbered screen posts to score/playresult, while the guitar screen posts to
        // score/play_result; the two names cannot be swapped in these checks.
        Assert.Equal("0", Assert.Single(room.Journal.For("score/playresult"))["state"]);

        room.SwitchWindow();
        Child.Tap(Panel + "Buttons/Again");
        Child.WaitUntil(() => strip.isRun == 1, "start");
        LetThePiecePlayItself(strip);
        Child.Wait(4);
        Assert.Equal(Color.green, ColorOf(strip, "beatContentNode", 4));
        room.TakePicture("numbered playing");
        Child.Tap("Play");
        Assert.Equal(0, strip.isRun);
        Child.Wait(0.6f);
        Child.Tap("Bar/BackButton");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_numbered_song_with_drums_wants_its_melody_alone()
    {
        room.TapTool("简谱练习");
        Child.Find("nsLayer");
        Child.Wait(1);
        string song = Platform.DataFolder + "/withDrums.bgt";
        // Two staves of two measures: a melody, and a second staff on program 118 that repeats c,,
        // and d,,. An A+ earned by the melody's track shows that the other staff's notes are not
        // asked for.
        File.WriteAllText(song, """
            @Stave{\program 0} @M{\time 4/4 \tempo 90 \key C}, `4 4 4 4 `,c' e' g' e'; `4 4 2 `,g' e' c';
            @Stave{\program 118} `4 4 4 4 `,c,, d,, c,, d,,; `4 4 4 4 `,c,, d,, c,, d,,;
            """);
        SceneObject.FindComponent<NumberedScorePractice>().initData(song, "", "");
        Child.Tap("Play");
        Child.WaitUntil(() => NumberedScoreLayer.nsLayer.isRun == 1, "start");
        LetThePiecePlayItself(NumberedScoreLayer.nsLayer);
        Child.WaitUntil(() => Child.Sees(Panel + "Grade"), "grade", 20);
        room.TakePicture("numbered with drums");
        Assert.Equal("A+", Child.Read(Panel + "Grade"));
    }

    /// <summary>Digits that say nothing of their key, or keep a sharp for themselves, are other notes.</summary>
    [Fact]
    public void Numbered_notation_names_key_and_time_takes_sharps_back_and_counts_its_rests()
    {
        room.TapTool("简谱练习");
        Child.Find("nsLayer");
        Child.Wait(1);
        NumberedScoreLayer strip = NumberedScoreLayer.nsLayer;
        string song = Platform.DataFolder + "/sharps.bgt";
        File.WriteAllText(song, """@M{\time 4/4 \tempo 90 \key C}, `4 4 4 4 `,f# f# f f; @M{\time 3/4 \key G} `2. `,o;""");
        strip.initData(song, "");
        strip.SetProgress(0.4f);
        Child.Wait(0.2f);
        room.TakePicture("numbered signs");
        CCStaveSpriteSet set = CCStaveSpriteSet.Instance;
        int Count(string holder, int node, Sprite sign) => strip.Object.getChildByName($"contentNode/{holder}/ccNode-{node}")
            .GetAllInChildren<Image>().Count(image => image.Sprite == sign);
        Sprite sharp = set.littleLetterSpriteMap["#"], natural = set.littleLetterSpriteMap["♮"], slash = set.littleLetterSpriteMap["/"];
        // The first measure counts in.
        Assert.Equal([1, 0, 0, 0], Enumerable.Range(4, 4).Select(beat => Count("beatContentNode", beat, sharp)));
        // For f# f# f f in C the sharp is written once and still holds for the second note. The
        // third needs a natural to take it back, and the fourth needs no sign.
        Assert.Equal([0, 0, 1, 0], Enumerable.Range(4, 4).Select(beat => Count("beatContentNode", beat, natural)));
        // Beat 8 is the dotted half rest, which fills three quarters and is written as three
        // zeros. Measure 2 is the first in 3/4, after the count-in and the 4/4 measure, so it
        // carries the slash of the new time.
        Assert.Equal((3, 1), (Count("beatContentNode", 8, set.getFretSprite(0)), Count("measureContentNode", 2, slash)));
    }

    /// <summary>Nothing is struck where one row holds on and the other has no new note.</summary>
    [Fact]
    public void A_held_note_above_a_lower_row_has_the_result_of_its_stroke()
    {
        room.TapTool("简谱练习");
        Child.Find("nsLayer");
        Child.Wait(1);
        NumberedScoreLayer strip = NumberedScoreLayer.nsLayer;
        string song = Platform.DataFolder + "/heldAbove.bgt";
        // In the first measure ~e' meets a new e in the lower row, so something is struck at that
        // beat. In the second, ~g' falls on the second quarter of the lower half note g: nothing
        // is struck, and the beat must take the result of the g' before it.
        File.WriteAllText(song, """
            @Stave{\program 0 \part 1} @M{\time 4/4 \tempo 90 \key C}, `4 4 4 4 `,c' e' ~e' g'; `4 4 4 4 `,g' ~g' e' c';
            @Stave{\program 0 \part 1} `2 2 `,c e; `2 2 `,g c;
            """);
        strip.initData(song, "");
        strip.CombineTrack(1);
        List<int> answers = [];
        strip.staveDataCallback = (_, _, status, _, _) => answers.Add(status);
        Child.Tap("Play");
        Child.WaitUntil(() => strip.isRun == 1, "start");
        LetThePiecePlayItself(strip);
        Child.WaitUntil(() => strip.isRun == 0, "end", 20);
        // Two measures of four quarters make 8 answers, so held beats are answered as well and the
        // count-in adds none.
        Assert.Equal(8, answers.Count);
        Assert.DoesNotContain(0, answers);
    }

    [Fact]
    public void A_lesson_shows_a_tablature_and_holds_the_child_until_two_good_runs()
    {
        VideoPlayer.BlankLength = _ => 82;
        const string OpenRule = "\"resourceId\": 42, \"subType\": 3, \"limitTime\": 0, \"ruleArr\": [";
        // The packaged lesson becomes the answer to the next lessons/3 request, with the service's
        // address filled in and 1, 2, 3 put at the front of ruleArr. OpenRule must match the file
        // letter for letter, since Replace changes nothing when it finds no match.
        string lesson = File.ReadAllText(Platform.PackagedFolder + "/lessons/3.json").Replace("${base}", room.Service.Address);
        room.Service.Faults.Next("lessons/3", Fault.Body(lesson.Replace(OpenRule, OpenRule + "1, 2, 3")));
        LessonCatalog.Open("3");
        Child.WaitUntil(() => Child.Sees("staveLayer") && Layer != null && Layer.isRun == 1, "the tablature on the timeline", 20);
        Child.Wait(4);
        room.TakePicture("tab in lesson");
        // Three seconds after an event with one of countdown.
        var late = new BITEvent { absoluteTime = 500, obj = new BITEvent_Play { x = 0.2f, countdown = 1 } };
        Layer.BITPlay(late, 3500, false, 1);
        // Due at 500 and handled at 3500, the event is 3 seconds late. One second goes to the
        // countdown and 2 to playing, which moves the progress from 0.2 on by 2 / totalTime.
        Assert.Equal(0.2f + 2 / Layer.totalTime, Layer.getPlayProgress(), 0.001f);

        Child.WaitUntil(() => Child.Sees("StavePraticeLayer"), "the practice", 30);
        var practice = SceneObject.FindComponent<StavePractice>();
        PlayAlongToTheEnd();
        // The tip asks for grade B twice and counts 1 of 2 so far, so Next must leave the practice
        // active and Again leads on.
        Assert.Equal("通关条件需2次达到B级，已完成1/2次", Child.Read(Panel + "Tip"));
        Child.Tap(Panel + "Buttons/Next");
        Child.Wait(3);
        Assert.True(practice.Object.Active);
        Child.Tap(Panel + "Buttons/Again");
        PlayAlongToTheEnd();
        Child.WaitUntil(() => Child.Sees("LessonCompleteNewPanel2"), "coins");
        Assert.Equal(2, room.Journal.For("students/play_score/42").Length);
        Assert.True(practice.Held.practicePassed);
        practice.OnBackButtonClick(false);
        PanelManager.PopPanel();

        Child.WaitUntil(() => Child.Sees("nsLayer") && NumberedScoreLayer.nsLayer.isRun == 1, "the numbered score", 20);
        Child.Wait(4);
        room.TakePicture("numbered in lesson");
        Child.WaitUntil(() => Child.Sees(Panel + "Grade"), "its practice", 60);
        Assert.Single(room.Journal.For("students/play_score/44"));
        Child.Wait(1);
        Child.Tap(Panel + "Close");
        Child.Wait(1);
        // Closing the panel is the tablature's affair no more.
        var numbered = SceneObject.FindComponent<NumberedScorePractice>();
        // ResultData is shared by the practices, so a handler left behind by the tablature would
        // react to the numbered panel. The list is read without a null check, so some handler must
        // still be registered.
        Assert.DoesNotContain(practice, ResultData.Instance.onClosePanelCallback.GetInvocationList().Select(closing => closing.Target));
        numbered.BranchPlay();
        Child.WaitUntil(() => NumberedScoreLayer.nsLayer.isRun == 1, "a new run", 6);
        Child.Wait(1);
        // Above 0 the run is moving; at most 0.5 it began from the front and not where the last
        // one ended.
        Assert.InRange(NumberedScoreLayer.nsLayer.getPlayProgress(), 0.001f, 0.5f);
        numbered.Back();
        Child.WaitUntil(() => Child.Sees("StavePraticeLayer"), "the guitar's demonstration", 30);
        Child.Wait(6);
        room.TakePicture("guitar in lesson");
        Child.WaitUntil(() => !Child.Sees("StavePraticeLayer"), "its end", 90);
        room.FinishLesson("3");
    }

    [Fact]
    public void Questions_are_read_from_a_score_and_drawn()
    {
        var manager = new StaveMultipleChoiceManager(new SceneObject("Questions"));
        manager.parseBgt(Platform.PackagedFolder + "/bgt/tabQuestions.bgt");
        manager.setTopicIndex(0, 0, 4);
        TopicInfor topic = manager.getTopicInfor(0);
        Assert.Equal((TopicType.Stave, 3, "C"), (topic.type, topic.beatLength, manager.getChordNodeInfor(topic).name));
        // The beats run on without a gap: three for the topic, then 3 to 5, 6 to 9, and 10 to 11.
        // The text is null for an answer that has none.
        Assert.Equal([(3, 3, null), (6, 4, "快一点"), (10, 2, null)],
            topic.ansers.Select(answer => (answer.beatIndex, answer.beatLength, answer.text)));
        Assert.Equal(1.96f, manager.playMidi(topic.ansers[2]), 0.001f);
        Assert.Throws<ArgumentOutOfRangeException>(() => manager.setTopicIndex(1, 0, 5));
        manager.free();

        CSceneManager.Open("StaveFragmentScene", []);
        // Beat 11 is the last of the third answer, 10 + 2 - 1, so its node shows that the drawing
        // has reached the end.
        Child.WaitUntil(() => Child.Sees("Third/Stave/contentNode/ccNode-b-11/backNode1"), "the last answer");
        room.TakePicture("tab questions");
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }
}
