using System.Collections.Concurrent;
using System.Diagnostics;

namespace MusicEngine.Audio;

/// <summary>
/// Takes microphone samples; the time is that of the first one at the microphone,
/// on the clock of <see cref="AudioSystem.Micros"/>.
/// </summary>
public delegate void TimedCapture(ReadOnlySpan<float> mono, long firstSampleMicros);

/// <summary>The device, the mixer and the clock that everything with sound shares.</summary>
public static class AudioSystem
{
    public const int InputRate = 32000;

    static readonly ConcurrentQueue<Action> homecoming = new();
    static readonly long start = Stopwatch.GetTimestamp();
    static Func<long> clock = RealMicros;
    static volatile TimedCapture listener, microphoneTaps;

    public static Mixer Mixer { get; private set; } = new();
    public static IAudioDevice Device { get; private set; }

    /// <summary>Microseconds that only grow. Also answers without a device.</summary>
    public static long Micros => clock();
    static long RealMicros() => (long)Stopwatch.GetElapsedTime(start).TotalMicroseconds;

    /// <summary>Seconds from a rendered sample to the ear.</summary>
    public static double OutputLatency => Device?.OutputLatency ?? 0;

    /// <summary>Replaces the device and starts with an empty mixer.</summary>
    /// <param name="time">The clock of a device that makes its own time.</param>
    public static void Use(IAudioDevice device, Func<long> time = null)
    {
        Device?.Dispose();
        clock = time ?? RealMicros;
        (listener, microphoneTaps) = (null, null);
        Mixer = new();
        Device = device;
        device?.OpenOutput(Mixer.Rate, Mixer.Render);
    }

    /// <summary>The one who judges what the microphone hears; it takes the place of the one before.</summary>
    public static void Listen(TimedCapture capture) => SetListeners(capture, microphoneTaps);
    public static void StopListening() => SetListeners(null, microphoneTaps);

    /// <summary>Hears the microphone for a recording, whoever else starts and stops listening.</summary>
    public static void AddMicrophoneTap(TimedCapture tap) => SetListeners(listener, microphoneTaps + tap);
    public static void RemoveMicrophoneTap(TimedCapture tap) => SetListeners(listener, microphoneTaps - tap);

    static void SetListeners(TimedCapture main, TimedCapture taps)
    {
        bool wasOpen = listener != null || microphoneTaps != null;
        (listener, microphoneTaps) = (main, taps);
        if (main == null && taps == null) Device?.CloseInput();
        else if (!wasOpen) OpenMicrophone();
    }

    static void OpenMicrophone()
    {
        var times = new SampleClock(InputRate);
        Device?.OpenInput(InputRate, samples =>
        {
            long first = times.Next(samples.Length, Micros - (long)((Device?.InputLatency ?? 0) * 1e6));
            listener?.Invoke(samples, first);
            microphoneTaps?.Invoke(samples, first);
        });
    }

    /// <summary>Runs an action on the main thread at the start of its next frame.</summary>
    public static void Post(Action action) => homecoming.Enqueue(action);

    /// <summary>Raised by <see cref="Pump"/>, for players that report their end.</summary>
    public static event Action Pumped;

    /// <summary>Called at the start of every frame on the main thread.</summary>
    public static void Pump()
    {
        Pumped?.Invoke();
        for (int left = homecoming.Count; left > 0 && homecoming.TryDequeue(out var action); left--) action();
    }
}
