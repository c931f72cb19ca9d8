using CSUtils;
using StageEngine;

namespace StgComm;

/// <summary>Answers a repeated call from its last answer, where the caller allows it.</summary>
public static class CMutlReq
{
    const string tag = "APIRequest.CMutlReq";
    static readonly Dictionary<string, string> fullUrl_resqDataDic = [];

    /// <summary>With every change of the login: answers are for one user.</summary>
    public static void Clear() => fullUrl_resqDataDic.Clear();

    /// <summary>True when no request is needed; the answer follows on the next frame.</summary>
    public static bool CheckNoReq(string fullUrl, APIRequest.APIResponseCallback callback, APIRequest apiRequest)
    {
        if (!apiRequest.isOptimizeRepeatHttpReq || !fullUrl_resqDataDic.TryGetValue(fullUrl, out string text)) return false;
        CLog.i(tag, "优化Http--不在重复请求....." + Secrets.Hide(fullUrl));
        FrameLoop.Post(() => callback?.Invoke(apiRequest, true, text));
        return true;
    }

    public static void ResqDataAdd(string fullUrl, string text, APIRequest apiRequest)
    {
        if (apiRequest.isOptimizeRepeatHttpReq) fullUrl_resqDataDic[fullUrl] = text;
    }
}
