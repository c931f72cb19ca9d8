using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

public sealed partial class APIRequest
{
    public const string tag_testUrl = "__APIRequest_testUrl", tag_isUseTestUrl = "__isUseTestUrl";

    public static bool isUseTestUrl;
    public static string testUrl0, testUrl1;
    /// <summary>The host's headers; when there are any they take the place of our own.</summary>
    public static Dictionary<string, string> nativeHeadersDict;
    public static bool bUseHttpDNS;
    public static bool _httpReqFailIsToast = true;
    public static string _httpReqFailTips_title, _httpReqFailTips_msg;
    /// <summary>For tests by hand: calls whose name contains it count as failed.</summary>
    public static string httpTestResqFailUrl;
    public static bool reqUrlIsNoPara;
    static bool isStarted;

    static APIRequest() => FrameLoop.Beginning += () =>
    {
        isStarted = false;
        unanswered.Clear();
    };

    public static string m_baseUrl
    {
        get
        {
            Start();
            return isUseTestUrl && WebCall.IsWebAddress(testUrl0 ?? "") ? testUrl0 : CommParameter.baseURL;
        }
    }

    /// <summary>Reads the settings, once a run, when the first request is made.</summary>
    static void Start()
    {
        if (isStarted) return;
        isStarted = true;
        _httpReqFailIsToast = true;
        _httpReqFailTips_title = "请检查网络";
        _httpReqFailTips_msg = AppConfig.isDebug ? "${code}_${urlName}   接口请求失败" : "${code}   接口请求失败";
        nativeHeadersDict = null;

        isUseTestUrl = false;
        testUrl0 = AppConfig.GetStr("APIRequest_testUrl0", "");
        if (Preferences.Has(tag_testUrl)) testUrl0 = Preferences.GetText(tag_testUrl);
        else if (testUrl0 != "") isUseTestUrl = true;
        if (Preferences.Has(tag_isUseTestUrl)) isUseTestUrl = Preferences.GetInt(tag_isUseTestUrl) == 1;
        testUrl1 = AppConfig.GetStr("APIRequest_testUrl1", "");
        if (testUrl1 == "") testUrl1 = m_baseUrl;

        httpTestResqFailUrl = AppConfig.GetStr("httpTestResqFailUrl", "").ToLowerInvariant();
        reqUrlIsNoPara = AppConfig.GetBool("APIRequest_urlIsNoPara");
        CFile.DeleteDir(httpResqDataDir, null);
        CEventManager.Instance.Register(CEventName.cNetCfgRefresh, _tag, SetAPIRequestData);
        SetDowmloadUpdateCall();
    }

    /// <summary>The service's start-up answer has brought new settings.</summary>
    public static void SetAPIRequestData(object[] parameters)
    {
        bUseHttpDNS = AppConfig.GetBool("is_use_httpDNS");
        if (bUseHttpDNS) HttpDNSTool.Instance.StartCheckDNS("");
        _httpReqFailIsToast = AppConfig.GetBool("httpReqFailIsToast", _httpReqFailIsToast);
        _httpReqFailTips_title = AppConfig.GetStr("httpReqFailTips_title", _httpReqFailTips_title);
        _httpReqFailTips_msg = AppConfig.GetStr("httpReqFailTips_msg", _httpReqFailTips_msg);
        HttpReqFailHandle.toastType = (EToastType)AppConfig.GetInt("httpReqFailTips_toastIsAnim", (int)HttpReqFailHandle.toastType);
    }

    /// <summary>Sends everything to another base address from now on, also after a restart; one that is no web address ends that.</summary>
    public static void SetTestUrl(string testUrl)
    {
        if (!WebCall.IsWebAddress(testUrl ?? "")) testUrl = "";
        Start();
        testUrl0 = testUrl;
        isUseTestUrl = !string.IsNullOrEmpty(testUrl);
        if (isUseTestUrl)
        {
            Preferences.Set(tag_testUrl, testUrl);
            Preferences.Set(tag_isUseTestUrl, 1);
            return;
        }
        Preferences.Delete(tag_testUrl);
        Preferences.Delete(tag_isUseTestUrl);
    }

    /// <summary>After the start and after each change of the login; sends what an earlier run could not.</summary>
    public static void resetNativeHeaders()
    {
        Start();
        if (CommParameter.onNativeBridgeHelper_getRequestHeaderDict != null)
            nativeHeadersDict = CommParameter.onNativeBridgeHelper_getRequestHeaderDict();
        LogTracker.ResetBaseInfo();
        APIFailReUpload.CheckUpload();
    }

    public static string getLocale() => nativeHeadersDict?.GetValueOrDefault("locale") ?? "";

    public static string _ReqEndTime(double startTime) =>
        string.Create(System.Globalization.CultureInfo.InvariantCulture, $"耗时={Time.RealNow - startTime:0.00}s");
}
