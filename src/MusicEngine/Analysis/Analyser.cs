using System.Collections.Concurrent;

namespace MusicEngine.Analysis;

/// <summary>One look at the expected chord; the arrays hold an entry for each expected tone and are used again two seconds later.</summary>
public readonly record struct ChordReading(bool IsRight, bool IsFresh, int[] Strengths, float[] Heard);

/// <summary>
/// The ear of the program. The microphone's thread hands samples in, a thread of its own listens, and the results wait
/// until the main thread fetches them with <see cref="Deliver"/>. Without that thread, Deliver listens itself:
/// so made sound can be heard faster than it would play.
/// </summary>
public sealed class Analyser : IDisposable
{
    public const int Rate = 32000;
    const int Hop = OnsetDetector.Hop, PitchHops = 2, ChordHops = 8;
    const int Arriving = 1 << 16, Kept = 1 << 13;

    // Written by the microphone's thread only, and emptied while that rests.
    readonly float[] arriving = new float[Arriving];
    long arrived;
    double firstTime;

    readonly Lock listening = new();
    readonly float[] hop = new float[Hop];
    readonly float[] recent = new float[Kept], latest = new float[PitchDetector.LongWindow];
    long taken;

    readonly float[] played = new float[Hop], echo = new float[Hop];
    EchoCanceller canceller;
    /// <summary>From the microphone's count of samples to the loudspeakers', and how far that keeps from the newest.</summary>
    long toPlayed;
    int behindNewest = Nearest;
    /// <summary>With room for minutes of a microphone whose clock is the faster one; no device answers sooner than that.</summary>
    const int Nearest = 2 * PlayedSound.Reach + Rate / 400 - PlayedSound.Lag;
    /// <summary>The microphone's count when it began again after a pause.</summary>
    long resumed = long.MaxValue;
    /// <summary>
    /// By so many samples the echo comes later with each step, as the two clocks differ,
    /// and has come later since that distance was taken.
    /// </summary>
    double drift, drifted;
    LossFinder losses;

    readonly LevelMeter level = new();
    readonly PitchDetector pitch = new();
    readonly PitchFollower follower = new();
    readonly EventJudge judge = new();
    readonly ChordMatcher chord = new();
    readonly ChordReading[] readings = new ChordReading[32];
    readonly OnsetDetector chordOnsets = new();
    readonly ConcurrentQueue<Result> results = new();
    readonly Thread thread;
    volatile bool isOver;
    /// <summary>In this run: sounds were asked for, and there was one.</summary>
    volatile bool isAsked, hasHeard;

    enum Kind { Level, Pitch, Judgement, Chord }
    readonly record struct Result(Kind Kind, float First, float Second, Judgement Judgement, ChordReading Chord);

    public Analyser(bool withThread = false)
    {
        if (!withThread) return;
        thread = new Thread(Run) { IsBackground = true, Name = "Listening", Priority = ThreadPriority.AboveNormal };
        thread.Start();
    }

    /// <summary>Who begins to listen again does not hear the last loudness of before.</summary>
    public bool MetersLevel
    {
        get;
        set
        {
            lock (listening)
            {
                if (!value) level.Reset();
                field = value;
            }
        }
    }
    /// <summary>Nor the last pitch.</summary>
    public bool ReadsPitch
    {
        get;
        set
        {
            lock (listening)
            {
                if (!value) follower.Reset();
                field = value;
            }
        }
    }
    public bool MatchesChord { get; set; }
    public bool JudgesEvents { get; set; }

    /// <summary>The program's own sound, which is then taken out of the microphone's; null leaves it in.</summary>
    public PlayedSound OwnSound
    {
        get;
        set { lock (listening) (field, canceller, behindNewest, losses) = (value, null, Nearest, new()); }
    }

    /// <summary>Amplitude below which everything counts as silence.</summary>
    public float Gate { get; set; } = 0.004f;

    /// <summary>The loudness in the scale of the screens, every 32 ms.</summary>
    public Action<float> LevelMeasured { get; set; }
    /// <summary>Pitch in hertz (0: none) and amplitude, every 16 ms.</summary>
    public Action<float, float> PitchRead { get; set; }
    /// <summary>One answer to each expected event.</summary>
    public Action<Judgement> EventJudged { get; set; }
    /// <summary>How the sound compares with the expected chord, every 64 ms.</summary>
    public Action<ChordReading> ChordRead { get; set; }
    /// <summary>All that is heard, 256 samples at a time, for recorders. Unlike the others it is called on the listening side.</summary>
    public Action<float[]> Heard { get; set; }
    /// <summary>The same without <see cref="OwnSound"/>, and when its first sample was heard.</summary>
    public Action<float[], double> Cleaned { get; set; }

    /// <summary>
    /// Takes the next samples of the microphone and the time of the first, in seconds on the engine's clock.
    /// Only copies, so the microphone's thread may call it.
    /// </summary>
    public void Hear(ReadOnlySpan<float> samples, double time)
    {
        long at = arrived;
        Volatile.Write(ref firstTime, time - (double)at / Rate);
        foreach (float sample in samples) arriving[at++ & (Arriving - 1)] = sample;
        Volatile.Write(ref arrived, at);
    }

    /// <summary>The microphone was off and begins again. What it heard before must not pass for something new.</summary>
    public void Resume()
    {
        lock (listening)
        {
            resumed = arrived;
            follower.Reset();
            level.Reset();
            results.Clear();
            Array.Clear(arriving);
            Array.Clear(recent);
        }
    }

    /// <summary>Below it the microphone is missing or switched off: the quietest room is louder.</summary>
    public const float Silence = 1e-4f;

    /// <summary>Playing that stays below it can't be judged well.</summary>
    const float Faint = 0.03f;
    volatile float loudest;
    /// <summary>In this run, while something was listened for.</summary>
    internal float Loudest { get => loudest; set => loudest = value; }

    /// <summary>More than a room was heard in this run, and never more than faintly: the microphone is far away or turned down.</summary>
    public bool IsFaint => loudest >= Gate && loudest < Faint;

    /// <summary>The run has asked for sounds and has had none at all, not even a room's.</summary>
    public bool IsDeaf => isAsked && !hasHeard;

    public void Expect(ExpectedEvent expected)
    {
        lock (listening)
        {
            Ask();
            judge.Expect(expected);
        }
    }

    /// <summary>A sound is due from now on. Pitches are also read for who plays on the screen, so that reading them asks for none.</summary>
    public void Ask()
    {
        if (!isAsked) (isAsked, hasHeard) = (true, false);
    }

    /// <summary>No answer about the run before counts in the next.</summary>
    public void BeginRun()
    {
        isAsked = false;
        loudest = 0;
        ForgetEvents();
    }

    public Recognition Recognition
    {
        get => judge.Recognition;
        set { lock (listening) judge.Recognition = value; }
    }

    /// <summary>Seconds that lie between a moment on the screen and its sound in the microphone.</summary>
    public void SetDelay(double seconds) { lock (listening) judge.Delay = seconds; }

    /// <summary>Drops the events that are still waited for, without answers, and the answers that were not told yet.</summary>
    public void ForgetEvents()
    {
        lock (listening)
        {
            judge.Clear();
            for (int left = results.Count; left > 0 && results.TryDequeue(out var result); left--)
                if (result.Kind != Kind.Judgement) results.Enqueue(result);
        }
    }

    /// <summary>Drops the events of one beat that are still waited for, without answers.</summary>
    public void Forget(int beat) { lock (listening) judge.Forget(beat); }

    /// <param name="beside">Tones that may be played along with the chord.</param>
    public void ExpectChord(float[] tones, float[] beside = null)
    {
        lock (listening)
        {
            Ask();
            chord.Expect(tones, beside ?? []);
        }
    }

    /// <summary>Runs the callbacks of all results so far, on the caller's thread.</summary>
    public void Deliver()
    {
        if (thread == null) Listen();
        while (!isOver && results.TryDequeue(out var result))
            switch (result.Kind)
            {
                case Kind.Level: LevelMeasured?.Invoke(result.First); break;
                case Kind.Pitch: PitchRead?.Invoke(result.First, result.Second); break;
                case Kind.Judgement: EventJudged?.Invoke(result.Judgement); break;
                case Kind.Chord: ChordRead?.Invoke(result.Chord); break;
            }
    }

    void Run()
    {
        // The microphone's thread must never wait or wake anybody, so this one looks by itself.
        while (!isOver)
        {
            Listen();
            Thread.Sleep(3);
        }
    }

    void Listen()
    {
        while (Volatile.Read(ref arrived) - taken >= Hop)
            lock (listening)
            {
                if (arrived - taken > Arriving / 2) taken = arrived / Hop * Hop - Hop;
                for (int i = 0; i < Hop; i++) hop[i] = arriving[(taken + i) & (Arriving - 1)];
                hop.CopyTo(recent.AsSpan((int)(taken & (Kept - 1))));
                taken += Hop;
                Hear(Volatile.Read(ref firstTime) + (double)taken / Rate);
            }
    }

    void Hear(double end)
    {
        Heard?.Invoke(hop);
        hasHeard |= EventJudge.Loudest(hop) >= Silence;
        bool hasEcho = OwnSound is { } own && TakeOut(own);
        // What the program plays itself makes no child louder.
        float childs = hasEcho ? canceller.PlayersShare : 1;
        if (isAsked || ReadsPitch) loudest = MathF.Max(loudest, childs * EventJudge.Loudest(hop));
        Cleaned?.Invoke(hop, end - (double)Hop / Rate);
        if (MetersLevel && level.Push(hop, out float measured)) results.Enqueue(new Result(Kind.Level, measured, 0, default, default));
        if (ReadsPitch && taken / Hop % PitchHops == 0) ReadPitch();
        if (JudgesEvents) Judge(end, hasEcho ? echo : default);
        if (MatchesChord) MatchChord();
    }

    void ReadPitch()
    {
        pitch.Cleaner = canceller;
        var reading = pitch.Read(Newest(PitchDetector.LongWindow));
        bool isSilent = reading.Amplitude < Gate || canceller?.PlayersAmplitude < Gate;
        float heard = follower.Follow(isSilent ? 0 : reading.Hertz, reading.Amplitude);
        results.Enqueue(new Result(Kind.Pitch, heard, reading.Amplitude, default, default));
    }

    /// <summary>
    /// Both streams run evenly, so their distance at the start holds until one of them stumbles. Devices take and give
    /// their samples in lumps: when the loudspeakers' are missing, it is taken anew in that late moment, with a little to spare.
    /// With much to spare the echo would seem to come before it was played.
    /// </summary>
    bool TakeOut(PlayedSound own)
    {
        const double Following = 0.003, MostDrift = 0.05;
        // The loudspeakers went on while the microphone was off, so what was learnt of their echo no longer fits.
        if (taken > resumed) (resumed, canceller, losses) = (long.MaxValue, null, new());
        // Nor does it when samples were lost, as when a headset is plugged in; and what was measured of the streams since then is wrong.
        if (losses.Push(own.Written - Volatile.Read(ref arrived))) (canceller, behindNewest, drift) = (null, Nearest, 0);
        // The clocks differ after a rest as they did before. But what was wrong in a recording may have been just that.
        if (canceller is { IsLost: true }) (canceller, drift) = (null, canceller.IsForRecording ? 0 : drift);
        if (canceller == null || !own.Read(taken - Hop + toPlayed - drifted, played))
        {
            drifted = 0;
            if (canceller != null) behindNewest = Nearest + Rate / 100;
            toPlayed = own.Written - behindNewest - taken;
            if (!own.Read(taken - Hop + toPlayed - drifted, played)) return false;
            canceller = new EchoCanceller { IsForRecording = Cleaned != null };
        }
        canceller.Clean(played, hop, echo);
        drift = Math.Clamp(drift + Following * canceller.Slip, -MostDrift, MostDrift);
        drifted += drift;
        hop.CopyTo(recent.AsSpan((int)((taken - Hop) & (Kept - 1))));
        return true;
    }

    void Judge(double end, ReadOnlySpan<float> echo)
    {
        (judge.Gate, judge.Cleaner) = (Gate, echo.IsEmpty ? null : canceller);
        judge.Push(hop, end, echo, echo.IsEmpty ? default : played);
        while (judge.TryAnswer(out var judgement)) results.Enqueue(new Result(Kind.Judgement, 0, 0, judgement, default));
    }

    void MatchChord()
    {
        if (chordOnsets.Push(hop)) chord.Struck();
        if (taken / Hop % ChordHops != 0) return;
        chord.Look(Newest(ChordMatcher.Window), Gate);
        ref ChordReading reading = ref readings[taken / Hop / ChordHops % readings.Length];
        int tones = chord.Heard.Length;
        if (reading.Heard?.Length != tones) reading = new(false, false, new int[tones], new float[tones]);
        chord.Strengths.CopyTo(reading.Strengths, 0);
        chord.Heard.CopyTo(reading.Heard, 0);
        results.Enqueue(new Result(Kind.Chord, 0, 0, default, reading with { IsRight = chord.IsRight, IsFresh = chord.IsFresh }));
    }

    ReadOnlySpan<float> Newest(int length)
    {
        int from = (int)((taken - length) & (Kept - 1)), first = Math.Min(length, Kept - from);
        recent.AsSpan(from, first).CopyTo(latest);
        recent.AsSpan(0, length - first).CopyTo(latest.AsSpan(first));
        return latest.AsSpan(0, length);
    }

    public void Dispose()
    {
        isOver = true;
        if (thread != null && thread != Thread.CurrentThread) thread.Join();
    }
}
