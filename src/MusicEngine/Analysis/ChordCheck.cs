namespace MusicEngine.Analysis;

/// <summary>
/// Holds the partials of a sound against a chord. Neighbouring chords share most of their partials, so it looks at what tells
/// them apart: the weakest of the chord's note names, and the strongest tone that is none of them.
/// </summary>
/// <param name="Weakest">Amplitude of the note name that is heard least, as a share of the loudest partial's.</param>
/// <param name="Foreign">The same for the strongest tone that does not belong.</param>
public readonly record struct ChordCheck(float Weakest, float Foreign)
{
    const float Present = 0.05f, Disturbing = 0.28f;
    /// <summary>How far a partial may lie from its place once the instrument's tuning is known; deep ones by some hertz.</summary>
    const float Reach = 0.02f, LeastReach = 3;
    const int Multiples = 10;
    /// <summary>Above this, strings have so many partials that everything is one of them.</summary>
    const float HighestTuned = 1200;

    /// <summary>A finder for the partials that a chord is held against.</summary>
    public static PartialFinder NewFinder() => new(4096, 4096) { LeastOverFloor = 3 };

    public bool IsComplete => Weakest >= Present;
    public bool IsPure => Foreign < Disturbing;
    public bool IsRight => IsComplete && IsPure;

    /// <param name="allowed">Tones that may sound too.</param>
    /// <param name="added">For each partial the amplitude that came with this chord; what rings from before is no wrong note.</param>
    public static ChordCheck Of(
        ReadOnlySpan<float> tones, ReadOnlySpan<float> allowed, ReadOnlySpan<Partial> partials, ReadOnlySpan<float> added)
    {
        float loudest = MathF.Sqrt(ToneMatcher.Loudest(partials));
        if (loudest == 0) return default;
        float tuning = TuningOf(partials), weakest = float.MaxValue;
        foreach (float tone in tones) weakest = Math.Min(weakest, NameStrength(tone, tones, partials, tuning));
        return new(weakest / loudest, ForeignStrength(tones, allowed, partials, added, tuning) / loudest);
    }

    /// <summary>
    /// The factor by which the whole instrument is sharp or flat: the mean of the partials' places within their semitone.
    /// </summary>
    static float TuningOf(ReadOnlySpan<Partial> partials)
    {
        float x = 0, y = 0;
        foreach (var partial in partials)
        {
            if (partial.IsEcho || partial.Hertz > HighestTuned || partial.OverFloor < PartialFinder.StandsOut) continue;
            var (sine, cosine) = MathF.SinCos(MathF.Tau * 12 * MathF.Log2(partial.Hertz / 440));
            float weight = MathF.Sqrt(partial.Power);
            x += weight * cosine;
            y += weight * sine;
        }
        return MathF.Pow(2, MathF.Atan2(y, x) / MathF.Tau / 12);
    }

    /// <summary>How strongly a note name sounds in any of its octaves, by the partials that no other name has, if there are such.</summary>
    static float NameStrength(float name, ReadOnlySpan<float> tones, ReadOnlySpan<Partial> partials, float tuning)
    {
        float own = -1, shared = 0;
        foreach (float tone in tones)
        {
            if (!HaveOneName(tone, name)) continue;
            for (int multiple = 1; multiple <= (tone < 200 ? 4 : 2); multiple++)
            {
                float at = tone * multiple, power = 0;
                foreach (var partial in partials)
                    if (IsNear(partial.Hertz / tuning, at)) power = Math.Max(power, partial.IsEcho ? float.MaxValue : partial.Power);
                bool isShared = false;
                foreach (float other in tones) isShared |= !HaveOneName(other, name) && IsMultiple(at, other);
                if (isShared) shared = Math.Max(shared, power);
                else own = Math.Max(own, power);
            }
        }
        return MathF.Sqrt(own >= 0 ? own : shared);
    }

    /// <summary>A wrong string brings its octave and twelfth along, the knock of the instrument's body does not.</summary>
    static float ForeignStrength(
        ReadOnlySpan<float> tones, ReadOnlySpan<float> allowed, ReadOnlySpan<Partial> partials, ReadOnlySpan<float> added, float tuning)
    {
        float lowest = float.MaxValue, highest = 0, strongest = 0;
        foreach (float tone in tones) (lowest, highest) = (Math.Min(lowest, tone), Math.Max(highest, tone));
        Span<bool> isForeign = stackalloc bool[partials.Length];
        for (int i = 0; i < partials.Length; i++)
        {
            float hertz = partials[i].Hertz / tuning;
            bool isClear = !partials[i].IsEcho && partials[i].OverFloor >= PartialFinder.StandsOut;
            isForeign[i] = isClear && !IsMultipleOfAny(hertz, tones) && !IsMultipleOfAny(hertz, allowed);
        }
        // Many ukuleles knock together at some 200 Hz, right below their strings. There a guitar may have a wrong bass string, and a piano,
        // which has no tones that may sound along, another inversion.
        float least = (lowest > 250 && allowed.Length > 0 ? 0.78f : 0.7f) * lowest;
        for (int i = 0; i < partials.Length; i++)
        {
            float hertz = partials[i].Hertz;
            if (!isForeign[i] || hertz < least || hertz > 2.2f * highest) continue;
            float strength = added[i] * Weight(hertz);
            for (int above = i + 1; above < partials.Length; above++)
                if (isForeign[above] && (IsNear(partials[above].Hertz, 2 * hertz) || IsNear(partials[above].Hertz, 3 * hertz)))
                    strength += added[above] * Weight(partials[above].Hertz);
            strongest = Math.Max(strongest, strength);
        }
        return strongest;
    }

    /// <summary>
    /// High strings reach the microphone weaker than low ones, and rooms hum low; so does a guitar's body, at some 100 and 200 Hz,
    /// on which every string of a strum knocks anew.
    /// </summary>
    static float Weight(float hertz) => Math.Min(hertz, 350) / 260;

    static bool IsNear(float hertz, float place) => MathF.Abs(hertz - place) < Math.Max(LeastReach, place * Reach);

    static bool IsMultiple(float hertz, float tone) => IsNear(hertz, tone * Math.Clamp(MathF.Round(hertz / tone), 1, Multiples));

    static bool IsMultipleOfAny(float hertz, ReadOnlySpan<float> tones)
    {
        foreach (float tone in tones) if (IsMultiple(hertz, tone)) return true;
        return false;
    }

    public static bool HaveOneName(float tone, float other)
    {
        float octaves = MathF.Log2(tone / other);
        return MathF.Abs(octaves - MathF.Round(octaves)) < 0.03f;
    }
}
