namespace CSUtils;

/// <summary>One file on its way. The updater fills and watches it, the transport carries it out.</summary>
public sealed class DownFileData(string downloadUrl, string fileSavePath, int timeout, string pathName = null)
{
    public string pathName = pathName ?? Path.GetFileName(fileSavePath);
    public string downloadUrl = downloadUrl;
    public string fileSavePath = fileSavePath;
    /// <summary>Seconds; also how long a transfer may take before its speed counts.</summary>
    public int timeout = timeout;
    /// <summary>Bytes since the last report, total size or 0, who reports.</summary>
    public Action<long, long, string> onProgressEvent;
    public Action<bool, string> onEndEvent;
    /// <summary>The transport's own repeats.</summary>
    public int loopCount;
    public Action onStopDownLoad;
    public object callObj;
    public long alreadyDownloadSize;
    /// <summary>The bytes that had come for all files of the update when this attempt began.</summary>
    public long receivedBefore;
    public long fileSize = 1;
    public bool isDownloading;
    public double downStartTime;
    public byte reStartCount;
    public int errorCallCount;

    public void StartDownload(double startTime)
    {
        errorCallCount = 0;
        downStartTime = startTime;
        isDownloading = true;
        reStartCount++;
        alreadyDownloadSize = 0;
        fileSize = 1;
        AssetsUpdateTools.CParameter.onStartBigFileDownLoad(this);
    }

    public void CanceDownload()
    {
        isDownloading = false;
        AssetsUpdateTools.CParameter.onCancelBigFileDownLoad?.Invoke(this);
    }

    public override string ToString() => pathName;
}
