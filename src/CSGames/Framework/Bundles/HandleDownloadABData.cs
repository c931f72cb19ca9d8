namespace CSGames;

public static partial class LittleGameAssetsTools
{
    /// <summary>Which bundle files a game type still has to fetch.</summary>
    public static class HandleDownloadABData
    {
        const string Fetching = "下载中";

        static HandleDownloadABData() => StageEngine.FrameLoop.Beginning += saveFilePath_currDownDic.Clear;

        public static string dewnloadDir => persistentLoadPath + "/";
        /// <summary>Files that were handed out for download and have not arrived or failed yet.</summary>
        public static readonly Dictionary<string, string> saveFilePath_currDownDic = [];

        /// <summary>
        /// The type's bundles, those of all games and whatever these need: names, or the addresses
        /// not yet handed out. Null when nothing is fetched from anywhere.
        /// </summary>
        public static string[] GetABDownloadInfoArr(int gameType, bool isOnlyName)
        {
            if (!isUseAssetBundleLoad || !isUseNetworkUpdate && !HandleData.isEditor) return null;
            CLog.E(tag, $"获取小游戏ab包下载列表.......................................gameType={gameType}");
            if (CheckGameType(gameType)) return null;

            var names = new List<string>();
            foreach (int type in (int[])[gameType, 0])
                foreach (ABPackage package in ABPackage.m_gameType_abPackageDic.GetValueOrDefault(type) ?? []) package.GetRelyDic(names);
            return isOnlyName ? [.. names] : [.. names.Select(HandOut).Where(url => url != null)];
        }

        static string HandOut(string name)
        {
            if (GetFileUpdateInfo(name) is not FileUpdateInfo info) return null;
            string url = info.downloadUrl + "/" + name + ".ab";
            return saveFilePath_currDownDic.TryAdd(LessonUtil.URLtoLessonPath(url, dewnloadDir, false), Fetching) ? url : null;
        }

        public static FileUpdateInfo GetFileUpdateInfo(string name) =>
            HandleData.m_abFilePath_fileMd5Dic.GetValueOrDefault(name.EndsWith(".ab", StringComparison.Ordinal) ? name : name + ".ab");

        /// <summary>The transfer of this file is over; when it failed, the next request hands it out again.</summary>
        public static void DownloadCompleteSaveMd5(string savePath) => saveFilePath_currDownDic.Remove(savePath);
    }
}
