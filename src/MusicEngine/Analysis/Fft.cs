/*
 * Packs Size real samples into half as many complex numbers, so that a transform of half the
 * length does the work. Transform loads them in scrambled order, Butterflies combines them in
 * place in re and im, and a last pass splits the result into the spectrum of the real samples.
 * Restore goes the other way by building one real signal from a spectrum and calling Transform on
 * it. The constructor computes the order and factor tables once; both directions then overwrite
 * the same scratch arrays.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace MusicEngine.Analysis;

/// <summary>The Fourier transform of real samples, for one power of two. Holds scratch space: one instance per thread.</summary>
/// <remarks>Compiled at full speed from the first call on: the first seconds of listening count as much as the rest.</remarks>
public sealed class Fft
{
    readonly int half;
    readonly int[] order;
    readonly float[] stageCos, stageSin;
    readonly float[] splitCos, splitSin;
    readonly float[] re, im;
    readonly float[] mixed, mixedRe, mixedIm;

    public Fft(int size)
    {
        if (size < 16 || !BitOperations.IsPow2(size)) throw new ArgumentException("The size must be a power of two from 16 on.");
        Size = size;
        half = size / 2;
        // Index with its bits reversed, which lets the stages work in place and end in natural
        // order. For Size 16, half is 8 with 3 bits, so order[1] is 4 and order[3] is 6.
        order = new int[half];
        int bits = BitOperations.Log2((uint)half);
        for (int i = 0; i < half; i++)
            for (int b = 0; b < bits; b++)
                if ((i >> b & 1) != 0) order[i] |= 1 << bits - 1 - b;

        // Each stage has its factors side by side, so that the inner loop runs over whole vectors.
        stageCos = new float[half];
        stageSin = new float[half];
        // The stage that joins blocks of length span keeps its factors at indices span to 2 * span
        // - 1. For half = 8 that is 1, 2 to 3 and 4 to 7; index 0 stays unused.
        for (int span = 1; span < half; span *= 2)
            for (int j = 0; j < span; j++)
                (stageSin[span + j], stageCos[span + j]) = SinCos(-Math.PI * j / span);
        splitCos = new float[half + 1];
        splitSin = new float[half + 1];
        for (int k = 0; k <= half; k++) (splitSin[k], splitCos[k]) = SinCos(-Math.PI * k / half);
        re = new float[half];
        im = new float[half];
        (mixed, mixedRe, mixedIm) = (new float[size], new float[half + 1], new float[half + 1]);
    }

    public int Size { get; }

    /// <summary>Fills bins 0 to Size/2 of the spectrum.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public void Transform(ReadOnlySpan<float> samples, Span<float> real, Span<float> imaginary)
    {
        // Even samples become real parts and odd ones imaginary parts. For Size 16, slot 1 takes
        // samples 8 and 9. The input needs at least Size samples, each output at least Size / 2 +
        // 1 places.
        for (int i = 0; i < half; i++)
        {
            int from = order[i] * 2;
            re[i] = samples[from];
            im[i] = samples[from + 1];
        }
        Butterflies();
        for (int k = 0; k <= half; k++)
        {
            // The half-length spectrum repeats after half bins, so bin half is read from bin 0,
            // and so is the mirror of bin 0.
            int a = k == half ? 0 : k, b = k == 0 ? 0 : half - k;
            // Symmetry between bin k and its mirror separates the spectrum of the even samples
            // from that of the odd ones. The odd one is then turned by k / Size of a circle, for
            // its delay of one sample, and added.
            float evenRe = (re[a] + re[b]) / 2, evenIm = (im[a] - im[b]) / 2;
            float oddRe = (im[a] + im[b]) / 2, oddIm = (re[b] - re[a]) / 2;
            real[k] = evenRe + oddRe * splitCos[k] - oddIm * splitSin[k];
            imaginary[k] = evenIm + oddRe * splitSin[k] + oddIm * splitCos[k];
        }
    }

    /// <summary>The samples that have this spectrum.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public void Restore(ReadOnlySpan<float> real, ReadOnlySpan<float> imaginary, Span<float> samples)
    {
        // With both parts of the spectrum laid over each other, the way there is also the way back.
        mixed[0] = real[0];
        mixed[half] = real[half];
        for (int k = 1; k < half; k++)
        {
            mixed[k] = real[k] + imaginary[k];
            mixed[Size - k] = real[k] - imaginary[k];
        }
        Transform(mixed, mixedRe, mixedIm);
        // Going there and back multiplies each sample by Size, which this takes out.
        float scale = 1f / Size;
        samples[0] = mixedRe[0] * scale;
        samples[half] = mixedRe[half] * scale;
        for (int i = 1; i < half; i++)
        {
            samples[i] = (mixedRe[i] + mixedIm[i]) * scale;
            samples[Size - i] = (mixedRe[i] - mixedIm[i]) * scale;
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void Butterflies()
    {
        for (int span = 1; span < half; span *= 2)
        {
            var cos = stageCos.AsSpan(span, span);
            var sin = stageSin.AsSpan(span, span);
            for (int start = 0; start < half; start += 2 * span)
            {
                var lowRe = re.AsSpan(start, span);
                var lowIm = im.AsSpan(start, span);
                var highRe = re.AsSpan(start + span, span);
                var highIm = im.AsSpan(start + span, span);
                // Span and vector length are both powers of two, so a span at least one vector
                // long divides into whole vectors with no rest. With 8 floats to a vector, spans
                // 1, 2 and 4 go to Narrow.
                if (span >= Vector<float>.Count) Wide(lowRe, lowIm, highRe, highIm, cos, sin);
                else Narrow(lowRe, lowIm, highRe, highIm, cos, sin);
            }
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    static void Narrow(Span<float> lowRe, Span<float> lowIm, Span<float> highRe, Span<float> highIm, Span<float> cos, Span<float> sin)
    {
        for (int j = 0; j < lowRe.Length; j++)
        {
            float turnedRe = highRe[j] * cos[j] - highIm[j] * sin[j];
            float turnedIm = highRe[j] * sin[j] + highIm[j] * cos[j];
            // The high half is written first, because it needs the low values from before the
            // turned ones are added.
            highRe[j] = lowRe[j] - turnedRe;
            highIm[j] = lowIm[j] - turnedIm;
            lowRe[j] += turnedRe;
            lowIm[j] += turnedIm;
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    static void Wide(Span<float> lowRe, Span<float> lowIm, Span<float> highRe, Span<float> highIm, Span<float> cos, Span<float> sin)
    {
        // The casts are views of the same memory, so writes land directly in re and im. Floats
        // beyond the last whole vector would be left out, hence the caller's check of the span.
        var aRe = MemoryMarshal.Cast<float, Vector<float>>(lowRe);
        var aIm = MemoryMarshal.Cast<float, Vector<float>>(lowIm);
        var bRe = MemoryMarshal.Cast<float, Vector<float>>(highRe);
        var bIm = MemoryMarshal.Cast<float, Vector<float>>(highIm);
        var c = MemoryMarshal.Cast<float, Vector<float>>(cos);
        var s = MemoryMarshal.Cast<float, Vector<float>>(sin);
        for (int j = 0; j < aRe.Length; j++)
        {
            var turnedRe = bRe[j] * c[j] - bIm[j] * s[j];
            var turnedIm = bRe[j] * s[j] + bIm[j] * c[j];
            bRe[j] = aRe[j] - turnedRe;
            bIm[j] = aIm[j] - turnedIm;
            aRe[j] += turnedRe;
            aIm[j] += turnedIm;
        }
    }

    /// <summary>
    /// Sine comes first in the pair, and callers unpack it in that order. Angles stay in double
    /// until the end, so that only the results are rounded to float.
    /// </summary>
    static (float, float) SinCos(double angle) => ((float)Math.Sin(angle), (float)Math.Cos(angle));
}
