namespace MusicEngine.Analysis;

/// <summary>Compares what sounds with one expected chord, again and again while the player tries.</summary>
public sealed class ChordMatcher
{
    public const int Window = 4096;
    /// <summary>The share of the sound that may belong to other tones.</summary>
    const float MostForeign = 0.25f;
    readonly PartialFinder finder = new(Window, Window);
    float[] tones = [], allowed = [];
    bool struckSince;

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
    }

    /// <summary>A sound began: from now on it may be the chord that is asked for.</summary>
    public void Struck() => struckSince = true;

    /// <summary>Takes the newest <see cref="Window"/> samples; below the gate (an amplitude) all is silence.</summary>
    public void Look(ReadOnlySpan<float> newest, float gate)
    {
        Array.Clear(Strengths);
        Array.Clear(Heard);
        finder.Look(newest);
        IsFresh = struckSince && finder.Rms >= gate;
        IsRight = false;
        if (finder.Rms < gate || tones.Length == 0) return;

        var partials = finder.Found;
        float loudest = 0;
        foreach (var partial in partials) loudest = Math.Max(loudest, partial.Power);
        if (loudest == 0) return;
        for (int i = 0; i < tones.Length; i++)
        {
            float support = ToneMatcher.Support(tones[i], partials, loudest);
            bool isHeard = ToneMatcher.Hears(tones[i], tones, partials, partials, loudest);
            // Bars of a half heard tone stay low, those of a heard one begin above the middle.
            Strengths[i] = isHeard ? 5 + (int)MathF.Round(2 * (support - ToneMatcher.Least) / (1 - ToneMatcher.Least)) : (int)(support * 6);
            Heard[i] = Strengths[i] >= 3 ? tones[i] : 0;
        }

        float whole = 0, foreign = 0;
        foreach (var partial in partials)
        {
            float amplitude = MathF.Sqrt(partial.Power);
            whole += amplitude;
            if (!ToneMatcher.IsPartialOfAny(partial.Hertz, tones) && !ToneMatcher.IsPartialOfAny(partial.Hertz, allowed)) foreign += amplitude;
        }
        IsRight = HasAll() && foreign <= MostForeign * whole;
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
            for (int j = 0; j < tones.Length; j++)
            {
                float octaves = MathF.Log2(tones[i] / tones[j]);
                doubled |= j != i && Strengths[j] >= 5 && MathF.Abs(octaves - MathF.Round(octaves)) < 0.03f;
            }
            if (!doubled) return false;
        }
        return missing == 0 || missing == 1 && tones.Length >= 5;
    }
}
