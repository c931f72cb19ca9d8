/*
 * Drives uploads of films, sound recordings and pictures against the test service, then checks
 * what arrived, what was sent again and what the child saw. A test usually opens a view, queues
 * failures in Room.Service.Faults, starts an upload, lets time pass with Child.WaitUntil or
 * Child.Wait, and reads Room.Journal or the service's store. A fault queued with a count is used
 * up by that many calls, and one with -1 lasts until Faults.Clear, so faults must be queued before
 * the call they are meant for. The native host and the picture callback are static state that
 * outlives a test, so they are put back at the end.
 */
using System.Text.Json.Nodes;
using System.Web;
using CSAppScripts;
using CSGames;
using CSUtils;
using Games;
using MusicEngine.Recording;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Tests.Recording;

/// <summary>
/// xUnit runs the classes of one collection one after another. These tests need that, because they
/// change static state such as NativeBridgeHelper.Host and the upload queue.
/// </summary>
[Collection("stage")]
public sealed class UploadTests(Classroom room) : RecordingRoom(room)
{
    /// <summary>
    /// Makes a file that begins like an MP4 but can't be played. It is 100 bytes long plus the
    /// given megabytes, so NewFilm(200) has 209,715,300 bytes. The cast to long keeps the shift
    /// from overflowing at 2048 megabytes and above.
    /// </summary>
    static string NewFilm(int megabytes = 0)
    {
        string path = Take.NewPath();
        Directory.CreateDirectory(Path.GetDirectoryName(path));
        using FileStream file = File.Create(path);
        file.Write("\0\0\0\0ftyp"u8);
        file.SetLength(100 + ((long)megabytes << 20));
        return path;
    }

    [Fact]
    public void A_large_film_goes_up_with_progress_and_without_being_held_in_memory()
    {
        NewView();
        var take = new Take(NewFilm(200));
        // The start value of held lies far above the limit checked below, so the test fails if the
        // progress never reports exactly 0.5 and nothing is measured.
        long before = GC.GetTotalMemory(true), held = long.MaxValue;
        void Watch(float progress)
        {
            if (progress == 0.5f) held = GC.GetTotalMemory(true) - before;
        }
        take.Upload(new UploadPlan(this) { Progress = Watch, Speaks = false }, _ => { });
        Child.WaitUntil(() => !take.IsBusy, "end of the upload");

        // The limit of 60 MiB is well below the film's 200, so a film read whole into memory would
        // break it. Negative values pass, since the collector may have freed older objects
        // meanwhile.
        Assert.InRange(held, long.MinValue, 60 << 20);
        string stored = Path.Combine(Room.Service.Store.UploadFolder, take.Ticket.Key);
        Assert.Equal(new FileInfo(take.Path).Length, new FileInfo(stored).Length);
        File.Delete(stored);
    }

    /// <summary>
    /// Film 1 loses both tries at the token: the error body ends the first, the six failures the
    /// second. Film 2 fails once at the storage and gets through at its second try. Film 3 is
    /// stored at once. The six failures of upload/record only delay the reports, which the Outbox
    /// brings to the service later.
    /// </summary>
    [Fact]
    public void The_queue_tries_each_file_twice_and_one_failure_costs_no_other_file()
    {
        NewView();
        Room.SignIn();
        Room.Service.Faults.Next("upload/token", Fault.Body("""{"error":1}"""));
        Room.Service.Faults.Next("upload/token", Fault.Status(500), 6);
        Room.Service.Faults.Next("storage", Fault.Status(500));
        Room.Service.Faults.Next("upload/record", Fault.Status(500), 6);
        for (int i = 1; i <= 3; i++) QiNiuUploadManager.UpLoadRecordFile(NewFilm(), new() { ["score"] = $"{i}" });
        Child.WaitUntil(() => QiNiuUploadManager.instance == null, "end of the queue");
        Assert.False(Shows(APIRequest.TryLater), "Nobody waits for them.");
        Child.WaitUntil(() => Outbox.Count == 0, "both places at the service", 120);

        Assert.Equal(["2", "3"], Room.Journal.For("upload/record").Where(entry => entry.Status == 200)
            .Select(entry => entry["score"]).Order());
        // Film 2 is sent twice under one key, so a second try keeps its ticket; film 3 has a key
        // of its own. Film 1 never came as far as the storage.
        string[] keys = [.. Room.Journal.For("storage").Select(entry => entry["key"])];
        Assert.True(keys.Length == 3 && keys[0] == keys[1] && keys[1] != keys[2]);
    }

    /// <summary>
    /// Writes a recording of 32000 silent samples. Silence is enough, because the tests look at
    /// where the file arrives and not at its sound.
    /// </summary>
    static void Record(string path)
    {
        var recorder = new WavRecorder(32000);
        recorder.Start(path);
        recorder.Write(new float[32000]);
        recorder.Stop();
    }

    /// <summary>Its MP3 was still being made, it waited for its turn, or the service had refused it.</summary>
    [Theory, InlineData(".wav"), InlineData(".mp3")]
    public void A_sound_recording_that_the_program_left_behind_arrives_in_the_next_run(string ending)
    {
        NewView();
        Room.SignIn();
        Directory.CreateDirectory(WaitingRecordings.Folder);
        // The note is always made for the MP3's name, even where only 17.wav exists, so the next
        // run has to find the WAV through the name of the MP3 it should become.
        string mp3 = $"{WaitingRecordings.Folder}/17.mp3", made = Path.ChangeExtension(mp3, ending);
        WaitingRecordings.Note(mp3, new() { ["score"] = "80" });
        Record(made);
        Room.Restart(() => { });
        // The new login has ended the one that the program began with.
        Child.Wait(1);
        Child.WaitUntil(() => QiNiuUploadManager.instance == null, "end of the first tries");
        Room.SignIn();
        Child.WaitUntil(() => Room.Journal.For("upload/record").Length > 0, "recording");
        Assert.Equal("80", Room.Journal.For("upload/record")[0]["score"]);
        Child.Wait(0.5f);
        // The MP3 stays after the upload, while the WAV must be gone. The test then deletes the
        // MP3 itself, so that it is not taken for a waiting recording later.
        Assert.Equal([mp3], Directory.GetFiles(WaitingRecordings.Folder));
        File.Delete(mp3);
    }

    /// <summary>
    /// Twenty recordings are queued for one child, and another signs in before they are through.
    /// The rest must wait until the first child is back, and then carry that child's uid in both
    /// the fields and the headers.
    /// </summary>
    [Fact]
    public void Recordings_wait_for_their_own_child()
    {
        NewView();
        Room.SignIn();
        string owner = UserHelper.Instance.UID;
        for (int i = 1; i <= 20; i++) QiNiuUploadManager.UpLoadRecordFile(NewFilm(), new() { ["score"] = $"{i}" });
        Room.SignIn("13900000001");
        Child.WaitUntil(() => QiNiuUploadManager.instance == null, "end of the queue");
        Child.Wait(1);
        // At most 19 may have arrived by now. With all 20 through before the change of child,
        // nothing would have been left waiting and the test would prove nothing.
        Assert.InRange(Room.Journal.For("upload/record").Length, 0, 19);
        Room.SignIn();
        Child.WaitUntil(() => Room.Journal.For("upload/record").Length == 20, "all recordings", 60);
        Assert.All(Room.Journal.For("upload/record"), entry => Assert.Equal((owner, owner), (entry["uid"], entry.Headers["uid"])));
    }

    /// <summary>The result's answer has named its place while the MP3 was being made, and then the program ended.</summary>
    [Fact]
    public void A_recording_whose_place_is_known_arrives_there_in_the_next_run()
    {
        NewView();
        Room.SignIn();
        UploadTicket ticket = null;
        UploadChain.RequestTicket("upload/token", null, given => ticket = given);
        Child.WaitUntil(() => ticket != null, "place");
        string mp3 = $"{WaitingRecordings.Folder}/18.mp3";
        Directory.CreateDirectory(WaitingRecordings.Folder);
        Record(Path.ChangeExtension(mp3, ".wav"));
        // Follow ties the recording to the result by name, and TakePlace hands the place to what
        // follows that name, so Follow has to come first.
        WaitingRecordings.Follow(mp3, "a result");
        WaitingRecordings.TakePlace("a result",
            new JsonObject { ["data"] = new JsonObject { ["key"] = ticket.Key, ["token"] = ticket.Token } });
        // Clearing the journal during the restart makes its first storage entry belong to the new
        // run.
        Room.Restart(Room.Journal.Clear);
        Child.WaitUntil(() => Room.Journal.For("storage").Length > 0, "recording");
        Assert.Equal((ticket.Key, 200), (Room.Journal.For("storage")[0]["key"], Room.Journal.For("storage")[0].Status));
        File.Delete(mp3);
    }

    /// <summary>
    /// A missing file ends the list: "film missing film" stores 1 film and answers false, and the
    /// last film is not sent. A null entry is passed over, so "film null" still succeeds, but a
    /// list of nothing except null counts as failed.
    /// </summary>
    [Theory]
    [InlineData("film film film", 3, true)]
    [InlineData("film missing film", 1, false)]
    [InlineData("film null", 1, true)]
    [InlineData("null", 0, false)]
    public void A_list_of_videos_ends_with_one_answer(string videos, int stored, bool isDone)
    {
        NewView();
        JsonNode Entry(string kind) => kind == "null" ? null : new VideoInfo(1, kind, kind == "film" ? NewFilm() : "gone.mp4").ToJson();
        List<bool> answers = [];
        UploadVideoManager.Get().UpLoadVideoToWX(new JsonArray([.. videos.Split(' ').Select(Entry)]).ToJsonString(), answers.Add);
        Child.WaitUntil(() => answers.Count > 0 || Child.Sees("NumText"), "overlay");
        Room.TakePicture("list " + videos);
        Child.Wait(1);
        // The second that passed before gives a surplus answer time to come; comparing the whole
        // list then catches it.
        Assert.Equal([isDone], answers);
        Assert.Equal(stored, Room.Journal.For("storage").Length);
        Assert.False(Child.Sees("NumText"));
    }

    /// <summary>The storage of a slow line: films are on their way until the child stops them.</summary>
    sealed class SlowStorage(IHost real) : IHost
    {
        public List<object[]> Kept { get; } = [];

        /// <summary>
        /// An upload is noted and left unanswered, which keeps it on its way for as long as the
        /// test likes. A stop is answered at once through the callback, with the upload's first
        /// argument in front. Other calls go to the real host.
        /// </summary>
        public object Call(string method, object[] arguments)
        {
            if (method == "uploadVideo") Kept.Add(arguments);
            else if (method == "stopUpload") NativeBridgeHelper.Receive("onQiniuUploadCallback", arguments[0] + "▅0");
            else return real.Call(method, arguments);
            return null;
        }
    }

    [Fact]
    public void The_end_of_a_challenge_sends_its_film_once_however_often_it_is_tapped_and_again_after_a_failure()
    {
        const string Panel = "ChallengeResultPanel", Upload = Panel + "/View/Again", Overlay = "UploadingProgress(Clone)";
        const string Failure = "分享失败！！！";
        NewView();
        PanelManager.ShowPanel(Panel, null, new Dictionary<object, object>
        {
            ["video_count"] = 1,
            ["video_json"] = new JsonArray(new VideoInfo(1, "film", NewFilm()).ToJson()).ToJsonString(),
            ["backAct"] = (Action)(() => { }),
        });
        // Holding the event itself lets the test raise a tap while the overlay lies over the
        // button.
        UiEvent tapped = Child.Find(Upload).Get<Button>().Clicked;
        Child.WaitUntil(() => !Shows(Failure), "end of what was said before");

        IHost real = NativeBridgeHelper.Host;
        var storage = new SlowStorage(real);
        NativeBridgeHelper.Host = storage;
        try
        {
            // No frame has passed yet in which the service could give a ticket.
            tapped.Raise();
            Assert.True(Child.Sees(Overlay));
            tapped.Raise();
            Child.WaitUntil(() => storage.Kept.Count > 0, "film on its way");
            tapped.Raise();
            Child.Wait(0.5f);
            Room.TakePicture("challenge whose film goes up");
            Child.Tap(Overlay);
            Assert.False(Shows(Failure));
            // Three taps, one before the ticket and one during the upload among them, have started
            // a single upload. The tap on the overlay outside its stop button has not ended it.
            Assert.Single(storage.Kept);

            void Stop()
            {
                Child.Tap(Overlay + "/Stop");
                Child.WaitUntil(() => !Child.Sees(Overlay), "end of the upload");
                Child.Wait(0.3f);
                Assert.False(Shows(Failure), "The child has stopped it itself.");
            }
            Stop();
            Room.TakePicture("challenge whose upload was stopped");
            // The storage may have taken it all the same: with another ticket it would be a second work.
            for (int sent = 2; sent <= 3; sent++)
            {
                Press(Upload);
                // Kept is never emptied, so it counts the uploads since the start: 2 after the
                // first repeat, 3 after the second.
                Child.WaitUntil(() => storage.Kept.Count == sent, "film on its way again");
                Stop();
            }
            // Three uploads of the same film have asked for a ticket once.
            Assert.Single(Room.Journal.For("product/create"));
        }
        finally { NativeBridgeHelper.Host = real; }

        Room.Service.Faults.Next("storage", Fault.Status(500), -1);
        Press(Upload);
        WaitForWords(Failure);
        Room.TakePicture("challenge whose upload failed");
        Assert.False(Child.Sees(Overlay));
        Room.Service.Faults.Clear();
        Press(Upload);
        Child.WaitUntil(() => !Child.Sees(Upload), "work at the service");
        // The journal holds the failed calls too, so only those with status 200 are counted.
        Assert.Single(Room.Journal.For("storage"), entry => entry.Status == 200);
        Press(Panel + "/View/Continue");
    }

    [Theory, InlineData(false), InlineData(true)]
    public void A_film_is_one_work_although_the_answers_with_its_place_were_lost(bool isAskedByItsScreen)
    {
        NewView();
        Room.SignIn();
        var works = Room.Service.Store.Recordings;
        int before = works.Count;
        var plan = new UploadPlan(this) { Speaks = false, TokenCall = "product/create" };
        if (isAskedByItsScreen)
            plan = plan with { AskTicket = store => RecordVideoController.RequestToken(null, UploadChain.Hand(store)) };
        string film = NewFilm();
        // Each call wraps the path in a new Take, so a place that is remembered between two calls
        // can't be kept in the take object.
        UploadOutcome Send(string path)
        {
            UploadOutcome? end = null;
            new Take(path).Upload(plan, outcome => end = outcome);
            Child.WaitUntil(() => end != null, "end of the upload", 600);
            return end.Value;
        }
        Room.Service.Faults.Next("", Fault.Cut, -1);
        // The service handles these requests and only its answers are lost, so it may have made a
        // work already. The third call must get that same work: the count rises by 1, and by
        // another 1 only for a different film.
        Assert.Equal([UploadOutcome.NoToken, UploadOutcome.NoToken], [Send(film), Send(film)]);
        Room.Service.Faults.Clear();
        Assert.Equal(UploadOutcome.Uploaded, Send(film));
        Assert.Equal(before + 1, works.Count);
        Assert.Equal(UploadOutcome.Uploaded, Send(NewFilm()));
        Assert.Equal(before + 2, works.Count);
    }

    [Fact]
    public void A_shared_link_opens_the_page_and_the_film_and_the_work_is_listed_for_its_owner_only()
    {
        RawImage view = NewView();
        Room.SignIn("13900000001");
        ShareWorksToWeChat.Instance.OnShareBtnClick(view, NewFilm(), "piano_dpb_share");
        Press("ShareWXPanel/View/Right");
        var link = new Uri(Platform.Clipboard);
        string film = HttpUtility.ParseQueryString(link.Query)["url"];
        Assert.Equal("#/piano_dpb_share", link.Fragment);

        using var browser = new HttpClient();
        string TypeAt(string address) =>
            browser.Send(new HttpRequestMessage(HttpMethod.Get, address)).Content.Headers.ContentType.MediaType;
        Assert.Equal(("text/html", "video/mp4"), (TypeAt(link.AbsoluteUri), TypeAt(film)));
        Assert.Equal([film], Works());
        // The song's name has to be encoded, because a bare & would end the songName parameter.
        // Here the spaces become + and the & becomes %26.
        string named = UploadChain.PerformanceLink(new UploadTicket("", "", "", "", film, ""), "小星 & 我");
        Assert.EndsWith("&songName=%E5%B0%8F%E6%98%9F+%26+%E6%88%91#/reverir_share", named);
        Room.SignIn();
        Assert.DoesNotContain(film, Works());
    }

    string[] Works()
    {
        JsonNode answer = null;
        APIRequest.Create().Send(APIRequest.kHttpMethodPOST, "product/index", new() { ["page"] = "1" },
            (_, _, text) => answer = JsonReading.Parse(text));
        Child.WaitUntil(() => answer != null, "list of works");
        return [.. answer.At("data").Items().Select(work => work.Text("video_url"))];
    }

    /// <summary>
    /// The second Save of a round comes while the first is unanswered and is ignored. With "1" the
    /// take counts as saved, so round two asks for nothing and 1 call remains. With "0" round two
    /// may ask again, which makes 2.
    /// </summary>
    [Theory]
    [InlineData("1", 1)]
    [InlineData("0", 2)]
    public void A_take_is_saved_once_and_only_when_the_album_took_it(string answer, int tries)
    {
        NewView();
        var take = new Take(NewFilm());
        WithAlbum(answer, album =>
        {
            for (int round = 0; round < 2; round++)
            {
                take.Save();
                take.Save();
                Child.Wait(0.1f);
            }
            Assert.Equal((answer == "1", tries), (take.IsSaved, album.Calls.Count));
        });
    }

    [Fact]
    public void A_panel_of_questions_reaches_album_and_service_as_a_picture()
    {
        Room.Service.Faults.Next("exam/user_score", Fault.Status(500), 2);
        // The view is 200 wide and its centre lies 617 right of the middle. In a stage 1334 wide
        // its right edge at 717 is 50 beyond the border at 667, so the picture keeps 150 of the
        // 200.
        RawImage view = NewView();
        (view.Color, view.Rect.SizeDelta, view.Rect.AnchoredPosition) = (Color.red, new Vector2(200, 100), new Vector2(617, 50));
        var saver = view.Object.Add<SaveQuaestionImage>();
        WithAlbum("1", album =>
        {
            saver.UpLoadAndSave(view.Rect);
            Child.WaitUntil(() => Room.Journal.For("exam/user_score").Any(report => report.Status == 200), "report that gets through", 60);
            Texture picture = Texture.Decode(File.ReadAllBytes(album.Calls[0].Split(' ')[0]));
            Assert.Equal((150, 100), (picture.Width, picture.Height));
            Assert.All(picture.GetPixels(), pixel => Assert.True(Film.IsNear(pixel, Color.red)));
        });
    }

    [Fact]
    public void A_picture_that_is_sent_again_because_its_answers_were_lost_is_stored_once()
    {
        NewView();
        Room.SignIn();
        string picture = Platform.DataFolder + "/sheet.png";
        File.WriteAllText(picture, "a sheet");
        int Stored() => Directory.GetFiles(Room.Service.Store.UploadFolder, "*.jpg").Length;
        int before = Stored();
        List<string> taken = [];
        ShareWorksToWeChat.Instance.upLoadImageCall = (address, _) => taken.Add(address);
        Room.Service.Faults.Next("upload_material", Fault.Cut, -1);
        ShareWorksToWeChat.Instance.GetUpLoadImageToken("sheet", picture);
        WaitForWords(APIRequest.TryLater);
        Room.Service.Faults.Clear();
        ShareWorksToWeChat.Instance.GetUpLoadImageToken("sheet", picture);
        Child.WaitUntil(() => taken.Count == 1, "address");
        // The repeated call has found the picture that the service had stored before its answer
        // was lost. Once an address has come back, the same call stores a new picture, hence 2
        // more at the end.
        Assert.Equal(before + 1, Stored());
        // What was answered is over.
        ShareWorksToWeChat.Instance.GetUpLoadImageToken("sheet", picture);
        Child.WaitUntil(() => taken.Count == 2, "second address");
        ShareWorksToWeChat.Instance.upLoadImageCall = null;
        Assert.Equal(before + 2, Stored());
    }

    [Fact]
    public void The_share_panel_names_the_place_and_scripts_save_their_code()
    {
        RawImage view = NewView();
        WithAlbum("1", album =>
        {
            (SharePanel.shareType, SharePanel.url, SharePanel.content) = (ShareType.ShareUrl, "link", "text");
            PanelManager.ShowPanel("SharePanel");
            Press("View/QQ");
            Room.TakePicture("share panel");
            Press("View/Close");
            Assert.Equal(["link text 24"], album.Calls);
            Assert.False(Child.Sees("SharePanel"));

            LuaManager.Instance.GetLuaEnv()["view"] = view;
            // The code has 29 modules of 4 pixels, with a margin of 4 modules. Its upper left eye
            // is 7 modules or 28 pixels wide and begins at x = 16. Counted from the bottom it
            // begins at y = 116 - 16 - 28 = 72.
            LuaManager.Instance.DoString("""
                local code = QRCodeMgr.SetTexture(116, 116)
                code:Draw(view, 'hello') code:SaveToLocal('code.png') code:SaveToPhoneAlbum()
                CTexture2D.SaveTexture(CTexture2D.Arr_ToTex(CTexture2D.Tex2DSplit22(CTexture2D.LoadTexture2DWWW('code.png'), 16, 72, 28, 28)), 'eye.png')
                escaped = pcall(code.SaveToLocal, code, '../code.png')
                """);
            Child.Wait(0.5f);
            // pcall gives false when the call raises an error, so the path that leads out of the
            // scripts' folder was refused.
            Assert.Equal(false, LuaManager.Instance.GetLuaEnv()["escaped"]);
            Assert.True(album.Calls.Count == 2 && !File.Exists(CTexture2D.SharePath));
            // The upper left eye of the code, read across its middle.
            Color32[] eye = Texture.Decode(File.ReadAllBytes(Platform.DataFolder + "/scripts/eye.png")).GetPixels();
            // Row 14 of 28 lies in the fourth of the eye's seven modules, and every fourth pixel
            // is the first of a module.
            Assert.Equal("#.###.#", string.Concat(Enumerable.Range(0, 7).Select(module => eye[14 * 28 + module * 4].r == 0 ? '#' : '.')));
        });
    }

    [Theory]
    [InlineData(1875)]
    [InlineData(1500)]
    [InlineData(750)]
    public void A_long_page_becomes_one_picture_with_its_top_on_top(int height)
    {
        RawImage page = NewView();
        page.Rect.AnchorMin = page.Rect.AnchorMax = page.Rect.Pivot = new Vector2(0.5f, 1);
        (page.Rect.SizeDelta, page.Texture) = (new Vector2(1334, height), new Texture(1, 3) { PointFilter = true });
        Color32[] stripes = [Color.red, Color.green, Color.blue];
        page.Texture.SetPixels(stripes);
        string path = null;
        // The margins of 20 and 1214 leave 1334 - 20 - 1214 = 100 pixels of the page's width.
        page.Object.Add<CutLongPlate>().ScreenShots(page.Rect, page.Object.GetInParents<Canvas>(),
            saved => path = saved, new Vector4(20, 1214, 0, 0));
        Child.WaitUntil(() => path != null, "picture");

        Texture picture = Texture.Decode(File.ReadAllBytes(path));
        Color32[] pixels = picture.GetPixels();
        Assert.Equal((100, height), (picture.Width, picture.Height));
        // The stripes meet at multiples of 25, such as 625 and 1250 for a height of 1875. Starting
        // at 5 keeps the sampled rows off these borders, where colours may mix.
        for (int y = 5; y < height; y += 25) Assert.True(Film.IsNear(pixels[y * 100], stripes[y * 3 / height]), $"Row {y}");
    }

    /// <summary>The address of a portrait often has no ending.</summary>
    [Theory]
    [InlineData("band.png?merged", null)]
    [InlineData("band.png?hotel", """{"portal":"login"}""")]
    [InlineData("band", "<html>Welcome</html>")]
    public void Those_who_wait_for_one_picture_share_a_request_and_a_failure_is_not_final(string name, string foreign)
    {
        NewView();
        string url = Room.Service.Address + "/uploads/" + name;
        File.Copy(Platform.PackagedFolder + "/samples/GSimple_ExchangePuzzle/band.png",
            Path.Combine(Room.Service.Store.UploadFolder, name.Split('?')[0]), true);
        List<Sprite> got = [];
        Room.Service.Faults.Next("uploads/band", foreign == null ? Fault.Status(500) : Fault.Body(foreign));
        // The first asker gets the failure. The next three ask together and share the second
        // request, and the last gets the picture without a third, so the journal shows 2 requests
        // for 5 answers.
        foreach (int askers in (int[])[1, 3, 1])
        {
            for (int i = 0; i < askers; i++) CLoadImage.Load(url, got.Add);
            BackgroundWork.Settle();
            Child.Wait(0.1f);
        }
        Assert.Equal([false, true, true, true, true], got.Select(sprite => sprite != null));
        Assert.Equal(2, Room.Journal.For("uploads/band").Length);
    }
}
