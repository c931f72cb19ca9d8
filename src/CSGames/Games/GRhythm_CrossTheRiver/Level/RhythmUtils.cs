/*
 * Turns beats into keys and lengths, and cuts a run of beats into rhythm boxes. The static
 * constructor fills two lookup tables once, and GetLength and GetIndex read them. GetRhythmGroup
 * adds up lengths until a box is full, then hands the groups with their whole lengths to ReadBgt,
 * which builds the RhythmData.
 */
using com.quorble.BGT.structs;

namespace CrossTheRiver;

/// <summary>A key is a note value (4 for a quarter), plus 1000 when dotted or 2000 when double-dotted. Lengths are quarter notes.</summary>
public static class RhythmUtils
{
    /// <summary>
    /// Half of the shortest plain length in the table (4 / 512 quarters), so it forgives rounding
    /// but never a missing plain note.
    /// </summary>
    const float box_groupLimit = 1f / 256;
    const int Unknown = 1000, Dotted = 1000, DoubleDotted = 2000, LongestBox = 5;

    static readonly Dictionary<int, int> pow_indexDic = [];
    static readonly Dictionary<int, float> pow_lengthDic = [];

    static RhythmUtils()
    {
        // Plain keys run from 1 to 512, dotted ones from 1001 to 1512 and double-dotted ones from
        // 2001 to 2512, so they never collide.
        for (int power = 0; power <= 9; power++)
        {
            int key = 1 << power;
            pow_indexDic[key] = power;
            pow_lengthDic[key] = 4f / key;
            pow_lengthDic[key + Dotted] = 1.5f * 4 / key;
            pow_lengthDic[key + DoubleDotted] = 1.75f * 4 / key;
            (int once, int twice) = (key + Dotted, key + DoubleDotted);
            CLog.i(nameof(RhythmUtils),
                $"设置.箱子长度......{power}.......{key}=={GetLength(key)}......{once}=={GetLength(once)}.......{twice}=={GetLength(twice)}");
        }
    }

    public static int GetKey(BeatRender beat) => beat.duration + Dotted * beat.isDotted + DoubleDotted * beat.isDoubleDotted;
    public static float GetLength(int key) => pow_lengthDic.GetValueOrDefault(key, Unknown);
    /// <summary>
    /// The power of two: 4 gives 2 and 16 gives 4. A duration outside the table gives 1000.
    /// </summary>
    public static int GetIndex(int duration) => pow_indexDic.GetValueOrDefault(duration, Unknown);

    /// <summary>Cuts the beats into boxes wherever a whole number of quarters is full.</summary>
    /// <param name="number">The quarters of all boxes together.</param>
    public static RhythmData[] GetRhythmGroup(BeatRender[] beatRenderArr, int boxMaxNumber, out float useBgtTime, out int number)
    {
        List<BeatRender[]> groups = [];
        List<int> lengths = [];
        float sum = useBgtTime = 0;
        for (int i = 0, first = 0; i < beatRenderArr.Length && groups.Count < boxMaxNumber; i++)
        {
            int key = GetKey(beatRenderArr[i]);
            sum += GetLength(key);
            useBgtTime += beatRenderArr[i].beatTime;
            int whole = (int)MathF.Round(sum);
            // A dotted quarter leaves the sum at 1.5, so the box stays open; an eighth makes it 2
            // and closes it with length 2. From 5 quarters on a box closes even on a fraction,
            // which also ends a box at once on an unknown key, whose length is 1000.
            bool isFull = sum >= LongestBox || whole is >= 1 and < LongestBox && MathF.Abs(sum - whole) <= box_groupLimit;
            CLog.i(nameof(RhythmUtils), $"节奏{i}.....key={key}...单个长度={GetLength(key)}.....foldLen={sum}........isMerge={isFull}");
            if (!isFull) continue;
            groups.Add(beatRenderArr[first..(i + 1)]);
            lengths.Add(whole);
            string keys = string.Join('_', groups[^1].Select(GetKey));
            CLog.i(nameof(RhythmUtils), $"节奏组拆分{i}.......keys={keys}....foldLen={sum}...len={whole}");
            (first, sum) = (i + 1, 0);
        }
        number = lengths.Sum();
        return ReadBgt([.. groups], [.. lengths]);
    }

    public static RhythmData[] ReadBgt(BeatRender[][] beatRenderArrArr, int[] lengthArr) =>
    [
        .. beatRenderArrArr.Select((beats, i) => new RhythmData
        {
            beatRenderArr = beats,
            durationArr = [.. beats.Select(GetKey)],
            boxLength = lengthArr[i],
            rhythmKey = string.Join('_', beats.Select(GetKey)),
        }),
    ];
}
