/*
 * Shortens samples and lowers their rate with a windowed sinc filter. Convert first settles the
 * end, then a ratio that suits the loop, then computes each new value through At, and fades the
 * sound if it was cut for length. Looped samples are never cut by time; they end shortly after the
 * loop.
 */
namespace SoundFontCut;

/// <summary>Brings samples to a lower rate. A loop keeps a whole number of values, so it neither clicks nor changes pitch.</summary>
public static class Resampler
{
    const int HalfWidth = 24;

    public static Sample Convert(Sample source, int wantedRate, bool isLooped, double maxSeconds)
    {
        int end = isLooped ? Math.Min(source.Data.Length, source.LoopEnd + 16) : source.Data.Length;
        bool isCut = !isLooped && end > maxSeconds * source.Rate;
        if (isCut) end = (int)(maxSeconds * source.Rate);

        // Capped at 1, so a sample is never brought to a higher rate.
        double ratio = Math.Min(1, wantedRate / (double)source.Rate);
        // A loop of 1001 values at half rate rounds to 500, so the ratio becomes 500/1001 and a
        // rate of 44100 becomes 22028, not 22050.
        int loopLength = source.LoopEnd - source.LoopStart;
        // A very short loop holds one or two waves; rounding its length would shift the rate and the tone colour too far.
        if (isLooped && loopLength > 0) ratio = loopLength < 400 ? 1 : Math.Round(loopLength * ratio) / loopLength;

        int loopStart = (int)Math.Round(source.LoopStart * ratio);
        // Shifts the reading so that the new loop start falls exactly on the old one: 1001 at
        // ratio 0.5 rounds to 500, and a phase of 1 makes up for it.
        double phase = isLooped ? source.LoopStart - loopStart / ratio : 0;
        var result = new Sample
        {
            Name = source.Name,
            Pitch = source.Pitch,
            Correction = source.Correction,
            Rate = (int)Math.Round(source.Rate * ratio),
            LoopStart = loopStart,
            LoopEnd = loopStart + (int)Math.Round(loopLength * ratio),
            Data = new short[(int)(end * ratio)],
        };
        for (int i = 0; i < result.Data.Length; i++)
            result.Data[i] =
                ratio == 1
                    ? source.Data[i]
                    : (short)Math.Clamp(At(source.Data, phase + i / ratio, ratio), short.MinValue, short.MaxValue);

        if (isCut) Fade(result.Data, result.Rate / 2);
        result.LoopStart = Math.Clamp(result.LoopStart, 0, result.Data.Length);
        result.LoopEnd = Math.Clamp(result.LoopEnd, result.LoopStart, result.Data.Length);
        return result;
    }

    static double At(short[] data, double position, double ratio)
    {
        double cutoff = ratio * 0.95, reach = HalfWidth / cutoff, sum = 0, weights = 0;
        int last = Math.Min(data.Length - 1, (int)(position + reach));
        for (int i = Math.Max(0, (int)Math.Ceiling(position - reach)); i <= last; i++)
        {
            double distance = (i - position) * cutoff, x = Math.PI * distance;
            double weight = (distance == 0 ? 1 : Math.Sin(x) / x) * (0.5 + 0.5 * Math.Cos(Math.PI * (i - position) / reach));
            sum += weight * data[i];
            weights += weight;
        }
        // Dividing by the weights keeps the level right near the ends, where part of the filter
        // finds no data.
        return weights == 0 ? 0 : sum / weights;
    }

    static void Fade(short[] data, int length)
    {
        for (int i = Math.Max(0, data.Length - length); i < data.Length; i++)
            data[i] = (short)(data[i] * (data.Length - i) / length);
    }
}
