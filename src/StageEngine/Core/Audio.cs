namespace StageEngine;

/// <summary>A sound as an asset: samples from -1 to 1, channels interleaved.</summary>
public sealed class AudioClip : EngineObject
{
    public AudioClip(string name, float[] samples, int channels, int sampleRate)
    {
        Name = name;
        Samples = samples;
        Channels = channels;
        SampleRate = sampleRate;
    }

    public float[] Samples { get; }
    public int Channels { get; }
    public int SampleRate { get; }
    public float Length => Samples.Length / (float)(Channels * SampleRate);
}

/// <summary>Where clips are heard; the mixer of the music engine is put in at start-up.</summary>
public static class AudioOutput { public static IAudioOutput Device { get; set; } }

public interface IAudioOutput { IAudioVoice Play(AudioClip clip, float volume, float pitch, bool loop, float fromSecond); }

public interface IAudioVoice
{
    bool IsPlaying { get; }
    float Time { get; set; }
    float Volume { get; set; }
    float Pitch { get; set; }
    bool Paused { get; set; }
    bool Loop { get; set; }
    void Stop();
}

/// <summary>
/// Plays one clip at a time through <see cref="AudioOutput.Device"/>, and short ones beside it. Falls silent with its object; what another
/// screen's cover has interrupted goes on when that is gone.
/// </summary>
public sealed class AudioSource : Component
{
    readonly List<(IAudioVoice Voice, float Volume)> extras = [];
    IAudioVoice voice;
    AudioClip clip;
    float volume = 1, pitch = 1, startAt;
    bool loop, mute, isCovered, goesOn;

    /// <summary>A new clip ends the old one.</summary>
    public AudioClip Clip
    {
        get => clip;
        set
        {
            if (ReferenceEquals(clip, value)) return;
            StopClip();
            clip = value;
        }
    }
    public float Volume { get => volume; set { volume = Math.Clamp(value, 0, 1); ApplyVolume(); } }
    public bool Mute { get => mute; set { mute = value; ApplyVolume(); } }
    public float Pitch { get => pitch; set { pitch = value; if (voice != null) voice.Pitch = value; } }
    public bool Loop { get => loop; set { loop = value; if (voice != null) voice.Loop = value; } }
    public bool PlayOnEnable { get; set; }
    /// <summary>Seconds into the clip.</summary>
    [NotCopied]
    public float Time
    {
        get => voice is { IsPlaying: true } ? voice.Time : startAt;
        set { if (voice is { IsPlaying: true }) voice.Time = value; else startAt = value; }
    }
    public bool IsPlaying => voice is { IsPlaying: true, Paused: false };
    /// <summary>Something that was begun by <see cref="PlayOnce"/> has not ended.</summary>
    public bool IsPlayingOnce => extras.Exists(extra => extra.Voice.IsPlaying);

    /// <summary>From the beginning, or from the <see cref="Time"/> set before.</summary>
    public void Play()
    {
        float from = startAt;
        StopClip();
        if (clip == null || AudioOutput.Device == null || !IsRunning) return;
        voice = AudioOutput.Device.Play(clip, Loudness, pitch, loop, from);
    }

    /// <summary>Beside whatever else plays; can't be paused.</summary>
    public void PlayOnce(AudioClip once, float volume = 1)
    {
        extras.RemoveAll(e => !e.Voice.IsPlaying);
        if (once == null || AudioOutput.Device == null || !IsRunning) return;
        extras.Add((AudioOutput.Device.Play(once, Loudness * volume, pitch, false, 0), volume));
    }

    public void Pause()
    {
        if (voice != null) voice.Paused = true;
        goesOn = false;
    }

    public void Resume()
    {
        if (isCovered) goesOn = voice != null;
        else if (voice != null) voice.Paused = false;
    }

    /// <summary>Everything that sounds here.</summary>
    public void Stop()
    {
        StopClip();
        foreach (var extra in extras) extra.Voice.Stop();
        extras.Clear();
    }

    void StopClip()
    {
        voice?.Stop();
        voice = null;
        startAt = 0;
    }

    float Loudness => mute ? 0 : volume;

    void ApplyVolume()
    {
        if (voice != null) voice.Volume = Loudness;
        foreach (var extra in extras) extra.Voice.Volume = Loudness * extra.Volume;
    }

    protected override void OnEnabled()
    {
        if (!isCovered)
        {
            if (PlayOnEnable) Play();
            return;
        }
        isCovered = false;
        if (goesOn) Resume();
        foreach (var extra in extras) extra.Voice.Paused = false;
    }

    protected override void OnDisabled()
    {
        bool isPlaying = IsPlaying;
        Pause();
        foreach (var extra in extras) extra.Voice.Paused = true;
        (isCovered, goesOn) = (true, isPlaying);
    }

    protected override void OnLeft()
    {
        isCovered = false;
        Stop();
    }
}
