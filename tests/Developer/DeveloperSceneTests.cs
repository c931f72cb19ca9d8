/*
 * Opens the developers' scenes one after another, presses what is in them and checks what they
 * log, sound, film or show. Tests share one Classroom, whose Child moves the app on; the
 * constructor enters it and starts collecting both logs, and Dispose stops that. Most tests go
 * through Open or OpenFromPanel and end with Leave, which checks that no fault occurred and
 * nothing still runs. The class is also a tap on the mixer, so Sounds can tell silence from sound.
 */
using System.Collections.Concurrent;
using AppScripts;
using com.quorble.Audio;
using com.quorble.Midi;
using CSAppScripts;
using CSUtils;
using Games;
using GamesTools;
using MusicEngine.Audio;
using StageEngine;
using StgComm;
using StgUtils;
using UI00;
using Xunit;

namespace Developer;

[Collection("stage")]
public sealed class DeveloperSceneTests : IClassFixture<Classroom>, IDisposable, ISampleTap
{
    readonly Classroom room;
    readonly List<string> log = [];
    /// <summary>
    /// A concurrent queue takes entries from several threads at once, which the plain list above
    /// does not bear.
    /// </summary>
    readonly ConcurrentQueue<string> appLog = [];
    float peak;

    public DeveloperSceneTests(Classroom room)
    {
        this.room = room;
        room.Enter();
        // As the debug settings have it.
        Platform.LogsPlainLines = true;
        Platform.Logged += Note;
        CLog.onLogEvent += NoteOfApp;
    }

    Child Child => room.Child;

    void Note(string text, Func<string> stack, LogKind kind) => log.Add(text);
    /// <summary>
    /// A null text becomes empty, so that searching the entries with Contains cannot throw.
    /// </summary>
    void NoteOfApp(byte kind, string tag, string time, string text, LogStack stack, string colour) => appLog.Enqueue(text ?? "");

    /// <summary>
    /// Both events are static: without this, every finished test would go on collecting and be kept
    /// alive by them.
    /// </summary>
    public void Dispose()
    {
        Platform.Logged -= Note;
        CLog.onLogEvent -= NoteOfApp;
    }

    void Open(string scene)
    {
        CSceneManager.Open(scene);
        AwaitScene(scene);
    }

    /// <summary>
    /// Goes by way of the panel, so that Back in the opened scene leads to BLETest and not to the
    /// main menu.
    /// </summary>
    void OpenFromPanel(string button, string scene)
    {
        Open("BLETest");
        Child.Tap(button);
        AwaitScene(scene);
    }

    /// <summary>
    /// The name changes first; the half second gives the new scene some frames before it is
    /// touched.
    /// </summary>
    void AwaitScene(string scene)
    {
        Child.WaitUntil(() => CSceneManager.GetCurrentScene().Name == scene, scene);
        Child.Wait(0.5f);
    }

    /// <summary>
    /// Needs a scene from which one step back leads to MainUIScene. The checks come after the
    /// arrival, when the scene left has had its chance to clean up.
    /// </summary>
    void Leave()
    {
        CSceneManager.BackScene();
        AwaitScene("MainUIScene");
        Assert.Empty(room.Faults);
        Assert.DoesNotContain(log, line => line.Contains(".xml("));
        Assert.Equal(0, AudioProcess.AudioPtr);
        Assert.False(MidiPlayer.isPlaying || MidiToolbox.isCreated || AIAudioPlayer.IsPlaying() || ScreenRecorder.IsRecording);
    }

    /// <summary>In pixels from the upper left corner, as the immediate buttons are placed.</summary>
    void Press(float x, float y)
    {
        // Touches count y from the bottom, hence the subtraction. The wait after each phase lets
        // the app see the press and the release in separate frames.
        foreach (TouchPhase phase in (TouchPhase[])[TouchPhase.Began, TouchPhase.Ended])
        {
            Touches.Feed(0, new Vector2(x, Platform.ScreenHeight - y), phase);
            Child.Wait(0.05f);
        }
    }

    /// <summary>Dialogs outlive the scenes, where the child looks.</summary>
    SceneObject Dialog(string part)
    {
        Child.WaitUntil(() => SceneObject.Find("tipsView/view/" + part) is { ActiveInScene: true }, "dialog");
        Child.Wait(0.6f);
        // Looked up again after the wait, so that the caller gets the dialog that stands there
        // now.
        return SceneObject.Find("tipsView/view/" + part);
    }

    /// <summary>
    /// Waits for a dialog on every read, so comparing it also waits for the next question.
    /// </summary>
    string Question => Dialog("m_content").Get<Text>().Value;

    /// <summary>
    /// The mixer hands over both channels interleaved; the loudest sample of either is kept until
    /// Sounds resets it.
    /// </summary>
    void ISampleTap.Hear(ReadOnlySpan<float> stereo)
    {
        foreach (float sample in stereo) peak = MathF.Max(peak, MathF.Abs(sample));
    }

    /// <summary>Whether anything sounds in the next second.</summary>
    bool Sounds()
    {
        // Reset before the tap is added, or the peak of an earlier call would count. Up to 0.005
        // passes for silence.
        peak = 0;
        AudioSystem.Mixer.AddTap(this);
        Child.Wait(1);
        AudioSystem.Mixer.RemoveTap(this);
        return peak > 0.005f;
    }

    void Type(string field, string text) => Child.Find(field).Get<InputField>().Value = text;

    /// <summary>
    /// The second value is part of a log line that the buttons must bring about; null where no line
    /// is asked for.
    /// </summary>
    [Theory]
    [InlineData("BgtTest", "Beat的音高数组64")]
    [InlineData("MidiPlayerTest2", "trackIndex=0, trackName=长笛")]
    [InlineData("AudioPlayerTest", null)]
    [InlineData("DoorFre", "startTune-----")]
    [InlineData("TestVoice", null)]
    [InlineData("TestMusicPlayer", "GetCurrentIndex = ")]
    [InlineData("PlayVideo", "开始播放")]
    [InlineData("SceneTest", null)]
    [InlineData("DrawLine", null)]
    [InlineData("SmallTests", null)]
    [InlineData("MSTestScene", "lineGroupArr = [1,]")]
    [InlineData("MNCaptureScene", "截屏了一张照片")]
    [InlineData("TestSi", "BouncePrefab")]
    [InlineData("Test002", "加载图集")]
    [InlineData("GetDataTest", null)]
    [InlineData("GSimple_RecordVideoTest2", "视频加载回调.frameReady")]
    public void A_scene_bears_all_its_buttons_and_leaves_nothing_running(string scene, string line)
    {
        Open(scene);
        room.TakePicture(scene + " 0");
        // Gathered into an array before the first tap, because a tap may add or remove buttons.
        Button[] buttons = [.. CSceneManager.GetCurrentScene().Roots.SelectMany(root => root.GetAllInChildren<Button>())];
        // The "or" belongs to the pattern, so the last condition holds for both parents. Back is
        // left out because it would leave the scene.
        foreach (Button button in buttons.Where(button => button.Transform.Parent.Name is "Tools" or "Canvas"
            && button.Object.Name != "Back"))
        {
            Child.Tap(button.Object);
            Child.Wait(0.2f);
        }
        // The line may come through either log and some time after the tap, so both are searched
        // until it appears.
        if (line != null) Child.WaitUntil(() => log.Concat(appLog).Any(text => text.Contains(line)), line);
        room.TakePicture(scene + " 1");
        // A delayed step that fails is only logged.
        Assert.DoesNotContain(log.Concat(appLog), text => text.Contains("超级错误"));
        Leave();
    }

    [Fact]
    public void The_playlist_player_opens_from_the_panel_and_plays()
    {
        OpenFromPanel("onEnterMusicPlayerTest", "TestMusicPlayer");
        Child.Tap("playButton");
        Child.WaitUntil(AIAudioPlayer.IsPlaying, "music");
        Type("Number", "7");
        Child.Tap("playWithIndexButton");
        Assert.Equal(7, AIAudioPlayer.GetCurrentIndex());
        Child.Tap("Back");
        AwaitScene("BLETest");
        Assert.False(ScreenResolution.isPortrait);
        // It belongs to the host and plays on until it is freed.
        Assert.True(AIAudioPlayer.IsPlaying());
        // Has to come before Leave, which fails while this player still plays.
        AIAudioPlayer.Free();
        Leave();
    }

    [Fact]
    public void A_score_is_copied_by_its_bare_name_only()
    {
        // Steps through the copying by hand to its end, without letting the app draw frames in
        // between.
        foreach (string name in (string[])["../bgt/demo", "none", "demo"])
            for (var steps = TestSwitch.CopyFile(name); steps.MoveNext();) { }
        // A name with a folder in it and an unknown one fail (拷贝失败); the bare name is copied
        // (拷贝成功).
        Assert.Equal(["拷贝失败", "拷贝失败", "拷贝成功"], log.Where(line => line.StartsWith("拷贝")));
    }

    [Fact]
    public void The_immediate_panels_listen_play_and_host()
    {
        Open("AudioProcessDemo");
        Press(100, 340);
        Child.Sing(440);
        Child.Wait(1);
        // Three hertz either way of 440 is about 12 cents.
        Assert.InRange(AudioProcessDemo._curFre, 437, 443);
        Child.Hush();
        // Presses four rows of six places, x = 100, 304, 508, 712, 916 and 1120. The row at 340 is
        // missing because it was pressed above.
        foreach (int y in (int[])[60, 200, 480, 620])
            for (int x = 100; x < 1150; x += 204) Press(x, y);
        Child.WaitUntil(() => AudioProcessDemo.audioEventResult != null, "verdict");
        room.TakePicture("AudioProcessDemo");
        Leave();

        Open("TestSwitch");
        // Places are counted from the right edge, so they hold for any screen width. The first one
        // is pressed again before the last, and the order matters for the game checked next.
        foreach (int fromRight in (int[])[150, 350, 150, 250]) Press(Platform.ScreenWidth - fromRight, Platform.ScreenHeight - 25);
        Assert.NotNull(CSGames.LittleGameBase.GetCurrGame(91));
        room.TakePicture("TestSwitch");
        Leave();
    }

    [Fact]
    public void The_score_panel_sounds_its_notes_and_mutes_its_tracks()
    {
        Open("MidiPlayerTest2");
        room.TakePicture("midi");
        foreach (int y in (int[])[295, 380])
        {
            // Silence is checked before each press, so the sound after it must come from that row.
            // The six seconds below let it die away before the next row is checked.
            Assert.False(Sounds());
            Press(100, y);
            Assert.True(Sounds(), $"The row at {y} is silent.");
            Child.Wait(6);
        }
        Press(150, 465);
        Assert.True(Sounds());
        Press(350, 465);

        // The metronome goes off first, as its clicks would count as sound when the tracks are
        // muted.
        Child.Tap("turnOffMetronome");
        Press(1200, 160);
        Press(100, 160);
        Child.Wait(4);
        Assert.False(Sounds());
        // Sound must return after this press, which shows that the silence before was muting and
        // not the end of the piece.
        Press(1050, 160);
        Assert.True(Sounds());
        Leave();
    }

    [Fact]
    public void The_second_mouse_button_moves_the_stars()
    {
        Open("SmallTests");
        Transform star = SceneObject.FindComponent<GRhythm_Test01>().vv2;
        Press(600, 300);
        // The press has moved the star here, so the second button below has something to undo.
        Assert.Equal(10.669f, star.Position.y, 3);
        Touches.FeedSecondButton();
        Child.Wait(0.1f);
        Assert.Equal(new Vector3(0, 0, -1), star.Position);
        Assert.NotNull(LoadPrefab.Instance.getPrefab("UploadingProgress"));
        Leave();
    }

    [Theory]
    [InlineData("confirm")]
    [InlineData("cancel")]
    public void The_recording_game_shows_and_films_the_camera_on_either_path(string path)
    {
        Open("ReplayKitDemo");
        Assert.EndsWith("摄像头图像工具", Question);
        // Only the first answer differs between the two cases; both then meet the same three
        // dialogs.
        foreach (string answer in (string[])[path, "confirm", "confirm", "cancel"])
        {
            Child.Tap(Dialog($"m_{answer}Button"));
            Child.Wait(1);
            room.TakePicture("asked " + answer);
        }
        // The made camera counts how often it is open at the moment: 1 after Play, 0 again after
        // End.
        var camera = (MadeCamera)WebCamTexture.Device;
        Child.Tap("Tools/Play");
        Child.Wait(1);
        Assert.Equal(1, camera.OpenCount);
        Assert.True(Child.Find("Video").Get<MediaPlayer>().IsPlaying);
        room.TakePicture("camera " + path);
        Child.Tap("Tools/End");
        Child.Wait(1);
        Assert.Equal(0, camera.OpenCount);
        foreach (string button in (string[])["Reset", "Switch"]) Child.Tap("Tools/" + button);
        Child.Wait(0.5f);
        Leave();
        // Checked again because Reset, Switch or leaving the scene could have opened the camera
        // once more.
        Assert.Equal(0, camera.OpenCount);
    }

    [Fact]
    public void The_general_scene_gives_tuning_hints_and_previews_the_typed_lesson()
    {
        OpenFromPanel("onPassCourse", "testg");
        room.TakePicture("testg");
        // Four taps, one of them with text that is no number, must leave just three hints.
        foreach (string offset in (string[])["-10", "-12", "x", "-15"])
        {
            Type("Tune", offset);
            Child.Tap("testTunePath");
        }
        Assert.Equal(["Lower", "Lower Wrong Direction!", "Lower Wrong Wrong Direction!"],
            log.Where(l => l.StartsWith("Tuner—")).Select(l => l[42..]));
        // Gives Clear something to delete; the check below would pass without it even if Clear did
        // nothing.
        Preferences.Set("kept", 1);
        foreach (string button in (string[])["replace", "test", "testJson", "openUrl", "Move", "Clear"]) Child.Tap(button);
        Assert.Contains("{1150,400600,89200,182200,11700,257500,182200,11700,341700,89200,0,0,0,0}", log);
        Assert.False(Preferences.Has("kept"));

        Type("Lesson", "2");
        Type("Channel", "a&mode=play");
        Child.Tap("Student");
        // The channel holds "&mode=play" on purpose: it must arrive whole and not replace the mode
        // "student".
        Assert.Equal(("student", "a&mode=play"), (CSceneManager.GetStrParams("mode"), CSceneManager.GetStrParams("channel")));
        AwaitScene("LoadResourceScene");
        AwaitScene("testg");
        Child.Tap("Teacher");
        Child.Tap("Preview");
        AwaitScene("BITPlayer");
        Assert.Equal("2", CSceneManager.GetStrParams("lessonId"));
        // The test ends in BITPlayer and does not call Leave, so the faults are checked here.
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void The_browser_opens_in_edit_mode_only_and_a_dragged_marker_moves_its_event()
    {
        Open("GameTestTools");
        Child.WaitUntil(() => GameTypeView.GetInstance().gameNodeArr != null && !SystemTipsUI.tipsWaitIsOpen, "pages and video");
        int[] counts = [.. GameTypeView.GetInstance().gameNodeArr.Select(type => type.jsonDataList.Count)];
        // The types come with the most games first. The next check rules out a list where all
        // counts are equal, which would pass as sorted.
        Assert.Equal(counts.OrderDescending(), counts);
        Assert.True(counts[0] > counts[^1]);

        BITNodeData[] events = SceneObject.FindComponent<CSBITPlayer>().bitPlayerData.eventNodeArr;
        Child.Drag("EventNodeContent/0", "EventNodeContent/2");
        // The first event takes over the time of the place where its marker was dropped, about
        // 40000.
        Assert.InRange(events[0].startTime, 39000, 41000);
        room.TakePicture("browser 0");

        // The same double press is tried in both modes. In the first round it must open nothing,
        // and Mode then switches to editing for the second.
        foreach (bool isEditing in (bool[])[false, true])
        {
            Child.Wait(1);
            Press(500, 300);
            Press(500, 300);
            Assert.Equal(isEditing, Child.Sees("Window_游戏类型列表"));
            if (!isEditing) Child.Tap("Mode");
        }
        room.TakePicture("browser 1");
        Press(100, 120);
        Child.Wait(1);
        Assert.EndsWith("_游戏列表", Child.Read("Window_单个游戏列表/m_title"));
        room.TakePicture("browser 2");
        // The games' cards have another size; the types scrolled into view behind them keep theirs.
        UICompSelectBox types = GameTypeView.GetInstance().m_selectBox;
        types.m_bottom.AnchoredPosition = new Vector2(0, 700);
        Child.Wait(1);
        Assert.True(types.o_最低点Card.o_yCol > 7);
        // A card sits 100 lower for each row: one with o_yCol 8 must be at -800. Cards spaced by
        // the size of the games' cards would miss this.
        Assert.Equal(-100 * types.o_最低点Card.o_yCol, types.o_最低点Card.m_root.LocalPosition.y);

        // Each reading adds the same games again: with 10 at first, the server's makes 20 and the
        // local one 30. _TestUI adds 1200, and opening the scene again 10 more, so the total is 4
        // * 10 + 1200 = 1240. The counts are static and outlive the scene.
        int filed = GameTypeData.gameNumber;
        var tool = SceneObject.FindComponent<GSimple_GameTestTools>();
        tool.ReadServerData();
        Child.WaitUntil(() => room.Journal.For("materials").Length == 2, "second page");
        tool.ReadLocalData();
        Assert.Equal(3 * filed, GameTypeData.gameNumber);
        tool._TestUI();
        Assert.Equal(3 * filed + 1200, GameTypeView.GetInstance().gameNodeArr.Sum(type => type.jsonDataList.Count));
        Leave();

        Open("GameTestTools");
        Child.WaitUntil(() => GameTypeData.gameNumber == 4 * filed + 1200, "pages again");
        GameTypeView.S_Open();
        Press(100, 120);
        Child.Wait(1);
        Assert.True(Child.Sees("Window_单个游戏列表"));
        room.TakePicture("browser 3");
        Leave();
    }

    [Fact]
    public void The_recording_part_films_without_a_game()
    {
        Open("GSimple_Test02");
        Child.Tap(Dialog("m_confirmButton"));
        Child.Wait(1);
        Child.Tap("Tools/Play");
        Assert.True(ScreenRecorder.IsRecording);
        Child.Tap("Tools/Stop");
        // The film is not ready at once after Stop, so it is waited for, while recording is
        // expected straight after Play.
        Child.WaitUntil(() => ScreenRecorder.IsPreviewAvailable, "film");
        Leave();
    }

    [Fact]
    public void The_recording_game_asks_records_and_names_a_film()
    {
        OpenFromPanel("Live", "ReplayKitDemo");
        foreach ((string question, string answer) in ((string, string)[])[("摄像头图像工具", "confirm"),
            ("是否显示摄像头画面", "cancel"), ("是否录屏", "confirm")])
        {
            Assert.EndsWith(question, Question);
            Child.Tap(Dialog($"m_{answer}Button"));
            Child.Wait(1);
        }
        Assert.True(ScreenRecorder.IsRecording);
        room.TakePicture("recording");
        Child.Tap("Tools/End");
        VideoPlayer player = Child.Find("Game").Add<VideoPlayer>();
        // The dialog's text is the path of the film just made. Playing past 0.3 seconds shows that
        // it can be decoded.
        player.Url = Question;
        player.Play();
        Child.WaitUntil(() => player.Time > 0.3, "recorded film");
        Child.Tap(Dialog("m_confirmButton"));
        Assert.Equal("保存到相册....完成", Question);
        Child.Tap(Dialog("m_confirm2Button"));
        Child.Wait(1);
        // Exactly one film with this ending must lie in the program's folder, after whatever
        // stands before the name.
        Assert.Single(Directory.GetFiles(Path.Combine(Platform.DataFolder, Platform.ProductName), "* 录屏卡顿测试.mp4"));
        Child.Tap("Back");
        AwaitScene("BLETest");
        Leave();
    }
}
