/*
 * Plays the sight-singing game in a simulated classroom and checks its grades, segments, uploads,
 * syllable matching and remote control by what a child would see. Most tests go through Open,
 * which starts a card of game 14 and returns during the count-in, and finish with Leave, which
 * goes back to the menu and asserts that no faults were collected. The running game is reached
 * through the static MNModeSingLayer.mnLayer. The classroom is a class fixture shared by the
 * tests, so what one test leaves open is still there for the next.
 */
using com.quorble.Audio;
using System.Runtime.InteropServices;
using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using MusicEngine.Analysis;
using MusicEngine.Audio;
using StageEngine;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed class SightSingingTests(Classroom room) : IClassFixture<Classroom>
{
    Child Child => room.Child;

    /// <summary>
    /// Returns while the count-in is still running, so a test can subscribe to callbacks or replace
    /// the recogniser before the first note.
    /// </summary>
    MNModeSingLayer Open(Appersion edition = Appersion.StandardEdition, string name = "看谱唱歌")
    {
        room.Enter(edition);
        // Emptied before the game opens, so that later counts, such as exactly one "storage"
        // entry, concern this game only.
        room.Journal.Clear();
        GameCatalog.Open(14, name);
        // The layer is a static that may still be null while the scene loads, hence the null check
        // before the count-in is asked for.
        Child.WaitUntil(() => MNModeSingLayer.mnLayer != null && MNModeSingLayer.mnLayer.isCountingDown, "count-in");
        return MNModeSingLayer.mnLayer;
    }

    void Leave()
    {
        Child.Tap("Canvas/Back");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        // Otherwise a short test's way out is taken for the second half of a double click.
        Child.Wait(0.4f);
        Assert.Empty(room.Faults);
    }

    [Theory]
    [InlineData(0.5f, 0.5f, "B+", 2)]
    [InlineData(0.2f, 1, "B+", 2)]
    [InlineData(0, 1, "B", 2)]
    [InlineData(1, 0, "A", 3)]
    [InlineData(0.25f, 0, "C", 1)]
    public void Pitch_weighs_more_than_rhythm(float pitch, float rhythm, string level, int stars)
    {
        // The pitch share fills the first two arguments, so these cases do not tell them apart.
        // Full pitch without rhythm gives an A and three stars, full rhythm without pitch only a B
        // and two.
        var grade = new SingGrade(pitch, pitch, rhythm);
        Assert.Equal((level, stars), (SingGrade.Levels[grade.Level], grade.Stars));
    }

    /// <summary>The film begins a moment after the tap that asks for it.</summary>
    [Fact]
    public void A_filmed_song_waits_for_a_child_who_is_called_away_as_the_film_begins()
    {
        room.Enter();
        GameCatalog.Open(14, "视唱录像作业");
        SceneObject begin = Child.Find("RecordTipPanel/View/Right");
        Child.Wait(0.5f);
        // The tap is fed by hand so that just 0.02 seconds lie between lifting the finger and
        // switching the window.
        foreach (TouchPhase phase in (TouchPhase[])[TouchPhase.Began, TouchPhase.Ended])
        {
            Touches.Feed(0, Child.PlaceOf(begin), phase);
            Child.Wait(0.02f);
        }
        MNModeSingLayer game = MNModeSingLayer.mnLayer;
        // While the window is away, five seconds pass in which the game may neither count in nor
        // run.
        room.SwitchWindow(() =>
        {
            Child.Wait(5);
            Assert.False(game.isCountingDown || game.IsRun == 1);
        });
        // Nothing is waited for here: the count-in must already be under way when SwitchWindow
        // returns.
        Assert.True(game.isCountingDown);
        Leave();
    }

    [Fact]
    public void Silence_earns_nothing_and_its_recording_is_sent_once_it_is_complete()
    {
        MNModeSingLayer game = Open(Appersion.InstitutionEdition);
        string live = null;
        // Subscribed during the count-in, before a result can arrive. Until then live stays null,
        // which is what the next wait looks at.
        game.onResultCallback += (status, score, _, _, _, _, _, text, _, _) => live = $"{status} {score} {text}";
        Child.WaitUntil(() => live != null, "result", 30);
        Assert.Equal("1 0 C 0 14 ", live);
        Assert.False(Child.Sees("GoNextButton"));
        // The wait asks for exactly one entry, so a recording that is sent in several pieces would
        // run into the time limit.
        Child.WaitUntil(() => room.Journal.For("storage").Length == 1, "upload");
        Child.Tap("ShareButton");
        room.TakePicture("share");
        Child.Tap("wechatSession");
        // The text 取消分享 speaks of a cancelled share and must not show after a target has been
        // chosen.
        Assert.DoesNotContain(SceneObject.FindComponents<Text>(), text => text.Value == "取消分享");
        Child.Tap("cancelButton");
        Assert.Equal("8s", Child.Read("countDownText"));
        Leave();
    }

    [Fact]
    public void A_song_that_a_lesson_begins_anew_after_its_last_segment_leads_through_them_again()
    {
        MNModeSingLayer game = Open(name: "一段一段唱");
        void Run() => Child.WaitUntil(() => game.IsRun == 1, "run");
        // Two runs are passed with GoOn. The third is the last, so the completion panel follows it
        // instead of another run.
        for (int run = 0; run < 2; run++)
        {
            Run();
            Child.GoOn();
        }
        Run();
        Child.Find("LessonCompleteNewPanel2");
        PanelManager.PopPanel();
        // Another practice has had recordings of its own.
        AudioProcess.clearAllTracks();
        // The same layer gets its own data again and is then told to play, as a lesson does it,
        // without the scene being opened anew. The data must be set before BranchPlay.
        LittleGameBase.SetData(14, game.jsonDataStr, game.Transform.Parent.Object, game.littleGameMode);
        game.BranchPlay();
        Run();
        // The tracks were cleared above, so the two counted here must have been set up by the new
        // start.
        Assert.Equal(2, AudioProcess.AudioTrackCount);
        Child.GoOn();
        Run();
        // The second run begins part of the way into the score, which shows that the segments are
        // led through again and not the whole song.
        Assert.InRange(game.getPlayProgress(), 0.1f, 0.3f);
        Leave();
    }

    [Fact]
    public void Who_cannot_sing_a_song_is_led_through_its_segments_and_out_of_it()
    {
        Open(Appersion.Plumvey, "一段一段唱");
        // The whole song, its two segments and the song again: from the second on each can be skipped at the third attempt.
        for (int run = 1; run <= 10; run++)
        {
            Child.WaitUntil(() => Child.Sees("resultPanel"), "result", 40);
            // Run 1 is the whole song. Runs 2 to 4, 5 to 7 and 8 to 10 are three attempts at each
            // of the stages after it, so the button shows at 4, 7 and 10.
            Assert.Equal(run is 4 or 7 or 10, Child.Sees("GoNextButton"));
            Child.Tap(Child.Sees("GoNextButton") ? "GoNextButton" : "ReplayButton");
        }
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Equal("2", room.Journal.For("play_score")[^1]["completed"]);
    }

    [Fact]
    public void Each_of_many_segments_has_a_button_that_can_be_reached()
    {
        room.Enter();
        JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(14, "先唱全曲").File));
        // Eight end indexes make eight segments, with buttons Point1 to Point8. The sample is
        // changed in memory only and opened from its text.
        sample["data"]["materials"][0]["game_group"]["game_data"][0]["material_data"][0]["sectionEndIndex"] =
            new JsonArray(6, 8, 10, 11, 12, 14, 16, 18);
        GameCatalog.OpenSample(sample.ToJsonString());
        // The ninth stands for the whole song, once a segment was chosen.
        foreach (string button in (string[])["Point8", "Point9", "Point1", "PlayDemoButton"]) Child.Tap(button);
        Leave();
    }

    [Fact]
    public void Each_measure_goes_to_a_recogniser_and_its_syllables_are_matched_with_the_notes()
    {
        MNModeSingLayer game = Open();
        List<int> asked = [];
        game.enableASR = true;
        // Takes the place of the speech service and answers at once, within the call, with the
        // measure's number as index so that the answer finds its notes.
        game.Syllables.Recognise = (sound, measure) =>
        {
            asked.Add(measure);
            // A measure lasts 2.67 seconds.
            Assert.InRange(sound.Length / 2 / 16000f, 2.5f, 2.8f);
            string heard = measure switch { 1 => "1,9,3,8", 3 => "10,10,10,10", 4 => "3,1", _ => "" };
            game.Syllables.dealSpeechCallback($$"""{"error":0,"index":{{measure}},"guess_list":[{{heard}}]}""");
        };
        // Only the first entry is waited for, but the whole dictionary is compared below, so the
        // matches of all measures have to arrive together.
        Child.WaitUntil(() => game.beatASRResultDict.Count > 0, "syllables", 30);
        Assert.Equal([0, 1, 2, 3, 4], asked);
        // The groups belong to measures 1 to 4, sorted by key because a dictionary promises no
        // order. In the last one two syllables were heard for three notes, which leaves the first
        // note unmatched.
        Assert.Equal("1111" + "000" + "1010" + "011",
            string.Concat(game.beatASRResultDict.OrderBy(match => match.Key).Select(match => match.Value)));
        Child.Find("LessonCompleteNewPanel2");
    }

    // The names with tones are spoken by the speaker who was learnt from, but were not learnt themselves. The others are a strange voice.
    [Theory]
    [InlineData("dou1 rui4 mi1 fa1 suo1 la1 xi1", "1111111")]
    [InlineData("do re mi fa sol la si", "1111111")]
    [InlineData("fa1 fa1 fa1 fa1 fa1 fa1 fa1", "0001010")]
    [InlineData("- - - - - - -", "0000000")]
    public void A_sung_scale_is_matched_by_its_vowels(string sung, string matches)
    {
        var syllables = new SungSyllables();
        foreach ((int note, string name) in sung.Split(' ').Index())
        {
            // Each note is announced before its sound is fed.
            syllables.Expect(0, note, note + 1);
            short[] heard = name == "-" ? new short[Analyser.Rate / 2] : AsTheEarHears(name);
            // The callback takes a bare address, so the array is pinned to keep the garbage
            // collector from moving it. The pin is freed right after, so the address may be used
            // only during the call.
            GCHandle pinned = GCHandle.Alloc(heard, GCHandleType.Pinned);
            syllables.recordStreamCallback(pinned.AddrOfPinnedObject(), heard.Length);
            pinned.Free();
        }
        syllables.processRecordStream(0);
        // The digits stand in the order of the notes. Seven times "fa" gives 0001010: it fits the
        // fourth note, fa, and also the sixth, la, which has the same vowel.
        Assert.Matches($"^{matches}$", string.Concat(syllables.dealASRResult().Values));

        static short[] AsTheEarHears(string name)
        {
            string folder = char.IsDigit(name[^1]) ? "content/voice" : "tests/Games/Syllables";
            PcmSound clip = SoundFile.Decode(Path.Combine(ContentBuild.Paths.FindRoot(), folder, name + ".ogg"));
            int length = (int)(clip.Seconds * Analyser.Rate);
            // Takes the nearest earlier frame for each sample wanted. The division comes before
            // the multiplication by the channels, so the index falls on a frame's first channel.
            // The long is needed because at 48000 a second the product passes the range of int
            // from i = 44,740 on.
            return [.. Enumerable.Range(0, length).Select(i => clip.Samples[(long)i * clip.Rate / Analyser.Rate * clip.Channels])];
        }
    }

    [Fact]
    public void A_lesson_can_seek_play_and_pause_the_score()
    {
        MNModeSingLayer game = Open();
        // Twenty beats at 90 a minute, 13.33 seconds.
        const float Seconds = 20 * 60f / 90;
        (BITPlayMode Mode, int Time, bool IsPlay, float Progress, string State)[] cases =
        [
            (BITPlayMode.BITPlayMode_StudentPlay, 15000, false, 0.25f + 2 / Seconds, "stands"),
            (BITPlayMode.BITPlayMode_FreePlay, 15000, false, 0.25f, "stands"),
            (BITPlayMode.BITPlayMode_StudentPlay, 11000, true, 0, "counts"),
            (BITPlayMode.BITPlayMode_TeacherPlay, 15000, true, 0.25f + 2 / Seconds, "runs"),
            (BITPlayMode.BITPlayMode_FreePlay, 15000, true, 0, "is dragged"),
        ];
        foreach (var (mode, time, isPlay, progress, state) in cases)
        {
            // Puts the score back to the beginning, so that no case starts from where the one
            // before it stopped.
            game.BITPause(new BITEvent { obj = new BITEvent_Pause { x = 0 } }, false);
            // The event happened at 10000 ms. Seen at 15000, five seconds have passed, three of
            // them for the countdown, so the score stands two seconds behind x: 0.25 + 2 / 13.33 =
            // 0.40. At 11000 the countdown is still on. Free play does not add the time that has
            // passed.
            game.BITPlay(new BITEvent { absoluteTime = 10000, obj = new BITEvent_Play { mode = mode, x = 0.25f, countdown = 3 } },
                time, isPlay, 1);
            Assert.Equal(progress, game.getPlayProgress(), 0.001f);
            Assert.Equal(state, game.IsRun == 1 ? "runs" : game.isCountingDown ? "counts" : game.enableScroll ? "is dragged" : "stands");
        }
        // So close to the end counts as the end, and the play button then starts from the
        // beginning.
        game.setPlayProgress(0.997f);
        Assert.True(game.isGameEnd);
        game.onPlayClick();
        Assert.Equal(0, game.getPlayProgress());
        Leave();
    }
}
