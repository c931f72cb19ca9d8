using System.Numerics;
using System.Runtime.InteropServices;
using MusicEngine.Audio;

namespace MusicEngine.Analysis;

/// <summary>What the loudspeakers were given in the last second, as one channel at the microphone's rate.</summary>
public sealed class PlayedSound : ISampleTap
{
    const int Kept = 1 << 15;
    readonly float[] samples = new float[Kept];
    long written;
    int third;

    /// <summary>The mixer's last samples, twice, so that they always lie in one piece somewhere.</summary>
    readonly float[] given = new float[2 * Taps];
    int oldest;
    /// <summary>So many of the mixer's samples tell one of ours. Ours comes later than the moment that it tells of.</summary>
    const int Taps = 32;
    public const int Lag = 10;
    // For a moment that is one of the mixer's samples, and for one that lies between two.
    // Static ones would be made at their first use, on the mixer's thread.
    readonly float[] onSample = Weights(0), between = Weights(0.5);

    /// <summary>So many samples before and after a moment tell the sound in it.</summary>
    public const int Reach = 8;

    /// <summary>Samples taken so far.</summary>
    public long Written => Volatile.Read(ref written);

    public void Hear(ReadOnlySpan<float> stereo)
    {
        long at = written;
        for (int i = 0; i + 1 < stereo.Length; i += 2)
        {
            given[oldest] = given[oldest + Taps] = (stereo[i] + stereo[i + 1]) / 2;
            oldest = (oldest + 1) % Taps;
            // 48 kHz to 32 kHz: of three samples two remain.
            if (third != 1) samples[at++ & (Kept - 1)] = Weigh(given.AsSpan(oldest, Taps), third == 0 ? onSample : between);
            third = (third + 1) % 3;
        }
        Volatile.Write(ref written, at);
    }

    static float Weigh(ReadOnlySpan<float> sound, ReadOnlySpan<float> weights)
    {
        Vector<float> sum = default;
        ReadOnlySpan<Vector<float>> a = MemoryMarshal.Cast<float, Vector<float>>(sound),
            b = MemoryMarshal.Cast<float, Vector<float>>(weights);
        for (int i = 0; i < a.Length; i++) sum += a[i] * b[i];
        return Vector.Sum(sum);
    }

    /// <summary>Leaves out what is too high for our rate. It would come back as a lower sound that no microphone hears.</summary>
    static float[] Weights(double beforeSample)
    {
        const double Passing = 0.62, Ahead = Taps - 1 - Lag * 1.5;
        double[] weights = [.. Enumerable.Range(0, Taps).Select(tap => Weight(tap - Ahead + beforeSample))];
        double sum = weights.Sum();
        return Array.ConvertAll(weights, weight => (float)(weight / sum));

        static double Weight(double distance)
        {
            double turn = Math.PI * Passing * distance, fade = Math.Cos(Math.PI * distance / Taps);
            return (Math.Abs(turn) < 1e-9 ? 1 : Math.Sin(turn) / turn) * fade * fade;
        }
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
