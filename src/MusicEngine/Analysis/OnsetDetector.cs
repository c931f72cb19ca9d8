using System.Runtime.CompilerServices;

namespace MusicEngine.Analysis;

/// <summary>
/// Hears where a sound begins. Fed with 8 ms at a time; compares the strength of narrow bands with what they were
/// a moment ago, so that a new note is found above ringing ones and a trembling one is not taken for new.
/// </summary>
public sealed class OnsetDetector
{
    public const int Hop = 256;
    const int Window = 1024, Back = 2, Memory = 40;
    const float Gain = 3000;
    /// <summary>A beginning must rise by this much, and so many times as much as the last third of a second did.</summary>
    const float LeastRise = 0.05f, OverUsual = 1.3f;
    /// <summary>Steps after a beginning in which there is no other.</summary>
    const int Dead = 6;
    /// <summary>A blow has so many times the power of the 48 ms before it, within three steps of its first sign.</summary>
    const float Jump = 3.5f;
    const int Before = 6, Within = 3, Powers = 16;

    readonly Fft fft = new(Window);
    readonly float[] window = new float[Window], recent = new float[Window], frame = new float[Window];
    readonly float[] real = new float[Window / 2 + 1], imaginary = new float[Window / 2 + 1];
    readonly int[] edges = BandEdges();
    readonly float[][] bands = new float[Back + 1][];
    readonly float[] rises = new float[Memory];
    /// <summary>The power of the last steps without the rumble, and with the treble lifted.</summary>
    readonly float[] plain = new float[Powers], bright = new float[Powers];
    float lastSample, rumble;
    bool isConfirmed = true;
    int step;
    int quietSteps = 1000;
    float last;

    public OnsetDetector()
    {
        for (int i = 0; i < Window; i++) window[i] = (0.5f - 0.5f * MathF.Cos(2 * MathF.PI * (i + 0.5f) / Window)) * 4 / Window;
        for (int i = 0; i <= Back; i++) bands[i] = new float[edges.Length - 1];
    }

    static int[] BandEdges()
    {
        var edges = new List<int> { 2 };
        for (double bin = 2; bin < 320; bin *= Math.Pow(2, 1 / 8.0))
            if ((int)Math.Round(bin) > edges[^1]) edges.Add((int)Math.Round(bin));
        return [.. edges];
    }

    /// <summary>Something may have begun in the last step: a soft note among ringing ones, or only a flicker of noise.</summary>
    public bool MayBegin { get; private set; }

    /// <summary>The last step is so much louder than what came before that it is a blow, be it right after another beginning.</summary>
    public bool IsBlow { get; private set; }

    /// <summary>True when a sound surely began within about the last 30 ms. <see cref="MayBegin"/> came with it or just before.</summary>
    public bool Push(ReadOnlySpan<float> hop)
    {
        MeasurePower(hop);
        IsBlow = Jumps(plain) || Jumps(bright);
        MayBegin = BandsRise(hop) || IsBlow && quietSteps > Dead + Within;
        quietSteps = MayBegin ? 0 : quietSteps + 1;
        step++;
        isConfirmed &= !MayBegin;
        if (isConfirmed || !IsBlow) return false;
        isConfirmed = true;
        MayBegin |= quietSteps > Within;
        quietSteps = 0;
        return true;
    }

    void MeasurePower(ReadOnlySpan<float> hop)
    {
        float low = 0, high = 0;
        foreach (float sample in hop)
        {
            rumble += (sample - rumble) * 0.04f;
            low += (sample - rumble) * (sample - rumble);
            high += (sample - lastSample) * (sample - lastSample);
            lastSample = sample;
        }
        plain[step % Powers] = low;
        bright[step % Powers] = high;
    }

    bool Jumps(float[] powers)
    {
        float before = 1e-7f;
        for (int back = 2; back < 2 + Before; back++) before += powers[(step - back + Powers) % Powers];
        return powers[step % Powers] > Jump * before / Before;
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    bool BandsRise(ReadOnlySpan<float> hop)
    {
        Array.Copy(recent, Hop, recent, 0, Window - Hop);
        hop.CopyTo(recent.AsSpan(Window - Hop));
        for (int i = 0; i < Window; i++) frame[i] = recent[i] * window[i];
        fft.Transform(frame, real, imaginary);

        var now = bands[step % (Back + 1)];
        var before = bands[(step + 1) % (Back + 1)];
        float rise = 0;
        for (int b = 0; b < now.Length; b++)
        {
            float sum = 0;
            for (int k = edges[b]; k < edges[b + 1]; k++) sum += real[k] * real[k] + imaginary[k] * imaginary[k];
            now[b] = MathF.Log(1 + Gain * MathF.Sqrt(sum));
        }
        for (int b = 0; b < now.Length; b++)
        {
            // A band that only took over from its neighbour did not begin.
            float was = before[b];
            if (b > 0) was = Math.Max(was, before[b - 1]);
            if (b + 1 < before.Length) was = Math.Max(was, before[b + 1]);
            if (now[b] > was) rise += now[b] - was;
        }
        rise /= now.Length;

        float usual = 0;
        foreach (float r in rises) usual += r;
        usual /= Memory;
        bool begins = quietSteps >= Dead && rise > LeastRise + usual * OverUsual && rise > last;
        rises[step % Memory] = Math.Min(rise, 0.5f);
        last = rise;
        return begins;
    }
}
