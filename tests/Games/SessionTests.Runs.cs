/*
 * Plays runs of several games and checks what follows each one: the next position, a result panel
 * or the menu. A test edits a sample with Changed or builds a question bank with OpenBank, opens
 * the run, ends its games through Finish, FinishInWords or the game's own result callback, and
 * presses the panel that comes up. The room's service can be told to fail chosen requests, and its
 * journal shows afterwards what was posted. Order matters: a fault has to be set before the
 * request it is meant for, and a run has to be opened before its games can be ended.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using CSUtils;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Games;

// What follows a game in a run.
public sealed partial class SessionTests
{
    /// <summary>
    /// Goes in as the sixth argument of a game's result callback, where FinishInWords passes 0. A
    /// challenge then moves to its next position without a press on any panel.
    /// </summary>
    const int OwnNextButton = 6;

    /// <summary>Questions 78, 55 and 78. The first has no content.</summary>
    Dictionary<string, object> BankWithAnEmptyQuestion()
    {
        // Comes first because the address of the room's service is written into the sample below.
        Enter();
        JsonNode challenge = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(0, "音乐大挑战").File).Replace("${base}", room.Service.Address));
        JsonNode[] games = [.. challenge.At("data").At("materials").Items().Select(material => material.At("game_group").At("game_data"))];
        // Takes the sample's games 0, 1 and 0, which gives the questions 9310, 9311 and 9312. The
        // clones are needed because a JsonNode can have only one parent and game 0 is used twice.
        JsonArray questions = [.. ((int[])[0, 1, 0]).Select((game, index) => new JsonObject
        {
            ["game_id"] = $"{9310 + index}",
            ["game_data"] = games[game].DeepClone(),
        })];
        // Empties the first question's own clone, so the third, made from the same game, keeps its
        // content.
        questions[0]["game_data"][0]["material_data"] = new JsonArray();
        // The type named here is that of the first question, although that one has nothing to
        // play.
        return new() { ["jsonData"] = new JsonObject { ["data"] = questions }.ToJsonString(), ["gameType"] = "78" };
    }

    /// <summary>Asks the samples of these types, as questions 9301, 9302 and so on.</summary>
    void OpenBank(params int[] types)
    {
        Enter();
        // Each question holds only the first game entry of its sample's first material. Ids follow
        // the order of the arguments: for 105, 80, 78 they are 9301, 9302 and 9303, which tests
        // later look for in the journal.
        JsonArray questions = [.. types.Select((type, index) =>
        {
            JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(type).File).Replace("${base}", room.Service.Address));
            JsonNode first = sample.At("data").At("materials").At(0).At("game_group").At("game_data").At(0).DeepClone();
            // The type is written into the entry itself, since a question has no material around
            // it to name the type.
            first["game_type"] = type;
            return new JsonObject { ["game_id"] = $"{9301 + index}", ["game_data"] = new JsonArray(first) };
        })];
        // Reads the first type, so at least one must be given.
        Open("游戏题库", new() { ["jsonData"] = new JsonObject { ["data"] = questions }.ToJsonString(), ["gameType"] = $"{types[0]}" });
    }

    /// <summary>
    /// Waits for the text itself, such as "2/3", because a run needs time to bring up its next
    /// game.
    /// </summary>
    void ExpectPosition(string position) => Child.WaitUntil(() => Child.Read("Position") == position, "game " + position);

    /// <summary>
    /// Three games end in three ways: with status 0 and a press on the dialog, with the game's own
    /// next button and no press, and with status 1. The last one shows its dialog first and the
    /// challenge's panel after it.
    /// </summary>
    [Fact]
    public void Each_way_to_end_a_game_leads_on_in_a_challenge_and_after_the_last_to_its_panel()
    {
        Open("音乐大挑战");
        FinishInWords(78);
        Press("PianoClassDialogPanel/View/Right");
        ExpectPosition("2/3");
        // FinishInWords makes the same pause before it ends a game. It is repeated here because
        // the callback is called directly.
        Child.Wait(0.5f);
        LittleGameBase.GetCurrGame(55)._onResultCallback(0, 1, 1, 1, 1, OwnNextButton, "{}", "", 0, 0);
        ExpectPosition("3/3");
        FinishInWords(99, status: 1);
        Press("DialogPanel/View/Right");
        Press("ChallengeResultPanel/View/Continue");
        ExpectMenu();
    }

    /// <summary>A level may have fewer pieces than the one before it, and the next one more.</summary>
    [Theory, InlineData(40, "colors", "ColorGroups"), InlineData(44, "imgList", "PuzzleGroups")]
    public void Each_level_of_a_challenge_has_its_own_number_of_pieces(int type, string list, string place)
    {
        // The number falls and then rises above the first. Pieces left over from 12 would show up
        // at 2, and pieces missing after 2 would show up at 14.
        int[] counts = [12, 2, 14];
        Open("音乐大挑战", Changed("音乐大挑战", challenge =>
        {
            JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(type).File)).At("data").At("materials").At(0);
            for (int level = 0; level < counts.Length; level++)
            {
                // The inner assignment yields the clone that now stands in the challenge, so the
                // changes to entry below reach the run and not the sample.
                JsonNode entry = (challenge["materials"][level] = sample.DeepClone()).At("game_group").At("game_data").At(0).At("material_data").At(0);
                JsonNode[] pieces = [.. entry.At(list).Items()];
                // Repeats the sample's pieces as often as needed. With 4 pieces in the sample, i =
                // 4 takes the first one again. The sample must have at least one.
                entry[list] = new JsonArray([.. Enumerable.Range(0, counts[level]).Select(i => pieces[i % pieces.Length].DeepClone())]);
            }
        }));
        for (int level = 0; level < counts.Length; level++)
        {
            ExpectPosition($"{level + 1}/3");
            Child.Find(place);
            Child.Wait(1);
            // Counts active children only, so pieces that a longer level left behind may stay as
            // long as they are hidden.
            Assert.Equal(counts[level], Child.Find(place).getChildren().Count(piece => piece.Active));
            Finish(type);
        }
        Press("ChallengeResultPanel/View/Continue");
        ExpectMenu();
    }

    /// <summary>What a staff collects when it is removed, a later game of the same screen must not lend again.</summary>
    [Fact]
    public void Every_fish_of_the_crocodile_brings_its_note_after_a_game_with_a_staff()
    {
        Open("音乐大挑战", Changed("音乐大挑战", challenge =>
        {
            // Puts the games 78, 70 and 86 in the places of the sample's three materials, so the
            // crocodile comes last, after the other two have been shown and removed.
            foreach ((int i, int type) in ((int[])[78, 70, 86]).Index())
                challenge["materials"][i] = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(type).File).Replace("${base}", room.Service.Address))
                    .At("data").At("materials").At(0).DeepClone();
        }));
        Finish(78);
        Finish(70);
        ExpectPosition("3/3");
        // False also while no crocodile game exists, so the first wait below covers its loading
        // too.
        static bool IsCardWaiting() => SceneObject.FindComponent<SmallCrocodileGame>() is { IsCardWaiting: true };
        // The fifth answer ends the game, which is why no Finish(86) follows. A fish that fails to
        // bring its note makes the wait for "fish" run out.
        foreach (int pitch in (int[])[60, 64, 67, 69, 67])
        {
            Child.WaitUntil(IsCardWaiting, "fish");
            Child.Strike(pitch, 0.5);
            // Waits until the card is gone. Otherwise the next round could take the old card for a
            // new one and strike too early.
            Child.WaitUntil(() => !IsCardWaiting(), "answer");
        }
        Press("ChallengeResultPanel/View/Continue");
        ExpectMenu();
    }

    /// <summary>The synthesiser and the speed of scores are the whole program's, and the games of a run stay alive.</summary>
    [Fact]
    public void After_other_games_of_a_challenge_the_flowers_still_sing_and_a_song_has_its_own_speed()
    {
        (int Type, string Name)[] games = [(124, null), (24, null), (93, "先慢后快唱"), (114, null), (124, null)];
        // Five materials replace the sample's own. The flowers, type 124, stand first and last,
        // with the song of another speed between them.
        var run = Changed("音乐大挑战", challenge => challenge["materials"] = new JsonArray([.. games.Select(game => JsonNode
            .Parse(File.ReadAllText(GameCatalog.Find(game.Type, game.Name).File).Replace("${base}", room.Service.Address))
            .At("data").At("materials").At(0).DeepClone())]));
        // The total goes along with the changed list, and the last position is expected to read
        // 5/5.
        run["allCount"] = $"{games.Length}";
        Open("音乐大挑战", run);
        // The last game is left out because it is listened to below before it is finished.
        foreach ((int type, string name) in games[..^1])
        {
            Child.WaitUntil(() => LittleGameBase.activeGamePool.ContainsKey(type), "game " + type);
            Child.Wait(5);
            // Only the named song runs at 0.75. Game 114 comes right after it and must find the
            // speed back at 1.
            Assert.Equal(name == null ? 1 : 0.75f, com.quorble.Midi.MidiPlayer.getSpeed());
            Finish(type);
        }
        // The pool can't tell when the last game is there: the first one has the same type 124 and
        // stays alive, so its key is present already. The position is used in its place.
        ExpectPosition("5/5");
        var device = (MusicEngine.Audio.ManualAudioDevice)MusicEngine.Audio.AudioSystem.Device;
        // Begins with an empty list, so what is measured four seconds later was played by the last
        // game and not by those before it.
        device.Heard = [];
        Child.Wait(4);
        Assert.True(device.Heard.Max() > 0.1f, "The flowers are silent.");
        device.Heard = null;
        Finish(124);
        Press("ChallengeResultPanel/View/Continue");
        ExpectMenu();
    }

    /// <summary>
    /// The same song stands three times in a challenge. The first is sung three times, the others
    /// once, and each is left with its continue button.
    /// </summary>
    [Fact]
    public void The_volcano_counts_the_tries_at_each_song_of_a_challenge_and_passes_the_third_like_the_first()
    {
        Enter();
        string sample = File.ReadAllText(GameCatalog.Find(68).File).Replace("${base}", room.Service.Address);
        JsonNode song = JsonNode.Parse(sample).At("data").At("materials").At(0);
        song.At("game_group").At("game_data").At(0).At("material_data").At(0)["canPass"] = "1";
        Open("音乐大挑战", Changed("音乐大挑战", challenge =>
        {
            // Ids 6801 to 6803 keep the three copies of one song apart.
            for (int i = 0; i < 3; i++) (challenge["materials"][i] = song.DeepClone())["id"] = 6801 + i;
        }));
        for (int i = 1; i <= 3; i++)
        {
            ExpectPosition($"{i}/3");
            // For the first song left runs 2, 1, 0, which means restart, restart, continue. For
            // the others it is 0 at once, so they are sung a single time.
            for (int left = i == 1 ? 2 : 0; left >= 0; left--)
            {
                // The song is played to its end here, so this wait has a far higher limit than the
                // usual one.
                Child.WaitUntil(() => Child.Sees("ResultPanel/Panel/ContinueBtn"), "end of the song", 200);
                Press("ResultPanel/Panel/" + (left > 0 ? "RestartBtn" : "ContinueBtn"));
            }
        }
        Press("ChallengeResultPanel/View/Continue");
        ExpectMenu();
        // Each song is posted once, after its last try. The two restarts of the first give
        // replayTimes 2, and the count begins at 0 again for the next song instead of going on
        // from 2.
        Assert.Equal(["0 2", "0 0", "0 0"], room.Journal.For("play_score")
            .Select(post => post["completed"] + " " + JsonNode.Parse(post["result_data"]).Int("replayTimes")));
    }

    /// <summary>
    /// The challenge has no content in its second game, the question bank none in its first. Both
    /// must reach the next playable game without a press in between.
    /// </summary>
    [Fact]
    public void A_run_passes_over_a_game_that_cannot_be_played()
    {
        Open("音乐大挑战", Changed("音乐大挑战", challenge => challenge["materials"][1]["game_group"] = new JsonObject()));
        Finish(78);
        ExpectPosition("3/3");
        Finish(99);
        Press("ChallengeResultPanel/View/Continue");
        ExpectMenu();

        // The empty question 9310 is passed over, so type 55 is the first game to end although the
        // bank was opened with type 78.
        Open("游戏题库", BankWithAnEmptyQuestion());
        Finish(55);
        Press(Panel + "/View/Continue");
        Finish(78);
        Assert.False(ScreenResolution.isPortrait);
        Press(Panel + "/View/Continue");
        ExpectMenu();
    }

    /// <summary>
    /// The questions are 9301 for type 87 up to 9306 for type 78. Those that only report their end
    /// lead on like the others but must not appear among the submissions.
    /// </summary>
    [Fact]
    public void Games_that_tell_their_own_end_lead_on_in_a_question_bank_and_submit_only_results()
    {
        OpenBank(87, 58, 94, 95, 68, 78);
        EndMelodies();
        foreach (int fruits in (int[])[58, 94, 95])
        {
            // The three types share one component class, so the pool is asked for the type. A
            // search for the component alone could find the game before.
            Child.WaitUntil(() => LittleGameBase.activeGamePool.ContainsKey(fruits), "fruits");
            SceneObject.FindComponent<GRhythm_RhythmFruitGame>().OnContinue();
            Press("DialogPanel/View/Right");
        }
        Child.WaitUntil(() => Child.Sees("TouchArea"), "volcano");
        // The volcano hands over a result with its end, so 9305 is submitted, unlike the four
        // questions before it.
        LittleGameBase.GetCurrGame(68)._onResultCallback(0, 0, 0, 0, 0, OwnNextButton, "{}", "", -1, 0);
        Press("DialogPanel/View/Right");
        Finish(78);
        Press(Panel + "/View/Continue");
        ExpectMenu();
        // Only the volcano and the last game gave results. An entry for 9301 to 9304 would mean
        // that a mere end was sent as one.
        Assert.Equal(["9305", "9306"], room.Journal.For("new_question/submit").Select(post => post["game_id"]));
    }

    /// <summary>Elsewhere the child may stay with it.</summary>
    [Fact]
    public void A_work_that_is_only_saved_leads_to_the_next_game_of_a_run()
    {
        // The clone has no parent and can be put into the challenge as it is.
        JsonNode dressing = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(123, "给曲子配乐").File)).At("data").At("materials").At(0).DeepClone();
        dressing.At("game_group").At("game_data").At(0).At("material_data").At(0)["mode"] = 3;
        Open("音乐大挑战", Changed("音乐大挑战", challenge => challenge["materials"][0] = dressing));
        Child.Find("OptionsScrollPanel");
        Child.Wait(1);
        CreativeMS.DropMelody(Child);
        Child.Tap("doneBtn");
        // No panel is pressed after the work is done: in a challenge, saving alone brings the next
        // position.
        ExpectPosition("2/3");
        CSceneManager.BackScene();
        ExpectMenu();

        OpenBank(123, 78);
        Child.Find("BEAT_ICON-0");
        Child.Wait(1);
        // Ends the game directly as saved, so no melody has to be put together a second time. In a
        // question bank the result panel stands between the work and the next question.
        SceneObject.FindComponent<CreativeMSGame>().EndSaved("");
        Press(Panel + "/View/Continue");
        Child.WaitUntil(() => LittleGameBase.activeGamePool.ContainsKey(78), "next question");
        CSceneManager.BackScene();
        ExpectMenu();
    }

    /// <summary>
    /// The first tap on the control pauses the song. Choosing a segment then sets it going again,
    /// and the control has to show the pause sign although nobody tapped it a second time.
    /// </summary>
    [Fact]
    public void A_paused_song_in_a_challenge_runs_under_a_pause_sign_when_a_segment_is_chosen()
    {
        JsonNode song = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(14, "先唱全曲").File)).At("data").At("materials").At(0).DeepClone();
        Open("音乐大挑战", Changed("音乐大挑战", challenge => challenge["materials"][0] = song));
        Child.Find("Point2");
        Child.Wait(1);
        Child.Tap("PlayCtrl");
        Child.Tap("Point2");
        GameHost host = SceneObject.FindComponent<GameHost>();
        // The pause sign belongs to a running song and the play sign to a paused one, so exactly
        // one of them may be visible.
        Assert.Equal((true, false), (host.pauseImgObj.Active, host.playImgObj.Active));
        CSceneManager.BackScene();
        ExpectMenu();
    }

    /// <summary>It calls the way on its next question.</summary>
    [Fact]
    public void A_question_bank_gets_the_result_of_a_stage_show_once_and_goes_on_to_the_next_question()
    {
        OpenBank(105, 80, 78);
        // Each round names the buttons that begin, stop and complete a show. The second show
        // begins and stops with the same button, so its name stands twice.
        foreach ((string begin, string stop, string done) in ((string, string, string)[])
            [("RecordBegin", "RecordComplete", "Btn_Complete"), ("Widgets/play", "Widgets/play", "Widgets/ok")])
        {
            Press(begin);
            Child.Find("userState");
            Child.Wait(1);
            Press(stop);
            Press(done);
            Child.GoOn("Continue");
        }
        Finish(78);
        Press(Panel + "/View/Continue");
        ExpectMenu();
        // The whole list is compared, so a show that submitted its result twice would add an entry
        // and fail here.
        Assert.Equal(["9301", "9302", "9303"], room.Journal.For("new_question/submit").Select(post => post["game_id"]));
    }

    [Fact]
    public void A_challenge_in_which_nothing_can_be_played_is_not_praised()
    {
        Open("音乐大挑战", Changed("音乐大挑战", challenge =>
        {
            foreach (JsonNode material in challenge["materials"].AsArray()) material["game_group"] = new JsonObject();
        }));
        // The menu is in front before the challenge opens. Without this wait ExpectMenu could be
        // satisfied before the loading had even begun.
        Child.WaitUntil(() => !Classroom.MenuIsInFront, "loading screen");
        ExpectMenu();
        Assert.False(Child.Sees("ChallengeResultPanel"));
    }

    /// <summary>
    /// The child comes back to it when the line is good. A game whose files alone are never given stops nobody, also at the next visit,
    /// which asks for nothing else.
    /// </summary>
    [Fact]
    public void A_challenge_is_left_without_praise_at_a_game_that_the_line_did_not_bring_and_passes_over_a_missing_one()
    {
        Enter();
        // Gives the pictures of this puzzle a mark in their names, so that a fault for "-away"
        // hits them and leaves the other games' files alone.
        string puzzle = File.ReadAllText(GameCatalog.Find(44).File).Replace(".png", "-away.png").Replace("${base}", room.Service.Address);
        Dictionary<string, object> run = Changed("音乐大挑战", challenge =>
            challenge["materials"][1] = JsonNode.Parse(puzzle).At("data").At("materials").At(0).DeepClone());
        (Fault Fault, bool IsLineDown)[] visits =
        [
            (Fault.Status(500), false), (Fault.Status(500), false), (Fault.Body("<html>Not here</html>"), false), (Fault.Drop, false),
            (Fault.Drop, true),
        ];
        foreach ((Fault fault, bool isLineDown) in visits)
        {
            Enter();
            // Removes the fault of the visit before, which could otherwise answer in place of this
            // one.
            room.Service.Faults.Clear();
            room.Service.Faults.Next(isLineDown ? "samples/" : "-away", fault, -1);
            Assert.True(GameCatalog.Open(0, "音乐大挑战", run));
            Finish(78);
            // With only the puzzle's files missing, the run goes on to 3/3 and ends in praise.
            // With the line down it goes from the first game straight to the menu.
            if (!isLineDown)
            {
                ExpectPosition("3/3");
                Finish(99);
                Press("ChallengeResultPanel/View/Continue");
            }
            ExpectMenu();
            Assert.False(Child.Sees("ChallengeResultPanel"));
        }
        room.Service.Faults.Clear();
    }

    /// <summary>The service keeps how far the child has come, and begins there the next time.</summary>
    [Fact]
    public void A_show_does_not_count_a_game_that_could_not_be_played()
    {
        Dictionary<string, object> show = Changed("拼图闯关", data =>
        {
            JsonNode level = data["data"][0];
            level["count"] = 3;
            // Parsing the changed text gives a node without a parent, which Insert requires.
            JsonNode away = JsonNode.Parse(level["game_data"][0].ToJsonString().Replace(".png", "-away.png"));
            // The level now holds a good game, one with marked pictures and another good one, in
            // this order.
            level["game_data"].AsArray().Insert(1, away);
        });
        foreach (bool isMissing in (bool[])[true, false])
        {
            Enter();
            // A 404 for the marked pictures makes one game missing. A dropped connection for all
            // samples makes the line bad.
            room.Service.Faults.Next(isMissing ? "-away" : "samples/", isMissing ? Fault.Status(404) : Fault.Drop, -1);
            Assert.True(GameCatalog.Open(0, "拼图闯关", show));
            FinishInWords(44);
            Press("DialogPanel/View/Right");
            if (isMissing)
            {
                FinishInWords(44);
                Assert.EndsWith("已经过关了！", Child.Read("DialogPanel/View/Content"));
                Press("DialogPanel/View/Right");
            }
            ExpectMenu();
            // The missing game posts nothing but keeps its place, so 3 follows 1. With the line
            // down the show stays at 1. The second round expects only its own post, so the journal
            // has to start afresh between the visits.
            Assert.Equal(isMissing ? ["1", "3"] : ["1"], room.Journal.For("mini/upload_data").Select(post => post["index"]));
        }
        room.Service.Faults.Clear();
    }

    /// <summary>Most newer games report by a record.</summary>
    [Fact]
    public void A_show_takes_a_record_as_well()
    {
        Open("拼图闯关");
        // A record with one star and no status is a failure: it is posted as completed_status 0,
        // and the dialog's button leads to another try at the same puzzle.
        Finish(44, stars: 1);
        Assert.EndsWith("继续努力呦！", Child.Read("DialogPanel/View/Content"));
        Press("DialogPanel/View/Right");
        // Status 1 passes, and as nothing is left to play, the same button now offers the way out.
        Finish(44, status: 1);
        Assert.Equal("退出", Child.Read("DialogPanel/View/Right"));
        Press("DialogPanel/View/Right");
        ExpectMenu();
        Assert.Equal(["0", "1"], room.Journal.For("mini/upload_data").Select(post => post["completed_status"]));
    }

    [Fact]
    public void A_guest_s_result_only_brings_a_word()
    {
        Open("拼图闯关");
        // The puzzle has to be there before the logout, so that the game is opened by a signed-in
        // child and only its result belongs to a guest.
        Child.Find("Puzzle0");
        UserHelper.Instance.LogOut();
        Finish(44);
        Child.Wait(1);
        Assert.False(Child.Sees("DialogPanel") || SceneObject.Find("tipsView/view/m_confirmButton") != null);
        Press("Canvas/Back");
        ExpectMenu();
        // The login is held by a single shared instance, so it is restored for whatever uses the
        // room next.
        room.SignIn();
    }
}
