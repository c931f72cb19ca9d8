using static CSGames.NSShowStyle;

namespace CSGames;

/// <summary>A tab strip as a mini-game, below a class video that runs in step with it.</summary>
public abstract partial class FishPractice : LittleGameBase
{
    [TemplateField] protected SceneObject scoreNode;
    [TemplateField] protected Text scoreText;
    [TemplateField] protected BITVideoPlayer _videoPlayer;

    /// <summary>A demonstration in a lesson's branch: the video is heard, and nothing is graded.</summary>
    [NotCopied] public bool isTeacherPlayMode;
    /// <summary>The last play has ended; the next one begins at the start.</summary>
    [NotCopied] public bool isGameOver;
    /// <summary>The host has asked to play and not paused since.</summary>
    public bool isBranchPlaying => !IsPaused;
    [NotCopied] public bool hasVideo;
    protected string jsonData = "";
    /// <summary>Milliseconds of the video at which the score begins.</summary>
    float videoOffsetTime;
    float staveHeight = CourseFishGameLayer.LowHeight;

    public abstract FishStrip Strip { get; }
    public bool isCountingDown => Strip.isTimer == 1;
    protected virtual bool IsVideoHeard => isTeacherPlayMode;

    protected abstract void _initData(GameMaterial material);

    protected override void OnCreated()
    {
        Time.TargetFrameRate = 60;
        Strip.gameOverAction = OnGameOverEvent;
        Strip.onPlayVideoCallback = PlayClassVideo;
        Strip.onPauseVideoCallback = PauseClassVideo;
        Strip.onSeekVideoCallback = SeekClassVideo;
        Strip.onResetVideoCallback = () =>
        {
            PauseClassVideo();
            if (hasVideo) _videoPlayer.Seek(videoOffsetTime);
        };
    }

    protected override void OnDestroyed()
    {
        ResultData.Instance.onClosePanelCallback = null;
        base.OnDestroyed();
    }

    protected override void _InitData(JsonNode node) => setData(jsonDataStr);

    public void setData(string json)
    {
        var material = GameMaterial.Read(json);
        (jsonData, isGameOver) = (json, false);
        Strip.isGuitar = isGuitar = material.Settings.At("property").Int("isGuitar") == 1;
        Strip.Object.Active = true;
        Strip.Pause();
        _initData(material);
        resetShowStyle(hasVideo ? MusicScoreVideo : MusicScore);
    }

    public void resetShowStyle(NSShowStyle style)
    {
        bool isStripAlone = style is MasterTimeLine or Editor;
        _videoPlayer.Object.Active = hasVideo && style is BranchTimeLine or MusicScoreVideo;
        if (style is not (MusicScore or MusicScoreVideo)) scoreNode.Active = style == BranchTimeLine && !isTeacherPlayMode;
        Rect.AnchorMax = new Vector2(1, isStripAlone ? 0 : 1);
        Rect.OffsetMax = new Vector2(0, isStripAlone ? staveHeight : 0);
    }

    // Playing

    /// <summary>The strip counts down by itself, and then starts the video.</summary>
    public void CountdonwStart()
    {
        if (IsRunning) Strip.BranchPlay();
    }

    protected void RestartIfOver()
    {
        if (isGameOver) Reset();
        isGameOver = false;
    }

    public void Play()
    {
        RestartIfOver();
        if (isBranchPlaying) CountdonwStart();
    }

    public void Pause() => Strip.Pause();
    public virtual void Reset() => Strip.Restart();

    protected override void _BranchPlay() => Play();
    protected override void _BranchPause() => Strip.BranchPause();

    protected virtual void OnGameOverEvent()
    {
        isGameOver = true;
        PauseClassVideo();
    }

    // The class video

    protected static string LocalVideo(string url) => LessonUtil.URLtoLessonPath(url, true);

    public void initVideo(string path)
    {
        hasVideo = _videoPlayer.LoadPracticeFilm(path, videoOffsetTime, mute: !IsVideoHeard);
        if (!hasVideo) return;
        _videoPlayer.setScaleMode(isGuitar ? VideoScale.Fit : VideoScale.Crop);
        _videoPlayer.Rect.OffsetMin = new Vector2(0, staveHeight);
    }

    public void PlayClassVideo()
    {
        if (hasVideo) _videoPlayer.Play();
    }

    public void PauseClassVideo()
    {
        if (hasVideo) _videoPlayer.Pause();
    }

    /// <param name="milliseconds">Of the score.</param>
    public void SeekClassVideo(float milliseconds)
    {
        if (!hasVideo) return;
        _videoPlayer.Seek(videoOffsetTime + milliseconds);
        _videoPlayer.Play();
    }
}
