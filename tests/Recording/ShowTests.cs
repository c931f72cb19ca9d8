/*
 * These tests run the games that film or photograph the child, with a made camera and a service
 * that can be told to fail. Record makes a short take and stops at its preview. From there the
 * tests share it, hand it in, leave, or break something, and then compare Steps, the film files
 * and the posted results. The rule behind most of them is that a film is uploaded and handed in
 * once, that its result follows only an accepted hand-in, and that the film is then gone. Faults
 * are set just before the request they should meet.
 */
using CSAppScripts;
using Games;
using MusicEngine.Recording;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Tests.Recording;

/// <summary>The games that film or photograph the child.</summary>
[Collection("stage")]
public sealed class ShowTests(Classroom room) : RecordingRoom(room)
{
    /// <summary>
    /// The answer arrives, but with an error in its body. This differs from a failed connection or
    /// status, which other tests use.
    /// </summary>
    static readonly Fault refusal = Fault.Body("""{"error":1,"message":"现在不行"}""");

    /// <summary>
    /// The journal is reduced to the steps of a hand-in, in the order of their arrival. Array.Find
    /// gives null for any other request and OfType drops it. A repeated request appears twice, so
    /// comparing this list also finds doubled uploads and results.
    /// </summary>
    IEnumerable<string> Steps
    {
        get
        {
            string[] steps = ["play_score_upload_token", "storage", "job_submit", ResultCall];
            return Room.Journal.Entries.Select(entry => Array.Find(steps, entry.Path.Contains)).OfType<string>();
        }
    }

    /// <summary>A take of about a second, from the button that begins it to its preview.</summary>
    void Record(string begin, string stop, string preview)
    {
        Press(begin);
        // The countdown takes up most of these five seconds.
        Child.Wait(5);
        // Tap comes at once, whereas Press would wait another half second and lengthen the take.
        Child.Tap(stop);
        WaitFor(preview);
        Child.Wait(2);
    }

    [Fact]
    public void A_pause_is_neither_in_the_film_nor_in_its_time()
    {
        Open(80, "我的舞台秀");
        Press("Widgets/play");
        Child.Find("userState");
        Child.Wait(2.9f);
        Room.TakePicture("80 recording");
        Child.Tap("PlayCtrl");
        Child.Wait(12);
        Child.Tap("PlayCtrl");
        Child.Wait(2);
        Child.Tap("Widgets/play");
        WaitFor("Widgets/ok");
        var film = new Film(Assert.Single(Films));
        // 2.9 seconds before the pause and 2 after it make 4.9, and the steps between add a
        // little. With the 12 paused seconds the film would last more than 17. The posted
        // total_time of 5 has to agree with this.
        Assert.Equal(5.2, film.Seconds("v"), 0.2);
        Assert.True(film.Sound().Max() > 0.05f, "The accompaniment is missing.");

        Press("Widgets/shareBtn");
        Press("ShareWXPanel/View/Right");
        Assert.EndsWith("&songName=%E5%B0%8F%E6%98%9F%E6%98%9F#/reverir_share", Platform.Clipboard);
        Press("Widgets/ok");
        Child.GoOn("Continue");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        JournalEntry result = Assert.Single(Room.Journal.For(ResultCall));
        Assert.Equal("""{"total_time":5,"percentage":1,"user_banzou":1}""", result["result_data"]);
        Assert.Equal(("3", "-1"), (result["getStar"], result["score"]));
        Child.Wait(0.1f);
        // The game's own film is deleted after the result, but the copy in the album stays.
        Assert.Empty(Films);
        Assert.Single(Directory.GetFiles(AlbumFolder));
    }

    [Fact]
    public void Refused_homework_has_no_result_and_is_offered_at_the_next_opening()
    {
        Open(80, "舞台秀作业");
        Record("Widgets/play", "Widgets/play", "Widgets/ok");
        Room.Service.Faults.Next("job_submit", refusal);
        Press("Widgets/ok");
        Child.Wait(3);
        // The service has refused the hand-in, so there must be no result that would count the
        // homework as done.
        Assert.Empty(Room.Journal.For(ResultCall));
        Leave();

        Open(80, "舞台秀作业");
        // The button offers to hand in although nothing was recorded on this visit, so the kept
        // film has been found.
        Assert.Equal("提交", Child.Read("Widgets/ok"));
        Room.SwitchWindow();
        Press("Widgets/ok");
        Child.GoOn("Continue");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        // It takes its own place again.
        Assert.Equal(["storage", "job_submit", ResultCall], Steps);
        Assert.Empty(Films);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void Homework_counts_once_however_often_the_child_taps_until_its_result_is_shown(bool isShared)
    {
        Open(80, "舞台秀作业");
        Record("Widgets/play", "Widgets/play", "Widgets/ok");
        if (isShared)
        {
            // That hands it in, and the child ends the round later.
            Press("Widgets/shareBtn");
            Press("ShareWXPanel/View/Right");
            Child.Wait(3);
            Assert.False(Child.Sees(ResultPanel));
        }
        SceneObject done = Child.Find("Widgets/ok");
        // The button is clicked at every look, far more often than a child could, and through its
        // listener, so no tap is lost to an animation. The steps below must still each appear
        // once.
        Child.WaitUntil(() =>
        {
            if (done.ActiveInScene) ClickListener.Get(done).onClick(done);
            return Child.Sees(ResultPanel);
        }, "result");
        Child.GoOn("Continue");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Equal(["play_score_upload_token", "storage", "job_submit", ResultCall], Steps);
    }

    [Fact]
    public void A_take_that_follows_a_shared_one_rests_too_while_another_window_is_in_front()
    {
        static bool IsMusicPlaying() => SceneObject.FindComponents<AudioSource>().Exists(source => source.IsPlaying);

        Open(80, "舞台秀作业");
        Record("Widgets/play", "Widgets/play", "Widgets/ok");
        Press("Widgets/shareBtn");
        Press("ShareWXPanel/View/Left");
        Press("Widgets/re");
        WaitFor("userState");
        Child.Wait(1);
        // The check runs while the other window is in front, and the line after it shows that the
        // music goes on when the child is back.
        Room.SwitchWindow(() => Assert.False(IsMusicPlaying()));
        Assert.True(IsMusicPlaying());
        Leave();
    }

    /// <summary>The newer show has its preview all the same, where the child may record again.</summary>
    [Theory]
    [InlineData(80, "我的舞台秀", "Widgets/play", "Widgets/play")]
    [InlineData(105, "限时舞台秀", "Widgets/play", "Widgets/play", "Widgets/re", "Widgets/ok")]
    [InlineData(105, "跟着示范表演", "RecordBegin", "RecordComplete", "Btn_Replay", "Btn_Complete")]
    public void A_performance_counts_although_its_film_has_failed(
        int type, string card, string begin, string stop, string again = null, string done = null)
    {
        Open(type, card);
        Child.Find(begin);
        // The encoder is taken away only after the screen is ready, so that the recording alone
        // fails.
        Ffmpeg.Program = "no-such-program";
        // A game without a button to finish has no preview here and goes straight to its result,
        // so the wait is for that panel.
        Record(begin, stop, done ?? ResultPanel);
        if (done != null)
        {
            Room.TakePicture($"{card} without a film");
            // The child has to read that the film failed, not that saving did, since there was no
            // film to save.
            Assert.True(Child.Sees(again) && Shows(UploadChain.FilmFailed) && !Shows(UploadChain.SaveFailed));
            Press(done);
        }
        Child.GoOn("Continue");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Equal("3", Room.Journal.For(ResultCall)[0]["getStar"]);
    }

    [Theory]
    [InlineData(105, "限时舞台秀", "Widgets/play")]
    [InlineData(108, "体态律动", "RecordBegin")]
    [InlineData(54, "尤克里里拍照", "btns/take")]
    [InlineData(80, "我的舞台秀", "Widgets/play", true)]
    [InlineData(105, "限时舞台秀", "Widgets/play", true)]
    [InlineData(108, "体态律动", "RecordBegin", true)]
    [InlineData(54, "尤克里里拍照", "btns/take", true)]
    public void Without_a_camera_or_its_picture_the_screen_says_so_and_can_be_left(int type, string card, string begin, bool isBusy = false)
    {
        // Open cannot be used here: it calls Enter, which puts a working camera in place and would
        // replace the one of this test.
        Enter();
        WebCamTexture.Use(new MadeCamera { IsBusy = isBusy });
        Assert.True(GameCatalog.Open(type, card));
        // The camera is taken away only after the game has opened, so the game meets its absence
        // when the take begins.
        if (!isBusy) WebCamTexture.Use(null);
        Press(begin);
        Child.Wait(5);
        Assert.Equal(CameraTake.NoCamera, Child.Read("NoCamera"));
        Assert.True(Child.Sees(begin) && Child.Sees("PlayCtrl"));
        Leave();
    }

    [Fact]
    public void A_show_whose_countdown_was_broken_off_can_be_left()
    {
        Open(105, "限时舞台秀");
        Press("Widgets/play");
        Child.Wait(1);
        // The first tap comes within the countdown and breaks it off. After the second the begin
        // button has to be back, or the child would be stuck.
        Child.Tap("PlayCtrl");
        Child.Wait(1);
        Child.Tap("PlayCtrl");
        Child.Find("Widgets/play");
        Leave();
    }

    [Theory]
    [InlineData(1, true)]
    [InlineData(2, false)]
    public void The_camera_is_asked_for_twice_and_no_photo_is_taken_without_leave(int refusals, bool isTaken)
    {
        Enter();
        IHost real = NativeBridgeHelper.Host;
        // The host is static, so the finally block has to put the real one back even when a check
        // fails.
        NativeBridgeHelper.Host = new Refusing(real, refusals);
        try
        {
            Open(54, "尤克里里拍照");
            Child.Find("btns/take");
            Child.Wait(1.5f);
            Room.TakePicture($"54 refused {refusals}");
            Assert.Equal(!isTaken, SceneObject.FindComponents<Text>().Any(text => text.Value == "您没有摄像头权限"));
            Child.Wait(4);
            Press("btns/take");
            Child.Wait(5);
            Assert.Equal(isTaken, Child.Sees("btns/share"));
            Leave();
        }
        finally { NativeBridgeHelper.Host = real; }
    }

    sealed class Refusing(IHost real, int refusals) : IHost
    {
        /// <summary>
        /// With one refusal the first question gives 1 &lt;= 0, false, and the second 0 &lt;= 0,
        /// true. With two refusals both are false and a third question would be granted, so that
        /// case also fails if the game asks once more before the photo.
        /// </summary>
        public object Call(string method, object[] arguments) =>
            method == "requestPermission" ? refusals-- <= 0 : real.Call(method, arguments);
    }

    [Fact]
    public void The_demonstration_sets_the_length_and_only_accepted_homework_is_reported()
    {
        Open(105, "跟着示范交作业");
        Press("RecordBegin");
        Child.Find("userState");
        Child.Wait(9);
        Room.TakePicture("105 recording");
        WaitFor("Btn_Complete");
        // Nobody has pressed a button to stop: the demonstration ended the take, after ten
        // seconds.
        Assert.Equal(10, new Film(Assert.Single(Films)).Seconds("v"), 0.2);
        Room.Service.Faults.Next("job_submit", refusal);
        // The first press is refused and the second hands in again. Only job_submit is repeated,
        // because the film has been uploaded already.
        Press("Btn_Complete");
        Press("Btn_Complete");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Child.Wait(0.5f);
        Assert.Equal(["play_score_upload_token", "storage", "job_submit", "job_submit", ResultCall], Steps);
        Assert.Empty(Films);
    }

    /// <summary>No later visit offers this film again, so that its hand-in goes on by itself.</summary>
    [Theory]
    [InlineData("the program is killed before the service has it")]
    [InlineData("the program is killed")]
    [InlineData("the child leaves")]
    [InlineData("the child is told of a failure and leaves")]
    [InlineData("the child is told of a failure and records anew")]
    [InlineData("another child signs in")]
    public void A_show_counts_once_whatever_comes_between_its_hand_in_and_the_answer(string between)
    {
        Open(105, "跟着示范交作业");
        Record("RecordBegin", "RecordComplete", "Btn_Complete");
        // The words of each case steer the test, so changing them changes what it does. Here the
        // ending "has it" chooses a request that is dropped, and the others get an answer that is
        // cut off.
        Room.Service.Faults.Next("job_submit", between.EndsWith("has it") ? Fault.Drop : Fault.Cut, -1);
        Press("Btn_Complete");
        Child.WaitUntil(() => Room.Journal.For("job_submit").Length > 0, "hand-in");
        if (between.Contains("killed")) Kill();
        else if (between.StartsWith("another")) Room.SignIn("13900000000");
        else if (between.Contains("told")) WaitForWords(UploadChain.NotHandedIn);
        if (between.EndsWith("anew"))
        {
            // The new take has to be handed in without trouble, so the fault is lifted before it
            // and not only further down.
            Room.Service.Faults.Clear();
            Press("Btn_Replay");
            Record("RecordBegin", "RecordComplete", "Btn_Complete");
            Press("Btn_Complete");
        }
        else if (!Classroom.MenuIsInFront) CSceneManager.BackScene();
        if (between.EndsWith("child leaves")) WaitForWords(GameDataUnUploadManager.OnItsWay);
        Room.Service.Faults.Clear();
        if (between.StartsWith("another"))
        {
            // The hand-in belongs to the first child. While another is signed in nothing may be
            // posted for it, and it goes on once the first is back.
            Child.Wait(5);
            Assert.Empty(Room.Journal.For(ResultCall));
            Room.SignIn();
        }
        Child.WaitUntil(() => Room.Journal.For(ResultCall).Length > 0 && Outbox.Count == 0, "result", 60);
        // A second result would come late, so there is time for one before the count is checked.
        Child.Wait(4);
        Assert.Single(Room.Journal.For(ResultCall));
        // Nothing may be left in the folder for later tries either, or another start would send
        // the homework again.
        Assert.Empty(Directory.GetFiles(Platform.DataFolder + "/_CourseFailReUpload", "*", SearchOption.AllDirectories));
        Assert.True(Classroom.MenuIsInFront);
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void Body_rhythm_shared_and_then_handed_in_is_uploaded_and_submitted_once()
    {
        const string Main = "Result/Buttons/Complete";
        Open(108, "体态律动作业");
        Record("RecordBegin", "LeftButtons/Complete", Main);
        Room.Service.Faults.Next("storage", Fault.Status(500));
        Press("ResultBg/Share");
        WaitForWords(UploadChain.UploadFailed);
        Child.Wait(4);
        // One token was asked for, and the failed upload has not asked for a second.
        Assert.Equal("2", Assert.Single(Room.Journal.For("play_score_upload_token"))["score_type"]);
        Assert.Empty(Room.Journal.For(ResultCall));

        // It goes to the place that was named for the first try.
        Room.Journal.Clear();
        Press("ResultBg/Share");
        Press("ShareWXPanel/View/Right");
        Press(Main);
        // The button is pressed twice, but the steps below allow one upload, one hand-in and one
        // result. The token is missing there because the one of the first try is used again.
        Press(Main);
        WaitFor(ResultPanel);
        Assert.Equal(["storage", "job_submit", ResultCall], Steps);
        Assert.Empty(Films);
        Leave();
    }

    [Theory]
    [InlineData(80, "舞台秀作业", "Widgets/play", "Widgets/play", "Widgets/ok")]
    [InlineData(108, "体态律动作业", "RecordBegin", "LeftButtons/Complete", "Result/Buttons/Complete")]
    public void In_a_special_lesson_homework_is_done_without_being_handed_in(int type, string card, string begin, string stop, string done)
    {
        Enter();
        // This is a global of the Lua environment and outlives the game, so the finally block has
        // to set it back for the tests that follow.
        LuaManager.Instance.GetLuaEnv().DoString("Global.isSpecialLessonOrUser = true");
        try
        {
            Open(type, card);
            Record(begin, stop, done);
            // The label is that of finishing, not of handing in. Accordingly the result is the
            // only request, and the film is deleted without an upload.
            Assert.Equal("完成", Child.Read(done));
            Press(done);
            WaitFor(ResultPanel);
            Assert.Equal([ResultCall], Steps);
            Assert.Empty(Films);
        }
        finally { LuaManager.Instance.GetLuaEnv().DoString("Global.isSpecialLessonOrUser = false"); }
    }

    [Theory]
    [InlineData(108, "体态律动", "LeftButtons/Complete", "Result/Buttons/Complete")]
    [InlineData(105, "跟着示范交作业", "RecordComplete", "Btn_Complete")]
    public void A_film_that_is_finished_under_another_screen_is_there_when_the_child_is_back(int type, string card, string stop, string done)
    {
        Open(type, card);
        Press("RecordBegin");
        Child.Wait(5);
        SceneObject button = Child.Find(stop);
        // The click goes straight to the listener, so that the other screen covers the game before
        // the film can be finished.
        ClickListener.Get(button).onClick(button);
        Child.Cover(CSGames.LittleGameBase.GetCurrGame(type));
        WaitFor(done);
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    /// <summary>A lesson keeps the games that a child has left, for when it comes back.</summary>
    [Fact]
    public void The_late_answer_to_homework_that_was_left_on_its_way_ends_no_new_take()
    {
        Open(108, "体态律动作业");
        Record("RecordBegin", "LeftButtons/Complete", "Result/Buttons/Complete");
        // The place, the material and the mode are read before the game is removed, since the same
        // game is opened again with them.
        CSGames.BodyRhythmPanel left = CSGames.BodyRhythmPanel.instance;
        (SceneObject place, string material, CSGames.LittleGameMode mode) = (left.Transform.Parent.Object, left.jsonDataStr, left.littleGameMode);
        // The answer to the hand-in is held back until the faults are cleared, which happens after
        // the game has been opened anew.
        Room.Service.Faults.Next("job_submit", Fault.Hold, -1);
        SceneObject handIn = Child.Find("Result/Buttons/Complete");
        // No frame has passed yet in which the film could go up.
        ClickListener.Get(handIn).onClick(handIn);
        // The game is removed but not destroyed, so the old hand-in can still get its answer.
        CSGames.LittleGameBase.Remove(108, isDestroy: false);
        Child.WaitUntil(() => Room.Journal.For("job_submit").Length > 0, "hand-in");

        CSGames.LittleGameBase.SetData(108, material, place, mode);
        CSGames.LittleGameBase.BranchPlay(108);
        Child.Find("RecordBegin");
        // Now the late answer arrives, just as the new take begins. It has to post the result of
        // the old homework, but must not open the result panel or stop the take.
        Room.Service.Faults.Clear();
        Press("RecordBegin");
        Child.WaitUntil(() => Room.Journal.For(ResultCall).Length > 0, "result of the homework");
        Child.Wait(5);
        Assert.False(Child.Sees(ResultPanel));
        Press("LeftButtons/Complete");
        Child.Find("Result/Buttons/Complete");
        // The new take is finished but not handed in, so the one result is still that of the old
        // homework.
        Assert.Single(Room.Journal.For(ResultCall));
        Leave();
    }

    [Fact]
    public void A_video_that_does_not_open_is_tried_again_three_times_and_so_is_the_next()
    {
        Open(108, "体态律动");
        Child.Find("RecordBegin");
        foreach (string name in (string[])["none.mp4", "neither.mp4"])
        {
            var lines = Foundation.LogLines.During(() =>
            {
                CSGames.BodyRhythmPanel.instance.SetVideo($"{Platform.DataFolder}/{name}", isJobVideo: false, isLoop: false);
                Child.Wait(3);
            });
            // The first character after the words is the number of the try. Lines without these
            // words give null and add nothing, so "012" means three tries, numbered from 0 and in
            // order. The second name must give the same, which shows that the count starts again
            // for each video.
            Assert.Equal("012", string.Concat(lines.Select(line => line.Text.Split("视频加载失败,重试第").ElementAtOrDefault(1)?[..1])));
        }
    }

    [Theory]
    [InlineData(54, "尤克里里拍照", 1334f / 750, "BFE58A")]
    [InlineData(71, "民乐拍照", 1000f / 750, "3DC98A")]
    public void A_photo_has_camera_and_frame_but_no_buttons_and_its_shares_are_counted(int type, string card, float shape, string frame)
    {
        Open(type, card);
        Child.Find("Scroll View/tip");
        Child.Tap("coverImg", 0.5f, 0.8f);
        Child.Wait(0.6f);
        Press("item1");
        Child.Wait(1.2f);
        Room.TakePicture($"{type} frames");
        Press("btns/take");
        Press("btns/share");
        // Sharing twice makes the "2" under the second key of click_count below.
        Press("btns/share");
        Room.TakePicture($"{type} photo");

        // Any of the pictures will do. All are deleted, so that the other case does not find them.
        string[] files = Directory.GetFiles(Platform.DataFolder, "Screenshot_*.png");
        Texture photo = Texture.Decode(File.ReadAllBytes(files[0]));
        foreach (string file in files) File.Delete(file);
        // Places are given as fractions, so one check fits photos of different sizes. At 1000 by
        // 750, At(0.3f, 0.85f) reads column 300 of row 637. Both fractions have to stay below 1.
        Color32 At(float x, float y) => photo.GetPixels()[(int)(y * photo.Height) * photo.Width + (int)(x * photo.Width)];
        Assert.Equal(shape, (float)photo.Width / photo.Height, 0.01);
        Assert.True(Film.IsNear(At(0.3f, 0.85f), MadeCamera.FrontWall), "The camera's picture is missing.");
        Assert.True(Film.IsNear(At(0.5f, 0.02f), Color.Parse(frame)), "The frame is missing or covered.");
        if (type == 54) Assert.True(Film.IsNear(At(0.06f, 0.9f), Color.Parse(frame)), "The back button is on the photo.");

        var pushed = new Texture(8, 8);
        // The texture is registered under a number and announced by it, and the camera view has to
        // show this very object, not a copy.
        ExternalTexture.Register(98, pushed);
        CSGames.FramedPhotoGame.updateCallBack(98, 0);
        Assert.Same(pushed, Child.Find("cameraimg").Get<RawImage>().Texture);

        Press("btns/goon");
        WaitFor(ResultPanel);
        // The text is compared character by character, so the blanks after the inner commas and
        // the quoted numbers count too.
        Assert.Equal("""{"click_count":{"1":"0", "2":"2", "3":"0"}}""", Room.Journal.For(ResultCall)[0]["result_data"]);
        Leave();
    }
}
