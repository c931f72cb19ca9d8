/*
 * Goes through the settings rows and device checks with made-up hardware: a ManualAudioDevice for
 * sound, a MadeHost for answers of the phone, a Place for the position and a MadeUkulele. A test
 * sets these up, taps through the panels and moves the stage's time forward by hand. Audio results
 * come from another thread, so the sound tests poll and call AudioSystem.Pump until the result has
 * arrived. Dispose takes the audio device out again, since AudioSystem is static and outlives the
 * app run.
 */
using AppScripts;
using com.quorble.Audio;
using CSAppScripts;
using Devices;
using MusicEngine.Audio;
using StageEngine;
using StgComm;
using StgUtils;
using Tests.Devices;
using Xunit;

namespace Tests.App;

[Collection("stage")]
public sealed class SettingsTests : IDisposable
{
    readonly AppRun app = new();

    public void Dispose()
    {
        app.Dispose();
        AudioSystem.Use(null);
    }

    void Open(string row)
    {
        // A trial account may still be on its way, and the menu is drawn anew when it arrives.
        app.Frames(5);
        app.Tap("Settings");
        app.Tap(row);
    }

    /// <summary>
    /// Waits like WaitFor, but moves the sound card along with the stage, in steps of 0.1 seconds.
    /// After 100 steps, ten seconds of stage time, it gives up.
    /// </summary>
    void Listen(ManualAudioDevice card, string until)
    {
        for (int tenths = 0; !AppRun.Shows(until); tenths++)
        {
            Assert.True(tenths < 100, $"'{until}' never came.");
            app.World.Stage.Run(0.1, card);
        }
    }

    [Fact]
    public void Eye_protection_covers_each_screen_once_lets_taps_through_and_is_remembered()
    {
        static int Veils() => SceneObject.FindComponents<SafeEyeCanvas>().Count;
        app.ToMenu().Tap("先玩一玩");
        Open("护眼模式");
        // The tap has already switched the veil on; turning it on a second time must not add
        // another.
        SafeEyeUtil.Instance.turnOn();
        Assert.Equal(1, Veils());

        app.Restart();
        StartAdvertPanel.CloseOpenState(false);
        app.ToMenu().Tap(GameCatalog.All[0].Name);
        app.World.Until(() => CSceneManager.GetCurrentScene().Name == "HomeWorkScene");
        // The setting survived the restart and reaches the game's scene, again with one veil.
        Assert.Equal(1, Veils());
        SafeEyeUtil.Instance.turnOff();
        Assert.Equal(0, Veils());
        CSceneManager.BackScene();
        // Going back must not bring the veil of the menu back either.
        Assert.Equal(0, Veils());
    }

    [Fact]
    public void The_sound_is_calibrated_once_it_is_loud_and_no_headset_is_in()
    {
        app.ToMenu().Tap("先玩一玩");
        var card = ManualAudioDevice.Install();
        // The microphone hears what the speaker played 0.18 seconds earlier, at a fifth of its
        // strength. Heard holds two channels in turn, so the frame number is doubled: at 1.18
        // seconds the sample is number Mixer.Rate * 2, the first channel at one second. Before
        // 0.18 seconds the index would be negative, hence the silence.
        card.Microphone = time => time < 0.18 ? 0 : card.Heard[(int)((time - 0.18) * Mixer.Rate) * 2] / 5;
        // 69 of 100 is just too quiet and the 70 set below is just enough, so the pair marks the
        // limit.
        MadeHost host = new() { ["getMaxVolume"] = 100, ["getCurrentVolume"] = 69 };
        Open("声音校准");
        Assert.True(AppRun.Shows("音量太小") && !AppRun.Shows("开始校准"));
        host["getCurrentVolume"] = 70;
        // A new volume in the host is not enough; the panel that is already open learns of it
        // through this callback.
        AndroidCallbackHelper.instance.volumeChangeFromJava("70");
        AndroidCallbackHelper.instance.headsetStatusCallFromJava("1");
        Assert.True(AppRun.Shows("取下耳机") && !AppRun.Shows("开始校准"));
        AndroidCallbackHelper.instance.headsetStatusCallFromJava("0");

        app.Tap("开始校准");
        app.World.Stage.Run(4, card);
        // The engine compares on a thread of its own.
        bool IsMeasured()
        {
            AudioSystem.Pump();
            app.Frames(1);
            return ApplicationData.Instance.android_audio_delay > 0;
        }
        // SpinUntil waits in real time, up to 30 seconds, because moving the stage's time forward
        // does not hurry the other thread.
        Assert.True(SpinWait.SpinUntil(IsMeasured, 30_000));
        Assert.Equal(0.18, ApplicationData.Instance.android_audio_delay, 0.011);
        app.WaitFor("毫秒");
        Assert.Equal(0, AudioProcess.AudioPtr);
    }

    [Fact]
    public void A_microphone_that_is_switched_off_is_told_after_one_try()
    {
        app.ToMenu().Tap("先玩一玩");
        // No Microphone function is set on this card, so it records silence.
        var card = ManualAudioDevice.Install();
        Open("声音校准");
        app.Tap("开始校准");
        app.World.Stage.Run(5, card);
        bool IsTold()
        {
            AudioSystem.Pump();
            // Each poll also moves the stage by 0.7 seconds, so that a panel that waits in stage
            // time can go on.
            app.World.Stage.Run(0.7f);
            return AppRun.Shows("一点声音也没有");
        }
        Assert.True(SpinWait.SpinUntil(IsTold, 30_000));
        Assert.Equal(1, AudioProcess.DelayTest.Tries);
        app.Tap("Close");
    }

    /// <summary>
    /// Results are fed straight to the callback, without sound. One failure is counted before the
    /// panel is closed and two after it is opened again, so the count must outlive the panel for
    /// the third result to be 无法修复.
    /// </summary>
    [Fact]
    public void A_delay_that_is_too_long_is_tried_again_twice_and_counted_once_each()
    {
        void Measure(string answer)
        {
            app.WaitFor("开始校准");
            app.Frames(2);
            AudioDelayTest.audioDelayCallBack(2.5f);
            app.WaitFor(answer);
            app.Tap("确定");
            app.Frames(30);
        }
        app.ToMenu().Tap("先玩一玩");
        PanelManager.ShowPanel("TestAudioDelayPanel");
        Measure("检查声音延迟为 2.5秒");
        app.WaitFor("开始校准");
        app.Tap("Close");
        Assert.Equal(1, AudioDelayTest.testFailCount);
        PanelManager.ShowPanel("TestAudioDelayPanel");
        Measure("检查声音延迟为 2.5秒");
        Measure("无法修复");
        Assert.False(PanelManager.PopPanel());
    }

    [Fact]
    public void The_exam_check_fails_a_silent_microphone_and_passes_after_a_second_try()
    {
        app.ToMenu().Tap("先玩一玩");
        var card = ManualAudioDevice.Install();
        MixerOutput.Attach(app.World.Stage.Loop);
        void Check(string start, string headline)
        {
            app.Tap(start);
            app.WaitFor("能看到自己吗");
            app.Tap("yes");
            Listen(card, "现在能否听见声音");
            // Forgets what was played so far, so that the sound found below comes from the next
            // half second.
            card.Heard.Clear();
            app.World.Stage.Run(0.5, card);
            Assert.Contains(card.Heard, sample => sample > 0.01f);
            app.Tap("能听见");
            app.WaitFor(headline);
        }
        Open("设备检测");
        // The first round has a silent card: the microphone is reported, while the camera,
        // confirmed with "yes", is not.
        Check("开始检测", "亲爱的家长");
        Assert.True(AppRun.Shows("请接好麦克风") && !AppRun.Shows("请接好摄像头"));
        MadeHost host = new();
        app.Tap("去设置");
        Assert.Contains(host.Calls, call => call.Method == "gotoPermissionSetting");

        // A tone of about 318 Hz (2000 / 2π) at a strength of 0.2 now stands for a working
        // microphone.
        card.Microphone = time => 0.2f * (float)Math.Sin(time * 2000);
        Check("重新检测", "恭喜您");
        app.Tap("完成检测");
        app.Tap("recordBtn");
        app.WaitFor("2秒");
        // The recording has started but the mark is not yet written; stopping it with pauseBtn
        // sets it to 1.
        Assert.False(Preferences.Has("ExamEnvironment__Test"));
        app.Tap("pauseBtn");
        Assert.Equal(1, Preferences.GetInt("ExamEnvironment__Test"));
        Assert.True(ScreenResolution.isPortrait && !AppRun.Shows("恭喜您"));
    }

    /// <summary>
    /// Reports a fixed position and is Running as soon as Start is called, so the test can check
    /// that the app calls Stop afterwards.
    /// </summary>
    sealed class Place(double latitude, double longitude) : ILocationService
    {
        public bool IsEnabledByUser => true;
        public LocationStatus Status { get; private set; }
        public LocationReading LastReading => new(latitude, longitude, 0, 0, 0, 0);
        public void Start() => Status = LocationStatus.Running;
        public void Stop() => Status = LocationStatus.Stopped;
    }

    /// <summary>
    /// With a key there is one lookup, and the city is posted with the position. Without a key no
    /// lookup is made, but the position is still posted, with an empty city: "31.5 ". A position of
    /// 0, 0 counts as no position, so nothing is looked up or posted even with a key.
    /// </summary>
    [Theory]
    [InlineData(31.5, "sample", "音符市", 1, "31.5 音符市")]
    [InlineData(31.5, "", "定位失败", 0, "31.5 ")]
    [InlineData(0, "sample", "定位失败", 0, "")]
    public void A_position_goes_to_the_map_service_only_with_a_key(double degrees, string key, string shown, int lookups, string posted)
    {
        app.SignedIn();
        HostDevices.Location = new Place(degrees, degrees);
        AppConfig.RegisterData("map_key", key);
        Open("所在地区");
        app.WaitFor(shown);
        app.Frames(2);
        Assert.Equal(LocationStatus.Stopped, HostDevices.Location.Status);
        Assert.Equal(lookups, app.Service.Journal.For("geocoder").Length);
        // The posts are joined into one text, so a second post would show up as a repeated entry.
        Assert.Equal(posted,
            string.Concat(app.Service.Journal.For("v1/location").Where(e => e.Method == "POST").Select(e => $"{e["lat"]} {e["city"]}")));
        Assert.DoesNotContain(app.World.Log, line => line.Contains("=sample")
            || line.Contains("\"sample\"") || line.Contains(UserHelper.Instance.TOKEN));
    }

    /// <summary>
    /// Marks its object as a running game. The disk warning holds back while such a component is
    /// active.
    /// </summary>
    sealed class Playing : Component, IInterruptible
    {
        public void Interrupt() { }
    }

    [Fact]
    public void Little_room_on_the_disk_is_told_once_and_never_over_a_game()
    {
        MadeHost host = new() { ["getAvailableDiskSpace"] = 799 };
        // Sets the free space and lets the app run long enough to notice it. The longer 20 seconds
        // are used where the message must stay away.
        bool IsToldWith(int megabytes, int seconds = 6)
        {
            host["getAvailableDiskSpace"] = megabytes;
            app.World.Stage.Run(seconds);
            return AppRun.Shows("磁盘已满");
        }
        app.ToMenu();
        Assert.True(IsToldWith(799));
        app.Tap("知道了");
        Assert.False(IsToldWith(799, 20));
        // Less room than before, yet not a new warning; 300 below is low enough for a second one
        // once the game is inactive.
        Assert.False(IsToldWith(500));

        var game = new SceneObject("game").Add<Playing>();
        Assert.False(IsToldWith(300, 20));
        game.Object.Active = false;
        Assert.True(IsToldWith(300));
    }

    [Fact]
    public void Short_memory_is_told_one_at_a_time()
    {
        // 2 GB in total and 399 MB free. The L is needed, since 2 << 30 does not fit in an int.
        MadeHost host = new() { ["getTotalRAM"] = 2L << 30, ["getAvailableRAM"] = 399L << 20 };
        int Alerts() => host.Calls.Count(call => call.Method == "showAndroidDialog");
        void AfterTwoSamples() => app.World.Stage.Run(11);
        app.ToMenu();
        AfterTwoSamples();
        Assert.Equal(1, Alerts());
        Assert.Contains("剩余内存=399MB", LoopMemoryCheck.infoStr);

        // "1" lets the warning come again, which raises the count to 2; after "0" it stays there.
        NativeBridgeHelper.Receive("onAlertCallback", "1");
        AfterTwoSamples();
        Assert.Equal(2, Alerts());
        NativeBridgeHelper.Receive("onAlertCallback", "0");
        AfterTwoSamples();
        Assert.Equal(2, Alerts());
    }

    [Fact]
    public void The_developers_panel_lights_frets_and_keeps_the_token_from_plain_addresses()
    {
        app.ToMenu();
        MadeUkulele ukulele = MadeUkulele.Connected(app.World.Stage);
        CSceneManager.Open("BLETest");
        app.WaitFor("已连接");
        app.Tap("TurnChordF");
        // Lit reads as string and fret: F on a ukulele is string 2 at fret 1 and string 4 at fret
        // 2.
        Assert.Equal("2-1 4-2", ukulele.Lit);
        app.Tap("设备信息");
        app.WaitFor("FPS=");
        app.Tap("设备信息");
        Assert.False(AppRun.Shows("FPS="));

        app.Tap("指板");
        SceneObject.Find("Gather").GetInChildren<Toggle>().IsOn = true;
        // With Gather on, taps are collected until 发送. The second tap on 1-3 takes it out again,
        // so 2-5 is left.
        foreach (string tap in (string[])["1-3", "2-5", "1-3", "发送"]) app.Tap(tap);
        Assert.Equal("2-5", ukulele.Lit);

        BLETest panel = SceneObject.FindComponents<BLETest>()[0];
        UserHelper.Instance.SetLoginData(new UserData { uid = 7, token = "barley" }, false);
        foreach ((string address, bool isKnown) in new[] { ("http://example.org/", false), ("https://example.org/", true) })
        {
            panel.ChangeIp(address);
            Assert.Equal(address, APIRequest.m_baseUrl);
            // Nothing leaves this machine here; the headers are made all the same.
            app.World.Log.Clear();
            APIRequest.Create().SetFailRepeatReqCount(0).Send(APIRequest.kHttpMethodGET, "seen");
            // The logged uid shows whether the request carried the user's headers: not to an http
            // address, but to an https one.
            Assert.Equal(isKnown, app.World.Log.Exists(line => line.Contains("uid: 7")));
        }
        // An empty address switches back from the test address.
        panel.ChangeIp("");
        Assert.False(APIRequest.isUseTestUrl);
    }
}
