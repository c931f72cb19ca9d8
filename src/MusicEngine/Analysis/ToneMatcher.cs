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
    const float Noticeable = 0.025f, Obvious = 0.25f;
    /// <summary>The same between the partials of a tone above this: a man who softly sings along an octave lower is there, too.</summary>
    const float LowTone = 250, LouderThanSinging = 0.1f;

    /// <summary>The power of the loudest partial that is not the program's own.</summary>
    public static float Loudest(ReadOnlySpan<Partial> partials)
    {
        float loudest = 0;
        foreach (var partial in partials) if (!partial.IsEcho) loudest = Math.Max(loudest, partial.Power);
        return loudest;
    }

    /// <summary>The strongest of a tone's three lowest partials; without power when there is none.</summary>
    public static Partial StrongestOf(float tone, ReadOnlySpan<Partial> partials)
    {
        Partial strongest = default;
        foreach (var partial in partials)
            if (partial.Power > strongest.Power && partial.Hertz < 3.2f * tone && IsPartialOf(partial.Hertz, tone)) strongest = partial;
        return strongest;
    }

    /// <summary>How completely the partials of a tone at this frequency are there, from 0 to 1.</summary>
    public static float Support(float hertz, ReadOnlySpan<Partial> partials, float loudest)
    {
        int most = hertz < 130 ? 8 : hertz < 360 ? 5 : 3;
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
            if (best == 0 && (isHidden || k > 3 && hertz >= 260)) continue;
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
    public static bool IsOctaveBelow(
        float hertz, ReadOnlySpan<float> expected, ReadOnlySpan<Partial> partials, ReadOnlySpan<Partial> fresh, float loudest)
    {
        // Deep strings have weak fundamentals, so any two of the four lowest tell.
        int between = 0;
        float least = hertz > LowTone ? LouderThanSinging : Noticeable;
        for (float multiple = 0.5f; multiple < 4; multiple++)
            if (ForeignPower(hertz * multiple, expected, partials) > loudest * least * least) between++;
        if (between >= 2 || ForeignPower(hertz / 2, expected, partials) > loudest * Obvious * Obvious) return true;
        // Where the lower string rang already, its low partials are not new, but the high ones are.
        for (float multiple = 4.5f; multiple < 9; multiple++)
            if (ForeignPower(hertz * multiple, expected, fresh, reach: 0.1f / multiple) > loudest * Noticeable * Noticeable) between++;
        return between >= 4;
    }

    static float ForeignPower(float hertz, ReadOnlySpan<float> expected, ReadOnlySpan<Partial> partials, float reach = 0.025f)
    {
        float power = 0;
        foreach (var partial in partials)
            if (MathF.Abs(partial.Hertz / hertz - 1) < reach) power = Math.Max(power, partial.Power);
        return power > 0 && IsPartialOfAny(hertz, expected) ? 0 : power;
    }

    /// <summary>
    /// Bells have partials that are no multiples, often louder than the tone that one hears.
    /// That tone is the loudest new one within an octave on either side.
    /// </summary>
    /// <param name="isBlow">Something was surely struck. A bell that still rings may then come out no louder than it was.</param>
    public static bool Leads(float hertz, ReadOnlySpan<Partial> partials, ReadOnlySpan<Partial> fresh, float loudest, bool isBlow)
    {
        float at = PowerAt(hertz, partials), rival = 0;
        foreach (var partial in fresh)
            if (partial.Hertz > hertz * 0.45f && partial.Hertz < hertz * 2.2f && !IsAt(partial, hertz))
                rival = Math.Max(rival, partial.Power);
        if (at <= loudest * 1e-3f) return false;
        return PowerAt(hertz, fresh) > 0 ? at > rival : isBlow && rival < at / 200;
    }

    static bool IsAt(Partial partial, float hertz) => MathF.Abs(1200 * MathF.Log2(partial.Hertz / hertz)) < Cents;

    static float PowerAt(float hertz, ReadOnlySpan<Partial> partials)
    {
        float power = 0;
        foreach (var partial in partials) if (!partial.IsEcho && IsAt(partial, hertz)) power = Math.Max(power, partial.Power);
        return power;
    }

    /// <summary>The tone a fifth lower was played: its third partial only passes for the expected tone's octave.</summary>
    public static bool IsFifthBelow(float hertz, ReadOnlySpan<float> expected, ReadOnlySpan<Partial> partials, float loudest) =>
        ForeignPower(hertz * 2 / 3, expected, partials) + ForeignPower(hertz * 4 / 3, expected, partials) > loudest * Obvious * Obvious;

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
