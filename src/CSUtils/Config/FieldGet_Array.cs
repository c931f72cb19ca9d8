namespace CSUtils;

/// <summary>The older reader of configuration text: one map, the macros expanded in the whole text.</summary>
public static class FieldGet_Array
{
    const string tag = "DictionaryUtils";

    public static Func<string, string> onDataPathFix;

    public static void LoadData(string text, ref Dictionary<string, string> dic, string logStr = "")
    {
        dic ??= [];
        if (string.IsNullOrEmpty(text))
        {
            CLog.E(tag, "读取的配置==null......" + logStr);
            return;
        }
        if (onDataPathFix != null) text = onDataPathFix(text);
        CLog.i(tag, "数据解析_______" + logStr + Secrets.HideSettings(text));
        foreach (string line in FieldGet_Dictionary.Lines(text))
            if (FieldGet_Dictionary.Split(line, out string key, out string value)) dic[key] = value;
    }

    // Nothing is ever read through these; callers get what they brought.
    public static string GetStr(ArrayDic data, string key, int index, string defValue = "") => defValue;
    public static int GetInt(ArrayDic data, string key, int index, int defValue = 0) => defValue;
    public static float GetFloat(ArrayDic data, string key, int index, float defValue = 0) => defValue;
    public static bool GetBool(ArrayDic data, string key, int index, bool defValue = false) => defValue;
    public static long GetLong(ArrayDic data, string key, int index, long defValue = 0) => defValue;
}
