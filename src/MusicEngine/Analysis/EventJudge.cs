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

/// <summary>
/// The answer to one expected event. <see cref="Offset"/> counts steps of 32 ms,
/// from -8 (early) to 8 (late); -9 when not heard.
/// </summary>
public readonly record struct Judgement(int Beat, bool Heard, int Offset);

/// <summary>
/// Waits for expected events in the sound of the microphone and answers each of them exactly once. Its thresholds were found by playing:
/// after a change of any, "wrong and right" of the bench tells what became of all instruments.
/// </summary>
public sealed partial class EventJudge
{
    public const double OffsetStep = 0.032;
    public const int MostOffset = 8, NotHeard = -9;
    /// <summary>Of what is new in the sound so much must belong to the expected tones.</summary>
    const float OwnShare = 0.55f;
    /// <summary>With this share of all that sounds, the expected tones are alone.</summary>
    const float AloneShare = 0.8f;
    /// <summary>With this share of their amplitude new, the expected tones were played again.</summary>
    const float Grown = 0.4f;
    const float LowNote = 300;
    /// <summary>From so many tones on, an event is judged as a chord.</summary>
    const int ChordTones = 3;
    /// <summary>The strings of a strum come within this time.</summary>
    const double Strum = 0.18;
    /// <summary>A doubtful attack so shortly before a sure one is the first string of the same strum.</summary>
    const double SoftLead = 0.07;
    const double Early = (MostOffset + 0.5) * OffsetStep;
    const int Rate = Analyser.Rate, Hop = OnsetDetector.Hop, Ring = 16384, MostEvents = 256, MostAttacks = 24;

    readonly float[] ring = new float[Ring], echoRing = new float[Ring], playedRing = new float[Ring];
    long written;
    double endTime;

    readonly OnsetDetector onsets = new();
    readonly PartialFinder quick = new(2048), sure = new(3072, 4096), deep = new(4096, 4096), wide = ChordCheck.NewFinder();
    readonly Glances glances = new();
    readonly ExpectedEvent[] waiting = new ExpectedEvent[MostEvents];
    /// <summary>For each waiting event, what was heard of it while somebody talks, or the program plays the same.</summary>
    readonly Doubt[] doubts = new Doubt[MostEvents];
    int waitingCount;
    readonly Attack[] attacks = new Attack[MostAttacks];
    int attackCount;
    /// <summary>When the last stroke came that was given to an event.</summary>
    double lastCounted;
    readonly float[] scratch = new float[OwnTones.Heard], echoScratch = new float[OwnTones.Heard], playedScratch = new float[OwnTones.Played];
    readonly OwnTones ownTones = new();
    int echoLeft;
    /// <summary>Held against this spectrum, every partial is new.</summary>
    static readonly float[] silence = new float[PartialFinder.Bins];
    readonly Queue<Judgement> answers = new(MostEvents);

    /// <summary>A moment at which something began, and what was heard of it so far.</summary>
    sealed class Attack
    {
        public double Time;
        public long Sample;
        public bool Used;
        /// <summary>The event that it was given to.</summary>
        public ExpectedEvent Answered;
        /// <summary>A clear blow; else it may be a flicker of noise.</summary>
        public bool IsSure;
        /// <summary>Something louder lay over a whole chord at first. What is gone soon was a voice and no wrong string.</summary>
        public bool WasCovered;
        public int Looks;
        public readonly float[] Before = new float[PartialFinder.Bins];
        public readonly Partial[] Partials = new Partial[PartialFinder.Most];
        public readonly Partial[] Fresh = new Partial[PartialFinder.Most];
        public int Count, FreshCount;
    }

    /// <summary>
    /// A tone that fits, but may be a passing syllable, or the program's own: how late
    /// it came, and how many glances have seen it since.
    /// </summary>
    record struct Doubt(bool IsOpen, bool IsOfMusic, double Late, int Seen);
    /// <summary>
    /// From this share on that the loudspeakers can't explain, a tone is the player's: at once, or after so many seconds of
    /// comparing. The second is low: a player's lost note is worse than a single one that a silent child gets.
    /// </summary>
    const double PlayersAtOnce = 0.25, PlayersAfterAll = 0.06, Compared = 0.2;

    /// <summary>A glance is too short to follow a tone below this among its ringing neighbours.</summary>
    const float LowestFollowed = 190;
    const int GlanceHops = 4, GlancesBack = 4;
    /// <summary>
    /// A tone that trembles is sung, not spoken, when so many glances have it and no two in a row lack it. An eighth is over before, so
    /// short notes need so many for each second that they last, and at least three.
    /// </summary>
    const int HeldGlances = 7, HeldPerSecond = 14, LeastHeld = 3;
    /// <summary>Shares of the most power that a tone had lately: with the first it goes on, below the second it has faded.</summary>
    const float Lasting = 0.8f, Faded = 0.35f;
    const double BlownWithin = 0.1;

    public EventJudge()
    {
        for (int i = 0; i < MostAttacks; i++) attacks[i] = new Attack();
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
        doubts[waitingCount] = default;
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

    /// <summary>The same for the events of one beat.</summary>
    public void Forget(int beat)
    {
        for (int e = waitingCount - 1; e >= 0; e--)
            if (waiting[e].Beat == beat) Drop(e);
    }

    /// <summary>Takes the next 8 ms; the time is that of the sample after the last.</summary>
    /// <param name="echo">What was already taken out as the program's own sound.</param>
    /// <param name="played">What the program gave to the loudspeakers about then.</param>
    public void Push(ReadOnlySpan<float> hop, double end, ReadOnlySpan<float> echo = default, ReadOnlySpan<float> played = default)
    {
        hop.CopyTo(ring.AsSpan((int)(written % Ring)));
        echoLeft = echo.Length > 0 ? Ring / Hop : Math.Max(0, echoLeft - 1);
        if (echoLeft > 0) echoRing.AsSpan((int)(written % Ring), Hop).Clear();
        echo.CopyTo(echoRing.AsSpan((int)(written % Ring)));
        played.CopyTo(playedRing.AsSpan((int)(written % Ring)));
        written += hop.Length;
        endTime = end;
        bool isSure = onsets.Push(hop), isSecond = IsSecondBeat();
        if (onsets.MayBegin || isSecond) Begin();
        if (isSure || isSecond) attacks[attackCount - 1].IsSure = true;
        for (int a = 0; a < attackCount; a++) Listen(attacks[a]);
        if (Recognition != Recognition.Beat && written / Hop % GlanceHops == 0) LookAround();
        GiveUp();
    }

    void LookAround()
    {
        quick.Look(Newest(quick.Length), NewestEcho(quick.Length));
        glances.Add(quick, endTime, Gate);
        if (glances.Count <= GlancesBack + 1) return;
        for (int e = waitingCount - 1; e >= 0; e--)
        {
            if (doubts[e].IsOpen) Settle(e);
            else Glimpse(e);
        }
    }

    /// <summary>Finds an event's tones where they swell without an attack, or simply go on.</summary>
    void Glimpse(int index)
    {
        // The look covers 64 ms; what fills two looks began about when the first one's middle passed.
        double began = glances[1].Time - Glance.Middle;
        var expected = waiting[index];
        double late = began - Delay - expected.Time;
        if (late < -Early || late > LateSide(expected)) return;
        if (!HearsAll(expected, glances[0]) || !HearsAll(expected, glances[1])) return;
        if (HearsAll(expected, glances[GlancesBack]))
        {
            if (late >= 0 && (expected.MayGoOn || Recognition == Recognition.Sounding && late < BlownWithin && IsBlown(expected)))
                Accept(index, 0);
            return;
        }
        if (HeardBefore(began) || !Swells(expected) || OnlyBeats(expected)) return;
        Accept(index, late);
    }

    bool Swells(ExpectedEvent expected)
    {
        Glance now = glances[0], before = glances[GlancesBack];
        if (Explained(expected, now.Found, before.Spectrum) < OwnShare || !HasGrown(expected, now.Found, before.Spectrum)) return false;
        if (expected.Tones.Length < ChordTones) return !IsPartialOfLower(expected, now.Found, now.Found, now.Loudest);
        wide.Look(Newest(wide.Length), NewestEcho(wide.Length));
        return Check(expected, wide.Found, silence).IsRight;
    }

    /// <summary>A blown or bowed tone may go on into the next beat; a fading one must be struck again.</summary>
    bool IsBlown(ExpectedEvent expected) =>
        Explained(expected, glances[0].Found, silence) >= OwnShare && glances.ShareOfPeak(expected.Tones[0]) >= Lasting;

    /// <summary>Two strings of one key, or a bell's two halves, let a fading tone swell again; but not as high as it was.</summary>
    bool OnlyBeats(ExpectedEvent expected) =>
        Recognition == Recognition.Sounding && glances.ShareOfPeak(expected.Tones[0]) is > 0 and < Faded;

    /// <summary>
    /// Answers at once, unless the program plays the same or somebody talks: then the
    /// tone must show first that it is no echo or passing syllable.
    /// </summary>
    void Accept(int index, double late)
    {
        if (Recognition != Recognition.Beat && PlayersShareOf(waiting[index]) < PlayersAtOnce)
        {
            if (!doubts[index].IsOpen) doubts[index] = new(true, true, late, 0);
            return;
        }
        bool isDoubtful = Recognition != Recognition.Beat && waiting[index].Tones is [>= LowestFollowed] && glances.HearsTalk;
        if (!isDoubtful) Answer(index, late);
        else if (!doubts[index].IsOpen) doubts[index] = new(true, false, late, 0);
    }

    void Settle(int index)
    {
        ref Doubt doubt = ref doubts[index];
        var expected = waiting[index];
        if (doubt.IsOfMusic)
        {
            if (endTime - Delay - expected.Time - doubt.Late < Compared) return;
            if (PlayersShareOf(expected) < PlayersAfterAll) doubt = default;
            else Answer(index, doubt.Late);
        }
        else if (glances.IsSteady(expected.Tones[0])) Answer(index, doubt.Late);
        else if (HearsAll(expected, glances[0]))
        {
            if (++doubt.Seen >= Math.Clamp((int)(HeldPerSecond * expected.Duration), LeastHeld, HeldGlances)) Answer(index, doubt.Late);
        }
        else if (!HearsAll(expected, glances[1])) doubt = default;
    }

    double PlayersShareOf(ExpectedEvent expected)
    {
        if (Cleaner == null || expected.Tones.Length == 0) return 1;
        ReadOnlySpan<float> played = Newest(playedRing, playedScratch, OwnTones.Played, 0);
        return ownTones.PlayersShare(expected.Tones, Newest(OwnTones.Heard), NewestEcho(OwnTones.Heard), played, Cleaner);
    }

    /// <summary>An attack near this moment has its own looks and the better time.</summary>
    bool HeardBefore(double time)
    {
        for (int a = 0; a < attackCount; a++)
            if (Math.Abs(attacks[a].Time - time) < 0.15 && (attacks[a].Used || attacks[a].Looks < DeepLook)) return true;
        return false;
    }

    bool HearsAll(ExpectedEvent expected, Glance glance)
    {
        if (glance.Loudest < Gate * Gate || expected.Tones.Length == 0) return false;
        foreach (float tone in expected.Tones)
            if (!ToneMatcher.Hears(tone, expected.Tones, glance.Found, glance.Found, glance.Loudest,
                Recognition == Recognition.Sounding))
                return false;
        return true;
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
        attack.Used = attack.IsSure = attack.WasCovered = false;
        attack.Answered = null;
        attack.Looks = 0;
        attack.Count = 0;
        sure.Look(Newest(sure.Length, ago + 64));
        sure.Spectrum.CopyTo(attack.Before);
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

    /// <summary>What takes the program's own sound out; null where that is not heard.</summary>
    public EchoCanceller Cleaner { get; set; }

    bool IsLoud()
    {
        const float LeastShare = 0.2f, MoreAtFirst = 0.4f;
        float echo = echoLeft > 0 ? Loudest(NewestEcho(2 * Hop)) : 0, rest = Loudest(Newest(2 * Hop));
        // A beat of the music may leave a rest at first, but none that is louder than what was taken out.
        float least = rest < echo ? LeastShare + MoreAtFirst * (Cleaner?.Inexperience ?? 0) : LeastShare;
        return (Cleaner?.PlayersShare ?? 1) >= least && rest > Math.Max(3 * Gate, echo / 2);
    }

    /// <summary>
    /// A beat so soon after a soft one, such as the rest of one of the music's, that the two pass for a single beginning.
    /// </summary>
    bool IsSecondBeat() => Recognition == Recognition.Beat && onsets.IsBlow && attackCount > 0
        && attacks[attackCount - 1] is { Looks: 0 } soft && written - soft.Sample > LoudWithin && IsLoud();

    public static float Loudest(ReadOnlySpan<float> samples)
    {
        float loudest = 0;
        foreach (float sample in samples) loudest = Math.Max(loudest, Math.Abs(sample));
        return loudest;
    }

    static readonly int[] lookAfter =
    [
        70 * Rate / 1000, 112 * Rate / 1000, 200 * Rate / 1000, 224 * Rate / 1000, 232 * Rate / 1000,
        300 * Rate / 1000, 380 * Rate / 1000, 460 * Rate / 1000,
    ];
    /// <summary>
    /// The number of the first look that hears a strum whole, and of the first that hears a slow strum. Only chords use the latter:
    /// they are answered within 250 ms, also where a soft bass string is noticed late. After the next one come those that hear a chord
    /// over which somebody counts aloud.
    /// </summary>
    const int DeepLook = 3, StrumLook = 4;

    void Listen(Attack attack)
    {
        if (attack.Used) return;
        if (Recognition == Recognition.Beat)
        {
            if (attack.Looks == 0 && (written - attack.Sample > LoudWithin || !attack.IsSure || !IsLoud())) return;
            attack.Looks = 1;
            Compare(attack);
            return;
        }
        if (attack.Looks >= lookAfter.Length || written - attack.Sample < lookAfter[attack.Looks]) return;
        var finder = attack.Looks == 0 ? quick : attack.Looks == 1 ? sure : attack.Looks == 2 ? deep : wide;
        finder.Look(Newest(finder.Length), NewestEcho(finder.Length));
        finder.Found.CopyTo(attack.Partials);
        attack.Count = finder.Found.Length;
        attack.FreshCount = 0;
        foreach (var partial in finder.Found)
            if (!partial.IsEcho && partial.Power > 2 * PowerBefore(attack.Before, partial.Hertz))
                attack.Fresh[attack.FreshCount++] = partial;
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
            if (Recognition == Recognition.Beat ? AwaitsBetter(attack, waiting[e]) : !Fits(attack, waiting[e])) continue;
            best = e;
            nearest = Math.Abs(late);
        }
        if (best < 0) return;
        attack.Used = true;
        attack.Answered = waiting[best];
        lastCounted = attack.Time;
        if (Recognition != Recognition.Beat && waiting[best].Tones.Length >= ChordTones)
        {
            // The later strings of this strum are no new one.
            double until = attack.Time + Math.Min(Strum, waiting[best].Duration / 2);
            for (int a = 0; a < attackCount; a++) attacks[a].Used |= attacks[a].Time > attack.Time && attacks[a].Time < until;
        }
        Accept(best, TimeOf(attack, waiting[best]) - Delay - waiting[best].Time);
    }

    /// <summary>
    /// What comes soon after a stroke that counted, and much too early for the next beat, may be a shaker that swings back,
    /// a stick that bounces or a neighbour's clap. It counts only when no better stroke follows.
    /// </summary>
    bool AwaitsBetter(Attack attack, ExpectedEvent expected)
    {
        const double Soon = 0.4, TooEarly = 0.1, Patience = 0.06;
        return attack.Time - lastCounted < Soon
            && attack.Time - Delay < expected.Time - TooEarly
            && endTime - Delay < expected.Time + Patience;
    }

    /// <summary>Some attack may have come first, such as a metronome's last click: a tone that was not there yet began by itself.</summary>
    double TimeOf(Attack attack, ExpectedEvent answered)
    {
        const double Apart = 0.1;
        if (answered.Tones.Length is 0 or >= ChordTones || attack.Looks < DeepLook) return attack.Time;
        double began = glances.BeganAt(answered.Tones[0]);
        return began > attack.Time + Apart ? began : attack.Time;
    }

    void Answer(int index, double late)
    {
        answers.Enqueue(new Judgement(waiting[index].Beat, true, OffsetOf(late)));
        Drop(index);
    }

    /// <param name="late">Seconds; negative when it was early.</param>
    static int OffsetOf(double late) => (int)Math.Clamp(Math.Round(late / OffsetStep), -MostOffset, MostOffset);

    /// <summary>Long notes may come late, and short ones are answered before the next game step.</summary>
    static double LateSide(ExpectedEvent e) => Math.Clamp(e.Duration - 0.13, 0.13, 1.02);

    /// <summary>An attack needs its time to be recognised, so the end of the window waits for the last look.</summary>
    void GiveUp()
    {
        for (int e = 0; e < waitingCount; e++)
        {
            double settle = Recognition == Recognition.Beat ? 0.03 : 0.13;
            if (doubts[e].IsOpen || endTime - Delay <= waiting[e].Time + LateSide(waiting[e]) + settle || AwaitsStrum(waiting[e])) continue;
            answers.Enqueue(new Judgement(waiting[e].Beat, false, NotHeard));
            Drop(e--);
        }
    }

    /// <summary>A blow came in time for this chord and has not been looked at yet.</summary>
    bool AwaitsStrum(ExpectedEvent expected)
    {
        if (Recognition == Recognition.Beat || expected.Tones.Length < ChordTones) return false;
        foreach (Attack attack in attacks.AsSpan(0, attackCount))
        {
            bool isInTime = attack.Time - Delay - expected.Time <= LateSide(expected);
            if (attack.IsSure && !attack.Used && isInTime && attack.Looks < FirstLookAt(expected)) return true;
        }
        return false;
    }

    void Drop(int index)
    {
        waitingCount--;
        Array.Copy(waiting, index + 1, waiting, index, waitingCount - index);
        Array.Copy(doubts, index + 1, doubts, index, waitingCount - index);
        waiting[waitingCount] = null;
    }
}
