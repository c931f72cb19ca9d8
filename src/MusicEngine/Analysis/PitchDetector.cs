namespace MusicEngine.Analysis;

/// <summary>One look at the sound. <see cref="Hertz"/> is 0 when there is no clear pitch; <see cref="Clarity"/> runs up to 1.</summary>
public readonly record struct PitchReading(float Hertz, float Clarity, float Amplitude);

/// <summary>
/// Finds the one pitch in the newest 64 ms of a sound: collects the partials that stand out of the noise,
/// and takes the pitch whose multiples explain most of them while missing fewest.
/// </summary>
public sealed class PitchDetector
{
    public const int Window = 2048, LongWindow = 4096;
    const float Highest = 2050, Lowest = 60, LowestOfLong = 27;
    /// <summary>Below this pitch the longer look is worth its time.</summary>
    const float Deep = 750;
    /// <summary>How far the strongest partial must stand above the noise, as power.</summary>
    const float ClearOfNoise = 25;
    /// <summary>Partials this much weaker than the loudest belong to other strings or the room.</summary>
    const float Faint = 3e-4f;

    readonly PartialFinder quick = new(Window), fine = new(LongWindow);

    /// <summary>What has taken the program's own sound out of the samples, if anything has.</summary>
    public EchoCanceller Cleaner { set => quick.Cleaner = fine.Cleaner = value; }

    /// <summary>
    /// Takes the newest samples, the last at the end: <see cref="Window"/> at least, <see cref="LongWindow"/> for deep notes.
    /// </summary>
    public PitchReading Read(ReadOnlySpan<float> newest)
    {
        var reading = Look(newest[^Window..], quick, Lowest);
        if (reading.Hertz > Deep || quick.Found.Length == 0 || newest.Length < LongWindow) return reading;
        var longer = Look(newest[^LongWindow..], fine, LowestOfLong);
        if (longer.Hertz == 0 || longer.Clarity < reading.Clarity - 0.3f) return reading;
        // The longer look knows the octave better, the shorter one what the pitch is now.
        float now = longer.Hertz < 1.2f * Lowest ? longer.Hertz : Middle(longer.Hertz, quick.Found);
        return new PitchReading(now, longer.Clarity, reading.Amplitude);
    }

    static PitchReading Look(ReadOnlySpan<float> samples, PartialFinder finder, float lowest)
    {
        finder.Look(samples);
        var partials = finder.Found;
        float loudest = 0, clearest = 0, whole = 0;
        foreach (var partial in partials)
        {
            loudest = Math.Max(loudest, partial.Power);
            clearest = Math.Max(clearest, partial.OverFloor);
        }
        if (clearest < ClearOfNoise) return new PitchReading(0, 0, finder.Rms);

        if (BarPitch(partials, loudest) is > 0 and float bar) return new PitchReading(bar, 1, finder.Rms);

        Span<float> weights = stackalloc float[partials.Length];
        for (int i = 0; i < weights.Length; i++)
        {
            weights[i] = partials[i].Power < loudest * Faint ? 0 : MathF.Sqrt(partials[i].Power);
            whole += weights[i];
        }

        // One of the strongest partials is a multiple of the pitch, and seldom a high one.
        float best = 0, pitch = 0;
        Span<int> strongest = stackalloc int[6];
        int count = FindStrongest(partials, strongest);
        foreach (int i in strongest[..count])
            for (int multiple = 1; multiple <= 9; multiple++)
            {
                float hertz = partials[i].Hertz / multiple;
                if (hertz < lowest) break;
                if (hertz > Highest) continue;
                float score = Score(hertz, finder, weights, whole);
                if (score > best) (best, pitch) = (score, hertz);
            }
        return new PitchReading(pitch == 0 ? 0 : Middle(pitch, partials), best, finder.Rms);
    }

    /// <summary>
    /// A bar or tine has one partial at its pitch and the next far above, at no multiple and often much louder.
    /// 0 for any other sound.
    /// </summary>
    static float BarPitch(ReadOnlySpan<Partial> partials, float loudest)
    {
        const float lowestBar = 380, audible = 0.002f;
        Partial first = default;
        bool hasOvertone = false;
        foreach (var partial in partials)
        {
            bool isRumble = partial.Hertz < lowestBar && partial.OverFloor < 2 * ClearOfNoise;
            if (partial.Power < loudest * audible || isRumble) continue;
            if (first.Power == 0) first = partial;
            float ratio = partial.Hertz / first.Hertz;
            if (ratio < 1.1f) first = partial.Power > first.Power ? partial : first;
            else if (ratio < 2.5f) return 0;
            else hasOvertone |= ratio is > 2.65f and < 2.87f or > 5.2f and < 5.6f;
        }
        return hasOvertone && first.Hertz is > lowestBar and <= Highest ? first.Hertz : 0;
    }

    static int FindStrongest(ReadOnlySpan<Partial> partials, Span<int> strongest)
    {
        int count = 0;
        for (int i = 0; i < partials.Length; i++)
        {
            int at = count;
            while (at > 0 && partials[i].Power > partials[strongest[at - 1]].Power) at--;
            if (at >= strongest.Length) continue;
            if (count < strongest.Length) count++;
            for (int m = count - 1; m > at; m--) strongest[m] = strongest[m - 1];
            strongest[at] = i;
        }
        return count;
    }

    /// <summary>
    /// The share of the partials that are multiples of this pitch, less for every multiple that should be heard and is not.
    /// </summary>
    static float Score(float hertz, PartialFinder finder, ReadOnlySpan<float> weights, float whole)
    {
        const int multiples = 12;
        const float reach = 0.1f, penalty = 0.4f, audible = 2;
        Span<float> powers = stackalloc float[multiples + 1];
        powers.Clear();
        var partials = finder.Found;
        float explained = 0, top = 0;
        int highest = 0;
        for (int i = 0; i < partials.Length; i++)
        {
            int multiple = (int)MathF.Round(partials[i].Hertz / hertz);
            float away = (partials[i].Hertz / hertz - multiple) / reach;
            if (weights[i] == 0 || multiple < 1 || Math.Abs(away) >= 1) continue;
            explained += weights[i] * (1 - away * away);
            if (multiple > multiples) continue;
            powers[multiple] = Math.Max(powers[multiple], partials[i].Power);
            top = Math.Max(top, partials[i].Power);
            highest = Math.Max(highest, multiple);
        }
        if (highest == 0) return 0;

        float missing = 0, expected = 0;
        for (int multiple = 1; multiple <= highest; multiple++)
        {
            float weight = lowerCountsMore[multiple];
            expected += weight;
            // In loud noise a missing partial says little.
            if (powers[multiple] == 0) missing += weight * Math.Clamp(MathF.Log10(top / finder.FloorAt(multiple * hertz)) / audible, 0, 1);
        }
        return explained / whole - penalty * missing / expected;
    }

    static readonly float[] lowerCountsMore = [.. Enumerable.Range(0, 13).Select(multiple => MathF.Pow(Math.Max(1, multiple), -0.7f))];

    /// <summary>The pitch as its lowest partials have it together. High ones of strings lie too high.</summary>
    static float Middle(float hertz, ReadOnlySpan<Partial> partials)
    {
        float sum = 0, weights = 0;
        int highest = hertz < 200 ? 6 : 3;
        foreach (var partial in partials)
        {
            int multiple = (int)MathF.Round(partial.Hertz / hertz);
            if (multiple < 1 || multiple > highest || MathF.Abs(partial.Hertz / multiple / hertz - 1) > 0.03f) continue;
            float weight = partial.Power * multiple;
            sum += partial.Hertz / multiple * weight;
            weights += weight;
        }
        return weights > 0 ? sum / weights : hertz;
    }
}
