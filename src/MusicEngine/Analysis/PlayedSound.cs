using MusicEngine.Audio;

namespace MusicEngine.Analysis;

/// <summary>What the loudspeakers were given in the last second, as one channel at the microphone's rate.</summary>
public sealed class PlayedSound : ISampleTap
{
    const int Kept = 1 << 15;
    readonly float[] samples = new float[Kept];
    long written;
    int third;
    float held;

    /// <summary>Samples taken so far.</summary>
    public long Written => Volatile.Read(ref written);

    public void Hear(ReadOnlySpan<float> stereo)
    {
        long at = written;
        for (int i = 0; i + 1 < stereo.Length; i += 2)
        {
            // 48 kHz to 32 kHz: of three samples two remain.
            float sample = (stereo[i] + stereo[i + 1]) / 2;
            if (third == 0) samples[at++ & (Kept - 1)] = sample;
            if (third == 1) held = sample;
            if (third == 2) samples[at++ & (Kept - 1)] = (held + sample) / 2;
            third = (third + 1) % 3;
        }
        Volatile.Write(ref written, at);
    }

    /// <summary>False when the samples from this one on are not there yet, or no longer.</summary>
    public bool Read(long from, Span<float> into)
    {
        if (from < Math.Max(0, Written - Kept * 3 / 4) || from + into.Length > Written) return false;
        for (int i = 0; i < into.Length; i++) into[i] = samples[(from + i) & (Kept - 1)];
        return true;
    }
}
