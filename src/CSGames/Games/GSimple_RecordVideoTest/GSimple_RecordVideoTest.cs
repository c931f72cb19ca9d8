/*
 * Tests recording while a video plays. _InitData copies two videos and asks a chain of questions
 * whose answers land in fields; the answer about the screen opens the first video and starts play.
 * _BranchPlay then starts the camera and screen recorders as chosen, and EndGame stops them.
 * Reports of the screen recorder come back through DidRecordingStateChange, which saves a finished
 * recording to the photo album. The buttons can start, rewind, switch and end at any time after
 * set-up.
 */
namespace CSGames;

/// <summary>Asks what to record, then records the screen and the camera while a video plays.</summary>
public sealed class GSimple_RecordVideoTest : DeveloperGame
{
    const string Tag = nameof(GSimple_RecordVideoTest);
    const int DefaultStartMs = 1500;

    public MediaPlayer _mediaPlayer;
    public VideoDisplay display;
    public RawImage rawImage;
    public Button m_playButton, m_resetButton, m_endButton, m_uploadLogButton, m_switchMp4Button;
    public InputField inputField;
    IRecordVideo _recordVideo;
    bool isVideoProcess, isShowCmera, isRecordCmera, isHaveRecord;
    string test02_mp4, test033_mp4;

    protected override void OnEnabled() => CLog.E(Tag, "GSimple_RecordVideoTest............OnEnable()..");

    protected override void _InitData(JsonNode node)
    {
        // Checked before the flag is set, so a second call does not bind the buttons and the media
        // event twice.
        if (!isInitData) Init_UI();
        isInitData = true;
        NativeBridgeHelper.requestPermission(0);
        test02_mp4 = StgFile.CopyStreamingAssetsFile("/video/test02.mp4");
        test033_mp4 = StgFile.CopyStreamingAssetsFile("/video/lesson_complete_video_1.mp4");
        SystemTipsUI.TipsView2("选择主题", "选择显示摄像头图像工具", "VideoProcess", nameof(WebCamTexture), yes => isVideoProcess = yes);
        SystemTipsUI.TipsView2("是否显示摄像头画面", OnCameraAnswer);
    }

    /// <summary>
    /// Without the camera picture the question about recording it is skipped, and isRecordCmera has
    /// no effect, as it is read only where isShowCmera holds.
    /// </summary>
    void OnCameraAnswer(bool isShown)
    {
        isShowCmera = isShown;
        if (isShown) SystemTipsUI.TipsView2("是否摄像头录像", yes => isRecordCmera = yes);
        SystemTipsUI.TipsView2("是否录屏", OnScreenAnswer);
    }

    void OnScreenAnswer(bool isRecorded)
    {
        // The answer may come after the scene has gone.
        if (this == null) return;
        isHaveRecord = isRecorded;
        ScreenRecorder.Initialise();
        // Removing the handler first keeps it attached once, however often the question is
        // answered; twice would save a finished recording twice.
        ScreenRecorder.StateChanged -= DidRecordingStateChange;
        ScreenRecorder.StateChanged += DidRecordingStateChange;
        // Opened without autoplay, as BranchPlay starts it once the recorders are set up.
        _mediaPlayer.OpenMedia(test02_mp4, false);
        BranchPlay();
    }

    void Init_UI()
    {
        void Bind(Button button, string line, Action action) => button.Clicked.Add(() =>
        {
            CLog.E(Tag, "按钮事件.." + line);
            action();
        });
        Bind(m_playButton, "m_playButton..播放.", BranchPlay);
        Bind(m_resetButton, "m_resetButton...重置", Rewind);
        Bind(m_endButton, "m_endButton.....结束", EndGame);
        Bind(m_uploadLogButton, "m_uploadLogButton.....上传log", () => CLogFileUploadUtil.UploadLogFile());
        m_switchMp4Button.Clicked.Add(SwitchVideo);
        _mediaPlayer.Events.Add(OnMediaEvent);
    }

    void Rewind()
    {
        _mediaPlayer.Pause();
        _mediaPlayer.SeekMs(0);
        BranchPlay();
    }

    void SwitchVideo()
    {
        // A path that is null or ends otherwise leads to test02.mp4; only test02.mp4 itself leads
        // to the lesson video.
        string path = (_mediaPlayer.Path ?? "").EndsWith("test02.mp4") ? test033_mp4 : test02_mp4;
        DevLog.LogError("切换视频........" + path);
        _mediaPlayer.OpenMedia(path, true);
    }

    /// <summary>
    /// The first frame triggers a seek to the start time, and the end of a seek pauses the player,
    /// so a newly opened video comes to rest at that time until it is played again.
    /// </summary>
    void OnMediaEvent(MediaPlayer player, MediaPlayerEvent what, ErrorCode error)
    {
        DevLog.LogError($"回调.._mediaPlayer...___________________...{(int)what}.......{what}.......{error}");
        if (what == MediaPlayerEvent.FinishedSeeking) player.Pause();
        if (what != MediaPlayerEvent.FirstFrameReady) return;
        // The field is read as milliseconds: "800" starts at 0.8 seconds, while an empty or
        // non-numeric entry gives 1500.
        int start = int.TryParse(inputField.Value, out int typed) ? typed : DefaultStartMs;
        player.SeekMs(start);
        SystemTipsUI.Toast($"开始时间...{start}");
    }

    /// <summary>
    /// Runs at each play with the camera shown, so the recorder of the previous play is destroyed
    /// before another takes over the same image.
    /// </summary>
    void Init_RecordVideo()
    {
        if (_recordVideo != null) DestroyNow(_recordVideo);
        _recordVideo = isVideoProcess ? RecordVideo.GetObj(Object) : StgCamRecordVideo.GetObj(Object);
        _recordVideo.Init(isRecordCmera, rawImage, rawImage.Transform.Parent.Object, true);
        rawImage.Object.Active = true;
    }

    protected override void _BranchPlay()
    {
        SystemTipsUI.Toast(m_playButton.Transform.Position, "BranchPlay..游戏开始2");
        if (isShowCmera)
        {
            Init_RecordVideo();
            if (isRecordCmera) _recordVideo.startRecord();
        }
        // EndGame hides the display, so playing again has to bring it back.
        display.Object.Active = true;
        _mediaPlayer.Play();
        // A recording that already runs goes on over a rewind or a repeated play instead of being
        // started anew.
        if (!isHaveRecord || ScreenRecorder.IsRecording) return;
        CLog.E(Tag, "开始录制");
        ScreenRecorder.StartRecording();
    }

    /// <summary>
    /// The capture is stopped before the process that feeds the picture. Clearing the field lets a
    /// second call pass over the camera part, and the screen part checks for itself whether a
    /// recording runs.
    /// </summary>
    public void EndGame()
    {
        SystemTipsUI.Toast("停止录制");
        _mediaPlayer.Pause();
        display.Object.Active = false;
        if (isShowCmera && _recordVideo != null)
        {
            if (isRecordCmera) _recordVideo.stopVideoCapture();
            _recordVideo.stopVideoProcess();
            _recordVideo = null;
        }
        StopScreenRecording();
    }

    static void StopScreenRecording()
    {
        if (!ScreenRecorder.IsRecording) return;
        CLog.E(Tag, "结束.....停止录制");
        ScreenRecorder.StopRecording();
    }

    /// <summary>
    /// Started and Failed both report the decision through TellDecision, so a refusal is answered
    /// as well as a consent. Available means that the video file can be fetched, and the path is
    /// read only then.
    /// </summary>
    void DidRecordingStateChange(ScreenRecordingState state, string message)
    {
        switch (state)
        {
            case ScreenRecordingState.Started:
                ScreenRecorder.TellDecision();
                SystemTipsUI.Toast("授权完成.......开始录屏");
                break;
            case ScreenRecordingState.Failed:
                SystemTipsUI.TipsView("录屏失败,请确认是否授权");
                CLog.E(Tag, "录制失败:" + message);
                ScreenRecorder.TellDecision();
                SystemTipsUI.TipsView2("录屏授权失败", message, yes =>
                {
                    if (yes) StopScreenRecording();
                });
                break;
            case ScreenRecordingState.Available:
                SystemTipsUI.Toast("视频生成完成");
                string path = ScreenRecorder.PreviewPath;
                CLog.E(Tag, "视频生成完成....:" + path);
                SaveVideoToPhotoAlbum(path);
                SystemTipsUI.TipsView2("视频录制成功", path ?? "", null);
                break;
        }
    }

    /// <summary>
    /// The bridge answers with text: "1" counts as saved, anything else as failed. The current time
    /// in the name tells the recordings apart.
    /// </summary>
    public static void SaveVideoToPhotoAlbum(string recordVideoPath) => NativeBridgeHelper.Instance.SaveVideoToPhotoAlbum(
        recordVideoPath,
        $"录屏卡顿测试_{CTimer.GetCurrTime()}.mp4",
        answer => SystemTipsUI.TipsView(answer == "1" ? "保存到相册....完成" : "保存到相册....失败"));

    public void onQiniuUploadComplateCallback(string uploadId, bool isUploadSuccsee, string localFilePath)
    {
        // Uploads from elsewhere than a logList folder pass without a message.
        if (isUploadSuccsee && localFilePath.Contains("/logList/")) SystemTipsUI.Toast("log 上传完成...." + localFilePath);
    }

    protected override void OnDestroyed()
    {
        DevLog.Log("BITPlayer OnDestroy");
        // The event is static and would keep calling this object. It is let go before the stop, so
        // states that the stop brings about no longer reach it.
        ScreenRecorder.StateChanged -= DidRecordingStateChange;
        StopScreenRecording();
        if (_mediaPlayer != null) _mediaPlayer.CloseMedia();
        base.OnDestroyed();
    }
}
