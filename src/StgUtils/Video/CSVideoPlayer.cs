/*
 * Shows one video on a panel built from a template and steers it through an engine VideoPlayer.
 * GetObj attaches and wires the component once; Load then hands over path, title and callback and
 * starts the player. Playing and pausing go through SetPlay, which leads to Run or Rest, and these
 * share a saved place and a few flags with Seek. The player's events come back to the On...
 * handlers, which size the picture, finish a seek made while paused and report states to the
 * callback. OnFrame moves slider, times and subtitles along with the player's clock.
 */
using System.Globalization;
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>
/// What the callback is told. A failure arrives as two calls, e10_playEnd and then e12_error, so
/// e10_playEnd alone does not prove that the film was seen.
/// </summary>
public enum EVideoPlayerState { e01_loadComplete = 1, e02_startPlay = 2, e05_quit = 5, e10_playEnd = 10, e12_error = 12 }

/// <summary>Covering the screen, inside it, stretched over it, or of a fixed size.</summary>
public enum EVideoAdapt { e0_shortSideAdapt = 0, e1_longSideAdapt = 1, e5_stretchFullScreenAdapt = 5, e6_windowAdapt = 6 }

/// <summary>A video panel of its own: picture, play and pause, slider with times, title, way back, subtitles.</summary>
public sealed class CSVideoPlayer : Component
{
    const string tag = "CSVideoPlayer", Template = "UICompTools/CSVideoPlayer";
    /// <summary>
    /// Going over these bounds leads to a log entry and nothing else; the video still plays.
    /// </summary>
    const int LargestWidth = 1920, LargestHeight = 1080;

    /// <summary>Hide the panel, play again, or stay at the last picture.</summary>
    public enum PalyEnd { e01_close = 1, e03_loopPlay = 3, e05_pause = 5 }

    /// <summary>
    /// Read at the moment of use, not copied at loading: videoAdapt and videoShowSize count when
    /// the video is prepared, palyEnd when it reaches its end. Changing the size settings after
    /// that has no effect until the next preparation.
    /// </summary>
    public sealed class CParameter
    {
        public bool isShowMinPlayPauseBtn = true, isShowPregrossTime = true, isCheckFrameRate = true, bgIsCanClick = true;
        public PalyEnd palyEnd = PalyEnd.e01_close;
        public EVideoAdapt videoAdapt = EVideoAdapt.e0_shortSideAdapt;
        public Vector2 videoShowSize = CCanvas.uiScreenSize;
    }

    public CParameter para = new();
    Action<EVideoPlayerState, string> callback;
    VideoPlayer videoPlayer;
    /// <summary>
    /// The path of the last accepted Load, kept for the log and for the file check in OnFailed.
    /// </summary>
    string currVideoPath = "";
    Text video_playTimeText, m_titleText, video_allTimeText, m_subtitleText;
    Slider videoProgressSlider;
    Button m_playPauseBtn, m_backBtn;
    Image m_playImg, m_playImg2, m_pauseImg, m_pauseImg2, bottomBoxImg, topBoxImg;
    CSubtitle _subtitle;
    /// <summary>
    /// last_playTime is the place to return to, in seconds. lastVideoTotalLen is the length last
    /// written to the label, and videoTotalLen the one the slider is reckoned with.
    /// </summary>
    double last_playTime, videoTotalLen, lastVideoTotalLen;
    /// <summary>
    /// The frame in which SavePlace last ran; -1 stands for not yet.
    /// </summary>
    int setSeekFrameCount = -1;
    /// <summary>
    /// currIsPlay is what SetPlay was last asked for, which can differ from videoPlayer.IsPlaying.
    /// isPauseSetProgress marks a seek made at rest, whose short run OnStarted has to end.
    /// _isSeekCompleted, while false, keeps OnFrame from moving the slider. isResting remembers
    /// that losing the focus interrupted a running film.
    /// </summary>
    bool currIsPlay, isPauseSetProgress, _isSeekCompleted, isResting;
    ClickGuard clicks;

    public CParameter parameter => para;
    public UiRect m_rootRt { get; private set; }
    public RawImage m_rawImage { get; private set; }
    public bool isMute { get; private set; }

    public static CSVideoPlayer GetInstance(Transform parent) => GetObj(BuiltIn.LoadGo(Template, parent));
    public static CSVideoPlayer GetObj(Transform root) => root == null ? null : GetObj(root.Object);

    /// <summary>
    /// Gives back the component that is already there, so Init runs once for each one added here
    /// and the handlers are not attached twice.
    /// </summary>
    public static CSVideoPlayer GetObj(SceneObject root)
    {
        if (root == null) return null;
        CSVideoPlayer player = root.Get<CSVideoPlayer>();
        if (player != null) return player;
        player = root.Add<CSVideoPlayer>();
        player.Init();
        return player;
    }

    void Init()
    {
        m_rootRt = Rect;
        (m_rootRt.LocalPosition, m_rootRt.LocalScale, m_rootRt.SizeDelta) = (Vector3.zero, Vector3.one, Vector2.zero);
        // Picture and player are used without a null check from here on, while the other controls
        // may be absent from the template.
        m_rawImage = UITools.GetControl<RawImage>(this, "videoPlayer", true);
        videoPlayer = UITools.GetControl<VideoPlayer>(this, "videoPlayer", true);
        CLog.i(tag, "隐藏视频播放对象....m_rawImage.SetActive=false..", false);
        m_rawImage.Color = Color.white;
        m_rawImage.Object.Active = false;
        m_rawImage.Rect.SetSize(Vector2.one);

        m_playImg2 = UITools.GetControl<Image>(this, "videoPlayer/m_playImg2");
        m_pauseImg2 = UITools.GetControl<Image>(this, "videoPlayer/m_pauseImg2");
        bottomBoxImg = UITools.GetControl<Image>(this, "bottomBox");
        video_playTimeText = UITools.GetControl<Text>(this, "bottomBox/video_playTimeText");
        video_allTimeText = UITools.GetControl<Text>(this, "bottomBox/video_allTimeText");
        videoProgressSlider = UITools.GetControl<Slider>(this, "bottomBox/videoProgressSlider");
        topBoxImg = UITools.GetControl<Image>(this, "topBox");
        m_titleText = UITools.GetControl<Text>(this, "topBox/m_titleText");
        m_backBtn = UITools.GetControl<Button>(this, "topBox/m_backBtn");
        m_playPauseBtn = UITools.GetControl<Button>(this, "m_playPauseBtn");
        m_playImg = UITools.GetControl<Image>(this, "m_playPauseBtn/m_playImg");
        m_pauseImg = UITools.GetControl<Image>(this, "m_playPauseBtn/m_pauseImg");
        m_subtitleText = UITools.GetControl<Text>(this, "m_subtitleText");
        Show(m_pauseImg2, false);

        if (m_playPauseBtn != null) m_playPauseBtn.Clicked.Add(Toggle);
        if (m_backBtn != null) m_backBtn.Clicked.Add(Quit);
        // A change of the slider seeks. OnFrame therefore moves it with SetSilently, or each frame
        // of playback would set off a seek of its own.
        if (videoProgressSlider != null) videoProgressSlider.Changed.Add(SetVideoProgress);
        CStgUI.Get(m_rawImage.Object).onClick = (_, _) => { if (para.bgIsCanClick) Toggle(); };

        videoPlayer.Prepared += OnPrepared;
        videoPlayer.Started += OnStarted;
        videoPlayer.EndReached += OnEndReached;
        videoPlayer.Failed += OnFailed;
        videoPlayer.ClockResynced += seconds => Trace($"clockResyncOccurred......{Short(seconds)}");
        videoPlayer.SeekCompleted += () =>
        {
            Trace("seekCompleted");
            _isSeekCompleted = true;
        };
    }

    static void Show(Component control, bool isShown) { if (control != null) control.Object.Active = isShown; }
    static string Short(double seconds) => seconds.ToString("0.00", CultureInfo.InvariantCulture);
    void Tell(EVideoPlayerState state, string text) => callback?.Invoke(state, text);
    void Trace(string eventName) => CLog.i(tag, $"视频加载回调.{eventName}......{currVideoPath}", false);

    void Toggle()
    {
        // A click the guard counts as a second one is dropped, so that it does not undo the first.
        if (clicks.IsSecondClick()) return;
        SetPlay(!videoPlayer.IsPlaying, -1);
    }

    void Quit()
    {
        // Hidden first, so the callback finds the panel already closed and may open it again.
        Close();
        Tell(EVideoPlayerState.e05_quit, "退出播放器");
    }

    public void Load(string currVideoPath, string title, Action<EVideoPlayerState, string> callback, bool autoPlay)
    {
        // A web address is accepted unchecked, while a local path must exist. On refusal neither
        // the panel nor the stored path and callback change, and the callback hears nothing.
        if (string.IsNullOrEmpty(currVideoPath)
            || !WebCall.IsWebAddress(currVideoPath) && !File.Exists(CString.SetWWWPath(currVideoPath)))
        {
            CLog.Ex(tag, $"视频不存在.无法播放...Play....{title}.....{currVideoPath}");
            return;
        }
        m_rootRt.Object.Active = m_rawImage.Object.Active = videoPlayer.Enabled = true;
        // The same address without an error is not assigned again. After an error it is, even when
        // unchanged.
        if (videoPlayer.Url != currVideoPath || videoPlayer.Error != null)
        {
            videoPlayer.Url = currVideoPath;
            // A place that was still being looked for was one of the video before.
            isPauseSetProgress = false;
        }
        CLog.E(
            tag,
            $"Load()/Play()...{title}.....{currVideoPath}....isPrepared={videoPlayer.IsPrepared}....{CTransform.GetToParentPathIsShow(m_rootRt, null)} ",
            false);
        (this.currVideoPath, this.callback) = (currVideoPath, callback);
        videoPlayer.PlayOnEnable = autoPlay;
        // Path and callback are stored before this call, because the events that follow use both.
        // Without autoPlay the player is started all the same and paused at once.
        videoPlayer.Play();
        if (!autoPlay) videoPlayer.Pause();
        if (m_titleText != null) m_titleText.Value = title;
    }

    public void Play(string videoPath, string title, Action<EVideoPlayerState, string> callback)
    {
        // Loads without autoPlay and leaves the start to SetPlay, which also sets currIsPlay and
        // the icons; Load does neither.
        Load(videoPath, title, callback, false);
        SetPlay(true, -1);
    }

    public void Play() => SetPlay(true, -1);
    public void Pause() => SetPlay(false, -1);

    /// <param name="playStartTime">Seconds; below 0 for where it stands.</param>
    public void SetPlay(bool isPlay, double playStartTime)
    {
        CLog.E(tag, $"SetPlay....isPlay={isPlay}...time={playStartTime}", false);
        currIsPlay = isPlay;
        if (isPlay) Run(playStartTime);
        else Rest(playStartTime);
        // Comes after Run or Rest and only hides: setting the parameter back to true does not
        // bring the button back by itself.
        if (!para.isShowMinPlayPauseBtn) Show(m_playPauseBtn, false);
        if (para.isShowPregrossTime) return;
        Show(video_playTimeText, false);
        Show(video_allTimeText, false);
    }

    void Run(double from)
    {
        m_rootRt.Object.Active = m_rawImage.Object.Active = videoPlayer.Enabled = true;
        videoPlayer.Play();
        // A given time wins, and 0 counts as given. Otherwise a place sought while at rest is
        // taken up: after Seek(42) on a paused film, Play() goes on from 42. With neither, the
        // player runs on from where it stands.
        if (from >= 0) videoPlayer.Time = from;
        else if (isPauseSetProgress) videoPlayer.Time = last_playTime;
        // Left set, this would make OnStarted pause the film that was just asked to play.
        isPauseSetProgress = false;
        Show(m_playImg, false);
        Show(m_playImg2, false);
        Show(m_pauseImg, true);
    }

    void Rest(double at)
    {
        if (videoPlayer.IsPlaying)
        {
            // A place saved earlier in this same frame is kept, so that a second pause does not
            // overwrite it with the player's clock.
            bool isSaved = setSeekFrameCount == StageEngine.Time.Frame;
            if (!isSaved) SavePlace(videoPlayer.Time);
            CLog.i(tag,
                $"SetPlay..Pause.{(isSaved ? "2..不用重复" : "1..")}保存进度={last_playTime}....time={videoPlayer.Time}....{Short(videoTotalLen)}",
                false);
        }
        if (at >= 0)
        {
            // Comes after the saving above, so a requested time replaces the place where the film
            // was running.
            videoPlayer.Time = at;
            SavePlace(at);
        }
        videoPlayer.Pause();
        ShowResting();
    }

    void SavePlace(double time) => (last_playTime, setSeekFrameCount) = (time, StageEngine.Time.Frame);

    /// <summary>
    /// Changes icons and nothing else; Stop and OnEndReached use it without going through SetPlay,
    /// so currIsPlay keeps its value there.
    /// </summary>
    void ShowResting()
    {
        Show(m_playImg, true);
        Show(m_playImg2, true);
        Show(m_pauseImg, false);
        Show(m_pauseImg2, false);
    }

    public void Stop()
    {
        ShowResting();
        // Read before Stop, while the player still holds its place.
        last_playTime = videoPlayer.Time;
        videoPlayer.Stop();
    }

    public void Close()
    {
        // Hides the panel without telling the callback; Quit and OnEndReached do that themselves.
        CLog.i(tag, "隐藏视频播放对象....SetActive=false..", false);
        Object.Active = false;
    }

    public void SetActive(bool isShow)
    {
        CLog.i(tag, $"视频播放.是否显示....m_rootRt.SetActive({isShow})", false);
        m_rootRt.Object.Active = isShow;
    }

    /// <summary>Seconds. While it rests, it runs for a moment to show the picture there.</summary>
    public void Seek(double time)
    {
        last_playTime = time;
        // Written as a negation so that NaN is turned away along with negative times, since NaN >=
        // 0 is false.
        if (!(time >= 0)) return;
        if (videoPlayer.IsPlaying) CLog.E(tag, $"Seek().....设置进度......time={time}", false);
        else
        {
            // If the film was meant to rest, OnStarted sees this flag and pauses again. If it was
            // meant to play, as when looping from the end, it simply runs on.
            isPauseSetProgress = !currIsPlay;
            CLog.i(tag, $"Seek()...错误..视频播放状态下才能设置进度...是否暂停设置进度={isPauseSetProgress}...time={time}", false);
            videoPlayer.Play();
        }
        videoPlayer.Time = time;
    }

    /// <summary>
    /// Milliseconds: 1500 becomes 1.5 seconds.
    /// </summary>
    public void SeekMS(double time) => Seek(time * 0.001);

    /// <param name="progress">0 to 1.</param>
    public void SetVideoProgress(float progress)
    {
        CLog.i(tag,
            $"设置进度.......{progress}.....{videoTotalLen * progress}....{videoPlayer.Time}/{videoTotalLen}......{currVideoPath}",
            false);
        // Holds OnFrame back from writing the old time to slider and label before the jump has
        // taken place.
        _isSeekCompleted = false;
        // A share of the length: 0.25 of a 120-second film is 30. While the length is unknown it
        // is 0, and so is the result.
        videoPlayer.Time = videoTotalLen * progress;
        if (video_playTimeText != null) video_playTimeText.Value = Short(videoPlayer.Time);
    }

    public void SetSpeed(float speed)
    {
        CLog.i(tag, $"setSpeed...value={speed}", false);
        videoPlayer.Speed = speed;
    }

    public void SetMuteAudio(bool isMute)
    {
        CLog.E(tag, $"SetMuteAudio()...是否静音={isMute}.....isPlaying={videoPlayer.IsPlaying}/trackCount={videoPlayer.TrackCount}", false);
        videoPlayer.Mute = this.isMute = isMute;
    }

    public void SetIsShowBlackEdge(bool isShowBlackEdge)
    {
        // Switches off the image alone, not its object, so the slider and times inside the box
        // stay visible.
        if (bottomBoxImg != null) bottomBoxImg.Enabled = isShowBlackEdge;
        if (topBoxImg != null) topBoxImg.Enabled = isShowBlackEdge;
    }

    public void SetIsShowBackBtn(bool isShowBackBtn) => Show(m_backBtn, isShowBackBtn);

    /// <param name="subtitleStr">The path of an ".srt" file, or what stands in one.</param>
    public void LoadSubtitle(string subtitleStr)
    {
        // The ending decides between path and content, and it must be lower case. Anything else is
        // parsed as subtitle text.
        if (!string.IsNullOrEmpty(subtitleStr) && subtitleStr.EndsWith(".srt", StringComparison.Ordinal))
            subtitleStr = CFile.ReadAllText(subtitleStr, tag);
        // Empty text leaves the subtitles loaded before in use. Parse is called without isWhole,
        // so the first line of text in each block is shown.
        if (!string.IsNullOrEmpty(subtitleStr)) _subtitle = CSubtitle.Parse(subtitleStr);
    }

    /// <summary>A film that played rests behind another window.</summary>
    protected override void OnAppFocus(bool focused)
    {
        // Noted only when the focus goes, before the pause below changes IsPlaying. A film the
        // user had paused gives false and stays paused when the focus returns.
        if (!focused) isResting = videoPlayer.IsPlaying;
        if (isResting) SetPlay(focused, -1);
    }

    protected override void OnFrame()
    {
        // Until the player knows a length, the last known one stands.
        if (videoPlayer.Length > 0)
        {
            videoTotalLen = videoPlayer.Length;
            _ShowVideoLen();
        }
        if (videoPlayer.IsPlaying && _isSeekCompleted)
        {
            // Read once, so slider, label and subtitle show the same moment.
            double time = videoPlayer.Time;
            if (videoProgressSlider != null && videoTotalLen > 0)
                videoProgressSlider.SetSilently((float)Math.Clamp(time / videoTotalLen, 0, 1));
            if (video_playTimeText != null) video_playTimeText.Value = Short(time);
            if (_subtitle != null && m_subtitleText != null) _subtitle.IUpdate(m_subtitleText, time);
        }
        // Ends the hold set by SetVideoProgress after one pass, even if SeekCompleted has not
        // come.
        _isSeekCompleted = true;
    }

    void _ShowVideoLen()
    {
        // Small corrections do not rewrite the label: from 90.0 to 90.3 it stays, at 91.0 it
        // becomes "/ 91.00".
        if (Math.Abs(lastVideoTotalLen - videoTotalLen) <= 0.5) return;
        lastVideoTotalLen = videoTotalLen;
        if (video_allTimeText != null) video_allTimeText.Value = "/ " + Short(videoTotalLen);
    }

    void OnPrepared()
    {
        Trace("prepareCompleted");
        m_rawImage.Texture = videoPlayer.Texture;
        Vector2 size = new(videoPlayer.Texture.Width, videoPlayer.Texture.Height);
        // Sized here because the proportions come from the texture. e6_windowAdapt and any value
        // not listed take videoShowSize.
        m_rawImage.Rect.SetSize(para.videoAdapt switch
        {
            EVideoAdapt.e5_stretchFullScreenAdapt => CCanvas.uiScreenSize,
            EVideoAdapt.e1_longSideAdapt => CImage.GetUIFullScreenSize(size, false),
            EVideoAdapt.e0_shortSideAdapt => CImage.GetUIFullScreenSize(size, true),
            _ => para.videoShowSize,
        });
        // isCheckFrameRate governs the frame rate alone, as && binds tighter than ||. 1920x1080 at
        // 30 passes; an upright 1080x1920 is logged for its height.
        if (videoPlayer.Width > LargestWidth || videoPlayer.Height > LargestHeight || para.isCheckFrameRate && videoPlayer.FrameRate > 30)
        {
            string url = videoPlayer.Url, folder = Platform.DataFolder;
            if (folder != null && url.Contains(folder, StringComparison.Ordinal)) url = url[folder.Length..];
            CLog.Ee(
                tag,
                string.Create(
                    CultureInfo.InvariantCulture,
                    $"视频过大..需要压缩...({videoPlayer.Width}X{videoPlayer.Height})..帧率={videoPlayer.FrameRate}...{url}\n"));
        }
        _ShowVideoLen();
        Tell(EVideoPlayerState.e01_loadComplete, "视频加载完成");
    }

    void OnStarted()
    {
        Trace("started");
        videoTotalLen = videoPlayer.Length;
        _ShowVideoLen();
        // This start came from a Seek at rest: the film is paused again, and the callback is not
        // told of a start.
        if (isPauseSetProgress)
        {
            isPauseSetProgress = false;
            SetPlay(false, -1);
            return;
        }
        Tell(EVideoPlayerState.e02_startPlay, "开始播放");
    }

    void OnEndReached()
    {
        Trace("loopPointReached");
        switch (para.palyEnd)
        {
            case PalyEnd.e01_close: Close(); break;
            case PalyEnd.e05_pause:
                // Keeps the player from starting by itself when it is next enabled.
                videoPlayer.PlayOnEnable = false;
                ShowResting();
                break;
            case PalyEnd.e03_loopPlay:
                Seek(0);
                SetPlay(true, -1);
                break;
        }
        // Told in each mode, after the panel has closed, paused or begun again; a looping film
        // reports every round.
        Tell(EVideoPlayerState.e10_playEnd, "视频播放结束");
    }

    void OnFailed(string message)
    {
        bool isHere = File.Exists(CString.SetWWWPath(currVideoPath));
        CLog.Ex(tag, $"视频加载回调.errorReceived.....{(isHere ? "无法播放的文件.." : "无法播放.视频文件不存在")}...{message}.........{currVideoPath}");
        // The file may be good; then whoever set this machine up must hear what it lacks.
        if (videoPlayer.IsDecoderMissing) SystemTipsUI.Toast(message);
        // Sent before the error, so a caller that only waits for the end goes on after a failure
        // too.
        Tell(EVideoPlayerState.e10_playEnd, "视频播放结束");
        Tell(EVideoPlayerState.e12_error, message);
    }
}
