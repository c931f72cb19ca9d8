using System.Numerics;
using System.Runtime.InteropServices;

namespace MusicEngine.Audio;

/// <summary>Hands out samples of a recording at any place; used by <see cref="TimeStretch"/>.</summary>
public interface IStereoReader
{
    /// <summary>Silence before the start and after the end. The position counts frames of the mixer's rate.</summary>
    void Read(double position, Span<float> left, Span<float> right);
}

/// <summary>
/// Plays faster or slower at the same pitch: short pieces of the recording are laid over each other,
/// each moved a little to where it continues the one before best.
/// </summary>
public sealed class TimeStretch
{
    // 20 ms from piece to piece; up to 10 ms of search to either side, in steps that get finer.
    const int Hop = 960, Reach = 480, CoarseStep = 6;

    readonly float[] left = new float[Hop * 2 + Reach * 2], right = new float[Hop * 2 + Reach * 2];
    readonly float[] tailLeft = new float[Hop], tailRight = new float[Hop], tail = new float[Hop], mono = new float[Hop * 2 + Reach * 2];
    readonly float[] outLeft = new float[Hop], outRight = new float[Hop];
    static readonly float[] fade = [.. Enumerable.Range(0, Hop).Select(i => 0.5f - 0.5f * MathF.Cos(MathF.PI * (i + 0.5f) / Hop))];
    int available;
    bool isBegun;

    public void Reset() => (available, isBegun) = (0, false);

    /// <summary>Adds stretched sound and returns the new position in the recording.</summary>
    public double Mix(IStereoReader source, double position, double speed, Span<float> toLeft, Span<float> toRight)
    {
        for (int done = 0; done < toLeft.Length;)
        {
            if (available == 0)
            {
                MakePiece(source, position);
                position += Hop * speed;
                available = Hop;
            }
            int count = Math.Min(available, toLeft.Length - done), from = Hop - available;
            Mixer.AddScaled(toLeft.Slice(done, count), outLeft.AsSpan(from, count), 1);
            Mixer.AddScaled(toRight.Slice(done, count), outRight.AsSpan(from, count), 1);
            available -= count;
            done += count;
        }
        return position;
    }

    void MakePiece(IStereoReader source, double position)
    {
        source.Read(position - Reach, left, right);
        int at = isBegun ? BestPlace() : Reach;
        if (!isBegun)
        {
            left.AsSpan(at, Hop).CopyTo(tailLeft);
            right.AsSpan(at, Hop).CopyTo(tailRight);
            isBegun = true;
        }
        for (int i = 0; i < Hop; i++)
        {
            outLeft[i] = tailLeft[i] + (left[at + i] - tailLeft[i]) * fade[i];
            outRight[i] = tailRight[i] + (right[at + i] - tailRight[i]) * fade[i];
        }
        // What follows this piece in the recording is what the next one has to continue.
        left.AsSpan(at + Hop, Hop).CopyTo(tailLeft);
        right.AsSpan(at + Hop, Hop).CopyTo(tailRight);
    }

    int BestPlace()
    {
        for (int i = 0; i < mono.Length; i++) mono[i] = left[i] + right[i];
        for (int i = 0; i < Hop; i++) tail[i] = tailLeft[i] + tailRight[i];
        int best = Search(0, Reach * 2, CoarseStep, 2, Reach);
        return Search(Math.Max(0, best - CoarseStep), Math.Min(Reach * 2, best + CoarseStep), 1, 1, best);
    }

    int Search(int from, int to, int step, int thin, int best)
    {
        float bestLikeness = float.MinValue;
        for (int at = from; at <= to; at += step)
        {
            float likeness = Likeness(at, Hop / thin);
            if (likeness > bestLikeness) (bestLikeness, best) = (likeness, at);
        }
        return best;
    }

    float Likeness(int at, int length)
    {
        var a = MemoryMarshal.Cast<float, Vector<float>>(tail.AsSpan(0, length));
        var b = MemoryMarshal.Cast<float, Vector<float>>(mono.AsSpan(at, length));
        Vector<float> product = Vector<float>.Zero, energy = Vector<float>.Zero;
        for (int i = 0; i < a.Length; i++) { product += a[i] * b[i]; energy += b[i] * b[i]; }
        return Vector.Sum(product) / MathF.Sqrt(Vector.Sum(energy) + 1e-6f);
    }
}
