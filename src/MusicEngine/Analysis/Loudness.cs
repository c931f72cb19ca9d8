using MusicEngine.Audio;

namespace MusicEngine.Analysis;

/// <summary>How loud a sound is to the ear, which hears a bass less than a voice, and a stroke less than a note that stays.</summary>
public static class Loudness
{
    const int Window = Mixer.Rate * 2 / 5;

    /// <summary>The loudest 0.4 seconds at the mixer's rate, in dB below full scale. From both loudspeakers it is 3 dB more.</summary>
    public static double Of(ReadOnlySpan<float> samples)
    {
        // The weights of ITU-R BS.1770.
        Filter head = new(1.53512486, -2.69169619, 1.19839281, -1.69065929, 0.73248077);
        Filter bass = new(1, -2, 1, -1.99004745, 0.99007225);
        double[] powers = new double[samples.Length];
        double sum = 0, most = 0;
        for (int i = 0; i < samples.Length; i++)
        {
            double heard = bass.Next(head.Next(samples[i]));
            sum += powers[i] = heard * heard;
            if (i >= Window) sum -= powers[i - Window];
            most = Math.Max(most, sum);
        }
        return 10 * Math.Log10(most / Window + 1e-12) - 0.691;
    }

    struct Filter(double b0, double b1, double b2, double a1, double a2)
    {
        double first, second;

        public double Next(double x)
        {
            double y = b0 * x + first;
            first = b1 * x - a1 * y + second;
            second = b2 * x - a2 * y;
            return y;
        }
    }
}
