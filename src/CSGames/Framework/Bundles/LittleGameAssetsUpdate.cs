using System.Globalization;

namespace CSGames;

/// <summary>
/// At start-up: what the package brings goes into the games' bundle folder, a full update
/// runs if the configuration asks for one, then the index is read.
/// </summary>
public static class LittleGameAssetsUpdate
{
    const string tag = "LittleGameAssetsUpdate", Folder = "AssetBundle_LittleGames";

    public static readonly AssetsUpdateTools updateTools = new();

    public static void InitData(Action<float, string> onProgress, Action<bool> onComplete)
    {
        AssetsUpdateTools.UpdatePart.CParameter.updateTitle = AppConfig.GetStr("game_updateTitle", "互动资源下载 ");
        AssetsUpdateTools.UpdatePart.CParameter.updateTipsTitle = AppConfig.GetStr("game_updateTipsTitle", "");
        AssetsUpdateTools.UpdatePart.CParameter.updateTipsContent = AppConfig.GetStr(
            "game_updateTipsContent", AssetsUpdateTools.UpdatePart.CParameter.updateTipsContent);

        CopyPackaged();
        string url = Address();
        bool isFull = AppConfig.GetBool("init_is_downloadGameAB2", AppConfig.GetBool("init_is_downloadGameAB"));
        if (!AppConfig.isUseNetworkUpdate || !isFull)
        {
            LittleGameAssetsTools.HandleData.InitData(AppConfig.isUseNetworkUpdate ? url : "");
            onComplete?.Invoke(true);
            return;
        }
        updateTools.Start(url, LittleGameAssetsTools.persistentLoadPath, true, onProgress, (_, isSuccess, _) =>
        {
            onComplete?.Invoke(isSuccess);
            LittleGameAssetsTools.HandleData.InitData(url);
        }, (byte)AppConfig.GetInt("game_allowloadMaxNumber", 5));
        Mono.mono.StartRoutine(Drive());
    }

    /// <summary>An address that ends in a small version number belongs to an older program.</summary>
    static string Address()
    {
        string url = AppConfig.GetStr("subArtABUrl", AppConfig.GetStr("game_update_url"));
        int mark = url.LastIndexOf('_');
        bool isOld = url.IndexOf('_') > 0
            && int.TryParse(url[(mark + 1)..], NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out int version)
            && version <= 99;
        return isOld ? "" : url;
    }

    static System.Collections.IEnumerator Drive()
    {
        do
        {
            yield return null;
            try { updateTools.Update(Time.RealNow); }
            catch (Exception e) { CLog.Ee(tag, "错误", e); }
        }
        while (updateTools.isDownLoading);
    }

    /// <summary>After a new or changed install, and when a file is lost or damaged, the folder holds exactly what this package brings.</summary>
    static void CopyPackaged()
    {
        string target = LittleGameAssetsTools.persistentLoadPath, source = Platform.PackagedFolder + "/" + Folder, list = source + "/fileList.txt";
        // Read before anything is deleted: without it the old games are better than none.
        string text = StgFile.ReadAllText_StreamingAssets(Folder + "/fileList.txt") ?? "";
        string[] files = [.. text.Replace("\r", "").Split('\n', StringSplitOptions.RemoveEmptyEntries), "/ab-md5List.xen"];
        // What a content server has brought may differ from the package.
        bool isSound = AppConfig.isUseNetworkUpdate ? Directory.Exists(target) : files.All(file => StreamingABFileCopy.IsSound(source, target, file));
        if (isSound && BuildInfo.appOpenType == EAppOpenType.e01_open && !BuildInfo.IsCopyOwed(target))
        {
            CLog.i(tag, "不是第一次打开...不拷贝streamingAssets....fullPath=" + list);
            return;
        }
        if (text == "")
        {
            CLog.E(tag, "拷贝文件到沙盒.......拷贝.失败...fullPath=" + list);
            return;
        }
        CLog.E(tag, (Directory.Exists(target) ? "覆盖安装..拷贝文件到沙盒...fullPath=" : "第一次安装,或者卸载安装..拷贝文件到沙盒.........fullPath=") + list);
        if (Directory.Exists(target)) CFile.DeleteDir(target, $"{BuildInfo.appOpenType}.需要删除老游戏资源");
        Directory.CreateDirectory(target);

        bool isWhole = true;
        foreach (string line in files)
            isWhole &= SafePath.TryIn(target, line.TrimStart('/'), out SafePath path) && StgFile.CopyStreamingAssetsFile(source + line, path, "拷贝文件到沙盒");
        if (isWhole) BuildInfo.CopyIsDone(target);
    }
}
