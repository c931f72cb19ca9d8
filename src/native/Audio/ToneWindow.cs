namespace com.quorble.Audio;

/// <summary>
/// Steady pitches out of what the ear hears: three of the latest samples have to
/// agree within a hertz, so a stray or silent one does no harm.
/// </summary>
/// <param name="size">See <see cref="Size"/>.</param>
/// <param name="isForgiving">Two that agree are enough when the third lies near.</param>
public sealed class ToneWindow(int size, bool isForgiving = false)
{
    const float Agreement = 1, Near = 20;

    readonly Queue<float> heard = new();

    /// <summary>Samples that are looked at; until there are as many, nothing is steady.</summary>
    public int Size { get; set; } = size;
    /// <summary>So many have to lie in the band, and so many of these have to agree.</summary>
    public int Enough { get; set; } = 3;
    /// <summary>Hertz, excluded.</summary>
    public float Lowest { get; set; } = 27;
    /// <summary>Hertz, included.</summary>
    public float Highest { get; set; } = 2000;
    /// <summary>The amplitude of a steady tone.</summary>
    public int Loudness { get; set; } = -24;
    /// <summary>Told of each comparison: the sum and the number of the tones that agree, and all that were compared.</summary>
    public Action<float, int, float[]> Compared { get; set; }

    public void Clear() => heard.Clear();

    /// <summary>A tone of 0 hertz while nothing is steady.</summary>
    public ToneData Add(ToneData tone)
    {
        heard.Enqueue(tone.fre);
        while (heard.Count > Size) heard.Dequeue();
        return tone.fre > 0 && heard.Count == Size ? Judge(heard) : default;
    }

    /// <summary>What these samples agree on.</summary>
    public ToneData Judge(IReadOnlyCollection<float> samples)
    {
        Span<float> tones = new float[samples.Count];
        int count = 0;
        foreach (float fre in samples)
            if (fre > Lowest && fre <= Highest) tones[count++] = fre;
        if (count == 0 || count < Enough) return default;
        tones = tones[..count];
        tones.Sort();

        float middle = (tones[(count - 1) / 2] + tones[count / 2]) / 2, sum = 0;
        int agreeing = 0;
        foreach (float fre in tones)
            if (MathF.Abs(fre - middle) < Agreement) (sum, agreeing) = (sum + fre, agreeing + 1);
        Compared?.Invoke(sum, agreeing, tones.ToArray());
        bool isNear = middle - tones[0] < Near && tones[^1] - middle < Near;
        bool isSteady = agreeing >= Enough || isForgiving && agreeing == 2 && isNear;
        return isSteady ? new ToneData { fre = sum / agreeing, freAmp = Loudness } : default;
    }
}
