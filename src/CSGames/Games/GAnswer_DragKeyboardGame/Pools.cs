namespace CSGames;

/// <summary>Idle objects by kind; the one given back longest ago is used again first.</summary>
public sealed class Pools : CSUtils.Singleton<Pools>
{
    static Pools() => FrameLoop.Beginning += () => Instance._Release();

    readonly KindPool pool = new(nameof(Pools));

    /// <param name="template">Counts when the kind is asked for the first time.</param>
    public SceneObject GetGameObject(string kind, SceneObject template)
    {
        pool.Templates.TryAdd(kind, template);
        return GetGameObject(kind, GameObjectPool.CreateGameObject, null);
    }

    /// <param name="make">Makes a new one from the kind's template.</param>
    /// <param name="reused">Told about one that is used again.</param>
    public SceneObject GetGameObject(string kind, Func<SceneObject, SceneObject> make, Action<SceneObject> reused) =>
        pool.Take(kind, make, reused);

    public void StoreObj(string kind, SceneObject thing)
    {
        if (!pool.Store(kind, thing)) return;
        thing.Rect.AnchoredPosition = Vector2.zero;
        thing.Name = "clone";
    }

    public void SetObjectParent(SceneObject thing, Transform parent) => GameObjectPool.SetObjectParent(thing, parent);

    public void DestroyPool(string kind)
    {
        pool.Templates.Remove(kind);
        foreach (SceneObject thing in pool.Forget(kind).Where(thing => thing != null)) EngineObject.Destroy(thing);
    }
}
