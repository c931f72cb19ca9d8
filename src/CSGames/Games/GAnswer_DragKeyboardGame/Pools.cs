namespace CSGames;

/// <summary>Idle objects by kind; the one given back longest ago is used again first.</summary>
public sealed class Pools : CSUtils.Singleton<Pools>
{
    static Pools() => FrameLoop.Beginning += () => Instance._Release();

    readonly Dictionary<string, Queue<SceneObject>> gameObjPoolDic = [];
    readonly Dictionary<string, SceneObject> objCloneDic = [];

    /// <param name="template">Counts when the kind is asked for the first time.</param>
    public SceneObject GetGameObject(string kind, SceneObject template)
    {
        objCloneDic.TryAdd(kind, template);
        return GetGameObject(kind, GameObjectPool.CreateGameObject, null);
    }

    /// <param name="make">Makes a new one from the kind's template.</param>
    /// <param name="reused">Told about one that is used again.</param>
    public SceneObject GetGameObject(string kind, Func<SceneObject, SceneObject> make, Action<SceneObject> reused)
    {
        if (!objCloneDic.TryGetValue(kind, out SceneObject template))
        {
            CLog.E(nameof(Pools), "路径字典中不包含该键");
            return null;
        }
        gameObjPoolDic.TryAdd(kind, []);
        if (!gameObjPoolDic[kind].TryDequeue(out SceneObject idle)) return make(template);
        idle.Active = true;
        reused?.Invoke(idle);
        return idle;
    }

    public void StoreObj(string kind, SceneObject thing)
    {
        if (!gameObjPoolDic.TryGetValue(kind, out Queue<SceneObject> idle)) return;
        idle.Enqueue(thing);
        thing.Rect.AnchoredPosition = Vector2.zero;
        (thing.Active, thing.Name) = (false, "clone");
    }

    public void SetObjectParent(SceneObject thing, Transform parent) => GameObjectPool.SetObjectParent(thing, parent);

    public void DestroyPool(string kind)
    {
        objCloneDic.Remove(kind);
        if (!gameObjPoolDic.Remove(kind, out Queue<SceneObject> idle)) return;
        foreach (SceneObject thing in idle.Where(thing => thing != null)) EngineObject.Destroy(thing);
    }
}
