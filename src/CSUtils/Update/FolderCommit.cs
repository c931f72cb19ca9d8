namespace CSUtils;

/// <summary>
/// Puts complete new files into a folder so that a stop at any moment leaves the old set or leads to the new one.
/// The new files with their list and version lie in the folder's ".temp" until all is done; the version there says that they are complete.
/// </summary>
public static class FolderCommit
{
    const string Version = AssetsUpdateTools.FileMd5Util.cVersionName;
    const string List = AssetsUpdateTools.FileMd5Util.cMd5ListName;

    public static string TempOf(string folder) => folder + ".temp";

    public static void Start(string folder, string listText, string version)
    {
        string temp = TempOf(folder);
        CFile.WriteAllText(temp + List, listText, null);
        CFile.WriteAllText(temp + Version, version ?? "", null);
        Finish(folder);
    }

    /// <summary>Completes what was started, also by an earlier run of the program; does nothing otherwise.</summary>
    public static void Finish(string folder)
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
        foreach (string path in brought)
            CFile.CopyFile(temp + "/" + path, folder + "/" + path, AssetsUpdateTools.CParameter.isShowLog ? "拷贝下载完成的资源" : null);
        AssetsUpdateTools.FileMd5Util.DeleteNoMatchingFile(folder, files, "下载完成.删除不匹配的资源");
        CFile.WriteAllText(folder + List, listText, null);
        CFile.WriteAllText(folder + Version, version, null);

        CFile.DeleteFile(temp + Version, null);
        CFile.DeleteDir(temp, "删除中间下载的临时文件");
        foreach (string path in brought) AssetsUpdateTools.UpdatePart.CheckUnZipFile(path, folder + "/" + path);
    }
}
