using MusicEngine.Audio;

namespace MusicEngine.Recording;

/// <summary>The time of a film that is being made: that of the sound system without the pauses. Pictures and sound both go by it.</summary>
public sealed class FilmClock
{
    long origin = AudioSystem.Micros, pausedAt;
    volatile bool isPaused;

    public bool IsPaused => isPaused;
    public double Seconds => SecondsAt(isPaused ? pausedAt : AudioSystem.Micros);

    /// <summary>From any thread.</summary>
    public double SecondsAt(long micros) => (micros - Volatile.Read(ref origin)) / 1e6;

    public void Pause()
    {
        if (isPaused) return;
        pausedAt = AudioSystem.Micros;
        isPaused = true;
    }

    public void Resume()
    {
        if (!isPaused) return;
        Volatile.Write(ref origin, origin + AudioSystem.Micros - pausedAt);
        isPaused = false;
    }
}
