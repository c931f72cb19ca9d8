using System.Collections;

namespace CSUtils;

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

    public static T[] CopyNewArr_obs<T>(object obj) =>
        ((IEnumerable)obj).Cast<object>().Select(item => item is T t ? t : default).ToArray();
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
