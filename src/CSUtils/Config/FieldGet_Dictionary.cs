using System.Globalization;

namespace CSUtils;

/// <summary>Reads configuration text, and typed values out of text maps. Bad or missing values give the caller's default.</summary>
public static class FieldGet_Dictionary
{
    const string tag = "FieldGet_Dictionary";

    /// <summary>Expands path and build macros in values.</summary>
    public static Func<string, string> onDataPathFix;

    /// <summary>
    /// One "key=value" or "key value" a line. A value ends at the next blank or equals sign.
    /// </summary>
    public static void LoadData(string text, ref Dictionary<string, string> dic, ref Dictionary<string, string> rawDic, string callLog = "")
    {
        dic ??= [];
        rawDic ??= [];
        if (string.IsNullOrEmpty(text))
        {
            if (callLog != null) CLog.E(tag, "读取的配置==null......" + callLog);
            return;
        }
        if (callLog != null) CLog.i(tag, callLog + "..." + Secrets.HideSettings(text));

        foreach (string line in Lines(text))
        {
            if (!Split(line, out string key, out string value)) continue;
            dic[key] = onDataPathFix == null ? value : onDataPathFix(value);
            if (!key.StartsWith("//", StringComparison.Ordinal)) rawDic[key] = line;
        }
    }

    internal static string[] Lines(string text) => text.Replace("\r", "").Split('\n');

    internal static bool Split(string line, out string key, out string value)
    {
        string[] pieces = line.Split(['=', ' '], StringSplitOptions.RemoveEmptyEntries);
        key = pieces.Length > 1 ? pieces[0].ToLowerInvariant() : null;
        value = pieces.Length > 1 ? pieces[1] : null;
        return key != null;
    }

    public static string GetStr(Dictionary<string, string> dic, string key, string defValue = "", bool noExistIsError = false) =>
        Find(dic, key, noExistIsError, out string text) ? text : defValue;
    public static int GetInt(Dictionary<string, string> dic, string key, int defValue = 0, bool noExistIsError = false) =>
        Find(dic, key, noExistIsError, out string text) ? ToInt(text, defValue, noExistIsError) : defValue;
    public static long GetLong(Dictionary<string, string> dic, string key, long defValue = 0, bool noExistIsError = false) =>
        Find(dic, key, noExistIsError, out string text) ? ToLong(text, defValue, noExistIsError) : defValue;
    public static float GetFloat(Dictionary<string, string> dic, string key, float defValue = 0, bool noExistIsError = false) =>
        Find(dic, key, noExistIsError, out string text) ? ToFloat(text, defValue, noExistIsError) : defValue;
    public static bool GetBool(
        Dictionary<string, string> dic, string key, bool defValue = false, bool noExistIsError = false,
        string callLog = "") =>
        Find(dic, key, noExistIsError, out string text) ? ToBool(text, defValue, noExistIsError) : defValue;

    public static int ToInt(string text, int defValue = 0, bool noExistIsError = false) =>
        int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out int value)
            ? value
            : Fail("int", text, defValue, noExistIsError);

    public static long ToLong(string text, long defValue = 0, bool noExistIsError = false) =>
        long.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out long value)
            ? value
            : Fail("long", text, defValue, noExistIsError);

    public static float ToFloat(string text, float defValue = 0, bool noExistIsError = false) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out float value)
            ? value
            : Fail("float", text, defValue, noExistIsError);

    /// <summary>"1" and "true" are true, any other text is false; only a missing one gives the default.</summary>
    public static bool ToBool(string text, bool defValue = false, bool noExistIsError = false, string callLog = "") =>
        string.IsNullOrEmpty(text) ? Fail("bool", text, defValue, noExistIsError) : text.Trim().ToLowerInvariant() is "1" or "true";

    static T Fail<T>(string type, string text, T defValue, bool isError)
    {
        if (isError) CLog.Ex(tag, (string.IsNullOrEmpty(text) ? "数据null" : "数据解析失败") + "...无法将数据转化为" + type + "...." + text);
        return defValue;
    }

    public static bool HasKey(Dictionary<string, string> dic, string key) => FindKey(dic, key, out _);

    static bool Find(Dictionary<string, string> dic, string key, bool noExistIsError, out string text)
    {
        if (FindKey(dic, key, out text)) return true;
        if (noExistIsError && dic != null && !string.IsNullOrEmpty(key)) CLog.Ex(tag, "传参错误...参数字典中不存在key...." + key + "......");
        return false;
    }

    /// <summary>As asked for, then in lower case.</summary>
    internal static bool FindKey<T>(Dictionary<string, T> dic, string key, out T value)
    {
        value = default;
        return dic != null
            && !string.IsNullOrEmpty(key)
            && (dic.TryGetValue(key, out value) || dic.TryGetValue(key.ToLowerInvariant(), out value));
    }

    /// <summary>Takes the texts as key, value, key, value; a last key without a value is dropped.</summary>
    public static Dictionary<string, string> SetAddArr(Dictionary<string, string> dic, int startPos, params IReadOnlyList<string> arr)
    {
        dic ??= [];
        for (int i = startPos; i + 1 < arr.Count; i += 2) dic[arr[i].ToLowerInvariant()] = arr[i + 1];
        return dic;
    }

    public static Dictionary<string, string> ToDic(IReadOnlyList<string> arr, int startPos = 0) => SetAddArr(null, startPos, arr);

    public static Dictionary<string, string> SetAddDic(Dictionary<string, string> dic, Dictionary<string, string> other)
    {
        if (dic == null || other == null) return dic;
        foreach (var (key, value) in other) dic[key] = value;
        return dic;
    }
}
