namespace MusicEngine.Analysis;

/// <summary>Tells whether expected tones are among the partials of a sound, and how much of the sound they explain.</summary>
public static class ToneMatcher
{
    /// <summary>How far a partial may lie from where it belongs.</summary>
    const float Cents = 55;
    /// <summary>Children's instruments are seldom in tune: only the outer part of that distance makes a partial doubtful.</summary>
    const float Doubtful = 20;
    /// <summary>The support from which on a tone counts as heard.</summary>
    public const float Least = 0.47f;
    /// <summary>Partials of less than this part of the loudest one's amplitude prove nothing.</summary>
    const float Quiet = 0.02f;
    /// <summary>From this part on a foreign partial was played on purpose.</summary>
    const float Noticeable = 0.1f;

    /// <summary>How completely the partials of a tone at this frequency are there, from 0 to 1.</summary>
    public static float Support(float hertz, ReadOnlySpan<Partial> partials, float loudest)
    {
        int most = hertz < 130 ? 8 : hertz < 260 ? 5 : 3;
        float sum = 0, whole = 0;
        bool hasOdd = false;
        for (int k = 1; k <= most; k++)
        {
            float at = hertz * k, weight = 1f / k;
            // Small loudspeakers and instruments leave out the lowest partials of deep tones.
            if (at < 150) weight *= 0.4f;
            float best = 0;
            bool isHidden = false;
            foreach (var partial in partials)
            {
                if (partial.Hertz > at * 1.04f) break;
                float away = Math.Abs(1200 * MathF.Log2(partial.Hertz / at));
                if (away >= Cents) continue;
                if (partial.IsEcho) isHidden = true;
                else if (partial.Power >= loudest * Quiet * Quiet) best = Math.Max(best, Math.Min(1, (Cents - away) / Doubtful));
            }
            if (isHidden && best == 0) continue;
            whole += weight;
            sum += weight * best;
            hasOdd |= best > 0.3f && k % 2 == 1;
        }
        // Only every second partial: that is the octave above.
        return hasOdd && whole > 0 ? sum / whole : 0;
    }

    const float HalfTone = 1.0594631f, Rival = 0.8f;

    /// <summary>
    /// The tone is there, and hardly less surely than the two half a tone away, unless those are expected as well.
    /// For these only the fresh partials speak: a tone that still rings from before is no wrong one.
    /// </summary>
    public static bool Hears(
        float hertz, ReadOnlySpan<float> expected, ReadOnlySpan<Partial> partials, ReadOnlySpan<Partial> fresh,
        float loudest, bool anyOctave = false)
    {
        float support = Support(hertz, partials, loudest);
        if (support >= Least && (support > Rival * Support(hertz * HalfTone, fresh, loudest) || IsAmong(hertz * HalfTone, expected))
            && (support > Rival * Support(hertz / HalfTone, fresh, loudest) || IsAmong(hertz / HalfTone, expected))) return true;
        return anyOctave && (Hears(hertz * 2, expected, partials, fresh, loudest) || Hears(hertz / 2, expected, partials, fresh, loudest));
    }

    static bool IsAmong(float hertz, ReadOnlySpan<float> tones)
    {
        foreach (float tone in tones) if (MathF.Abs(tone / hertz - 1) < 0.02f) return true;
        return false;
    }

    /// <summary>The tone an octave lower was played: its own partials lie between those of the expected one.</summary>
    public static bool IsOctaveBelow(float hertz, ReadOnlySpan<float> expected, ReadOnlySpan<Partial> fresh, float loudest) =>
        IsForeign(hertz / 2, expected, fresh, loudest) && IsForeign(hertz * 1.5f, expected, fresh, loudest);

    static bool IsForeign(float hertz, ReadOnlySpan<float> expected, ReadOnlySpan<Partial> fresh, float loudest)
    {
        if (IsPartialOfAny(hertz, expected)) return false;
        foreach (var partial in fresh)
            if (partial.Power > loudest * Noticeable * Noticeable && MathF.Abs(partial.Hertz / hertz - 1) < 0.025f) return true;
        return false;
    }

    /// <summary>
    /// Bells have partials that are no multiples, often louder than the tone that one hears.
    /// That tone is the loudest within an octave on either side.
    /// </summary>
    public static bool Leads(float hertz, ReadOnlySpan<Partial> partials, float loudest)
    {
        float at = 0, around = 0;
        foreach (var partial in partials)
        {
            if (partial.IsEcho || partial.Hertz < hertz * 0.45f || partial.Hertz > hertz * 2.2f) continue;
            around = Math.Max(around, partial.Power);
            if (MathF.Abs(1200 * MathF.Log2(partial.Hertz / hertz)) < Cents) at = Math.Max(at, partial.Power);
        }
        return at > 0 && at == around && at > loudest * 1e-3f;
    }

    public static bool IsPartialOfAny(float partial, ReadOnlySpan<float> tones)
    {
        foreach (float tone in tones) if (IsPartialOf(partial, tone)) return true;
        return false;
    }

    static bool IsPartialOf(float partial, float tone)
    {
        float multiple = MathF.Round(partial / tone);
        return multiple is >= 1 and <= 20 && MathF.Abs(1200 * MathF.Log2(partial / (tone * multiple))) < Cents;
    }
}
