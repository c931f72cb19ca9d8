namespace ContentBuild;

/// <summary>
/// One recorded syllable, trimmed and levelled, with a mark on each swing of the voice so that it can be stretched and tuned.
/// </summary>
public sealed class Syllable
{
    const int Rate = SoundRecipe.Rate;
    const int ShortestPeriod = Rate / 520, LongestPeriod = Rate / 150, Look = Rate / 100;
    /// <summary>Two swings less alike than this are breath or a consonant.</summary>
    const float Alike = 0.6f;

    readonly List<int> marks;

    public float[] Samples { get; }
    /// <summary>Seconds of the consonant before the voice sets in.</summary>
    public double Lead => marks[0] / (double)Rate;

    public Syllable(string file)
    {
        Samples = Trim(Decode(file));
        Waves.LevelSyllable(Samples, -18);
        marks = FindMarks();
    }

    static float[] Decode(string file)
    {
        using var reader = new NVorbis.VorbisReader(file);
        float[] read = new float[reader.TotalSamples];
        reader.ReadSamples(read, 0, read.Length);
        double step = reader.SampleRate / (double)Rate;
        float[] samples = new float[(int)((read.Length - 1) / step)];
        for (int i = 0; i < samples.Length; i++)
        {
            int before = (int)(i * step);
            samples[i] = float.Lerp(read[before], read[before + 1], (float)(i * step - before));
        }
        return samples;
    }

    static float[] Trim(float[] samples)
    {
        float peak = samples.Max(MathF.Abs);
        int first = Array.FindIndex(samples, s => MathF.Abs(s) > peak * 0.02f);
        int last = Array.FindLastIndex(samples, s => MathF.Abs(s) > peak * 0.06f);
        return samples[first..last];
    }

    /// <summary>From the loudest swing, which is surely voiced, outwards for as long as each swing is like its neighbour.</summary>
    List<int> FindMarks()
    {
        // Compared a whole swing apart: a loud hiss is like itself a few samples on, and nowhere else.
        int middle = Enumerable.Range(0, (Samples.Length - Look) / 256).Select(i => i * 256 + Look / 2)
            .MaxBy(at => Likeness(at, PeriodAt(at)) * Power(at));
        int period = PeriodAt(middle);
        int start = Enumerable.Range(middle - period / 2, period).MaxBy(At);
        List<int> found = [start];
        foreach (int direction in (int[])[1, -1])
            for (int at = start, step = period; ;)
            {
                step = Enumerable.Range(step * 88 / 100, step / 4).MaxBy(lag => Likeness(at, direction * lag));
                int next = at + direction * step;
                if (next < 0 || next >= Samples.Length || step < ShortestPeriod || Likeness(at, direction * step) < Alike) break;
                found.Add(at = next);
            }
        found.Sort();
        return found.Count > 2 ? found : [start - Math.Min(start, period), start, start + period];
    }

    int PeriodAt(int at)
    {
        int best = Enumerable.Range(ShortestPeriod, LongestPeriod - ShortestPeriod).MaxBy(lag => Likeness(at, lag));
        // Two swings are as alike as one.
        bool isDouble = best / 2 >= ShortestPeriod && Likeness(at, best / 2) > 0.9f * Likeness(at, best);
        return isDouble ? best / 2 : best;
    }

    float At(int index) => index >= 0 && index < Samples.Length ? Samples[index] : 0;

    float Power(int at)
    {
        float sum = 0;
        for (int i = at - Look / 2; i < at + Look / 2; i++) sum += At(i) * At(i);
        return sum;
    }

    float Likeness(int at, int lag)
    {
        float sum = 0;
        for (int i = at - Look / 2; i < at + Look / 2; i++) sum += At(i) * At(i + lag);
        return sum / MathF.Sqrt(Power(at) * Power(at + lag) + 1e-12f);
    }

    /// <summary>
    /// The consonant as it is, then the voice for so long and at the pitch that <paramref name="hertz"/> gives for each share
    /// of that time. The swings are laid anew, closer or wider, so the vowel keeps its colour.
    /// </summary>
    public float[] Reshape(double seconds, Func<double, double> hertz)
    {
        int first = marks[0], length = (int)(seconds * Rate), voiced = marks[^1] - first;
        float[] made = new float[first + length + LongestPeriod];
        for (int i = 0; i < first; i++) made[i] = Samples[i] * (1 - Window(first - i, marks[1] - first));
        float held = Power(first + voiced * 2 / 5);
        for (double at = 0; at < length; at += Rate / hertz(at / length))
        {
            int source = first + SourceOf((int)at, length, voiced);
            int found = marks.BinarySearch(source);
            int index = Math.Clamp(found < 0 ? ~found : found, 1, marks.Count - 1);
            int mark = marks[index], reach = mark - marks[index - 1];
            // A held vowel must not swell and fade as the short one did.
            float gain = length > 1.5 * voiced && at > Rate / 25 ? Math.Min(2.5f, MathF.Sqrt(held / (Power(mark) + 1e-9f))) : 1;
            for (int i = Math.Max(-reach, -first - (int)at); i < reach && first + (int)at + i < made.Length; i++)
                made[first + (int)at + i] += At(mark + i) * Window(i, reach) * gain;
        }
        Array.Resize(ref made, first + length);
        Waves.LevelSyllable(made, -18);
        return made;
    }

    /// <summary>The way into the vowel keeps its speed; what is stretched is the vowel itself.</summary>
    static int SourceOf(int at, int length, int voiced)
    {
        if (length <= voiced) return (int)((long)at * voiced / length);
        int kept = voiced * 2 / 5, stretched = voiced * 2 / 5;
        return at < kept ? at : kept + (int)((long)(at - kept) * stretched / (length - kept));
    }

    static float Window(int offset, int reach) => Math.Abs(offset) >= reach ? 0 : 0.5f + 0.5f * MathF.Cos(MathF.PI * offset / reach);
}
