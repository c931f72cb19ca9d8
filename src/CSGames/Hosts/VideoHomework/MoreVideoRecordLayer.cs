namespace CSGames;

/// <summary>
/// The video homework: a stage of one to four windows. Each is filmed, alone after a countdown or along with a show game, looked at and
/// kept in the album; the finished work is shared or handed in.
/// </summary>
public sealed partial class MoreVideoRecordLayer : Component, IInterruptible
{
    const string tag = "MoreVideoRecordLayer";
    /// <summary>Seconds; the first number stays for two of them.</summary>
    const int CountFrom = 4;

    public enum State { None, CountDown, PlayVideo, Recording, Showing, Result }

    public static MoreVideoRecordLayer Instance { get; private set; }

    // Set by the scene
    public RecordVideoGameData recordVideoGameData;
    public MoreVideoHomeWork moreVideoHomeWork;
    [TemplateField] RawImage cameraImage;
    [TemplateField] Text remainingText;
    [TemplateField] Image countDownImage;
    /// <summary>The last number first.</summary>
    [TemplateField] Sprite[] countDownSpriteArr = [];
    [TemplateField] AudioSource music;

    readonly CameraTake camera = new();
    readonly ShowResultPanel showResultPanel = new();
    /// <summary>The current recording.</summary>
    Take take = new("");
    JsonNode stage, materials, material;
    GameResultInfo gameResultInfo;
    bool isComplete, isNeedAloneRecord, isNeedAloneVideo, isPlaying, isWriting, savesWhenWritten;
    int showIntegralTime, integral;
    /// <summary>Seconds; above 0 while each runs.</summary>
    float countDown, curRecordTime;
    float videoDuration;

    /// <summary>Decides what <see cref="Play"/> and <see cref="Pause"/> mean. Recording a window leaves it as it is.</summary>
    public State currentState;
    [NotCopied] public bool isPlay { get; private set; }

    JsonNode Settings => material.At("property");
    bool UsesCamera => isNeedAloneRecord || isNeedAloneVideo;
    SceneObject SideWindow => At(stage.Int("show_camera_position") == 0 ? "Left" : "TopLeft");

    SceneObject At(string path) => Transform.Find(path).Object;
    void OnClick(string path, Action action) => ClickListener.Get(At(path)).onClick = _ => action();

    protected override void OnFirstFrame()
    {
        Instance = this;
        ScreenResolution.SetAppropriateResolution();
        OnClick("Back", OnBackClick);
        isComplete = CSceneManager.GetStrParams("isComplete") == "2";
        JsonNode data = JsonReading.Parse(CSceneManager.GetStrParams("jsonData")).At("data");
        (stage, materials) = (data.At("ai_stage"), data.At("materials"));
        if (!materials.Items().Any())
        {
            CLog.E(tag, "ERROR：数据异常！");
            UploadChain.Toast(BadMaterial.Words);
            CSceneManager.BackScene();
            return;
        }
        InitRecordWindow(stage.Int("record_video_type"));
        FitDevice();
        BindViews();
        BindWorks();
        BindFinished();
        BindGame();
        createVideoProcess();
        ScreenRecorder.StateChanged += DidRecordingStateChange;
        if (!OfferLeftWork()) PlayGuideVideo();
    }

    void BindGame()
    {
        RecordVideoGameData relay = recordVideoGameData;
        (relay.onRecordEnd, relay.onCompleteCapture, relay.onReplayCapture) = (RecordEnd, OnSaveBtnClick, OnReplayCapture);
        (relay.onStartCapture, relay.onPauseCapture, relay.onStopCapture) = (StartRecored, PauseRecord, stopVideoCapture);
        (relay.onBackGameRefresh, relay.onSetGameStatus) = (OnBackGameRefreshCallBack, SetGameStatus);
        moreVideoHomeWork.InitAudio();
        moreVideoHomeWork.onGetIntegralAction = (time, points) => (showIntegralTime, integral) = (time, points);
        OnClick("GameContent/CameraSwitch", () => { if (isPlaying) ShowCamera(!cameraImage.Enabled); });
    }

    void ShowCamera(bool isOpenCamera)
    {
        cameraImage.Enabled = isOpenCamera;
        At("GameContent/CameraSwitch/Off").Active = !isOpenCamera;
    }

    void PlayGuideVideo()
    {
        if (stage.Text("guide_video_url") is not { Length: > 0 } url) return;
        AudioManager.Instance.StopMp3();
        PanelManager.ShowPanel("PlayVideoPanel", Transform, new Dictionary<object, object>
        {
            ["video_url"] = LessonUtil.SourceOf(url, true),
            ["is_advertising"] = false,
            ["advertising_type"] = 1,
            ["skipbtn_type"] = 3,
            ["close_panel"] = 1,
        });
    }

    // From the record button to the recording

    void OnRecordClick()
    {
        if (isAiShowHasTwoSelect && currentSelectObj == null)
        {
            UploadChain.Toast("请先选择乐器");
            return;
        }
        isNeedAloneRecord = isAloneCapture(recordWindowIndex - 1);
        if (isNeedAloneRecord && !CameraTake.HasCamera)
        {
            UploadChain.Toast(CameraTake.NoCamera);
            return;
        }
        createVideoProcess();
        // The take of the window before must not count for this one.
        take = new Take("");
        recordVideoGameData.material_Index = recordWindowIndex - 1;
        SetAdjusting(Settings.Int("adjust_type"));
        if (!Settings.Flag("is_have_adjusting"))
        {
            EnterRecordScene();
            return;
        }
        ShowView("Adjusting");
        MoveCamera(At("Adjusting/RecordArea"));
    }

    /// <summary>Reads how a window is filmed, counted from 0. True when that happens without a game.</summary>
    public bool isAloneCapture(int index)
    {
        material = materials.At(index) ?? materials.At(0);
        isNeedAloneVideo = Settings.Flag("is_need_alone_video") || !ApplicationData.Instance.isOpenReplayKit;
        LoadMusic(Settings.Text("bg_music"));
        return Settings.Flag("is_need_alone_record");
    }

    /// <summary>The outline in which the child stands: 1 for the head, 2 for half the body, 3 for all of it.</summary>
    public void SetAdjusting(int type)
    {
        string[] outlines = ["Head", "HalfBoby", "WholeBoby"];
        if (type < 1 || type > outlines.Length) return;
        foreach (string device in (string[])["Pad", "Mobile"])
            for (int i = 0; i < outlines.Length; i++) At($"Adjusting/{device}/{outlines[i]}").Active = i + 1 == type;
    }

    void LoadMusic(string url)
    {
        music.Clip = null;
        if (url == "") return;
        SoundClips.Load(LessonUtil.SourceOf(url), (clip, error) =>
        {
            if (clip == null) CLog.E(tag, error);
            else if (this != null) music.Clip = clip;
        });
    }

    void MoveCamera(SceneObject place)
    {
        cameraImage.Object.setParent(place);
        // Behind all else that stands there.
        cameraImage.Transform.SiblingIndex = 0;
        cameraImage.Transform.LocalScale = Vector3.one;
        UIManager.Instance.SetUIOffset(cameraImage.Object, 0, 0, 0, 0);
        ShowCamera(true);
    }

    public void EnterRecordScene()
    {
        if (isNeedAloneRecord)
        {
            ShowView(RecordWindow);
            MoveCamera(At(RecordWindow));
            countDown = CountFrom;
            return;
        }
        ShowView("GameContent");
        SetRwaImageParent();
        // Without a choice the host takes the first window's game.
        int chosen = recordWindowIndex > 1 ? material.Int("id") : selectScoreId;
        JsonNode game = materials.Items().LastOrDefault(entry => entry.Int("id") == chosen) ?? material;
        // There is only one camera.
        if (LittleGameTypeList.Of(game.Int("game_type")).FilmsItself) camera.Close();
        else if (Settings.Flag("is_show_video_window")) SetLeftIsActive();
        recordVideoGameData.EnterAIShowBySelect(chosen);
    }

    public void SetRwaImageParent() => MoveCamera(In(SideWindow, "LeftRawImageParent"));
    public void SetLeftIsActive() => SideWindow.Active = true;

    protected override void OnFrame()
    {
        if (camera.IsCapturing || ScreenRecorder.IsRecording) videoDuration += Time.Delta;
        if (countDown > 0)
        {
            countDown -= Time.Delta;
            countDownImage.Transform.Parent.Object.Active = countDown > 0;
            if (countDown <= 0) StartRecored();
            else countDownImage.Sprite = countDownSpriteArr[Math.Min((int)countDown, countDownSpriteArr.Length - 1)];
        }
        else if (curRecordTime > 0)
        {
            curRecordTime -= Time.Delta;
            remainingText.Value = $"还有 {PracticeResults.Text((int)MathF.Ceiling(curRecordTime))} 秒";
            if (curRecordTime <= 0) RecordEnd();
        }
    }

    // Keeping it, or not

    /// <summary>Waits for a film that is still being written.</summary>
    public void OnSaveBtnClick()
    {
        PauseRecord();
        savesWhenWritten = isWriting;
        if (isWriting) return;
        // The album may have a film of the game's own already.
        if (!TakeOver() && take.IsSaved)
        {
            UploadChain.Toast(UploadChain.Saved);
            return;
        }
        gameResultInfo = recordVideoGameData.gameResultInfo;
        Take saving = take;
        take.Save($"{material.Text("name")}_{TimeUtil.TimeUtil.getTimeStamp()}.mp4", isSaved =>
        {
            // The child may have chosen to record anew meanwhile.
            if (this == null || take != saving) return;
            UploadChain.Toast(isSaved ? UploadChain.Saved : take.Exists ? UploadChain.SaveFailed : "录制失败");
            if (isSaved) ResetNextRecordStatus();
            else SetShow(true);
        });
    }

    /// <summary>Of the current window, made by the stage.</summary>
    public bool HasFilm => take.Path != "";

    /// <summary>Of a game that has filmed the child itself.</summary>
    bool TakeOver()
    {
        if (moreVideoHomeWork.GiveFilm() is not { Film.Path: not "" } own) return false;
        (take, videoDuration) = own;
        return true;
    }

    void ResetNextRecordStatus()
    {
        KeepTake();
        if (++recordWindowIndex > takes.Length) SetCompoundStatus();
        else SetClickWindow(recordWindowIndex);
    }

    /// <summary>In the place of the current window.</summary>
    void KeepTake()
    {
        int window = recordWindowIndex - 1;
        (takes[window], works[window]) = (take, (material, videoDuration));
    }

    void DropTake()
    {
        if (UsesCamera) stopVideoCapture();
        else if (ScreenRecorder.IsRecording) ScreenRecorder.Discard();
        TakeOver();
        player.CloseMedia();
        deleteRecordVideoFile();
        take = new Take("");
        isPlaying = isWriting = savesWhenWritten = false;
    }

    /// <summary>Of the current window; what was kept of earlier ones stays.</summary>
    public void deleteRecordVideoFile()
    {
        if (!takes.Contains(take)) take.Delete();
    }

    public void OnReplayCapture() => DropTake();

    public void OnBackGameRefreshCallBack()
    {
        DropTake();
        SetClickWindow(recordWindowIndex);
    }

    public void OnBackClick()
    {
        if (isComplete)
        {
            CSceneManager.BackScene();
            return;
        }
        PanelManager.ShowPanel("CourseNotCompleteTipPanel", null, new Dictionary<object, object>
        {
            [1] = (Action<int>)(choice => { if (choice == 1) CSceneManager.BackScene(); }),
        });
    }

    public void Pause()
    {
        isPlay = false;
        if (currentState == State.CountDown) StopAllRoutines();
        else if (currentState is State.PlayVideo or State.Showing) PauseVideo();
        else if (currentState == State.Recording)
        {
            pauseVideoCapture();
            music.Pause();
        }
    }

    public void Play()
    {
        isPlay = true;
        if (currentState == State.None) StartVideo();
        else if (currentState == State.CountDown) OnVideoEnd();
        else if (currentState is State.PlayVideo or State.Showing) PlayVideo();
        else if (currentState == State.Recording)
        {
            if (music.Clip != null) music.Play();
            startVideoCapture();
        }
    }

    void IInterruptible.Interrupt()
    {
        Pause();
        stopVideoProcess();
    }

    void IInterruptible.Follow(bool isInFront) => HostSound.Follow(isInFront);

    /// <summary>A game on the stage has a host of its own that rests.</summary>
    void IInterruptible.Cover(bool isCovered)
    {
        if (isCovered && (countDown > 0 || curRecordTime > 0)) stopVideoProcess();
    }

    protected override void OnDestroyed()
    {
        ScreenRecorder.StateChanged -= DidRecordingStateChange;
        CLog.i(tag, "MoreVideoRecordLayer====减去回调");
        if (ScreenRecorder.IsRecording) ScreenRecorder.Discard();
        stopVideoCapture();
        camera.Close();
        // What the child kept is in the album, and only homework that has not gone up is needed again.
        foreach (Take film in takes.Append(take).Where(film => film is { IsBusy: false }))
        {
            film.Leave();
            if (Preferences.GetText(workKey) != film.Path) film.Delete();
        }
        moreVideoHomeWork.freeAudioProcess();
    }
}
