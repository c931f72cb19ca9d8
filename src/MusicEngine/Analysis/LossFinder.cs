namespace MusicEngine.Analysis;

/// <summary>
/// Finds out that samples were lost, from how far the loudspeakers' count of them is ahead of the microphone's. Devices take and
/// give them in lumps, and a busy machine hands them on late, so that distance always varies; a loss moves the whole range of it.
/// </summary>
sealed class LossFinder
{
    /// <summary>The looks of one second, and by how many samples the range must have moved after two.</summary>
    const int Looks = Analyser.Rate / OnsetDetector.Hop, Least = Analyser.Rate * 15 / 1000;
    static readonly (long From, long To) nothing = (long.MaxValue, long.MinValue);
    (long From, long To) now = nothing, last, beforeLast;
    int looks;

    /// <summary>True once for each loss, one or two seconds after it.</summary>
    public bool Push(long ahead)
    {
        now = (Math.Min(now.From, ahead), Math.Max(now.To, ahead));
        if (++looks % Looks != 0) return false;
        // One device that hands a lump on late, and two seconds later the other, move both ends too. But then the ranges touch.
        bool isApart = now.From > beforeLast.To || now.To < beforeLast.From;
        long moved = Math.Min(Math.Abs(now.From - beforeLast.From), Math.Abs(now.To - beforeLast.To));
        (beforeLast, last, now) = (last, now, nothing);
        if (looks < 3 * Looks || !isApart || moved < Least) return false;
        looks = 0;
        return true;
    }
}
