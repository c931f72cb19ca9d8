namespace StageEngine;

/// <summary>The live picture of a camera. Until the first one arrives it is plain dark blue.</summary>
public sealed class WebCamTexture : Texture
{
    /// <summary>Seconds in which a camera that works shows its first picture.</summary>
    public const float Patience = 2;
    static readonly Color32 night = new(0x2B, 0x3A, 0x67);
    static readonly List<WebCamTexture> playing = [];

    readonly int rate;
    ICameraStream stream;
    Color32[] spare;
    /// <summary>In game time: a moment for which opening holds the program does not count.</summary>
    double startedAt;
    bool hasPicture;

    static WebCamTexture() => FrameLoop.Beginning += () => Use(null);

    /// <param name="deviceName">Null for the usual camera.</param>
    public WebCamTexture(string deviceName, int width, int height, int rate) : base(width, height)
    {
        (DeviceName, this.rate, Streams) = (deviceName, rate, true);
        var blank = new Color32[width * height];
        Array.Fill(blank, night);
        Exchange(blank);
    }

    public static ICameraDevice Device { get; private set; }
    public static IReadOnlyList<CameraFacts> Cameras => Device?.Cameras ?? [];

    /// <summary>Counts from the next <see cref="Play"/>.</summary>
    public string DeviceName { get; set; }
    public bool IsPlaying => stream != null;
    /// <summary>
    /// A camera that was started shows nothing: there is none, another program has it, or the user has not allowed it.
    /// </summary>
    public static bool IsBlind => playing.Exists(texture => !texture.hasPicture && Time.Now - texture.startedAt > Patience);
    /// <summary>The newest picture, from the lower left.</summary>
    public ReadOnlySpan<Color32> Pixels => StoredPixels;
    public event Action Updated;

    /// <summary>Closes all cameras of the device before.</summary>
    public static void Use(ICameraDevice device)
    {
        while (playing.Count > 0) playing[^1].Stop();
        Device = device;
    }

    /// <summary>The first camera that looks that way, else the first of all; null when there is none.</summary>
    public static string NameFacing(bool isFront)
    {
        IReadOnlyList<CameraFacts> cameras = Cameras;
        return (cameras.FirstOrDefault(camera => camera.IsFrontFacing == isFront) ?? cameras.FirstOrDefault())?.Name;
    }

    /// <summary>Without a camera it shows nothing, also when one is plugged in later, until it is played anew.</summary>
    public void Play()
    {
        if (IsPlaying) return;
        Stop();
        stream = Device?.Open(DeviceName, new CameraMode(Width, Height, rate));
        startedAt = Time.Now;
        playing.Add(this);
    }

    public void Stop()
    {
        stream?.Dispose();
        (stream, spare) = (null, null);
        playing.RemoveAll(texture => ReferenceEquals(texture, this));
    }

    protected override void OnReleased()
    {
        Stop();
        base.OnReleased();
    }

    internal static void StepAll()
    {
        for (int i = 0; i < playing.Count; i++) playing[i].Step();
    }

    void Step()
    {
        if (stream?.Next(spare ??= new Color32[Width * Height]) is not { } picture) return;
        hasPicture = true;
        spare = Exchange(picture);
        Updated?.Invoke();
    }
}
