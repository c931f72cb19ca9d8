using System.Collections;

namespace CSUtils;

/// <summary>A text map with two text arrays beside it.</summary>
public class ArrayDic
{
    public Dictionary<string, string> dic = [];
    public string[] originArr;
    public string[] arr;
}

/// <summary>Joins arrays and makes typed ones out of loose collections.</summary>
public static class CArray
{
    public static bool isExist<T>(T[] arr, T obj) => arr != null && obj != null && Array.Exists(arr, item => obj.Equals(item));
    public static T[] ArrayAdd<T>(T[] arr, T[] arr2) => [.. arr, .. arr2];
    public static T[] SetAddT<T>(T[] _arr, params T[] paraArr) => _arr == null ? paraArr : [.. _arr, .. paraArr];
    public static string[] SetAddStr(string str, params string[] strArr) => [str, .. strArr];
    public static string[] SetAddStr(string[] _arr, params string[] strArr) => SetAddT(_arr, strArr);

    public static T[] CopyNewArr<T>(object obj)
    {
        if (obj is not ICollection from) return [];
        var copy = new T[from.Count];
        if (from is Array array) Array.Copy(array, copy, copy.Length);
        else from.CopyTo(copy, 0);
        return copy;
    }

    public static T[] ToNewArr<T>(object obj) => CopyNewArr<T>(obj);

    /// <summary>Missing inner collections of a list leave empty places at the end.</summary>
    public static T[][] CopyNewArrArr<T>(object obj)
    {
        if (obj is Array array) return array.Cast<Array>().Select(CopyNewArr<T>).ToArray();
        if (obj is not ICollection from) return [];
        var copy = new T[from.Count][];
        int count = 0;
        foreach (object inner in from)
            if (inner != null) copy[count++] = CopyNewArr<T>((ICollection)inner);
        return copy;
    }

    public static T[][] ToNewArrArr<T>(object obj) => CopyNewArrArr<T>(obj);

    public static T[] CopyNewArr_obs<T>(object obj) => ((IEnumerable)obj).Cast<object>().Select(item => item is T t ? t : default).ToArray();
    public static T[] ListToNewArr<T>(object obj) => obj == null ? null : ((IEnumerable)obj).OfType<T>().ToArray();

    public static T[][] ToNewArrArr_obs<T>(object obj)
    {
        if (obj is not Array outer) return null;
        var copy = new T[outer.Length][];
        int count = 0;
        foreach (Array inner in outer.OfType<Array>())
        {
            T[] items = copy[count++] = new T[inner.Length];
            int index = 0;
            foreach (object item in inner)
                if (item != null) items[index++] = item is T t ? t : default;
        }
        return copy;
    }

    public static bool IsEqual(int[] arr, int[] arr2) => arr != null && arr2 != null && arr.AsSpan().SequenceEqual(arr2);
    public static int[] ToIntArr(ushort[] arr) => arr == null ? [] : Array.ConvertAll(arr, item => (int)item);
}

public static class CLinq
{
    /// <summary>Keeps the first item for each key.</summary>
    public static List<K> S_ClearRepeat<K, V>(List<K> list, Func<K, V> d_filter) => list == null || d_filter == null ? list : list.DistinctBy(d_filter).ToList();
    public static K[] S_ClearRepeat<K, V>(K[] list, Func<K, V> d_filter) => list == null || d_filter == null ? list : list.DistinctBy(d_filter).ToArray();
    public static Dictionary<K, V> S_ClearRepeat<K, V, P>(Dictionary<K, V> dic, Func<KeyValuePair<K, V>, P> d_filter) => dic == null || d_filter == null ? dic : new(dic.DistinctBy(d_filter));
}

public static class CDictionary
{
    public static Dictionary<TK, TV> Clone<TK, TV>(Dictionary<TK, TV> dic) => new(dic);
}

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
        if (listLength > list0.Count) throw new ArgumentOutOfRangeException(nameof(listLength), $"{listLength} items asked of {list0.Count}");
        return list0.S_随机排序().GetRange(0, listLength);
    }
}
