using MusicEngine.Analysis;

namespace Tests.Music;

/// <summary>How well pitch is read over a set of made notes.</summary>
public sealed class PitchTable
{
    public int Sounding, Given, Right, OctaveSlips;
    public double GivenShare => (double)Given / Sounding;
    public double RightShare => Given == 0 ? 0 : (double)Right / Given;
    public double SlipShare => Given == 0 ? 0 : (double)OctaveSlips / Given;

    public void Add(PitchTable other)
    {
        Sounding += other.Sounding; Given += other.Given; Right += other.Right; OctaveSlips += other.OctaveSlips;
    }

    public override string ToString() => $"given {GivenShare:P1}, of these right {RightShare:P1}, octave slips {SlipShare:P2}";

    /// <summary>Notes of an instrument from low to high, some semitones apart; noise lies so many decibels below each.</summary>
    public static PitchTable Of(Instrument instrument, double low, double high, int apart, double seconds, double noiseBelow, bool isRoom)
    {
        var sum = new PitchTable();
        int steps = (int)Math.Round(12 * Math.Log2(high / low));
        Parallel.For(0, steps / apart + 1, i =>
        {
            var note = MadeSounds.Note(instrument, low * Math.Pow(2, i * apart / 12.0), seconds, i + 1);
            var heard = noiseBelow > 100 ? note.Samples : MadeSounds.WithNoise(note.Samples, noiseBelow, i + 1, isRoom);
            var table = Of(note, heard);
            lock (sum) sum.Add(table);
        });
        return sum;
    }

    /// <summary>
    /// Reads a note every 16 ms, from 80 ms after its start, and compares with the pitch that it had in the middle of each look.
    /// </summary>
    public static PitchTable Of(MadeNote note, float[] heard, double from = 0.08)
    {
        var table = new PitchTable();
        var detector = new PitchDetector();
        for (int end = (int)(from * MadeSounds.Rate); end <= heard.Length - 320; end += 512)
        {
            if (end < PitchDetector.Window) continue;
            if (MadeSounds.Rms(note.Samples.AsSpan(end - PitchDetector.Window, PitchDetector.Window)) < 0.004) continue;
            table.Sounding++;
            float hertz = detector.Read(heard.AsSpan(Math.Max(0, end - PitchDetector.LongWindow)..end)).Hertz;
            if (hertz == 0) continue;
            table.Given++;
            double cents = 1200 * Math.Log2(hertz / note.PitchAt((end - PitchDetector.Window / 2.0) / MadeSounds.Rate));
            if (Math.Abs(cents) <= 20) table.Right++;
            else if (Math.Abs(cents) > 600) table.OctaveSlips++;
        }
        return table;
    }

    public static readonly (Instrument Instrument, double Low, double High)[] Ranges =
        [(Instrument.Piano, 82.41, 1760), (Instrument.Guitar, 82.41, 1174.7),
            (Instrument.Ukulele, 261.63, 1046.5), (Instrument.Voice, 110, 1046.5)];
}
