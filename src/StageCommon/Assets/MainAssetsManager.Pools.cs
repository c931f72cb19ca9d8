/*
 * Hands out copies of scene objects from one pool for each asset path and takes them back. The
 * overloads by id find the asset kind and the path, then call the ones by path. There
 * LoadGameObjectToMemory supplies the template, and missing copies are made from it under a node
 * of their own. Templates, waiting copies, original scales and nodes live in static dictionaries
 * keyed by path, which ClearPools empties together. UnLoadGo must get the same path or id as
 * LoadGo, or the copy lands in another pool.
 */
using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

public static partial class MainAssetsManager
{
    /// <summary>Put in by whoever gives ids another meaning; every id is a scene object otherwise.</summary>
    public static class CParameter
    {
        public static Func<CInt4, EAssetType> onPartCfg_ObjGetAssetType;
        public static Func<string, CInt4, bool, SceneObject> onPart_2DSpriteRoot_load2DSpriteRoot;
    }

    static readonly Dictionary<string, SceneObject> assetsPath_memoryObjDic = [];
    /// <summary>
    /// Holds only copies that wait, switched off; one in use is not listed until UnLoadGo brings it
    /// back.
    /// </summary>
    static readonly Dictionary<string, List<SceneObject>> assetsPath_deathDic = [];
    /// <summary>
    /// The key is the path, or the text of the id where the id has no path.
    /// </summary>
    static readonly Dictionary<string, Vector3> assetsPath_modelOriginScaleDic = [];
    static readonly Dictionary<string, Transform> assetsPath_goParentDic = [];
    static Transform _objectPoolParent;

    /// <summary>
    /// Only lets go of the references; the objects themselves are not destroyed here.
    /// </summary>
    static void ClearPools()
    {
        assetsPath_memoryObjDic.Clear();
        assetsPath_deathDic.Clear();
        assetsPath_modelOriginScaleDic.Clear();
        assetsPath_goParentDic.Clear();
        _objectPoolParent = null;
    }

    /// <summary>A fresh copy of a template; null when there is none.</summary>
    public static SceneObject LoadGo(string path, Transform parnet = null, bool noExistIsError = true) =>
        data.Load<SceneObject>(path, "", noExistIsError) is SceneObject template && template != null
            ? EngineObject.Copy(template, parnet)
            : null;

    /// <summary>A copy from the path's pool, which is filled with that many at a time.</summary>
    public static SceneObject LoadGo(
        string assetsPath,
        ushort batchCloneNumber,
        Transform parent,
        EAssetType assetType = EAssetType.e00_null,
        CInt4 onlyPath = null,
        bool noExistIsError = true)
    {
        if (string.IsNullOrEmpty(assetsPath)
            || LoadGameObjectToMemory(assetsPath, onlyPath, assetType, noExistIsError) is not SceneObject template)
            return null;
        List<SceneObject> pool = PoolOf(assetsPath);
        // A copy may have been destroyed while it waited, and must not be handed out.
        pool.RemoveAll(go => go == null);
        // Copies are made only when the pool is empty. With a batch of 5 the first call makes
        // five, takes one and leaves four, so the next four calls copy nothing. A batch of 0 still
        // makes one.
        for (int i = pool.Count > 0 ? 0 : Math.Max(1, (int)batchCloneNumber); i > 0; i--)
        {
            SceneObject made = EngineObject.Copy(template, objPoolParent(assetsPath));
            made.Active = false;
            pool.Add(made);
        }
        SceneObject taken = pool[^1];
        pool.RemoveAt(pool.Count - 1);
        // Without a parent the copy stays where it hangs: a new one under its pool node, a
        // returned one under the parent of its last user.
        if (parent != null) taken.Transform.SetParent(parent, false);
        taken.Active = true;
        return taken;
    }

    static List<SceneObject> PoolOf(string path)
    {
        if (!assetsPath_deathDic.TryGetValue(path, out List<SceneObject> pool)) assetsPath_deathDic[path] = pool = [];
        return pool;
    }

    /// <summary>
    /// Gives the template that all copies of a path are made from, loading it on first use or when
    /// the known one has been destroyed. A failed load is logged and not remembered, so the next
    /// call tries again.
    /// </summary>
    static SceneObject LoadGameObjectToMemory(string assetsPath, CInt4 onlyPath, EAssetType assetType, bool noExistIsError)
    {
        if (assetsPath_memoryObjDic.TryGetValue(assetsPath, out SceneObject known) && known != null) return known;
        // A sprite is no scene object by itself, so the hook, if set, supplies one for it. Other
        // kinds come straight from the bundles.
        SceneObject template = assetType == EAssetType.e02_Sprite && CParameter.onPart_2DSpriteRoot_load2DSpriteRoot != null
            ? CParameter.onPart_2DSpriteRoot_load2DSpriteRoot(assetsPath, onlyPath, noExistIsError)
            : data.Load<SceneObject>(assetsPath, "", noExistIsError);
        if (template == null)
        {
            Platform.Log(LogKind.Error, "超级错误........资源加载失败..." + assetsPath);
            return null;
        }
        // TryAdd keeps a scale that is already recorded, so one set by SetModelOriginScale
        // outlives a reload of the template.
        assetsPath_modelOriginScaleDic.TryAdd(assetsPath, template.Transform.LocalScale);
        return assetsPath_memoryObjDic[assetsPath] = template;
    }

    /// <summary>
    /// The root and the nodes are made when first needed, and again if they were destroyed. Nodes
    /// are found by full path but named after the file, so two paths ending alike have two nodes of
    /// the same name.
    /// </summary>
    public static Transform objPoolParent(string assetsPath)
    {
        if (_objectPoolParent == null)
        {
            var root = new SceneObject("AssetsCore.Parent");
            EngineObject.KeepAcrossScenes(root);
            _objectPoolParent = root.Transform;
        }
        if (assetsPath_goParentDic.TryGetValue(assetsPath, out Transform node) && node != null) return node;
        node = new SceneObject(Path.GetFileName(assetsPath)).Transform;
        node.SetParent(_objectPoolParent, false);
        return assetsPath_goParentDic[assetsPath] = node;
    }

    /// <summary>Back into the pool; the copy stays where it is, switched off.</summary>
    public static void UnLoadGo(string assetsPath, SceneObject go, CInt4 onlyPath = null)
    {
        if (string.IsNullOrEmpty(assetsPath) || go == null) return;
        if (!assetsPath_deathDic.ContainsKey(assetsPath)) CLog.Ex(tag, $"不存在的新类型.....{onlyPath}....{assetsPath}");
        List<SceneObject> pool = PoolOf(assetsPath);
        go.Active = false;
        // A copy returned twice must be listed once, or two later calls would get the same object.
        if (!pool.Contains(go)) pool.Add(go);
    }

    // By id

    static EAssetType KindOf(CInt4 onlyPath) => CParameter.onPartCfg_ObjGetAssetType?.Invoke(onlyPath) ?? EAssetType.e01_Template;
    /// <summary>
    /// The type has to fit the kind, because one id can stand for different paths under different
    /// types.
    /// </summary>
    static Type TypeOf(EAssetType kind) => kind == EAssetType.e02_Sprite ? typeof(Sprite) : type_gameObject;

    public static SceneObject LoadGo(CInt4 onlyPath, ushort batchCloneNumber = 1, Transform parent = null, bool noExistIsError = true)
    {
        EAssetType kind = KindOf(onlyPath);
        // An id without a path ends in null, as the overload by path returns null for an empty
        // one.
        return LoadGo(data.GetAssetsPath(onlyPath, TypeOf(kind), noExistIsError), batchCloneNumber, parent, kind, onlyPath, noExistIsError);
    }

    public static SceneObject LoadGo(int[] path, ushort batchCloneNumber = 1, Transform parent = null, bool noExistIsError = true)
    {
        // The pattern turns away null as well as arrays with fewer than four parts.
        if (path is { Length: >= 4 }) return LoadGo(CInt4.Get(path), batchCloneNumber, parent, noExistIsError);
        CLog.Ex(tag, "读取模型出错__路径参数不完整");
        return null;
    }

    public static SceneObject LoadGo(
        int aa, int bb, int cc, int dd, ushort batchCloneNumber = 1, Transform parent = null, bool noExistIsError = true) =>
        LoadGo(CInt4.Get(aa, bb, cc, dd), batchCloneNumber, parent, noExistIsError);

    /// <summary>
    /// Finds the path by the same kind and type as LoadGo does, so the copy returns to the pool it
    /// came from, as long as the kind hook gives the same answer.
    /// </summary>
    public static void UnLoadGo(CInt4 onlyPath, SceneObject go) =>
        UnLoadGo(data.GetAssetsPath(onlyPath, TypeOf(KindOf(onlyPath))), go, onlyPath);

    public static void UnLoadGo(int[] path, SceneObject go)
    {
        if (path is { Length: >= 4 }) UnLoadGo(CInt4.Get(path), go);
        else CLog.E(tag, "读取模型出错__路径不完整");
    }

    public static void UnLoadGo(int aa, int bb, int cc, int dd, SceneObject gg0) => UnLoadGo(CInt4.Get(aa, bb, cc, dd), gg0);

    /// <summary>Lets an object made at run time be copied by its id.</summary>
    public static void GameObjectCustomFakeTypeRegister(CInt4 onlyPath, SceneObject go)
    {
        Type type = TypeOf(KindOf(onlyPath));
        AssetBundleData.CheckAddCustomFakeAB(type, onlyPath, go, data);
        string path = data.GetAssetsPath(onlyPath, type);
        // The object itself becomes the template, not a copy of it. If the path already has a
        // template, that one and its scale stay.
        if (path == null || !assetsPath_memoryObjDic.TryAdd(path, go)) return;
        assetsPath_modelOriginScaleDic.TryAdd(path, go.Transform.LocalScale);
    }

    public static Vector3 GetModelOreginScale(CInt4 onlyPath)
    {
        string path = data.GetAssetsPath(onlyPath, type_gameObject);
        // Loading the template records its scale as a side effect. If nothing is recorded even
        // then, the answer is Vector3.one.
        if (path != null) LoadGameObjectToMemory(path, onlyPath, EAssetType.e00_null, true);
        return assetsPath_modelOriginScaleDic.GetValueOrDefault(path ?? onlyPath?.ToString() ?? "", Vector3.one);
    }

    public static void SetModelOriginScale(CInt4 onlyPath, Vector3 scale)
    {
        string path = data.GetAssetsPath(onlyPath, type_gameObject);
        if (path != null) LoadGameObjectToMemory(path, onlyPath, EAssetType.e00_null, true);
        // Changes the recorded value only; neither the template nor its copies are rescaled. The
        // key is built as in GetModelOreginScale, so that one finds it.
        assetsPath_modelOriginScaleDic[path ?? onlyPath.ToString()] = scale;
    }
}
