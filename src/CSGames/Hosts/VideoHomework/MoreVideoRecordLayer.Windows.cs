namespace CSGames;

// The row of windows, the choice of an instrument, and the one player that shows a recording in any view.
public sealed partial class MoreVideoRecordLayer
{
    const string Windows = "Center/Windows", Recorded = "Center/CompleteRecord", Finished = "Center/Compoun";
    const float ButtonStays = 2, DesignHeight = 750;

    static readonly string[] groups = ["OneVideo", "TwoVideo", "ThreeVideo", "FourVideo"];
    static readonly string[] views = [Windows, Recorded, Finished, "Center/RecordWindow", "Adjusting", "GameContent"];
    static readonly Color reached = Color.Parse("3DC98A"), ahead = Color.Parse("DCE6F2");

    [TemplateField] MediaPlayer player;
    [TemplateField] Sprite playVideoSprite, pauseVideoSprite;
    /// <summary>The stage's apron, which fills what a tall screen has beyond the design.</summary>
    [TemplateField] SceneObject mask2;
    [TemplateField] Sprite[] guideBgPathArr = [];

    SceneObject[] recordWinddowArr = [];
    /// <summary>What was kept, for each window.</summary>
    Take[] takes = [];
    /// <summary>From 1.</summary>
    int recordWindowIndex, initVideoIndex;
    int selectScoreId = -1;
    bool holdsFirstPicture, isVideoStarted;
    /// <summary>The view or window that the player shows in.</summary>
    SceneObject shownIn;

    JsonNode Choices => stage.At("multi_ select");
    bool HasChoices => takes.Length == 1 && Choices.Items().Any();

    static SceneObject In(SceneObject parent, string path) => parent.Transform.Find(path).Object;

    void ShowView(string shown)
    {
        PauseVideo();
        isVideoStarted = false;
        foreach (string view in views) At(view).Active = view == shown;
        At("Back").Active = shown is not (Finished or "GameContent" or "Adjusting");
        At("Right").Active = shown is Windows or Finished;
        At("Left").Active = At("TopLeft").Active = false;
    }

    void FitDevice()
    {
        bool isTablet = PlatformUtil._isIpad;
        Vector2 screen = Object.getContentRectSize();
        mask2.setContentSizeY(Math.Max(0, screen.y - DesignHeight));
        At("GuideBg/NextBtn").setPosition(isTablet ? -screen.x * 0.5f : -164, 80);
        At(Windows + "/RecordPlan").setPositionY(isTablet ? -74 : -47);
        foreach (string button in (string[])["ReplayRecordBtn", "CompleteBtn"]) At($"{Recorded}/Buttons/{button}").setPositionY(isTablet ? -65 : -24);
    }

    /// <summary>Chooses the picture of the guide background, which a script may show.</summary>
    public void SetGuideBg(int index)
    {
        if (index >= 0 && index < guideBgPathArr.Length) At("GuideBg").Get<Image>().Sprite = guideBgPathArr[index];
    }

    public void InitRecordWindow(int type)
    {
        int count = type >= 0 && type < groups.Length ? type + 1 : 1;
        SceneObject group = At($"{Windows}/{groups[count - 1]}");
        group.Active = true;
        recordWinddowArr = [.. Enumerable.Range(1, count).Select(number => In(group, "Record" + number))];
        takes = new Take[count];
        foreach ((int index, SceneObject window) in recordWinddowArr.Index())
        {
            ClickListener.Get(In(window, "RecordBtn")).onClick = _ => OnRecordClick();
            ClickListener.Get(In(window, "DisplayStgUI/PlayObj")).onClick = _ => SetVideo(takes[index]?.Path, window, true);
        }
        At("Right/HotBtn").Active = At(Windows + "/RecordPlan").Active = count > 1;
        recordWindowIndex = initVideoIndex = Math.Clamp(stage.Int("init_video_index"), 1, count);
        SetAIShowNewTwoSelectState(HasChoices);
        SetClickWindow(recordWindowIndex);
    }

    /// <summary>Arms a window: those before it are recorded, those behind it wait.</summary>
    public void SetClickWindow(int armed)
    {
        isComplete |= armed > takes.Length;
        if (armed > 1 && takes.Length == 1)
        {
            ShowView(Finished);
            SetVideo(take.Path, At(Finished));
            return;
        }
        ShowView(Windows);
        for (int number = 1; number <= groups.Length; number++)
        {
            SceneObject point = At($"{Windows}/RecordPlan/Line/Point{number}");
            point.Active = number <= takes.Length;
            point.setColor(number <= armed ? reached : ahead);
            if (!point.Active) continue;
            SceneObject window = recordWinddowArr[number - 1];
            In(window, "Text").Active = number > armed;
            In(window, "RecordBtn").Active = In(window, "GreenFrame").Active = number == armed;
            In(window, "DisplayStgUI").Active = number < armed;
            if (number == armed) MoveCamera(In(window, "Picture"));
        }
    }

    public void SetAIShowNewTwoSelectState(bool isOn)
    {
        selectScoreId = -1;
        SceneObject row = At(Windows + "/gameShowTypeParent");
        row.Active = At(Windows + "/titleText").Active = isOn;
        SceneObject[] buttons = [.. Enumerable.Range(0, row.Transform.ChildCount).Select(i => row.Transform.Child(i).Object)];
        foreach ((int index, SceneObject button) in buttons.Index())
        {
            JsonNode choice = Choices.At(index);
            (button.Active, In(button, "on").Active) = (choice != null, false);
            if (choice == null) continue;
            button.Name = choice.Text("score_id");
            string name = materials.Items().LastOrDefault(entry => entry.Text("id") == button.Name).Text("name", $"乐器 {index + 1}");
            button.GetInChildren<Text>(true).Value = name;
            ClickListener.Get(button).onClick = _ =>
            {
                foreach (SceneObject other in buttons) In(other, "on").Active = other == button;
                selectScoreId = choice.Int("score_id");
            };
        }
    }

    void BindViews()
    {
        OnClick("Adjusting/Close", () => SetClickWindow(recordWindowIndex));
        OnClick("Adjusting/NextBtn", EnterRecordScene);
        OnClick(Recorded + "/Buttons/ReplayRecordBtn", () =>
        {
            OnBackGameRefreshCallBack();
            SetAIShowNewTwoSelectState(HasChoices);
        });
        OnClick(Recorded + "/Buttons/CompleteBtn", () =>
        {
            PauseVideo();
            OnSaveBtnClick();
        });
        OnClick(Finished + "/Buttons/ReplayRecordBtn", onDeleteAllVideoPath);
        foreach (string view in (string[])[Recorded, Finished])
        {
            OnClick(view + "/VideoPlayBtn", () => { if (player.IsPlaying) PauseVideo(); else PlayVideo(); });
            OnClick(view + "/ClickBg", ShowPlayButton);
        }
        player.Events.Add(OnMediaEventCall);
    }

    public void onDeleteAllVideoPath()
    {
        if (take.IsBusy) return;
        player.CloseMedia();
        foreach (Take kept in takes) kept?.Delete();
        Array.Clear(takes);
        recordWindowIndex = initVideoIndex;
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

    void SetVideo(string path, SceneObject place, bool plays = false)
    {
        if (string.IsNullOrEmpty(path))
        {
            UploadChain.Toast("视频文件不存在");
            return;
        }
        if (shownIn != null) In(shownIn, "DisplayStgUI").Get<VideoDisplay>().Player = null;
        (shownIn, holdsFirstPicture) = (place, !plays);
        In(place, "DisplayStgUI").Get<VideoDisplay>().Player = player;
        player.OpenMedia(path, true);
    }

    void OnMediaEventCall(MediaPlayer _, MediaPlayerEvent what, ErrorCode error)
    {
        if (what == MediaPlayerEvent.FinishedPlaying) player.SeekMs(0);
        if (what == MediaPlayerEvent.FinishedPlaying || what == MediaPlayerEvent.FirstFrameReady && holdsFirstPicture) PauseVideo();
    }

    public void StartVideo()
    {
        isVideoStarted = true;
        player.SeekMs(0);
        PlayVideo();
    }

    public void PlayVideo()
    {
        holdsFirstPicture = false;
        player.Play();
        ShowPlayButton();
    }

    public void PauseVideo()
    {
        player.Pause();
        ShowPlayButton();
    }

    /// <summary>It gets out of the way of a film that plays.</summary>
    void ShowPlayButton()
    {
        if (shownIn == null || shownIn.Transform.Find("VideoPlayBtn") is not { } place) return;
        SceneObject button = place.Object;
        button.Active = true;
        In(button, "Icon").Get<Image>().Sprite = player.IsPlaying ? pauseVideoSprite : playVideoSprite;
        CSTimer.AddTimer(ButtonStays, "timer").OnCompleted(() => { if (button != null) button.Active = !player.IsPlaying; });
    }
}
