/*
 * Plays a video for screens through a VideoPlayer component that MediaPlayer adds to its own
 * object on first need. It subscribes to that component when it makes it, and the On methods turn
 * its signals into MediaPlayerEvent values, which Raise hands to the listeners in Events. The
 * state properties here give neutral values before that and create nothing, while opening,
 * playing, seeking and setting volume, speed or mute create the component. Subtitles are parsed
 * apart from the video, and a display asks for the line that fits the current time.
 */
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>
/// FinishedPlaying is 4 by counting; 5, 7 to 9 and 11 have no name. A name put in before Error
/// would shift the counted ones after it.
/// </summary>
public enum MediaPlayerEvent
{
    MetaDataReady, ReadyToPlay, Started, FirstFrameReady, FinishedPlaying,
    Error = 6, ResolutionChanged = 10, FinishedSeeking = 12,
}

public enum ErrorCode { None, LoadFailed, DecodeFailed }

/// <summary>Who listens to a player. The list moves on when another player takes its place.</summary>
public sealed class MediaPlayerEvents
{
    /// <summary>
    /// Replaced as a whole and never changed in place, so a listener may add or remove others while
    /// Raise runs; that counts from the next Raise on.
    /// </summary>
    Action<MediaPlayer, MediaPlayerEvent, ErrorCode>[] listeners = [];

    public void Add(Action<MediaPlayer, MediaPlayerEvent, ErrorCode> listener) => listeners = [.. listeners, listener];
    /// <summary>
    /// Delegates are equal by target and method, so a listener that was added twice goes
    /// completely.
    /// </summary>
    public void Remove(Action<MediaPlayer, MediaPlayerEvent, ErrorCode> listener) =>
        listeners = Array.FindAll(listeners, l => l != listener);
    public void RemoveAll() => listeners = [];

    /// <summary>
    /// A listener that throws is logged and the ones after it are still called.
    /// </summary>
    public void Raise(MediaPlayer player, MediaPlayerEvent what, ErrorCode error = ErrorCode.None)
    {
        foreach (var listener in listeners)
            try { listener(player, what, error); }
            catch (Exception e) { Platform.Log(LogKind.Exception, $"A listener of a video's {what} failed: {e.Message}", e); }
    }
}

/// <summary>
/// What screens hold to play a video; a <see cref="VideoDisplay"/> shows it.
/// Events come from the frame step, never inside a call.
/// </summary>
public class MediaPlayer : Component
{
    VideoPlayer video;
    CSubtitle subtitles;

    /// <summary>Begins anew at the end.</summary>
    public bool Loop { get; set; }
    [NotCopied] public MediaPlayerEvents Events { get; protected set; } = new();

    /// <summary>What decodes; made on first use.</summary>
    public VideoPlayer Video
    {
        get
        {
            // The field is set before Listen runs, and the null check keeps the handlers from
            // being attached twice.
            if (video == null) Listen(video = MakeVideo());
            return video;
        }
    }
    public bool HasVideo => video != null;
    protected virtual VideoPlayer MakeVideo() => Object.Add<VideoPlayer>();

    void Listen(VideoPlayer source)
    {
        source.Prepared += OnPrepared;
        source.Started += OnStarted;
        source.SeekCompleted += OnSeekCompleted;
        source.EndReached += OnEndReached;
        source.Failed += OnFailed;
    }

    /// <summary>The file or address that is open, or "".</summary>
    public virtual string Path => HasVideo ? video.Url : "";
    public bool IsPlaying => HasVideo && video.IsPlaying;
    public bool IsPaused => HasVideo && video.IsPaused;
    public virtual bool IsSeeking => false;
    public virtual float CurrentTimeMs => HasVideo ? (float)(video.Time * 1000) : 0;
    /// <summary>0 while it is not known.</summary>
    public virtual float DurationMs => HasVideo ? (float)(video.Length * 1000) : 0;
    public virtual float AudioVolume { get => HasVideo ? video.Volume : 0; set => Video.Volume = value; }
    public virtual float PlaybackRate { get => HasVideo ? video.Speed : 1; set => Video.Speed = value; }
    public Texture Texture => HasVideo ? video.Texture : null;

    /// <summary>
    /// True only means that the request was made; a failure comes later through OnFailed. Without
    /// autoPlay the video is started and paused at once, so that it still loads.
    /// </summary>
    public virtual bool OpenMedia(string path, bool autoPlay)
    {
        Video.Url = path;
        Video.Play();
        if (!autoPlay) Video.Pause();
        return true;
    }

    public virtual void CloseMedia() { if (HasVideo) video.Stop(); }
    public virtual void Play() => Video.Play();
    public virtual void Pause() { if (HasVideo) video.Pause(); }
    public virtual void Stop() { if (HasVideo) video.Stop(); }
    public virtual void SeekMs(float time) => Video.Time = time / 1000.0;
    public virtual void MuteAudio(bool mute) => Video.Mute = mute;

    /// <summary>Lines that the display shows below the picture; an empty path ends them.</summary>
    public void EnableSubtitles(string path)
    {
        string text = string.IsNullOrEmpty(path) ? null : CFile.ReadAllText(path, null);
        // CSubtitle gets "\r\n" at each line end, whatever the file uses. Without text the field
        // becomes null and ShowSubtitle empties the label.
        subtitles = text == null ? null : CSubtitle.Parse(text.ReplaceLineEndings("\r\n"), isWhole: true);
    }

    internal void ShowSubtitle(Text label)
    {
        if (subtitles != null) subtitles.IUpdate(label, CurrentTimeMs / 1000);
        else label.Value = "";
    }

    protected void Raise(MediaPlayerEvent what, ErrorCode error = ErrorCode.None) => Events?.Raise(this, what, error);

    /// <summary>
    /// Once prepared, a video raises all five in this order, so FinishedSeeking also comes without
    /// a seek.
    /// </summary>
    protected virtual void OnPrepared()
    {
        Raise(MediaPlayerEvent.MetaDataReady);
        Raise(MediaPlayerEvent.ResolutionChanged);
        Raise(MediaPlayerEvent.ReadyToPlay);
        Raise(MediaPlayerEvent.FirstFrameReady);
        Raise(MediaPlayerEvent.FinishedSeeking);
    }

    protected virtual void OnStarted() => Raise(MediaPlayerEvent.Started);
    protected virtual void OnSeekCompleted() => Raise(MediaPlayerEvent.FinishedSeeking);

    /// <summary>
    /// Loop is read after the listeners ran, so one of them can still switch it off or on for this
    /// end.
    /// </summary>
    protected virtual void OnEndReached()
    {
        Raise(MediaPlayerEvent.FinishedPlaying);
        if (Loop) Video.Play();
    }

    protected virtual void OnFailed(string reason) => Raise(MediaPlayerEvent.Error, ErrorCode.LoadFailed);
}
