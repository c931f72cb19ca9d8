using System.Runtime.CompilerServices;

namespace MusicEngine.Analysis;

public readonly record struct Partial(float Hertz, float Power, float OverFloor);

/// <summary>The peaks of a sound's spectrum that stand out of the noise around them, from low to high.</summary>
public sealed class PartialFinder
{
    const int Block = 32, Blocks = 24, Most = 64;
    /// <summary>Noise reaches this power above its mean once in twenty thousand bins.</summary>
    const float StandsOut = 10;
    readonly int length;
    readonly float binHertz;
    readonly Fft fft;
    readonly float[] window, frame, real, imaginary, power;
    readonly float[] floor = new float[Blocks + 1], sorted = new float[Block];
    readonly Partial[] found = new Partial[Most];
    int count;

    /// <summary>Looks at this many samples at once; a spectrum of 4096 points suits up to 3072 of them.</summary>
    public PartialFinder(int length, int size = 0)
    {
        this.length = length;
        fft = new Fft(size == 0 ? 2 * length : size);
        binHertz = (float)Analyser.Rate / fft.Size;
        window = new float[length];
        for (int i = 0; i < length; i++) window[i] = (0.5f - 0.5f * MathF.Cos(2 * MathF.PI * (i + 0.5f) / length)) * 4 / length;
        frame = new float[fft.Size];
        real = new float[fft.Size / 2 + 1];
        imaginary = new float[fft.Size / 2 + 1];
        power = new float[fft.Size / 2 + 1];
    }

    public ReadOnlySpan<Partial> Found => found.AsSpan(0, count);
    public float Rms { get; private set; }
    public int Length => length;
    public const int Bins = Blocks * Block;
    /// <summary>The power of each bin up to <see cref="Bins"/>, on a scale where a steady partial of amplitude a has about a squared.</summary>
    public ReadOnlySpan<float> Spectrum => power.AsSpan(0, Bins);

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public void Look(ReadOnlySpan<float> samples)
    {
        count = 0;
        float mean = 0, sum = 0;
        foreach (float s in samples) mean += s;
        mean /= length;
        for (int i = 0; i < length; i++)
        {
            float s = samples[i] - mean;
            sum += s * s;
            frame[i] = s * window[i];
        }
        Rms = MathF.Sqrt(sum / length);
        if (Rms < 1e-5f) { Array.Clear(power); return; }
        fft.Transform(frame, real, imaginary);
        int end = Blocks * Block;
        for (int k = 0; k <= end; k++) power[k] = real[k] * real[k] + imaginary[k] * imaginary[k];
        FindFloor();
        for (int k = Math.Max(2, (int)(1.7f * Analyser.Rate / length / binHertz)); k < end - 1 && count < Most; k++)
        {
            if (power[k] <= power[k - 1] || power[k] < power[k + 1]) continue;
            float over = power[k] / FloorAt(k * binHertz);
            if (over < StandsOut) continue;
            float a = MathF.Log(power[k - 1] + 1e-30f), b = MathF.Log(power[k]), c = MathF.Log(power[k + 1] + 1e-30f);
            float shift = (a - c) / (2 * (a - 2 * b + c));
            found[count++] = new Partial((k + shift) * binHertz, power[k], over);
        }
    }

    /// <summary>A quarter of the bins of a stretch lie below 0.29 of its mean when it holds only noise.</summary>
    void FindFloor()
    {
        float least = Rms * Rms * 1e-7f + 1e-12f;
        for (int b = 0; b < Blocks; b++)
        {
            power.AsSpan(b * Block, Block).CopyTo(sorted);
            Array.Sort(sorted);
            floor[b] = Math.Max(least, sorted[Block / 4] * 3.5f);
        }
        floor[Blocks] = floor[Blocks - 1];
    }

    public float FloorAt(float hertz)
    {
        float at = Math.Clamp(hertz / binHertz / Block - 0.5f, 0, Blocks - 0.01f);
        int b = (int)at;
        return floor[b] + (floor[b + 1] - floor[b]) * (at - b);
    }
}
