using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using CSNotation;
using SampleService;
using CSAdapter;
using StageEngine;
using StgUtils;
using Tests.Recording;
using Xunit;

namespace Games;

/// <summary>What the guitar games do beside a plain round: recordings, a live class and the pause menu.</summary>
[Collection("stage")]
public sealed class GuitarGameTests(Classroom room) : RecordingRoom(room)
{
    const string Consent = "RecordTipPanel/View/Right", Main = "btns/Btn_SubmitB", Retake = "btns/Btn_ReplayL";

    static FishStrip Strip => CursorFishGame.Strip;

    /// <summary>A card whose material has one text in place of another.</summary>
    void OpenChanged(int type, string card, string old, string changed)
    {
        Enter();
        string text = File.ReadAllText(GameCatalog.Find(type, card).File).Replace("${base}", CommParameterAdapter.LocalService);
        Assert.Contains(old, text);
        Assert.True(GameCatalog.Open(type, card, new Dictionary<string, object> { ["jsonData"] = text.Replace(old, changed) }));
    }

    void SkipToTheEnd()
    {
        Child.WaitUntil(() => Strip != null && Strip.isRun, "running strip");
        Strip.Pause();
        Strip.SliderController(0.97f);
        Strip.Play();
    }

    [Fact]
    public void The_fish_counts_a_short_last_note_that_nobody_plays()
    {
        OpenChanged(47, "小鱼吃音符", "xiaoxingxingTab", "tabSigns");
        Child.WaitUntil(() => Strip != null && Strip.isRun, "running strip");
        var strip = (CourseFishGameLayer)Strip;
        int graded = 0;
        strip.onStaveGameOverEvent.Add(score => graded = score.involveCount);
        WaitFor(ResultPanel);
        Assert.Equal(strip._curGameScore.involveCount, graded);
        // All but the muted one.
        Assert.Equal(23, graded);
        Leave();
    }

    [Fact]
    public void The_show_is_recorded_anew_without_a_second_question()
    {
        Open(139, "录下吉他秀");
        Press(Consent);
        SkipToTheEnd();
        Room.TakePicture("show recorded");
        WaitFor(Retake);
        string first = Assert.Single(Films);
        Press(Retake);
        SkipToTheEnd();
        WaitFor(Main);
        Assert.NotEqual(first, Assert.Single(Films));
        Press(Main);
        WaitFor(ResultPanel);
        Assert.Empty(Room.Journal.For("upload_token"));
        Leave();
        Assert.Empty(Films);
        Assert.Single(Directory.GetFiles(AlbumFolder));
    }

    [Fact]
    public void A_script_can_show_the_child_on_the_stage_share_and_end_the_show()
    {
        Open(139, "吉他舞台秀");
        Child.WaitUntil(() => Strip != null && Strip.isRun, "running strip");
        var show = SceneObject.FindComponent<GRhythm_GuitarMusicGame>();
        show.createVideoProcess();
        Room.TakePicture("show with camera");
        Assert.NotNull(Child.Find("PreviewVideoParent").GetInChildren<RawImage>().Texture);
        int closed = 0;
        show.OpenSharePanel(() => closed++);
        Child.Wait(0.5f);
        Press("ShareWXPanel/View/Left");
        Assert.Equal(1, closed);
        show.OnGameOverEvent();
        SkipToTheEnd();
        WaitFor(ResultPanel);
        Leave();
    }

    [Fact]
    public void A_filmed_show_that_a_script_ends_keeps_its_film_and_has_one_result()
    {
        Open(139, "录下吉他秀");
        Press(Consent);
        Child.WaitUntil(() => Strip != null && Strip.isRun, "running strip");
        Child.Wait(2);
        SceneObject.FindComponent<GRhythm_GuitarMusicGame>().OnGameOverEvent();
        WaitFor(Main);
        Room.TakePicture("show ended early");
        Assert.Single(Films);
        Press(Main);
        WaitFor(ResultPanel);
        SkipToTheEnd();
        Child.Wait(10);
        Assert.Single(Room.Journal.For(ResultCall));
        Leave();
    }

    [Fact]
    public void An_egg_keeps_its_shell_where_its_picture_is_missing_or_broken()
    {
        Image egg = StgUI_NewUtils.GetNewUI<Image>(NewView().Transform, "Egg");
        Sprite shell = egg.Sprite = new Sprite(new Texture(2, 2), new Rect(0, 0, 2, 2), Vector2.zero);
        string file = Platform.DataFolder + "/egg.png";
        File.Delete(file);
        GRhythm_ChordEggWaterfall.LoadTex(file, egg);
        File.WriteAllText(file, "no picture");
        GRhythm_ChordEggWaterfall.LoadTex(file, egg);
        Assert.Same(shell, egg.Sprite);
        CTexture2D.SaveTexture(new Texture(8, 4), file);
        GRhythm_ChordEggWaterfall.LoadTex(file, egg);
        Assert.Equal(new Vector2(8, 4), egg.Sprite.Pixels.Size);
    }

    [Fact]
    public void Fishing_homework_is_played_again_and_a_recorded_failure_earns_a_star()
    {
        OpenChanged(140, "捕鱼交作业", "\"countdown\": \"60\"", "\"countdown\": \"2\"");
        Press(Consent);
        WaitFor(Retake);
        Press(Retake);
        Child.WaitUntil(() => Child.Read("CountDown/Text") == "00:01", "second round");
        WaitFor(Main);
        Press(Main);
        WaitFor(ResultPanel);
        JournalEntry token = Assert.Single(Room.Journal.For("play_score_upload_token"));
        Assert.Equal("14002 3 1 140", $"{token["score_id"]} {token["score_type"]} {token["is_homework"]} {token["video_type"]}");
        Assert.Equal("14002", Assert.Single(Room.Journal.For("job_submit"))["material_id"]);
        Assert.Equal("1", Classroom.Posted("getStar"));
        Leave();
    }

    [Fact]
    public void A_special_user_ends_the_fishing_homework_without_an_upload()
    {
        OpenChanged(140, "捕鱼交作业", "\"countdown\": \"60\"", "\"countdown\": \"2\"");
        LuaManager.Instance.GetLuaEnv().DoString("Global.isSpecialLessonOrUser = true");
        try
        {
            Press(Consent);
            WaitFor(Main);
            Press(Main);
            WaitFor(ResultPanel);
        }
        finally { LuaManager.Instance.GetLuaEnv().DoString("Global.isSpecialLessonOrUser = false"); }
        Assert.Empty(Room.Journal.For("upload_token"));
        Leave();
    }

    [Theory]
    [InlineData(47, "小鱼交作业")]
    [InlineData(139, "录下吉他秀")]
    public void A_film_that_is_lost_does_not_cost_the_result(int type, string card)
    {
        Open(type, card);
        Press(Consent);
        SkipToTheEnd();
        var recorder = SceneObject.FindComponent<PerformanceRecorder>();
        Child.WaitUntil(() => recorder.IsResultOpen, "end of the round");
        Child.Wait(0.5f);
        Room.TakePicture("film awaited " + type);
        Child.WaitUntil(() => recorder.Take.Exists, "film", 60);
        recorder.Take.Delete();
        WaitFor(ResultPanel);
        Leave();
    }

    /// <param name="shown">What the answered object reads once the chord was heard; null when it only appears then.</param>
    [Theory]
    [InlineData(53, null, "3 0 0 0", "FishTank/Score", "1")]
    [InlineData(48, "保卫家园", "x x 0 x", "bullets_0", null)]
    public void A_tuner_in_the_pause_gives_the_ear_back(int type, string card, string chord, string answered, string shown)
    {
        Open(type, card);
        Child.WaitUntil(() => SceneObject.FindComponent<LittleGameBase>() is { IsRunning: true }, "game");
        var game = SceneObject.FindComponent<LittleGameBase>();
        Child.Wait(3);
        Child.TuneInThePause(game);
        bool IsHeard() => shown == null ? Child.Sees(answered) : Child.Read(answered) == shown;
        for (int tries = 0; tries < 12 && !IsHeard(); tries++)
        {
            Child.Strum(chord);
            Child.Wait(1);
        }
        Assert.True(IsHeard());
        Leave();
    }

    [Fact]
    public void Fishing_asks_for_no_chord_that_is_only_named()
    {
        Open(140, "吉他捕鱼");
        Child.WaitUntil(() => SceneObject.FindComponent<LittleGameBase>() is { IsRunning: true }, "game");
        var game = SceneObject.FindComponent<LittleGameBase>();
        JsonNode material = JsonNode.Parse(game.jsonDataStr)["game_group"];
        material["game_data"][0]["material_data"][0]["bgt"] = OtherScore.Fetched(
            """@Stave{\tune 64,59,55,50,45,40} @M{\time 4/4 \tempo 80 \key C}, `2 2 `,1:3 1:0; @C "G Am:0,1,2,2,0,x" """);
        game.InitData(material);
        Assert.Equal("Am", Child.Read("ChordTextBG/Text"));
        Leave();
    }

    [Fact]
    public void Fishing_in_a_live_class_has_no_time_limit()
    {
        OpenChanged(53, null, "\"countdown\": \"60\"", "\"countdown\": \"2\"");
        Child.Find("CountDown/Text");
        var game = SceneObject.FindComponent<GWait_FishingGame>();
        game.setInLiveMode(1);
        game.isMiniGame = true;
        game.RestartClick();
        Child.Wait(5);
        Assert.DoesNotContain(game.Object.GetAllInChildren<Text>(), text => text.Value.Contains(':'));
        Assert.Single(Room.Journal.For(ResultCall));
        Child.GoOn();
        Child.Wait(5);
        Assert.Single(Room.Journal.For(ResultCall));
        Leave();
    }

    [Fact]
    public void The_strum_game_listens_again_after_its_tuner_and_without_accompaniment()
    {
        Open(117, null);
        Press("PlayCtrl");
        Press("MusicClose");
        Press("Tuner");
        Child.Wait(0.5f);
        Room.TakePicture("strum tuner");
        Press("PelloranTunerScene(Clone)/Back");
        Child.Find("MusicOpen");
        Press("PlayCtrl");
        var game = SceneObject.FindComponent<GRhythm_GuitarVerbGame>();
        GuitarMusicGame.StrumAlong(Child, "01023x 01023x 01023x:2 01220x", () => game.PlayTime);
        Child.Wait(0.5f);
        Assert.Equal("40", Child.Read("Mark"));
        Leave();
    }

    [Fact]
    public void Five_guitar_chords_are_heard_under_a_capo()
    {
        string[] shapes = ["0 1 0 2 3 x", "0 1 2 2 0 x", "1 3 2 0 x x", "3 0 0 0 2 3", "0 0 0 2 2 0"];
        string chords = string.Join(',', shapes.Zip(["C", "Am", "Dm", "G", "Em"], (frets, name) =>
            $$"""{"name": "{{name}}", "frets": [{{frets.Replace("x", "-1").Replace(' ', ',')}}], "fingers": [0, 0, 0, 0, 0, 0]}"""));
        Open(127, null);
        Child.Find("countTimeMask");
        var practice = SceneObject.FindComponent<ChordPracticeRhythm>();
        practice.Init($$"""{"chords": [{{chords}}], "tune_arr": [64, 59, 55, 50, 45, 40], "capo": 2, "show_chord": true, "numerator": 2, "tap_tempo": 100}""");
        practice.BranchPlay();
        foreach ((int i, string shape) in shapes.Index())
        {
            Child.WaitUntil(() => practice.currTime >= (i + 1) * 1.2f - 0.02f, "first beat");
            if (i == 2) Room.TakePicture("capo");
            // The last one is played as if there were no capo.
            Child.Strum(i == 4 ? shape : string.Join(' ', shape.Split(' ').Select(fret => fret == "x" ? fret : $"{int.Parse(fret) + 2}")));
        }
        Child.Find("PracticeResultPanel");
        Child.Wait(2.2f);
        Room.TakePicture("five chords");
        Assert.Equal("80%", Child.Read("percent"));
        Assert.True(Child.Sees("downtip") && !Child.Sees("buttom/right"));
        Leave();
    }
}
