using System.Runtime.InteropServices;
using CSUtils;
using MusicEngine.Audio;

namespace MusicEngine.Recording;

/// <summary>
/// One sound of a film, as a file of raw samples. The sound thread lays each block where the film's clock says it belongs, so that
/// neither gaps nor a device that runs fast add up; the writer's thread takes them to the disk.
/// </summary>
sealed class FilmTrack(string path, int rate, int channels, FilmClock clock) : IDisposable
{
    const int RingSize = 1 << 19;
    /// <summary>Seconds that a block may be off before it is moved; moving clicks.</summary>
    const double Tolerance = 0.02;

    readonly float[] ring = new float[RingSize];
    readonly FileStream file = File.Create(path);
    /// <summary>A device that makes its own time can be faster than any disk, and can wait.</summary>
    readonly bool mayWait = AudioSystem.Device is ManualAudioDevice;
    long laid, stored;
    volatile bool isClosed;

    public string[] Input => ["-f", "f32le", "-ar", $"{rate}", "-ac", $"{channels}", "-i", Ffmpeg.File(path)];

    public void Hear(ReadOnlySpan<float> samples, long firstSampleMicros)
    {
        if (clock.IsPaused || isClosed) return;
        long gap = (long)(clock.SecondsAt(firstSampleMicros) * rate) * channels - laid;
        long tolerated = laid == 0 ? 0 : (long)(Tolerance * rate) * channels;
        if (gap < -tolerated) samples = samples[(int)Math.Min(samples.Length, -gap)..];
        int silence = gap > tolerated ? (int)Math.Min(gap, RingSize / 2) : 0;

        while (laid + silence + samples.Length - Volatile.Read(ref stored) > RingSize)
        {
            if (!mayWait || isClosed) return;
            Thread.Yield();
        }
        long at = laid;
        for (int i = 0; i < silence; i++) ring[at++ % RingSize] = 0;
        foreach (float sample in samples) ring[at++ % RingSize] = sample;
        Volatile.Write(ref laid, at);
    }

    public void Store()
    {
        for (long end = Volatile.Read(ref laid); stored < end;)
        {
            int from = (int)(stored % RingSize), count = (int)Math.Min(end - stored, RingSize - from);
            file.Write(MemoryMarshal.AsBytes(ring.AsSpan(from, count)));
            Volatile.Write(ref stored, stored + count);
        }
    }

    /// <summary>Cuts the sound to the film's length, or fills it up with silence.</summary>
    public void Complete(double seconds)
    {
        Store();
        file.SetLength((long)(seconds * rate) * channels * sizeof(float));
        file.Dispose();
    }

    public void Dispose()
    {
        isClosed = true;
        try { file.Dispose(); }
        catch (IOException) { /* The write that failed has been reported. */ }
        try { HeldFile.Delete(path); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { /* A later film sweeps it away. */ }
    }
}
