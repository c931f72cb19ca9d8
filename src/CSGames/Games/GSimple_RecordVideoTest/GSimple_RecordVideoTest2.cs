/*
 * Drives a VideoPlayer by buttons and a slider. LoadOther switches between two copied videos,
 * SetPlayPause holds the pause state and the button's label, and OnFrame carries the picture to
 * the image and the position to the slider. The slider works both ways: dragging it seeks through
 * SetVideoProgress, while playback moves it.
 */
namespace CSGames;

/// <summary>Plays one of two videos through the bare player and logs all that it reports.</summary>
public sealed class GSimple_RecordVideoTest2 : DeveloperGame
{
    public Button m_loadButton, m_startRecordButton, m_pauseButton, m_stopRecordButton;
    public Slider m_Slider;
    public VideoPlayer videoPlayer;
    public RawImage rawImage;
    string test02_mp4, test033_mp4, currVideoPath;
    bool isPause;

    protected override void OnEnabled() => CLog.E(nameof(GSimple_RecordVideoTest2), "GSimple_RecordVideoTest............OnEnable()..");

    protected override void _InitData(JsonNode node)
    {
        if (!isInitData) Init_UI();
        isInitData = true;
        test02_mp4 = StgFile.CopyStreamingAssetsFile("/video/test02.mp4");
        test033_mp4 = StgFile.CopyStreamingAssetsFile("/video/test03.mp4");
    }

    void Init_UI()
    {
        m_loadButton.Clicked.Add(LoadOther);
        m_startRecordButton.Clicked.Add(() => SetPlayPause(false));
        m_pauseButton.Clicked.Add(() => SetPlayPause(!isPause));
        m_stopRecordButton.Clicked.Add(() =>
        {
            videoPlayer.Stop();
            SetPlayPause(true);
        });
        m_Slider.Changed.Add(SetVideoProgress);
        videoPlayer.PlayOnEnable = false;
        LogEvents(videoPlayer, () => $".........{videoPlayer}", () => videoPlayer.Length);
    }

    /// <summary>
    /// The first press loads test03.mp4, since the Url does not match it yet; the next press loads
    /// test02.mp4. currVideoPath holds the full path at first and is then cut to the file name for
    /// the logs.
    /// </summary>
    void LoadOther()
    {
        videoPlayer.Url = currVideoPath = videoPlayer.Url == test033_mp4 ? test02_mp4 : test033_mp4;
        SetVideoProgress(0.5f);
        videoPlayer.Play();
        videoPlayer.Pause();
        currVideoPath = Path.GetFileName(currVideoPath);
        SystemTipsUI.Toast("设置视频...." + currVideoPath);
    }

    /// <summary>
    /// Progress is a share of the length: 0.5 of a 10 second video seeks to second 5.
    /// </summary>
    public void SetVideoProgress(float progress)
    {
        DevLog.Log($"设置进度.......{progress}.....{videoPlayer.Time}/{videoPlayer.Length}......{currVideoPath}");
        videoPlayer.Time = videoPlayer.Length * progress;
    }

    public void SetPlayPause(bool isPause)
    {
        this.isPause = isPause;
        if (isPause) videoPlayer.Pause();
        else if (videoPlayer.Time < videoPlayer.Length) videoPlayer.Play();
        else SystemTipsUI.Toast("视频播放结束");
        // The label names what the next press does, so it reads 播放 while paused.
        m_pauseButton.Object.GetInChildren<Text>().Value = isPause ? "播放" : "暂停";
    }

    protected override void OnFrame()
    {
        rawImage.Texture = videoPlayer.Texture;
        // While paused the picture is still refreshed, but the slider stays where it was put.
        if (isPause) return;
        // A length of 0, as before a video is loaded, is replaced by 10 to avoid dividing by zero.
        float progress = (float)(videoPlayer.Time / (videoPlayer.Length > 0 ? videoPlayer.Length : 10));
        DevLog.Log($"{currVideoPath}.....视频进度.......{progress}.....{videoPlayer.Time}/{videoPlayer.Length}......");
        // Changed is bound to SetVideoProgress, so a write that raised it would seek the video at
        // every frame.
        m_Slider.SetSilently(Math.Clamp(progress, 0, 1));
    }
}
