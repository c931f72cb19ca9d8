using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>
/// The program's settings: "AppConfig.txt" of the sandbox or of the package, a remote file merged over it, and what the
/// service's start-up answer adds. Keys are found whatever their case.
/// </summary>
public static class AppConfig
{
    const string tag = "AppConfig";
    const string fileName = "AppConfig.txt";

    public static bool isDebug { get; set; }
    public static bool isShowTestUI { get; set; }
    public static bool isUseAssetBundleLoad { get; set; } = true;
    public static bool isUseNetworkUpdate { get; set; }

    public static Dictionary<string, string> appCfgDic = [];
    /// <summary>Whole source lines, for editing.</summary>
    public static Dictionary<string, string> rawDataDic = [];

    static AppConfig() => FrameLoop.Beginning += () =>
    {
        (isDebug, isShowTestUI, isUseAssetBundleLoad, isUseNetworkUpdate) = (false, false, true, false);
        (appCfgDic, rawDataDic, CSConfig.appCfgDic, CSConfig.rawDataDic) = ([], [], [], []);
    };

    public static void Init()
    {
        FieldGet_Dictionary.onDataPathFix = StgFile.DataPathFix;
        appInit_load("");
    }

    /// <summary>Reads everything anew. Keys that earlier texts brought stay.</summary>
    public static void LoadData(bool isForceLoad = false)
    {
        appInit_load("");
        HttpReqDebugCfg();
        _RefreshData();
        // No server is known for settings by product and version.
        CLog.i(tag, $"无法请求线上Cfg....app/cfg/{Platform.AppId}/{Platform.ProductName}_{Platform.AppVersion}.txt....");
    }

    public static string appInit_load(string callLog = null)
    {
        string sandboxFile = Platform.DataFolder + "/" + fileName;
        // A new package brings its own settings.
        if (BuildInfo.appOpenType == EAppOpenType.e03_coverInstall) CFile.DeleteFile(sandboxFile, null);

        bool isSandbox = File.Exists(sandboxFile);
        CLog.i(tag, isSandbox ? "AppConfig.加载.沙盒数据......." + sandboxFile : "AppConfig.加载.StreamingAssets/AppConfig.txt");
        string text = isSandbox ? CFile.ReadAllText(sandboxFile, null) : StgFile.ReadAllText_StreamingAssets(fileName, "");
        RegisterCfg(text, callLog);
        _RefreshData();
        return text;
    }

    static void _RefreshData()
    {
        isDebug = GetBool("isDebug", isDebug, false, null);
        isShowTestUI = GetBool("isShowTestUI", isShowTestUI, false, null);
        isUseNetworkUpdate = GetBool("isUseNetworkUpdate", isUseNetworkUpdate, false, null);
        // The program always plays from bundles, whatever the file says.
        isUseAssetBundleLoad = true;
    }

    static void HttpReqDebugCfg()
    {
        string url = GetStr("cfgUrl", "");
        if (url == "") return;
        if (!url.EndsWith(".txt", StringComparison.Ordinal)) url += "/" + fileName;

        if (!WebCall.IsSafeSource(url))
        {
            CLog.Ex(tag, "cfgUrl must begin with https; its settings are left out: " + url);
            return;
        }
        CLog.E(tag, $"WWWW.请求cfgUrl.....{url}.........网络模式={Platform.Network}");
        WaitForNetwork();
        StgHttp.SendSync(url, 200, out bool isSuccess, out int code, out string text);
        if (isSuccess) RegisterCfg(text, url);
        else SystemTipsUI.TipsView("请重新下载新包", $"远程.AppConfig.{code}请求失败\n\n当前app已过时", "下载新包", () =>
        {
            CLog.Ee(tag, "HttpForceGetReq.请求cfgUrl.失败...." + url + " ");
            Platform.OpenAddress(GetStr("jenkinsDowmloadUrl", ""));
            Platform.Quit();
        });
    }

    /// <summary>Just after the device has woken, its network may need a moment.</summary>
    static void WaitForNetwork()
    {
        var waited = System.Diagnostics.Stopwatch.StartNew();
        if (!SpinWait.SpinUntil(() => Platform.Network != NetworkKind.None, TimeSpan.FromSeconds(2))) CLog.E(tag, "没有网络....被迫停止.....");
        CLog.E(tag, $"AppConfig.cfgUrl.等待网络的时间.......{waited.Elapsed.TotalSeconds}");
    }

    public static void RegisterCfg(string dataStr, string callLog)
    {
        if (callLog != null) CLog.E(tag, "AppConfig注册数据......" + callLog + "......" + Secrets.HideSettings(dataStr));
        FieldGet_Dictionary.LoadData(dataStr, ref appCfgDic, ref rawDataDic, callLog);
        foreach ((string key, string value) in appCfgDic) CSConfig.RegisterData(key, value, callLog);
    }

    public static void RegisterData(string key, string value)
    {
        CLog.E(tag, "AppConfig注册数据......" + key + "=" + Secrets.Shown(key, value));
        key = key.ToLowerInvariant();
        if (appCfgDic.ContainsKey(key)) CLog.E(tag, "注册.重复...." + key + "=" + Secrets.Shown(key, value));
        appCfgDic[key] = value;
        CSConfig.RegisterData(key, value, "");
    }

    public static bool GetBool(string key, bool defValue = false, bool noExistIsError = false, string callLog = null)
    {
        bool value = FieldGet_Dictionary.GetBool(appCfgDic, key, defValue, noExistIsError);
        return callLog == null ? value : Answer("GetBool", key, value, defValue);
    }

    public static string GetStr(string key, string defValue = "", bool noExistIsError = false) =>
        Answer("GetStr", key, FieldGet_Dictionary.GetStr(appCfgDic, key, defValue, noExistIsError), defValue);
    public static int GetInt(string key, int defValue = 0, bool noExistIsError = false) =>
        Answer("GetInt", key, FieldGet_Dictionary.GetInt(appCfgDic, key, defValue, noExistIsError), defValue);
    public static float GetFloat(string key, float defValue = 0, bool noExistIsError = false) =>
        Answer("GetFloat", key, FieldGet_Dictionary.GetFloat(appCfgDic, key, defValue, noExistIsError), defValue);
    public static long GetLong(string key, long defValue = 0, bool noExistIsError = false) =>
        Answer("GetLong", key, FieldGet_Dictionary.GetLong(appCfgDic, key, defValue, noExistIsError), defValue);

    static T Answer<T>(string getter, string key, T value, T defValue)
    {
        if (CLog.IsHeard && !Secrets.IsSecret(key)) CLog.i(tag, $"获取数据.{getter}.......{key}={value}.....{defValue}");
        return value;
    }

    public static bool HasKey(string key) => FieldGet_Dictionary.HasKey(appCfgDic, key);
    public static bool ContainsKey(string key) => HasKey(key);

    public static string GetAppConfigStr() => string.Concat(rawDataDic.Values.Select(line => line + "\n"));
}
