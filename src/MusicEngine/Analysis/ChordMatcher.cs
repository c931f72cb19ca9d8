namespace MusicEngine.Analysis;

/// <summary>Compares what sounds with one expected chord, again and again while the player tries.</summary>
public sealed class ChordMatcher
{
    public const int Window = 4096;
    /// <summary>So many looks in a row must fit: the first ones hear only the first strings of a strum.</summary>
    const int Looks = 3;
    const float Fade = 0.8f;
    readonly PartialFinder finder = ChordCheck.NewFinder();
    float[] tones = [], allowed = [];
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

    public void Expect(float[] tones, float[] allowed)
    {
        this.tones = tones;
        this.allowed = allowed;
        Strengths = new int[tones.Length];
        Heard = new float[tones.Length];
        struckSince = IsRight = IsFresh = false;
        foreign = rightLooks = 0;
    }

    /// <summary>A sound began: from now on it may be the chord that is asked for.</summary>
    public void Struck()
    {
        struckSince = true;
        foreign = looksSinceBlow = 0;
    }

    /// <summary>Takes the newest <see cref="Window"/> samples; below the gate (an amplitude) all is silence.</summary>
    public void Look(ReadOnlySpan<float> newest, float gate)
    {
        Array.Clear(Strengths);
        Array.Clear(Heard);
        finder.Look(newest);
        IsFresh = struckSince && finder.Rms >= gate;
        IsRight = false;
        var partials = finder.Found;
        float loudest = ToneMatcher.Loudest(partials);
        if (finder.Rms < gate || tones.Length == 0 || loudest == 0)
        {
            rightLooks = 0;
            return;
        }
        for (int i = 0; i < tones.Length; i++)
        {
            float support = ToneMatcher.Support(tones[i], partials, loudest);
            bool isHeard = ToneMatcher.Hears(tones[i], tones, partials, partials, loudest);
            // Bars of a half heard tone stay low, those of a heard one begin above the middle.
            Strengths[i] = isHeard ? 5 + (int)MathF.Round(2 * (support - ToneMatcher.Least) / (1 - ToneMatcher.Least)) : (int)(support * 6);
            Heard[i] = Strengths[i] >= 3 ? tones[i] : 0;
        }

        Span<float> amplitudes = stackalloc float[partials.Length];
        for (int i = 0; i < amplitudes.Length; i++) amplitudes[i] = MathF.Sqrt(partials[i].Power);
        ChordCheck check = ChordCheck.Of(tones, allowed, partials, amplitudes);
        // The first looks after a blow still hold its knock and the chord before.
        foreign = ++looksSinceBlow <= 3 ? check.Foreign : Math.Max(check.Foreign, foreign * Fade);
        rightLooks = (check with { Foreign = foreign }).IsRight ? rightLooks + 1 : 0;
        IsRight = rightLooks >= Looks && HasAll();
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
