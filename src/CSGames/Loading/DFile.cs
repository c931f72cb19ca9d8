namespace CSGames;

public enum DFileType { Video = 0, Audio = 1, Image = 2, Bgt = 3, Other = 4, Zip = 5 }

/// <summary>A file to fetch. Making one puts it into the table that the next download takes over.</summary>
public sealed class DFile : PendingFile
{
    const string tag = "DFile";

    public static readonly Dictionary<string, DFile> url_dFileDic = [];

    static DFile() => FrameLoop.Beginning += url_dFileDic.Clear;

    public DFileType type { get; }
    public override bool IsArchive => type == DFileType.Zip;

    public DFile(string url, string savePath, DFileType type) : base(url, savePath)
    {
        this.type = type;
        // Lessons that are fetched together each need the file in their own folder.
        bool isElsewhere = url_dFileDic.TryGetValue(url, out DFile other)
            && Path.GetDirectoryName(other.savePath) != Path.GetDirectoryName(this.savePath);
        url_dFileDic[isElsewhere ? this.savePath : url] = this;
        CLog.i(tag, $"添加到下载列表.....{url}.....{this.savePath}.......{type}");
    }
}

/// <summary>What a lesson needs, as the lesson check hands it to the scripts and they to the downloader.</summary>
public sealed class NeedDownloadData
{
    public string id = "", course_id = "", name = "", zip_url = "", zip_savaPath = "";
    public int downloadCount, lessonFileTotalSize;
    /// <summary>Lessons that come with this one: id, course and name, joined by ▅.</summary>
    public List<string> extend_lessonList = [];
    public DFile[] downloadArr = [];
}
