using System.Collections;
using System.Globalization;
using CSUtils;
using StageEngine;

namespace StgUtils.Loader;

/// <summary>Streams one file into "….temp" and moves it into place when it is whole. Progress comes as text.</summary>
/// <param name="mono">Runs the routine.</param>
public sealed class CFileDownLoader(Component mono, string url, string fileSavePath, int timeout)
{
    const string tag = "CFileDownLoader";
    public const string TempSuffix = ".temp";

    /// <summary>The temporary file of one download, and what is told about it.</summary>
    sealed class CDownloadHandler
    {
        readonly Action<string> DownProgressText;
        bool isAnnounced;

        public readonly FileStream fs;

        public CDownloadHandler(string TempFilePath, Action<string> DownProgressText)
        {
            this.DownProgressText = DownProgressText;
            CFile.CreatePathParentDir(TempFilePath);
            fs = File.Create(TempFilePath);
        }

        public void Report(long DownedLength, long ContentLength)
        {
            if (!isAnnounced)
            {
                isAnnounced = true;
                DownProgressText?.Invoke($"当前长度==0KB/{Kilobytes(ContentLength)}KB");
                CLog.i(tag, $" 当前长度==ReceiveContentLength - length {ContentLength}");
            }
            DownProgressText?.Invoke($"接收到的数据=={Kilobytes(DownedLength)}KB/{Kilobytes(ContentLength)}KB");
        }

        static string Kilobytes(long bytes) => (bytes / 1024).ToString("0.0", CultureInfo.InvariantCulture);
    }

    public Action<string> d_ProgressEvent;
    public Action<bool> onEndEvent;
    internal byte failureKind = TLogType.Error;

    /// <summary>Where the file of an address is put in a folder: under the last piece of the address, whatever that is.</summary>
    public static string PathFor(string folder, string url) => SafePath.In(folder, url[(url.LastIndexOf('/') + 1)..]);

    public void S_StartLoad() => mono.StartRoutine(I_StartLoad(url, fileSavePath, d_ProgressEvent, 0));

    /// <summary>The file holds what the server sends from the start offset on. After a failure the old file is still there.</summary>
    public IEnumerator I_StartLoad(string url, string savePath, Action<string> progress, int start)
    {
        string temporary = savePath + TempSuffix;
        var handler = new CDownloadHandler(temporary, progress);
        var call = new WebCall("GET", url) { Timeout = timeout, SaveStream = handler.fs, Progress = handler.Report };
        call.Headers["Range"] = $"bytes = {start}-";
        return call.SendInRoutine(mono, () =>
        {
            if (call.IsSuccess) CLog.i(tag, " CompleteContent - 下载完成!------------------------------");
            else CLog.log(failureKind, tag, $"{call.Code}:{call.Error?.Message ?? call.StatusMessage}", true);
            bool isSaved = call.IsSuccess && !StrayPage.IsIn(temporary, url) && MoveIntoPlace(temporary, savePath);
            onEndEvent?.Invoke(isSaved);
        });
    }

    static bool MoveIntoPlace(string temporary, string savePath)
    {
        try
        {
            CFile.PutInPlace(temporary, savePath);
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            CLog.Ee(tag, savePath, e);
            return false;
        }
    }
}
