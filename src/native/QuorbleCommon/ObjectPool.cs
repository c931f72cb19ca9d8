using StageEngine;

namespace com.quorble.common;

/// <summary>
/// Copies of scene objects by name, made ahead of use and given back instead of being destroyed. Each scene has
/// pools of its own, so a game opened above a lesson leaves the lesson's alone.
/// </summary>
public sealed class ObjectPool
{
    sealed class Pool(EngineObject template, int size)
    {
        public readonly EngineObject Template = template;
        public readonly Stack<EngineObject> Stored = new(Math.Max(size, 1));
        public int Size = size;
    }

    sealed class Shelf
    {
        public readonly Dictionary<string, Pool> Pools = [];
        public SceneObject Root;
    }

    readonly Dictionary<Scene, Shelf> shelves = [];

    static readonly ObjectPool _instance1 = new();
    public static ObjectPool getInstance() => _instance1;
    public static ObjectPool getInstance1() => _instance1;

    Shelf Current
    {
        get
        {
            Scene scene = Scenes.OfNewObjects;
            if (shelves.TryGetValue(scene, out Shelf shelf)) return shelf;
            foreach (Scene gone in shelves.Keys.Where(s => !s.IsValid).ToArray()) shelves.Remove(gone);
            return shelves[scene] = new Shelf();
        }
    }

    public SceneObject getPoolRootObject()
    {
        Shelf shelf = Current;
        if (shelf.Root == null) shelf.Root = new SceneObject("ObjectPoolRoot");
        return shelf.Root;
    }

    public void createPool<T>(string name, int size, T obj) where T : EngineObject
    {
        if (hasPool(name)) clearPool(name);
        // A template that belongs to a bundle is shared by the whole program; the pool parks a copy of its own.
        EngineObject template = obj.IsAsset && obj is SceneObject ? EngineObject.Copy<EngineObject>(obj) : obj;
        template.Name = obj.Name;

        var pool = new Pool(template, size);
        Current.Pools[name] = pool;
        Park(template);
        for (int i = 0; i < size; i++)
        {
            EngineObject copy = NewCopy(pool, name);
            Park(copy);
            pool.Stored.Push(copy);
        }
    }

    public bool hasPool(string name) => name != null && Current.Pools.ContainsKey(name);

    /// <summary>What a pool's objects are copies of; null without such a pool.</summary>
    public EngineObject templateOf(string name) =>
        Current.Pools.TryGetValue(name, out Pool pool) && pool.Template != null ? pool.Template : null;

    /// <summary>Getting gives an active copy, or null without such a pool; setting gives one back.</summary>
    public EngineObject this[string name]
    {
        get => name != null && Current.Pools.TryGetValue(name, out Pool pool) ? Take(pool, name) : null;
        set
        {
            if (name == null || !Current.Pools.TryGetValue(name, out Pool pool))
            {
                EngineObject.DestroyNow(value);
                return;
            }
            if (value is SceneObject go) go.Active = false;
            pool.Stored.Push(value);
        }
    }

    static EngineObject Take(Pool pool, string name)
    {
        while (pool.Stored.TryPop(out EngineObject stored))
        {
            if (stored == null) continue;
            if (stored is SceneObject go) go.Active = true;
            return stored;
        }
        if (pool.Template == null) return null;

        pool.Size++;
        Platform.Log(LogKind.Log, $"ObjectPool get [{name}] left count 0 / {pool.Size}");
        EngineObject copy = NewCopy(pool, name);
        if (copy is SceneObject fresh) fresh.Active = true;
        return copy;
    }

    /// <summary>The template itself stays.</summary>
    public void clearPool(string name)
    {
        if (Current.Pools.Remove(name, out Pool pool)) DestroyStored(pool);
    }

    /// <summary>Destroys spare copies of a pool that has grown above a size, at most so many at once.</summary>
    public void cullPool(string name, int above, int most)
    {
        if (!Current.Pools.TryGetValue(name, out Pool pool)) return;
        for (; most > 0 && pool.Size > above && pool.Stored.TryPop(out EngineObject spare); most--, pool.Size--)
            EngineObject.DestroyNow(spare);
    }

    static void DestroyStored(Pool pool)
    {
        foreach (EngineObject stored in pool.Stored)
            if (stored != null) EngineObject.DestroyNow(stored);
    }

    public void clear()
    {
        foreach (Pool pool in Current.Pools.Values)
        {
            DestroyStored(pool);
            if (pool.Template != null) EngineObject.DestroyNow(pool.Template);
        }
        Current.Pools.Clear();
    }

    static EngineObject NewCopy(Pool pool, string name)
    {
        EngineObject copy = EngineObject.Copy(pool.Template);
        copy.Name = name;
        if (copy is SceneObject go) MakeRoom(go);
        return copy;
    }

    /// <summary>A piece is drawn, or holds others; neither should need memory in the middle of a run.</summary>
    static void MakeRoom(SceneObject piece)
    {
        const int UsualChildren = 32;
        if (piece.Get<Graphic>() is { } graphic) graphic.MakeRoom();
        else piece.Transform.MakeRoom(UsualChildren);
    }

    void Park(EngineObject obj)
    {
        if (obj is not SceneObject go) return;
        go.Active = false;
        go.Transform.SetParent(getPoolRootObject().Transform, false);
    }
}
