namespace CSGames;

public static partial class LittleGameAssetsTools
{
    /// <summary>One bundle file, with what its index says about it.</summary>
    public sealed class ABPackage : BundleFile<ABPackage>
    {
        public static readonly Dictionary<string, ABPackage> m_abFileName_abPackageDic = [];
        /// <summary>In the order of the index.</summary>
        public static readonly Dictionary<int, List<ABPackage>> m_gameType_abPackageDic = [];
        public static readonly Dictionary<string, string[]> m_abFileName_abRelyDic = [];

        static ABPackage() => FrameLoop.Beginning += () =>
        {
            Clear();
            m_abFileName_abRelyDic.Clear();
        };

        public string assetsDir { get; }
        /// <summary>The name up to its first "-": a folder may be spread over several bundles.</summary>
        public string gameDirName { get; }
        public int[] gemeTypes { get; } = [];
        public LGameInfo[] gemeInfoArr { get; } = [];
        public readonly List<ABObj> abList = [];

        readonly Dictionary<string, EngineObject> assetsPath_currUseDic = [];
        bool isReDownloading;

        protected override string Tag => tag;
        string FilePath => SafePath.In(persistentLoadPath, SafePath.Name(abFileName + ".ab"));

        ABPackage(string name, string folder) : base(name)
        {
            assetsDir = folder.ToLowerInvariant();
            gameDirName = abFileName.Split('-')[0];
            if (!LittleGameTypeList.gameDirName_gameInfoListDic.TryGetValue(gameDirName, out List<LGameInfo> rows))
            {
                if (abFileName != "font") CLog.Ex(tag, "超级错误....." + abFileName + "....不属于任何游戏");
                return;
            }
            gemeInfoArr = [.. rows];
            gemeTypes = [.. rows.Select(row => row.gameType)];
            foreach (int type in gemeTypes)
            {
                if (!m_gameType_abPackageDic.TryGetValue(type, out List<ABPackage> packages)) m_gameType_abPackageDic[type] = packages = [];
                packages.Add(this);
            }
        }

        public static ABPackage Find(string name) => m_abFileName_abPackageDic.GetValueOrDefault(name.ToLowerInvariant());

        /// <summary>The game that an asset folder belongs to; null outside the games.</summary>
        public static string GetRootDirName(string folder) =>
            folder.Replace('\\', '/').ToLowerInvariant().Split('/') is ["assets", "games", string game, ..] ? game : null;

        /// <summary>This bundle's block of the file list.</summary>
        public void GenAssetsPathStringData(System.Text.StringBuilder list)
        {
            list.Append($"█{string.Join(',', gemeTypes)}█{abFileName}█{assetsDir}\r\n");
            foreach (ABObj asset in abList) list.Append($"\t{asset.assetsPath[assetsDir.Length..]}\r\n");
        }

        /// <summary>The bundle of that name, entered in the tables when it is new.</summary>
        public static ABPackage Get(string name, string folder)
        {
            if (Find(name) is ABPackage known) return known;
            var made = new ABPackage(name, folder);
            return m_abFileName_abPackageDic[made.abFileName] = made;
        }

        public static void Clear()
        {
            ABObj.Clear();
            m_abFileName_abPackageDic.Clear();
            m_gameType_abPackageDic.Clear();
        }

        /// <summary>Null while its file is missing.</summary>
        public Bundle LoadAssetBundle(string callers) => Open(m_abFileName_abPackageDic, callers);

        protected override Bundle OpenFile()
        {
            // The main assets bring the fonts.
            if (abFileName.StartsWith("font", StringComparison.Ordinal)) return null;
            if (File.Exists(FilePath))
            {
                isReDownloading = false;
                return Bundle.Open(FilePath);
            }
            CLog.Ex(tag, FilePath + "....小游戏ab包.文件不存在.....可能下载失败或者没有下载");
            ReDownloadAB(FilePath);
            return null;
        }

        /// <summary>Once for a missing file; the next load after it has arrived uses it.</summary>
        void ReDownloadAB(string savePath)
        {
            if (isReDownloading
                || HandleDownloadABData.GetFileUpdateInfo(abFileName) is not FileUpdateInfo info
                || !HandleData.IsRemote(info.downloadUrl))
                return;
            isReDownloading = true;
            APIRequest.Create().DownloadFile(info.downloadUrl + "/" + abFileName + ".ab", savePath, null, (_, _, _, _) => { }, true);
        }

        /// <summary>Opens a scene that this bundle holds.</summary>
        public void LoadSceneBundle(string sceneName, LoadMode mode, Action callback)
        {
            LoadAssetBundle("");
            Scenes.Load(sceneName, mode);
            callback?.Invoke();
        }

        /// <summary>Each asset is read once and shared until the bundle is closed.</summary>
        internal EngineObject Load(ABObj asset, Type type)
        {
            if (assetsPath_currUseDic.TryGetValue(asset.assetsPath, out EngineObject known) && known != null) return known;
            Bundle bundle = LoadAssetBundle("");
            return bundle == null ? null : assetsPath_currUseDic[asset.assetsPath] = bundle.Get(asset.assetsPath, type);
        }

        /// <summary>This bundle's name, then all it needs, the nearest first. Fonts come with the main assets.</summary>
        public void GetRelyDic(List<string> names)
        {
            if (!names.Contains(abFileName)) names.Add(abFileName);
            foreach (string name in relyArr)
            {
                if (names.Contains(name) || name.StartsWith("font", StringComparison.Ordinal)) continue;
                names.Add(name);
                Find(name)?.GetRelyDic(names);
            }
        }

        public void UnLoadAssetBundle()
        {
            foreach ((string path, EngineObject used) in assetsPath_currUseDic)
                if (used != null) CLog.i(tag, $".删除资源_实例_______________{path}______________{used.Name}", false);
            assetsPath_currUseDic.Clear();
            Close();
        }
    }
}
