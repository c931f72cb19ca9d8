/*
 * Checks the bird games from their bare rules up to whole plays on the running program. The first
 * two theories only calculate; the other tests begin with room.Enter(), which reuses the open
 * program if the menu is in front, no fault was recorded and the thread is the same, and otherwise
 * starts it anew. They then open a game through the catalogue, a scene or its prefab, act through
 * room.Child, whose waiting runs the frames, and read nodes or component state. What a test opens
 * it closes or destroys, because the next one may get the same program.
 */
using com.quorble.BGT.structs;
using CSAppScripts;
using CSGames;
using CSUtils;
using MusicEngine.Audio;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed class BirdTests(Classroom room) : IClassFixture<Classroom>
{
    /// <summary>
    /// The same pitch and position can change with the key alone: 66 at position 1 gives kind 1 in
    /// key 10 but -1, with an empty word, in key 11. Kind 0 comes with 还原 in one row and 降 in
    /// another, so the kind does not determine the word and both are asserted.
    /// </summary>
    [Theory]
    [InlineData(66, 1, 1, 10, 1, "升")]
    [InlineData(66, 1, 1, 11, -1, "")]
    [InlineData(65, 1, 1, 11, 0, "还原")]
    [InlineData(71, 4, 1, -11, 1, "还原")]
    [InlineData(46, 2, 2, 10, 0, "降")]
    [InlineData(46, 2, 2, -11, -1, "")]
    [InlineData(61, 4, 3, 10, 1, "升")]
    [InlineData(60, 6, 4, 10, -1, "")]
    public void A_bird_has_a_sign_where_its_note_leaves_the_key(int pitch, int position, byte clef, sbyte key, int kind, string word)
    {
        MeasureRender measure = new() { clef = clef, key = key };
        Assert.Equal(kind, BirdNotation.GetHalfNoteType(pitch, position, measure));
        Assert.Equal(word, BirdNotation.WordFor(pitch, position, measure));
    }

    /// <summary>The third line: who fails the same score again has still passed two for the one of that round.</summary>
    [Theory]
    [InlineData(2, 0.6f, "0001", "0001", true)]
    [InlineData(3, 0.6f, "101", "012", true)]
    [InlineData(3, 0.7f, "1010", "0121", true)]
    [InlineData(3, 0.7f, "00001011", "01201202", true)]
    [InlineData(3, 0.6f, "1000000", "0121212", false)]
    public void Failed_scores_come_again_until_enough_were_passed(int count, float passRate, string outcomes, string expected, bool isPassed)
    {
        var order = new StageOrder(count, passRate);
        string played = "";
        bool goesOn = true;
        // With three stages, a rate of 0.6 and outcomes 1000000, stage 0 is passed, then 1 and 2
        // fail in three rounds, which gives 0121212 and a lost game. The check before each outcome
        // catches an order that ends too early, the false in the last assertion one that goes on
        // too long.
        foreach (char outcome in outcomes)
        {
            Assert.True(goesOn, "over after " + played);
            played += order.Current;
            goesOn = order.GoOn(outcome == '1');
        }
        Assert.Equal((expected, false, isPassed), (played, goesOn, order.IsPassed));
    }

    [Fact]
    public void A_score_is_fetched_once_and_never_beside_its_folder()
    {
        room.Enter();
        // Turns the download's callback into a return value. Null means that no answer has come
        // yet, so a failure has to be the empty string, or the wait would run into its time limit.
        string Fetch(string url)
        {
            string answer = null;
            FileUtil_Piano.downloadBgt(url, (_, isThere, _, path) => answer = isThere ? path : "");
            room.Child.WaitUntil(() => answer != null, "answer");
            return answer;
        }
        string saved = Fetch(room.Service.Address.TrimEnd('/') + "/samples/GWait_ShotDownGame/three.bgt?v=2");
        // The query is no part of the saved name.
        Assert.EndsWith("/bgt/three.bgt", saved);
        Assert.Contains("三个音", File.ReadAllText(saved));
        // This address leads to another port than the service's and shares only the path and file
        // name, so the answer has to come from the file saved before.
        Assert.Equal(saved, Fetch("http://127.0.0.1:1/samples/GWait_ShotDownGame/three.bgt"));
        // A last part of two dots would name the parent folder, so it has to be answered as not
        // there.
        Assert.Equal("", Fetch("http://127.0.0.1:1/.."));
    }

    [Fact]
    public void Sight_singing_reads_only_what_can_be_sung_and_leaving_is_reported()
    {
        room.Enter();
        Child child = room.Child;
        GameCatalog.Open(99, "高高低低");
        // This removes the game and makes a new one in the other mode, so it comes before the
        // first shot and before the callback is registered; a callback on the removed game would
        // not hear the new one.
        room.HostAs(LittleGameMode.AISingMusic, 99);
        Assert.Equal(["-2", "1", "7", "8", "10"], ShotDown.Row(child));
        ShotDown.Shoot(child, [-2, 1]);
        room.TakePicture("sight-singing");
        ShotDown.Shoot(child, [7, 8, 10, 1]);
        (int, int, int) left = default;
        // Registered only after the last shot, so what it records comes from leaving. Without a
        // report the tuple stays at zeros and the comparison fails.
        LittleGameBase.GetCurrGame(99).onResultCallback += (status, score, _, _, _, mode, _, _, _, _) => left = (status, score, mode);
        child.Tap("Canvas/Back");
        child.Wait(1);
        Assert.Equal((3, 1, 5), left);
        Assert.True(Classroom.MenuIsInFront);
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void The_rhythm_game_is_placed_like_a_resource_and_the_ear_picks_a_picture_up()
    {
        room.Enter();
        LittleGameAssetsTools.LoadAssetBundle(11);
        RhythmBirdGameLayer game = RhythmBirdGameLayer.Create(11);
        BITResource resource = new();
        game.Show(room.Child.Find("Canvas"), resource, default);
        room.Child.Wait(0.2f);
        Assert.True(game.isShowing());
        Assert.Equal(resource, game.GetBITResource());
        Assert.StartsWith("0/", room.Child.Read("ResuceText"));
        game.audioCallBack(1, 1, 0, 0, 0, 0);
        Assert.StartsWith("1/", room.Child.Read("ResuceText"));

        // The same audio callback that raised the count to 1 above leaves it at 0 once new data is
        // set and the animation played.
        game.setGameData(JsonReading.Parse("""[{ "material_data": [{ "bgt": "", "voice": "" }] }]"""));
        game.PlayAnima();
        game.audioCallBack(1, 1, 0, 0, 0, 0);
        Assert.StartsWith("0/", room.Child.Read("ResuceText"));
        game.Hidden();
        Assert.False(room.Child.Sees("ResuceText"));
        // Hiding leaves the object under the menu's canvas, and the menu stays open for later
        // tests.
        EngineObject.DestroyNow(game.GetGameObject());
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void What_a_host_asks_of_a_game_without_a_material_changes_nothing()
    {
        room.Enter();
        // Copies the game's prefab straight into the scene, without a host and without calling
        // setGameData.
        SceneObject Open(int type)
        {
            LittleGameAssetsTools.LoadAssetBundle(type);
            SceneObject made = EngineObject.Copy(LittleGameAssetsTools.Load<SceneObject>(LittleGameTypeList.gameType_gameInfoDic[type].templatePath));
            made.Active = true;
            room.Child.Wait(0.1f);
            return made;
        }

        SceneObject birds = Open(10), cards = Open(82);
        BirdGameLayer layer = birds.Get<BirdGameLayer>();
        layer.CreatePutBird();
        layer.Reset();
        layer.PutBirdGameOver();
        cards.GetInChildren<MovePicturePlayGameLayer>(true).SetGamePlaySegment(0);
        // Gives errors that arise only in a later frame time to reach the list of faults before
        // the objects are gone.
        room.Child.Wait(0.1f);
        EngineObject.DestroyNow(birds);
        EngineObject.DestroyNow(cards);
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_long_row_of_birds_stays_on_the_screen()
    {
        room.Enter();
        // Replace does nothing when its text is missing. If the sample no longer says 5 beats, the
        // count of 14 birds below fails instead of the test passing on a short row.
        string sample = File.ReadAllText(GameCatalog.Find(119).File)
            .Replace("\"current_show_beat_count\": 5", "\"current_show_beat_count\": 14")
            .Replace("GWait_RescueBirdGame/wires", "GRhythm_MNModeSingLayer/morning").Replace("${base}", room.Service.Address);
        GameCatalog.Open(119, null, new Dictionary<string, object> { ["jsonData"] = sample });
        room.Child.Wait(6);
        List<SceneObject> birds = room.Child.Find("Birds").getChildren();
        Assert.Equal(14, birds.Count);
        // The middle of a bird has to keep 60 pixels from either edge, which leaves room for its
        // width.
        Assert.All(birds, bird => Assert.InRange(Child.PlaceOf(bird).x, 60, Platform.ScreenWidth - 60));
        CSceneManager.BackScene();
        room.Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Theory]
    [InlineData(2, 1)]
    [InlineData(10, 2)]
    public void A_script_prompts_a_group_once_and_a_bird_to_place_each_time(int type, int sounds)
    {
        room.Enter();
        GameCatalog.Open(type);
        room.Child.WaitUntil(() => BirdGameLayer.birdInstance is { IsRunning: true }, "birds");
        // The game is paused and given three seconds, so that its own playing is not taken for the
        // prompt.
        LittleGameBase.BranchPause(type);
        room.Child.Wait(3);
        var device = (ManualAudioDevice)AudioSystem.Device;
        int heard = 0;
        for (int i = 0; i < 2; i++)
        {
            // A fresh list starts the recording and null ends it. A peak above 0.01 counts as a
            // sound, and Max needs at least one sample, which the wait of 0.3 seconds has to
            // deliver.
            device.Heard = [];
            BirdGameLayer.birdInstance.TwoBirdGamePlayMidi();
            room.Child.Wait(0.3f);
            if (device.Heard.Max() > 0.01f) heard++;
            device.Heard = null;
            // Lets the first prompt die away, or its rest would be heard in the second round. Type
            // 2 has to stay silent there, type 10 has to sound again.
            room.Child.Wait(6);
        }
        Assert.Equal(sounds, heard);
        room.Leave();
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_host_may_ask_for_the_next_bird_at_any_time()
    {
        room.Enter();
        GameCatalog.Open(10);
        Child child = room.Child;
        child.WaitUntil(() => SceneObject.FindComponent<PutBirdGameTouch>() is { IsOpen: true }, "first question");
        BirdGameLayer game = BirdGameLayer.birdInstance;

        // In the middle of the praise.
        SceneObject bird = child.Find("ccNode-1/imageNode");
        // Keeps the bird's x and takes only the height of the line, so it is carried straight up
        // or down.
        child.Drag(bird, new Vector2(Child.PlaceOf(bird).x, Child.PlaceOf(child.Find("lineNode0")).y));
        game.CreatePutBird();
        child.WaitUntil(() => SceneObject.FindComponent<PutBirdGameTouch>().IsOpen, "second question");

        // While the child carries it.
        Vector2 place = Child.PlaceOf(child.Find("ccNode-1/imageNode"));
        // The touches are fed by hand because Child.Drag completes the whole gesture in one call.
        // Here the next bird is asked for after the finger has moved 30 and before it reaches 60.
        foreach (int way in (int[])[0, 30, 60, 90])
        {
            if (way == 60) game.CreatePutBird();
            Touches.Feed(0, place + new Vector2(0, way), way == 0 ? TouchPhase.Began : TouchPhase.Moved);
            child.Wait(0.1f);
        }
        Touches.Feed(0, place, TouchPhase.Ended);
        child.Wait(6);
        CSceneManager.BackScene();
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void The_rhythm_score_can_be_moved_by_hand_during_a_pause()
    {
        room.Enter();
        Child child = room.Child;
        GameCatalog.Open(11);
        // Called for its waiting: the text on the screen shows that the game is there before its
        // static instance is read.
        child.Find("ResuceText");
        RhythmBirdGameLayer game = RhythmBirdGameLayer.instance;
        var strip = child.Find("mnPractice/mnLayer").Get<com.quorble.MusicalNotation.MusicalNotationGameLayer>();
        // The music has to be past 3 first, so that a result between -1 and 1 can only come from
        // dragging the handle back.
        child.WaitUntil(() => strip.CurPlayTime > 3, "music");
        Assert.False(child.Sees("Scrollbar Horizontal"));
        game.Pause();
        child.Wait(0.1f);
        room.TakePicture("paused runner");
        SceneObject handle = child.Find("Scrollbar Horizontal/Handle");
        child.Drag(handle, Child.PlaceOf(handle) - new Vector2(200, 0));
        Assert.InRange(strip.CurPlayTime, -1, 1);
        child.Tap("Canvas/Back");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        CSceneManager.Open("RhythmScene");
        child.Wait(0.5f);
        Assert.NotNull(SceneObject.FindComponent<RhythmScene>());
        CSceneManager.BackScene();
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void Birds_sing_as_they_pass_and_the_runner_stumbles_over_what_he_does_not_strike()
    {
        room.Enter();
        Child child = room.Child;
        CSceneManager.Open("BirdModesScene");
        child.WaitUntil(() => child.Look("ccNode-1/imageNode") is { } bird
            && bird.getSprite() == BGSpriteSet.Instance.songBird, "singing bird");
        room.TakePicture("voice mode");
        child.Tap("RhythmMode");
        // A tilt of the body between 10 and 30 degrees is taken as the stumble.
        child.WaitUntil(() => child.Find("Runs/Body").Transform.LocalEulerAngles.z is > 10 and < 30, "stumble");
        room.TakePicture("rhythm mode");
        // The flag belongs to the whole program. The finally block restores it and releases the
        // key even when the strike does not come, so later tests do not run in debug mode.
        bool wasDebug = AppConfig.isDebug;
        try
        {
            AppConfig.isDebug = true;
            Keys.Feed("S", true);
            child.WaitUntil(() => child.Look("StarEffect") is { } star && Tween.Running(star.Transform), "strike", 5);
        }
        finally
        {
            AppConfig.isDebug = wasDebug;
            Keys.Feed("S", false);
        }
        child.Tap("Request");
        child.WaitUntil(() => child.Read("Count/Value") == "0/4", "the service's score");
        CSceneManager.BackScene();
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }
}
