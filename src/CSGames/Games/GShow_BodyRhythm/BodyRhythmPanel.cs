/*
 * Runs a round in which a demonstration plays while the camera films the child. _InitData resets
 * the panel, then either previews a homework film that waits on the device or shows the tip panel
 * with the demonstration. The begin button leads through Begin and the countdown to
 * OnCountDownEnd, which starts the capture; OnFrame measures it until the time is up or a tap
 * calls RecordEnd, and the camera's answer opens the preview. One player serves both demonstration
 * and preview, and resultBg tells which of them is meant.
 */
namespace CSGames;

/// <summary>Body rhythm: the child watches a demonstration, then moves along with it in front of the camera.</summary>
public sealed partial class BodyRhythmPanel : LittleGameBase
{
    const int WaitingToast = 5, MostRetries = 3;
    const float BeginButtonX = -305;

    public static BodyRhythmPanel instance;
    /// <summary>1 for the front camera, 0 for the back one.</summary>
    public static int curr_dir = 1;

    [TemplateField] RawImage rawImage;
    [TemplateField] VideoDisplay display;
    [TemplateField] Slider slider;
    [TemplateField] Transform demoParent, previewParent;
    [TemplateField] SceneObject maskObj, rotateButton, recordCompleteButton, tipPanel, beginButton, uploadingTemplate;

    readonly CameraTake camera = new();
    MediaPlayer player;
    CountDownPanel countDownPanel;
    /// <summary>
    /// Not null but an empty path stands for having no film, so the members of the take can be
    /// asked at any time.
    /// </summary>
    Take take = new("");
    string demoVideoUrl = "";
    /// <summary>
    /// Both in seconds. RecordEnd sets the running time back to zero, while videoDuration keeps the
    /// length for the upload and for GiveFilm.
    /// </summary>
    float recordTime, currentReordTime;
    /// <summary>A take was begun and has not ended.</summary>
    bool isClickRecording;
    bool isPause;
    /// <summary>
    /// Counts the reopenings of the present video; SetVideo starts it at zero for the next one.
    /// </summary>
    int ReTrytime;

    /// <summary>
    /// Static values outlive a panel, so they are put back whenever the frame loop begins.
    /// </summary>
    static BodyRhythmPanel() => FrameLoop.Beginning += () => (instance, curr_dir) = (null, 1);

    static void OnTap(SceneObject button, Action action) => ClickListener.Get(button).onClick = _ => action();

    protected override void OnCreated()
    {
        instance = this;
        player = Get<MediaPlayer>();
        // The call takes both fields by reference and can replace them, so the listener is added
        // to the player only afterwards.
        MVideoPlayer.GetObj(ref player, ref display, true);
        player.Events.Add(OnMediaEvent);
        UploadingProgress(Object, uploadingTemplate);
        countDownPanel = CountDownPanel.Create(Object, new(3, 1, OnCountDownEnd));
    }

    protected override void OnFirstFrame()
    {
        OnTap(rotateButton, RotateCameraClick);
        OnTap(recordCompleteButton, RecordEnd);
        OnRecordBeginCallBack = Begin;
        WireResult();
    }

    protected override bool IsUnderWay => true;

    protected override void _InitData(JsonNode node)
    {
        JsonNode data = GameMaterial.EntryOf(node);
        ResetData();
        // The take still held belongs to the round before. Its file goes only when IsSafelyStored
        // holds; otherwise the take is merely forgotten and the file stays.
        deleteRecordVideoFile(IsSafelyStored);
        demoVideoUrl = MaterialVideo.AddressOf(data.Text("demo_video_url"));
        recordTime = RoundClock.TimeIn(data, "record_time");
        MaterialPicture.ShowBackdrop(data.Text("result_bg_url"), resultBg.Get<Image>());
        if (CheckUploadJobVideo()) UploadJobVideo();
        else
        {
            ShowRecordTipPanelByC();
            SetDemoVideo();
        }
        createVideoProcess();
        resultButtons.Active = true;
    }

    public void ResetData()
    {
        // Waits, countdown and capture end before the flags and views are cleared. The take field
        // is left alone, so a caller that starts afresh also calls deleteRecordVideoFile.
        DropWaits();
        countDownPanel.Stop();
        stopVideoCapture();
        isPause = isClickRecording = false;
        currentReordTime = videoDuration = slider.Value = 0;
        recordCompleteButton.Active = resultBg.Active = shareButton.Active = maskObj.Active = tipPanel.Active = false;
        SetIsHidePauseButton(false);
        display.Transform.SetParent(demoParent, false);
    }

    // The video

    public void SetDemoVideo() => SetVideo(demoVideoUrl, isJobVideo: false, isLoop: false);

    /// <summary>It plays as soon as its first picture is there.</summary>
    public void SetVideo(string videoPath, bool isJobVideo, bool isLoop)
    {
        if (string.IsNullOrEmpty(videoPath))
        {
            player.Stop();
            player.Video.Url = "";
            UploadChain.Toast(UploadChain.NoFile);
            return;
        }
        // Notes the path of a homework film, so that CheckUploadJobVideo can find it again.
        if (isJobVideo) AddJobUploadVideo(videoPath);
        ReTrytime = 0;
        player.Stop();
        player.Loop = isLoop;
        player.OpenMedia(videoPath, false);
    }

    void OnMediaEvent(MediaPlayer source, MediaPlayerEvent what, ErrorCode error)
    {
        // During a countdown or a pause the first picture stays still; OnCountDownEnd or
        // _BranchPlay calls PlayVideo later.
        if (what == MediaPlayerEvent.FirstFrameReady && !countDownPanel.isRuning() && !isPause) PlayVideo();
        // Errors one to three find the counter at 0, 1 and 2 and reopen the video; the fourth
        // finds 3 and is left at that.
        if (what != MediaPlayerEvent.Error || ReTrytime >= MostRetries) return;
        logError($"视频加载失败,重试第{ReTrytime++}次");
        // Read before Stop, so that reopening doesn't depend on what Stop leaves in the player.
        string path = player.Path;
        player.Stop();
        player.OpenMedia(path, false);
    }

    public void PlayVideo()
    {
        bool hasVideo = resultBg.Active ? take.Exists : demoVideoUrl != "";
        if (hasVideo && !player.IsPlaying) player.Play();
    }

    public void PauseVideo()
    {
        if (player.IsPlaying) player.Pause();
    }

    // The take

    public void ShowRecordTipPanelByC()
    {
        tipPanel.Active = true;
        beginButton.Rect.AnchoredPosition = beginButton.Rect.AnchoredPosition with { x = BeginButtonX };
        // The begin button stays dead until _BranchPlay or RecordAgain switches it on.
        ChangeBtnPrepare(false);
        SetIsHidePauseButton(true);
    }

    public void ChangeBtnPrepare(bool state)
    {
        beginButton.Get<Button>().Interactable = state;
        // The tap arrives through the ClickListener, so the handler is taken away together with
        // the button's interactable look.
        ClickListener.Get(beginButton).onClick = state ? _ => OnRecordBeginCallBack?.Invoke() : null;
    }

    void Begin()
    {
        if (!CheckCamera()) return;
        // Set before the countdown, so a pause during it already counts as a take that was begun.
        isClickRecording = true;
        (tipPanel.Active, recordCompleteButton.Active) = (false, true);
        PauseVideo();
        // Back to the first picture, so that the demonstration and the capture start together
        // after the countdown.
        player.SeekMs(0);
        countDownPanel.Play(0);
    }

    /// <summary>False when there is none, and the child has been told so.</summary>
    bool CheckCamera()
    {
        if (CameraTake.HasCamera) return true;
        UploadChain.Toast(CameraTake.NoCamera);
        OpenWayOut();
        PassOver();
        return false;
    }

    void OnCountDownEnd()
    {
        // It is known only now when the child was quick.
        if (!CheckCamera())
        {
            (isClickRecording, tipPanel.Active, recordCompleteButton.Active, maskObj.Active) = (false, true, false, false);
            return;
        }
        startVideoCapture();
        maskObj.Active = false;
        PlayVideo();
        SetIsHidePauseButton(false);
    }

    public void startVideoCapture()
    {
        // The take field changes only when the camera did start or resume; otherwise it keeps what
        // it held.
        if (camera.StartOrResume()) take = camera.Take;
    }

    public void pauseVideoCapture() => camera.Pause();
    /// <summary>Breaks a take off; nobody could reach its file, so that goes.</summary>
    public void stopVideoCapture() => camera.Drop();

    public void createVideoProcess()
    {
        // A camera that is still open keeps the direction the child chose; a new one begins at the
        // front.
        if (!camera.IsOpen) curr_dir = 1;
        camera.Open(1, rawImage);
        CameraTake.MirrorFront(rawImage, curr_dir);
    }

    public void stopVideoProcess() => camera.Close();
    public void pauseVideoProcess() => camera.StopPicture();
    public void resumeVideoProcess() => camera.ResumePicture();

    public void deleteRecordVideoFile(bool isDeleteVideo)
    {
        if (isDeleteVideo) take.Delete();
        take = new Take("");
    }

    public void RotateCameraClick()
    {
        // Turns 1 into 0 and 0 into 1.
        curr_dir = 1 - curr_dir;
        camera.Turn(curr_dir);
        CameraTake.MirrorFront(rawImage, curr_dir);
    }

    protected override void OnFrame()
    {
        // Time counts only while something is being filmed, so neither the countdown nor a pause
        // uses up the limit.
        if (!camera.IsCapturing || isPause) return;
        currentReordTime += Time.Delta;
        videoDuration += Time.Delta;
        // With a recordTime of 30, the slider stands at 0.5 after 15 seconds and the take ends
        // with the first frame at 30 or later. A recordTime of 0 ends it at once, before the
        // division is reached.
        if (currentReordTime >= recordTime) RecordEnd();
        else slider.Value = currentReordTime / recordTime;
    }

    public void RecordEnd()
    {
        // Nothing has been filmed during the countdown.
        if (!camera.IsCapturing)
        {
            RecordAgain();
            return;
        }
        (isClickRecording, currentReordTime) = (false, 0);
        // The answer of the camera comes later. Comparing with this local lets it be ignored when
        // the take has been replaced or the panel left meanwhile.
        Take ended = take;
        // Noted at once: the child may leave before the file is made.
        AddJobUploadVideo(ended.Path);
        camera.End(isThere =>
        {
            if (IsPresent && take == ended) onAndroidRecordFinish(isThere ? "1" : "0");
        });
        player.Stop();
        ShowResultView();
        isWaitingForFile = true;
        PanelManager.ShowToast(WaitingToast, "请稍等...");
    }

    void onAndroidRecordFinish(string answer)
    {
        isWaitingForFile = false;
        if (CameraTake.HearFinish(_tag, answer)) ShowPreview();
        else OpenWayOut();
    }

    /// <summary>What has failed may fail again. The pause button's bars lead elsewhere in a lesson, the arrow only out of it.</summary>
    static void OpenWayOut() => SetIsHidePauseButton(false);

    // The host

    protected override void _BranchPause()
    {
        isPause = maskObj.Active = true;
        countDownPanel.Stop();
        pauseVideoCapture();
        PauseVideo();
    }

    protected override void _BranchPlay()
    {
        ChangeBtnPrepare(true);
        if (!countDownPanel.isRuning()) PlayVideo();
        maskObj.Active = false;
        // Only a pause that interrupted a begun take resumes the camera. After a pause in the
        // countdown filming starts here directly, as the countdown isn't played again. isPause is
        // cleared afterwards because this line still reads it.
        if (isPause && isClickRecording) startVideoCapture();
        isPause = false;
    }

    /// <summary>Most hosts play no game whose homework waits, so the preview goes on by itself.</summary>
    protected override void OnAppFocus(bool focused)
    {
        base.OnAppFocus(focused);
        if (focused && resultBg.Active && CheckUploadJobVideo()) _BranchPlay();
    }

    protected override void OnLeft()
    {
        // The waiting toast would otherwise stay over whatever the child goes to next.
        if (isWaitingForFile) PanelManager.HideToast();
        isClickRecording = isWaitingForFile = false;
        stopVideoCapture();
        stopVideoProcess();
        PauseVideo();
        SetIsHidePauseButton(false);
    }

    protected override void OnDestroyed()
    {
        deleteRecordVideoFile(IsSafelyStored);
        base.OnDestroyed();
    }
}
