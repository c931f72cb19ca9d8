using MusicEngine.Analysis;

namespace Tests.Music;

/// <summary>How a run of notes is judged: how many were heard, and after how many seconds the slowest answer came.</summary>
public sealed record JudgeTable(int Notes, int Heard, double Slowest)
{
    static float Hertz(int pitch) => (float)(440 * Math.Pow(2, (pitch - 69) / 12.0));

    /// <summary>Plays random notes, each while the last still rings, and expects them so many semitones away.</summary>
    public static JudgeTable Of(Instrument instrument, Recognition recognition, int semitonesOff, double noiseBelow = 200, int notes = 24)
    {
        var random = new Random(5);
        var (_, low, high) = PitchTable.Ranges.First(r => r.Instrument == instrument);
        int lowest = (int)Math.Round(69 + 12 * Math.Log2(low / 440)), highest = (int)Math.Round(69 + 12 * Math.Log2(high / 440));
        var times = new double[notes];
        var pitches = new int[notes];
        double time = 0.5;
        for (int i = 0; i < notes; time += 0.25 + random.NextDouble() * 0.3, i++)
        {
            times[i] = time;
            // Neighbours in time are not neighbours on the keys, so that a wrong note is not another's right one.
            do pitches[i] = random.Next(lowest, highest + 1); while (i > 0 && Math.Abs(pitches[i] - pitches[i - 1]) < 3);
        }

        var sound = new float[(int)((time + 1.5) * Analyser.Rate)];
        for (int i = 0; i < notes; i++)
        {
            var note = MadeSounds.Note(instrument, Hertz(pitches[i]), 0.6, i + 1).Samples;
            int at = (int)(times[i] * Analyser.Rate);
            for (int s = 0; s < note.Length; s++) sound[at + s] += note[s] / 2;
        }
        if (noiseBelow < 100) sound = MadeSounds.WithNoise(sound, noiseBelow, isRoom: true);

        int heard = 0, next = 0;
        double slowest = 0, now = 0;
        var ear = new Analyser { JudgesEvents = true };
        ear.Recognition = recognition;
        ear.EventJudged = judgement =>
        {
            if (!judgement.Heard) return;
            heard++;
            slowest = Math.Max(slowest, now - times[judgement.Beat]);
        };
        for (int i = 0; i + 256 <= sound.Length; i += 256)
        {
            for (; next < notes && times[next] <= now; next++)
                ear.Expect(new ExpectedEvent
                {
                    Time = times[next],
                    Duration = 0.25f,
                    Beat = next,
                    Tones = [Hertz(pitches[next] + semitonesOff)],
                });
            ear.Hear(sound.AsSpan(i, 256), now);
            now += 256.0 / Analyser.Rate;
            ear.Deliver();
        }
        return new JudgeTable(notes, heard, slowest);
    }
}
