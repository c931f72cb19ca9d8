using MusicEngine.Audio;
using StageEngine;

namespace StgUtils;

/// <summary>
/// Plays a video file or address: pictures into <see cref="Texture"/>, sound through the mixer, whose clock both follow.
/// Everything is reported from the frame step, never inside a call. With a made clock each frame waits for its picture.
/// </summary>
public sealed class VideoPlayer : Component
{
    /// <summary>Pictures that fall behind by so many seconds make the sound wait for them.</summary>
    const double MostLag = 0.15;
    const double NearbySeconds = 1.5;

    VideoFile file;
    PictureDecoder decoder;
    PictureStream pictures;
    SoundStream sound;
    string url = "";
    float speed = 1, volume = 1;
    bool isOpening, isPrepared, isStarting, isRunning, isAtEnd;
    bool isAwaitingPicture, isLate;
    bool isMuted, isInBackground;
    /// <summary>Where it stands while no clock runs, and where it is to go.</summary>
    double place, wanted = -1;
    /// <summary>On its way back to the start by itself: nobody has asked for a place and waits to hear of it.</summary>
    bool isRewinding;
    int opened;

    /// <summary>For tests: seconds of an address that is to pass without being decoded, or 0 for a real video.</summary>
    public static Func<string, double> BlankLength { get; set; }
    static VideoPlayer() => FrameLoop.Beginning += () => BlankLength = null;

    /// <summary>The first picture can be seen; size and length are known.</summary>
    public event Action Prepared;
    /// <summary>It begins to run, from the start or after a pause.</summary>
    public event Action Started;
    public event Action SeekCompleted;
    /// <summary>At the end, also of each round of a loop.</summary>
    public event Action EndReached;
    /// <summary>With the number of the picture that has come into the texture.</summary>
    public event Action<long> FrameReady;
    /// <summary>The sound has waited for late pictures and goes on from this second.</summary>
    public event Action<double> ClockResynced;
    /// <summary>With a text for the user.</summary>
    public event Action<string> Failed;

    /// <summary>A file or a web address. A new one, or the same one again, closes what was open.</summary>
    public string Url
    {
        get => url;
        set
        {
            Close();
            (url, file, place, Error) = (value ?? "", null, 0, null);
        }
    }

    public bool PlayOnEnable { get; set; }
    public bool Loop { get; set; }
    /// <summary>0.5 to 2 at the same pitch.</summary>
    public float Speed { get => speed; set { speed = Math.Clamp(value, 0.25f, 4); Adjust(); } }
    public float Volume { get => volume; set { volume = Math.Clamp(value, 0, 1); Adjust(); } }
    public bool Mute { get => isMuted; set { isMuted = value; Adjust(); } }

    public bool IsPrepared => isPrepared;
    /// <summary>Also while it still loads, when it will run then.</summary>
    public bool IsPlaying { get; private set; }
    public bool IsPaused => isPrepared && !IsPlaying && !isAtEnd;
    /// <summary>Why nothing can be seen, or null.</summary>
    public string Error { get; private set; }
    /// <summary>The file may be good: this machine has nothing to play it with.</summary>
    public bool IsDecoderMissing => Error == VideoFile.ProgramIsMissing;

    /// <summary>Seconds; 0 until it is known.</summary>
    public double Length => file?.Seconds ?? 0;
    public double FrameRate => file?.FrameRate ?? 0;
    public int Width => file?.Width ?? 0;
    public int Height => file?.Height ?? 0;
    /// <summary>Of sound.</summary>
    public int TrackCount => file is { HasSound: true } ? 1 : 0;
    public Texture Texture { get; private set; }

    /// <summary>Seconds. After setting it, it tells the new place at once; the picture follows.</summary>
    [NotCopied]
    public double Time
    {
        get => wanted >= 0 ? wanted : sound == null || isAwaitingPicture ? place : Math.Min(sound.Heard, Length);
        set
        {
            value = Math.Max(0, value);
            isRewinding = false;
            if (isPrepared || pictures != null) wanted = Math.Min(value, Length);
            else place = value;
        }
    }

    /// <summary>Opens the video if need be. At the end it begins anew.</summary>
    public void Play()
    {
        if (url == "" || Error != null) return;
        if (isAtEnd && wanted < 0) (wanted, isRewinding) = (0, true);
        if (!IsPlaying) isStarting = true;
        IsPlaying = true;
        Open();
    }

    public void Pause()
    {
        IsPlaying = isStarting = false;
        Run(false);
    }

    /// <summary>Back to the start, closed.</summary>
    public void Stop()
    {
        Close();
        place = 0;
    }

    void Open()
    {
        if (isOpening || pictures != null || isPrepared) return;
        if (file == null && BlankLength?.Invoke(url) is > 0 and var seconds) file = VideoFile.Blank(seconds);
        if (file != null) { Begin(place); return; }
        isOpening = true;
        int mine = ++opened;
        BackgroundWork.Fetch(() => VideoFile.Open(url), (found, error) =>
        {
            if (mine != opened || this == null) return;
            isOpening = false;
            file = found;
            if (file == null) Fail(error);
            else Begin(Math.Min(place, Length));
        });
    }

    void Begin(double from)
    {
        PictureStream before = pictures;
        pictures = null;
        CloseStreams();
        (place, wanted, isAwaitingPicture, isAtEnd) = (from, -1, true, false);
        if (Texture == null || Texture.Width != file.ShownWidth || Texture.Height != file.ShownHeight)
            Texture = new Texture(file.ShownWidth, file.ShownHeight) { Name = "video", Streams = true };
        try
        {
            pictures = new PictureStream(file, decoder ??= new PictureDecoder(file), from);
            sound = new SoundStream(file, from, BackgroundWork.IsClockMade);
            Adjust();
        }
        catch (IOException e) { Fail(e.Message); }
        // Last, so that its memory goes on to the next.
        before?.Dispose();
    }

    void Fail(string reason)
    {
        Close();
        Error = reason;
        Failed?.Invoke(reason);
    }

    void Close()
    {
        CloseStreams();
        decoder?.Dispose();
        decoder = null;
        opened++;
        (IsPlaying, isOpening, isPrepared, isStarting, isAwaitingPicture, isAtEnd, wanted) = (false, false, false, false, false, false, -1);
    }

    void CloseStreams()
    {
        pictures?.Dispose();
        sound?.Dispose();
        (pictures, sound, isRunning, isLate) = (null, null, false, false);
    }

    void Adjust()
    {
        if (sound == null) return;
        sound.Speed = speed;
        sound.Volume = isMuted ? 0 : volume;
    }

    void Run(bool runs)
    {
        isRunning = runs;
        if (sound != null) sound.IsRunning = runs && !isLate && !isInBackground;
    }

    protected override void OnEnabled() { if (PlayOnEnable && !isPrepared && !isOpening && pictures == null) Play(); }

    // It goes on from here when it is shown again.
    protected override void OnDisabled() { if (sound != null) sound.IsRunning = false; }
    protected override void OnAppPause(bool paused)
    {
        isInBackground = paused;
        Run(isRunning);
    }

    protected override void OnDestroyed()
    {
        Close();
        if (Texture != null) DestroyNow(Texture);
    }

    protected override void OnFrame()
    {
        // While one place is still being looked for, only the latest of the next ones counts.
        if (wanted >= 0 && !isAwaitingPicture) GoToWanted();
        if (isAwaitingPicture) TakeFirstPicture();
        if (isAwaitingPicture || pictures == null || !IsPlaying) return;
        if (isStarting)
        {
            isStarting = false;
            Run(true);
            Started?.Invoke();
            return;
        }
        Follow();
    }

    void GoToWanted()
    {
        bool goesOn = IsPlaying && !isStarting;
        if (!TryNearby(wanted)) Begin(wanted);
        isRunning = goesOn && pictures != null;
    }

    /// <summary>A short step finds its sound in memory and its picture among the next ones: much quicker than beginning anew.</summary>
    bool TryNearby(double to)
    {
        if (pictures == null) return false;
        long steps = file.PictureAt(to) - pictures.Current;
        if (steps < 0 || steps > NearbySeconds * file.Rate) return false;
        sound.IsRunning = false;
        if (!sound.TryJump(to)) return false;
        (place, wanted, isAwaitingPicture) = (to, -1, true);
        return true;
    }

    void TakeFirstPicture()
    {
        long due = file.PictureAt(place);
        Color32[] picture = pictures.Take(due, BackgroundWork.IsClockMade);
        if (pictures.Current < due && !pictures.IsOver)
        {
            Show(picture);
            return;
        }
        if (picture == null && !isPrepared) { Fail("这个视频无法播放。"); return; }
        Show(picture);
        isAwaitingPicture = false;
        if (isPrepared)
        {
            Run(isRunning);
            if (wanted < 0 && !isRewinding) SeekCompleted?.Invoke();
            isRewinding = false;
            return;
        }
        isPrepared = true;
        Prepared?.Invoke();
    }

    void Follow()
    {
        Run(true);
        if (AudioSystem.Device == null) sound.RunUnheard(StageEngine.Time.RealDelta);
        double now = sound.Heard;
        long due = file.PictureAt(now);
        Show(pictures.Take(due, BackgroundWork.IsClockMade));

        double lag = (due - pictures.Current) / file.Rate;
        bool wasLate = isLate;
        isLate = !pictures.IsOver && lag > (isLate ? 0 : MostLag);
        if (isLate) Run(true);
        else if (wasLate) ClockResynced?.Invoke(now);
        if (now >= Length || pictures.IsOver && sound.IsOver) End();
    }

    void Show(Color32[] picture)
    {
        if (picture == null) return;
        PictureStream.GiveBack(Texture.Exchange(picture));
        FrameReady?.Invoke(pictures.Current);
    }

    void End()
    {
        if (Loop) wanted = 0;
        else
        {
            place = Length;
            CloseStreams();
            (IsPlaying, isAtEnd) = (false, true);
        }
        EndReached?.Invoke();
    }
}
