using CSUtils;
using StageEngine;

namespace StgComm;

/// <summary>For scripts: making one puts it into the table that the next run of <see cref="CJsonFileDownloadManager"/> takes over.</summary>
public sealed class DFile : PendingFile
{
    public static readonly Dictionary<string, DFile> url_dFileDic = [];

    static DFile() => FrameLoop.Beginning += url_dFileDic.Clear;

    public DFile(string url, string savePath) : base(url, savePath)
    {
        url_dFileDic[url] = this;
        CLog.i("DFile", $"添加到下载列表.....{url}.....{this.savePath}");
    }

    public override bool IsArchive => url.EndsWith(".zip", StringComparison.Ordinal);
}
