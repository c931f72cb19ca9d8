using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>The files that ship with the program, and the macros that configuration texts may use.</summary>
public static class StgFile
{
    const string tag = "StgFile";
    static string _localIP;

    public static string unZipDir => Platform.DataFolder + "/zipDirs";
    public static string localIP => _localIP ??= LocalIP.GetLocalIP();
    public static string localTestServerDir => unZipDir + "/LocalTestServer";

    public static string DataPathFix(string data)
    {
        if (string.IsNullOrEmpty(data)) return data;
        if (data.Contains("${"))
        {
            data = data.Replace("${currPlatform}", CSystemInfo.currPlatformName)
                .Replace("${productName}", Platform.ProductName)
                .Replace("${version}", Platform.AppVersion)
                .Replace("${App_dataPath}", AppContext.BaseDirectory.TrimEnd('/', '\\'))
                .Replace("${App_persistentDataPath}", Platform.DataFolder)
                .Replace("${App_streamingAssetsPath}", Platform.PackagedFolder)
                .Replace("${LocalTestServerDir}", localTestServerDir);
            // Asking for the address takes time, so only a text that needs it pays.
            if (data.Contains("${localIP}")) data = data.Replace("${localIP}", localIP);
        }
        return data.Replace("{{", "{").Replace("}}", "}");
    }

    public static string ReadAllText_StreamingAssets(string filePath, string callLog = null)
    {
        string path = Platform.PackagedFolder + "/" + filePath;
        string text = CFile.ReadAllText(path, null);
        if (string.IsNullOrEmpty(text) && callLog != null) Platform.Log(LogKind.Error, "无法加载...文件不存在....." + path);
        return string.IsNullOrEmpty(text) ? null : text;
    }

    public static byte[] ReadAllBytes_StreamingAssets(string filePath)
    {
        string path = Platform.PackagedFolder + "/" + filePath;
        byte[] bytes = CFile.ReadAllBytes(path, null);
        if (bytes == null) Platform.Log(LogKind.Error, "无法加载...文件不存在....." + path);
        return bytes;
    }

    /// <summary>Of a path or a "file://" address; null when there is none.</summary>
    public static string WWWGetText(string path) => CFile.ReadAllText(CString.SetWWWPath(path), null);

    /// <summary>Copies "/name" into the sandbox and answers where it went, or null.</summary>
    public static string CopyStreamingAssetsFile(string path)
    {
        string source = Platform.PackagedFolder + path, target = SafePath.In(Platform.DataFolder, path);
        Platform.Note($"CopyStreamingAssetsFile.开始拷贝.....{Time.RealNow:0.###}....{source}");
        bool isCopied = CopyStreamingAssetsFile(source, target, "");
        if (isCopied) Platform.Note($"CopyStreamingAssetsFile.开始拷贝.3....{Time.RealNow:0.###}....{target}");
        else Platform.Log(LogKind.Error, $"CopyStreamingAssetsFile.拷贝错误.....{source}....{Platform.PackagedFolder}");
        return isCopied ? target : null;
    }

    public static bool CopyStreamingAssetsFile(string sourceFilePath, string targetFilePath, string callLog)
    {
        try
        {
            CFile.Replace(targetFilePath, beside => File.Copy(CString.SetWWWPath(sourceFilePath), beside, true));
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            CLog.E(tag, $"读取出错____ {sourceFilePath}___{targetFilePath}___{e.Message}");
            return false;
        }
    }

    public static string CopyFileStreamingAssetsToPersistentDataPath(string path, bool isOnlyAndroidCopy, bool fileExistsIsCopy)
    {
        string source = Platform.PackagedFolder + "/" + path;
        if (isOnlyAndroidCopy && Platform.Code != PlatformCode.Android) return source;
        string target = SafePath.In(Platform.DataFolder + "/StreamingAssets", path);
        if (fileExistsIsCopy || !File.Exists(target)) CopyStreamingAssetsFile(source, target, "");
        return target;
    }
}
