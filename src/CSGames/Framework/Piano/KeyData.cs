using com.quorble.Audio;

namespace CSGames;

/// <summary>The keys of a beat against the groups of two and of three black keys.</summary>
/// <param name="keyGroupKeyPositionArr">Each key's place in its group, from 0; empty when they are no group.</param>
/// <param name="keyGroupType">2 or 3 when all keys lie in groups of that size, else -1.</param>
public readonly record struct KeyData(int[] keyGroupKeyPositionArr, int keyGroupType)
{
    public const int NoGroup = -1;
    const int Octaves = 7, Octave = 12;

    /// <summary>C sharp or F sharp of the lowest whole octave; a group goes up from there in whole steps.</summary>
    public static int LowestOf(int groupSize) => groupSize == 2 ? 25 : 30;

    public static KeyData Of(int[] keys) =>
        keys is not { Length: > 0 } ? new([], NoGroup) : InGroup(keys, 2) ?? InGroup(keys, 3) ?? new([], NoGroup);

    static KeyData? InGroup(int[] keys, int size)
    {
        var places = new int[keys.Length];
        for (int i = 0; i < keys.Length; i++)
        {
            int above = keys[i] - LowestOf(size), step = above % Octave;
            if (above < 0 || above / Octave >= Octaves || step % 2 != 0 || step / 2 >= size) return null;
            // The upper keys of a group follow their neighbour.
            if (i > 0 && step > 0 && Math.Abs(keys[i] - keys[i - 1]) is not (2 or 4)) return null;
            places[i] = step / 2;
        }
        return new KeyData(places, size);
    }

    /// <summary>
    /// Whether a heard frequency is this key, as it is written, or can come from this chord: that is heard as one tone,
    /// often octaves too low.
    /// </summary>
    /// <param name="written">With the notes that are only held on, and may be struck again.</param>
    public static bool IsAnyHeard(int[] pitches, float fre, float tolerance, int[] written = null)
    {
        if (AreOvertones(written ?? pitches, fre)) return true;
        if (pitches.Length == 1) return IsHeard(pitches[0], AudioProcess.getFreNew(pitches[0]), fre, tolerance);
        int heard = (int)MathF.Round(69 + Octave * MathF.Log2(fre / 440));
        return pitches.Any(pitch => KeyTouches.IsSameKey(pitch, heard));
    }

    /// <summary>The same, or the keys that light up on the screen for notes beyond its own.</summary>
    public static bool IsAnyHeard(int[] pitches, float fre, float tolerance, Func<int, int> keyOf, int[] written = null) =>
        IsAnyHeard(pitches, fre, tolerance, written) || IsAnyHeard([.. pitches.Select(keyOf).Distinct()], fre, tolerance);

    /// <summary>Keys that sound together are heard as the deep tone of which all are overtones: c and a as an f.</summary>
    static bool AreOvertones(int[] pitches, float fre)
    {
        const float highest = 8, exact = 0.015f;
        return pitches.Length > 1 && pitches.All(pitch =>
        {
            float times = AudioProcess.getFreNew(pitch) / fre, whole = MathF.Round(times);
            return whole is > 1 and <= highest && MathF.Abs(times - whole) < exact * whole;
        });
    }

    /// <summary>
    /// Whether a heard frequency is this key: a black one in any octave, a white one only where it is written. Deep keys lie so
    /// close together that fewer hertz are allowed there, or each would pass for its neighbours.
    /// </summary>
    public static bool IsHeard(int pitch, float written, float fre, float tolerance)
    {
        if (Of([pitch]).keyGroupType == NoGroup) return MathF.Abs(written - fre) < tolerance;
        IEnumerable<float> sameKeys = Enumerable.Range(2, Octaves)
            .Select(octave => AudioProcess.getFreNew(octave * Octave + pitch % Octave));
        return sameKeys.Any(key => MathF.Abs(key - fre) < tolerance * MathF.Min(1, key / AudioProcess.getFreNew(pitch)));
    }
}
