/*
 * Describes one fingering to try, as five keys thumb first with 0 for a finger at rest, together
 * with its technique and hand. TestSets builds the sets that the test panel steps through, out of
 * the small helpers Right, Left, One and Times. DataReverse derives the other hand's version, so
 * that one entry can drive both hands.
 */
using static CSGames.PianoFingeringType;

namespace CSGames;

/// <summary>One built-in step for trying the hands.</summary>
public sealed record PFData(int[] keyArr, PianoFingeringType type, bool IsRight)
{
    /// <summary>The same shape for the other hand, so many semitones away.</summary>
    public static PFData DataReverse(PFData step, int offset)
    {
        // The stack hands the pressed keys back in reverse while the same fingers stay in use,
        // because the thumb lies at the opposite end of the other hand. With an offset of -36,
        // [71, 0, 72, 0, 0] becomes [36, 0, 35, 0, 0].
        var keys = new Stack<int>(step.keyArr.Where(key => key != 0));
        return new PFData(Array.ConvertAll(step.keyArr, key => key == 0 ? 0 : keys.Pop() + offset), step.type, true);
    }

    /// <summary>
    /// The hand is not part of the text; the panel's log shows it by position.
    /// </summary>
    public override string ToString() => $"({CString.ToStr(keyArr)})--{type.ToStr()}";

    /// <summary>Mixed shapes, a short run, then sets that dwell on one technique each.</summary>
    public static PFData[][] TestSets() =>
    [
        [
            Right([54, 57, 62, 64, 66]),
            Left([52, 0, 0, 0, 0]), Left([57, 0, 0, 0, 38]), Left([0, 53, 0, 0, 0]), Left([0, 55, 0, 0, 0]), Left([41, 0, 0, 0, 22]),
            Left([72, 0, 0, 0, 0]), .. Times(2, Left([0, 53, 0, 0, 48])),
            .. Times(2, One(1, 77), One(0, 72), One(1, 60)),
        ],
        [
            One(0, 77), One(1, 76, e02_Interdigital), One(0, 72, e03_FingerExtension), One(1, 67, e02_Interdigital),
            One(0, 72, e01_FingerPiercing), .. Times(3, One(0, 72)),
        ],
        [
            .. Times(5, Right([71, 0, 72, 0, 0]), Right([74, 0, 72, 0, 0], e01_FingerPiercing)),
            .. Times(6, Right([86, 0, 0, 89, 0]), Right([91, 0, 0, 89, 0], e01_FingerPiercing)),
        ],
        [
            .. Times(6, Right([71, 0, 72, 0, 0]), Right([71, 0, 69, 0, 0], e02_Interdigital)),
            .. Times(6, Right([86, 0, 0, 89, 0]), Right([86, 0, 0, 84, 0], e02_Interdigital)),
        ],
        [
            .. Times(5, Right([71, 0, 72, 0, 0]), Right([71, 0, 74, 0, 0], e03_FingerExtension)),
            .. Times(5, Right([86, 0, 0, 89, 0]), Right([86, 0, 0, 91, 0], e03_FingerExtension)),
        ],
        [
            Right([71, 0, 74, 0, 0]), Right([71, 0, 72, 0, 0], e04_FingerContraction),
            Right([86, 0, 0, 91, 0]), Right([86, 0, 0, 89, 0], e04_FingerContraction),
        ],
        [.. Times(5, [One(0, 72), .. Enumerable.Range(1, 4).Select(finger => One(finger, 72, e05_FingerChange))])],
        [Right([72, 74, 76, 77, 79]), Right([72, 74, 76, 77, 79], e06_FingerShift)],
    ];

    static PFData Right(int[] keys, PianoFingeringType type = e00_null) => new(keys, type, true);
    static PFData Left(int[] keys) => new(keys, e00_null, false);
    /// <summary>
    /// Repeats the whole round, not each step: Times(2, a, b) gives a, b, a, b, with the same
    /// objects each time.
    /// </summary>
    static IEnumerable<PFData> Times(int count, params PFData[] steps) => Enumerable.Repeat(steps, count).SelectMany(round => round);

    /// <summary>
    /// The finger counts from 0 at the thumb, so One(1, 77) gives [0, 77, 0, 0, 0]. A finger
    /// outside 0 to 4 throws.
    /// </summary>
    static PFData One(int finger, int key, PianoFingeringType type = e00_null)
    {
        int[] keys = new int[5];
        keys[finger] = key;
        return Right(keys, type);
    }
}
