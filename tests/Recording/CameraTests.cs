/*
 * Checks the recorders, previews and photo screen that use the camera, with MadeCamera in place of
 * a real one. A test usually takes a view from NewView, starts a recorder on it, lets time pass
 * with Child.Wait and then looks at the finished file, the reports or the requests in the journal.
 * OpenCount tells whether a camera was given back, which matters because the screens share one
 * static device. The "stage" collection keeps these tests from running beside others that use the
 * same statics.
 */
using CSAppScripts;
using CSGames;
using Games;
using MusicEngine.Audio;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Tests.Recording;

[Collection("stage")]
public sealed class CameraTests(Classroom room) : RecordingRoom(room)
{
    [Fact]
    public void A_capture_leaves_its_pause_out_and_is_reported_once_when_the_file_is_complete()
    {
        RawImage view = NewView();
        var manager = new VideoProcessManager();
        List<bool> reports = [];
        List<float> lengths = [];
        // Each report notes whether the file was there and whether the call came on the main
        // thread; a report made too early would enter a false.
        manager.AddRecordCompleteListener(_ => reports.Add(manager.Take.Exists && FrameLoop.OnMainThread), lengths.Add);
        manager.CreatVideoProcess(view, 1);
        // Other hosts push their pictures and tell how long the film is.
        VideoProcess.setRecordFinishCallback(VideoProcessManager.iosVideoRecordCallback);
        VideoProcess.setUpdateCallback(VideoProcessManager.updateCallBack);
        var device = (ManualAudioDevice)AudioSystem.Device;
        device.Microphone = time => (float)Math.Sin(time * 3000) / 4;

        // Two seconds with the front camera, one second of pause and one with the back camera: the
        // film must last three.
        manager.StartRecord();
        Child.Wait(2);
        manager.PauseRecord();
        manager.ChangeCamera();
        Child.Wait(1);
        manager.StartRecord();
        Child.Wait(1);
        manager.StopRecord();
        Child.Wait(0.5f);
        manager.DisposeVideoProcess();
        manager.RemoveRecordCompleteListener();
        device.Microphone = null;

        Assert.Equal([true], reports);
        Assert.Equal(3, Assert.Single(lengths), 0.1f);
        var film = new Film(manager.GetRecordPath());
        Assert.Equal(3, film.Seconds("v"), 0.1);
        Color32[] wall = film.Colors(0.05f, 0.05f);
        // The change of camera at two seconds lies between pictures 45 and 55, so the wall has one
        // colour before it and the other after.
        Assert.True(Film.IsNear(wall[45], MadeCamera.FrontWall) && Film.IsNear(wall[55], MadeCamera.BackWall));
        Assert.True(Film.IsNear(film.Colors(0.95f, 0.9f)[0], MadeCamera.Floor), "The film stands on its head.");
        // The tone has a height of 0.25. The first 4000 samples are passed over, and a peak above
        // 0.1 must be found in the rest.
        Assert.True(film.Sound()[^4000..].Max() > 0.1f);
        Assert.Equal(0, ((MadeCamera)WebCamTexture.Device).OpenCount);
    }

    [Fact]
    public void Without_a_camera_the_picture_says_so_and_no_film_is_reported()
    {
        RawImage view = NewView();
        WebCamTexture.Use(null);
        var camera = new CameraTake();
        // Starts as null, so that an answer that never came fails the check below just as a true
        // one would.
        bool? isThere = null;
        camera.Open(1, view);
        camera.Start();
        Child.Wait(0.5f);
        camera.End(answer => isThere = answer);
        Child.Wait(0.1f);
        camera.Close();
        Assert.Equal(CameraTake.NoCamera, Child.Read("NoCamera"));
        Assert.False(isThere);
        Assert.Empty(Films);
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void Each_film_has_its_own_answer_though_the_one_before_is_still_being_written()
    {
        RawImage view = NewView();
        var camera = new CameraTake();
        List<bool> first = [], second = [];
        camera.Open(1, view);
        camera.Start();
        Child.Wait(0.5f);
        // End takes the listener of this one film, so the next may start on the same camera while
        // the first is being written. Each list must receive exactly one answer.
        camera.End(first.Add);
        // Too short for a picture.
        camera.Start();
        camera.End(second.Add);
        Child.Wait(0.1f);
        camera.Close();
        Assert.True(Assert.Single(first));
        Assert.False(Assert.Single(second));
    }

    [Theory]
    [InlineData("back 640; front 1280 640 320 160", 1, 320)]
    [InlineData("front 160 640", 0, 160)]
    [InlineData("front 640; front 1280", 1, 1280)]
    [InlineData("back 640; back 640", 1, 320)]
    public void The_picture_of_the_child_takes_the_smallest_useful_size_of_the_last_front_camera(string cameras, int chosen, int width)
    {
        RawImage view = NewView();
        // "front 640" becomes a front camera with one mode of 640 × 480 at 30 pictures a second.
        // Its place in the list is its name, which the chosen index is compared with.
        static CameraFacts Read(string text, int index) =>
            new($"{index}", text.StartsWith("front"),
                [.. text.Split(' ')[1..].Select(int.Parse).Select(side => new CameraMode(side, side * 3 / 4, 30))]);
        WebCamTexture.Use(new MadeCamera { Cameras = [.. cameras.Split("; ").Select(Read)] });
        StgCamRecordVideo.ShowCamVideo(view, view, null);
        Child.Wait(0.1f);
        Assert.Equal(($"{chosen}", width), (StgCamRecordVideo.currTex.DeviceName, view.Texture.Width));
    }

    [Fact]
    public void Two_recordings_of_a_practice_are_each_previewed_and_handed_in()
    {
        RawImage view = NewView();
        PlayPreviewVideo preview = NewPreview(view);
        var overlay = EngineObject.Copy(LittleGameAssetsTools.Load<SceneObject>(LittleGameBase.UploadOverlay), view.Transform.Parent);
        RecordVideoController.Initialise();
        RecordVideoController controller = RecordVideoController.instance;
        int completed = 0, begunAnew = 0;
        controller.RegisterDidRecordingStateChange();
        // Without this callback no tokens are fetched, so the first press in round 1 must not
        // begin an upload.
        controller.OnGetTokenCallBack = null;
        var upload = new UploadVideoInfo { progressSlider = overlay.GetInChildren<Slider>(true), materialId = "7", lessonId = "8" };
        SetVideoInfo actions = new()
        {
            isJob = true,
            OnReplayClickCallBack = () => begunAnew++,
            OnCompleteClickCallBack = () => completed++,
        };
        controller.InitVideo(actions, upload, preview);

        // Pausing is what brings up the preview with its buttons.
        void Film()
        {
            controller.StartRecording();
            Child.Wait(1);
            controller.PauseRecording();
        }
        // This one is left in its preview.
        Film();
        WaitFor("btns/Btn_SubmitB");
        // Hides the preview without handing in, so this film must not appear among those counted
        // at the end.
        preview.Object.Active = false;
        for (int round = 1; round <= 2; round++)
        {
            Film();
            // The first time nobody fetches tokens yet.
            if (round == 1) Press("btns/Btn_SubmitB");
            Assert.False(overlay.Active);
            controller.OnGetTokenCallBack = RecordVideoController.RequestToken;
            Press("btns/Btn_SubmitB");
            // The film is with the teacher already.
            Child.Tap("btns/Btn_ReplayL");
            // After the hand-in, the tap on replay must do nothing: the round is completed and
            // begunAnew stays 0.
            Child.WaitUntil(() => completed == round, "result");
            Assert.Equal(0, begunAnew);
        }
        // The child leaves before the answer, and another practice is open by then.
        Room.Service.Faults.Next("job_submit", Fault.Status(500), 5);
        Film();
        Press("btns/Btn_SubmitB");
        // More than two requests show that the hand-in is being repeated after the failures.
        Child.WaitUntil(() => Room.Journal.For("job_submit").Length > 2, "hand-in");
        EngineObject.DestroyNow(preview.Object);
        // The path is kept before InitVideo prepares the next practice. That this file disappears
        // shows that its hand-in went on without the preview.
        string left = controller._recordVideoPath;
        controller.InitVideo(actions, upload, NewPreview(view));
        Child.WaitUntil(() => !File.Exists(left), "end of the film that was accepted", 60);
        Child.Wait(1);
        // The late success belongs to a practice that is closed, so it must not call the listener
        // of the one now open.
        Assert.Equal(2, completed);
        // The service is away until the next film is begun.
        Room.Service.Faults.Next("job_submit", Fault.Drop, -1);
        Film();
        Press("btns/Btn_SubmitB");
        WaitForWords(UploadChain.NotHandedIn);
        Room.Service.Faults.Clear();
        Film();
        Press("btns/Btn_ReplayL");
        // The film refused earlier waits in the outbox and goes out once the service answers
        // again, even though the child has moved on.
        Child.WaitUntil(() => StgComm.Outbox.Count == 0, "film that was left");
        controller.UnRegisterDidRecordingStateChange();
        // Six films were made. The one left in its preview and the last one, replayed, are not
        // handed in; the other four must be accepted, each under its own address.
        Assert.Equal(4, Room.Journal.For("job_submit").Where(entry => entry.Status == 200).Select(entry => entry["video_url"]).Distinct().Count());
        Assert.Empty(Films);
    }

    static PlayPreviewVideo NewPreview(RawImage beside)
    {
        SceneObject made = EngineObject.Copy(LittleGameAssetsTools.Load<SceneObject>("Common/Prefabs/Prefabs/PerformanceRecorder"),
            beside.Transform.Parent);
        made.Transform.Find("Result").Object.Active = true;
        return made.GetInChildren<PlayPreviewVideo>(true);
    }

    [Fact]
    public void The_preview_shows_other_films_at_their_times_and_begins_again()
    {
        PlayPreviewVideo preview = NewPreview(NewView());
        string Record(float seconds)
        {
            ScreenRecorder.StartRecording();
            Child.Wait(seconds);
            ScreenRecorder.StopRecording();
            Child.Wait(0.1f);
            return ScreenRecorder.PreviewPath;
        }

        // The recording lasts four seconds, so both insert times, 1000 and 2500 ms, fall inside
        // it.
        string insert = Record(0.5f), recording = Record(4);
        preview.mediaPlayer2VideoInfo = new()
        {
            isUseMediaPlayer2 = true,
            videoPathList = [insert, insert],
            videoStartTimeArr = [1000, 2500],
        };
        preview.playPreviewVideoInfo = new() { isShowShareBtn = true, isShowBackBtn = true };
        preview.Init(recording, true, 1);
        double start = Time.Now;
        List<int> shownAt = [];
        for (int i = 0; i < 3; i++)
        {
            Child.Find("MediaPlayer2");
            shownAt.Add((int)Math.Round(Time.Now - start));
            Room.TakePicture("insert");
            // Without waiting for the insert to go, the next round would find the same showing
            // again.
            Child.WaitUntil(() => !Child.Sees("MediaPlayer2"), "end of the inserted film");
        }
        // A second, the whole second of the next 1.5, and a second after the recording began again.
        Assert.Equal([1, 2, 5], shownAt);
    }

    [Fact]
    public void A_photo_is_what_lies_in_the_frame()
    {
        RawImage view = NewView();
        string photo = null;
        UserTakePhoto.Create(view.Transform.Parent, path => photo = path);
        Child.Wait(1.5f);
        Room.TakePicture("photo live");
        RawImage live = Child.Find("TakePhoto/RawImage2").Get<RawImage>();
        Texture seen = live.Texture, pushed = new(8, 8);
        ExternalTexture.Register(97, pushed);
        UserTakePhoto.updateCallBack(97, 0);
        Assert.Same(pushed, live.Texture);
        // The camera's picture goes back into the view, because the photo is taken from what is
        // shown there.
        live.Texture = seen;
        Press("btns/take");
        // The frozen picture is dragged 200 up under the frame, which brings the floor into it.
        Child.Drag(Child.Find("TakePhoto"), Child.PlaceOf(Child.Find("TakePhoto")) + new Vector2(0, 200));
        Room.TakePicture("photo frozen");
        Press("btns/ok");
        Child.Wait(0.1f);

        Texture picture = Texture.Decode(File.ReadAllBytes(photo));
        Assert.Equal((600, 600), (picture.Width, picture.Height));
        // Row 20, column 5 of a picture 600 wide, near a corner, must show the floor.
        Assert.True(Film.IsNear(picture.GetPixels()[20 * 600 + 5], MadeCamera.Floor), "The photo was not moved up.");
        // The screen must lie on its side again after the photo, and the photo view must be
        // closed.
        Assert.True(Platform.ScreenWidth > Platform.ScreenHeight && !Child.Sees("TakePhoto"));
        Assert.Equal(0, ((MadeCamera)WebCamTexture.Device).OpenCount);
    }

    [Fact]
    public void A_camera_image_frees_the_camera_for_the_manager_whose_film_goes_on_after_a_pause()
    {
        RawImage view = NewView();
        var made = (MadeCamera)WebCamTexture.Device;
        var image = view.Object.Add<CameraImage>();
        Child.Wait(0.1f);
        Assert.Equal(1, made.OpenCount);
        // Switching the component off must give the camera back, or the manager below could not
        // have it for itself.
        image.Enabled = false;
        Assert.Equal(0, made.OpenCount);

        RecordVideoManager manager = RecordVideoManager.Instance;
        manager.rawImage = view;
        manager.register();
        manager.createVideoProcess();
        // Half a second follows each step: 0.5 s before the pause and 0.5 s after it make a film
        // of one second, and the pause adds nothing.
        foreach (Action step in (Action[])[manager.startVideoCapture, manager.pauseVideoCapture,
            manager.resumeCapture, manager.stopVideoCapture])
        {
            step();
            Child.Wait(0.5f);
        }
        Assert.True(manager.record_OK);
        Assert.Equal(1, new Film(manager.recordVideoPath).Seconds("v"), 0.1);
        manager.unRegister();
        manager.stopVideoProcess();
        manager.VideoClear();
        Assert.Equal(0, made.OpenCount);
    }

    [Fact]
    public void A_film_that_is_switched_off_or_left_leaves_no_file_and_ends_no_game()
    {
        Open(87, "小雪怪唱歌");
        // Presses the button twice, half a second apart, and then leaves the game while its panel
        // is open. No file may remain from either part.
        for (int press = 0; press < 2; press++)
        {
            Press("RecordButton");
            Child.Wait(0.5f);
        }
        Room.TakePicture("87 recording");
        Assert.True(Child.Sees("RecordVideoPanel") && !SystemTipsUI.tipsWaitIsOpen);
        Leave();
        Child.Wait(0.5f);
        Assert.Empty(Films);
    }

    [Fact]
    public void A_game_whose_camera_shows_nothing_says_so_and_goes_on_unfilmed()
    {
        Enter();
        // The busy camera is put in before the game opens, so the game meets it at its first
        // attempt.
        WebCamTexture.Use(new MadeCamera { IsBusy = true });
        Assert.True(GameCatalog.Open(87, "小雪怪唱歌"));
        WaitForWords(CameraTake.NoCamera);
        Child.WaitUntil(() => !Child.Sees("RecordVideoPanel"), "round without a film", 60);
        Room.TakePicture("87 unfilmed");
        Leave();
    }

    [Fact]
    public void A_camera_on_a_game_shares_each_film_under_a_link_of_its_own()
    {
        RawImage view = NewView();
        RecordVideo recorder = RecordVideo.GetObj(view.Object);
        recorder.Init(true, view, view.Object, true);
        List<string> links = [];
        for (int round = 0; round < 2; round++)
        {
            recorder.startRecord();
            Child.Wait(0.3f);
            recorder.stopVideoCapture();
            Child.Wait(1.2f);
            Assert.True(recorder.record_OK && !SystemTipsUI.tipsWaitIsOpen);
            // Only the first upload of the first film fails. The inner loop therefore presses
            // twice in round 0 and once in round 1.
            if (round == 0) Room.Service.Faults.Next("storage", Fault.Status(500));
            for (int press = round; press < 2; press++)
            {
                recorder.OnShareBtnClick();
                // The question waits for the child, who looks at another screen by the time of the last answer.
                if (press == 1) Child.Cover(view, seconds: 1);
                else Child.Wait(0.5f);
            }
            Press("ShareWXPanel/View/Right");
            links.Add(Platform.Clipboard);
        }
        // Two different links show that the second film was not shared under the address of the
        // first.
        Assert.Equal(2, links.Distinct().Count(link => link.EndsWith("#/piano_vebo_share")));
    }

    [Fact]
    public void A_host_may_push_its_pictures_and_say_itself_when_the_film_is_complete()
    {
        RawImage view = NewView();
        RecordVideo recorder = RecordVideo.GetObj(view.Object);
        recorder.Init(true, view, view.Object, true);
        var pushed = new Texture(8, 8);
        ExternalTexture.Register(99, pushed);
        RecordVideo.updateCallBack(99, 0);
        Assert.Same(pushed, view.Texture);
        // Nothing is registered under 98, so the picture already shown must stay.
        RecordVideo.updateCallBack(98, 0);
        Assert.Same(pushed, view.Texture);

        recorder.startRecord();
        Child.Wait(0.3f);
        // The host reports an end while the film is still running, which must not count as
        // complete.
        RecordVideo.iosVideoRecordCallback(0.3f);
        Assert.False(recorder.record_OK);
        recorder.stopVideoCapture();
        Child.WaitUntil(() => File.Exists(recorder.getPath()), "film");
        // The same report after the stop, with the file on disk, completes the film and closes the
        // waiting message.
        RecordVideo.iosVideoRecordCallback(0.3f);
        Assert.True(recorder.record_OK && !SystemTipsUI.tipsWaitIsOpen);
    }

    [Fact]
    public void A_pushed_picture_reaches_the_screen_that_has_the_camera()
    {
        RecordVideoManager manager = RecordVideoManager.Instance;
        manager.rawImage = NewView();
        manager.createVideoProcess();
        Push(RecordVideoManager.updateCallBack, manager.rawImage);
        // The manager gives up the camera before the stage opens, so the second push can only
        // reach the new screen.
        manager.stopVideoProcess();
        manager.VideoClear();

        Open(0, "我的小舞台");
        Child.WaitUntil(() => MoreVideoRecordLayer.Instance != null, "stage");
        List<RawImage> views = MoreVideoRecordLayer.Instance.Object.GetAllInChildren<RawImage>(true);
        // The stage has several pictures; the one that shows the camera is the one the push must
        // replace.
        Push(MoreVideoRecordLayer.updateCallBack, views.Single(view => view.Texture is WebCamTexture));
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);

        // Each call registers a fresh texture under the same number, so a picture left from an
        // earlier push cannot pass the check.
        static void Push(VideoProcessUpdateCallback told, RawImage view)
        {
            var pushed = new Texture(8, 8);
            ExternalTexture.Register(99, pushed);
            told(99, 0);
            Assert.Same(pushed, view.Texture);
        }
    }

    [Fact]
    public void A_film_that_comes_after_the_last_look_is_dropped()
    {
        RawImage view = NewView();
        RecordVideo recorder = RecordVideo.GetObj(view.Object);
        recorder.Init(true, view, view.Object, true);
        recorder.startRecord();
        Child.Wait(0.3f);
        recorder.stopVideoCapture();
        Child.Wait(1.2f);
        // The finished film is set aside, so that it can be put back at a chosen moment as if the
        // host were still writing it.
        string path = recorder.getPath(), beside = path + ".kept";
        File.Move(path, beside);
        // The last look falls between 8.5 and 9.5 s after the report. A film that arrives before
        // it is accepted and kept; one that arrives later is not accepted, and its file is
        // removed.
        foreach ((float seconds, bool isInTime) in new[] { (8.5f, true), (9.5f, false) })
        {
            recorder.onAndroidRecordFinish("1");
            Child.Wait(seconds);
            File.Copy(beside, path);
            // Time enough for the recorder to notice the file, whether it keeps or drops it.
            Child.Wait(0.8f);
            Assert.Equal((isInTime, isInTime), (recorder.record_OK, File.Exists(path)));
            File.Delete(path);
        }
    }
}
