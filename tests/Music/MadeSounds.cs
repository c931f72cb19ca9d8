/*
 * Builds repeatable test sounds whose true pitch is known at each moment. Note picks a synthesizer
 * by instrument: Struck and Plucked sum decaying partials with AddPartial, add a burst with
 * AddKnock and end in Finish, while Sung makes its samples in one loop before the same Finish.
 * Each synthesizer draws from one seeded Random, so the same arguments give the same samples, and
 * a changed order of draws changes the sound. The returned PitchAt must follow the same curve as
 * the samples, because readers of pitch are judged against it. Noise and WithNoise add a
 * disturbance measured by Rms.
 */
namespace Tests.Music;

public enum Instrument { Piano, Guitar, Ukulele, Voice }

/// <summary>A made sound and the pitch that it truly has at each second.</summary>
public sealed record MadeNote(float[] Samples, Func<double, double> PitchAt);

/// <summary>Sounds with the habits of real instruments: stretched partials, noisy attacks, fading, vibrato.</summary>
public static class MadeSounds
{
    /// <summary>
    /// Samples per second. Phase steps, decay factors and array lengths are all derived from it,
    /// and partials must stay below half of it, 16000 Hz, or they fold back as false tones.
    /// </summary>
    public const int Rate = 32000;

    /// <summary>
    /// The last arm takes Voice and also any undefined value. For a voice the seed chooses the
    /// vowel too, so it must not be negative there.
    /// </summary>
    public static MadeNote Note(Instrument instrument, double hz, double seconds, int seed = 1) => instrument switch
    {
        Instrument.Piano => Struck(hz, seconds, seed),
        Instrument.Guitar => Plucked(hz, seconds, seed, stretch: 6e-5, brightness: 0.75, ring: 3.5, thump: 105),
        Instrument.Ukulele => Plucked(hz, seconds, seed, stretch: 3e-5, brightness: 1.3, ring: 1.2, thump: 230),
        _ => Sung(hz, seconds, seed),
    };

    static MadeNote Struck(double hz, double seconds, int seed)
    {
        var random = new Random(seed);
        var sound = new float[(int)(seconds * Rate)];
        // Stiffness grows with pitch but is held at 1.2e-4 up to 110 Hz; at 220 Hz it is 1.2e-4 *
        // 2^1.2, about 2.8e-4.
        double stretch = 1.2e-4 * Math.Pow(Math.Max(hz, 110) / 110, 1.2);
        // Divides out the stretch of partial 1, so that the lowest partial lies exactly at hz and
        // the constant PitchAt is true.
        double first = hz / Math.Sqrt(1 + stretch);
        for (int k = 1; k <= 30; k++)
        {
            double partial = first * k * Math.Sqrt(1 + stretch * k * k);
            // Partials rise with k, so the first one above 14400 Hz ends the series.
            if (partial > Rate * 0.45) break;
            double soundboard = partial * partial / (partial * partial + 110 * 110);
            double strength = soundboard * Math.Abs(Math.Sin(Math.PI * k / 8.3)) / Math.Pow(k, 0.9 + hz / 1500);
            // Seconds until a partial has sunk to a tenth. At 220 Hz the first gets 5 / 1.25 = 4
            // s; higher notes and higher partials die sooner.
            double ring = 5 * Math.Pow(220 / hz, 0.6) / (1 + 0.25 * k);
            // Two strings of a key are never quite in tune.
            AddPartial(sound, partial, strength * 0.6, ring, random);
            // The second string is about half a cent higher and rings 2.5 times longer, so the
            // pair beats slowly and the tail is mostly this string.
            AddPartial(sound, partial * 1.0003, strength * 0.4, ring * 2.5, random);
        }
        AddKnock(sound, 0.1, 0.012, 900, random);
        return new MadeNote(Finish(sound, 0.002), _ => hz);
    }

    static MadeNote Plucked(double hz, double seconds, int seed, double stretch, double brightness, double ring, double thump)
    {
        var random = new Random(seed);
        var sound = new float[(int)(seconds * Rate)];
        // Where the string is plucked, as a share of its length from 0.12 to 0.27. Partials for
        // which k * place is near a whole number nearly vanish: at 0.25, every fourth.
        double place = 0.12 + 0.15 * random.NextDouble();
        for (int k = 1; k <= 40; k++)
        {
            double partial = hz * k * Math.Sqrt(1 + stretch * k * k);
            if (partial > Rate * 0.45) break;
            double body = partial * partial / (partial * partial + thump * thump * 0.7);
            double strength = body * Math.Abs(Math.Sin(Math.PI * k * place)) / Math.Pow(k, brightness);
            // A plucked string starts a little sharp.
            AddPartial(sound, partial, strength, ring * Math.Pow(200 / hz, 0.4) / (1 + 0.2 * k), random, sharp: 0.004);
        }
        AddKnock(sound, 0.25, 0.02, thump, random);
        // Begins 0.4 percent, about 7 cents, sharp and settles with a time constant of 0.05 s.
        // AddPartial bends by the same two numbers, so both places must change together.
        return new MadeNote(Finish(sound, 0.0015), t => hz * (1 + 0.004 * Math.Exp(-t / 0.05)));
    }

    static void AddPartial(float[] sound, double hz, double strength, double ring, Random random, double sharp = 0)
    {
        // Samples that share one turning step, 2 ms at this rate; the bend in pitch moves in
        // stairs of this size.
        const int piece = 64;
        var (sine, cosine) = Math.SinCos(random.NextDouble() * 2 * Math.PI);
        // The 2.3 is close to the natural logarithm of 10, which makes ring the time to fall to a
        // tenth. The bend shrinks per piece, not per sample, by exp(-0.04).
        double fade = Math.Exp(-1 / (ring / 2.3 * Rate)), unbend = Math.Exp(-piece / (0.05 * Rate));
        for (int from = 0; from < sound.Length; from += piece)
        {
            // A pointer that turns a little each sample is quicker than a sine.
            var (turnSine, turnCosine) = Math.SinCos(2 * Math.PI * hz * (1 + sharp) / Rate);
            for (int i = from; i < Math.Min(from + piece, sound.Length); i++)
            {
                sound[i] += (float)(strength * sine);
                (sine, cosine) = (sine * turnCosine + cosine * turnSine, cosine * turnCosine - sine * turnSine);
                strength *= fade;
            }
            sharp *= unbend;
        }
    }

    /// <summary>
    /// Adds low-passed noise and a sine, both fading together. The loop stops after six time
    /// constants, where e^-6 leaves a quarter of a percent: 72 ms for the piano's 0.012.
    /// </summary>
    static void AddKnock(float[] sound, double strength, double length, double hz, Random random)
    {
        double low = 0, pull = 1 - Math.Exp(-2 * Math.PI * Math.Max(hz, 300) / Rate);
        for (int i = 0; i < sound.Length && i < length * 6 * Rate; i++)
        {
            low += (random.NextDouble() * 2 - 1 - low) * pull;
            double fade = Math.Exp(-i / (length * Rate));
            sound[i] += (float)(strength * fade * (2 * low + 0.5 * Math.Sin(2 * Math.PI * hz * i / Rate)));
        }
    }

    static MadeNote Sung(double hz, double seconds, int seed)
    {
        var random = new Random(seed);
        double[][] vowels = [[800, 1200, 2800], [450, 1900, 2600], [320, 2300, 3000], [480, 850, 2500], [330, 800, 2300]];
        double[] formants = vowels[seed % vowels.Length];
        double depth = 20 + 20 * random.NextDouble(), speed = 5 + random.NextDouble(), wander = random.NextDouble() * 6;
        double PitchAt(double t)
        {
            // In cents: a scoop that starts 90 flat and closes within a tenth of a second, a
            // vibrato that grows from 0.25 s to 0.5 s, and a slow drift of 5.
            double cents = -90 * Math.Exp(-t / 0.03) + depth * Math.Clamp((t - 0.25) * 4, 0, 1) * Math.Sin(2 * Math.PI * speed * t)
                + 5 * Math.Sin(2 * Math.PI * 1.3 * t + wander);
            return hz * Math.Pow(2, cents / 1200);
        }

        var sound = new float[(int)(seconds * Rate)];
        double phase = 0, breath = 0;
        // Keeps the top partial near 12000 Hz at most: a note of 1000 Hz gets 12 partials, one of
        // 300 Hz or less gets 40.
        int partials = (int)Math.Min(40, 12000 / hz);
        var strength = new double[partials + 1];
        for (int i = 0; i < sound.Length; i++)
        {
            double pitch = PitchAt((double)i / Rate);
            // The phase is summed step by step because the pitch moves; multiplying the current
            // pitch by the time would give a wrong frequency.
            phase += 2 * Math.PI * pitch / Rate;
            // The strengths follow the moving pitch every 2 ms. The first pass, at sample 0, fills
            // them before they are used.
            if (i % 64 == 0)
                for (int k = 1; k <= partials; k++)
                {
                    // The floor of 0.08 keeps partials audible that lie far from all three
                    // formants.
                    double at = k * pitch, shape = 0.08;
                    for (int f = 0; f < 3; f++)
                        shape += Math.Exp(-Math.Pow((at - formants[f]) / (90 + formants[f] * 0.08), 2) / 2) / (1 + f);
                    strength[k] = shape / Math.Pow(k, 1.1);
                }
            // The partials of one source in step: each is the sine of a multiple, found from the two before.
            double twice = 2 * Math.Cos(phase), last = 0, now = Math.Sin(phase), sum = 0;
            // Uses sin((k+1)x) = 2 cos(x) sin(kx) - sin((k-1)x), starting from sin(0) = 0, so one
            // sine and one cosine serve all partials.
            for (int k = 1; k <= partials; k++)
            {
                sum += strength[k] * now;
                (last, now) = (now, twice * now - last);
            }
            breath += (random.NextDouble() * 2 - 1 - breath) * 0.6;
            sound[i] = (float)(sum + 0.01 * breath);
        }
        return new MadeNote(Finish(sound, 0.04), PitchAt);
    }

    /// <summary>
    /// Scales the array in place to a peak of at most 0.5 and returns the same array. It rises over
    /// the attack and falls over the last 320 samples, so neither end clicks. The sound needs at
    /// least one sample that is not zero, since the peak is a divisor.
    /// </summary>
    static float[] Finish(float[] sound, double attack)
    {
        float top = sound.Max(Math.Abs);
        int rise = (int)(attack * Rate), fall = Rate / 100;
        for (int i = 0; i < sound.Length; i++)
            sound[i] *= 0.5f / top * Math.Min(1f, Math.Min((i + 1f) / rise, (sound.Length - i) / (float)fall));
        return sound;
    }

    /// <summary>Even noise, or the deep rush of a room when asked for.</summary>
    public static float[] Noise(int length, double rms, int seed = 7, bool isRoom = false)
    {
        var random = new Random(seed);
        var noise = new float[length];
        // Three smoothed copies of the white noise with long, middle and short memory; their sum
        // is strongest in the low frequencies.
        double a = 0, b = 0, c = 0;
        for (int i = 0; i < length; i++)
        {
            double white = random.NextDouble() * 2 - 1;
            a = 0.99765 * a + white * 0.0990460;
            b = 0.96300 * b + white * 0.2965164;
            c = 0.57000 * c + white * 1.0526913;
            noise[i] = (float)(isRoom ? a + b + c + white * 0.1848 : white);
        }
        // Scaling by the measured level gives the requested rms whichever colour was chosen.
        float scale = (float)(rms / Rms(noise));
        for (int i = 0; i < length; i++) noise[i] *= scale;
        return noise;
    }

    /// <summary>
    /// The level is relative to the rms of the whole sound: 20 decibels below means a tenth of it.
    /// The sum is written into the noise array, so the given sound stays unchanged.
    /// </summary>
    public static float[] WithNoise(float[] sound, double decibelsBelow, int seed = 7, bool isRoom = false)
    {
        var noise = Noise(sound.Length, Rms(sound) * Math.Pow(10, -decibelsBelow / 20), seed, isRoom);
        for (int i = 0; i < noise.Length; i++) noise[i] += sound[i];
        return noise;
    }

    /// <summary>
    /// Squares are summed in double to keep small samples from being lost; an empty span gives 0.
    /// </summary>
    public static double Rms(ReadOnlySpan<float> sound)
    {
        double sum = 0;
        foreach (float s in sound) sum += (double)s * s;
        return Math.Sqrt(sum / Math.Max(1, sound.Length));
    }
}
