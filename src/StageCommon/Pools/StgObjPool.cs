using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>
/// Scene objects by name: a template, copies made ahead of use, and how many are kept. Copies and templates lie under one
/// root object that goes with its scene; a pool whose template went with it no longer exists.
/// </summary>
public sealed class StgObjPool
{
    const string nodePool = "ccNode";

    sealed class Pool(EngineObject template, int size)
    {
        public readonly EngineObject template = template;
        public readonly int size = size;
        /// <summary>Last in, first out. Copies that died with their scene are skipped.</summary>
        public readonly Stack<EngineObject> copies = [];
    }

    static StgObjPool _instance1 = new(), _instance2;
    static readonly Lock _lock = new();
    static StgObjPool() => FrameLoop.Beginning += () => _instance1 = _instance2 = null;

    readonly Dictionary<string, Pool> pools = [];
    public SceneObject rootObject;

    public static StgObjPool getInstance() => getInstance1();
    public static StgObjPool getInstance1() => _instance1 ??= new();
    public static StgObjPool getInstance2() { lock (_lock) return _instance2 ??= new(); }

    public SceneObject getPoolRootObject() => rootObject != null ? rootObject : rootObject = new SceneObject("ObjectPoolRoot");

    public bool hasPool(string name) => name != null && pools.TryGetValue(name, out Pool pool) && pool.template != null;

    public void createPool<T>(string name, int size, T obj) where T : EngineObject
    {
        if (pools.TryGetValue(name, out Pool old)) Empty(old);
        var pool = pools[name] = new(obj, size);
        if (obj is SceneObject template)
        {
            template.Transform.SetParent(getPoolRootObject().Transform, false);
            template.Active = false;
        }
        for (int i = 0; i < size; i++) pool.copies.Push(Copy(name, pool, getPoolRootObject().Transform));
    }

    static EngineObject Copy(string name, Pool pool, Transform parent)
    {
        EngineObject copy = EngineObject.Copy(pool.template, pool.template is SceneObject ? parent : null);
        copy.Name = name;
        return copy;
    }

    static void Empty(Pool pool)
    {
        foreach (EngineObject copy in pool.copies) CObject.SetDestroy(copy);
        pool.copies.Clear();
    }

    /// <summary>Reading takes a copy, switched on; writing gives one back. The caller parks it under the root first.</summary>
    public EngineObject this[string name]
    {
        get
        {
            if (!hasPool(name)) return null;
            Pool pool = pools[name];
            EngineObject copy = null;
            while (copy == null && pool.copies.TryPop(out copy)) { }
            if (copy == null)
            {
                Platform.Log(LogKind.Log, $"ObjectPool get [{name}] left count 0 / {pool.size}");
                copy = Copy(name, pool, null);
            }
            if (copy is SceneObject o) o.Active = true;
            return copy;
        }
        set
        {
            if (value == null) return;
            // Nodes of every kind go back to one pool.
            if (name.StartsWith(nodePool, StringComparison.Ordinal)) name = nodePool;
            Pool pool = hasPool(name) ? pools[name] : null;
            var o = value as SceneObject;
            // Handed back twice, it would be handed out twice.
            if (pool != null && o is { Active: false } && pool.copies.Contains(o)) return;
            if (pool == null || pool.copies.Count >= pool.size && !DropDead(pool))
            {
                CObject.DestroyImmediate(value);
                return;
            }
            if (o != null)
            {
                o.Active = false;
                if (name == nodePool) CObject.SetScale(o, 1);
            }
            pool.copies.Push(value);
        }
    }

    /// <summary>Whether that made room.</summary>
    static bool DropDead(Pool pool)
    {
        EngineObject[] alive = [.. pool.copies.Where(copy => copy != null).Reverse()];
        if (alive.Length == pool.copies.Count) return false;
        pool.copies.Clear();
        foreach (EngineObject copy in alive) pool.copies.Push(copy);
        return true;
    }

    /// <summary>Destroys everything; the next <see cref="getInstance"/> is a new, empty pool.</summary>
    public void clear()
    {
        foreach (Pool pool in pools.Values)
        {
            Empty(pool);
            CObject.SetDestroy(pool.template);
        }
        pools.Clear();
        CObject.SetDestroy(rootObject);
        rootObject = null;
        _instance1 = _instance2 = null;
    }
}
