using System.Text;

namespace CSUtils;

// For callers that describe values by their codes; the type's name counts for values with a codec.
public static partial class WeProtoStrTools
{
    /// <summary>A value that can't be written is logged and left out.</summary>
    public static void WriteStrObj(StringBuilder text, object value, EBaseType code, string typeStr)
    {
        if (value == null) return;
        if (code is EBaseType.e020_obj or EBaseType.e026_list or EBaseType.e037_dic) CLog.E(tag, "---数组不能直接调用这个方法10");
        else if (code != EBaseType.e022_weCustomType) WriteGuarded(text, value, code, WriteStrObj);
        else if (!string.IsNullOrEmpty(typeStr))
            WriteGuarded(text, value, code, (into, it) => CBaseType.CodecOf(CBaseType.StoredType(code, typeStr)).WriteStrObj(into, it));
    }

    public static void WriteStrObjArr(StringBuilder text, Array items, EBaseType code, string typeStr)
    {
        foreach (object item in items ?? Array.Empty<object>())
        {
            WriteStrObj(text, item, code, typeStr);
            text.Append(itemEnd);
        }
    }

    public static void WriteStrObjArrArr(StringBuilder text, Array rows, EBaseType code, string typeStr)
    {
        foreach (object row in rows ?? Array.Empty<object>())
        {
            int start = text.Length;
            WriteStrObjArr(text, row as Array, code, typeStr);
            EndRow(text, start, row);
        }
    }

    /// <summary>A value of an enumeration comes as its number.</summary>
    public static object ReadStrObj(string text, EBaseType code, Dictionary<int, WeProto> records, string typeStr) =>
        ReadStrObj(text.Trim(), code == EBaseType.e017_Enum ? typeof(int) : CBaseType.StoredType(code, typeStr), records);

    public static object[] ReadStrArr(string text, EBaseType code, Dictionary<int, WeProto> records, string typeStr) =>
        Array.ConvertAll(Items(text, false), item => ReadStrObj(item, code, records, typeStr));

    public static object[][] ReadStrArrArr(string text, EBaseType code, Dictionary<int, WeProto> records, string typeStr) =>
        Array.ConvertAll(Items(text, true), row => ReadStrArr(row, code, records, typeStr));

    public static List<object> ReadStrList(string text, EBaseType code, Dictionary<int, WeProto> records, string typeStr) =>
        [.. ReadStrArr(text, code, records, typeStr)];

    /// <summary>Written files end each item with a separator, people put them between.</summary>
    static string[] Items(string text, bool areRows)
    {
        string[] items = text.Split(areRows ? rowEnds : itemEnds, StringSplitOptions.TrimEntries);
        return items[^1] == "" ? items[..^1] : items;
    }
}
