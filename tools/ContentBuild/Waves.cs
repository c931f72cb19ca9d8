/*
 * Makes and finishes sound as arrays of mono samples at SoundRecipe.Rate. Add sends each pitch of
 * a chord to the tone, noise or pluck generator, which adds to what is already in the target and
 * stops at its end. The other methods work on finished samples: they mix, add echo, level, loop,
 * fade, and pack them as WAV. Most change the given array in place; Close and ToWav return a new
 * one.
 */
using MusicEngine.Analysis;

namespace ContentBuild;

/// <summary>Simple synthesis for effects that no instrument makes.</summary>
static class Waves
{
    public static bool IsWave(string voice) => voice is "sine" or "triangle" or "square" or "noise" or "pluck";

    /// <summary>
    /// When until is shorter than from, its last pitch serves for the remaining voices. A pluck
    /// does not glide and ignores until.
    /// </summary>
    public static void Add(float[] to, string wave, float[] from, float[] until, int start, int length, float volume)
    {
        for (int v = 0; v < from.Length; v++)
        {
            if (wave == "noise") AddNoise(to, from[v], until[Math.Min(v, until.Length - 1)], start, length, volume);
            else if (wave == "pluck") AddPluck(to, from[v], start, length, volume);
            else AddTone(to, wave, from[v], until[Math.Min(v, until.Length - 1)], start, length, volume);
        }
    }

    public static void Mix(float[] to, float[] sound, int start, float volume)
    {
        // What runs past the end of the target is dropped; start must not be negative.
        for (int i = 0; i < sound.Length && start + i < to.Length; i++) to[start + i] += sound[i] * volume;
    }

    /// <summary>
    /// MIDI pitch 69 is 440 Hz and twelve steps double it, so 57 gives 220. Fractions are allowed.
    /// </summary>
    public static double Hertz(double pitch) => 440 * Math.Pow(2, (pitch - 69) / 12);

    /// <summary>Soft in, and out over the last third.</summary>
    static double Shape(int i, int length)
    {
        // The attack takes 6 ms. The end falls over the last 35 percent and is squared: of 1000
        // samples, number 650 is still full and number 825 is at a quarter.
        double attack = Math.Min(1, i / (0.006 * SoundRecipe.Rate)), end = Math.Min(1, (length - i) / (length * 0.35));
        return attack * end * end;
    }

    static void AddTone(float[] to, string wave, float from, float until, int start, int length, float volume)
    {
        double phase = 0;
        for (int i = 0; i < length && start + i < to.Length; i++)
        {
            // The phase is summed step by step, because the pitch may glide; a phase worked out
            // from time and the current pitch would jump. The glide is even in semitones, not in
            // hertz.
            phase += Hertz(from + (until - from) * i / (double)length) / SoundRecipe.Rate;
            double p = phase - Math.Floor(phase);
            double value = wave switch
            {
                "sine" => Math.Sin(2 * Math.PI * p),
                "triangle" => 1 - 4 * Math.Abs(p - 0.5),
                _ => p < 0.5 ? 0.5 : -0.5,
            };
            to[start + i] += (float)(value * Shape(i, length) * volume);
        }
    }

    /// <summary>Noise around a gliding pitch: swishes, pops and steps.</summary>
    static void AddNoise(float[] to, float from, float until, int start, int length, float volume)
    {
        // A fixed seed gives the same noise in every build.
        var random = new Random(7);
        double low = 0, band = 0;
        for (int i = 0; i < length && start + i < to.Length; i++)
        {
            // A resonant filter whose centre follows the pitch: low and band carry over from
            // sample to sample, and 0.5 * band damps the ringing. The factor is capped at 1 for
            // high pitches.
            double f = Math.Min(1, 2 * Math.Sin(Math.PI * Hertz(from + (until - from) * i / (double)length) / SoundRecipe.Rate));
            low += f * band;
            band += f * (random.NextDouble() * 2 - 1 - low - 0.5 * band);
            to[start + i] += (float)(band * Shape(i, length) * volume);
        }
    }

    static void AddPluck(float[] to, float pitch, int start, int length, float volume)
    {
        var random = new Random(7);
        // One period of the pitch, filled with noise and played round and round. The pitch must
        // stay below the sample rate, so that the wire has at least one cell.
        float[] wire = new float[(int)(SoundRecipe.Rate / Hertz(pitch))];
        for (int i = 0; i < wire.Length; i++) wire[i] = (float)(random.NextDouble() * 2 - 1);
        for (int i = 0, at = 0; i < length && start + i < to.Length; i++, at = (at + 1) % wire.Length)
        {
            to[start + i] += wire[at] * volume * Math.Min(1, (length - i) / 800f);
            // The mean of two neighbours times 0.996: each round is duller and a little quieter,
            // as on a plucked string.
            wire[at] = (wire[at] + wire[(at + 1) % wire.Length]) * 0.498f;
        }
    }

    /// <summary>Four short echoes, so that nothing sounds cut out of paper.</summary>
    public static void AddRoom(float[] samples, float amount)
    {
        ReadOnlySpan<int> delays = [1116, 1617, 2351, 3203];
        // Each echo line reads the untouched sound, not the samples that earlier lines have
        // already changed.
        float[] dry = (float[])samples.Clone();
        foreach (int delay in delays)
        {
            float[] line = new float[samples.Length];
            for (int i = delay; i < samples.Length; i++)
            {
                // A single click comes back after one delay at full line level, after two at 0.6,
                // after three at 0.36. The array does not grow, so echoes past its end are lost.
                line[i] = dry[i - delay] + line[i - delay] * 0.6f;
                samples[i] += line[i] * amount * 0.25f;
            }
        }
    }

    /// <summary>A peak above this would be bent by the mixer, even alone.</summary>
    const float HighestPeak = 0.8f;

    /// <summary>To a loudness as the ear has it, if the peaks allow it.</summary>
    public static void Level(float[] samples, float decibel) => Amplify(samples, decibel, Loudness.Of(samples));

    /// <summary>To an even power over the part that sounds, so that short syllables are no louder than long ones.</summary>
    public static void LevelSyllable(float[] samples, float decibel)
    {
        float peak = samples.Max(MathF.Abs);
        // Samples under 2 percent of the peak count as silence. DefaultIfEmpty gives Average one
        // zero when all is silent, and 1e-12 keeps the logarithm finite.
        var heard = samples.Where(s => MathF.Abs(s) > peak * 0.02f).DefaultIfEmpty();
        Amplify(samples, decibel, 10 * Math.Log10(heard.Average(s => (double)s * s) + 1e-12));
    }

    static void Amplify(float[] samples, double to, double from)
    {
        float peak = samples.Max(MathF.Abs);
        if (peak == 0) return;
        // From -26 to -20 dB asks for a gain of about 2; with a peak of 0.5 the limit is 0.8 /
        // 0.5, so the gain is 1.6.
        float gain = (float)Math.Min(Math.Pow(10, (to - from) / 20), HighestPeak / peak);
        for (int i = 0; i < samples.Length; i++) samples[i] *= gain;
    }

    /// <summary>Makes a loop of so many samples: what rings on after its end sounds over its beginning.</summary>
    public static float[] Close(float[] samples, int length)
    {
        float[] loop = new float[length];
        // In a loop of 1000, sample 1200 is added to sample 200.
        for (int i = 0; i < samples.Length; i++) loop[i % length] += samples[i];
        return loop;
    }

    public static void Fade(float[] samples, int length)
    {
        length = Math.Min(length, samples.Length);
        // Counted from the end: the last sample becomes 0. With length 4 the last four are
        // multiplied by 0.75, 0.5, 0.25 and 0.
        for (int i = 0; i < length; i++) samples[^(i + 1)] *= i / (float)length;
    }

    /// <summary>A WAV file: the loose sounds beside the program.</summary>
    public static byte[] ToWav(float[] samples, int rate = SoundRecipe.Rate)
    {
        var stream = new MemoryStream();
        using var to = new BinaryWriter(stream);
        // The header has 44 bytes, and the size field leaves out the first 8, hence 36 plus the
        // data. 16 is the length of the format block.
        to.Write("RIFF"u8); to.Write(36 + samples.Length * 2); to.Write("WAVEfmt "u8); to.Write(16);
        // PCM, one channel, rate, bytes per second, bytes per sample, bits per sample.
        to.Write((short)1); to.Write((short)1); to.Write(rate); to.Write(rate * 2); to.Write((short)2); to.Write((short)16);
        to.Write("data"u8); to.Write(samples.Length * 2);
        // Clamped first, as a louder sample would not fit into a short.
        foreach (float s in samples) to.Write((short)(Math.Clamp(s, -1, 1) * short.MaxValue));
        return stream.ToArray();
    }
}
