using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>
/// The child watches a recording in a loop and chooses what becomes of it. The owner fills <see cref="playPreviewVideoInfo"/> and calls
/// <see cref="Init"/>. Its look is the fragment "playPreviewVideo".
/// </summary>
public sealed partial class PlayPreviewVideo : Component
{
    const string tag = "PlayPreviewVideo", ClassicArea = "PlayPreviewVideo", NewArea = "PlayPreviewVideoNew";
    const float ControlsStay = 5, ShareGuard = 2, NearlyUploaded = 0.98f;

    [TemplateField]
    SceneObject bgObj2, playPreviewVideoObj, playPreviewVideoNewObj, btnsObj,
        btnsNewObj, saveObj, backBtnObj, uploadingCompleteTipObj;
    [TemplateField] VideoDisplay _displayUGUI, _displayUGUINew, _displayUGUI2;
    [TemplateField] MediaPlayer _mediaPlayer, _mediaPlayer2;
    [TemplateField] Slider uploadProgressSlider;

    [NotCopied] public PlayPreviewVideoInfo playPreviewVideoInfo;
    public string mainVideoPath = "";
    /// <summary>A score that a game keeps with the recording.</summary>
    public string ms = "";

    Slider slider;
    SceneObject bgObj, controlObj, playBtn, pauseBtn, replayObj, submitObj, shareObj;
    Routine hiding;
    float currentMs, totalMs;
    /// <summary>Of play and pause, which lie in the same place.</summary>
    ClickGuard clicks;

    /// <summary>The scripts say so for lessons and users that hand nothing in.</summary>
    public static bool IsSpecialLessonOrUser => (LuaManager.Instance.GetLuaEnv()?["Global"] as LuaTable)?["isSpecialLessonOrUser"] is true;

    protected override void OnCreated()
    {
        UtilTools.ShowOnAlertCanvas(Object, 1);
        _mediaPlayer.Events.Add(OnVideoEvent);
        _mediaPlayer2.Events.Add(OnVideoEvent);
    }

    /// <param name="layout">0 for the classic one, which leaves the corners of the screen free; else the whole screen.</param>
    public void Init(string path, bool autoPlay, int layout)
    {
        if (IsSpecialLessonOrUser) playPreviewVideoInfo.isShowCompleteBtn = true;
        if (!File.Exists(path))
        {
            playPreviewVideoInfo.isShowCompleteBtn = true;
            PanelManager.ShowToast(1, "视频未录制成功");
            ShowNoRecord();
            return;
        }
        Object.Active = true;
        ResetData();
        GetCountDownAllTime(0);
        InitParams(layout);
        mainVideoPath = path;
        _mediaPlayer.OpenMedia(path, autoPlay);
        if (IsInserting) (mediaPlayer2VideoInfo.videoPathList ??= []).Add(path);
        BindButtons(playPreviewVideoInfo);
    }

    void ShowNoRecord()
    {
        Transform parent = Transform.Parent;
        parent.Object.Active = false;
        PanelManager.ShowPanel("NoRecordedTipPanel", parent.Parent,
            new Dictionary<object, object> { ["backClick"] = (Action)CSceneManager.BackScene });
    }

    SceneObject Child(string path) => Transform.Find(path).Object;

    void InitParams(int layout)
    {
        bool isClassic = layout == 0;
        playPreviewVideoObj.Active = btnsObj.Active = isClassic;
        bgObj2.Active = playPreviewVideoNewObj.Active = btnsNewObj.Active = !isClassic;
        uploadingCompleteTipObj.Active = Child("Btn_Share").Active = false;
        string row = isClassic ? "btns" : "btnsNew";
        (replayObj, submitObj) = (Child(row + "/Btn_ReplayL"), Child(row + "/Btn_SubmitB"));
        shareObj = Child(isClassic ? "Btn_Share" : "btnsNew/Btn_Share");
        GetObject(isClassic ? ClassicArea : NewArea);

        MVideoPlayer.GetObj(ref _mediaPlayer, ref _displayUGUI, false);
        (isClassic ? _displayUGUI : _displayUGUINew).Player = _mediaPlayer;
        if (IsInserting) MVideoPlayer.GetObj(ref _mediaPlayer2, ref _displayUGUI2, false);
    }

    void BindButtons(PlayPreviewVideoInfo info)
    {
        (string label, Action main) = info.isShowCompleteBtn ? ("完成", info.completeAction)
            : info.isShowContinueBtn ? ("继续", info.continueAction)
            : ("提交", info.submitAction);
        submitObj.Transform.Find("Text").Get<Text>().Value = label;
        shareObj.Active = info.isShowShareBtn;
        backBtnObj.Active = info.isShowBackBtn;
        InitEvent(submitObj, main);
        InitEvent(saveObj, info.saveAction);
        InitEvent(shareObj, info.shareAction, ShareGuard);
        InitEvent(backBtnObj, CSceneManager.BackScene);
        InitEvent(replayObj, info.replayAction);
    }

    void InitEvent(SceneObject button, Action action, float guard = 0) => ClickListener.Get(button, guard).onClick = _ =>
    {
        CLog.i(tag, "录屏视频预览界面......点击按钮........." + button.Name);
        if (button == replayObj)
        {
            if (playPreviewVideoInfo.isGiven?.Invoke() == true) return;
            ClearVideo();
        }
        action?.Invoke();
    };

    /// <summary>Takes the controls of one video area.</summary>
    void GetObject(string area)
    {
        (bgObj, controlObj) = (Child(area + "/Bg"), Child(area + "/control"));
        (playBtn, pauseBtn) = (Child(area + "/control/play"), Child(area + "/control/pause"));
        slider = Child(area + "/Slider").Get<Slider>();
        InitEvent(playBtn, () => { if (!clicks.IsSecondClick()) PlayVideo(); });
        InitEvent(pauseBtn, () => { if (!clicks.IsSecondClick()) PauseVideo(); });
        InitEvent(bgObj, () =>
        {
            controlObj.Active = true;
            AddTimer();
        });
        EventTriggerListener bar = EventTriggerListener.Get(slider.Object);
        bar.onPointerDown = (_, _) => { if (slider.Interactable) SeekToSlider(); };
        bar.onBeginDrag = (_, _) => OnBeginDragCallBack();
        bar.onDrag = (_, _) => SeekToSlider();
        bar.onEndDrag = (_, _) => OnEndDragCallBack();
    }

    // Playing

    public bool IsPlaying() => _mediaPlayer != null && _mediaPlayer.IsPlaying;

    void ShowPlaying(bool isPlaying) => (playBtn.Active, pauseBtn.Active) = (!isPlaying, isPlaying);

    public void PauseVideo()
    {
        if (playBtn == null) return;
        ShowPlaying(false);
        DelTimer();
        controlObj.Active = true;
        if (IsPlaying()) _mediaPlayer.Pause();
        if (IsInsertShown) _mediaPlayer2.Pause();
        isCountDown = false;
    }

    public void PlayVideo()
    {
        if (playBtn == null) return;
        ShowPlaying(true);
        AddTimer();
        _mediaPlayer.Play();
        if (IsInsertShown) _mediaPlayer2.Play();
        if (IsInserting) IsCountDown();
    }

    void PlayFromStart()
    {
        _mediaPlayer.SeekMs(0);
        slider.SetSilently(0);
        PlayVideo();
    }

    public void ClearVideo()
    {
        if (this == null) return;
        _mediaPlayer.CloseMedia();
        _mediaPlayer2.CloseMedia();
        (totalMs, isCountDown) = (0, false);
    }

    public void SetProgressSlider(float value)
    {
        uploadProgressSlider.Object.Active = true;
        uploadProgressSlider.Value = value;
        if (value >= NearlyUploaded) uploadingCompleteTipObj.Active = true;
    }

    void AddTimer()
    {
        if (hiding is { IsDone: false }) return;
        hiding = After(ControlsStay, () => controlObj.Active = false);
    }

    void DelTimer() => StopRoutine(hiding);

    MediaPlayer Dragged => IsInserting && !playPreviewVideoNewObj.Active ? _mediaPlayer2 : _mediaPlayer;

    void OnBeginDragCallBack()
    {
        if (Dragged.IsPlaying) PauseVideo();
    }

    void SeekToSlider() => Dragged.SeekMs(Dragged.DurationMs * slider.Value);

    void OnEndDragCallBack()
    {
        if (!Dragged.IsPlaying) PlayVideo();
    }

    protected override void OnFrame()
    {
        MediaPlayer running = IsPlaying() ? _mediaPlayer : IsInsertShown && _mediaPlayer2.IsPlaying ? _mediaPlayer2 : null;
        if (totalMs > 0 && running != null)
        {
            currentMs = running.CurrentTimeMs;
            slider.SetSilently(currentMs / totalMs);
        }
        CountDownInsertVideo();
    }

    void OnVideoEvent(MediaPlayer player, MediaPlayerEvent what, ErrorCode error)
    {
        switch (what)
        {
            case MediaPlayerEvent.Started:
                isCountDown = IsInserting && IsCountDown();
                slider.Interactable = !IsInserting;
                break;
            case MediaPlayerEvent.FirstFrameReady:
                (totalMs, currentMs) = (_mediaPlayer.DurationMs, _mediaPlayer.CurrentTimeMs);
                AddTimer();
                ShowPlaying(true);
                break;
            case MediaPlayerEvent.FinishedPlaying:
                if (IsInserting) MediaPlayerActiveState(player);
                else PlayFromStart();
                break;
            case MediaPlayerEvent.Error:
                CLog.E(tag, "errcode:" + error);
                break;
        }
    }
}
