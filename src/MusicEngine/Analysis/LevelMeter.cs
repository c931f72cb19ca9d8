namespace MusicEngine.Analysis;

/// <summary>The loudness of the microphone, a reading every 32 ms.</summary>
public sealed class LevelMeter
{
    const int Length = Analyser.Rate * 32 / 1000;
    /// <summary>
    /// The screens call a room silent below -120 and a voice present above -100, and add 15 to each reading before they
    /// compare. Full scale therefore reads as -75.
    /// </summary>
    const float Shift = -75;
    const float Silence = -100;
    double sum;
    int count;

    public bool Push(ReadOnlySpan<float> samples, out float level)
    {
        foreach (float s in samples) sum += (double)s * s;
        count += samples.Length;
        level = 0;
        if (count < Length) return false;
        level = Shift + Math.Max(Silence, (float)(10 * Math.Log10(sum / count + 1e-20)));
        Reset();
        return true;
    }

    public void Reset() => sum = count = 0;
}
