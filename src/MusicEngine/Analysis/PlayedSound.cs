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

    /// <summary>So many samples before and after a moment tell the sound in it.</summary>
    public const int Reach = 8;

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

    /// <summary>The same from a moment between two samples on.</summary>
    public bool Read(double from, Span<float> into)
    {
        long first = (long)Math.Floor(from);
        double part = from - first;
        Span<float> near = stackalloc float[into.Length + 2 * Reach - 1], weights = stackalloc float[2 * Reach];
        if (!Read(first + 1 - Reach, near)) return false;
        for (int i = 0; i < weights.Length; i++) weights[i] = WeightAt(i + 1 - Reach - part);
        for (int i = 0; i < into.Length; i++)
        {
            float sum = 0;
            for (int w = 0; w < weights.Length; w++) sum += weights[w] * near[i + w];
            into[i] = sum;
        }
        return true;
    }

    /// <summary>What a sample counts for a moment so many samples away.</summary>
    static float WeightAt(double distance)
    {
        if (Math.Abs(distance) < 1e-6) return 1;
        double fade = Math.Cos(Math.PI * distance / (2 * Reach + 1));
        return (float)(Math.Sin(Math.PI * distance) / (Math.PI * distance) * fade * fade);
    }
}
