using System.Numerics;
using System.Runtime.InteropServices;

namespace MusicEngine.Audio;

/// <summary>Something that sounds. Called on the sound thread only.</summary>
public interface ISampleSource
{
    /// <summary>Adds the next samples to both sides. False when it is over; it is then taken out of the mixer.</summary>
    bool Mix(Span<float> left, Span<float> right);
}

/// <summary>Hears all that the device plays, for recordings.</summary>
public interface ISampleTap { void Hear(ReadOnlySpan<float> stereo); }

/// <summary>Adds up all sources. Orders are carried out between blocks.</summary>
public sealed class Mixer
{
    public const int Rate = 48000, BlockSize = 480;
    const int MaxSources = 256;

    readonly record struct Order(ISampleSource Source, bool IsIn);
    readonly CommandQueue<Order> orders = new();
    readonly ISampleSource[] sources = new ISampleSource[MaxSources];
    readonly float[] left = new float[BlockSize], right = new float[BlockSize];
    int count;
    long rendered;
    volatile ISampleTap[] taps = [];

    /// <summary>Frames given to the device so far.</summary>
    public long Rendered => Volatile.Read(ref rendered);

    public void AddTap(ISampleTap tap) { lock (orders) taps = [.. taps, tap]; }
    public void RemoveTap(ISampleTap tap) { lock (orders) taps = [.. taps.Where(t => t != tap)]; }

    public void Add(ISampleSource source) => orders.Add(new(source, true));
    public void Remove(ISampleSource source) => orders.Add(new(source, false));

    public void Render(Span<float> stereo)
    {
        while (orders.Take(out var order))
        {
            int at = Array.IndexOf(sources, order.Source, 0, count);
            if (order.IsIn && at < 0 && count < MaxSources) sources[count++] = order.Source;
            if (!order.IsIn && at >= 0) TakeOut(at);
        }
        for (int from = 0; from < stereo.Length; from += BlockSize * 2)
            RenderBlock(stereo.Slice(from, Math.Min(BlockSize * 2, stereo.Length - from)));
        foreach (var tap in taps) tap.Hear(stereo);
    }

    void RenderBlock(Span<float> stereo)
    {
        int frames = stereo.Length / 2;
        Span<float> l = left.AsSpan(0, frames), r = right.AsSpan(0, frames);
        l.Clear();
        r.Clear();
        for (int i = 0; i < count; i++) if (!sources[i].Mix(l, r)) TakeOut(i--);
        for (int i = 0; i < frames; i++)
        {
            stereo[i * 2] = Limit(l[i]);
            stereo[i * 2 + 1] = Limit(r[i]);
        }
        Volatile.Write(ref rendered, rendered + frames);
    }

    void TakeOut(int at)
    {
        Array.Copy(sources, at + 1, sources, at, --count - at);
        sources[count] = null;
    }

    /// <summary>Leaves all but the loudest alone and bends that into the range in place of cutting it.</summary>
    static float Limit(float x)
    {
        const float Knee = 0.8f;
        float size = Math.Abs(x);
        if (size <= Knee) return x;
        if (!float.IsFinite(x)) return 0;
        float over = (size - Knee) / (1 - Knee);
        return MathF.CopySign(Knee + (1 - Knee) * over / (1 + over), x);
    }

    /// <summary>target += source x volume.</summary>
    public static void AddScaled(Span<float> target, ReadOnlySpan<float> source, float volume)
    {
        var wideTarget = MemoryMarshal.Cast<float, Vector<float>>(target[..source.Length]);
        var wideSource = MemoryMarshal.Cast<float, Vector<float>>(source);
        for (int i = 0; i < wideSource.Length; i++) wideTarget[i] += wideSource[i] * volume;
        for (int i = wideSource.Length * Vector<float>.Count; i < source.Length; i++) target[i] += source[i] * volume;
    }

    /// <summary>Adds both sides while their volume moves evenly from the current one to the target: a jump would click.</summary>
    public static void AddFading(
        Span<float> left, Span<float> right, ReadOnlySpan<float> fromLeft, ReadOnlySpan<float> fromRight, ref float current,
        float target)
    {
        if (current == target)
        {
            AddScaled(left, fromLeft, current);
            AddScaled(right, fromRight, current);
            return;
        }
        float step = (target - current) / left.Length;
        for (int i = 0; i < left.Length; i++)
        {
            current += step;
            left[i] += fromLeft[i] * current;
            right[i] += fromRight[i] * current;
        }
        current = target;
    }
}
