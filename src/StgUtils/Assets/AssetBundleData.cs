using System.Collections;
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>The index over bundle folders: finds an asset by path, route, file name or id, and loads it with its bundle.</summary>
public sealed class AssetBundleData : AssetNames<ABObj>
{
    const string tag = "AssetBundleData";

    static readonly string[] resourceArr = ["resources/", "resourcesab/"];

    public string m_versionStr { get; set; }
    public readonly ABLoadCfg cfg = new();
    public readonly Dictionary<string, ABPackage> m_abFileName_abPackageDic = [];
    public readonly Dictionary<CInt4, List<ABObj>> m_onlyPath_abDic = [];
    public readonly Dictionary<Type, Dictionary<CInt4, ABObj>> m_type_onlyPath_objDic = [];
    /// <summary>What was loaded, by path, type and sub-name: one path may be asked for as sprite and as texture.</summary>
    readonly Dictionary<(string Path, Type Type, string SubName), EngineObject> loaded = [];
    /// <summary>Objects made at run time that answer to a path.</summary>
    readonly Dictionary<string, EngineObject> registered = [];
    public readonly Dictionary<EngineObject, string> currRefObjDic = [];

    public static Action localSceneCallback;
    public static bool isShowLog { get; private set; }
    public bool isUseAssetBundleLoad { get; set; }

    public AssetBundleData() => CLog.i(tag, "new()");

    /// <summary>Adds a bundle folder to the index.</summary>
    public void Init(string abDir, bool isUseAssetBundleLoad, bool isMainAssets)
    {
        CLog.i(tag, $"加载资源.......abDir={abDir}......isUseAssetBundleLoad={isUseAssetBundleLoad}.......isMainAssets={isMainAssets}");
        isShowLog = AppConfig.GetBool("AB_isShowLog");
        this.isUseAssetBundleLoad = isUseAssetBundleLoad;
        if (isUseAssetBundleLoad)
        {
            cfg.LoadData(abDir);
            ABData.LoadData(abDir, this);
        }
        CLog.i(tag, $"加载资源.完成..........m_assetsPath_abDic={m_assetsPath_abDic.Count}.....TId={Environment.CurrentManagedThreadId}");
    }

    public Dictionary<CInt4, ABObj> IdsOf(Type type)
    {
        if (!m_type_onlyPath_objDic.TryGetValue(type, out Dictionary<CInt4, ABObj> ids)) m_type_onlyPath_objDic[type] = ids = [];
        return ids;
    }

    // Paths of ids

    public string GetAssetsPath(CInt4 onlyPath, Type type, bool noExistIsError = true)
    {
        if (ABObj.Find(onlyPath, type, this) is ABObj found) return AbAssetsPath(onlyPath, found);
        LogMiss(noExistIsError, $"加载失败.4__________onlyPath=={onlyPath}__________type={type?.FullName}");
        return null;
    }

    public string GetAssetsPath(CInt4 onlyPath) => ABObj.Find(onlyPath, this) is [ABObj first, ..] ? AbAssetsPath(onlyPath, first) : null;

    /// <summary>With a sub-object: path ➜ name ✪.</summary>
    public static string AbAssetsPath(CInt4 onlyPath, ABObj ab)
    {
        string subName = ab.onlyPath_subNameDic?.GetValueOrDefault(onlyPath);
        return string.IsNullOrEmpty(subName) ? ab.assetsPath : $"{ab.assetsPath}➜{subName}✪";
    }

    static void SetSubName(string path, out string loadPath, ref string subName)
    {
        int mark = path.EndsWith('✪') ? path.IndexOf('➜') : -1;
        loadPath = (mark < 0 ? path : path[..mark]).ToLowerInvariant();
        if (mark >= 0) subName = path[(mark + 1)..^1];
    }

    static void LogMiss(bool noExistIsError, string text)
    {
        if (noExistIsError) CLog.Ex(tag, text);
        else CLog.Ee(tag, text);
    }

    // Assets

    public T Load<T>(string path, string subName = "", bool noExistIsError = true) where T : EngineObject =>
        Load(path, typeof(T), subName, noExistIsError) as T;
    public EngineObject Load(string path, string subName, bool noExistIsError) => Load(path, typeof(EngineObject), subName, noExistIsError);

    public EngineObject Load(string path, Type type, string subName = "", bool noExistIsError = true)
    {
        if (string.IsNullOrEmpty(path)) return null;
        type ??= typeof(EngineObject);
        subName ??= "";
        SetSubName(path, out string loadPath, ref subName);

        if (loaded.TryGetValue((loadPath, type, subName), out EngineObject known) && known != null) return known;
        if (registered.TryGetValue(loadPath, out EngineObject made) && made != null)
        {
            if (subName == "") return made;
            CLog.Ex(tag, $"加载失败.1__________path=={path}__________type={type.FullName}?{subName}");
            return null;
        }

        ABObj obj = ABObj.Find(loadPath, type, this);
        if (obj?.m_abPackage != null && obj.LoadAsset(loadPath, type, subName, this) is EngineObject asset)
            return loaded[(loadPath, type, subName)] = asset;
        if (!isUseAssetBundleLoad && Editor_LoadObj(loadPath, type, subName) is EngineObject packaged)
            return loaded[(loadPath, type, subName)] = packaged;

        LogMiss(
            noExistIsError,
            $"加载失败.2__________path=={path}__________type={type.FullName}?{subName}......"
                + $"m_assetsPath_abDic={m_assetsPath_abDic.Count}....TId={Environment.CurrentManagedThreadId}");
        return null;
    }

    public EngineObject Load(CInt4 onlyPath, bool noExistIsError = true) => Load(onlyPath, typeof(EngineObject), noExistIsError);

    public EngineObject Load(CInt4 onlyPath, Type type, bool noExistIsError = true)
    {
        if (ABObj.Find(onlyPath, type, this) is ABObj found) return Load(found.assetsPath, type, onlyPath.ToString());
        LogMiss(noExistIsError, $"加载失败.文件不存在.{type?.Name}__________onlyPath=={onlyPath}__________type={type?.FullName}");
        return null;
    }

    public EngineObject[] LoadAll(string path, Type type, bool noExistIsError = true)
    {
        ABObj obj = string.IsNullOrEmpty(path) ? null : ABObj.Find(path, type, this);
        if (obj?.m_abPackage != null) return obj.LoadAllAsset(path, type, this);
        return isUseAssetBundleLoad || string.IsNullOrEmpty(path) ? null : Editor_LoadAllObj(path, type);
    }

    // Without bundles, assets come straight from the package: by their path, or by what follows the resource folder in it.

    static EngineObject Editor_LoadObj(string path, Type type, string subName = "")
    {
        // An asset that is a single object is meant whatever the name.
        if (subName != "" && Editor_LoadObj(path, typeof(SpriteAtlas)) is SpriteAtlas atlas)
            return atlas.All is [Sprite only] ? only : atlas.Get(subName);
        string inner = path.Split(resourceArr, StringSplitOptions.RemoveEmptyEntries) is [_, string below, ..] ? below : path;
        return BuiltIn.Load(path, type) is EngineObject whole ? whole : BuiltIn.Load(Path.ChangeExtension(inner, null), type);
    }

    static EngineObject[] Editor_LoadAllObj(string path, Type type)
    {
        path = path.ToLowerInvariant();
        if (type == typeof(Sprite) && Editor_LoadObj(path, typeof(SpriteAtlas)) is SpriteAtlas atlas) return [.. atlas.All];
        return Editor_LoadObj(path, type) is EngineObject only ? [only] : null;
    }

    public EngineObject GetBuiltinResource(Type type, string path) => BuiltIn.Load(path, type);
    public T GetBuiltinResource<T>(string path) where T : EngineObject => BuiltIn.Load<T>(path);

    /// <summary>In every scene, active or not, and among the assets loaded through this index.</summary>
    public T[] FindObjectsOfTypeAll<T>() where T : EngineObject
    {
        Component[] components = [.. Scenes.AllRoots.SelectMany(root => root.GetAllInChildren<Component>(true))];
        IEnumerable<EngineObject> all =
            [.. components, .. components.Select(component => component.Object), .. loaded.Values, .. registered.Values];
        return [.. all.OfType<T>().Where(found => found != null).Distinct()];
    }

    public T[] LoadAll<T>(string path, bool noExistIsError = true)
        where T : EngineObject => LoadAll(path, typeof(T), noExistIsError)?.OfType<T>().ToArray();

    public Bundle LoadAssetBundle(string fileName)
    {
        if (m_abFileName_abPackageDic.TryGetValue(fileName, out ABPackage package)) return package.LoadAssetBundle(this, "");
        CLog.Ex(tag, "AssetBundle........" + fileName + "...不存在");
        return null;
    }

    /// <summary>
    /// Lets an object that was made at run time be loaded like an asset: by the
    /// path that its id then has, not by the id itself.
    /// </summary>
    public static void CheckAddCustomFakeAB(Type type, CInt4 onlyPath, EngineObject obj, AssetBundleData data)
    {
        string path = $"custom_fake_ab/{type.FullName}/{onlyPath}.prefab";
        data.IdsOf(type).TryAdd(onlyPath, ABObj.Get(path, data));
        CheckAddCustomFakeAB(type, path, obj, data);
    }

    public static void CheckAddCustomFakeAB(Type type, string assetPath, EngineObject obj, AssetBundleData data) =>
        data.registered[assetPath.ToLowerInvariant()] = obj;

    // Scenes

    /// <summary>Finds a scene for the engine; the bare name suffices.</summary>
    public SceneMaker FindScene(string sceneName)
    {
        ABObj scene = ABObj.Find(sceneName, typeof(Scene), this);
        if (scene is { isScene: true, m_abPackage: not null })
            return scene.m_abPackage.LoadAssetBundle(this, "")?.GetScene(scene.assetsPath);
        CLog.E(tag, "资源不存在.....无法加载.........loadPath==" + sceneName);
        return null;
    }

    /// <summary>Tells whoever asked for the scene, once; subscribed to the engine's scene loads.</summary>
    public static void OnSceneLoaded(Scene scene, LoadMode mode)
    {
        CLog.i(tag, $"场景加载完成...{scene.Name}......{mode}");
        Action callback = localSceneCallback;
        localSceneCallback = null;
        callback?.Invoke();
    }

    public SceneLoad LoadScene(string sceneName, LoadMode loadSceneMode, Action callback) =>
        StartSceneLoad(sceneName, loadSceneMode, callback, "场景加载完成...同步加载");

    /// <summary>The load can be watched; the engine finishes it at the beginning of a frame.</summary>
    public SceneLoad LoadSceneAsync(string sceneName, LoadMode loadSceneMode, Action<float> progress, Action callback) =>
        StartSceneLoad(sceneName, loadSceneMode, callback, "场景加载完成..异步加载");

    SceneLoad StartSceneLoad(string sceneName, LoadMode loadSceneMode, Action callback, string doneText)
    {
        CLog.i(tag, "加载场景.........." + sceneName);
        localSceneCallback = callback;
        if (string.IsNullOrEmpty(sceneName))
        {
            CLog.E(tag, "无法加载...loadPath==null....");
            return null;
        }
        SceneLoad load = Scenes.LoadAsync(sceneName, loadSceneMode);
        Mono.mono.StartRoutine(LogEnd());
        return load;

        IEnumerator LogEnd()
        {
            while (!load.IsDone) yield return null;
            if (load.Scene.IsValid) CLog.E(tag, $"{doneText}.......{sceneName}......{loadSceneMode}");
            // A scene that no bundle has was told about when it was looked for.
            else if (load.HasFailed && (!isUseAssetBundleLoad || ABObj.Find(sceneName, typeof(Scene), this) != null))
                CLog.Ex(tag, "场景加载失败......" + sceneName);
        }
    }

    // Release

    public void UnloadUnusedAssets() => UnLoadAssetBundle();

    public void UnLoadAssetBundle()
    {
        CLog.E(tag, "..UnLoadAssetBundle............");
        foreach ((EngineObject obj, string mark) in currRefObjDic)
        {
            if (obj == null) continue;
            CLog.i(tag, $".删除资源_内存对象__tag=={mark}_____________{obj.GetType().Name}______________{obj.Name}");
            if (mark.StartsWith("1_", StringComparison.Ordinal)) UnloadAsset(obj);
        }
        currRefObjDic.Clear();
        if (isUseAssetBundleLoad)
            foreach (ABPackage package in m_abFileName_abPackageDic.Values) package.UnLoadAssetBundle();
        // What came from the bundles is gone with them.
        loaded.Clear();
    }

    public void UnloadAsset(EngineObject obj) => EngineObject.DestroyNow(obj, true);

    public static string GetCopyDirAssetsPath(string text) =>
        text.Replace("${CopyDir}", AppConfig.isUseAssetBundleLoad ? Platform.DataFolder + "/AssetBundles" : "");
}
