namespace CSUtils;

public static class CLinq
{
    /// <summary>Keeps the first item for each key.</summary>
    public static List<K> S_ClearRepeat<K, V>(List<K> list, Func<K, V> d_filter) =>
        list == null || d_filter == null ? list : list.DistinctBy(d_filter).ToList();
    public static K[] S_ClearRepeat<K, V>(K[] list, Func<K, V> d_filter) =>
        list == null || d_filter == null ? list : list.DistinctBy(d_filter).ToArray();
    public static Dictionary<K, V> S_ClearRepeat<K, V, P>(Dictionary<K, V> dic, Func<KeyValuePair<K, V>, P> d_filter) =>
        dic == null || d_filter == null ? dic : new(dic.DistinctBy(d_filter));
}
