using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>Repeats a failed call until its limit, then tells the user.</summary>
public sealed class HttpReqFailHandle
{
    const string _tag = "APIRequest.请求失败";
    /// <summary>Seconds after the first start of an installation, when the user may still be asked for the network.</summary>
    const float QuietStart = 15;
    /// <summary>
    /// Seconds; a service that is silent for so long is not asked again, for somebody may be looking at a screen that waits.
    /// </summary>
    const float MostSilence = 20;
    /// <summary>Seconds that the next attempt waits at least when an answer came too late; a slow service is slow again.</summary>
    const double LongerTimeOut = 15;
    /// <summary>
    /// Seconds before a server that could not be reached is asked again. At once, all attempts would fall into a short gap of the line.
    /// </summary>
    const float Gap = 0.2f;

    public static EToastType toastType = EToastType.Array;

    /// <summary>Failed attempts so far.</summary>
    public int depth;
    public int repeatReqCount = 6;
    APIRequest _apiReq;
    string _fullUrl;
    Action onFailResend;
    double began;

    /// <summary>Once for each call; its repeats come through here again.</summary>
    public void Init(APIRequest apiReq, string fullUrl, Action onFailResend)
    {
        if (this.onFailResend != null) return;
        (_apiReq, _fullUrl, this.onFailResend, began) = (apiReq, Secrets.Hide(fullUrl), onFailResend, Time.RealNow);
    }

    /// <summary>True when the call has been sent again; false when it has finally failed.</summary>
    public bool ConnectFail(int respCode)
    {
        depth++;
        _apiReq.isUseHttpDNS = true;
        if (_apiReq.request?.State == WebState.TimedOut) _apiReq.requestTimeOut = Math.Max(_apiReq.requestTimeOut, LongerTimeOut);
        if (depth < repeatReqCount && Time.RealNow - began < MostSilence)
        {
            CLog.i(_tag, $"重新请求..respCode={respCode}.....depth={depth}/{repeatReqCount}...{_fullUrl}");
            bool isOutOfReach = _apiReq is { isLocalPath: false, request.State: WebState.Error };
            if (isOutOfReach) CDelay.Delay(Gap).onDelayCallback = _ => _apiReq.Repeat(onFailResend);
            else onFailResend();
            return true;
        }
        CLog.E(_tag,
            $"网络多次请求..连接失败了......{_apiReq.GetHashCode()}....{APIRequest._ReqEndTime(_apiReq._reqStartTime)}...{_fullUrl}.....respCode={respCode}");
        if (_apiReq.IsFailureTold) Tell(respCode);
        HttpDNSTool.Instance.ResetCheckDNS("多次请求失败....." + _fullUrl);
        return false;
    }

    void Tell(int respCode)
    {
        bool isQuiet = APIRequest.IsFreshStart(QuietStart);
        string title = isQuiet ? "系统提示" : _apiReq.reqFailTips_title, message = isQuiet ? "正在加载中" : Message(respCode);
        if (_apiReq.reqFailTips_callback != null)
        {
            SystemTipsUI.TipsView_setFilterRepeat();
            SystemTipsUI.TipsView_SetShow(true, false);
            SystemTipsUI.TipsView2(title, message, _apiReq.reqFailTips_callback);
        }
        else if (APIRequest._httpReqFailIsToast) SystemTipsUI.Toast(message, toastType);
    }

    string Message(int respCode)
    {
        string message = (_apiReq.reqFailTips_msg ?? "").Replace("${code}", respCode < 1 ? "" : respCode.ToString());
        return AppConfig.isDebug
            ? (message + "..." + _apiReq.urlSuffix).Replace("${urlName}", "")
            : message.Replace("${urlName}", _apiReq.urlSuffix);
    }
}
