namespace CSUtils;

/// <summary>
/// Puts complete new files into a folder so that a stop at any moment leaves the old set or leads to the new one.
/// The new files with their list and version lie in the folder's ".temp" until all is done; the version there says that they are complete.
/// </summary>
public static class FolderCommit
{
    const string Version = AssetsUpdateTools.FileMd5Util.cVersionName;
    const string List = AssetsUpdateTools.FileMd5Util.cMd5ListName;
    const string tag = nameof(FolderCommit);

    public static string TempOf(string folder) => folder + ".temp";

    /// <returns>As <see cref="Finish"/>.</returns>
    public static bool Start(string folder, string listText, string version) => Try(folder, () =>
    {
        string temp = TempOf(folder);
        CFile.WriteAllText(temp + List, listText, null);
        CFile.WriteAllText(temp + Version, version ?? "", null);
        PutInPlace(folder);
    });

    /// <summary>Completes what was started, also by an earlier run of the program; does nothing otherwise.</summary>
    /// <returns>False when it could not be completed, as on a full disk. What has been brought stays and is used at the next start.</returns>
    public static bool Finish(string folder) => Try(folder, () => PutInPlace(folder));

    /// <summary>For whoever fills the folder anew: a part of the update would spoil it. What has come is used by the next update.</summary>
    public static void Abandon(string folder) => CFile.DeleteFile(TempOf(folder) + Version, null);

    static bool Try(string folder, Action work)
    {
        try
        {
            work();
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            CLog.Ee(tag, "保存失败...." + folder, e);
            return false;
        }
    }

    static void PutInPlace(string folder)
    {
        string temp = TempOf(folder);
        if (!File.Exists(temp + Version)) return;

        string listText = CFile.ReadAllText(temp + List, null), version = CFile.ReadAllText(temp + Version, null);
        if (!AssetsUpdateTools.FileMd5Util.TryReadTxt(listText, out var files) || files.Count == 0)
        {
            CFile.DeleteFile(temp + Version, null);
            return;
        }

        // Until the new version stands there again, the folder belongs to no version.
        AssetsUpdateTools.DelectVersion(folder);
        string[] brought = [.. files.Keys.Where(path => File.Exists(temp + "/" + path))];
        string log = AssetsUpdateTools.CParameter.isShowLog ? "拷贝下载完成的资源" : null;
        foreach (string path in brought)
        {
            // A full disk has no room for a second copy. Archives stay until the end, which unpacks all that lie here.
            bool isArchive = path.EndsWith(".zip", StringComparison.Ordinal);
            Action<string, string, string> put = isArchive ? CFile.CopyFile : CFile.MoveFile;
            put(temp + "/" + path, folder + "/" + path, log);
        }
        AssetsUpdateTools.FileMd5Util.DeleteNoMatchingFile(folder, files, "下载完成.删除不匹配的资源");
        CFile.WriteAllText(folder + List, listText, null);
        // Without a version it is compared file by file. What was moved here before a stop may have been replaced since.
        if (files.Keys.All(path => File.Exists(folder + "/" + path))) CFile.WriteAllText(folder + Version, version, null);

        CFile.DeleteFile(temp + Version, null);
        CFile.DeleteDir(temp, "删除中间下载的临时文件");
        foreach (string path in brought) AssetsUpdateTools.UpdatePart.CheckUnZipFile(path, folder + "/" + path);
    }
}
