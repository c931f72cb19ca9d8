namespace MusicEngine.Analysis;

/// <summary>What a judged sound must be like.</summary>
public enum Recognition
{
    /// <summary>Struck or plucked at the right moment with the right pitch: keys and strings.</summary>
    Struck = 0,
    /// <summary>The right pitch, in any octave, with or without a new attack: bells and mouth organ.</summary>
    Sounding = 1,
    /// <summary>Any beat: drums, claps.</summary>
    Beat = 2,
}

/// <summary>A note or chord that the player should sound at a moment, in seconds on the engine's clock.</summary>
public sealed class ExpectedEvent
{
    public double Time;
    public float Duration;
    public int Beat;
    /// <summary>The tones that must come, those that may still ring, and those that may come too, in hertz.</summary>
    public float[] Tones = [], Tied = [], Allowed = [];
    /// <summary>The same sounds as before may simply go on; no new attack is needed.</summary>
    public bool MayGoOn;
}

/// <summary>The answer to one expected event. <see cref="Offset"/> counts steps of 32 ms, from -8 (early) to 8 (late); -9 when not heard.</summary>
public readonly record struct Judgement(int Beat, bool Heard, int Offset);

/// <summary>Waits for expected events in the sound of the microphone and answers each of them exactly once.</summary>
public sealed class EventJudge
{
    public const double OffsetStep = 0.032;
    public const int MostOffset = 8, NotHeard = -9;
    /// <summary>Of the expected tones so many must be heard, and of what is new in the sound so much must be theirs.</summary>
    const float HeardShare = 0.6f, OwnShare = 0.55f;
    const double Early = (MostOffset + 0.5) * OffsetStep;
    const int Rate = Analyser.Rate, Hop = OnsetDetector.Hop, Ring = 8192, MostEvents = 256, MostAttacks = 24;

    readonly float[] ring = new float[Ring], echoRing = new float[Ring];
    long written;
    double endTime;

    readonly OnsetDetector onsets = new();
    readonly PartialFinder quick = new(2048), sure = new(3072, 4096), deep = new(4096, 4096);
    readonly ExpectedEvent[] waiting = new ExpectedEvent[MostEvents];
    int waitingCount;
    readonly Attack[] attacks = new Attack[MostAttacks];
    int attackCount;
    readonly float[] scratch = new float[4096], echoScratch = new float[4096];
    int echoLeft;
    readonly Queue<Judgement> answers = new(MostEvents);

    /// <summary>A moment at which something began, and what was heard of it so far.</summary>
    sealed class Attack
    {
        public double Time;
        public long Sample;
        public bool Used;
        public int Looks;
        public readonly float[] Before = new float[PartialFinder.Bins];
        public readonly Partial[] Partials = new Partial[64];
        public readonly Partial[] Fresh = new Partial[64];
        public int Count, FreshCount;
    }

    /// <summary>What sounded at one of the regular looks, which find tones that begin without an attack.</summary>
    sealed class Glance
    {
        public double Time;
        public float Loudest;
        public readonly float[] Spectrum = new float[PartialFinder.Bins];
        public readonly Partial[] Partials = new Partial[64];
        public int Count;
        public ReadOnlySpan<Partial> Found => Partials.AsSpan(0, Count);
    }

    const int GlanceHops = 4, MostGlances = 8, GlancesBack = 4;
    readonly Glance[] glances = new Glance[MostGlances];
    int glanceCount;

    public EventJudge()
    {
        for (int i = 0; i < MostAttacks; i++) attacks[i] = new Attack();
        for (int i = 0; i < MostGlances; i++) glances[i] = new Glance();
    }

    public Recognition Recognition { get; set; }
    /// <summary>How much later than it was played a sound arrives, in seconds.</summary>
    public double Delay { get; set; }
    /// <summary>Amplitude that a sound must reach to count.</summary>
    public float Gate { get; set; } = 0.004f;

    public bool TryAnswer(out Judgement judgement) => answers.TryDequeue(out judgement);

    public void Expect(ExpectedEvent expected)
    {
        if (waitingCount == MostEvents) { answers.Enqueue(new Judgement(waiting[0].Beat, false, NotHeard)); Drop(0); }
        waiting[waitingCount++] = expected;
        for (int a = 0; a < attackCount; a++) Compare(attacks[a]);
    }

    /// <summary>Forgets what was expected, without answers.</summary>
    public void Clear()
    {
        Array.Clear(waiting, 0, waitingCount);
        waitingCount = 0;
        answers.Clear();
    }

    /// <summary>Takes the next 8 ms; the time is that of the sample after the last.</summary>
    /// <param name="echo">What was already taken out as the program's own sound.</param>
    public void Push(ReadOnlySpan<float> hop, double end, ReadOnlySpan<float> echo = default)
    {
        hop.CopyTo(ring.AsSpan((int)(written % Ring)));
        echoLeft = echo.Length > 0 ? Ring / Hop : Math.Max(0, echoLeft - 1);
        if (echoLeft > 0) echoRing.AsSpan((int)(written % Ring), Hop).Clear();
        echo.CopyTo(echoRing.AsSpan((int)(written % Ring)));
        written += hop.Length;
        endTime = end;
        bool begins = onsets.Push(hop);
        if (begins) Begin();
        for (int a = 0; a < attackCount; a++) Listen(attacks[a]);
        if (Recognition != Recognition.Beat && written / Hop % GlanceHops == 0) LookAround();
        GiveUp();
    }

    Glance GlanceBack(int steps) => glances[((glanceCount - 1 - steps) % MostGlances + MostGlances) % MostGlances];

    void LookAround()
    {
        glanceCount++;
        var now = GlanceBack(0);
        quick.Look(Newest(quick.Length), NewestEcho(quick.Length));
        quick.Spectrum.CopyTo(now.Spectrum);
        quick.Found.CopyTo(now.Partials);
        now.Count = quick.Found.Length;
        now.Time = endTime;
        now.Loudest = Loudest(now.Found);
        if (glanceCount <= GlancesBack + 1) return;

        for (int e = 0; e < waitingCount; e++)
        {
            // The look covers 64 ms; what fills two looks began about when the first one's middle passed.
            double began = GlanceBack(1).Time - 0.04;
            var expected = waiting[e];
            double late = began - Delay - expected.Time;
            if (late < -Early || late > LateSide(expected)) continue;
            if (!HearsAll(expected, now) || !HearsAll(expected, GlanceBack(1))) continue;
            if (HearsAll(expected, GlanceBack(GlancesBack)))
            {
                if (late < 0 || !MayGoOn(expected, now, GlanceBack(GlancesBack))) continue;
                Answer(e, 0);
            }
            else
            {
                if (HeardBefore(began) || Explained(expected, now.Found, GlanceBack(GlancesBack).Spectrum) < OwnShare) continue;
                Answer(e, late);
            }
            e--;
        }
    }

    /// <summary>A blown or bowed tone may go on into the next beat; a fading one must be struck again.</summary>
    bool MayGoOn(ExpectedEvent expected, Glance now, Glance before) =>
        expected.MayGoOn || Recognition == Recognition.Sounding && now.Loudest > 0.7f * before.Loudest;

    /// <summary>An attack near this moment has its own looks and the better time.</summary>
    bool HeardBefore(double time)
    {
        for (int a = 0; a < attackCount; a++)
            if (Math.Abs(attacks[a].Time - time) < 0.15 && (attacks[a].Used || attacks[a].Looks < lookAfter.Length)) return true;
        return false;
    }

    bool HearsAll(ExpectedEvent expected, Glance glance)
    {
        if (glance.Loudest < Gate * Gate || expected.Tones.Length == 0) return false;
        foreach (float tone in expected.Tones)
            if (!ToneMatcher.Hears(tone, expected.Tones, glance.Found, glance.Found, glance.Loudest, Recognition == Recognition.Sounding)) return false;
        return true;
    }

    static float Loudest(ReadOnlySpan<Partial> partials)
    {
        float loudest = 0;
        foreach (var partial in partials) if (!partial.IsEcho) loudest = Math.Max(loudest, partial.Power);
        return loudest;
    }

    ReadOnlySpan<float> Newest(int length, int skip = 0) => Newest(ring, scratch, length, skip);
    ReadOnlySpan<float> NewestEcho(int length) => echoLeft > 0 ? Newest(echoRing, echoScratch, length, 0) : default;

    ReadOnlySpan<float> Newest(float[] from, float[] into, int length, int skip)
    {
        int start = (int)(((written - skip - length) % Ring + Ring) % Ring);
        int first = Math.Min(length, Ring - start);
        from.AsSpan(start, first).CopyTo(into);
        from.AsSpan(0, length - first).CopyTo(into.AsSpan(first));
        return into.AsSpan(0, length);
    }

    void Begin()
    {
        Attack attack;
        if (attackCount < MostAttacks) attack = attacks[attackCount++];
        else
        {
            attack = attacks[0];
            Array.Copy(attacks, 1, attacks, 0, MostAttacks - 1);
            attacks[^1] = attack;
        }
        int ago = FirstRise();
        attack.Sample = written - ago;
        attack.Time = endTime - (double)ago / Rate;
        attack.Used = false;
        attack.Looks = 0;
        attack.Count = 0;
        quick.Look(Newest(2048, ago + 64));
        quick.Spectrum.CopyTo(attack.Before);
    }

    /// <summary>How many samples ago the sound that was just noticed began to rise.</summary>
    int FirstRise()
    {
        const int step = 32, steps = 48;
        var recent = Newest(step * steps);
        Span<float> energy = stackalloc float[steps];
        float last = recent[0];
        for (int i = 0; i < recent.Length; i++)
        {
            float change = recent[i] - 0.8f * last;
            last = recent[i];
            energy[i / step] += change * change;
        }
        int top = steps - 1;
        float low = float.MaxValue;
        for (int i = steps - 1; i >= steps / 4; i--) if (energy[i] > energy[top]) top = i;
        for (int i = 0; i < top; i++) low = Math.Min(low, energy[i]);
        if (energy[top] < 2 * low) return 16 * Rate / 1000;
        float edge = low * 2 + (energy[top] - low) * 0.05f;
        int at = top;
        while (at > 0 && energy[at - 1] > edge) at--;
        return (steps - at) * step;
    }

    // A beat grows loud at once.
    const int LoudWithin = 50 * Rate / 1000;

    bool IsLoud()
    {
        float echo = echoLeft > 0 ? Loudest(NewestEcho(2 * Hop)) : 0;
        return Loudest(Newest(2 * Hop)) > Math.Max(3 * Gate, echo / 2);
    }

    static float Loudest(ReadOnlySpan<float> samples)
    {
        float loudest = 0;
        foreach (float sample in samples) loudest = Math.Max(loudest, Math.Abs(sample));
        return loudest;
    }

    static readonly int[] lookAfter = [70 * Rate / 1000, 112 * Rate / 1000, 200 * Rate / 1000];

    void Listen(Attack attack)
    {
        if (attack.Used) return;
        if (Recognition == Recognition.Beat)
        {
            if (attack.Looks > 0 || written - attack.Sample > LoudWithin || !IsLoud()) return;
            attack.Looks = 1;
            Compare(attack);
            return;
        }
        if (attack.Looks >= lookAfter.Length || written - attack.Sample < lookAfter[attack.Looks]) return;
        var finder = attack.Looks == 0 ? quick : attack.Looks == 1 ? sure : deep;
        finder.Look(Newest(finder.Length), NewestEcho(finder.Length));
        finder.Found.CopyTo(attack.Partials);
        attack.Count = finder.Found.Length;
        attack.FreshCount = 0;
        foreach (var partial in finder.Found)
            if (!partial.IsEcho && partial.Power > 2 * PowerBefore(attack.Before, partial.Hertz)) attack.Fresh[attack.FreshCount++] = partial;
        attack.Looks++;
        Compare(attack);
    }

    /// <summary>Gives the attack to the waiting event that is nearest in time among those it fits.</summary>
    void Compare(Attack attack)
    {
        if (attack.Used || attack.Looks == 0) return;
        int best = -1;
        double nearest = double.MaxValue;
        for (int e = 0; e < waitingCount; e++)
        {
            double late = attack.Time - Delay - waiting[e].Time;
            if (late < -Early || late > LateSide(waiting[e]) || Math.Abs(late) >= nearest) continue;
            if (Recognition != Recognition.Beat && !Fits(attack, waiting[e])) continue;
            best = e;
            nearest = Math.Abs(late);
        }
        if (best < 0) return;
        attack.Used = true;
        Answer(best, attack.Time - Delay - waiting[best].Time);
    }

    void Answer(int index, double late)
    {
        int offset = (int)Math.Clamp(Math.Round(late / OffsetStep), -MostOffset, MostOffset);
        answers.Enqueue(new Judgement(waiting[index].Beat, true, offset));
        Drop(index);
    }

    /// <summary>Long notes may come late, and short ones are answered before the next game step.</summary>
    static double LateSide(ExpectedEvent e) => Math.Clamp(e.Duration - 0.13, 0.13, 1.02);

    bool Fits(Attack attack, ExpectedEvent expected)
    {
        var partials = attack.Partials.AsSpan(0, attack.Count);
        var fresh = attack.Fresh.AsSpan(0, attack.FreshCount);
        float loudest = Loudest(partials);
        if (loudest < Gate * Gate) return false;
        if (expected.Tones.Length == 0) return true;

        if (Recognition == Recognition.Sounding && expected.Tones.Length == 1 && ToneMatcher.Leads(expected.Tones[0], partials, loudest)) return true;
        int heard = 0;
        foreach (float tone in expected.Tones)
            if (ToneMatcher.Hears(tone, expected.Tones, partials, fresh, loudest, Recognition == Recognition.Sounding)
                && (Recognition == Recognition.Sounding || !ToneMatcher.IsOctaveBelow(tone, expected.Tones, fresh, loudest))) heard++;
        return heard >= HeardShare * expected.Tones.Length && Explained(expected, partials, attack.Before) >= OwnShare;
    }

    /// <summary>The share of what is new in the sound that belongs to the expected tones.</summary>
    static float Explained(ExpectedEvent expected, ReadOnlySpan<Partial> partials, ReadOnlySpan<float> before)
    {
        float whole = 0, explained = 0;
        foreach (var partial in partials)
        {
            if (partial.IsEcho) continue;
            float added = MathF.Sqrt(Math.Max(0, partial.Power - PowerBefore(before, partial.Hertz)));
            whole += added;
            if (Explains(expected, partial.Hertz)) explained += added;
        }
        return whole > 0 ? explained / whole : 0;
    }

    static float PowerBefore(ReadOnlySpan<float> spectrum, float hertz)
    {
        int bin = Math.Min((int)MathF.Round(hertz / (Rate / 4096f)), PartialFinder.Bins - 2);
        return Math.Max(spectrum[bin], Math.Max(spectrum[bin - 1], spectrum[bin + 1]));
    }

    static bool Explains(ExpectedEvent expected, float hertz) =>
        ToneMatcher.IsPartialOfAny(hertz, expected.Tones)
            || ToneMatcher.IsPartialOfAny(hertz, expected.Tied)
            || ToneMatcher.IsPartialOfAny(hertz, expected.Allowed);

    /// <summary>An attack needs its time to be recognised, so the end of the window waits for the last look.</summary>
    void GiveUp()
    {
        double settle = Recognition == Recognition.Beat ? 0.03 : 0.13;
        for (int e = 0; e < waitingCount; e++)
        {
            if (endTime - Delay <= waiting[e].Time + LateSide(waiting[e]) + settle) continue;
            answers.Enqueue(new Judgement(waiting[e].Beat, false, NotHeard));
            Drop(e--);
        }
    }

    void Drop(int index)
    {
        waitingCount--;
        Array.Copy(waiting, index + 1, waiting, index, waitingCount - index);
        waiting[waitingCount] = null;
    }
}
