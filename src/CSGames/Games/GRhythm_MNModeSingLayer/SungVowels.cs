using MusicEngine.Analysis;

namespace CSGames;

/// <summary>Tells the vowel of a sung note name. Names that share one, as do and sol, are not told apart.</summary>
public static class SungVowels
{
    /// <summary>The classes of a recogniser's answer: do or sol; re, mi or si; fa or la.</summary>
    public const int Unknown = 0, O = 8, E = 9, A = 10;
    public const int Rate = 16000;

    const int Size = 512, Bands = 14, Values = 6;
    const float Lowest = 150, Highest = 4500;
    /// <summary>A mean square below the first is silence; a lead over the next vowel below the second is doubt.</summary>
    const float Silence = 1e-5f, LeastLead = 0.2f;

    /// <summary>For each vowel the weights of the cepstral values, and a constant. Printed by tools/train-vowels.py.</summary>
    static readonly float[][] weights =
    [
        [3.32f, -0.77f, -0.62f, -0.12f, -1.40f, -0.32f, -2.92f],
        [-2.40f, 2.89f, 0.21f, -0.51f, -1.16f, 0.01f, 3.02f],
        [-0.93f, -2.13f, 0.41f, 0.63f, 2.56f, 0.31f, -0.10f],
    ];

    public static int Of(short[] note)
    {
        if (LoudSpectrum(note) is not { } power) return Unknown;
        float[] values = [.. Cepstrum(power), 1];
        var ranked = weights.Select(row => row.Zip(values, (weight, value) => weight * value).Sum()).Index().OrderByDescending(vowel => vowel.Item).ToArray();
        return ranked[0].Item - ranked[1].Item < LeastLead ? Unknown : O + ranked[0].Index;
    }

    /// <summary>Summed over the middle of the loud part, where the consonant is over; null for silence.</summary>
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
        foreach ((float[] samples, _) in frames[(frames.Count / 4)..^(frames.Count / 4)])
        {
            for (int i = 0; i < Size; i++) samples[i] *= 0.5f - 0.5f * MathF.Cos(MathF.Tau * i / Size);
            fft.Transform(samples, real, imaginary);
            for (int bin = 0; bin < power.Length; bin++) power[bin] += real[bin] * real[bin] + imaginary[bin] * imaginary[bin];
        }
        return power;
    }

    static IEnumerable<float> Cepstrum(float[] power)
    {
        static float Mel(float hertz) => MathF.Log(1 + hertz / 700);

        var bands = new float[Bands];
        for (int bin = 0; bin < power.Length; bin++)
        {
            float place = (Mel(bin * Rate / (float)Size) - Mel(Lowest)) / (Mel(Highest) - Mel(Lowest)) * (Bands + 1) - 1;
            for (int band = 0; band < Bands; band++) bands[band] += power[bin] * MathF.Max(0, 1 - MathF.Abs(place - band));
        }
        float strongest = bands.Max();
        float[] levels = Array.ConvertAll(bands, band => MathF.Log(band / strongest + 1e-4f));
        return Enumerable.Range(1, Values).Select(k => levels.Select((level, band) => level * MathF.Cos(MathF.PI * k * (band + 0.5f) / Bands)).Average());
    }
}
