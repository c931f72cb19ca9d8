namespace CSGames;

/// <summary>Ready copies of templates, for games that need many of a kind. It lives with its scene.</summary>
public sealed class AIExternalGameObjectPool : Component
{
    [TemplateField]
    public sealed class StartupPool
    {
        public int size;
        public SceneObject prefab;
    }

    public enum StartupPoolMode { Awake, Start, CallManually }

    /// <summary>Set in templates; without an entry every spawn is a new copy and every recycle destroys it.</summary>
    public List<StartupPool> startupPools = [];
    public StartupPoolMode startupPoolMode;

    readonly Dictionary<SceneObject, List<SceneObject>> pooled = [];
    readonly Dictionary<SceneObject, SceneObject> spawned = [];
    bool isReady;
    static AIExternalGameObjectPool current;

    public static AIExternalGameObjectPool instance
    {
        get
        {
            if (current != null) return current;
            current = SceneObject.FindComponent<AIExternalGameObjectPool>();
            return current != null ? current : current = new SceneObject("AIExternalGameObjectPool").Add<AIExternalGameObjectPool>();
        }
    }

    protected override void OnCreated()
    {
        current = this;
        if (startupPoolMode == StartupPoolMode.Awake) CreateStartupPools();
    }

    protected override void OnFirstFrame()
    {
        if (startupPoolMode == StartupPoolMode.Start) CreateStartupPools();
    }

    public void CreateStartupPools()
    {
        if (isReady) return;
        isReady = true;
        foreach (StartupPool pool in startupPools)
        {
            List<SceneObject> copies = pooled[pool.prefab] = [];
            while (copies.Count < pool.size) copies.Add(Park(Copy(pool.prefab, Transform)));
        }
    }

    SceneObject Park(SceneObject copy)
    {
        copy.Transform.SetParent(Transform, false);
        copy.Active = false;
        return copy;
    }

    public SceneObject Spawn(SceneObject template, Transform parent)
    {
        SceneObject copy = null;
        if (pooled.TryGetValue(template, out List<SceneObject> copies))
        {
            copies.RemoveAll(old => old == null);
            if (copies.Count > 0)
            {
                copy = copies[0];
                copies.RemoveAt(0);
                copy.Transform.SetParent(parent, false);
            }
        }
        if (copy == null) copy = Copy(template, parent);
        if (copies != null) spawned[copy] = template;
        copy.Transform.LocalPosition = Vector3.zero;
        copy.Transform.LocalRotation = Quaternion.identity;
        copy.Active = true;
        return copy;
    }

    public void Recycle(SceneObject copy)
    {
        if (spawned.Remove(copy, out SceneObject template)) pooled[template].Add(Park(copy));
        else Destroy(copy);
    }

    public void RecycleAll()
    {
        foreach (SceneObject copy in spawned.Keys.ToArray())
            if (copy != null) Recycle(copy); else spawned.Remove(copy);
    }
}

public static class AIExternalGameObjectPoolExtensions
{
    public static SceneObject Spawn(this SceneObject template, Transform parent = null) =>
        AIExternalGameObjectPool.instance.Spawn(template, parent);
    public static void Recycle(this SceneObject copy) => AIExternalGameObjectPool.instance.Recycle(copy);
    public static void Recycle(this Component component) => component.Object.Recycle();
    public static void RecycleAll() => AIExternalGameObjectPool.instance.RecycleAll();
}
