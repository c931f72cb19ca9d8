namespace MusicEngine.Analysis;

/// <summary>Compares what sounds with one expected chord, again and again while the player tries.</summary>
public sealed class ChordMatcher
{
    public const int Window = 4096;
    /// <summary>So many looks in a row must fit: the first ones hear only the first strings of a strum.</summary>
    const int Looks = 3;
    const float Fade = 0.8f;
    readonly PartialFinder finder = ChordCheck.NewFinder();
    float[] tones = [], beside = [];
    /// <summary>
    /// A tone that is struck among ringing ones makes no loud beginning, but has so many times the power of the looks before.
    /// </summary>
    const float Rise = 2, HighestPartial = 6.2f;
    /// <summary>
    /// What is no louder than so many times its amplitude before the stroke only rings on, and is no wrong note beside keys. So many tones
    /// are a strum, which leaves nothing of the one before.
    /// </summary>
    const float RingsOn = 1.1f;
    const int StrummedTones = 4;
    const float LeastShare = 0.01f, SamePlace = 0.01f;
    /// <summary>The power of a string beside the chord, which may be weak, and how far it may be out of tune.</summary>
    const float BesideShare = 0.0025f, BesidePlace = 0.025f;
    /// <summary>So many times the power of the right tone is a wrong one that was played in its place.</summary>
    const float Drowns = 10;
    /// <summary>The partials of the last looks, the newest first, and those that rang when the chord was struck.</summary>
    Partial[] last = new Partial[PartialFinder.Most], earlier = new Partial[PartialFinder.Most];
    readonly Partial[] rang = new Partial[PartialFinder.Most];
    bool struckSince;
    int rightLooks, looksSinceBlow;
    /// <summary>A wrong string that was heard is remembered for a while: it does not turn right by fading first.</summary>
    float foreign;

    /// <summary>For each expected tone how strongly it is heard, from 0 to 7, and its frequency, or 0 when it is missing.</summary>
    public int[] Strengths { get; private set; } = [];
    public float[] Heard { get; private set; } = [];
    public bool IsRight { get; private set; }
    /// <summary>Something was played since the chord was asked for, and still sounds.</summary>
    public bool IsFresh { get; private set; }

    /// <param name="beside">Tones that may be played along with the chord.</param>
    public void Expect(float[] tones, float[] beside)
    {
        (this.tones, this.beside) = (tones, beside);
        Strengths = new int[tones.Length];
        Heard = new float[tones.Length];
        struckSince = IsRight = IsFresh = false;
        foreign = rightLooks = 0;
    }

    /// <summary>A sound began: from now on it may be the chord that is asked for.</summary>
    public void Struck() => Struck(last);

    void Struck(Partial[] before)
    {
        before.CopyTo(rang, 0);
        struckSince = true;
        foreign = looksSinceBlow = 0;
    }

    /// <summary>
    /// Whether one of the tones that are asked for was struck in the last look. Where many tones ring, a single partial may
    /// swell by itself, and another hides below a ringing one.
    /// </summary>
    bool ToneRises(ReadOnlySpan<Partial> partials, float loudest)
    {
        for (int i = 0; i < tones.Length; i++)
        {
            int clear = 0, risen = 0;
            foreach (Partial partial in partials)
            {
                if (partial.Hertz > HighestPartial * tones[i] || partial.Power <= loudest * LeastShare) continue;
                if (!ToneMatcher.IsPartialOfAny(partial.Hertz, tones.AsSpan(i, 1))) continue;
                clear++;
                if (partial.Power > Rise * MathF.Max(PowerAt(partial.Hertz, last), PowerAt(partial.Hertz, earlier))) risen++;
            }
            if (risen > 1 || risen == 1 && clear == 1) return true;
        }
        return false;
    }

    static float PowerAt(float hertz, ReadOnlySpan<Partial> partials, float reach = SamePlace)
    {
        float power = 0;
        foreach (Partial partial in partials)
            if (MathF.Abs(partial.Hertz / hertz - 1) < reach) power = MathF.Max(power, partial.Power);
        return power;
    }

    /// <summary>Takes the newest <see cref="Window"/> samples; below the gate (an amplitude) all is silence.</summary>
    public void Look(ReadOnlySpan<float> newest, float gate)
    {
        Array.Clear(Strengths);
        Array.Clear(Heard);
        finder.Look(newest);
        IsRight = false;
        var partials = finder.Found;
        float loudest = ToneMatcher.Loudest(partials);
        if (!struckSince && ToneRises(partials, loudest)) Struck(earlier);
        IsFresh = struckSince && finder.Rms >= gate;
        (earlier, last) = (last, earlier);
        Array.Clear(last);
        partials.CopyTo(last);
        if (finder.Rms < gate || tones.Length == 0 || loudest == 0)
        {
            rightLooks = 0;
            return;
        }
        Span<Partial> fresh = stackalloc Partial[partials.Length];
        Span<float> amplitudes = stackalloc float[partials.Length];
        int freshCount = 0;
        for (int i = 0; i < partials.Length; i++)
        {
            float ringing = tones.Length < StrummedTones ? RingsOn * MathF.Sqrt(PowerAt(partials[i].Hertz, rang)) : 0;
            amplitudes[i] = MathF.Max(0, MathF.Sqrt(partials[i].Power) - ringing);
            if (amplitudes[i] == 0) continue;
            fresh[freshCount++] = partials[i];
        }
        for (int i = 0; i < tones.Length; i++)
        {
            float support = ToneMatcher.Support(tones[i], partials, loudest);
            bool isHeard = ToneMatcher.Hears(tones[i], tones, partials, fresh[..freshCount], loudest);
            // Bars of a half heard tone stay low, those of a heard one begin above the middle.
            Strengths[i] = isHeard ? 5 + (int)MathF.Round(2 * (support - ToneMatcher.Least) / (1 - ToneMatcher.Least)) : (int)(support * 6);
            Heard[i] = Strengths[i] >= 3 ? tones[i] : 0;
        }

        // One that does not sound would only hide wrong notes among its partials.
        Span<float> allowed = stackalloc float[beside.Length];
        int allowedCount = 0;
        foreach (float tone in beside)
            if (PowerAt(tone, partials, BesidePlace) > loudest * BesideShare && !HidesWrong(tone, partials)) allowed[allowedCount++] = tone;
        ChordCheck check = ChordCheck.Of(tones, allowed[..allowedCount], partials, amplitudes);
        // The first looks after a blow still hold its knock and the chord before.
        foreign = ++looksSinceBlow <= 3 ? check.Foreign : Math.Max(check.Foreign, foreign * Fade);
        rightLooks = (check with { Foreign = foreign }).IsRight ? rightLooks + 1 : 0;
        IsRight = rightLooks >= Looks && HasAll();
    }

    /// <summary>
    /// Where a finger is missing, the open string may lie on the third partial of a string beside the chord, half a tone from the right
    /// tone, and is far louder than that. Their octaves tell, since the tones themselves run into each other.
    /// </summary>
    bool HidesWrong(float neighbour, ReadOnlySpan<Partial> partials)
    {
        float wrong = 3 * neighbour;
        foreach (float tone in tones)
            if (MathF.Abs(12 * MathF.Log2(wrong / tone)) is > 0.5f and < 1.5f
                && PowerAt(2 * wrong, partials, BesidePlace) > Drowns * PowerAt(2 * tone, partials, BesidePlace)) return true;
        return false;
    }

    /// <summary>Of five and more strings one may be missed, if another string sounds the same tone in some octave.</summary>
    bool HasAll()
    {
        int missing = 0;
        for (int i = 0; i < tones.Length; i++)
        {
            if (Strengths[i] >= 5) continue;
            missing++;
            bool doubled = false;
            for (int j = 0; j < tones.Length; j++) doubled |= j != i && Strengths[j] >= 5 && ChordCheck.HaveOneName(tones[i], tones[j]);
            if (!doubled) return false;
        }
        return missing == 0 || missing == 1 && tones.Length >= 5;
    }
}
