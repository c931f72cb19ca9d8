namespace StgUtils;

/// <summary>
/// The assets of an index, all in lower case: by their paths, by what follows a
/// resource folder in these, and by their file names.
/// </summary>
public class AssetNames<TAsset> where TAsset : BundledAsset
{
    public readonly Dictionary<string, TAsset> m_assetsPath_abDic = [];
    public readonly Dictionary<string, List<TAsset>> m_loadPath_abDic = [], m_fileName_abDic = [];

    public void Enter(TAsset asset, IEnumerable<string> resourceFolders)
    {
        m_assetsPath_abDic[asset.assetsPath] = asset;
        Add(m_fileName_abDic, asset.fileName, asset);
        foreach (string folder in resourceFolders)
        {
            int at = asset.Stem.IndexOf(folder, StringComparison.Ordinal);
            if (at < 0) continue;
            string below = asset.Stem[(at + folder.Length)..];
            EnterRoute(asset, below);
            EnterRoute(asset, below + "." + asset.suffix);
        }
    }

    /// <summary>False when it is known by that already.</summary>
    public bool EnterRoute(TAsset asset, string localPath)
    {
        if (asset.localPathList.Contains(localPath)) return false;
        asset.localPathList.Add(localPath);
        Add(m_loadPath_abDic, localPath, asset);
        return true;
    }

    internal static void Add<TKey>(Dictionary<TKey, List<TAsset>> table, TKey key, TAsset asset)
    {
        if (!table.TryGetValue(key, out List<TAsset> list)) table[key] = list = [];
        list.Add(asset);
    }

    public void Clear()
    {
        m_assetsPath_abDic.Clear();
        m_loadPath_abDic.Clear();
        m_fileName_abDic.Clear();
    }
}
