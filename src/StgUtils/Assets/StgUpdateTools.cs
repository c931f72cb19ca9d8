using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>
/// Keeps a sandbox folder at least as new as the package, then up to date with the content server; and carries the
/// updater's transfers until the web service's client takes that over.
/// </summary>
public sealed class StgUpdateTools
{
    const string tag = "StgUpdateTools";

    public readonly AssetsUpdateTools updateTools = new();

    public static void Register()
    {
        CLog.E(tag, "设置下载器......");
        AssetsUpdateTools.CParameter.unZipDir = StgFile.unZipDir;
        AssetsUpdateTools.CParameter.onHttpGet = HttpGet;
        AssetsUpdateTools.CParameter.onStartBigFileDownLoad = down => new FileDownLoader(down).Start();
        AssetsUpdateTools.CParameter.onCancelBigFileDownLoad = null;
    }

    public void Start(
        string url,
        string localDir,
        bool isForceCheckMd5,
        Action<float, string> onProgreEent,
        Action<AssetsUpdateTools.EState, bool, string> onEndEent)
    {
        Platform.NeverSleep = true;
        localDir = SafePath.Full(localDir);
        ForceEnter(localDir, onProgreEent, () =>
        {
            if (string.IsNullOrEmpty(url))
            {
                CLog.E(tag, "更新资源.......//url==null..只拷贝,不网络更新");
                onEndEent?.Invoke(AssetsUpdateTools.EState.e00_null, true, "");
                return;
            }
            CLog.E(tag, "更新资源......." + url);
            Fetch(url, localDir, isForceCheckMd5, onProgreEent, onEndEent);
        });
    }

    /// <summary>Only what the server has.</summary>
    public void Fetch(
        string url, string localDir, bool isForceCheckMd5, Action<float, string> onProgress, Action<AssetsUpdateTools.EState, bool, string> onEnd)
    {
        updateTools.Start(url, localDir, isForceCheckMd5, onProgress, onEnd);
        Mono.mono.StartRoutine(Drive());
    }

    System.Collections.IEnumerator Drive()
    {
        yield return null;
        while (updateTools.isDownLoading)
        {
            try { updateTools.Update(Time.RealNow); }
            catch (Exception e) { CLog.Ee(tag, "错误", e); }
            yield return null;
        }
    }

    /// <summary>Only what the package brings.</summary>
    public static void ForceEnter(string localDir, Action<float, string> onProgress, Action onComplete)
    {
        FolderCommit.Finish(localDir);
        new StreamingABFileCopy(onProgress, onComplete).CopyAssetsCheck(localDir);
    }

    /// <summary>Where an archive's content lies.</summary>
    public static string GetZipPath(string zipPathRoot)
    {
        if (string.IsNullOrEmpty(zipPathRoot)) return zipPathRoot;
        return AppConfig.isUseAssetBundleLoad ? StgFile.unZipDir + "/" + Path.GetFileName(zipPathRoot) : SafePath.Full(zipPathRoot);
    }

    public static void HttpGet(string url, int timeout, Action<bool, int, string, byte[]> callback) => HttpGet(url, timeout, callback, 0);

    static void HttpGet(string url, int timeout, Action<bool, int, string, byte[]> callback, int attempt)
    {
        CLog.i(tag, $"httpGet___{url}......timeout={timeout}");
        float began = Time.RealNow;
        new WebCall("GET", url) { Timeout = timeout }.Send(call =>
        {
            if (call.IsSuccess)
            {
                callback(true, call.Code, null, call.Bytes);
                return;
            }
            CLog.Ee(tag, $"请求失败了...{url}.........{call.Code}..........{call.Error?.Message}.......耗时={Time.RealNow - began}");
            if (attempt < 4) HttpGet(url, timeout, callback, attempt + 1);
            else callback(false, call.Code, null, null);
        });
    }

    /// <summary>One transfer with its repeats.</summary>
    sealed class FileDownLoader(DownFileData down)
    {
        const string tag = "StgAssetDownLoader";
        const int MostRepeats = 10;
        WebCall call;

        public void Start()
        {
            // An earlier attempt would go on writing the same temporary file.
            down.onStopDownLoad?.Invoke();
            down.loopCount = 0;
            down.onStopDownLoad = () => call?.Abort();
            Load();
        }

        void Load()
        {
            CLog.i(tag, $"开始下载........  {down.downloadUrl}....{down.fileSavePath}...call.{GetHashCode()}");
            float began = Time.RealNow;
            long last = 0;
            // The updater starts a record anew without asking this one to stop.
            int start = down.reStartCount;
            bool isCurrent() => down.reStartCount == start;
            call = new WebCall("GET", down.downloadUrl) { Timeout = down.timeout, SavePath = down.fileSavePath };
            call.Progress = (received, total) =>
            {
                if (isCurrent()) down.onProgressEvent?.Invoke(received - last, total, "call." + GetHashCode());
                last = received;
            };
            call.Send(done =>
            {
                if (!isCurrent()) return;
                if (done.IsSuccess)
                {
                    CLog.i(tag, "下载成功.开始移动.." + down.fileSavePath);
                    down.onEndEvent?.Invoke(true, "call." + GetHashCode());
                }
                else
                {
                    string attempt = $"loopCount={down.loopCount}......耗时={Time.RealNow - began}";
                    CLog.Ee(tag, $"下载失败.00...{done.Code}..{done.Error?.Message}.......{down.downloadUrl}......{attempt}");
                    if (down.loopCount++ < MostRepeats && down.isDownloading) Load();
                    else down.onEndEvent?.Invoke(false, "call." + GetHashCode());
                }
            });
        }
    }
}
