namespace CSGames;

// The row of windows, the choice of an instrument, and the one player that shows a recording in any view.
public sealed partial class MoreVideoRecordLayer
{
    const string Windows = "", RecordWindow = "Center/RecordWindow", Recorded = "Center/CompleteRecord", Finished = "Center/Compoun";
    const float ButtonStays = 2, DesignHeight = 750;

    static readonly string[] groups = ["OneVideo", "TwoVideo", "ThreeVideo", "FourVideo"];
    static readonly string[] views = [Recorded, Finished, "Adjusting", "GameContent"];

    public MediaPlayer player;
    [TemplateField] Sprite playVideoSprite, pauseVideoSprite;
    /// <summary>A point of the progress that has been reached.</summary>
    [TemplateField] Sprite selectSprite;
    /// <summary>The stage's apron, which fills what a tall screen has beyond the design.</summary>
    [TemplateField] SceneObject mask2;
    [TemplateField] Sprite[] guideBgPathArr = [];

    SceneObject recordWindowParent;
    SceneObject[] recordWinddowArr = [];
    Image[] planPointImgArr = [];
    Sprite aheadSprite;
    /// <summary>What was kept, for each window.</summary>
    Take[] takes = [];
    /// <summary>What the service is told of each of them.</summary>
    (JsonNode Material, float Seconds)[] works = [];
    /// <summary>From 1.</summary>
    int recordWindowIndex, initVideoIndex;
    /// <summary>The instrument that the child chose, -1 and none at first.</summary>
    int selectScoreId = -1;
    SceneObject currentSelectObj;
    bool holdsFirstPicture;
    /// <summary>The view or window that the player shows in.</summary>
    SceneObject shownIn;

    JsonNode mult_selectData => stage.At("multi_ select");
    /// <summary>Only one window has room for the choice.</summary>
    bool isAiShowHasTwoSelect => takes.Length == 1 && mult_selectData.Items().Any();

    static SceneObject In(SceneObject parent, string path) => parent.Transform.Find(path).Object;
    static SceneObject PlayButtonOf(SceneObject view) => In(view, "Buttons/VideoPlayBtn");

    /// <param name="shown">One of <see cref="views"/>, the row of windows, or the large window in which the camera films.</param>
    void ShowView(string shown)
    {
        PauseVideo();
        foreach (string view in views) At(view).Active = view == shown;
        SetBgStatus(shown is Windows or RecordWindow);
        recordWindowParent.Active = shown == Windows;
        foreach (string part in (string[])["/CountDown", "/Time"]) At(RecordWindow + part).Active = false;
        At("RecordPlan").Active = shown == Windows && takes.Length > 1;
        At("Back").Active = shown is not (Finished or "GameContent" or "Adjusting");
        At("Right").Active = shown is Windows or Finished;
        At("Left").Active = At("TopLeft").Active = false;
        DropWaits();
        if (shown is Recorded or Finished) PlayButtonOf(At(shown)).Active = true;
    }

    /// <summary>The board with the windows, or the recording in its place.</summary>
    public void SetBgStatus(bool isShown)
    {
        foreach (string part in (string[])["Center/bg1", "Center/bg2", RecordWindow]) At(part).Active = isShown;
        recordWindowParent.Active = isShown;
        At(Recorded + "/DisplayStgUI").Active = !isShown;
    }

    /// <summary>The view of a new recording, or the windows again.</summary>
    public void SetShow(bool isDone) => ShowView(isDone ? Recorded : Windows);

    void FitDevice()
    {
        bool isTablet = PlatformUtil._isIpad;
        Vector2 screen = Object.getContentRectSize();
        mask2.setContentSizeY(Math.Max(0, screen.y - DesignHeight));
        At("GuideBg/NextBtn").setPosition(isTablet ? -screen.x * 0.5f : -164, 80);
        At("RecordPlan").setPositionY(isTablet ? -74 : -47);
        (At("Adjusting/Pad").Active, At("Adjusting/Mobile").Active) = (isTablet, !isTablet);
        foreach (string button in (string[])["ReplayRecordBtn", "CompleteBtn"])
            At($"{Recorded}/Buttons/{button}").setPositionY(isTablet ? -65 : -24);
    }

    /// <summary>Chooses the picture of the guide background, which a script may show.</summary>
    public void SetGuideBg(int index)
    {
        if (index >= 0 && index < guideBgPathArr.Length) At("GuideBg").Get<Image>().Sprite = guideBgPathArr[index];
    }

    public void InitRecordWindow(int type)
    {
        int count = type >= 0 && type < groups.Length ? type + 1 : 1;
        recordWindowParent = At("Center/" + groups[count - 1]);
        recordWinddowArr = [.. Enumerable.Range(1, count).Select(number => In(recordWindowParent, "Record" + number))];
        (takes, works) = (new Take[count], new (JsonNode, float)[count]);
        foreach ((int index, SceneObject window) in recordWinddowArr.Index())
        {
            ClickListener.Get(In(window, "RecordBtn")).onClick = _ => OnRecordClick();
            ClickListener.Get(In(window, "DisplayStgUI/PlayObj")).onClick = _ => SetVideo(takes[index]?.Path, window, true);
        }
        At("Right/HotBtn").Active = count > 1;
        recordWindowIndex = initVideoIndex = Math.Clamp(stage.Int("init_video_index"), 1, count);
        InitPlanPoint(count);
        SetAIShowNewTwoSelectState(isAiShowHasTwoSelect);
        SetClickWindow(recordWindowIndex);
    }

    public void InitPlanPoint(int count)
    {
        SceneObject line = At("RecordPlan/Line");
        line.Get<GridLayout>().Spacing = new Vector2(count switch { 2 => 99, 3 => 35, _ => 15 }, 26);
        planPointImgArr = [.. Enumerable.Range(1, count).Select(number => In(line, "Point" + number).Get<Image>())];
        foreach (Image point in planPointImgArr) point.Object.Active = true;
        aheadSprite = planPointImgArr[0].Sprite;
    }

    /// <summary>Arms a window, counted from 1: those before it are recorded, those behind it wait.</summary>
    public void SetClickWindow(int armed)
    {
        isComplete |= armed > takes.Length;
        if (armed > 1 && takes.Length == 1)
        {
            SetCompoundStatus();
            return;
        }
        ShowView(Windows);
        SetRecordCompleteWindow(armed - 1);
        SetWaitRecordWindow(armed);
        foreach ((int index, Image point) in planPointImgArr.Index()) point.Sprite = index < armed ? selectSprite : aheadSprite;
        SetRwaImageParent();
        if (armed <= takes.Length) SetLook(recordWinddowArr[armed - 1], isArmed: true);
    }

    /// <summary>The first windows, as many as are told.</summary>
    public void SetRecordCompleteWindow(int count)
    {
        foreach (SceneObject window in recordWinddowArr.Take(count)) SetLook(window, isRecorded: true);
    }

    /// <param name="first">From 0.</param>
    public void SetWaitRecordWindow(int first)
    {
        foreach (SceneObject window in recordWinddowArr.Skip(first)) SetLook(window);
    }

    static void SetLook(SceneObject window, bool isArmed = false, bool isRecorded = false)
    {
        In(window, "Text").Active = !isArmed && !isRecorded;
        In(window, "RecordBtn").Active = In(window, "GreenFrame").Active = isArmed;
        In(window, "DisplayStgUI").Active = isRecorded;
    }

    /// <summary>The finished work; of several windows it shows the last film.</summary>
    public void SetCompoundStatus()
    {
        isComplete = true;
        workKey = HandsIn && takes.Length == 1 ? KeyOf(material) : "";
        NoteWork(take.Path);
        ShowView(Finished);
        SetVideo(take.Path, At(Finished));
    }

    /// <summary>The choice of an instrument; the record button makes room for it.</summary>
    public void SetAIShowNewTwoSelectState(bool isOn)
    {
        (selectScoreId, currentSelectObj) = (-1, null);
        SceneObject window = At("Center/OneVideo/Record1"), row = In(window, "gameShowTypeParent");
        row.Active = In(window, "titleText").Active = isOn;
        In(window, "RecordBtn").setPositionY(isOn ? -170 : 0);
        AllowRecording(!isOn);
        if (!isOn) return;
        row.FillWith(mult_selectData.Items().Count(), (button, i) =>
        {
            JsonNode choice = mult_selectData.At(i);
            SetSelectState(button, false);
            button.Name = choice.Text("score_id");
            string name = materials.Items().LastOrDefault(entry => entry.Text("id") == button.Name).Text("name", $"乐器 {i + 1}");
            button.GetInChildren<Text>(true).Value = name;
            ClickListener.Get(button).onClick = _ => Choose(button, choice.Int("score_id"));
        });
    }

    void Choose(SceneObject button, int scoreId)
    {
        SetSelectState(currentSelectObj, false);
        SetSelectState(button, true);
        (currentSelectObj, selectScoreId) = (button, scoreId);
        AllowRecording(true);
        CLog.E(tag, "选择了对应的互动,score_id是" + PracticeResults.Text(scoreId));
    }

    /// <summary>Pale until an instrument is chosen; pressed too early, it only says what is missing.</summary>
    void AllowRecording(bool isAllowed) => At("Center/OneVideo/Record1/RecordBtn").Get<Button>().Interactable = isAllowed;

    public static void SetSelectState(SceneObject button, bool isChosen)
    {
        if (button != null) In(button, "on").Active = isChosen;
    }

    void BindViews()
    {
        OnClick("Adjusting/Close", () => SetClickWindow(recordWindowIndex));
        OnClick("Adjusting/NextBtn", EnterRecordScene);
        OnClick(Recorded + "/Buttons/ReplayRecordBtn", () =>
        {
            OnBackGameRefreshCallBack();
            SetAIShowNewTwoSelectState(isAiShowHasTwoSelect);
        });
        OnClick(Recorded + "/Buttons/CompleteBtn", () =>
        {
            clicks.IsSecondClick();
            PauseVideo();
            OnSaveBtnClick();
        });
        OnClick(Finished + "/Buttons/ReplayRecordBtn", onDeleteAllVideoPath);
        foreach (string view in (string[])[Recorded, Finished])
        {
            SceneObject button = PlayButtonOf(At(view));
            ClickListener.Get(button).onClick = _ => SetPlayBtnStatus(button);
            OnClick(view + (view == Recorded ? "/ClickBg2" : "/ClickBg"), () =>
            {
                button.Active = true;
                HidePlayBtn(button);
            });
        }
        player.Events.Add(OnMediaEventCall);
    }

    public void onDeleteAllVideoPath()
    {
        if (take.IsBusy) return;
        CLog.E(tag, "compounObj.关闭视频预览框======.");
        player.CloseMedia();
        foreach (Take kept in takes) kept?.GiveUp();
        Array.Clear(takes);
        (isComplete, recordWindowIndex) = (false, initVideoIndex);
        OnBackGameRefreshCallBack();
    }

    /// <summary>The request that joins the kept recordings into one film; empty before the stage is set up.</summary>
    public string GetVideoPathData()
    {
        if (takes.Length == 0) return "";
        string lessonId = LessonData.Instance.getCurrentLessonId();
        LessonUtil.CreateLessonPath(lessonId);
        string output = LessonUtil.lessonPath(lessonId) + "compoundVideoPath.mp4";
        if (!File.Exists(output)) File.WriteAllBytes(output, []);
        JsonArray inputs = [.. takes.Where(kept => kept != null).Select(kept => (JsonNode)kept.Path)];
        return new JsonObject { ["input_paths"] = inputs, ["output_path"] = output }.ToJsonString();
    }

    // The preview

    /// <summary>Opens a recording where the player shows now.</summary>
    public void SetVideo(string path) => SetVideo(path, shownIn);

    void SetVideo(string path, SceneObject place, bool plays = false)
    {
        PanelManager.HideToast();
        if (string.IsNullOrEmpty(path))
        {
            UploadChain.Toast(UploadChain.NoFile);
            return;
        }
        CLog.E(tag, "设置视频" + path);
        if (shownIn != null) In(shownIn, "DisplayStgUI").Get<VideoDisplay>().Player = null;
        (shownIn, holdsFirstPicture) = (place, !plays);
        In(place, "DisplayStgUI").Get<VideoDisplay>().Player = player;
        player.OpenMedia(path, true);
    }

    public void OnMediaEventCall(MediaPlayer _, MediaPlayerEvent what, ErrorCode error)
    {
        if (what == MediaPlayerEvent.FinishedPlaying) OnVideoEnd();
        else if (what == MediaPlayerEvent.FirstFrameReady && holdsFirstPicture) PauseVideo();
    }

    public void OnVideoEnd()
    {
        player.SeekMs(0);
        PauseVideo();
    }

    public void StartVideo()
    {
        currentState = State.PlayVideo;
        player.SeekMs(0);
        PlayVideo();
    }

    /// <summary>Takes the recording out of its view.</summary>
    public void ClearVideo()
    {
        At(Recorded + "/DisplayStgUI").Active = false;
        player.Stop();
        player.CloseMedia();
    }

    public void PlayVideo()
    {
        holdsFirstPicture = false;
        player.Play();
        ShowSign(pauseVideoSprite);
    }

    public void PauseVideo()
    {
        player.Pause();
        ShowSign(playVideoSprite);
    }

    /// <summary>On the play buttons of both views; a window's has only one sign.</summary>
    void ShowSign(Sprite sign)
    {
        foreach (string view in (string[])[Recorded, Finished]) In(PlayButtonOf(At(view)), "Icon").Get<Image>().Sprite = sign;
    }

    public void SetPlayBtnStatus(SceneObject button)
    {
        if (player.IsPlaying)
        {
            DropWaits();
            PauseVideo();
            return;
        }
        PlayVideo();
        HidePlayBtn(button);
    }

    /// <summary>It gets out of the way of the film; a tap on that brings it back.</summary>
    public void HidePlayBtn(SceneObject button)
    {
        DropWaits();
        After(ButtonStays, () => button.Active = false);
    }
}
