namespace MusicEngine.Analysis;

/// <summary>
/// Makes a steady pitch out of the single looks, as a listener hears it: the middle of a trembling tone,
/// undisturbed by one wrong look. Wants one look every 16 ms.
/// </summary>
public sealed class PitchFollower
{
    // About one swing of a singer's vibrato.
    const int Longest = 12;
    const float SameTone = 0.9f;
    /// <summary>Vibrato turns round sooner than after so many looks; a pitch that keeps its direction is on its way.</summary>
    const int Gliding = 7;
    const float LeastStep = 0.01f;
    readonly float[] tones = new float[Longest];
    int count, next, strange, gaps;
    /// <summary>For how many looks the pitch has risen; below zero, fallen.</summary>
    int rising;
    float candidate = float.NaN, usualAmplitude;
    bool isStruck;

    public void Reset()
    {
        count = next = strange = gaps = rising = 0;
        candidate = float.NaN;
    }

    /// <summary>The pitch that is heard now, in hertz; 0 when there is none.</summary>
    public float Follow(float hertz, float amplitude)
    {
        isStruck = strange > 0 && isStruck || amplitude > 1.3f * usualAmplitude;
        usualAmplitude += (amplitude - usualAmplitude) * 0.2f;
        if (hertz <= 0)
        {
            if (++gaps > 2) Reset();
            return Heard();
        }
        gaps = 0;
        float tone = 12 * MathF.Log2(hertz);
        if (count > 0 && MathF.Abs(tone - Middle()) < SameTone)
        {
            FollowGlide(tone);
            Add(tone);
            strange = 0;
            return Heard();
        }

        bool confirmed = MathF.Abs(tone - candidate) < SameTone;
        float before = candidate;
        candidate = tone;
        strange = confirmed ? strange + 1 : 1;
        if (count > 0 && !isStruck && IsOvertoneOfBar(tone - Middle())) return Heard();
        if (strange < (count > 0 && IsPartialOf(tone - Middle()) ? isStruck ? 4 : 12 : 2)) return Heard();
        count = next = 0;
        Add(before);
        Add(tone);
        strange = 0;
        return Heard();
    }

    /// <summary>A sudden octave or twelfth is more often a slip than a leap, above all without a new attack.</summary>
    static bool IsPartialOf(float leap)
    {
        float size = MathF.Abs(leap);
        return MathF.Abs(size - 12) < 0.6f || MathF.Abs(size - 19) < 0.6f || MathF.Abs(size - 24) < 0.6f;
    }

    /// <summary>It outlasts the bar's own tone, which sinks into the noise first.</summary>
    static bool IsOvertoneOfBar(float leap) => leap is > 16.6f and < 18.3f;

    /// <summary>The mean is short while the pitch is on its way, and grows again when it rests.</summary>
    void FollowGlide(float tone)
    {
        float last = tones[(next + Longest - 1) % Longest];
        int direction = MathF.Abs(tone - last) < LeastStep ? 0 : Math.Sign(tone - last);
        rising = direction * rising > 0 ? rising + direction : direction;
        if (Math.Abs(rising) < Gliding && MathF.Abs(tone - Middle()) < SameTone * 0.6f) return;
        count = next = 0;
        Add(last);
    }

    void Add(float tone)
    {
        tones[next] = tone;
        next = (next + 1) % Longest;
        count = Math.Min(count + 1, Longest);
    }

    float Middle()
    {
        float sum = 0;
        for (int i = 0; i < count; i++) sum += tones[i];
        return sum / count;
    }

    float Heard() => count == 0 ? 0 : MathF.Pow(2, Middle() / 12);
}
