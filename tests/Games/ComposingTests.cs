/*
 * Drives two composing games the way a child would: one where a tune is pulled into shape beat by
 * beat, and one where a finished tune is given a melody sound and effects per measure. A typical
 * test enters the room, opens a game or feeds it changed material, taps and drags, and then judges
 * by the screen, by the posts in the service's journal and by the list of faults. One Classroom
 * serves the whole class, so accounts, saved works and journal entries outlive a test. That is why
 * tests clear the journal before counting, give works their own names and return to the menu.
 */
using System.Reflection;
using System.Text.Json.Nodes;
using com.quorble.Audio;
using com.quorble.Midi;
using CSAppScripts;
using CSGames;
using CSUtils;
using MusicEngine.Audio;
using StageEngine;
using StgComm;
using Xunit;

namespace Games;

/// <summary>
/// xUnit runs the tests of one collection one after another. These need that, because scene, audio
/// and MIDI are reached through static members.
/// </summary>
[Collection("stage")]
public sealed class ComposingTests(Classroom room) : IClassFixture<Classroom>
{
    /// <summary>
    /// Five measures, of which only A and B hold notes. The words fit those notes alone: p and q
    /// belong to the two of A, r to the one of B.
    /// </summary>
    const string Rest = "`1 `,o;", A = "`2 2 `,c eb;", B = "`1 `,b;", Score = "H " + Rest + A + Rest + Rest + B, Words = " @L \"p q  r\"";

    Child Child => room.Child;
    /// <summary>
    /// Read anew from the open panel at each use, so it fails when no composing panel exists. Rests
    /// appear as "o".
    /// </summary>
    static string Tune => string.Join(' ', MsText.Items(SceneObject.FindComponent<CreativeMSPanel>().creativeMSString));

    /// <summary>
    /// The words are doubled measure by measure along with the notes: "p q" becomes "p qp q" and r
    /// becomes "rr". Measures of rest stay single.
    /// </summary>
    [Fact]
    public void Each_measure_with_notes_is_repeated() =>
        Assert.Equal("H " + Rest + A + A + Rest + Rest + B + B + " @L \"p qp qrr\"", MsText.RepeatMeasures(Score + Words));

    /// <summary>
    /// With skipsEmpty the second pass loses its leading rest and one of the two neighbouring
    /// rests, so five measures shrink to three. The lyric mode decides what stands under the first
    /// pass: dashes for 0, the words themselves for 1, note names for 2. The second pass has the
    /// words in each case.
    /// </summary>
    [Theory]
    [InlineData(true, 0, A + Rest + B, "- - - p q r ")]
    [InlineData(false, 1, Rest + A + Rest + Rest + B, "p qrp q r ")]
    [InlineData(true, 2, A + Rest + B, "Do Mi Ti p q r ")]
    public void The_whole_score_is_repeated(bool skipsEmpty, int lyricMode, string again, string words) =>
        Assert.Equal($"{Score} {again} @L \"{words}\"", MsText.RepeatAll(Score + Words, skipsEmpty, lyricMode));

    [Fact]
    public void A_tune_and_its_soundtrack_are_found_and_heard_again_after_a_restart()
    {
        // The third measure follows the first, Ti is locked, and the last beat may not be Fa.
        const string Composed = "e g a a d c o e g a d e";
        room.Enter();
        room.Journal.Clear();
        Open();
        room.TakePictures(new GamePlay(123, "composes", null, null));
        // One pull fills two beats, since the third measure copies the first: item 0 and item 7
        // both become e. The tune has twelve items, one of them a rest, which leaves eleven to
        // fill and gives 2/11.
        Pull(0, 3);
        Assert.Equal("2/11", Child.Read("progress/Text"));
        Assert.False(Child.Sees("topDone"));
        // From an untouched beat, row 1 is c, 2 is d, 3 is e, 5 is g and 6 is a. Beat 2 is pulled
        // to row 7, the locked Ti, and ends on a; beat 11 is pulled to row 4, Fa, and ends on e.
        // Items 7 to 9 are not pulled because they follow the first measure.
        foreach ((int beat, int rows) in new[] { (1, 5), (2, 7), (3, 6), (4, 2), (5, 1), (10, 2), (11, 4) }) Pull(beat, rows);
        Assert.Equal(Composed, Tune);

        Child.Tap("topDone");
        Child.Tap("melodyStep");
        CreativeMS.DropMelody(Child);
        Child.Tap("stepBase");
        Child.Tap("effectStep");
        CreativeMS.DropEffect(Child, 3);
        Child.Tap("03➜styleCell(Clone)/Toggle");
        Child.Tap("doneBtn");
        // The tune and its soundtrack are posted separately, as types 1 and 2. They are sorted
        // below, so the order of arrival does not matter.
        Child.WaitUntil(() => room.Journal.For("product/save").Count() == 2, "both halves at the service");
        Assert.Equal(["1", "2"], room.Journal.For("product/save").Select(post => post["type"]).Order());
        Child.Wait(0.5f);

        room.Restart(() => { });
        Open();
        room.TakePictures(new GamePlay(123, "comes back", null, null));
        Assert.Equal(Composed, Tune);
        // Behind the last note there is nothing left to play.
        Child.Find("stripContent").setPositionX(-9999);
        Child.Tap("playBtn");
        // The apple must be found before its absence is awaited; otherwise a strip that had not
        // been built would pass for one whose second note is being played.
        Child.Find("BEAT_ICON-1/zhuzi/apple");
        Child.WaitUntil(() => !Child.Sees("BEAT_ICON-1/zhuzi/apple"), "second note");
        Child.Tap("topDone");
        // Four measures and the melody make five parts. The melody and the one effect in measure
        // index 3 were saved, hence 2/5.
        Child.WaitUntil(() => Child.Read("progress/Text") == "2/5", "saved soundtrack");
        Assert.True(Child.Sees("03➜stageItem(Clone)/natualImage/aniPanel") && Child.Sees("village"));
        Child.Tap("melodyStep");
        // Whoever is lifted and put back lets the work be heard.
        Child.Drag("optionsContent/00➜optionCell(Clone)/0", "OptionsScrollPanel");
        Child.WaitUntil(() => MidiPlayer.isPlaying, "melody");
        Child.Pose("playing");
        Leave();
        ChangeWhileTheServiceFails();
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// Looks through the texts by value instead of by object name, so it notices the message
    /// wherever it is shown.
    /// </summary>
    static bool SaysTryLater => SceneObject.FindComponents<Text>().Exists(text => text.Value == APIRequest.TryLater);

    /// <summary>The service's older copy must not replace a tune that it failed to take.</summary>
    void ChangeWhileTheServiceFails()
    {
        // One opening asks up to six times when the service answers 500. All six are made to fail,
        // and the wait below sees them out, so that the tune on the screen cannot have come from
        // the service.
        room.Service.Faults.Next("product/get", SampleService.Fault.Status(500), 6);
        Open();
        Assert.StartsWith("e g a", Tune);
        Child.WaitUntil(() => room.Journal.For("product/get").Count(entry => entry.Status == 500) == 6, "end of the call");
        Child.Wait(0.5f);
        Assert.False(SaysTryLater, "The tune is kept here.");
        // A pull counts from where the apple hangs: e raised by two rows is g. This change is what
        // must survive, and the last check looks for it as "g g a".
        Pull(0, 2);
        // The request itself succeeds but its body carries an error, so the change stays unsaved
        // at the service while the child leaves.
        room.Service.Faults.Next("product/save", SampleService.Fault.Body("""{"error":1}"""));
        Child.Tap("topDone");
        Child.Wait(2);
        Leave();
        room.Journal.Clear();
        // It is no other child's.
        room.SignIn("13900000001");
        room.Service.Faults.Next("product/get", SampleService.Fault.Status(500), 6);
        Open();
        Child.WaitUntil(() => SaysTryLater, "word of the network");
        // Another account must neither see the kept tune nor send it under its own name, so the
        // progress is empty and the cleared journal holds no save.
        Assert.Equal(("0/11", 0), (Child.Read("progress/Text"), room.Journal.For("product/save").Length));
        Leave();
        Child.WaitUntil(() => !SaysTryLater, "end of the word");
        // The same message is due for a refusal in the body as for a failed request, so both ways
        // are tried. The wait above makes sure that the earlier message is gone and cannot be
        // mistaken for this one.
        room.Service.Faults.Next("product/get", SampleService.Fault.Body("""{"error":1}"""));
        Open();
        Child.WaitUntil(() => SaysTryLater, "word of the refusal");
        Leave();
        room.SignIn();
        Open();
        // No button is tapped after signing in again: opening the game is enough for the unsent
        // tune to be posted.
        Child.WaitUntil(() => room.Journal.For("product/save").Any(), "the tune sent again");
        Assert.StartsWith("g g a", Tune);
        Leave();
    }

    [Fact]
    public void One_mode_saves_the_melody_and_the_next_adds_an_effect_to_any_measure()
    {
        room.Enter();
        room.Journal.Clear();
        Assert.True(GameCatalog.Open(123, "给曲子配乐"));
        Child.Find("OptionsScrollPanel");
        room.TakePictures(new GamePlay(123, "dresses six measures", null, null));

        OpenSixMeasures(mode: 3);
        CreativeMS.DropMelody(Child);
        // The refused save still reaches the journal, so SaveSoundtrack can read it. With
        // product/get failing as well further down, the 1/7 after reopening has to come from what
        // was kept on this side.
        room.Service.Faults.Next("product/save", SampleService.Fault.Body("""{"error":1}"""));
        Assert.Equal(7, SaveSoundtrack().Int("type_id"));

        Assert.True(Child.Sees("scoreBoard") && Child.Sees("Leaves"));
        room.Service.Faults.Next("product/get", SampleService.Fault.Status(500), 6);
        var game = SceneObject.FindComponent<CreativeMSGame>();
        // One note is changed so that the composed tune differs from the material's. The panel
        // must then show the composed one, although OpenSixMeasures passes the material's own
        // score.
        string composed = SceneObject.FindComponent<SoundtrackPanel>().msString.Replace("`1 `,c;", "`1 `,d;");
        game.saveCreativeData(new JsonObject { ["ms"] = composed }.ToJsonString());
        OpenSixMeasures(mode: 4, styles: 1);
        Assert.Equal(composed, SceneObject.FindComponent<SoundtrackPanel>().msString);
        Child.WaitUntil(() => Child.Read("progress/Text") == "1/7", "the saved melody");
        // A single style is no choice, and those of the material before are gone.
        Assert.Equal((Color.Parse("#4DA3FF"), false),
            (Child.Find("stepBase").Get<Image>().Color, Child.Sees("scoreBoard") || Child.Sees("Leaves")));
        CreativeMS.DropEffect(Child, 5);
        Child.Pose("last");
        // Five measures of four beats at tempo 100 lie before it.
        Assert.InRange(TimeOfFirstEffect(), 12, 12.6f);
        // The position in this list is the measure. Only index 5, where the effect was dropped,
        // may hold a clip of type 8.
        JsonNode clips = SaveSoundtrack().At("insertAduioPaths");
        Assert.Equal([5], clips.Items().Index().Where(clip => clip.Item.Int("type_id") == 8).Select(clip => clip.Index));
        Leave();
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void What_was_saved_last_is_what_the_service_keeps_however_slow_it_was_before()
    {
        const string Earlier = """{"speed":1}""", Last = "{}";
        room.Enter();
        Open();
        room.Journal.Clear();
        var game = SceneObject.FindComponent<CreativeMSGame>();
        // A frame would wait for the answer too.
        bool HaveCome(int count) => SpinWait.SpinUntil(() => room.Journal.For("product/save").Length == count, 20_000);
        // The first save is held without an answer while the second is posted. The service must
        // see both in the order in which they were made, or the older data would end up as the
        // kept version.
        room.Service.Faults.Next("product/save", SampleService.Fault.Hold);
        game.postSoundTrackDataToServer(Earlier);
        Assert.True(HaveCome(1));
        game.postSoundTrackDataToServer(Last);
        Assert.True(HaveCome(2));
        // Clearing the faults releases the held answer. The pause after it gives a wrongly
        // repeated save time to appear, which the comparison with exactly two entries would catch.
        room.Service.Faults.Clear();
        Child.Wait(2);
        Assert.Equal([Earlier, Last], room.Journal.For("product/save").Select(post => post["soundtrack_data"]));
        Leave();
    }

    /// <summary>
    /// Rebuilds the running game from its own data with a changed mode. The work's name stays "six"
    /// in each call, so a later mode finds what an earlier one saved.
    /// </summary>
    void OpenSixMeasures(int mode, int styles = 2)
    {
        var game = SceneObject.FindComponent<CreativeMSGame>();
        JsonNode group = JsonReading.Parse(game.jsonDataStr).At("game_group"),
            material = group.At("game_data").At(0).At("material_data").At(0);
        (material["mode"], material["creation_id"]) = (mode, "six");
        // Two measures are put in before the lyrics, and the options below are filled up to the
        // same six. With the melody as one more part, that gives the 7 in the progress.
        material["msString"] = material.Text("msString").Replace(" @L", " `2 2 `,e g; `1 `,c; @L");
        // A JSON node can have only one parent, so the first measure's options are cloned for each
        // added one; adding the node itself again would throw.
        JsonArray measures = material["measureOptions"].AsArray();
        while (measures.Count < 6) measures.Add(measures[0].DeepClone());
        if (styles == 1) material["styleConfig"]["1"].AsArray().RemoveAt(1);
        game.InitData(group);
        Child.Wait(1);
    }

    /// <summary>
    /// Returns the track time in seconds at which an effect is first heard. An effect in measure
    /// index 5 is due after 20 beats of 0.6 seconds, that is at 12.
    /// </summary>
    float TimeOfFirstEffect()
    {
        // The melody track is silenced first, or its notes would be taken for the effect.
        MidiPlayer.turnOffTrack(0);
        Child.Wait(3);
        var device = (ManualAudioDevice)AudioSystem.Device;
        // Samples go into a fresh list from here on, so sound from the three seconds before cannot
        // count. The device gets its former list back afterwards.
        List<float> before = device.Heard, heard = device.Heard = [];
        Child.WaitUntil(() => heard.TakeLast(2000).Any(sample => Math.Abs(sample) > 0.02f), "the effect", 20);
        device.Heard = before;
        return AudioProcess.TrackTime(0).Value;
    }

    /// <summary>
    /// Taps the button and returns the soundtrack that was posted. The journal is emptied first,
    /// which makes entry 0 the first save after this tap.
    /// </summary>
    JsonNode SaveSoundtrack()
    {
        room.Journal.Clear();
        Child.Tap("doneBtn");
        Child.WaitUntil(() => room.Journal.For("product/save").Any(), "the soundtrack at the service");
        Child.Wait(1);
        return JsonReading.Parse(room.Journal.For("product/save")[0]["soundtrack_data"]);
    }

    [Fact]
    public void In_a_lesson_the_next_tune_has_no_buttons_of_the_last_and_sounds_when_it_comes_again()
    {
        room.Enter();
        Assert.True(GameCatalog.Open(123, "给曲子配乐"));
        Child.Find("OptionsScrollPanel");
        Child.Wait(1);
        var game = SceneObject.FindComponent<CreativeMSGame>();
        JsonNode practice = JsonReading.Parse(game.jsonDataStr);
        practice["game_id"] = "next-tune";
        practice["game_group"]["game_data"][0]["material_data"][0]["mode"] = 1;
        // The same practice is opened twice, and the second visit is the one that shows whether
        // sounds come back after the toolbox was freed.
        for (int visit = 0; visit < 2; visit++)
        {
            LittleGameBase.HideAll(false);
            MidiToolbox.midiToolbox_free();
            LittleGameBase.SetData(123, practice.ToJsonString(), game.Transform.Parent.Object, LittleGameMode.In_Class);
            Child.Find("BEAT_ICON-0");
            Child.Wait(0.5f);
            Assert.False(Child.Sees("changeBtn") || Child.Sees("topDone"));
            // The count is taken after the free above, so nine tracks mean that they were loaded
            // anew on this visit.
            Assert.Equal(9, MidiToolbox.midiToolbox_getTrackCount());
        }
        Leave();
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_showing_goes_on_sounding_after_a_tuner_and_one_that_was_left_leaves_the_controls()
    {
        room.Enter();
        Assert.True(GameCatalog.Open(123, "给曲子配乐"));
        Child.Find("OptionsScrollPanel");
        Child.Wait(1);
        room.SwitchWindow(() => Assert.False(AudioManager.Instance.isPlaying, "The second tip is said behind another window."));
        CreativeMS.DropMelody(Child);
        Child.Tap("doneBtn");
        // A hasty second tap skips no step.
        Child.Tap("doneBtn");
        // This works only if the second tap on the button was ignored. Had it counted, the step
        // for effects would already be over.
        CreativeMS.DropEffect(Child, 2);
        Child.Wait(1);
        Child.Tap("doneBtn");
        Child.Wait(1);
        Child.WaitUntil(() => MidiPlayer.isPlaying, "showing");
        var game = SceneObject.FindComponent<CreativeMSGame>();
        // The tuner uses the sound device while the showing runs beneath it, and the showing must
        // still be playing half a second later.
        Child.TuneUnderCover(game);
        Child.Wait(0.5f);
        Assert.True(MidiPlayer.isPlaying);

        // The showing is left in the middle and the same game is opened again. The button must
        // still be there once the new melody plays, so nothing left from the showing may hide it.
        LittleGameBase.HideAll(false);
        LittleGameBase.SetData(123, game.jsonDataStr, game.Transform.Parent.Object, LittleGameMode.In_Class);
        Child.Wait(1);
        CreativeMS.DropMelody(Child);
        Child.WaitUntil(() => MidiPlayer.isPlaying, "melody");
        Assert.True(Child.Sees("doneBtn"));
        Leave();
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// Mode 0 lets the child choose the step, mode 3 has the melody alone and mode 4 the effects
    /// alone. Each must give exactly one result.
    /// </summary>
    [Theory, InlineData(0), InlineData(3), InlineData(4)]
    public void In_a_lesson_a_work_that_is_only_saved_ends_the_practice_too(int mode)
    {
        List<GameResultInfo> results = DressInLesson(mode, "saved", _ => { });
        if (mode == 0)
        {
            room.TakePicture("the choice");
            Assert.True(Child.Sees("noStep") && !Child.Sees("stepFace"));
            Child.Tap("melodyStep");
        }
        // Only the practice before could have given the work a melody.
        if (mode != 4)
        {
            CreativeMS.DropMelody(Child);
            Assert.Equal("下一步", Child.Read("doneBtn/Text"));
            Child.Tap("doneBtn");
        }
        if (mode != 3)
        {
            // In mode 0 the melody is done by now, but a result before the effects would end the
            // practice too early. In mode 3 this part is skipped, because the button that says
            // "下一步" already ended the work.
            Assert.Empty(results);
            CreativeMS.DropEffect(Child, 2);
            Assert.Equal("完成", Child.Read("doneBtn/Text"));
            Child.Tap("doneBtn");
        }
        Assert.Equal(3, Assert.Single(results).getStar);
        Leave();
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_long_tune_has_stages_that_a_finger_hits()
    {
        // Sixteen equal measures replace the sample's tune, and the options must grow with them so
        // that each measure has its own.
        DressInLesson(2, "long", material =>
        {
            material["msString"] = "@M{\\time 4/4 \\tempo 100 \\key C}, " + string.Concat(Enumerable.Repeat("`2 2 `,c e; ", 16));
            JsonArray measures = material["measureOptions"].AsArray();
            while (measures.Count < 16) measures.Add(measures[0].DeepClone());
        });
        // The melody's place is remembered because scrolling must not move it, neither now nor
        // when the child comes back from the effects.
        Vector2 melody = Child.PlaceOf(Child.Find("part"));
        Push();
        room.TakePicture("sixteen measures, melody");
        Assert.Equal(melody, Child.PlaceOf(Child.Find("part")));
        CreativeMS.DropMelody(Child);
        Child.Tap("doneBtn");
        Child.Wait(0.5f);
        room.TakePicture("sixteen measures, sounds");
        CreativeMS.DropEffect(Child, 0);
        // Sixteen measures and the melody make 17 parts. The melody and one effect are 2, and the
        // effect in the last measure makes 3.
        Assert.Equal("2/17", Child.Read("progress/Text"));
        // The last measure lies off to the right, and a drag needs it on the screen. Four pushes
        // bring it there.
        for (int push = 0; push < 4; push++) Push();
        Child.Wait(0.5f);
        room.TakePicture("sixteen measures, end");
        Child.Drag("optionsContent/00➜optionCell(Clone)/0", "15➜stageItem(Clone)/natualImage");
        Assert.Equal("3/17", Child.Read("progress/Text"));
        Child.Tap("stepBase");
        Child.Tap("melodyStep");
        Assert.Equal(melody, Child.PlaceOf(Child.Find("part")));
        Leave();
        Assert.Empty(room.Faults);

        void Push()
        {
            SceneObject grip = Child.Find("Grip");
            Child.Drag(grip, Child.PlaceOf(grip) - new Vector2(500, 0));
        }
    }

    /// <summary>The first style has no melody, the second one has.</summary>
    [Theory, InlineData(0), InlineData(2)]
    public void Where_a_style_offers_only_sounds_they_finish_the_work(int mode)
    {
        List<GameResultInfo> results = DressInLesson(mode, "sounds" + mode, material =>
        {
            JsonArray options = material["selectOptions"][0].AsArray();
            // The matches are copied into an array first, since removing from the list while it is
            // being enumerated would throw.
            foreach (JsonNode melody in options.Where(option => option.Int("status") == 0).ToArray()) options.Remove(melody);
        });
        Assert.Equal("音效", Child.Read("stepFace/Text"));
        Child.Tap("stepBase");
        // With effects as the only step there is nothing to choose, so tapping the step opens no
        // list. The button is missing until the first effect is in place.
        Assert.False(Child.Sees("stepPopover") || Child.Sees("doneBtn"));
        CreativeMS.DropEffect(Child, 2);
        Assert.Equal("完成", Child.Read("doneBtn/Text"));
        // The second style has nothing dropped yet, so the button goes away while the step stays
        // at effects. Returning to the first style below brings the button back, which shows that
        // each style keeps its own work.
        Child.Tap("01➜styleCell(Clone)/Toggle");
        Assert.Equal((false, "音效"), (Child.Sees("doneBtn"), Child.Read("stepFace/Text")));
        Child.Tap("stepBase");
        Child.Tap("melodyStep");
        Assert.True(Child.Sees("part"));
        Child.Tap("00➜styleCell(Clone)/Toggle");
        Child.Tap("doneBtn");
        Child.WaitUntil(() => results.Count == 1, "result, after the showing if there is one", 60);
        Leave();
        Assert.Empty(room.Faults);
    }

    /// <summary>The results come into the list.</summary>
    List<GameResultInfo> DressInLesson(int mode, string work, Action<JsonNode> change)
    {
        room.Enter();
        Assert.True(GameCatalog.Open(123, "给曲子配乐"));
        Child.Find("OptionsScrollPanel");
        Child.Wait(1);
        var game = SceneObject.FindComponent<CreativeMSGame>();
        JsonNode practice = JsonReading.Parse(game.jsonDataStr), material = practice["game_group"]["game_data"][0]["material_data"][0];
        (practice["game_id"], material["mode"], material["creation_id"]) = (work, mode, work);
        // The change must come before SetData, which receives the practice as text; later edits of
        // the nodes would not reach the game.
        change(material);
        LittleGameBase.SetData(123, practice.ToJsonString(), game.Transform.Parent.Object, LittleGameMode.In_Class);
        LittleGameBase.SetResultAwaited(123, true);
        List<GameResultInfo> results = [];
        // The caller gets this list at once, still empty, and the game adds to it as results
        // arrive.
        game.onResultCallback_2021 = results.Add;
        // Mode 0 is entered through the top controller with the tune handed over, read after the
        // change so that an altered score is the one shown.
        if (mode == 0) SceneObject.FindComponent<TopController>().showSoundTrackPanel(material.Text("msString"));
        Child.Wait(1);
        return results;
    }

    [Fact]
    public void A_script_can_have_a_score_repeated()
    {
        room.Enter();
        // With two dollar signs only doubled braces insert a C# value. The nested Lua tables are
        // therefore written with a space between their braces.
        object[] repeated = LuaManager.Instance.DoString($$"""
            local player = CreativeMSPlayer()
            player:Init('', { { name = 'la', bank = 0, preset = 1 } })
            return player:ChangeMSToRepeatMeasure('H {{B}}')
            """);
        Assert.Equal(["H " + B + B], repeated);
    }

    [Fact]
    public void A_script_can_show_the_stage_for_several_parts()
    {
        room.Enter();
        // The variables are global in Lua, so the later call can still read wasShown. It is noted
        // before the script makes the stage active and shows that a new stage starts hidden.
        LuaManager.Instance.DoString("""
            stage = RhythmCreation_Counterpoint.Create()
            wasShown = stage.Object.Active
            stage:registerGameResultCallback(function() end)
            stage.Object.Transform:SetParent(Screen.canvas().Transform, false)
            stage.Object.Active = true
            stage:InitData({ timeSign = '2/4' })
            stage:BranchPlay()
            """);
        var stage = SceneObject.FindComponent<RhythmCreation_Counterpoint>();
        Assert.Equal([false], LuaManager.Instance.DoString("return wasShown"));
        Assert.NotNull(stage.musicalBasisGameResultCallback);
        // The stage was opened by script and has no way back to the menu, so it is destroyed here
        // before the next test uses the room.
        EngineObject.Destroy(stage.Object);
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void On_a_tablet_the_tune_is_also_written_on_a_staff_and_found_again_unfinished()
    {
        room.Enter();
        // A separate account has no tune from the other tests, so one pull gives 2/11 here too.
        room.SignIn("13900000002");
        // The kind of device is held in a private static field, which can only be set through
        // reflection. It outlives the test, and so the finally block resets it and signs the usual
        // child in again even after a failure.
        FieldInfo shape = typeof(StgUtils.PlatformUtil).GetField("isTablet", BindingFlags.Static | BindingFlags.NonPublic);
        shape.SetValue(null, true);
        try
        {
            Open();
            room.TakePictures(new GamePlay(123, "composes on a tablet", null, null));
            Pull(0, 3);
            Assert.True(Child.Find("msLayer").Get<MultiScore.MultiScoreLayer>().HasScore);
            Child.Pose("staff");
            Leave();
            Open();
            // The tune was left without tapping the button, yet the two filled beats are there
            // again.
            Assert.Equal("2/11", Child.Read("progress/Text"));
            Leave();
        }
        finally
        {
            shape.SetValue(null, null);
            room.SignIn();
        }
        Assert.Empty(room.Faults);
    }

    void Leave()
    {
        Child.Tap("Canvas/Back");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    void Open()
    {
        Assert.True(GameCatalog.Open(123, "小小作曲家"));
        Child.Find("BEAT_ICON-0");
        Child.Wait(1);
    }

    /// <summary>
    /// Raises one beat's apple by a number of rows from where it hangs. Rows are 60 units high at a
    /// width of 1334; three rows are 180 there and 90 on a screen half as wide.
    /// </summary>
    void Pull(int beat, int rows)
    {
        SceneObject strip = Child.Find("stripContent");
        // On a narrower screen all is smaller.
        float scale = Platform.ScreenWidth / 1334f;
        // The icon may not exist until the strip has moved far enough, so a missing one counts as
        // too far right. The strip moves only leftwards, which means that beats have to be pulled
        // from left to right.
        while (Child.Look($"BEAT_ICON-{beat}") is not { } icon || Child.PlaceOf(icon).x > 1100 * scale)
        {
            strip.setPositionX(strip.getPosition().x - 200);
            Child.Wait(0.1f);
        }
        SceneObject apple = Child.Find($"BEAT_ICON-{beat}/zhuzi/apple");
        Child.Drag(apple, Child.PlaceOf(apple) + new Vector2(0, rows * 60 * scale));
    }
}
