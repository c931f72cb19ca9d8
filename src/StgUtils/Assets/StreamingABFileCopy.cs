using System.Collections;
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Makes a sandbox folder hold exactly the bundles of this package, after the package has changed.</summary>
public sealed class StreamingABFileCopy(Action<float, string> onProgreEent, Action onCopyCompleteEvent)
{
    const string tag = "StgUpdateTools.StreamingABFileCopy";

    /// <summary>Which folder of the package; the sandbox folder has the same name.</summary>
    string source;

    public void CopyAssetsCheck(string localDir)
    {
        source = Platform.PackagedFolder + "/" + Path.GetFileName(localDir.TrimEnd('/'));
        bool isOwed = BuildInfo.appOpenType != EAppOpenType.e01_open || BuildInfo.IsCopyOwed(localDir);
        // With a content server the update that follows brings what is missing, perhaps in a newer form.
        if (!isOwed && AppConfig.isUseNetworkUpdate && Directory.Exists(localDir))
        {
            Complete("目录存在.不需要拷贝");
            return;
        }
        Dictionary<string, AssetsUpdateTools.Md5File> packaged = FileMd5DicReadTxt_www(source);
        if (!isOwed && !AppConfig.isUseNetworkUpdate && packaged.Keys.All(file => IsSound(source, localDir, file)))
        {
            Complete("目录存在.不需要拷贝");
            return;
        }
        if (packaged.Count == 0)
        {
            Complete("app内部配置表==null.不需要拷贝");
            return;
        }
        CLog.i(tag, "不需要网络更新时..沙盒文件必须和StreamingAssetsAB文件完全相同");
        FolderCommit.Abandon(localDir);
        // By content: a bundle may change without changing its size.
        var changed = AssetsUpdateTools.FileMd5Util.GetLocalFileChenge(localDir, packaged, true, true);
        if (changed.Count == 0) CLog.E(tag, "StreamingAssets和沙盒完全相同.不需要拷贝");
        else CLog.i(tag, "新设备_开始拷贝___StreamingAssets数据_____");
        Mono.mono.StartRoutine(Copy(localDir, [.. changed.Keys]));
    }

    static Dictionary<string, AssetsUpdateTools.Md5File> FileMd5DicReadTxt_www(string folder)
    {
        string path = folder + AssetsUpdateTools.FileMd5Util.cMd5ListName;
        CLog.i(tag, "加载MD5列表........" + path);
        return AssetsUpdateTools.FileMd5Util.FileMd5Dic_ReadTxt(StgFile.WWWGetText(path));
    }

    /// <summary>Quick enough for every start: a bundle must have its size, an index file its bytes.</summary>
    public static bool IsSound(string packagedDir, string localDir, string file)
    {
        FileInfo original = new(packagedDir + "/" + file), copy = new(localDir + "/" + file);
        // The load settings are the one file that is meant to be changed by hand.
        if (!original.Exists || copy is { Exists: true, Name: "ABLoadCfg.txt" }) return true;
        if (!copy.Exists || copy.Length != original.Length) return false;
        return copy.Extension == ".ab" || File.ReadAllBytes(copy.FullName).AsSpan().SequenceEqual(File.ReadAllBytes(original.FullName));
    }

    IEnumerator Copy(string localDir, string[] paths)
    {
        // About twenty pauses, so that the screen can show how far it is.
        int step = Math.Max(1, paths.Length / 20);
        bool isWhole = true;
        for (int i = 0; i < paths.Length; i++)
        {
            string target = localDir + "/" + paths[i];
            isWhole &= StgFile.CopyStreamingAssetsFile(source + "/" + paths[i], target, "拷贝内部ab包到沙盒");
            AssetsUpdateTools.UpdatePart.CheckUnZipFile(paths[i], target);
            float progress = (float)i / paths.Length;
            onProgreEent?.Invoke(progress, $"资源解压  {progress * 100:0.0} %");
            if (i % step == 0) yield return null;
        }
        string version = StgFile.WWWGetText(source + AssetsUpdateTools.FileMd5Util.cVersionName);
        if (string.IsNullOrEmpty(version)) CLog.E(tag, "拷贝.获取版本号.错误____" + source + AssetsUpdateTools.FileMd5Util.cVersionName);
        string versionPath = localDir + AssetsUpdateTools.FileMd5Util.cVersionName;
        try { CFile.WriteAllText(versionPath, string.IsNullOrEmpty(version) ? "000" : version, null); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            isWhole = false;
            CLog.E(tag, $"{versionPath} cannot be written: {e.Message}");
        }
        if (isWhole) BuildInfo.CopyIsDone(localDir);
        Complete($"第一次打开_默认数据拷贝完成________{source}____{AssetsUpdateTools.FileMd5Util.cVersionName}___", "00ff88");
    }

    void Complete(string log, string color = null)
    {
        CLog.i(tag, log, colorStr: color);
        onCopyCompleteEvent?.Invoke();
    }
}
