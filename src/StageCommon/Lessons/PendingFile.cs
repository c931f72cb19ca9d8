namespace StgComm;

/// <summary>A file that a <see cref="LessonDownload"/> is to fetch.</summary>
public abstract class PendingFile(string url, string savePath)
{
    const string PartSuffix = ".tmp";

    public string url { get; } = url;
    public string savePath { get; } = savePath.EndsWith(PartSuffix, StringComparison.Ordinal) ? savePath[..^PartSuffix.Length] : savePath;
    /// <summary>In bytes; 0 when nobody knows.</summary>
    public int size;
    public float currDownloadSize;
    public int reqObjIndex, failLoopReqCount;

    /// <summary>It is unpacked where it lands.</summary>
    public abstract bool IsArchive { get; }
}
