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
    const int MostRepeats = 10;

    public readonly AssetsUpdateTools updateTools = new();

    public static void Register()
    {
        CLog.E(tag, "设置下载器......");
        AssetsUpdateTools.CParameter.unZipDir = StgFile.unZipDir;
        AssetsUpdateTools.CParameter.onHttpGet = HttpGet;
        AssetsUpdateTools.CParameter.onStartBigFileDownLoad = Fetch;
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
    /// <param name="mostAtOnce">How many files may be on their way together.</param>
    public void Fetch(
        string url,
        string localDir,
        bool isForceCheckMd5,
        Action<float, string> onProgress,
        Action<AssetsUpdateTools.EState, bool, string> onEnd,
        byte mostAtOnce = 5)
    {
        updateTools.Start(url, localDir, isForceCheckMd5, onProgress, onEnd, mostAtOnce);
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
        double began = Time.RealNow;
        new WebCall("GET", url) { Timeout = timeout }.Send(call =>
        {
            if (call.IsSuccess)
            {
                callback(true, call.Code, null, call.Bytes);
                return;
            }
            CLog.Ee(tag, $"请求失败了...{url}.........{call.Code}..........{call.Error?.Message}.......耗时={(float)(Time.RealNow - began)}");
            if (attempt < 4) HttpGet(url, timeout, callback, attempt + 1);
            else callback(false, call.Code, null, null);
        });
    }

    static void Fetch(DownFileData down)
    {
        WebCall call = null;
        new UpdateTransfer(down, MostRepeats)
        {
            Begin = (progress, ended) =>
            {
                call = new("GET", down.downloadUrl) { Timeout = down.timeout, SavePath = down.fileSavePath, Progress = progress };
                WebStore.Fetch(call, done =>
                {
                    if (done.IsSuccess) CLog.i(tag, "下载成功.." + down.fileSavePath);
                    else
                        CLog.Ee(tag,
                            $"下载失败.00...{done.Code}..{done.Error?.Message}.......{down.downloadUrl}......loopCount={down.loopCount}");
                    ended(done.IsSuccess);
                });
            },
            Stop = () => call?.Abort(),
        }.Start();
    }
}
