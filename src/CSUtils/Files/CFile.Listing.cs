using System.Security.Cryptography;

namespace CSUtils;

public static partial class CFile
{
    /// <summary>Full paths with forward slashes.</summary>
    /// <param name="isGetFileSystemType">1 folders, 2 files, 3 both.</param>
    public static List<string> GetFiles(string _dir, string[] suffixArr, bool isTop, byte isGetFileSystemType = 2,
        List<string> pathList = null)
    {
        pathList ??= [];
        SearchOption depth = isTop ? SearchOption.TopDirectoryOnly : SearchOption.AllDirectories;
        string[] entries = isGetFileSystemType switch
        {
            1 => Directory.GetDirectories(_dir, "*", depth),
            2 => Directory.GetFiles(_dir, "*", depth),
            3 => Directory.GetFileSystemEntries(_dir, "*", depth),
            _ => throw new ArgumentOutOfRangeException(nameof(isGetFileSystemType), isGetFileSystemType,
                "1 for folders, 2 for files, 3 for both"),
        };
        foreach (string entry in entries)
            if (suffixArr is not { Length: > 0 } || CString.IsMatching(entry, suffixArr, EMatchingType.EndsWith))
                pathList.Add(SafePath.Full(entry));
        return pathList;
    }

    /// <summary>Lists the folders below that match; what lies directly in the folder is listed only with isTop.</summary>
    public static List<string> GetFiles(
        string _dir, string[] midDirArr, string[] _ignoreDirArr, string[] suffixArr, bool isTop,
        byte isGetFileSystemType = 2, List<string> pathList = null)
    {
        pathList ??= [];
        if (isTop) return GetFiles(_dir, suffixArr, true, isGetFileSystemType, pathList);
        foreach (string dir in Directory.GetDirectories(_dir, "*", SearchOption.AllDirectories))
            if (_topDirIsMatching(dir[_dir.Length..].Replace('\\', '/'), midDirArr, _ignoreDirArr))
                GetFiles(dir, suffixArr, false, isGetFileSystemType, pathList);
        return pathList;
    }

    public static bool _topDirIsMatching(string fullPath, string[] midDirArr, string[] _ignoreDirArr) =>
        !CString.IsMatching(fullPath, _ignoreDirArr, EMatchingType.Contains)
            && (midDirArr is not { Length: > 0 } || CString.IsMatching(fullPath, midDirArr, EMatchingType.Contains));

    /// <summary>"" for the folder itself, "../../d" from /a/b/c to /a/d.</summary>
    public static string GetRelativePath(string rootPath, string targetPath)
    {
        string relative = Path.GetRelativePath(SafePath.Full(rootPath), SafePath.Full(targetPath)).Replace('\\', '/');
        return relative == "." ? "" : relative;
    }

    public static string GetFileMd5(string fileName, string callLog = "")
    {
        Log(callLog, "GetFileMd5....", fileName);
        try
        {
            using FileStream file = File.OpenRead(fileName);
            return Convert.ToHexStringLower(MD5.HashData(file));
        }
        catch (Exception e)
        {
            CLog.Ee(tag, "S_获取文件MD5值_出错:_", e);
            return null;
        }
    }

    public static ESuffixType GetFileType(string path) => Path.GetExtension(path)?.ToLowerInvariant() switch
    {
        ".html" => ESuffixType.html,
        ".js" => ESuffixType.js,
        ".cs" => ESuffixType.cs,
        ".png" or ".jpg" or ".jpeg" or ".tif" => ESuffixType.image,
        ".mp4" or ".mov" => ESuffixType.video,
        _ => ESuffixType.other,
    };
}
