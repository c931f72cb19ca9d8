namespace CSUtils;

public enum ESuffixType { html = 0, js = 1, cs = 2, image = 3, video = 4, audio = 5, txt = 6, other = 7 }

/// <summary>
/// Files and folders. Targets are replaced and their folders created. Each call logs itself with the caller's label;
/// the label null keeps it silent.
/// </summary>
public static partial class CFile
{
    public const string tag = "CFile";

    static void Log(string callLog, string operation, string text)
    {
        if (callLog != null && CLog.IsHeard) CLog.i(tag, operation + callLog + text);
    }

    // Copying and moving

    public static void CopyFile(string sourcePath, string targetPath, string callLog = "")
    {
        if (!File.Exists(sourcePath))
        {
            CLog.E(tag, "无法拷贝.....文件不存在......" + sourcePath + "\n........." + targetPath);
            return;
        }
        Log(callLog, "CopyFile..", "........." + sourcePath + "........." + targetPath);
        if (!SafePath.Same(sourcePath, targetPath)) Replace(targetPath, path => File.Copy(sourcePath, path, true));
    }

    public static void Copy(string sourcePath, string targetPath, string callLog = "") => CopyFile(sourcePath, targetPath, callLog);

    public static void MoveFile(string sourcePath, string targetPath, string callLog = "")
    {
        if (SafePath.Same(sourcePath, targetPath)) return;
        Log(callLog, "Move..", "..........." + sourcePath + "........." + targetPath);
        if (!File.Exists(sourcePath))
        {
            CLog.E(tag, "无法移动.....文件不存在......" + targetPath);
            return;
        }
        MakeParent(targetPath);
        HeldFile.Move(sourcePath, targetPath);
    }

    public static void Move(string sourcePath, string targetPath, string callLog = "") => MoveFile(sourcePath, targetPath, callLog);

    public static void MoveDir(string sourceDir, string targetDir, string callLog = "")
    {
        if (SafePath.Same(sourceDir, targetDir)) return;
        Log(callLog, "MoveDir..", "..........." + sourceDir + "........." + targetDir);
        if (!Directory.Exists(sourceDir))
        {
            CLog.E(tag, "无法移动目录.....文件不存在......" + targetDir);
            return;
        }
        RefuseEnclosing(sourceDir, targetDir);
        if (Directory.Exists(targetDir)) HeldFile.DeleteFolder(targetDir);
        MakeParent(targetDir);
        HeldFile.MoveFolder(sourceDir, targetDir);
    }

    public static void CopyDir(string sourceDir, string targetDir, bool isDelectTargetDir = true, string callLog = "") =>
        CopyDirectory(sourceDir, targetDir, "*", SearchOption.AllDirectories, isDelectTargetDir, callLog);

    public static void CopyDirectory(
        string sourceDir, string targetDir, string searchPattern, SearchOption searchOption, bool isDelectTargetDir = true,
        string callLog = "")
    {
        string source = SafePath.Full(sourceDir).TrimEnd('/');
        if (!Directory.Exists(source) || SafePath.Same(source, targetDir))
        {
            CLog.E(tag, (Directory.Exists(source) ? "不用拷贝.....目录相同......" : "无法拷贝.....目录不存在......") + source + "\n........." + targetDir);
            return;
        }
        Log(callLog, "CopyDirectory..", $"......{source}.........{targetDir}....isDelectTargetDir={isDelectTargetDir}");
        string[] files = Directory.GetFiles(source, searchPattern, searchOption);
        if (isDelectTargetDir && Directory.Exists(targetDir))
        {
            RefuseEnclosing(source, targetDir);
            HeldFile.DeleteFolder(targetDir);
        }
        foreach (string file in files) CopyFile(file, targetDir + file[source.Length..], callLog);
    }

    // Clearing the target would take the source with it.
    static void RefuseEnclosing(string sourceDir, string targetDir)
    {
        if (SafePath.IsInside(targetDir, sourceDir))
            throw new IOException($"The folder '{sourceDir}' cannot replace '{targetDir}', which holds it");
    }

    // Deleting and creating folders

    public static string CreateDir(string dir)
    {
        Log("", "CreateDir....", dir);
        Directory.CreateDirectory(dir);
        return dir;
    }

    public static string CreatePathParentDir(string path, string callLog = "")
    {
        Log(callLog, "CreatePathParentDir....", "......" + path);
        string dir = Path.GetDirectoryName(path);
        try { if (!string.IsNullOrEmpty(dir)) Directory.CreateDirectory(dir); }
        catch (Exception e) { CLog.Ex(tag, "创建目录出错..." + dir, e); }
        return dir;
    }

    public static bool DeleteDir(string dir, string callLog = "")
    {
        Log(callLog, "DeleteDir....", "....." + dir);
        try
        {
            if (Directory.Exists(dir)) HeldFile.DeleteFolder(dir);
            return true;
        }
        catch (Exception e)
        {
            CLog.Ex(tag, "删除目录出错:_" + dir, e);
            return false;
        }
    }

    public static bool DeleteFile(string path, string callLog = "")
    {
        Log(callLog, "DeleteFile....", "....." + path);
        try
        {
            if (File.Exists(path)) HeldFile.Delete(path);
            return true;
        }
        catch (Exception e)
        {
            CLog.Ee(tag, "删除文件出错:_" + path, e);
            return false;
        }
    }

    /// <summary>A file, or a folder with all it holds.</summary>
    public static void Delete(string path, string callLog = "")
    {
        Log(callLog, "Delete....", "....." + path);
        try
        {
            if (File.Exists(path)) HeldFile.Delete(path);
            else if (Directory.Exists(path)) HeldFile.DeleteFolder(path);
        }
        catch (Exception e) { CLog.Ee(tag, "删除文件出错:_" + path, e); }
    }

    /// <summary>Deletes every folder below whose whole tree holds nothing but .DS_Store files.</summary>
    public static void KillEmptyFolder(string sPath, string callLog = "")
    {
        Log(callLog, "KillEmptyFolder..", "..." + sPath);
        DeleteFolders(FoldersBelow(sPath), "删除空目录.......", dir =>
            Directory.GetFiles(dir, "*", SearchOption.AllDirectories)
                .All(file => file.EndsWith(".DS_Store", StringComparison.Ordinal)));
    }

    /// <summary>Deletes the folders below that hold nothing now; what becomes empty by that stays.</summary>
    public static void KillEmptyDirectory(string storagepath, string callLog = "")
    {
        Log(callLog, "KillEmptyDirectory..", "..." + storagepath);
        if (!Directory.Exists(storagepath)) return;
        string[] empty = Array.FindAll(
            Directory.GetDirectories(storagepath, "*", SearchOption.AllDirectories),
            dir => !Directory.EnumerateFileSystemEntries(dir).Any());
        foreach (string dir in empty)
        {
            CLog.E(tag, "删除目录......." + Path.GetFullPath(dir));
            Directory.Delete(dir);
        }
    }

    /// <summary>Deletes whole chains of folders without files, the deepest first.</summary>
    public static void DeleteNullDir(string dir, string callLog = "")
    {
        Log(callLog, "DeleteNullDir..", "......删除的目录...." + dir);
        IEnumerable<string> deepestFirst = FoldersBelow(dir).OrderByDescending(folder => folder.Length);
        DeleteFolders(deepestFirst, "删除的目录.................", folder =>
            Directory.GetFiles(folder, "*", SearchOption.AllDirectories).Length == 0);
    }

    static string[] FoldersBelow(string root) =>
        Directory.Exists(root) ? Directory.GetDirectories(root, "*", SearchOption.AllDirectories) : [];

    static void DeleteFolders(IEnumerable<string> dirs, string log, Func<string, bool> isEmpty)
    {
        foreach (string dir in dirs)
        {
            if (!Directory.Exists(dir) || !isEmpty(dir)) continue;
            CLog.E(tag, log + dir);
            HeldFile.DeleteFolder(dir);
        }
    }
}
