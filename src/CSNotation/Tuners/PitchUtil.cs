using com.quorble.common;
using CSAppScripts;
using CSUtils;

namespace com.quorble.Tuner;

/// <summary>A string or tine to tune, and the frequencies that are taken for it.</summary>
public struct TunerRule(int pos, string name, float fre, float min, float max, float step, string res)
{
    public int pos = pos;
    public string name = name;
    /// <summary>Hertz, like the two edges, which belong to the band.</summary>
    public float fre = fre, minFre = min, maxFre = max;
    /// <summary>Canvas units that the cursor moves for a hertz.</summary>
    public float cursorStep = step;
    public string resName = res;
}

/// <summary>Pitches, frequencies and note names, and the rules of a tuning.</summary>
public static class PitchUtil
{
    public const float MinFre = 27, MaxFre = 2000, minPitchFre = 16, maxPitchFre = 15805;
    public static readonly string[] PitchNameArr1 = ["C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"];
    public static readonly string[] PitchNameArr2 = ["C", "Db", "D", "Eb", "E", "F", "Gb", "G", "Ab", "A", "Bb", "B"];

    public static float getFreNew(int picth) => SoundUtil.convertPitchToFre(picth);
    public static int getPitch(float fre) => (int)(12 * Math.Log2(fre / 440.0) + 69 + 0.5);

    public static string getPitchName(int pitch, bool flatMode) =>
        (uint)pitch > 127 ? "" : FormattableString.Invariant($"{(flatMode ? PitchNameArr2 : PitchNameArr1)[pitch % 12]}{pitch / 12 - 1}");

    public static string getPitchName(float fre, bool flatMode) =>
        fre is < minPitchFre or > maxPitchFre ? "" : getPitchName(getPitch(fre), flatMode);

    /// <summary>Divides the frequencies among the strings, half way to the next pitch on each side. Null without a tuning.</summary>
    /// <param name="interval">Asked for by all callers, without influence on the bands.</param>
    public static TunerRule[] initSpecialTuner(TunerInfo info, int interval)
    {
        if (info.keys == null) return null;
        CLog.i(nameof(PitchUtil), "setRule_______");
        int count = Math.Min(info.keys.Length, info.values?.Length ?? 0);
        float[] tones = [.. info.values.AsSpan(0, count).ToArray().Select(getFreNew)];
        // Two strings of one pitch share a band.
        float[] steps = [.. tones.Distinct().Order()];
        return [.. tones.Select((fre, i) =>
        {
            int step = Array.IndexOf(steps, fre);
            float min = step == 0 ? MinFre : (fre + steps[step - 1] + 2) / 2;
            float max = step == steps.Length - 1 ? MaxFre : (fre + steps[step + 1] - 2) / 2;
            return new TunerRule(i, info.keys[i], fre, min, max, 6, info.keys[i].ToLowerInvariant());
        })];
    }

    /// <summary>Which string a frequency belongs to: the first whose band holds it, else the nearest.</summary>
    /// <param name="practice">A number for each string, 0 for those that take no part.
    /// Anything of another length counts for nothing.</param>
    public static int FindString(TunerRule[] rules, float fre, int[] practice = null)
    {
        if (fre is <= MinFre or >= MaxFre) return 0;
        bool isPractice = practice != null && practice.Length == rules.Length;
        int nearest = 0;
        float distance = 1000;
        for (int i = 0; i < rules.Length; i++)
        {
            if (isPractice && practice[i] == 0) continue;
            if (rules[i].minFre <= fre && fre <= rules[i].maxFre) return rules[i].pos;
            float off = MathF.Abs(rules[i].fre - fre);
            if (off < distance) (nearest, distance) = (rules[i].pos, off);
        }
        return nearest;
    }
}
