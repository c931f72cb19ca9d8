using System.Globalization;

namespace CSUtils;

/// <summary>The settings of the process as texts, with typed getters that log what they answer.</summary>
public static class CSConfig
{
    const string tag = "CSConfig";

    public static bool isStage3d { get; set; }
    public static bool isStage3dEditor { get; set; }
    public static Dictionary<string, string> appCfgDic = [];
    /// <summary>For each key that came from a configuration text, its whole line.</summary>
    public static Dictionary<string, string> rawDataDic = [];

    public static void SetStage3d(bool isStage3d, bool isStage3dEditor)
    {
        CSConfig.isStage3d = isStage3d;
        CSConfig.isStage3dEditor = isStage3dEditor;
    }

    public static void LoadData(string cfgData, string path = null) =>
        FieldGet_Dictionary.LoadData(cfgData, ref appCfgDic, ref rawDataDic, path);

    /// <summary>Keeps the key as it is, while texts are stored under lower-case keys.</summary>
    public static void RegisterData(string key, string value, string callLog = "") => appCfgDic[key] = value;

    public static string GetStr(string key, string defValue = "", bool nullIsError = false)
    {
        string value = FieldGet_Dictionary.GetStr(appCfgDic, key, defValue, nullIsError);
        if (CLog.IsHeard) CLog.i(tag, $"获取数据.GetStr.......{key}={Secrets.Shown(key, value)}.....{Secrets.Shown(key, defValue)}");
        return value;
    }

    public static int GetInt(string key, int defValue = 0, bool nullIsError = false) =>
        Answer("GetInt", key, FieldGet_Dictionary.GetInt(appCfgDic, key, defValue, nullIsError), defValue);
    public static float GetFloat(string key, float defValue = 0, bool nullIsError = false) =>
        Answer("GetFloat", key, FieldGet_Dictionary.GetFloat(appCfgDic, key, defValue, nullIsError), defValue);
    public static long GetLong(string key, long defValue = 0, bool nullIsError = false) =>
        Answer("GetLong", key, FieldGet_Dictionary.GetLong(appCfgDic, key, defValue, nullIsError), defValue);
    public static bool GetBool(string key, bool defValue = false, bool nullIsError = false) =>
        Answer("GetBool", key, FieldGet_Dictionary.GetBool(appCfgDic, key, defValue, nullIsError), defValue);

    static T Answer<T>(string getter, string key, T value, T defValue)
    {
        if (CLog.IsHeard && !Secrets.IsSecret(key))
            CLog.i(tag, string.Create(CultureInfo.InvariantCulture, $"获取数据.{getter}.......{key}={value}.....{defValue}"));
        return value;
    }
}
