using System.Runtime.CompilerServices;

namespace MusicEngine.Analysis;

/// <summary>A rest of the program's own echo proves nothing, neither that a tone is there nor that it is missing.</summary>
public readonly record struct Partial(float Hertz, float Power, float OverFloor, bool IsEcho = false);

/// <summary>The peaks of a sound's spectrum that stand out of the noise around them, from low to high.</summary>
public sealed class PartialFinder
{
    public const int Most = 64;
    const int Block = 32, Blocks = 24;
    /// <summary>Noise reaches this power above its mean once in twenty thousand bins.</summary>
    public const float StandsOut = 10;
    /// <summary>So much of the echo's power may be left over.</summary>
    const float EchoRest = 0.15f;
    readonly int length;
    readonly float binHertz;
    readonly Fft fft;
    readonly float[] window, frame, real, imaginary, power, echoPower, echoReal, echoImaginary;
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
        echoPower = new float[fft.Size / 2 + 1];
        echoReal = new float[fft.Size / 2 + 1];
        echoImaginary = new float[fft.Size / 2 + 1];
    }

    public ReadOnlySpan<Partial> Found => found.AsSpan(0, count);
    /// <summary>Who knows where to look for partials may take fainter ones, and more noise with them.</summary>
    public float LeastOverFloor { get; init; } = StandsOut;
    public float Rms { get; private set; }
    public int Length => length;
    public const int Bins = Blocks * Block;
    /// <summary>
    /// The power of each bin up to <see cref="Bins"/>, on a scale where a steady partial of amplitude a has about a squared.
    /// </summary>
    public ReadOnlySpan<float> Spectrum => power.AsSpan(0, Bins);

    /// <param name="echo">What was taken out of these samples as echo. Where it was strong, weak rests of it mean nothing.</param>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public void Look(ReadOnlySpan<float> samples, ReadOnlySpan<float> echo = default)
    {
        count = 0;
        bool hasEcho = echo.Length > 0 && Measure(echo, echoPower) > 1e-4f;
        if (hasEcho)
        {
            real.CopyTo(echoReal, 0);
            imaginary.CopyTo(echoImaginary, 0);
        }
        Rms = Measure(samples, power);
        if (Rms < 1e-5f) return;
        FindFloor();
        for (int k = Math.Max(2, (int)(1.7f * Analyser.Rate / length / binHertz)); k < Bins - 1 && count < Most; k++)
        {
            if (power[k] <= power[k - 1] || power[k] < power[k + 1]) continue;
            float over = power[k] / FloorAt(k * binHertz);
            if (over < LeastOverFloor) continue;
            float a = MathF.Log(power[k - 1] + 1e-30f), b = MathF.Log(power[k]), c = MathF.Log(power[k + 1] + 1e-30f);
            float shift = (a - c) / (2 * (a - 2 * b + c));
            bool isEcho =
                hasEcho
                && (power[k] < EchoRest * Math.Max(echoPower[k], Math.Max(echoPower[k - 1], echoPower[k + 1])) || IsPutIn(k));
            found[count++] = new Partial((k + shift) * binHertz, power[k], over, isEcho);
        }
    }

    /// <summary>The microphone had next to nothing here: the partial came from taking out an echo that was not there.</summary>
    bool IsPutIn(int bin)
    {
        float re = real[bin] + echoReal[bin], im = imaginary[bin] + echoImaginary[bin];
        return re * re + im * im < 0.05f * power[bin];
    }

    /// <summary>Fills the power of each bin and returns the whole sound's amplitude.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    float Measure(ReadOnlySpan<float> samples, float[] power)
    {
        float mean = 0, sum = 0;
        foreach (float s in samples) mean += s;
        mean /= length;
        for (int i = 0; i < length; i++)
        {
            float s = samples[i] - mean;
            sum += s * s;
            frame[i] = s * window[i];
        }
        float amplitude = MathF.Sqrt(sum / length);
        if (amplitude < 1e-5f)
        {
            Array.Clear(power);
            return amplitude;
        }
        fft.Transform(frame, real, imaginary);
        for (int k = 0; k <= Bins; k++) power[k] = real[k] * real[k] + imaginary[k] * imaginary[k];
        return amplitude;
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

    /// <summary>What it may have left of the program's own sound counts as noise.</summary>
    public EchoCanceller Cleaner { get; set; }

    public float FloorAt(float hertz) => Cleaner == null ? NoiseAt(hertz) : Math.Max(NoiseAt(hertz), Cleaner.RestAt(hertz));

    float NoiseAt(float hertz)
    {
        float at = Math.Clamp(hertz / binHertz / Block - 0.5f, 0, Blocks - 0.01f);
        int b = (int)at;
        return floor[b] + (floor[b + 1] - floor[b]) * (at - b);
    }
}
