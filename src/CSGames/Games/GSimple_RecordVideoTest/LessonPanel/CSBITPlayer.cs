/*
 * Plays a built-in lesson's video under a slider that carries a marker for each of its events.
 * OnCreated wires the controls and puts the video in its place, then JsonParse fills
 * bitPlayerData, makes the markers and opens the video. The markers get their positions only when
 * OnPrepared learns the video's length. A waiting screen covers the time from OpenVideo until the
 * video is prepared, fails, or a download event reports success.
 */
using CSGames;

namespace GamesTools;

/// <summary>Plays a built-in lesson's video with its events as markers along the slider, for checking their times.</summary>
public sealed class CSBITPlayer : Component
{
    const string Folder = "GSimple_RecordVideoTest/Prefabs/",
        DownloadEvent = nameof(AIEventType.OnLessonDownloading), WaitTitle = "下载小游戏资源";
    const string LessonId = "000554";

    public VideoPlayer videoPlayer;
    public RawImage videoPlayerImg;
    public Slider _videoSeekSlider;
    public Button m_editorModelBtn;
    public Text videoNameText, video_playTimeText, video_allTimeText;
    public Image m_GamePlay, m_GamePause;
    public bool isEnditr;
    readonly UIFakeProgress _uiFakeProgress = new();
    CButton _editorModelBtn;
    string currVideoPath;
    /// <summary>
    /// Seconds. Ten holds until the video is prepared, and stays if it reports no length, so the
    /// markers' places are never divided by zero.
    /// </summary>
    float videoTotalLen = 10;
    /// <summary>
    /// _isSeekCompleted is false from a move of the slider until the player reports the seek done.
    /// isWaiting is true while the waiting screen is up.
    /// </summary>
    bool _isSeekCompleted = true, isWaiting;

    [NotCopied] public BITPlayerData bitPlayerData { get; } = new();

    public static CSBITPlayer GetObj(UiRect parent) =>
        LittleGameAssetsTools.LoadGo(Folder + "CSBITPlayer", parent.Object).Get<CSBITPlayer>();

    protected override void OnCreated()
    {
        Platform.NeverSleep = true;
        ScreenResolution.SetAppropriateResolution();
        BLEHelper.instance.TurnOffAllLight();
        CEventManager.Instance.Register(DownloadEvent, OnDownload);
        // The player's handlers must be attached before JsonParse opens the video, or its Prepared
        // event could be missed and the wait would not end.
        InitUI();
        string answer = LittleGameAssetsTools.Load<TextAsset>(Folder + "lessons_1284_include_children=false.json").Text;
        FillCache(JsonReading.Parse(answer).At("data").Text("video_url"));
        JsonParse(answer, LessonId);
    }

    /// <summary>The built-in lesson is the first sample lesson, whose video comes with the program.</summary>
    static void FillCache(string url)
    {
        // JsonParse builds its path from the same address and lesson id, so the copy made here is
        // the one OpenVideo finds.
        string path = LessonUtil.URLtoLessonPath(url, LessonId, false);
        if (!File.Exists(path)) CFile.CopyFile(Platform.PackagedFolder + "/lessons/1/film.mp4", path);
    }

    protected override void OnDestroyed()
    {
        // The event manager outlives this panel and would go on calling OnDownload on a destroyed
        // one.
        CEventManager.Instance.UnRegister(DownloadEvent, OnDownload);
        EndWait();
    }

    void InitUI()
    {
        ShowPlaying(false);
        CStgUI.Get(m_GamePlay.Object).onClick = (_, _) => Play(true);
        CStgUI.Get(m_GamePause.Object).onClick = (_, _) => Play(false);
        _videoSeekSlider.Changed.Add(SetVideoProgress);
        videoPlayer.Prepared += OnPrepared;
        videoPlayer.Failed += _ => EndWait();
        videoPlayer.SeekCompleted += () => _isSeekCompleted = true;
        DeveloperGame.LogEvents(videoPlayer, () => $"....视频加载完成........{videoPlayer}.....length={videoPlayer.Length}", () => videoTotalLen);
        _editorModelBtn = CButton.GetObj(m_editorModelBtn);
        _editorModelBtn.onClickEvent = () =>
        {
            isEnditr = !isEnditr;
            SetModel();
        };
        // A double tap on the video opens the choice of game types, but only in edit mode.
        CStgUI.Get(videoPlayer.Object).onClick = (_, taps) =>
        {
            if (taps == 2 && isEnditr) GameTypeView.S_Open();
        };
        SetModel();
    }

    void Play(bool isPlaying)
    {
        ShowPlaying(isPlaying);
        if (isPlaying) videoPlayer.Play();
        else videoPlayer.Pause();
    }

    void ShowPlaying(bool isPlaying) => (m_GamePlay.Object.Active, m_GamePause.Object.Active) = (!isPlaying, isPlaying);

    public void SetModel() =>
        (_editorModelBtn.m_text.Value, _editorModelBtn.m_text.Color) = isEnditr ? ("编辑模式", Color.red) : ("播放模式", Color.white);

    public void JsonParse(string jsonStr, string lessonId)
    {
        // event_data is a string that itself holds JSON, so it is parsed a second time.
        JsonNode lesson = JsonReading.Parse(jsonStr).At("data"), document = JsonReading.Parse(lesson.Text("event_data"));
        int total = 0;
        foreach (JsonNode e in document.At("events").Items())
        {
            // An event's time counts from the event before, so the running sum gives its start:
            // gaps of 1000 and 2500 give starts of 1000 and 3500.
            total += e.Int("time");
            int[] rules = JSONUtil.ConvertIntArr(e.At("ruleArr"));
            bitPlayerData.AddBITNode(total, e.Int("time"), e.Int("type"), e.Int("resourceId"), e.Int("subType"), e.Int("limitTime"), rules);
        }
        foreach (JsonNode r in document.At("resources").Items())
            bitPlayerData.AddBITResource(r.Int("id"), r.Text("name"), r.Int("type"), r.Int("sub_type"), r.Text("data"));
        videoNameText.Value = lesson.Text("name");
        // Comes before the video is opened, because OnPrepared reaches each marker through
        // m_uiNode, which SetData fills in here.
        MakeMarkers();
        if (lesson.Text("video_url") == "") DevLog.LogError("The lesson has no video_url.");
        else OpenVideo(LessonUtil.URLtoLessonPath(lesson.Text("video_url"), lessonId, false));
    }

    void MakeMarkers()
    {
        UiRect content = UITools.GetControl<UiRect>(_videoSeekSlider, "EventNodeContent"),
            model = UITools.GetControl<UiRect>(content, "SublineDotNode");
        // The index becomes the marker's name and follows the order of the lesson.
        foreach ((int i, BITNodeData node) in bitPlayerData.eventNodeArr.Index())
        {
            SceneObject marker = Copy(model.Object, content);
            marker.Name = i.ToString();
            new UIEventNode().SetData(i, (UiRect)marker.Transform, content, node);
        }
    }

    void OpenVideo(string path)
    {
        isWaiting = true;
        SystemTipsUI.onLoadGoEvent = null;
        SystemTipsUI.WaitOpen(WaitTitle);
        _uiFakeProgress.Start(WaitTitle, 5, (_, progress, _) => SystemTipsUI.LoadProgre(progress, "课程资源下载进度"));
        DevLog.LogError("mp4路径......" + path);
        // The player is given a name ending in .mp4; a file stored without that ending is copied
        // to one that has it.
        currVideoPath = path.EndsWith(".mp4") ? path : path + ".mp4";
        if (currVideoPath != path) CFile.CopyFile(path, currVideoPath);
        videoPlayer.Url = currVideoPath;
        // Started and paused at once, the video loads but stands still until the play button is
        // pressed.
        videoPlayer.Play();
        videoPlayer.Pause();
    }

    void OnPrepared()
    {
        videoTotalLen = videoPlayer.Length > 0 ? (float)videoPlayer.Length : 10;
        video_allTimeText.Value = $"/{videoTotalLen:0}";
        bitPlayerData.SetEventNodePos(videoTotalLen);
        EndWait();
    }

    void OnDownload(object[] news)
    {
        // The first entry tells whether the download is done. Only true ends the wait; other news
        // is just logged.
        if (news.Length < 2) return;
        DevLog.LogError("下载进度......." + CString.ToStr(news));
        if (news[0] is true) EndWait();
    }

    void EndWait()
    {
        // Several events may end the same wait; after the first, further calls do nothing.
        if (!isWaiting) return;
        isWaiting = false;
        _uiFakeProgress.End(false);
        SystemTipsUI.WaitClose();
    }

    public void SetVideoProgress(float progress)
    {
        DevLog.Log($"设置进度.......{progress}.....{videoTotalLen * progress}....{videoPlayer.Time}/{videoTotalLen}......{currVideoPath}");
        _isSeekCompleted = false;
        // The slider's part of the whole becomes seconds: 0.25 of a 40-second video seeks to
        // second 10.
        videoPlayer.Time = videoTotalLen * progress;
        video_playTimeText.Value = $"{videoPlayer.Time:0}";
    }

    protected override void OnFrame()
    {
        videoPlayerImg.Texture = videoPlayer.Texture;
        // During a seek the text keeps what SetVideoProgress wrote, so it does not flicker back to
        // the old time.
        if (videoPlayer.IsPlaying && _isSeekCompleted) video_playTimeText.Value = $"{videoPlayer.Time:0}";
    }
}
