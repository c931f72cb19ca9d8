/*
 * Widens byte arrays to int arrays and spells arrays out as text, the nested ones by spelling each
 * row with the method for flat ones.
 */
using System.Text;

namespace com.quorble.common;

public static class ConvertUtil
{
    public static int[] byteArr2IntArr(byte[] datas) => Array.ConvertAll(datas, b => (int)b);
    public static int[] sbyteArr2IntArr(sbyte[] datas) => Array.ConvertAll(datas, b => (int)b);

    /// <summary>"[1,2,]"; the last comma belongs to the form.</summary>
    public static string arrToString<T>(T[] arr)
    {
        if (arr == null) return "null";
        var text = new StringBuilder("[");
        // Invariant formatting writes 1.5 with a point in any culture.
        foreach (T item in arr) text.Append(item == null ? "null" : FormattableString.Invariant($"{item}")).Append(',');
        return text.Append(']').ToString();
    }

    /// <summary>
    /// A missing row stays visible: the rows {1,2} and null give "[[1,2,],null,]".
    /// </summary>
    public static string arrArrToString<T>(T[][] arr)
    {
        if (arr == null) return "null";
        var text = new StringBuilder("[");
        foreach (T[] row in arr) text.Append(arrToString(row)).Append(',');
        return text.Append(']').ToString();
    }
}
