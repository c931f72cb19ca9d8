namespace CSGames;

public static partial class LittleGameAssetsTools
{
    /// <summary>One asset of a bundle, and the names by which it is found.</summary>
    public sealed class ABObj
    {
        static readonly string[] midSpiltPathArr = ["resources/", "resourcesab/"];

        /// <summary>Asked-for path to the one used instead, both in lower case.</summary>
        public static readonly Dictionary<string, string> pathRoutingDic = [];
        public static readonly Dictionary<string, ABObj> m_sceneName_abDic = [];
        public static readonly Dictionary<string, ABObj> m_assetsPath_abDic = [];
        public static readonly Dictionary<string, List<ABObj>> m_loadPath_abDic = [];
        public static readonly Dictionary<string, List<ABObj>> m_fileName_abDic = [];

        static ABObj() => FrameLoop.Beginning += () =>
        {
            ABPackage.Clear();
            pathRoutingDic.Clear();
            m_sceneName_abDic.Clear();
        };

        public string assetsPath { get; }
        public string fileName { get; }
        public string suffix { get; } = "";
        public Type assetType { get; }
        public ABPackage m_abPackage { get; private set; }
        public bool isScene => assetType == typeof(Scene);

        ABObj(string path)
        {
            assetsPath = path.ToLowerInvariant();
            fileName = Path.GetFileNameWithoutExtension(assetsPath);
            int dot = assetsPath.LastIndexOf('.');
            string stem = assetsPath;
            if (dot > 0) (stem, suffix) = (assetsPath[..dot], assetsPath[(dot + 1)..]);
            assetType = AssetBundleUtils.GetFileType_suffix(suffix);

            m_assetsPath_abDic[assetsPath] = this;
            Enter(m_fileName_abDic, fileName);
            if (isScene) m_sceneName_abDic[fileName] = m_sceneName_abDic[assetsPath] = this;
            foreach (string marker in midSpiltPathArr)
            {
                int at = stem.IndexOf(marker, StringComparison.Ordinal);
                if (at < 1) continue;
                string local = stem[(at + marker.Length)..];
                AddRoutingPath(local);
                AddRoutingPath(local + "." + suffix);
            }
        }

        void Enter(Dictionary<string, List<ABObj>> table, string key)
        {
            if (!table.TryGetValue(key, out List<ABObj> list)) table[key] = list = [];
            if (!list.Contains(this)) list.Add(this);
        }

        public static ABObj Get(string path) => m_assetsPath_abDic.GetValueOrDefault(path.ToLowerInvariant()) ?? new ABObj(path);

        public void AddRoutingPath(string localPath)
        {
            Enter(m_loadPath_abDic, localPath);
            if (isScene) m_sceneName_abDic[localPath] = this;
        }

        public void SetParent(ABPackage package)
        {
            m_abPackage = package;
            if (!package.abList.Contains(this)) package.abList.Add(this);
        }

        public override string ToString() => assetsPath;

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
