using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

public sealed partial class APIRequest
{
    const string PartSuffix = ".tmp";
    const int FileIsThere = 200, MostUpdateFailures = 7;
    /// <summary>Answers of a busy service, which may have the file.</summary>
    const int TooSlow = 408, TooMany = 429;

    public APIDownloadProgressCallback onDownloadProgressCallback;
    public APIDownloadCompleteCallback onDownloadCompleteCallback;
    public Action<APIRequest, bool, int> reqContentSizeCallback;
    public string downloadSavePath;
    /// <summary>
    /// The whole length, what has come, and what came with the latest step. Another attempt goes on counting, so that its first
    /// step takes back what the one before had brought.
    /// </summary>
    public long downloadContentLength = -1, donwloadedLength, currDownloadSize;

    /// <summary>The service does not have or give what was asked for: another attempt would not help.</summary>
    public bool IsMissing => respCode is >= 400 and < 500 and not (TooSlow or TooMany);

    /// <summary>How long a download must be, where the caller knows.</summary>
    public long downloadWantedLength;

    /// <summary>Puts a file on the disk; it is there only when complete. What exists already is not fetched again unless forced.</summary>
    public void DownloadFile(
        string url,
        string savePath,
        APIDownloadProgressCallback progressCallback,
        APIDownloadCompleteCallback completeCallback,
        bool forceDownload = false)
    {
        Begin(url, null);
        (downloadSavePath, onDownloadProgressCallback, onDownloadCompleteCallback) = (savePath, progressCallback, completeCallback);
        if (completeCallback == null) CLog.Ex(_tag, "大文件下载..回调不能为null....." + Secrets.Hide(url));
        try
        {
            string address = _UrlCheckFix(url);
            if (IsThere(address, savePath, forceDownload || url.StartsWith("file://", StringComparison.Ordinal)))
            {
                completeCallback?.Invoke(this, true, FileIsThere, savePath);
                return;
            }
            request = MakeCall(EHttpMethod.Get, address);
            (request.SavePath, request.WantedLength) = (savePath, downloadWantedLength);
            request.Progress = OnDownloadProgress;
            WebStore.NameReferer(request);
            CLog.i(_tag, $"_大文件..开始下载______url={Secrets.Hide(address)}....{urlInfo}.........savePath={savePath}", false);
            WebStore.Fetch(request, OnDownloadingCallback);
        }
        catch (Exception e)
        {
            CLog.Ex(_tag, "大文件.下载报错..." + Secrets.Hide(url) + "...", e);
            FrameLoop.Post(() => onDownloadCompleteCallback?.Invoke(this, false, -1, e.Message));
        }
    }

    /// <summary>Whether the wanted file exists. A part that an earlier run left is removed.</summary>
    static bool IsThere(string url, string savePath, bool isForced)
    {
        bool isPart = savePath.EndsWith(PartSuffix, StringComparison.Ordinal);
        if (!isForced && WebStore.Has(url, savePath))
        {
            Platform.Log(LogKind.Log, "DownloadFile exists " + savePath);
            if (!isPart) return true;
            Platform.Log(LogKind.Log, "Delete exists File " + savePath);
        }
        else if (!isForced && isPart && WebStore.Has(url, savePath[..^PartSuffix.Length])) return true;
        if (isPart) CFile.DeleteFile(savePath, null);
        return false;
    }

    void OnDownloadProgress(long downloaded, long total)
    {
        if (downloadContentLength == -1) downloadContentLength = total;
        currDownloadSize = downloaded - donwloadedLength;
        donwloadedLength = downloaded;
        onDownloadProgressCallback?.Invoke(this, downloadContentLength > 0 ? (float)downloaded / downloadContentLength : 0);
    }

    void OnDownloadingCallback(WebCall call)
    {
        respCode = call.Code;
        respBytes = call.Bytes;
        string address = Secrets.Hide(call.Url), elapsed = _ReqEndTime(_reqStartTime);
        if (call.IsSuccess)
        {
            currDownloadSize = 0;
            onDownloadProgressCallback?.Invoke(this, 1);
            string file = $"SavePath={downloadSavePath}........{elapsed}.....大小={CString.GetFileSizeStr(call.ContentLength)}";
            CLog.i(_tag, $"大文件.下载完成______respCode={call.Code}.....url={address}....{urlInfo}....{file}", false);
            onDownloadCompleteCallback?.Invoke(this, true, call.Code, downloadSavePath);
            return;
        }
        if (call.State == WebState.Finished)
        {
            CLog.E(_tag, $"大文件.下载失败.......respCode={call.Code}...{address}.....{elapsed}......{urlInfo}....{call.StatusMessage}", false);
            onDownloadCompleteCallback?.Invoke(this, false, call.Code, "Finished Error" + call.StatusMessage);
            CLog.LogUpload(CLogType.Error, $"{call.Code} - {call.StatusMessage} - {address}", address);
            return;
        }
        if (call.Error is HttpRequestException { HttpRequestError: HttpRequestError.NameResolutionError })
        {
            CLog.E(_tag, $"无法解析域名 开启HTTPDNS..........{respCode}...{address}.");
            // The fallback resolver may know the name; the next attempt asks it.
            isUseHttpDNS = true;
        }
        string reason = call.State + (call.Error == null ? "" : " - " + call.Error.Message) + " - " + address;
        if (call.State != WebState.Aborted) CLog.LogUpload(CLogType.Error, reason, address);
        CLog.E(_tag, $"大文件.下载失败......{elapsed}....{urlInfo}...{reason}");
        onDownloadCompleteCallback?.Invoke(this, false, -1, reason);
    }

    /// <summary>Asks how large a file is; 0 when the server does not say.</summary>
    public void ReqContentSize(string url, Action<APIRequest, bool, int> callback)
    {
        Begin(url, null);
        reqContentSizeCallback = callback;
        try
        {
            request = MakeCall(EHttpMethod.Head, _UrlCheckFix(url));
            WebStore.NameReferer(request);
            request.Send(_RespFileSize);
        }
        catch (Exception e)
        {
            CLog.Ex(_tag, Secrets.Hide(url) + "...", e);
            FrameLoop.Post(() => callback?.Invoke(this, false, 0));
        }
    }

    void _RespFileSize(WebCall call)
    {
        respCode = call.Code;
        bool isAnswered = call.State == WebState.Finished;
        int size = isAnswered ? (int)Math.Clamp(call.ContentLength, 0, int.MaxValue) : 0;
        string asked = $"{Secrets.Hide(call.Url)}..{urlInfo}", elapsed = _ReqEndTime(_reqStartTime);
        if (isAnswered) CLog.i(_tag, $"请求数据大小..成功....{asked}..{elapsed}.........大小={CString.GetFileSizeStr(size)}");
        else CLog.E(_tag, $"请求数据大小..失败....{asked}....{elapsed}");
        try { reqContentSizeCallback?.Invoke(this, call.IsSuccess, size); }
        catch (Exception e) { CLog.Ee(_tag, $"请求数据大小...代码错误....{asked}...{elapsed}", e); }
    }

    public static void LuaDownloadFile(string url, string savePath, Action<float> progress, Action<bool, int, string> complete,
        bool forceDownload = false) =>
        Create().DownloadFile(
            url,
            savePath,
            (_, p) => progress?.Invoke(p),
            (_, isSuccess, code, path) => complete?.Invoke(isSuccess, code, path),
            forceDownload);

    /// <summary>Brings a lesson's file to its place on this device.</summary>
    public static void FileDownload(string url, double timeout, Action<bool, string> callback)
    {
        if (string.IsNullOrEmpty(url))
        {
            callback?.Invoke(false, null);
            return;
        }
        string savePath = CLessonUtil.URLtoLessonPath(url);
        Create().SetTimeOut(timeout, timeout)
            .DownloadFile(url, savePath, null, (_, isSuccess, _, _) => callback?.Invoke(isSuccess, savePath));
    }

    // The updater's transport

    public static void SetDowmloadUpdateCall()
    {
        CLog.E(_tag, "设置下载更新回调......");
        AssetsUpdateTools.CParameter.unZipDir = StgFile.unZipDir;
        AssetsUpdateTools.CParameter.onHttpGet = HttpGet;
        AssetsUpdateTools.CParameter.onStartBigFileDownLoad = FileDownLoader;
        AssetsUpdateTools.CParameter.onCancelBigFileDownLoad = down => (down.callObj as APIRequest)?.Cancel();
    }

    public static void HttpGet(string url, int timeout, Action<bool, int, string, byte[]> callback) =>
        new APIRequest(url) { isUseHttpDNS = true }.Quiet().Send(EHttpMethod.Get, "", null, (request, isSuccess, text) =>
            callback(isSuccess, request.respCode, text, request.respBytes));

    public static void FileDownLoader(DownFileData loader)
    {
        var request = new APIRequest(loader.downloadUrl) { isUseHttpDNS = true };
        loader.callObj = request;
        new UpdateTransfer(loader, MostUpdateFailures)
        {
            Begin = (progress, ended) => request.DownloadFile(
                "",
                loader.fileSavePath,
                (_, _) => progress(request.donwloadedLength, request.downloadContentLength),
                (_, isSuccess, _, _) => ended(isSuccess),
                true),
            Stop = request.Cancel,
            GaveUp = () => HttpDNSTool.Instance.ResetCheckDNS("失败8次重新解析域名获取ip....." + loader.downloadUrl),
        }.Start();
    }
}
