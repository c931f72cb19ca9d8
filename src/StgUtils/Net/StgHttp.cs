using System.Diagnostics;
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Plain GETs beside the web service's own client, with local copies on request.</summary>
public static class StgHttp
{
    const string tag = "HttpReq";
    /// <summary>A local copy comes after this share of the time-out, so that callers need not expect an answer at once.</summary>
    const float CopyWait = 0.0001f;

    public static readonly Dictionary<string, string> url_localPathDic = [];
    /// <summary>Set to false by a caller that expects its next request to fail.</summary>
    public static bool failIsShowErrorLog = true;

    static StgHttp() => FrameLoop.Beginning += url_localPathDic.Clear;

    public static void Send(string url, Action<bool, int, string> callback, bool isSaveLocal = false, int timeout = 2000) =>
        Send(url, call => callback(call.IsSuccess, call.Code, call.IsSuccess ? call.Text : null), isSaveLocal, timeout);

    public static void Send(string url, Action<bool, int, byte[]> callback, bool isSaveLocal = false, int timeout = 2000) =>
        Send(url, call => callback(call.IsSuccess, call.Code, call.IsSuccess ? call.Bytes : null), isSaveLocal, timeout);

    static void Send(string url, Action<WebCall> callback, bool isSaveLocal, int timeout)
    {
        CLog.i(tag, "发送请求......" + url);
        string copy = isSaveLocal ? UrlToLocalPath(url) : null;
        bool isCopied = copy != null && WebCall.IsWebAddress(url) && File.Exists(copy) && !StrayPage.IsIn(copy, url);
        var request = new WebCall("GET", isCopied ? copy : url) { Timeout = timeout };
        double start = Time.RealNow;
        if (isCopied) CDelay.Delay(timeout * CopyWait).onDelayCallback = _ => request.Send(Ended);
        else request.Send(Ended);

        void Ended(WebCall call)
        {
            if (call.IsSuccess) CLog.i(tag, "收到请求......" + url);
            else if (call.Code == 404 && !WebCall.IsWebAddress(url)) LogFailure("404...请求失败..文件不存在...." + url);
            else LogFailure($"{call.Code}...{call.ErrorStr()}....{call.Error?.Message ?? call.StatusMessage}....{url}");
            try
            {
                callback(call);
                if (call.IsSuccess && !isCopied) SaveToLocal(url, call.Bytes, isSaveLocal && !StrayPage.Is(call.Bytes, url));
            }
            catch (Exception e)
            {
                CLog.Ex(tag, $"请求失败..{url}........{call.Code}.......{call.Error?.Message}.......耗时={Time.RealNow - start:0.000}", e);
            }
        }
    }

    static void LogFailure(string text)
    {
        if (failIsShowErrorLog) CLog.Ee(tag, text);
        else CLog.E(tag, text);
        failIsShowErrorLog = true;
    }

    public static void SendSync(string url, int timeout, out bool isSuccess, out int code, out string text)
    {
        SendSync(url, timeout, out isSuccess, out code, out byte[] bytes);
        text = isSuccess ? System.Text.Encoding.UTF8.GetString(bytes) : null;
    }

    /// <summary>Blocks the caller and repeats what fails until the time is over. A missing file is final at once.</summary>
    public static void SendSync(string url, int timeout, out bool isSuccess, out int code, out byte[] bytes)
    {
        var clock = Stopwatch.StartNew();
        for (int attempt = 1; ; attempt++)
        {
            var call = new WebCall("GET", url) { Timeout = timeout };
            call.SendAndWait();
            (isSuccess, code, bytes) = (call.IsSuccess, call.Code, call.IsSuccess ? call.Bytes : null);
            if (code == 404) return;

            string elapsed = $"耗时={clock.Elapsed.TotalSeconds:0.000}";
            if (isSuccess) CLog.i(tag, $"请求完成.......{url}.....{attempt}...{code}....{elapsed}.", false);
            else CLog.Ee(tag, $"请求失败..{url}..{attempt}...{code}....{call.ErrorStr()}....{call.Error?.Message}.....{elapsed}", false);
            if (isSuccess || clock.Elapsed.TotalSeconds >= timeout) return;
            // A refused connection fails within microseconds.
            Thread.Sleep(100);
        }
    }

    public static void SaveToLocal(string url, byte[] bytes, bool isSave)
    {
        if (isSave) CFile.WriteAllByte(UrlToLocalPath(url), bytes);
    }

    /// <summary>Where the copy of an address lies: its path below "/url/", the query as a last folder.</summary>
    public static string UrlToLocalPath(string url)
    {
        if (url_localPathDic.TryGetValue(url, out string known)) return known;
        int slash = url.IndexOf('/', Math.Min(url.Length, url.StartsWith("http", StringComparison.Ordinal) ? 9 : 0));
        string rest = (slash >= 1 ? url[(slash + 1)..] : url).Replace('?', '/');
        string folder = Platform.DataFolder + "/url";
        // An address that would lead out of the folder still gets a copy, under a name of its own.
        return url_localPathDic[url] = SafePath.TryIn(folder, rest, out SafePath path) ? path : folder + "/" + CString.GetMD5(url);
    }
}
