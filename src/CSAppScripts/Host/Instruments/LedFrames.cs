/*
 * Builds the byte frames that tell the ukulele which of its 144 lights to light, one bit per
 * light. Chord and Meter turn fingerings or loudness into flat string and fret pairs, and Of turns
 * such pairs into a frame.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>What the ukulele's lights are told. Positions are flat pairs of string and fret, both counted from 1.</summary>
static class LedFrames
{
    public const byte Lead = 0xAA;
    public const int Strings = 4;
    public const float Silence = -40;

    public const byte Flashing = 0x56;
    const byte Steady = 0x55;
    const int HeadLength = 2, Lights = 144, MeterFrets = 18;

    /// <summary>
    /// Two head bytes and 144 / 8 = 18 light bytes make 20 bytes.
    /// </summary>
    public static byte[] All(bool isOn) => [Lead, Steady, .. Enumerable.Repeat(isOn ? byte.MaxValue : byte.MinValue, Lights / 8)];

    /// <summary>A steady frame.</summary>
    public static byte[] Of(int stringNum, int[] positions, bool lightsOpenStrings)
    {
        byte[] frame = All(false);
        for (int i = 0; i + 1 < positions.Length; i += 2)
        {
            (int stringNumber, int fret) = (positions[i], positions[i + 1]);
            // A negative fret lights nothing. Fret 0 can light the whole string: with 4 strings
            // that is frets 1 to 36. The test of stringNum comes before the division and guards it
            // against zero.
            if (fret >= 1) Light(frame, stringNum, stringNumber, fret);
            else if (fret == 0 && lightsOpenStrings)
                for (int each = 1; stringNum > 0 && each <= Lights / stringNum; each++) Light(frame, stringNum, stringNumber, each);
        }
        return frame;
    }

    static void Light(byte[] frame, int stringNum, int stringNumber, int fret)
    {
        // Lights are numbered fret by fret. With 4 strings, string 2 at fret 3 gives 2 + 4 * 2 - 1
        // = 9, which is bit 1 of frame[3]. A number outside 0 to 143 is dropped.
        int index = stringNumber + stringNum * (fret - 1) - 1;
        if (index is >= 0 and < Lights) frame[HeadLength + index / 8] |= (byte)(1 << index % 8);
    }

    /// <summary>Open strings are lit only at a capo.</summary>
    public static int[] Chord(int stringNum, sbyte[] frets, int capo)
    {
        List<int> positions = [];
        // With capo 2, frets 0 and 2 become 2 and 4; a negative entry yields no position.
        for (int i = 0; i < Math.Min(stringNum, frets.Length); i++)
            if (frets[i] > 0 || (frets[i] == 0 && capo > 0)) positions.AddRange([i + 1, frets[i] + capo]);
        return [.. positions];
    }

    /// <summary>A bar along the first string and, when it is loud enough, a dancing skyline across the others.</summary>
    public static int[] Meter(float decibels)
    {
        List<int> positions = [];
        // At -38 decibels this is 2 / 5 * 18 = 7.2, rounded up to 8 lights, on frets 18 down to
        // 11. From -35 upwards the bar is full.
        int bar = (int)MathF.Min(MeterFrets, MathF.Ceiling(MathF.Abs(Silence - decibels) / 5 * MeterFrets));
        for (int i = 0; i < bar; i++) positions.AddRange([1, MeterFrets - i]);
        if (decibels < -35) return [.. positions];

        void Band(int lastString, params ReadOnlySpan<int> frets)
        {
            for (int stringNumber = 2; stringNumber <= Math.Min(lastString, Strings); stringNumber++)
                foreach (int fret in frets) positions.AddRange([stringNumber, fret]);
        }
        static int AnyFrom(int lowest) => RandomSource.Range(lowest, Strings + 1);

        // At -22.5 decibels the height is 3: fret 7 lights on strings 2 and 3, frets 6 and 8 on
        // string 2, and frets 5 and 9 stay dark.
        int height = (int)MathF.Ceiling(MathF.Abs(-30 - decibels) / 15 * 6);
        Band(height, 7);
        Band(height - 1, 6, 8);
        Band(height - 2, 5, 9);
        Band(AnyFrom(2), 4);
        Band(AnyFrom(2), 10);
        Band(height, 1, 3, 11, 13);
        Band(height - 1, 2, 12);
        Band(AnyFrom(2), 18);
        // A drawn 1 leaves the fret dark, because Band begins at string 2.
        for (int fret = 17; fret >= 14; fret--) Band(AnyFrom(1), fret);
        return [.. positions];
    }
}
