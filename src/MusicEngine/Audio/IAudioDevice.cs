namespace MusicEngine.Audio;

/// <summary>
/// Fills all of a buffer of interleaved left and right samples. Runs on the device's thread: no memory, no locks, no logs.
/// </summary>
public delegate void AudioRender(Span<float> stereo);

/// <summary>Takes what the microphone heard. Runs on the device's thread.</summary>
public delegate void AudioCapture(ReadOnlySpan<float> mono);

/// <summary>A sound card, or something that behaves like one. It converts to the rates that it is asked for.</summary>
public interface IAudioDevice : IDisposable
{
    /// <summary>Asks for blocks of about 10 ms from now on.</summary>
    void OpenOutput(int rate, AudioRender render);
    /// <summary>Without a microphone, or when it is refused, nothing happens.</summary>
    void OpenInput(int rate, AudioCapture capture);
    void CloseInput();
    /// <summary>False when it is known that nothing can be heard.</summary>
    bool HasMicrophone => true;
    /// <summary>Seconds from a rendered sample to the ear.</summary>
    double OutputLatency { get; }
    /// <summary>Seconds from a sound at the microphone to its delivery.</summary>
    double InputLatency { get; }
}
