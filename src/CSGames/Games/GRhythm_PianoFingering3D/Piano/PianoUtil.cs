namespace CSGames;

/// <summary>The 88 keys of a piano, by MIDI number.</summary>
public static class PianoUtil
{
    public static readonly int[] blackKeyArr = [.. Enumerable.Range(21, 88).Where(key => key % 12 is 1 or 3 or 6 or 8 or 10)];
    public static readonly int[] whiteKeyArr = [.. Enumerable.Range(21, 88).Except(blackKeyArr)];
    /// <summary>The white keys, then the black ones.</summary>
    public static readonly int[] keyArr = [.. whiteKeyArr, .. blackKeyArr];
    public static readonly Dictionary<int, int> whiteKeyDic = whiteKeyArr.ToDictionary(key => key);
    public static readonly Dictionary<int, int> blackKeyDic = blackKeyArr.ToDictionary(key => key);
    public static readonly Dictionary<int, int> keyDic = keyArr.ToDictionary(key => key);

    /// <summary>In white keys, both ends counted, a black end as half. 0 for one key, and between keys of two colours.</summary>
    public static float GetKeyDistance(int key1, int key2)
    {
        if (key1 == key2) return 0;
        int whites = whiteKeyArr.Count(key => key >= Math.Min(key1, key2) && key <= Math.Max(key1, key2));
        if (whiteKeyDic.ContainsKey(key1) && whiteKeyDic.ContainsKey(key2)) return whites;
        return blackKeyDic.ContainsKey(key1) && blackKeyDic.ContainsKey(key2) ? whites + 1 : 0;
    }
}
