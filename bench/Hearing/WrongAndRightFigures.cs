/*
 * Plays chords, notes, claps and speech through a simulated room and counts how much of it the
 * recognisers accept. Measure picks the groups that the table wants, loads the sounds before the
 * first of them and runs them. The groups hand Row a function that makes one trial from a Room and
 * a Random and returns a finite number for each success and NaN for each failure; Row runs it
 * clean and in noise, and Wait turns the clean numbers into a time to answer. Trials run in
 * parallel and read the shared banks and speech, so these fields must not change meanwhile.
 */
using MeltySynth;
using MusicEngine.Analysis;
using Tests.Music;

namespace Bench;

/// <summary>
/// How often right and wrong playing is accepted, on recorded instruments in a made room. CLIPS=FOLDER in the environment
/// takes other recordings, laid out like those in Clips; a font.sf2 there stands in for the program's sound font.
/// </summary>
sealed partial class WrongAndRightFigures : IFigures
{
    const string Title = "wrong and right: ";
    const int Rate = Analyser.Rate, Trials = 200;
    /// <summary>When the chord of a trial begins; another one sounds before it.</summary>
    const double Start = 0.9;

    /// <summary>
    /// The keys of the open strings from low to high; a shape has one character for each of them,
    /// in the same order.
    /// </summary>
    static readonly int[] strings = [40, 45, 50, 55, 59, 64];
    /// <summary>
    /// Each chord is paired with one easily taken for it: 022100 and 022000 differ by one semitone
    /// on one string.
    /// </summary>
    static readonly (string Asked, string Near)[] shapes =
    [
        ("x32010", "x02210"), ("x02210", "x32010"), ("022100", "022000"), ("022000", "022100"), ("320003", "320001"),
        ("320001", "320003"), ("xx0232", "xx0231"), ("x02220", "x02210"), ("320003", "022000"), ("xx3211", "xx0231"),
    ];
    /// <summary>
    /// The near chord may also be the asked one with a key added, as 65 on top of 55, 59 and 62.
    /// </summary>
    static readonly (int[] Asked, int[] Near)[] pianoChords =
    [
        ([60, 64, 67], [60, 64, 69]), ([57, 60, 64], [55, 60, 64]), ([52, 56, 59], [52, 55, 59]), ([55, 59, 62], [55, 59, 62, 65]),
        ([62, 65, 69], [62, 66, 69]), ([48, 60, 64, 67], [45, 60, 64, 69]), ([55, 59, 62, 65], [55, 59, 62, 67]),
    ];
    static readonly int[] bellKeys = [72, 74, 76, 77, 79, 81, 83, 84];

    Table table;
    NoteBank guitar, piano, bars, claps;
    (string Name, NoteBank Bank)[] guitars;
    float[] speech;

    public void Measure(Table table)
    {
        this.table = table;
        (string Name, Action Run)[] groups = [("chords", Chords), ("notes", Notes), ("beats", Beats), ("pitch", Pitch), ("echo", Echo)];
        // The filter sees only the names of the groups, so a wanted group adds all its rows.
        foreach (var group in groups.Where(group => table.Wants(Title + group.Name)))
        {
            // Load sets speech last, so a value there means that the banks are ready too.
            if (speech == null) Load();
            group.Run();
        }
    }

    void Load()
    {
        string root = Recordings.Root, clips = Environment.GetEnvironmentVariable("CLIPS") ?? root + "/bench/Hearing/Clips";
        SoundFont font = new(File.Exists(clips + "/font.sf2") ? clips + "/font.sf2" : root + "/content/packaged/MIDI/default.sf2");
        guitar = NoteBank.Of(clips + "/guitar", font, 25);
        guitars =
        [
            ("steel guitar", guitar),
            ("nylon guitar", NoteBank.Of(clips + "/guitar-nylon", font, 24)),
            ("electric guitar", NoteBank.Of(clips + "/guitar-electric", font, 27)),
        ];
        piano = NoteBank.Of(clips + "/piano", font, 0);
        bars = NoteBank.Of(clips + "/glockenspiel", font, 9);
        claps = NoteBank.Of(clips + "/claps", font, 0, channel: 9);
        speech = Recordings.Samples(clips + "/speech.mp3");
    }

    /// <summary>
    /// Each trial has its own Room and Random, as a Random must not be shared between threads. The
    /// seed depends only on the trial's number, so clean and noisy runs, and rows that draw alike,
    /// get the same playing. The results of different trials may come in any order, so callers may
    /// only count or sort them.
    /// </summary>
    static double[] Run(bool isNoisy, int trials, Func<Room, Random, IEnumerable<double>> trial) =>
        [.. Enumerable.Range(1, trials).AsParallel().SelectMany(seed => trial(new Room(isNoisy), new Random(seed * 7919)))];

    /// <summary>The share of the trials' events that were accepted, clean and in noise. Gives the clean waits for the answers.</summary>
    double[] Row(string name, string goal, int trials, Func<Room, Random, IEnumerable<double>> trial)
    {
        // NaN stands for an event that was not accepted: 197 finite waits of 200 give 98.5.
        static double Share(double[] waits) => Math.Round(100.0 * waits.Count(double.IsFinite) / waits.Length, 1);
        double[] clean = Run(false, trials, trial);
        table.Add(name, Share(clean), FormattableString.Invariant($"% / {Share(Run(true, trials, trial))} in noise"), goal);
        return clean;
    }

    /// <summary>
    /// Only accepted events count here; the missed ones already lower the share in the row above.
    /// Of 200 answers, sorted, it takes the one at index 190. At least one wait must be finite, as
    /// there is no element to read otherwise.
    /// </summary>
    void Wait(double[] waits, int goal)
    {
        double[] answered = [.. waits.Where(double.IsFinite).Order()];
        table.Add("  19 of 20 are answered within", Math.Round(answered[answered.Length * 19 / 20] * 1000), "ms", $"at most {goal}");
    }

    // Chords

    static int[] Keys(string shape) => [.. shape.Index().Where(s => s.Item != 'x').Select(s => strings[s.Index] + s.Item - '0')];

    void Chords()
    {
        const string Right = "at least 98 / 92", Near = "at most 5 / 10", OneOff = "at most 15 / 20";
        foreach (var (name, bank) in guitars)
        {
            // The last argument chooses what is really played; the recogniser is told the asked
            // chord whatever is chosen.
            Wait(Row($"the right chord by the judge, {name}", Right, Trials, OnGuitar(bank, Judged, (asked, _, _) => asked)), 250);
            Row("  a near chord", Near, Trials, OnGuitar(bank, Judged, (_, near, _) => near));
            Row("  one string a semitone off", OneOff, Trials, OnGuitar(bank, Judged, WithOneOff));
            Row("  the bass string alone", "at most 2 / 5", Trials, OnGuitar(bank, Judged, (asked, _, _) => asked[..1]));
            Row($"the right chord by the chord matcher, {name}", Right, Trials, OnGuitar(bank, Matched, (asked, _, _) => asked));
            Row("  a near chord", Near, Trials, OnGuitar(bank, Matched, (_, near, _) => near));
            Row("  one string a semitone off", OneOff, Trials, OnGuitar(bank, Matched, WithOneOff));
        }
        Wait(Row("the right chord by the judge, piano", Right, Trials, OnPiano(isRight: true)), 250);
        Row("  a near chord", Near, Trials, OnPiano(isRight: false));
    }

    static int[] WithOneOff(int[] asked, int[] near, Random random)
    {
        // The second draw, 0 or 1, becomes -1 or 1, so the chosen string is a semitone flat or
        // sharp, never right.
        int wrong = random.Next(asked.Length), off = random.Next(2) * 2 - 1;
        return [.. asked.Select((key, i) => i == wrong ? key + off : key)];
    }

    static Func<Room, Random, double[]> OnGuitar(
        NoteBank guitar, Func<float[], int[], double> hear, Func<int[], int[], Random, int[]> choose) => (room, random) =>
    {
        var (asked, near) = shapes[random.Next(shapes.Length)];
        // Every third guitar is flat or sharp throughout.
        double tuning = random.Next(3) == 0 ? random.NextDouble() * 0.6 - 0.35 : 0;
        float[] sound = new float[Rate * 7 / 4];
        // Compared by shape and not by index, since 320003 is asked twice in the table and would
        // otherwise come before itself.
        int[] before = Keys(shapes.Where(other => other.Asked != asked).OrderBy(_ => random.Next()).First().Asked);
        // The earlier chord ends 60 ms before the judged one begins, as when the hand changes its
        // grip.
        Strike(guitar, sound, 0.2, Start - 0.06, before, 0.01, tuning, random);
        int[] played = choose(Keys(asked), Keys(near), random);
        // One strum in four goes from the high strings to the low ones.
        if (random.Next(4) == 0) played = [.. played.Reverse()];
        // The end at 2 s lies beyond the 1.75 s of sound, so the chord is not damped within the
        // trial. Six strings at the widest spacing of 30 ms take 150 ms.
        Strike(guitar, sound, Start, 2, played, 0.01 + 0.02 * random.NextDouble(), tuning, random);
        return [hear(room.Carry(sound, random), Keys(asked))];
    };

    Func<Room, Random, double[]> OnPiano(bool isRight) => (room, random) =>
    {
        int index = random.Next(pianoChords.Length), shift = random.Next(-3, 6);
        int[] Moved(int[] keys) => [.. keys.Select(key => key + shift)];
        var (asked, near) = pianoChords[index];
        float[] sound = new float[Rate * 7 / 4];
        // Two places further in the table is always another chord, and it is moved by the same
        // shift. It sounds right up to Start, without the guitar's gap.
        Strike(piano, sound, 0.2, Start, Moved(pianoChords[(index + 2) % pianoChords.Length].Asked), 0.005, 0, random);
        Strike(piano, sound, Start, 2, Moved(isRight ? asked : near), 0.012 * random.NextDouble(), 0, random);
        return [Judged(room.Carry(sound, random), Moved(asked))];
    };

    /// <summary>
    /// Keys start one after another but end together at until, which is a time and not a length.
    /// Each is up to 0.08 semitones out of tune, on top of the common tuning.
    /// </summary>
    static void Strike(NoteBank bank, float[] sound, double at, double until, int[] keys, double apart, double tuning, Random random)
    {
        foreach (int key in keys)
        {
            bank.Play(sound, at, key + tuning + (random.NextDouble() - 0.5) * 0.16, 0.5 + 0.5 * random.NextDouble(), until - at);
            at += apart;
        }
    }

    static float[] Tones(int[] keys) => [.. keys.Select(key => Room.Hertz(key))];

    static double Judged(float[] sound, int[] asked) =>
        Room.Judge(sound, Recognition.Struck, [new() { Time = Start, Duration = 0.6f, Tones = Tones(asked) }])[0];

    static double Matched(float[] sound, int[] asked)
    {
        double now = 0, wait = double.NaN;
        Analyser ear = new() { MatchesChord = true };
        // Keeps the first reading that is both right and fresh; the later ones leave the wait as
        // it is. It stays NaN when none comes.
        ear.ChordRead = reading => wait = double.IsNaN(wait) && reading.IsRight && reading.IsFresh ? now - Start : wait;
        Room.Listen(ear, sound, end =>
        {
            // The chord is announced once, as the time passes 0.8 s. On the guitar the earlier
            // chord still sounds then, so it can be mistaken for the asked one.
            if (now < Start - 0.1 && end >= Start - 0.1) ear.ExpectChord(Tones(asked));
            now = end;
        });
        return wait;
    }

    // Single notes

    void Notes()
    {
        const string Right = "at least 99 / 96", Wrong = "at most 3 / 10";
        foreach (var (name, bank, low) in new[] { ("piano", piano, 57), ("guitar", guitar, 52) })
        {
            int[] keys = [.. Enumerable.Range(low, 22)];
            Wait(Row($"right notes of a melody that rings on, {name}", Right, 40, Melody(bank, keys, Recognition.Struck, 0)), 150);
            Row("  a note an octave too low", Wrong, 40, Melody(bank, keys, Recognition.Struck, -12));
            Row("  a note a semitone too high", Wrong, 40, Melody(bank, keys, Recognition.Struck, 1));
        }
        foreach (var (name, bank) in new[] { ("bars", bars), ("piano", piano) })
        {
            Row($"right notes in bell mode, {name}", Right, 40, Melody(bank, bellKeys, Recognition.Sounding, 0));
            Row("  a fifth too low", Wrong, 40, Melody(bank, bellKeys, Recognition.Sounding, -7));
            Row("  a fifth too high", Wrong, 40, Melody(bank, bellKeys, Recognition.Sounding, 7));
            Row("  a note left out", Wrong, 40, Melody(bank, bellKeys, Recognition.Sounding, null));
        }
        Row("high speech as notes, nobody playing", "at most 6", 16, Talk);
    }

    /// <summary>Every second note is so many semitones off, or left out, and only those count. Without a fault all do.</summary>
    static Func<Room, Random, IEnumerable<double>> Melody(NoteBank bank, int[] keys, Recognition recognition, int? off) => (room, random) =>
    {
        List<ExpectedEvent> events = [];
        List<(double At, int Key)> played = [];
        int place = random.Next(keys.Length);
        // Twelve notes of at most 0.55 s put the last start at 6.65 s or earlier; ringing for a
        // second, it still ends within the 8 s of sound.
        for (double at = 0.6; events.Count < 12; at += events[^1].Duration)
        {
            place = Math.Clamp(place + random.Next(-3, 4), 0, keys.Length - 1);
            // A null fault fails the pattern, so the note is not played while its event stays
            // expected.
            if ((events.Count % 2 == 1 ? off : 0) is int fault) played.Add((at, keys[place] + fault));
            events.Add(new() { Time = at, Duration = 0.35f + 0.2f * random.NextSingle(), Tones = [Room.Hertz(keys[place])] });
        }
        float[] sound = new float[8 * Rate];
        // One detuning for each key and trial, up to 0.15 semitones, so that a repeated key sounds
        // like the same string.
        double[] detuned = [.. Enumerable.Range(0, 128).Select(_ => (random.NextDouble() - 0.5) * 0.3)];
        foreach (var (at, key) in played)
        {
            // A note rings for a second, or until its own string is struck again.
            double until = played.Where(next => next.Key == key && next.At > at).Select(next => next.At).Append(at + 1).Min();
            bank.Play(sound, at, key + detuned[key], 0.6 + 0.6 * random.NextDouble(), until - at);
        }
        // The filter relies on one wait for each event, in the order of the events. With a fault
        // the even notes are played right but not counted, leaving 6 of 12.
        return Room.Judge(room.Carry(sound, random), recognition, events).Where((_, i) => off == 0 || i % 2 == 1);
    };

    IEnumerable<double> Talk(Room room, Random random)
    {
        double faster = 1.05 + 0.3 * random.NextDouble();
        // Stepping through the samples faster than they were recorded makes the speech shorter and
        // higher, by 5 to 35 percent. Stopping short of the last sample keeps the index within the
        // array.
        float[] sound = [.. Enumerable.Range(0, (int)((speech.Length - 1) / faster)).Select(i => speech[(int)(i * faster)] / 2)];
        ExpectedEvent[] events =
        [
            .. Enumerable.Range(1, 2 * sound.Length / Rate - 3)
                .Select(beat => new ExpectedEvent { Time = beat * 0.5, Duration = 0.5f, Tones = [Room.Hertz(random.Next(60, 73))] }),
        ];
        return Room.Judge(room.Carry(sound, random), Recognition.Struck, events);
    }

    // Beats

    static ExpectedEvent[] BeatsAt(IEnumerable<double> times) =>
        [.. times.Select(time => new ExpectedEvent { Time = time, Duration = 0.4f })];

    void Beats()
    {
        const int Clap = 39;
        // Sixteen beats from 0.8 s to 6.8 s.
        double[] times = [.. Enumerable.Range(2, 16).Select(beat => beat * 0.4)];
        float[] Clapped(Room room, Random random)
        {
            float[] sound = new float[8 * Rate];
            foreach (double at in times) claps.Play(sound, at, Clap + (random.NextDouble() - 0.5) * 0.9, 0.3 + random.NextDouble(), 1);
            return room.Carry(sound, random);
        }

        Wait(
            Row("claps as beats", "at least 98 / 96", 20, (room, random) =>
                Room.Judge(Clapped(room, random), Recognition.Beat, BeatsAt(times))),
            60);
        Row("  steady noise at -40 dBFS, nobody playing", "0", 20, (_, random) =>
        {
            // An amplitude of 0.01 is -40 dBFS. The room is not used, so both shares of this row
            // come out the same.
            float[] noise = MadeSounds.Noise(8 * Rate, 0.01, random.Next(), isRoom: random.Next(3) > 0);
            return Room.Judge(noise, Recognition.Beat, BeatsAt(times));
        });
        // The F-measure is the share of hits when each hit counts twice, and each miss and each false alarm once.
        Row("claps found (F-measure, 50 ms)", "at least 98 / 96", 20, (room, random) =>
        {
            float[] sound = Clapped(room, random);
            OnsetDetector detector = new();
            double[] found =
            [
                .. Enumerable.Range(0, sound.Length / OnsetDetector.Hop)
                    .Where(step => detector.Push(sound.AsSpan(step * OnsetDetector.Hop, OnsetDetector.Hop)))
                    .Select(step => (step + 1.0) * OnsetDetector.Hop / Rate)
                    .Where(time => time > 0.3),
            ];
            int hits = times.Count(time => found.Any(onset => Math.Abs(onset - time) <= 0.05));
            // The zeros are no waits, only marks for success that Row can count. With 16 claps, 17
            // onsets and 15 hits, 30 of 33 are finite, or 90.9 percent. Beats lie 0.4 s apart, so
            // one onset cannot hit two of them.
            return Enumerable.Range(0, times.Length + found.Length).Select(i => i < 2 * hits ? 0 : double.NaN);
        });
    }

    // Pitch

    void Pitch()
    {
        Row("readings of a glockenspiel within 50 cents", "at least 97 / 95", 60, (room, random) =>
        {
            int key = random.Next(72, 96);
            float[] sound = new float[Rate * 3 / 4];
            bars.Play(sound, 0.1, key, 1, 1);
            // Readings without a pitch are left out and do not count as wrong. Fifty cents are 50
            // / 1200 of an octave, half the way to the next key.
            return Read(room.Carry(sound, random))
                .Where(reading => reading.Time > 0.2 && reading.Hertz > 0)
                .Select(reading => Math.Abs(Math.Log2(reading.Hertz / Room.Hertz(key))) < 50 / 1200.0 ? 0 : double.NaN);
        });
        table.Add("a sung pitch that glides lags behind the voice", Lag(), "ms", "at most 45");
    }

    static List<(double Time, float Hertz)> Read(float[] sound)
    {
        List<(double, float)> readings = [];
        double now = 0;
        // A reading gets the time that Listen reported last, so times are only as fine as its
        // steps.
        Room.Listen(new Analyser { ReadsPitch = true, PitchRead = (hertz, _) => readings.Add((now, hertz)) }, sound, end => now = end);
        return readings;
    }

    /// <summary>The delay at which the readings lie nearest to a voice that slides up and down a fourth.</summary>
    static int Lag()
    {
        static double PitchAt(double time) => 64 + 2.5 * Math.Sin(2 * Math.PI * 0.6 * time);
        float[] sound = new float[5 * Rate];
        double phase = 0;
        for (int i = 0; i < sound.Length; i++)
        {
            // The phase is summed up from the changing frequency, so the wave has no jumps;
            // frequency times time would give a wrong pitch during the glide.
            phase += 2 * Math.PI * Room.Hertz(PitchAt((double)i / Rate)) / Rate;
            sound[i] = (float)(0.2 * Math.Sin(phase) + 0.1 * Math.Sin(2 * phase) + 0.06 * Math.Sin(3 * phase));
        }
        var readings = Read(sound).FindAll(reading => reading.Time > 0.5 && reading.Hertz > 0);
        // Tries whole delays from 0 to 199 ms and sums the distances in octaves. For a delay of 30
        // ms, a reading at 2 s is compared with the voice at 1.97 s.
        return Enumerable.Range(0, 200).MinBy(lag =>
            readings.Sum(reading => Math.Abs(Math.Log2(reading.Hertz / Room.Hertz(PitchAt(reading.Time - lag / 1000.0))))));
    }
}
