using System.Globalization;

namespace CSUtils;

/// <summary>
/// Typed values out of parameter maps whose values may be of any type.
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

    // A value converts only into its own type; flags and texts into every one.

    public static int ToInt(object value, int defValue = 0, bool noExistIsError = false) =>
        value is string text
            ? FieldGet_Dictionary.ToInt(text)
            : Cast("int", value, defValue, noExistIsError, flag => flag ? 1 : 0, number => (int)number);

    public static long ToLong(object value, long defValue = 0, bool noExistIsError = false) =>
        value is string text
            ? FieldGet_Dictionary.ToLong(text)
            : Cast("long", value, defValue, noExistIsError, flag => flag ? 1 : 0, number => (long)number);

    public static float ToFloat(object value, float defValue = 0, bool noExistIsError = false) =>
        value is string text ? FieldGet_Dictionary.ToFloat(text)
        : Cast("float", value, defValue, noExistIsError, flag => flag ? 1 : 0,
            number => number is int or Enum ? (int)number : (float)number);

    public static bool ToBool(object value, bool defValue = false, bool noExistIsError = false) =>
        value is string text ? FieldGet_Dictionary.ToBool(text)
        : Cast("bool", value, defValue, noExistIsError, flag => flag,
            number => number is ulong wide ? wide != 0 : (long)number != 0, takesEnums: false);

    static T Cast<T>(
        string type, object value, T defValue, bool missingIsError, Func<bool, T> ofFlag, Func<object, T> ofNumber, bool takesEnums = true)
    {
        switch (value)
        {
            case null:
                if (missingIsError) CLog.Ex(tag, "数据null...无法将数据转化为" + type + "....");
                return defValue;
            case bool flag: return ofFlag(flag);
            case Enum when takesEnums:
            case sbyte or byte or short or int or uint or long or ulong or float or double:
                try { return ofNumber(value); }
                catch (InvalidCastException e) { CLog.Ex(tag, $"数据解析失败...无法将数据转化为{type}....{Str(value)}", e); }
                return defValue;
            default:
                CLog.Ex(tag, $"数据解析失败...类型获取失败....{value}...{value.GetType().Name}");
                return defValue;
        }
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

    public static Dictionary<string, string> ToStrStr(Dictionary<string, object> dic) =>
        dic?.ToDictionary(entry => entry.Key, entry => Str(entry.Value));
    public static Dictionary<string, object> ToStrObj(Dictionary<string, string> dic) =>
        dic?.ToDictionary(entry => entry.Key, entry => (object)entry.Value);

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
