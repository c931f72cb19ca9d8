using System.Globalization;

namespace CSUtils;

/// <summary>
/// Typed values out of parameter maps whose values may be of any type. Numbers from scripts arrive as doubles or 64-bit
/// integers; they convert to the asked type whenever nothing is lost.
/// </summary>
public static class FieldGet_DictionarySO
{
    const string tag = "字典工具";

    public static bool HasKey(Dictionary<string, object> dic, string key) => FieldGet_Dictionary.FindKey(dic, key, out _);

    public static string GetStr(Dictionary<string, object> dic, string key, string defValue = "", bool noExistIsError = false) =>
        Find(dic, key, noExistIsError, out object value) ? Str(value) : defValue;
    public static int GetInt(Dictionary<string, object> dic, string key, int defValue = 0, bool noExistIsError = false) =>
        Find(dic, key, noExistIsError, out object value) ? ToInt(value, defValue) : defValue;
    public static long GetLong(Dictionary<string, object> dic, string key, long defValue = 0, bool noExistIsError = false) =>
        Find(dic, key, noExistIsError, out object value) ? ToLong(value, defValue) : defValue;
    public static float GetFloat(Dictionary<string, object> dic, string key, float defValue = 0, bool noExistIsError = false) =>
        Find(dic, key, noExistIsError, out object value) ? ToFloat(value, defValue) : defValue;
    public static bool GetBool(Dictionary<string, object> dic, string key, bool defValue = false, bool noExistIsError = false) =>
        Find(dic, key, noExistIsError, out object value) ? ToBool(value, defValue) : defValue;

    public static object GetObj(Dictionary<string, object> dic, string key, object defValue = null, bool noExistIsError = false)
    {
        if (FieldGet_Dictionary.FindKey(dic, key, out object value)) return value;
        if (noExistIsError) CLog.Ee(tag, "传参错误...参数字典中不存在key...." + key + "......");
        return defValue;
    }

    public static T GetObj<T>(Dictionary<string, object> dic, string key, T defValue = default, bool noExistIsError = false)
    {
        FieldGet_Dictionary.FindKey(dic, key, out object value);
        if (value is T found) return found;
        if (value != null && noExistIsError) CLog.Ex(tag, "传参错误...参数字典中不存在key...." + key + "......");
        return defValue;
    }

    public static int ToInt(object value, int defValue = 0, bool noExistIsError = false)
    {
        if (value is string text) return FieldGet_Dictionary.ToInt(text);
        if (Whole(value, out long number) && number == (int)number) return (int)number;
        return Fail("int", value, defValue, noExistIsError);
    }

    public static long ToLong(object value, long defValue = 0, bool noExistIsError = false)
    {
        if (value is string text) return FieldGet_Dictionary.ToLong(text);
        return Whole(value, out long number) ? number : Fail("long", value, defValue, noExistIsError);
    }

    public static float ToFloat(object value, float defValue = 0, bool noExistIsError = false) => value switch
    {
        string text => FieldGet_Dictionary.ToFloat(text),
        float number => number,
        double number => (float)number,
        _ => Whole(value, out long number) ? number : Fail("float", value, defValue, noExistIsError),
    };

    public static bool ToBool(object value, bool defValue = false, bool noExistIsError = false) => value switch
    {
        string text => FieldGet_Dictionary.ToBool(text),
        Enum => Fail("bool", value, defValue, noExistIsError),
        _ => Whole(value, out long number) ? number != 0 : Fail("bool", value, defValue, noExistIsError),
    };

    static bool Whole(object value, out long number)
    {
        const double limit = 9.2e18;
        number = 0;
        switch (value)
        {
            case bool flag: number = flag ? 1 : 0; return true;
            case double d: number = (long)d; return Math.Abs(d) < limit && number == d;
            case float f: number = (long)f; return Math.Abs(f) < limit && number == f;
            case ulong u: number = (long)u; return u <= long.MaxValue;
            case Enum or sbyte or byte or short or ushort or int or uint or long: number = Convert.ToInt64(value, CultureInfo.InvariantCulture); return true;
            default: return false;
        }
    }

    static T Fail<T>(string type, object value, T defValue, bool missingIsError)
    {
        if (value is not (null or IConvertible)) CLog.Ex(tag, $"数据解析失败...类型获取失败....{value}...{value.GetType().Name}");
        else if (value != null) CLog.Ex(tag, "数据解析失败...无法将数据转化为" + type + "...." + Str(value));
        else if (missingIsError) CLog.Ex(tag, "数据null...无法将数据转化为" + type + "....");
        return defValue;
    }

    static string Str(object value) => Convert.ToString(value, CultureInfo.InvariantCulture) ?? "";

    static bool Find(Dictionary<string, object> dic, string key, bool noExistIsError, out object value)
    {
        if (FieldGet_Dictionary.FindKey(dic, key, out value)) return true;
        if (noExistIsError && dic != null && !string.IsNullOrEmpty(key)) CLog.Ex(tag, "传参错误...参数字典中不存在key...." + key + "......");
        return false;
    }

    /// <summary>Adds every value under its lower-case key too.</summary>
    public static Dictionary<string, object> ToKeyLower(Dictionary<string, object> dic)
    {
        if (dic == null) return null;
        foreach (var (key, value) in dic.ToArray()) dic[key.ToLowerInvariant()] = value;
        return dic;
    }

    public static Dictionary<string, string> ToStrStr(Dictionary<string, object> dic) => dic?.ToDictionary(entry => entry.Key, entry => Str(entry.Value));
    public static Dictionary<string, object> ToStrObj(Dictionary<string, string> dic) => dic?.ToDictionary(entry => entry.Key, entry => (object)entry.Value);

    /// <summary>Takes the items as key, value, key, value; a last key without a value is dropped.</summary>
    public static Dictionary<string, object> SetAddArr(Dictionary<string, object> dic, int startPos, IReadOnlyList<object> arr)
    {
        dic ??= [];
        for (int i = startPos; i + 1 < arr.Count; i += 2) dic[Str(arr[i]).ToLowerInvariant()] = arr[i + 1];
        return dic;
    }

    public static Dictionary<string, object> SetAddDic(Dictionary<string, object> dic, Dictionary<string, object> other)
    {
        if (dic == null || other == null) return dic;
        foreach (var (key, value) in other) dic[key] = value;
        return dic;
    }

    public static Dictionary<string, object> ToDicSO(IReadOnlyList<object> arr, int startPos = 0) => SetAddArr(null, startPos, arr);
    public static Dictionary<string, object> ToDic(IReadOnlyList<object> arr, int startPos = 0) => SetAddArr(null, startPos, arr);

    /// <summary>Sets the record's fields of these names.</summary>
    public static bool CopyToWeProto(Dictionary<string, object> dic, WeProto weProto, bool noExistIsError = false)
    {
        if (dic == null || weProto == null) return false;
        foreach (var (key, value) in dic) weProto[key] = value;
        return true;
    }
}
