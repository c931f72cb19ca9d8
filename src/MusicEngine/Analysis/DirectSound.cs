using System.Numerics;
using System.Runtime.CompilerServices;

namespace MusicEngine.Analysis;

/// <summary>
/// Finds how late and how strong the loudspeakers' sound comes straight to the microphone. A few clicks of a metronome tell that,
/// and with it roughly how every tone will be heard that was not played yet.
/// </summary>
sealed class DirectSound(int parts, int row)
{
    /// <summary>The direct sound must be this share of all that was heard, or it may be a player who keeps time with the music.</summary>
    const float LeastShare = 0.5f;
    /// <summary>A steady tone is as like itself a period later. So no other moment, 2 ms away or more, may fit nearly as well.</summary>
    const float MostRival = 0.6f;
    /// <summary>Or it leaves so many times as much unexplained: the notes of a solo are steady, but not alike.</summary>
    const float RivalLeaves = 5;
    /// <summary>With this share it is likely enough to say what is no beat of a player's.</summary>
    const float LikelyShare = 0.35f;
    const int Near = Analyser.Rate / 500;
    const int Block = EchoCanceller.Block;

    readonly float[][] re = Rows(parts, row), im = Rows(parts, row);
    /// <summary>The power of the last blocks, and for each part of the path the power of all that could have come by it.</summary>
    readonly float[] powers = new float[parts], sounded = new float[parts];
    readonly float[] likeness = new float[2 * Block];
    /// <summary>Of all that was heard: now, and when the direct sound was last looked for.</summary>
    float heardPower, knownPower;
    int blocks;

    static float[][] Rows(int count, int length) => [.. Enumerable.Range(0, count).Select(_ => new float[length])];

    /// <summary>The part of the path in which it comes, after how many samples of that, and its strength.</summary>
    public (int Part, float Sample, float Strength) Found { get; private set; }

    /// <summary>Though another moment may fit nearly as well.</summary>
    public bool IsLikely { get; private set; }

    /// <summary>
    /// Takes the spectra of all blocks that may still be heard, and of what is
    /// heard now. True when it has found the direct sound.
    /// </summary>
    public bool Listen(Fft fft, float[][] playedRe, float[][] playedIm, int newest, float playedPower, float[] heardRe,
        float[] heardIm, float heard)
    {
        powers[newest] = playedPower;
        heardPower += heard;
        for (int p = 0; p < parts; p++)
        {
            int block = (newest + p) % parts;
            sounded[p] += powers[block];
            Compare(playedRe[block], playedIm[block], heardRe, heardIm, re[p], im[p]);
        }
        bool isDue = ++blocks % parts == 0;
        // The first loud note tells more than all soft ones before it.
        if (!isDue && heardPower <= 2 * knownPower) return false;
        knownPower = heardPower;
        return Find(fft) && isDue;
    }

    bool Find(Fft fft)
    {
        float best = 0, rival = 0;
        int bestAt = 0;
        for (int p = 0; p < parts; p++)
        {
            fft.Restore(re[p], im[p], likeness);
            for (int i = 1; i < Block; i++)
            {
                // The newest sound may have come by this part only in part. Rather too weak an echo than one that is not there.
                float strength = likeness[i] / (sounded[p] + 1e-9f), share = strength * likeness[i] / (heardPower + 1e-9f);
                bool isNear = p * Block + i - bestAt < Near;
                if (share <= best)
                {
                    if (!isNear) rival = Math.Max(rival, share);
                    continue;
                }
                if (!isNear) rival = best;
                (best, bestAt) = (share, p * Block + i);
                // Its true moment lies between the samples, and some devices turn a sound upside down.
                float before = likeness[i - 1] / likeness[i], after = likeness[i + 1] / likeness[i];
                float later = (after - before) / (2 * Math.Max(2 - before - after, 0.01f));
                Found = (p, i + Math.Clamp(later, -1, 1), strength);
            }
        }
        IsLikely = best > LikelyShare;
        return best > LeastShare && (rival < MostRival * best || 1 - rival > RivalLeaves * (1 - best));
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    static void Compare(float[] playedRe, float[] playedIm, float[] heardRe, float[] heardIm, float[] re, float[] im)
    {
        Span<Vector<float>> a = EchoCanceller.Wide(playedRe), b = EchoCanceller.Wide(playedIm);
        Span<Vector<float>> c = EchoCanceller.Wide(heardRe), d = EchoCanceller.Wide(heardIm);
        Span<Vector<float>> sumRe = EchoCanceller.Wide(re), sumIm = EchoCanceller.Wide(im);
        for (int i = 0; i < a.Length; i++)
        {
            sumRe[i] += a[i] * c[i] + b[i] * d[i];
            sumIm[i] += a[i] * d[i] - b[i] * c[i];
        }
    }
}
