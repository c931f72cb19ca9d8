namespace CSGames;

public static partial class LittleGameAssetsTools
{
    /// <summary>One asset of a game's bundle. Scenes are found by their names alone, too.</summary>
    public sealed class ABObj : BundledAsset
    {
        static readonly string[] midSpiltPathArr = ["resources/", "resourcesab/"];
        static readonly AssetNames<ABObj> names = new();

        /// <summary>Asked-for path to the one used instead, both in lower case.</summary>
        public static readonly Dictionary<string, string> pathRoutingDic = [];
        public static readonly Dictionary<string, ABObj> m_sceneName_abDic = [];
        public static Dictionary<string, ABObj> m_assetsPath_abDic => names.m_assetsPath_abDic;
        public static Dictionary<string, List<ABObj>> m_loadPath_abDic => names.m_loadPath_abDic;
        public static Dictionary<string, List<ABObj>> m_fileName_abDic => names.m_fileName_abDic;

        static ABObj() => FrameLoop.Beginning += () =>
        {
            ABPackage.Clear();
            pathRoutingDic.Clear();
            m_sceneName_abDic.Clear();
        };

        public ABPackage m_abPackage { get; private set; }

        ABObj(string path) : base(path)
        {
            // A path that begins with such a folder is known whole alone.
            names.Enter(this, midSpiltPathArr.Where(folder => !assetsPath.StartsWith(folder, StringComparison.Ordinal)));
            if (!isScene) return;
            foreach (string name in (string[])[fileName, assetsPath, .. localPathList]) m_sceneName_abDic[name] = this;
        }

        public static ABObj Get(string path) => m_assetsPath_abDic.GetValueOrDefault(path.ToLowerInvariant()) ?? new ABObj(path);

        internal static void Clear() => names.Clear();

        public void AddRoutingPath(string localPath)
        {
            names.EnterRoute(this, localPath);
            if (isScene) m_sceneName_abDic[localPath] = this;
        }

        public void SetParent(ABPackage package)
        {
            m_abPackage = package;
            if (!package.abList.Contains(this)) package.abList.Add(this);
        }

        /// <summary>By full path, by the part behind the folder marker, or by file name.</summary>
        /// <param name="path">In lower case.</param>
        /// <param name="folder">Its asset comes first where several fit.</param>
        public static ABObj Find(string path, Type type, string folder)
        {
            if (pathRoutingDic.TryGetValue(path, out string target))
            {
                CLog.E(tag, "路径路由....." + path + ".........." + target + ".");
                path = target;
            }
            return GetAB_assetsPath(path) ?? GetAB_loadPath(path, type, folder) ?? GetAB_fileName(path, type, folder);
        }

        public static ABObj GetAB_assetsPath(string path) => m_assetsPath_abDic.GetValueOrDefault(path);
        public static ABObj GetAB_loadPath(string path, Type type, string folder) => GetAB_list(m_loadPath_abDic, path, type, folder);
        public static ABObj GetAB_fileName(string path, Type type, string folder) => GetAB_list(m_fileName_abDic, path, type, folder);

        static ABObj GetAB_list(Dictionary<string, List<ABObj>> table, string key, Type type, string folder)
        {
            if (!table.TryGetValue(key, out List<ABObj> list)) return null;
            if (list.Count == 1) return list[0];
            var fitting = type == null ? list : list.FindAll(asset => asset.assetType == type);
            return fitting.Find(asset => asset.m_abPackage.gameDirName == folder) ?? fitting.FirstOrDefault();
        }
    }
}
