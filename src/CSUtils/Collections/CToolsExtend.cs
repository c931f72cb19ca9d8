namespace CSUtils;

public static class CToolsExtend
{
    public static int S_FindIndex<T>(this T[] arr, Func<T, bool> d_condition) => Array.FindIndex(arr, item => d_condition(item));

    /// <summary>The same dictionary, listed by ascending key from now on.</summary>
    public static Dictionary<int, T> S_字典健值排序<T>(this Dictionary<int, T> dic)
    {
        var pairs = dic.OrderBy(pair => pair.Key).ToArray();
        dic.Clear();
        foreach (var (key, value) in pairs) dic.Add(key, value);
        return dic;
    }

    public static List<T> S_随机排序<T>(this List<T> list) => [.. list.ToArray().S_随机排序()];

    public static T[] S_随机排序<T>(this T[] list)
    {
        T[] shuffled = [.. list];
        Random.Shared.Shuffle(shuffled);
        return shuffled;
    }

    /// <summary>Draws so many items without putting one back.</summary>
    public static List<T> S_随机排序2<T>(this List<T> list0, int listLength)
    {
        if (listLength > list0.Count)
            throw new ArgumentOutOfRangeException(nameof(listLength), $"{listLength} items asked of {list0.Count}");
        return list0.S_随机排序().GetRange(0, listLength);
    }
}
