namespace MusicEngine.Analysis;

/// <summary>What sounded at one of the regular looks.</summary>
sealed class Glance
{
    /// <summary>Seconds from the middle of a look to its end, and a little for the window's slopes.</summary>
    public const double Middle = 0.04;

    public double Time;
    public float Loudest;
    public readonly float[] Spectrum = new float[PartialFinder.Bins];
    public readonly Partial[] Partials = new Partial[PartialFinder.Most];
    public int Count;
    public ReadOnlySpan<Partial> Found => Partials.AsSpan(0, Count);
}

/// <summary>The regular looks of the last 0.7 s. They find tones that begin without an attack, and tell a held tone from talk.</summary>
sealed class Glances
{
    const int Kept = 22;
    /// <summary>A string or a bar keeps its pitch this closely from look to look; a speaking voice seldom does.</summary>
    const float SteadyCents = 7, TalkShare = 0.02f;
    /// <summary>Cents from look to look.</summary>
    const float LeastGlide = 12, MostGlide = 200;
    readonly Glance[] glances = [.. Enumerable.Range(0, Kept).Select(_ => new Glance())];
    float gliding;

    public int Count { get; private set; }

    /// <summary>In the last second or so, the loudest sound often slid from pitch to pitch.</summary>
    public bool HearsTalk => gliding > TalkShare;

    /// <summary>0 is the newest.</summary>
    public Glance this[int stepsBack] => glances[((Count - 1 - stepsBack) % Kept + Kept) % Kept];

    public void Add(PartialFinder finder, double time, float gate)
    {
        Count++;
        Glance now = this[0];
        finder.Spectrum.CopyTo(now.Spectrum);
        finder.Found.CopyTo(now.Partials);
        now.Count = finder.Found.Length;
        now.Time = time;
        now.Loudest = ToneMatcher.Loudest(now.Found);
        if (now.Loudest < gate * gate) return;
        gliding += ((Glides(now) ? 1 : 0) - gliding) * 0.025f;
    }

    /// <summary>A voice moves all its partials at once. Two ringing notes that beat against each other move only one.</summary>
    bool Glides(Glance now)
    {
        float lead = 0;
        foreach (var partial in now.Found) if (partial.Power == now.Loudest) lead = GlideOf(partial);
        if (lead == 0) return false;
        int along = 0;
        foreach (var partial in now.Found)
            if (partial.Power > now.Loudest * 0.003f && GlideOf(partial) / lead is > 0.6f and < 1.6f) along++;
        return along >= 2;
    }

    /// <summary>The cents that a partial has moved in one direction over three looks; 0 when it has not, or has only just begun.</summary>
    float GlideOf(Partial partial)
    {
        Partial before = Nearest(partial.Hertz, this[1]), first = Nearest(before.Hertz, this[2]);
        if (first.Power < partial.Power / 8) return 0;
        float step = Cents(partial, before), earlier = Cents(before, first);
        bool isGlide =
            step * earlier > 0
            && MathF.Abs(step) is > LeastGlide and < MostGlide
            && MathF.Abs(earlier) is > LeastGlide and < MostGlide;
        return isGlide ? step + earlier : 0;
    }

    /// <summary>The power that a tone has now, as a share of the most that it had in the looks that are kept.</summary>
    public float ShareOfPeak(float tone)
    {
        float most = 1e-12f;
        for (int back = 2; back < Kept; back++) most = Math.Max(most, ToneMatcher.StrongestOf(tone, this[back].Found).Power);
        return ToneMatcher.StrongestOf(tone, this[0].Found).Power / most;
    }

    /// <summary>When the tone that sounds now came up.</summary>
    public double BeganAt(float tone)
    {
        const float Rising = 0.2f;
        float least = Rising * ToneMatcher.StrongestOf(tone, this[0].Found).Power;
        int back = 0;
        while (back + 1 < Math.Min(Count, Kept) && ToneMatcher.StrongestOf(tone, this[back + 1].Found).Power > least) back++;
        return this[back].Time - Glance.Middle;
    }

    /// <summary>The tone's strongest partial has not moved for three looks.</summary>
    public bool IsSteady(float tone)
    {
        Partial strongest = ToneMatcher.StrongestOf(tone, this[0].Found);
        return strongest.Power > 0
            && MathF.Abs(Cents(strongest, Nearest(strongest.Hertz, this[1]))) < SteadyCents
            && MathF.Abs(Cents(strongest, Nearest(strongest.Hertz, this[2]))) < SteadyCents;
    }

    static float Cents(Partial partial, Partial from) => 1200 * MathF.Log2(partial.Hertz / from.Hertz);

    static Partial Nearest(float hertz, Glance glance)
    {
        Partial nearest = default;
        foreach (var partial in glance.Found)
            if (MathF.Abs(partial.Hertz - hertz) < MathF.Abs(nearest.Hertz - hertz)) nearest = partial;
        return nearest;
    }
}
