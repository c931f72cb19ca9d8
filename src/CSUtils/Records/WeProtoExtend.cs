/*
 * Reads a record's field by name as a typed value, with the caller's default as the fallback. Each
 * reader first asks Exists whether there is a record, so the indexer is never reached on null. The
 * number and bool readers then leave conversion to FieldGet_DictionarySO, while AsObj converts
 * nothing and only tests the type.
 */
namespace CSUtils;

/// <summary>A record's field by name, as the type that the caller wants. Nothing here throws.</summary>
public static class WeProtoExtend
{
    const string tag = "WeProtoExtend";

    public static int AsInt(this WeProto weProto, string fieldName, int defValue = 0, bool noExistIsError = false) =>
        Exists(weProto, noExistIsError) ? FieldGet_DictionarySO.ToInt(weProto[fieldName], defValue, noExistIsError) : defValue;

    public static long AsLong(this WeProto weProto, string fieldName, long defValue = 0, bool noExistIsError = false) =>
        Exists(weProto, noExistIsError) ? FieldGet_DictionarySO.ToLong(weProto[fieldName], defValue, noExistIsError) : defValue;

    public static float AsFloat(this WeProto weProto, string fieldName, float defValue = 0, bool noExistIsError = false) =>
        Exists(weProto, noExistIsError) ? FieldGet_DictionarySO.ToFloat(weProto[fieldName], defValue, noExistIsError) : defValue;

    public static bool AsBool(this WeProto weProto, string fieldName, bool defValue = false, bool noExistIsError = false) =>
        Exists(weProto, noExistIsError) ? FieldGet_DictionarySO.ToBool(weProto[fieldName], defValue, noExistIsError) : defValue;

    /// <summary>
    /// A null field gives defValue without a log, even with noExistIsError. The type must match as
    /// it stands: a boxed int 5 read as AsObj&lt;long&gt; gives defValue.
    /// </summary>
    public static T AsObj<T>(this WeProto weProto, string fieldName, T defValue = default, bool noExistIsError = false)
    {
        if (!Exists(weProto, noExistIsError) || weProto[fieldName] is not { } value) return defValue;
        if (value is T wanted) return wanted;
        if (noExistIsError) CLog.E(tag, $"传参错误...参数字典中不存在key....{fieldName}......");
        return defValue;
    }

    static bool Exists(WeProto weProto, bool noExistIsError)
    {
        if (weProto == null && noExistIsError) CLog.E(tag, "数据 weProto == null");
        return weProto != null;
    }
}
