/*
 * Feeds quiz games material written by hand and drives their less common operations. Load opens a
 * scene with a GameHarness, sets up the wanted game on its canvas and collects the results in
 * records and scores; a test then plays through Child, calls methods of the game directly, and
 * ends with Leave. Static switches such as isChallenge outlive a game, so a test that sets one
 * also sets it back.
 */
using System.Text.Json.Nodes;
using com.quorble.Midi;
using CSAppScripts;
using CSGames;
using StageEngine;
using StgComm;
using Xunit;

namespace Games;

// Forms of material and operations that no sample homework reaches.
public sealed partial class QuizModeTests
{
    /// <summary>
    /// Five instruments, of which only the first belongs on the train.
    /// </summary>
    internal const string OneGroup = """
        {"game_data":[{"material_data":[{"version":1,"name":"小火车","groupArr":[{"instrumentList":[{"isTrue":1},{},{},{},{}]}]}]}]}
        """;

    /// <summary>
    /// xUnit creates a new instance for each test, so both lists start empty and hold the results
    /// of that test alone.
    /// </summary>
    readonly List<GameResultInfo> records = [];
    readonly List<(int Status, int Score)> scores = [];

    /// <summary>
    /// The type number and T must agree, or the cast throws. The material comes as a function so
    /// that it is built only once the scene is open and the harness found.
    /// </summary>
    T Load<T>(int type, Func<string> material, LittleGameMode mode) where T : LittleGameBase
    {
        room.Enter();
        CSceneManager.Open("Test_DragAnim");
        Child.WaitUntil(() => SceneObject.FindComponent<GameHarness>() != null, "harness");
        GameHarness harness = SceneObject.FindComponent<GameHarness>();
        // The harness is only needed for its canvas; switched off, it no longer updates beside the
        // game under test.
        harness.Enabled = false;
        var game = (T)LittleGameBase.SetData(type, material(), harness.m_canvas, mode);
        // The callbacks are attached after SetData has created the game and before BranchPlay
        // starts it, so that no result can slip by.
        game.onResultCallback_new = game.onResultCallback_2021 = records.Add;
        game.onResultCallback = (status, score, _, _, _, _, _, _, _, _) => scores.Add((status, score));
        game.BranchPlay();
        Child.Wait(1);
        return game;
    }

    static JsonNode GroupOf(int type)
    {
        JsonNode material = JsonNode.Parse(GameHarness.SampleOf(type));
        // Samples come in two shapes, with the data under game_group or at the top; callers get
        // the inner object in both cases.
        return material["game_group"] ?? material;
    }

    [Theory]
    [InlineData(false, 2)]
    [InlineData(true, 0)]
    public void The_evening_train_leads_on_after_its_repeats_and_in_a_challenge_without_a_sound(bool isChallenge, int repeats)
    {
        Load<CSGames.InstrumentClassify>(20, () => OneGroup, LittleGameMode.In_Class);
        room.TakePicture("five large cards");
        (LoadNextGameData.isChallenge, CSGames.InstrumentClassify.totalIndex) = (isChallenge, repeats);
        int heard = 0;
        // With zero repeats the challenge still plays one round. A record may appear only after
        // the last round, so the list must be empty as each one begins.
        for (int round = 0; round < Math.Max(1, repeats); round++)
        {
            Assert.Empty(records);
            InstrumentClassify.Carry(Child, true);
            // Sixty looks of 0.05 seconds cover three seconds after each round, so even a short
            // sound is caught.
            for (int moment = 0; moment < 60; moment++)
            {
                Child.Wait(0.05f);
                if (AudioManager.Instance.Object.GetAllInChildren<AudioSource>().Any(source => source.IsPlayingOnce)) heard++;
            }
        }
        (LoadNextGameData.isChallenge, CSGames.InstrumentClassify.totalIndex) = (false, 0);
        GameResultInfo record = Assert.Single(records);
        Assert.Equal((EGameResultCallType.onResultCallback_new, true, 0), (record.resultCallType, record.isCanNext, record.passCut));
        // In a challenge no sound at all may be heard; otherwise at least one must be.
        Assert.Equal(isChallenge, heard == 0);
        Leave();
    }

    [Fact]
    public void An_instrument_over_the_seats_shows_its_answer_when_asked_to()
    {
        Load<CSGames.InstrumentClassify>(20, () => OneGroup, LittleGameMode.In_Class);
        AIGameInstrument.isShowOutLine = true;
        AIGameInstrument wrong = Child.Find("InstrumentGroups").GetAllInChildren<AIGameInstrument>().First(piece => !piece.isCorrect);
        Touches.Feed(0, Child.PlaceOf(wrong.Object), TouchPhase.Began);
        // The outline is visible only while the wrong instrument is held over the seats. When it
        // is let go the outline goes off but keeps its colour, so red is 1 in both phases.
        foreach (TouchPhase phase in (TouchPhase[])[TouchPhase.Moved, TouchPhase.Ended])
        {
            Child.Wait(0.1f);
            Touches.Feed(0, Child.PlaceOf(Child.Find("Train/CompartmentGroup")), phase);
            Child.Wait(0.1f);
            Assert.Equal((phase == TouchPhase.Moved, 1f), (wrong.Get<Outline>().Enabled, wrong.Get<Outline>().Color.r));
        }
        AIGameInstrument.isShowOutLine = false;
        Leave();
    }

    [Fact]
    public void In_the_list_of_games_the_points_for_bar_lines_add_up()
    {
        // In this form the array of entries stands directly under game_group, without the
        // game_data level around it.
        Load<DragBarLinePanel>(13, () => $$"""{"game_group":{{GroupOf(13)["game_data"]}}}""", LittleGameMode.MiniGame);
        DragBarLine.Play(Child, mistakes: 1);
        Assert.Equal([(0, 200)], scores);
        Leave();
    }

    [Fact]
    public void A_missing_score_gives_way_to_the_demonstration()
    {
        const string material = """{"game_data":[{"material_data":[{"bgt":"http://localhost/missing.bgt","line_index_arr":[1]}]}]}""";
        // The address leads nowhere on purpose. A line in the first slot and measured beats show
        // that another score has taken its place.
        Load<DragBarLinePanel>(13, () => material, LittleGameMode.In_Class);
        Assert.True(Child.Sees("Slot1/Line"));
        Assert.NotEmpty(SceneObject.FindComponent<DragMNCommonLayer>().getBeatWidthArr());
        Leave();
    }

    [Fact]
    public void A_ball_that_jumps_into_a_pan_adds_its_weight()
    {
        var game = Load<BalanceLoadDash>(4, () => GameHarness.SampleOf(4), LittleGameMode.In_Class);
        BalanceDraftingball ball = game.candidates[0];
        ball.SetOrageBall();
        Assert.False(ball.IsHome);
        // The ball may land in either pan, so the sum of both is compared with the starting weight
        // plus its own.
        Assert.Equal(game.TempLeftCount + ball.owerWight, game.balancePoleRoation.leftCount + game.balancePoleRoation.rightCount);
        Leave();
    }

    [Fact]
    public void A_pan_holds_five_balls_and_a_ball_stays_where_the_child_lays_it()
    {
        string notes = string.Join(',', Enumerable.Repeat("""{"value":"0.5"}""", 6));
        var game = Load<BalanceLoadDash>(4, () => $$"""{"game_data":[{"count":1,"material_data":[{"value":4},{{notes}}]}]}""", LittleGameMode.In_Class);
        Child.Wait(2);
        // With the clicks closed, laying a ball has no effect and it stays at home.
        game.balancePoleRoation.CloseAllBllClick();
        BalanceGame.Lay(Child, 1);
        Assert.True(game.candidates[0].IsHome);
        game.balancePoleRoation.OpenAllBallClick();
        for (int note = 1; note <= 6; note++) BalanceGame.Lay(Child, note);
        BalanceDraftingball last = game.candidates[^1];
        // Five balls of 0.5 make 2.5; the sixth finds no room and is home again.
        Assert.Equal((2.5f, true), (game.balancePoleRoation.rightCount, last.IsHome));
        room.TakePicture("full pan");

        // Taking one ball off the pan lowers the weight to 2 and sends that ball home.
        Child.Drag("discright/Place1/dashedBG1", "Scales/Pillar");
        Child.Wait(2);
        Assert.Equal((2f, true), (game.balancePoleRoation.rightCount, game.candidates[0].IsHome));
        Assert.Equal(1, Child.Find("discright/Place1").Transform.ChildCount);

        // A ball outside the pans may lie anywhere on the table: it still counts as home and
        // leaves the weight alone, and when dropped near its ring it returns to it.
        Vector2 ring = Child.PlaceOf(last.Transform.Parent.Object);
        Child.Drag(last.Object, Child.PlaceOf(Child.Find("Scales/Pillar")));
        Child.Wait(1);
        Assert.Equal((2f, true), (game.balancePoleRoation.rightCount, last.IsHome));
        Assert.True((Child.PlaceOf(last.Object) - ring).Length > 100);
        room.TakePicture("ball on the table");
        Child.Drag(last.Object, ring);
        Child.Wait(1);
        Assert.True((Child.PlaceOf(last.Object) - ring).Length < 10);

        Child.Drag(game.candidates[1].Object, new Vector2(-20, 300));
        Assert.Equal((1.5f, true), (game.balancePoleRoation.rightCount, game.candidates[1].IsHome));
        Leave();
    }

    [Theory]
    [InlineData(4)]
    [InlineData(103)]
    public void In_the_list_of_games_a_lost_round_fails_the_scales(int type)
    {
        var game = Load<CSGames.BalanceGame>(type, () => GameHarness.SampleOf(type), LittleGameMode.MiniGame);
        if (game is BalanceLoadDash_new fish)
        {
            fish.setMiniGameData(GroupOf(type).ToJsonString(), "");
            fish.BranchPlay();
        }
        // Nothing is laid, so the first round is lost twice, each time after a wait of up to 60
        // seconds. The second loss leads on to the next round.
        for (int failures = 1; failures <= 2; failures++)
        {
            Child.WaitUntil(() => records.Count == failures, "failure", 60);
            records[^1].nextQusetion();
        }
        foreach (int[] round in (type == 4 ? BalanceGame.apples : BalanceGame.fish)[1..])
        {
            Child.Wait(3);
            foreach (int note in round) BalanceGame.Lay(Child, note);
            Child.Wait(2);
            records[^1].nextQusetion?.Invoke();
        }
        // The two losses give (1, 0) and (0, 1), two solved rounds three stars each. The last
        // record sums up the game: although its own round is solved, the lost first round, the 0
        // in [0,1,1,1], makes the whole fail.
        Assert.Equal([(1, 0), (0, 1), (0, 3), (0, 3), (1, 0)], records.Select(record => (record.status, record.getStar)));
        Assert.Contains("[0,1,1,1]", records[^1].jsonData);
        Leave();
    }

    [Theory]
    [InlineData(56, "PanelInstruments", 0.55f, """
        "timeSign":"4/4","countdown":60,"instrumentList":[{"instrument":"Bell"},{"instrument":"Guiro"},{"instrument":"Triangle"},{"instrument":"Castanet"},
        {"instrument":"HandDrum"},{"instrument":"EggShaker"},{"instrument":"TwinToneBlock"},{"instrument":"Candy"}]
        """)]
    [InlineData(90, "Beats", 1, """ "list":[[[1],[1],[1],[1],[1],[1],[1],[1]]],"list2":[[2,2,2,2,2,2,2,2]] """)]
    public void Eight_cards_and_eight_beats_find_room_side_by_side(int type, string row, float partOfScreen, string material)
    {
        // Of the three braces on each side the outer one is text and the inner two insert the
        // material, which therefore comes without braces of its own.
        Load<LittleGameBase>(type, () => $$"""{"game_data":[{"material_data":[{{{material}}}]}]}""", LittleGameMode.In_Class);
        SceneObject[] things = [.. Child.Find(row).getChildren().Where(thing => thing.Active)];
        Assert.Equal(8, things.Length);
        // The cards must stay 30 inside the left edge and 30 inside their part of the screen,
        // which is 55 percent for the instruments and the full width for the beats.
        Assert.All(things, thing => Assert.InRange(Child.PlaceOf(thing).x, 30, Platform.ScreenWidth * partOfScreen - 30));
        room.TakePicture("eight " + type);
        Leave();
    }

    [Fact]
    public void The_lamps_play_on_after_their_guide_video()
    {
        var game = Open<LearnStaveGameCtrl>(12);
        game.guide_video_url = "http://localhost/missing.mp4";
        game.VideoRePlay();
        Assert.True(game.IsPaused);
        Child.WaitUntil(() => !game.IsPaused, "end of the guide");
        // The missing film may leave faults of its own. They are expected here and cleared before
        // leaving.
        room.Faults.Clear();
        Leave();
    }

    [Fact]
    public void The_broken_piano_plays_a_score_with_its_metronome()
    {
        var game = Open<DragKeyboardGameLayer>(74);
        game.initData("missing.bgt");
        game.initMIDIPlayer();
        // Until enableMIDIPlay is set, only the metronome is on and the player stays silent.
        game._playMIDI();
        Assert.True(game.isMetronomeOn && !MidiPlayer.isPlaying);
        (game.enableMIDIPlay, game.curPlayTime) = (true, 2);
        game._playMIDI();
        Child.Wait(1);
        // Playing starts at curPlayTime, so one second after 2 the player should be near 3; the
        // range allows half a second either way.
        Assert.InRange(MidiPlayer.curTime, 2.5f, 3.5f);
        game._stopMIDI();
        Assert.False(MidiPlayer.isPlaying);
        Leave();
    }
}
