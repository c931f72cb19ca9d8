/*
 * Measures how rightly and how quickly the analyser understands sound; all its rows are asked for
 * together by "hearing". Measure goes from made notes in several rooms to notes of the sound font,
 * which Sampled renders, then to notes judged as right or wrong, and last to the computing time,
 * which Cost finds. Shares come as fractions and are shown as percentages. Sampled spreads its
 * keys over several threads, while Cost stays on one, because it counts the bytes of its own
 * thread.
 */
using System.Diagnostics;
using MeltySynth;
using MusicEngine.Analysis;
using Tests.Music;
using Instrument = Tests.Music.Instrument;

namespace Bench;

/// <summary>How well and how fast the microphone's sound is understood.</summary>
sealed class HearingFigures : IFigures
{
    public void Measure(Table table)
    {
        if (!table.Wants("hearing")) return;
        (double, bool, string, int)[] rooms =
        [
            (200, false, "clean", 99),
            (20, false, "hiss 20 dB below", 95),
            (20, true, "rush of a room 20 dB below", 95),
            (10, false, "hiss 10 dB below", 85),
            (10, true, "rush of a room 10 dB below", 85),
        ];
        // A room tells how many dB the noise lies below the sound, whether it is that of a room,
        // its name and the goal in percent. At 200 dB the noise is too faint to matter.
        foreach (var (noise, isRoom, name, goal) in rooms)
            foreach (var (instrument, low, high) in PitchTable.Ranges)
            {
                var pitch = PitchTable.Of(instrument, low, high, 1, 1, noise, isRoom);
                table.Add($"hearing {instrument}, {name}: within 20 cents", pitch.RightShare * 100, "% of readings", $"at least {goal}");
                table.Add("  looks at the sounding note that gave a reading", pitch.GivenShare * 100, "%");
                table.Add("  octave slips", pitch.SlipShare * 100, "%", "below 1");
            }
        // Instrument number as General MIDI counts from 0, name, lowest and highest key.
        foreach (var (program, name, low, high) in new[]
        {
            (0, "piano", 40, 93),
            (24, "nylon guitar", 40, 79),
            (25, "steel guitar", 40, 79),
            (73, "flute", 60, 93),
            (22, "mouth organ", 60, 86),
            (108, "kalimba", 60, 86)
        })
            foreach (double noise in new[] { 200.0, 20 })
            {
                var pitch = Sampled(program, low, high, noise);
                table.Add(
                    $"hearing sampled {name}, {(noise > 100 ? "clean" : "hiss 20 dB below")}: within 20 cents",
                    pitch.RightShare * 100,
                    "% of readings",
                    $"at least {(noise > 100 ? 99 : 95)}");
                table.Add("  octave slips", pitch.SlipShare * 100, "%", "below 1");
            }
        foreach (var instrument in new[] { Instrument.Piano, Instrument.Guitar, Instrument.Ukulele })
        {
            const int notes = 200;
            // The third argument is the distance in semitones between what is played and what is
            // expected; 0 is the right note.
            var right = JudgeTable.Of(instrument, Recognition.Struck, 0, notes: notes);
            table.Add($"hearing {instrument}, judged: right notes heard", right.Heard * 100.0 / notes, "%");
            // Two runs of 200 notes, one semitone up and one down, so 400 in all: 10 and 6 wrongly
            // accepted give 16 * 50 / 200 = 4 %.
            table.Add(
                "  taken for right a semitone off",
                (JudgeTable.Of(instrument, Recognition.Struck, 1, notes: notes).Heard
                    + JudgeTable.Of(instrument, Recognition.Struck, -1, notes: notes).Heard) * 50.0 / notes,
                "%");
            table.Add("  slowest answer after the first sample", right.Slowest * 1000, "ms", "at most 150");
            table.Add(
                "  slowest answer to a beat without pitch",
                JudgeTable.Of(instrument, Recognition.Beat, 0, notes: notes).Slowest * 1000,
                "ms",
                "at most 60");
        }
        table.Add("hearing, all analysers for one second of sound", Cost(out long bytes), "ms", "below 20");
        table.Add("  allocated", bytes, "bytes", "0");
    }

    /// <summary>Recorded notes of the program's own instruments.</summary>
    static PitchTable Sampled(int program, int low, int high, double noise)
    {
        // Loaded before the threads start, which then only read it.
        font ??= new SoundFont(Path.Combine(Recordings.Root, "content/packaged/MIDI/default.sf2"));
        var sum = new PitchTable();
        // The upper end is exclusive, hence the 1 added to include the highest key.
        Parallel.For(low, high + 1, key =>
        {
            // A synthesiser keeps the state of what it plays, so each key has its own.
            var synthesiser = new Synthesizer(font, new SynthesizerSettings(Analyser.Rate) { EnableReverbAndChorus = false });
            synthesiser.ProcessMidiMessage(0, 0xC0, program, 0);
            synthesiser.NoteOn(0, key, 100);
            float[] left = new float[Analyser.Rate], right = new float[Analyser.Rate];
            synthesiser.Render(left, right);
            // Brings the loudest sample to about half of full scale: with a top of 0.2, a sample
            // of 0.1 becomes 0.25. The small addend prevents a division by zero in silence.
            float top = left.Max(Math.Abs) + 1e-6f;
            float[] sound = Array.ConvertAll(left, s => s / top / 2);
            // The true pitch stays the same throughout the note: key 69 is 440 Hz, key 81 is 880
            // Hz.
            var note = PitchTable.Of(
                new MadeNote(sound, _ => 440 * Math.Pow(2, (key - 69) / 12.0)),
                noise > 100 ? sound : MadeSounds.WithNoise(sound, noise, key));
            // Keys finish on different threads, and the sum is shared by them.
            lock (sum) sum.Add(note);
        });
        return sum;
    }
    /// <summary>
    /// Kept between the calls of Sampled, so that the file is read once.
    /// </summary>
    static SoundFont font;

    static double Cost(out long bytes)
    {
        var sound = MadeSounds.WithNoise(MadeSounds.Note(Instrument.Piano, 130.81, 1).Samples, 30);
        // Everything is switched on at once, so that the time is that of the fullest load.
        var ear = new Analyser { JudgesEvents = true, MatchesChord = true, MetersLevel = true, ReadsPitch = true };
        ear.ExpectChord([261.63f, 329.63f, 392f]);
        double best = double.MaxValue;
        bytes = 0;
        for (int round = 0; round < 100; round++)
        {
            long start = Stopwatch.GetTimestamp(), allocated = GC.GetAllocatedBytesForCurrentThread();
            for (int i = 0; i + 320 <= sound.Length; i += 320)
            {
                // Each round plays the same sound one second later, so time goes on for the ear
                // instead of jumping back.
                ear.Hear(sound.AsSpan(i, 320), round + i / (double)Analyser.Rate);
                ear.Deliver();
            }
            // The fastest round counts, as the least disturbed one. The bytes are those of the
            // last round, when first-time allocations are over.
            best = Math.Min(best, Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            bytes = GC.GetAllocatedBytesForCurrentThread() - allocated;
        }
        return best;
    }
}
