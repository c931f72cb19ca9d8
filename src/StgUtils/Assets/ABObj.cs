/*
 * Keeps the record of an asset that a package's index names, enters it in the lookup tables of
 * AssetBundleData, and loads it on request. Get makes or reuses a record, SetParent ties it to its
 * package and RegisterSubObjArr adds sub-object ids; the Find methods only read those tables.
 * LoadAsset and LoadAllAsset open the bundle through m_abPackage, so SetParent must come before
 * them. Loaded sub-objects are kept by type and name until UnLoadAssetBundle clears them.
 */
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>One asset of a bundle, with its sub-objects and the ids by which it can be asked for.</summary>
public sealed class ABObj : BundledAsset
{
    const string tag = "AssetBundleUtils.ABObj";

    public ABPackage m_abPackage;
    public bool isHasSubObj;
    public Dictionary<Type, Dictionary<string, EngineObject>> type_subName_subObjDic = [];
    public Dictionary<CInt4, string> onlyPath_subNameDic;

    // Registering

    ABObj(string path, AssetBundleData data) : base(path)
    {
        data.Enter(this, data.cfg.loadOmitPrefixArr);
        // The asset's own id goes in with an empty sub name, which tells it from the sub-object
        // ids.
        SetCInt4Path(fileName, this, data);
    }

    public static ABObj Get(string assetsPath, AssetBundleData data) =>
        data.m_assetsPath_abDic.GetValueOrDefault(assetsPath.ToLowerInvariant()) ?? new ABObj(assetsPath, data);

    public bool _AddRoutingPath(string localPath, AssetBundleData data) => data.EnterRoute(this, localPath);

    public void SetParent(ABPackage package)
    {
        m_abPackage = package;
        if (!package.abList.Contains(this)) package.abList.Add(this);
    }

    public void RegisterSubObjArr(string[] subNameArr, int startIndex, AssetBundleData data)
    {
        type_subName_subObjDic = [];
        // Skips the leading pieces; ABData passes 1 because piece 0 is the asset's own path.
        foreach (string name in subNameArr.Skip(startIndex))
        {
            isHasSubObj = true;
            SetCInt4Path(CInt4.Get(name), name, this, data);
        }
    }

    public static CInt4 SetCInt4Path(string fileName, ABObj obj, AssetBundleData data) => SetCInt4Path(CInt4.Get(fileName), "", obj, data);

    public static CInt4 SetCInt4Path(CInt4 onlyPath, string subName, ABObj obj, AssetBundleData data)
    {
        if (onlyPath.isNull()) return null;
        (obj.onlyPath_subNameDic ??= [])[onlyPath] = subName;
        // This table keeps a list for each id, so assets sharing one are all found; the table by
        // type below holds one, and the last registered wins.
        AssetBundleData.Add(data.m_onlyPath_abDic, onlyPath, obj);
        // A suffix without a kind is found by any type only.
        if (obj.assetType != null) data.IdsOf(obj.assetType)[onlyPath] = obj;
        return onlyPath;
    }

    // Finding

    public static ABObj Find(string path, Type type, AssetBundleData data)
    {
        path = path.ToLowerInvariant();
        // Falls back from the full path to the load path and then the file name; the type only
        // matters in the last two, where several assets may share a key.
        return data.m_assetsPath_abDic.GetValueOrDefault(path) ?? _GetABList(data.m_loadPath_abDic, path, type)
            ?? _GetABList(data.m_fileName_abDic, path, type);
    }

    static ABObj _GetABList(Dictionary<string, List<ABObj>> table, string loadPath, Type type)
    {
        if (!table.TryGetValue(loadPath, out List<ABObj> list)) return null;
        // Among several, the first of the wanted type wins, and the head of the list stands in
        // when none matches.
        return list.Count > 1 && type != null ? list.Find(o => o.assetType == type) ?? list[0] : list[0];
    }

    public static List<ABObj> Find(CInt4 onlyPath, AssetBundleData data)
    {
        if (onlyPath.isNoNull()) return data.m_onlyPath_abDic.GetValueOrDefault(onlyPath);
        CLog.E(tag, $"加载失败.5..............._onlyPath=={onlyPath}");
        return null;
    }

    public static ABObj Find<T>(CInt4 onlyPath, AssetBundleData data) => Find(onlyPath, typeof(T), data);

    public static ABObj Find(CInt4 onlyPath, Type type, AssetBundleData data)
    {
        if (onlyPath.isNull())
        {
            CLog.E(tag, $"加载失败.6..............._onlyPath=={onlyPath}");
            return null;
        }
        ABObj found = data.m_type_onlyPath_objDic.GetValueOrDefault(type)?.GetValueOrDefault(onlyPath);
        // A sprite may live inside an atlas.
        return found
            ?? (type == typeof(Sprite)
                ? data.m_type_onlyPath_objDic.GetValueOrDefault(typeof(SpriteAtlas))?.GetValueOrDefault(onlyPath)
                : null);
    }

    // Loading

    public EngineObject LoadAsset(string path, Type type, string subName, AssetBundleData data)
    {
        Bundle bundle = m_abPackage.LoadAssetBundle(data, "");
        if (bundle == null) return null;
        bool isInAtlas = assetType == typeof(SpriteAtlas) && type == typeof(Sprite) && !string.IsNullOrEmpty(subName);
        // Whole assets come straight from the bundle: an atlas, or anything without sub-objects
        // unless a sprite is named inside an atlas.
        if (type == typeof(SpriteAtlas) || !isHasSubObj && !isInAtlas) return bundle.Get(assetsPath, type);

        FillSubObjects(bundle, type);
        // Without a sub name the file name is tried: "ui/Hero.png" looks for "Hero".
        if (string.IsNullOrEmpty(subName)) subName = Path.GetFileNameWithoutExtension(path);
        if (!type_subName_subObjDic.TryGetValue(type, out Dictionary<string, EngineObject> byName)) return null;
        if (byName.TryGetValue(subName, out EngineObject found)) return found;

        int i = 0;
        foreach ((string key, EngineObject value) in byName)
            Platform.Log(LogKind.Error, $"子资源-不存在......{i++}.....subName={subName}......Key={key}.........Value={value.Name}");
        return null;
    }

    public EngineObject[] LoadAllAsset(string path, Type type, AssetBundleData data)
    {
        Bundle bundle = m_abPackage.LoadAssetBundle(data, "");
        if (bundle == null) return null;
        if (isHasSubObj && type != typeof(SpriteAtlas))
        {
            FillSubObjects(bundle, type);
            // Distinct is needed since LoadSubObjArr files each object under two keys.
            return type_subName_subObjDic.TryGetValue(type, out var byName) ? [.. byName.Values.Distinct()] : null;
        }
        // Sprites are asked of an atlas first; if the path does not hold one, the single asset is
        // returned in an array.
        if (type == typeof(Sprite) && bundle.Get(assetsPath, typeof(SpriteAtlas)) is SpriteAtlas atlas) return [.. atlas.All];
        return bundle.Get(assetsPath, type) is EngineObject asset ? [asset] : null;
    }

    void FillSubObjects(Bundle bundle, Type type)
    {
        // Filled once and reused; UnLoadAssetBundle empties the table so that the next load fills
        // it anew.
        if (type_subName_subObjDic.Count > 0) return;
        if (type == typeof(Sprite) && bundle.Get(assetsPath, typeof(SpriteAtlas)) is SpriteAtlas atlas)
            LoadSubObjArr(atlas.All, type_subName_subObjDic);
        else if (bundle.Get(assetsPath, type) is EngineObject asset) LoadSubObjArr([asset], type_subName_subObjDic);
    }

    public static void LoadSubObjArr(IEnumerable<EngineObject> objects, Dictionary<Type, Dictionary<string, EngineObject>> table)
    {
        const string Copied = "(Clone)";
        foreach (EngineObject obj in objects)
        {
            if (!table.TryGetValue(obj.GetType(), out Dictionary<string, EngineObject> byName)) table[obj.GetType()] = byName = [];
            // "icon(Clone)" is filed as "icon", so a sub name is given without the suffix.
            string name = obj.Name.EndsWith(Copied, StringComparison.Ordinal) ? obj.Name[..^Copied.Length] : obj.Name;
            byName[name] = obj;
            // The second key lets a caller pass the id's text as the sub name.
            byName[CInt4.Get(name).ToString()] = obj;
        }
    }
}
