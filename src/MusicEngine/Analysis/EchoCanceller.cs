using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace MusicEngine.Analysis;

/// <summary>
/// Learns, while it works, how the loudspeakers sound in the microphone, and takes that out of what is heard.
/// Learns slowly enough not to take a player who plays the same notes for an echo.
/// </summary>
public sealed class EchoCanceller
{
    public const int Block = OnsetDetector.Hop;
    /// <summary>An echo may last so many blocks: 160 ms from loudspeaker to microphone, with the room's answer.</summary>
    const int Parts = 20;
    const int Bins = Block + 1, Row = (Bins + 15) / 16 * 16;
    const float Pace = 0.3f;
    /// <summary>An echo with so many times the power of all that is heard is not there.</summary>
    const float Unheard = 100;

    readonly Fft fft = new(2 * Block);
    readonly float[][] playedRe = Rows(), playedIm = Rows(), pathRe = Rows(), pathIm = Rows();
    readonly float[] power = new float[Row], re = new float[Row], im = new float[Row];
    readonly float[] samples = new float[2 * Block], lastPlayed = new float[Block];
    int newest, shortened;

    static float[][] Rows() => [.. Enumerable.Range(0, Parts).Select(_ => new float[Row])];

    /// <summary>Takes a block that was played and what was heard about then. Leaves in the latter what is no echo, and gives the echo apart.</summary>
    public void Clean(ReadOnlySpan<float> played, Span<float> heard, Span<float> echo)
    {
        newest = (newest + Parts - 1) % Parts;
        lastPlayed.CopyTo(samples, 0);
        played.CopyTo(samples.AsSpan(Block));
        played.CopyTo(lastPlayed);
        fft.Transform(samples, playedRe[newest], playedIm[newest]);

        Array.Clear(re);
        Array.Clear(im);
        Array.Clear(power);
        for (int p = 0; p < Parts; p++) AddEcho(playedRe[(newest + p) % Parts], playedIm[(newest + p) % Parts], pathRe[p], pathIm[p]);
        fft.Restore(re, im, samples);
        samples.AsSpan(Block).CopyTo(echo);
        float heardPower = 0, echoPower = 0;
        for (int i = 0; i < Block; i++)
        {
            heardPower += heard[i] * heard[i];
            echoPower += echo[i] * echo[i];
            heard[i] -= echo[i];
        }
        Learn(heard);
        // A player can teach it an echo that the room does not have, as with headphones. Taking that out would put the music in.
        if (echoPower <= Unheard * heardPower) return;
        for (int i = 0; i < Block; i++) heard[i] += echo[i];
        echo.Clear();
    }

    void Learn(ReadOnlySpan<float> rest)
    {
        Array.Clear(samples, 0, Block);
        rest.CopyTo(samples.AsSpan(Block));
        fft.Transform(samples, re, im);
        float usual = 0.01f;
        for (int k = 0; k < Bins; k++) usual += power[k] / Bins;
        for (int k = 0; k < Bins; k++)
        {
            float step = Pace / (power[k] + usual);
            re[k] *= step;
            im[k] *= step;
        }
        for (int p = 0; p < Parts; p++) Correct(playedRe[(newest + p) % Parts], playedIm[(newest + p) % Parts], pathRe[p], pathIm[p]);
        // In turn; all at once would cost more than everything else.
        for (int i = 0; i < 4; i++) Shorten(shortened = (shortened + 1) % Parts);
    }

    /// <summary>Adds what one part of the path makes of one played block.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void AddEcho(float[] playedRe, float[] playedIm, float[] pathRe, float[] pathIm)
    {
        Span<Vector<float>> a = Wide(playedRe), b = Wide(playedIm), c = Wide(pathRe), d = Wide(pathIm);
        Span<Vector<float>> sumRe = Wide(re), sumIm = Wide(im), sumPower = Wide(power);
        for (int i = 0; i < a.Length; i++)
        {
            sumRe[i] += a[i] * c[i] - b[i] * d[i];
            sumIm[i] += a[i] * d[i] + b[i] * c[i];
            sumPower[i] += a[i] * a[i] + b[i] * b[i];
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void Correct(float[] playedRe, float[] playedIm, float[] pathRe, float[] pathIm)
    {
        Span<Vector<float>> a = Wide(playedRe), b = Wide(playedIm), c = Wide(pathRe), d = Wide(pathIm), errorRe = Wide(re), errorIm = Wide(im);
        for (int i = 0; i < a.Length; i++)
        {
            c[i] += a[i] * errorRe[i] + b[i] * errorIm[i];
            d[i] += a[i] * errorIm[i] - b[i] * errorRe[i];
        }
    }

    static Span<Vector<float>> Wide(float[] row) => MemoryMarshal.Cast<float, Vector<float>>(row.AsSpan());

    /// <summary>Each part of the path lasts one block; what has crept in behind that is an error.</summary>
    void Shorten(int part)
    {
        fft.Restore(pathRe[part], pathIm[part], samples);
        Array.Clear(samples, Block, Block);
        fft.Transform(samples, pathRe[part], pathIm[part]);
    }
}
