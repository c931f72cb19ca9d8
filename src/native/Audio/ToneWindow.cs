namespace com.quorble.Audio;

/// <summary>
/// Steady pitches out of what the ear hears: three of the latest samples have to
/// agree within a hertz, so a stray or silent one does no harm.
/// </summary>
/// <param name="size">Samples that are looked at; until there are as many, nothing is steady.</param>
/// <param name="isForgiving">Two that agree are enough when the third lies near.</param>
public sealed class ToneWindow(int size, bool isForgiving = false)
{
    /// <summary>Hertz: the lower end excluded, the upper one included.</summary>
    const float Lowest = 27, Highest = 2000, Agreement = 1, Near = 20;
    const int Enough = 3, SOUND_MAX = -24;

    readonly Queue<float> heard = new();

    public void Clear() => heard.Clear();

    /// <summary>A tone of 0 hertz while nothing is steady.</summary>
    public ToneData Add(ToneData tone)
    {
        heard.Enqueue(tone.fre);
        if (heard.Count > size) heard.Dequeue();
        if (tone.fre <= 0 || heard.Count < size) return default;

        Span<float> tones = stackalloc float[size];
        int count = 0;
        foreach (float fre in heard)
            if (fre > Lowest && fre <= Highest) tones[count++] = fre;
        if (count < Enough) return default;
        tones = tones[..count];
        tones.Sort();

        float middle = (tones[(count - 1) / 2] + tones[count / 2]) / 2, sum = 0;
        int agreeing = 0;
        foreach (float fre in tones)
            if (MathF.Abs(fre - middle) < Agreement) (sum, agreeing) = (sum + fre, agreeing + 1);
        bool isNear = middle - tones[0] < Near && tones[^1] - middle < Near;
        bool isSteady = agreeing >= Enough || isForgiving && agreeing == 2 && isNear;
        return isSteady ? new ToneData { fre = sum / agreeing, freAmp = SOUND_MAX } : default;
    }
}
