using com.quorble.Tuner;
using CSAppScripts;
using StageEngine;
using StgComm;
using StgUtils;
using Tests.Music;
using Xunit;

namespace Tests.Tuners;

public sealed partial class TunerTests
{
    static readonly double[] ukulele = [440, 329.63, 261.63, 392];

    TunerKey Key(int number) => child.Find("StringName" + number).Get<TunerKey>();

    SceneObject ButtonSaying(string label, string panel = "LessonCompleteNewPanel2") =>
        child.Find(panel).GetAllInChildren<Text>().First(text => text.Value == label).Transform.Parent.Object;

    void Tune(TunerView tuner, Instrument instrument, double hertz, int number, double seconds = 2)
    {
        Microphone.Microphone = null;
        child.WaitUntil(() => tuner.isDoTunering && !child.Sees("match_flag"), "an open ear");
        Pluck(instrument, hertz, seconds);
        child.WaitUntil(() => child.Sees("match_flag") || !tuner.isDoTunering, "a reading", 2);
        // A string is a little sharp as it is plucked, which may earn a word first.
        if (!child.Sees("match_flag"))
        {
            Microphone.Microphone = null;
            child.WaitUntil(() => tuner.isDoTunering, "the end of the word");
            Pluck(instrument, hertz, seconds);
        }
        child.WaitUntil(() => child.Sees("match_flag") && Key(number).getIsSelected(), $"string {number} in tune", 2);
    }

    /// <summary>What the small tuner's digits say.</summary>
    string Number => string.Concat(child.Find("offsetObj").GetAllInChildren<Image>()
        .Select(digit => "0123456789".First(c => CCStaveSpriteSet.Instance.getChordNameSprite($"{c}") == digit.Sprite)));

    T Shown<T>() where T : TunerView
    {
        child.WaitUntil(() => SceneObject.FindComponent<T>() is { isDoTunering: true }, typeof(T).Name, 20);
        return SceneObject.FindComponent<T>();
    }

    [Fact]
    public void A_lesson_replays_its_teacher_and_has_three_instruments_tuned()
    {
        room.Enter();
        child = room.Child;
        VideoPlayer.BlankLength = path => path.Contains("guide") ? 5 : 26;
        LessonCatalog.Open("12");
        child.WaitUntil(() => child.Sees("offsetObj") && Number == "8", "the teacher's second reading", 20);
        room.TakePicture("lesson 1 replay");
        child.WaitUntil(() => Key(1).getIsSelected(), "the teacher's string");

        TunerLand land = Shown<TunerLandGuitar>();
        room.Journal.Clear();
        child.Wait(2);
        child.Tap("StringName5");
        Assert.True(Key(2).isCheck && !Key(5).isCheck && !child.Sees("ToggleSwitch"));
        Pluck(Instrument.Guitar, 238);
        child.WaitUntil(() => child.Read("offsetObj").StartsWith('-'), "a low string", 2);
        child.Wait(0.3f);
        room.TakePicture("lesson 2 guitar");
        Tune(land, Instrument.Guitar, 246.94, 2);
        // It rings on while the guide praises it and goes to the next one.
        Tune(land, Instrument.Guitar, 246.94, 2, seconds: 8);
        child.WaitUntil(() => Key(1).isCheck, "the first string");
        child.Wait(3);
        Assert.True(Key(1).isCheck);
        Tune(land, Instrument.Guitar, 329.63, 1);
        child.Wait(4);
        room.TakePicture("lesson 2 coins");
        child.Tap(ButtonSaying("继续学习"));
        child.Find("leftNode/nextNode/Button");
        Assert.Single(room.Journal.For("students/play_score/"));
        child.WaitUntil(() => !land.isShowing(), "the film");

        var video = child.Find("tunerVideoDisplayUI").Get<MediaPlayer>();
        child.WaitUntil(() => video.IsPlaying && video.CurrentTimeMs > 1000, "the guide's video");
        room.TakePicture("lesson 3 video");
        var player = SceneObject.FindComponent<CSGames.LessonPlayer>();
        player.doPause();
        double place = video.CurrentTimeMs;
        child.Wait(10);
        Assert.Equal((place, false), (video.CurrentTimeMs, SceneObject.FindComponent<TunerLand>().isDoTunering));
        player.doPlay();
        Assert.False(SceneObject.FindComponent<TunerLand>().isDoTunering);
        Shown<TunerLand>();
        Pluck(Instrument.Ukulele, 380);
        child.WaitUntil(() => child.Read("offsetObj").StartsWith('-'), "a low string", 2);
        for (int i = 3; i >= 0; i--)
        {
            child.WaitUntil(() => Key(i + 1).isCheck, $"string {i + 1}");
            child.Wait(0.8f);
            // The highest string fades soonest.
            Tune(land, Instrument.Ukulele, ukulele[i], i + 1, seconds: i == 0 ? 0.1 : 2);
        }
        child.Tap("BranchTimelineLayer/nextNode/Button");

        KalimbaTuner kalimba = Shown<KalimbaTuner>();
        for (int i = 0; i < 3; i++) Tune(kalimba, Instrument.Ukulele, Kalimba.defaultRule[i].fre, i + 1);
        child.Wait(0.5f);
        room.TakePicture("lesson 4 kalimba");
        Microphone.Microphone = null;
        child.Tap(ButtonSaying("确定", "DialogPanel"));
        child.Wait(0.5f);
        room.TakePicture("lesson 5 skipped");
        child.WaitUntil(() => !kalimba.isShowing(), "the film");
        room.FinishLesson("12");
        VideoPlayer.BlankLength = null;
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Coins_that_come_when_the_tuner_was_left_show_no_panel(bool isLeft)
    {
        Open("TunerLayer", "");
        var screen = SceneObject.FindComponent<GuitarTuner>();
        IntegralDataHandle coins = new() { place = screen.Transform };
        child.Cover(screen, meanwhile: () =>
        {
            coins.PostToServer(() => { }, "4", false);
            if (isLeft) coins.Leave();
        });
        child.Wait(1);
        Assert.Equal(!isLeft, child.Sees("LessonCompleteNewPanel2"));
    }

    [Fact]
    public void The_workbench_shows_typed_and_handed_readings_and_changes_the_instrument()
    {
        Open("TunerLayer", "");
        var tuner = SceneObject.FindComponent<GuitarTuner>();
        List<string> reports = [];
        tuner.registerTunerDataCallback((_, _, index, off, realIndex, name, mode) =>
            reports.Add($"{index} {off} {realIndex} {name} {mode}"));
        child.Tap("BtnStart");
        child.Tap("test");
        Assert.Equal("114", Number);
        child.Tap("switch");
        child.Tap("switch");
        tuner.setTunerData(new PracticeTunerData { index = 2, fre = 250 });
        Assert.True(Key(3).isCheck && Number == "11" && !child.Sees("StringName5"));
        room.TakePicture("workbench");
        // A lesson that was moved on shows what its teacher had played until then.
        BITEventData_TunerData[] readings =
            [new() { time = 100, fre = 261.6f }, new() { time = 100, fre = 258 }, new() { time = 100, fre = 300 }];
        tuner.PlaybackData(new BITEvent { obj = new BITEvent_TunerData { children = readings } }, 250, false);
        Assert.True(Key(3).getIsSelected());
        Assert.Equal("3", Number);
        tuner.setAutoMode(false, 9);
        child.Tap("test");
        Assert.Equal(["-1 114 0 e 0", "9 -9999 9 9 0"], reports);
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_video_answers_a_low_tine_and_leads_on_until_the_kalimba_is_tuned()
    {
        Open("KalimbaTunerScene", "");
        VideoPlayer.BlankLength = _ => 30;
        SceneObject screen = SceneObject.FindComponent<KalimbaTunerScene>().Object;
        var video = screen.Add<MediaPlayer>();
        int[] starts = [.. Enumerable.Range(0, 14).Select(tip => tip * 2000)], lengths = [.. Enumerable.Repeat(1500, 14)];
        string film = Platform.PackagedFolder + "/lessons/12/guide.mp4";
        var data = new TunerData
        {
            type = 2,
            guideType = 1,
            videoArr = [film, film],
            offArr = [starts, starts],
            durArr = [lengths, lengths],
        };
        KalimbaTuner kalimba = KalimbaTuner.Create();
        int successes = 0;
        kalimba.setSuccessCallback(() => successes++);
        kalimba.setMediaPlayer(video);
        kalimba.Show(screen, new BITResource { id = 1, data = data }, BITShowMode.BITShowMode_Branch);
        kalimba.setPracticeRuleArr([1, 1, .. new int[15]]);
        kalimba.playVideoGuide();
        void Sees(TuneTipsState tip)
        {
            child.WaitUntil(() => video.IsPlaying && (int)(video.CurrentTimeMs / 2000) == (int)tip, $"{tip}");
            child.WaitUntil(() => !video.IsPlaying, "the end of the tip");
        }
        Sees(TuneTipsState.BeginTune);
        kalimba.testChange(290);
        Sees(TuneTipsState.Lower);
        kalimba.testChange(293.6f);
        Sees(TuneTipsState.Correct);
        Sees(TuneTipsState.BeginTune);
        kalimba.testChange(261.6f);
        Sees(TuneTipsState.Correct);
        child.Wait(1);
        VideoPlayer.BlankLength = null;
        Assert.Equal(1, successes);
    }

    [Fact]
    public void A_kalimba_speaks_at_the_fifth_miss_from_the_lessons_own_copy()
    {
        Open("KalimbaTunerScene", "");
        const string Nowhere = "http://127.0.0.1:1/low.mp3";
        string copy = LessonUtil.URLtoLessonPath(Nowhere, false);
        Directory.CreateDirectory(Path.GetDirectoryName(copy));
        File.Copy(Directory.GetFiles(Platform.PackagedFolder + "/lessons/12", "low*").Single(), copy, true);
        KalimbaTuner kalimba = KalimbaTuner.Create();
        var resource = new BITResource { id = 1, data = new TunerData { type = 2, voiceArr = ["", Nowhere, ""] } };
        kalimba.Show(SceneObject.FindComponent<KalimbaTunerScene>().Object, resource, BITShowMode.BITShowMode_Branch);
        for (int miss = 1; miss <= 5; miss++)
        {
            kalimba.testChange(290);
            child.Wait(0.3f);
            Assert.Equal(miss == 5, AudioManager.Instance.isPlaying);
        }
    }

    [Fact]
    public void Whoever_waits_for_a_clip_goes_on_though_another_has_cut_it_off()
    {
        Open("TunerLayer", "");
        var pool = new CAudioPool();
        pool.Init(SceneObject.FindComponent<TunerLayer>().Object);
        AudioClip clip = MainAssetsManager.Load<AudioClip>("Audios/ok");
        List<string> ended = [];
        pool.playAudio(clip, "word", 0, () => ended.Add("first"), false, -1);
        child.Wait(clip.Length / 2);
        pool.playAudio(clip, "word", 0, () => ended.Add("second"), false, -1);
        child.Wait(clip.Length * 0.75f);
        Assert.Equal(["first"], ended);
        child.Wait(clip.Length / 2);
        Assert.Equal(["first", "second"], ended);
    }

    [Fact]
    public void The_small_tuner_obeys_a_teachers_bar()
    {
        Open("TunerLayer", "");
        GuitarTuner tuner = GuitarTuner.Create();
        tuner.Show(SceneObject.FindComponent<TunerLayer>().Object, new BITResource { id = 1, data = new TunerData() },
            BITShowMode.BITShowMode_Master);
        List<string> told = [];
        ItemOperate bar = ItemOperate.Create();
        tuner.registerOpreateCallback(null, bar, _ => told.Add("removed"), (_, kind, mode) => told.Add($"{(int)kind} {mode}"));
        child.Wait(0.1f);
        child.Tap(bar.recognizeObj);
        child.Tap(bar.removeObj);
        Assert.Equal(["5 2", "removed"], told);
        Assert.False(tuner.isShowing());
    }

    [Fact]
    public void Six_strings_move_the_track_to_the_left_and_an_institution_keeps_the_usual_letters()
    {
        Open("ORGMobileTunerScene", "guitar");
        Appersion edition = ApplicationData.Instance.appType;
        ApplicationData.Instance.appType = Appersion.InstitutionEdition;
        try
        {
            TunerLand land = TunerLand.Create();
            var lower = new TunerData { tunerInfo = TunerScene.getSpecialTunerInfo(TunerScene.DefaultGuitarTunerJson)[1] };
            land.Show(SceneObject.FindComponent<TunerScene>().Object, new BITResource { id = 1, data = lower },
                BITShowMode.BITShowMode_Branch);
            land.testChange(100);
            child.Wait(0.1f);
            room.TakePicture("six strings");
            Assert.Equal(-385, land.Object.getChildByName("Gauge").Rect.AnchoredPosition.x);
            Assert.DoesNotContain(land.Object.GetAllInChildren<Image>(), image => image.Object.Name == "name1");
            Assert.Equal("eb", land.Object.GetInChildren<StringButton>().getStringName());
            Assert.Equal(lower.tunerInfo.name, child.Read("TextTitle"));
            land.Show(land.Transform.Parent.Object, new BITResource { id = 2, data = new TunerData() }, BITShowMode.BITShowMode_Branch);
            Assert.Equal("调一调弦", child.Read("TextTitle"));
        }
        finally
        {
            ApplicationData.Instance.appType = edition;
        }
    }

    [Fact]
    public void A_connected_ukulele_lights_the_chosen_string_until_it_is_let_go()
    {
        Open("ORGMobileTunerScene", "ukulele");
        Devices.MadeUkulele instrument = new();
        BLEHelper link = BLEHelper.instance;
        link.onDeviceDiscoved += link.ConnectToDevice;
        link.StartScan();
        child.WaitUntil(() => link.isConnected, "the instrument");
        link.onDeviceDiscoved -= link.ConnectToDevice;
        byte[] After(Action change)
        {
            change();
            child.Wait(0.5f);
            return instrument.Frames[^1];
        }
        try
        {
            byte[] lit = After(() => link.TurnOnLight(4, 1)), dark = After(() => link.TurnAllLight(false));
            Assert.NotEqual(lit, dark);
            Assert.Equal(lit, After(() => child.Tap("StringName2")));
            Assert.Equal(dark, After(() => child.Tap("StringName2")));
        }
        finally
        {
            link.DisconnectAll();
        }
    }

    [Theory]
    [InlineData(0, 1)]
    [InlineData(3, 2)]
    public void Only_the_lessons_own_voice_leads_on_from_a_string_that_the_child_has_chosen(int voices, int next)
    {
        Open("ORGMobileTunerScene", "ukulele");
        TunerLand land = TunerLand.Create();
        var resource = new BITResource { id = 1, data = new TunerData { type = 1, voiceArr = [.. Enumerable.Repeat("", voices)] } };
        land.Show(SceneObject.FindComponent<TunerScene>().Object, resource, BITShowMode.BITShowMode_Branch);
        land.playInClassAudioGuide(TunerLand.GUIDE_DEFLAUT);
        land.Object.GetAllInChildren<StringButton>().First(name => name.index == 1).OnClick();
        for (int reading = 0; reading < 2; reading++)
        {
            land.testChange(329.6f);
            child.Wait(3);
        }
        child.Wait(2);
        Assert.Equal(next, land.currentIndex);
    }

    [Theory]
    [InlineData(TunerLand.GUIDE_NO_AUDIO)]
    [InlineData(TunerLand.GUIDE_IN_Class_AUDIO)]
    public void In_class_one_reading_in_tune_leads_to_the_next_string(int mode)
    {
        Open("ORGMobileTunerScene", "ukulele");
        TunerLand land = TunerLand.Create();
        var resource = new BITResource { id = 1, data = new TunerData { type = 1 } };
        land.Show(SceneObject.FindComponent<TunerScene>().Object, resource, BITShowMode.BITShowMode_Branch);
        List<int> reported = [];
        land.registerTunerDataCallback((_, _, _, _, realIndex, _, _) => reported.Add(realIndex));
        land.playInClassAudioGuide(mode);
        for (int i = 3; i >= 0; i--)
        {
            land.testChange((float)ukulele[i]);
            child.Wait(2.2f);
        }
        Assert.Equal([3, 2, 1, 0], reported);
        Assert.True(land.checkTunerSuccess());

        land.clearButtonsStatus();
        land.setAutoMode(true);
        BITEventData_TunerData[] readings = [new() { fre = 440 }, new() { time = 500, fre = 380 }, new() { time = 500, fre = 392 }];
        land.PlaybackData(new BITEvent { absoluteTime = 1000, obj = new BITEvent_TunerData { children = readings } }, 1700, false);
        Assert.Equal(["a"], land.Object.GetAllInChildren<StringButton>()
            .Where(key => key.getIsSelected()).Select(key => key.getStringName()));
    }
}
