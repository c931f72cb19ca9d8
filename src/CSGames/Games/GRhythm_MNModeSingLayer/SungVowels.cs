using MusicEngine.Analysis;

namespace CSGames;

/// <summary>
/// Tells the vowels of sung note names. Names that share one, as do and sol, are not told apart. Vowels are known by their resonances,
/// and those lie higher the smaller the singer is, so the size that fits all notes of a measure best is found first.
/// </summary>
public static class SungVowels
{
    /// <summary>The classes of a recogniser's answer: do or sol; re, mi or si; fa or la.</summary>
    public const int Unknown = 0, O = 8, E = 9, A = 10;
    public const int Rate = 16000;

    const int Size = 512, Bands = 14, Values = 6;
    const float Lowest = 150, Highest = 4500;
    /// <summary>
    /// A mean square below the first is silence; a vowel that is nearer than the next by less than the second is doubtful.
    /// </summary>
    const float Silence = 1e-5f, LeastLead = 0.5f;

    /// <summary>Sizes of a throat, as shares of that of the voice that was learnt from.</summary>
    static readonly float[] throats = [.. Enumerable.Range(0, 20).Select(i => 0.55f + 0.05f * i)];

    /// <summary>Turns cepstral values into ones that vary alike. Printed by tools/train-vowels.py, as are the patterns.</summary>
    static readonly float[][] whitening =
    [
        [3.31f, 0.00f, 0.00f, 0.00f, 0.00f, 0.00f],
        [-1.16f, 3.17f, 0.00f, 0.00f, 0.00f, 0.00f],
        [1.03f, -0.66f, 4.21f, 0.00f, 0.00f, 0.00f],
        [-0.82f, 1.62f, 0.71f, 4.88f, 0.00f, 0.00f],
        [0.11f, 0.30f, 0.84f, 0.09f, 5.66f, 0.00f],
        [-0.01f, -0.02f, -0.94f, 0.41f, -0.61f, 6.77f],
    ];

    static readonly (int Vowel, float[] Values)[] patterns =
    [
        (O, [5.19f, -1.63f, -3.11f, -0.97f, -0.72f, 0.91f]),
        (O, [4.37f, -2.81f, -2.17f, -0.86f, -0.30f, 0.08f]),
        (E, [1.86f, 3.97f, 0.01f, 0.57f, 1.59f, -2.56f]),
        (E, [1.93f, -1.25f, -0.22f, -2.13f, 0.07f, 1.06f]),
        (E, [1.63f, 0.57f, -0.55f, -2.58f, 0.33f, 0.34f]),
        (A, [1.50f, -2.57f, -0.31f, 0.41f, -0.51f, 0.35f]),
    ];

    /// <param name="notes">Of one singer.</param>
    public static int[] Of(IEnumerable<short[]> notes)
    {
        float[][] spectra = [.. notes.Select(LoudSpectrum)];
        float[][] sung = [.. spectra.Where(power => power != null)];
        float throat = throats.MinBy(size => sung.Sum(power => Distances(power, size)[0].Distance));
        return Array.ConvertAll(spectra, power => power == null ? Unknown : Nearest(Distances(power, throat)));
    }

    static int Nearest((int Vowel, float Distance)[] vowels) =>
        vowels[1].Distance - vowels[0].Distance < LeastLead ? Unknown : vowels[0].Vowel;

    /// <summary>The nearest vowel first.</summary>
    static (int Vowel, float Distance)[] Distances(float[] power, float throat)
    {
        float[] cepstrum = [.. Cepstrum(power, throat)];
        float[] values = Array.ConvertAll(whitening, row => row.Zip(cepstrum, (weight, value) => weight * value).Sum());
        float To(float[] pattern) => values.Zip(pattern, (value, mean) => (value - mean) * (value - mean)).Sum();
        return [.. patterns.GroupBy(pattern => pattern.Vowel, pattern => To(pattern.Values))
            .Select(vowel => (vowel.Key, vowel.Min())).OrderBy(vowel => vowel.Item2)];
    }

    /// <summary>Summed over the second half of the loud part, where the vowel is reached; null for silence.</summary>
    static float[] LoudSpectrum(short[] note)
    {
        List<(float[] Samples, float Power)> frames = [];
        for (int start = 0; start + Size <= note.Length; start += Size / 2)
        {
            float[] frame = Array.ConvertAll(note[start..(start + Size)], sample => sample / 32768f);
            frames.Add((frame, frame.Average(sample => sample * sample)));
        }
        float loudest = frames.Count == 0 ? 0 : frames.Max(frame => frame.Power);
        if (loudest < Silence) return null;
        frames.RemoveAll(frame => frame.Power < loudest / 4);

        var fft = new Fft(Size);
        float[] power = new float[Size / 2], real = new float[Size / 2 + 1], imaginary = new float[Size / 2 + 1];
        foreach ((float[] samples, _) in frames[(frames.Count / 2)..^(frames.Count / 10)])
        {
            for (int i = 0; i < Size; i++) samples[i] *= 0.5f - 0.5f * MathF.Cos(MathF.Tau * i / Size);
            fft.Transform(samples, real, imaginary);
            for (int bin = 0; bin < power.Length; bin++) power[bin] += real[bin] * real[bin] + imaginary[bin] * imaginary[bin];
        }
        return power;
    }

    static IEnumerable<float> Cepstrum(float[] power, float throat)
    {
        static float Mel(float hertz) => MathF.Log(1 + hertz / 700);

        var bands = new float[Bands];
        for (int bin = 0; bin < power.Length; bin++)
        {
            float place = (Mel(bin * Rate * throat / Size) - Mel(Lowest)) / (Mel(Highest) - Mel(Lowest)) * (Bands + 1) - 1;
            for (int band = 0; band < Bands; band++) bands[band] += power[bin] * MathF.Max(0, 1 - MathF.Abs(place - band));
        }
        float strongest = bands.Max();
        float[] levels = Array.ConvertAll(bands, band => MathF.Log(band / strongest + 1e-4f));
        return Enumerable.Range(1, Values)
            .Select(k => levels.Select((level, band) => level * MathF.Cos(MathF.PI * k * (band + 0.5f) / Bands)).Average());
    }
}
