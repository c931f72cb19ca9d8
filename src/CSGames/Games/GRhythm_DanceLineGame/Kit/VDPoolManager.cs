namespace DanceLineGame;

/// <summary>One pool for each type of wrapper.</summary>
public sealed class VDPoolManager : Singleton<VDPoolManager>
{
    readonly Dictionary<string, object> m_ObjectPools = [];

    /// <summary>Takes the place of an earlier pool of that type.</summary>
    public VDObjectPool<T> CreatePool<T>() where T : class
    {
        var pool = new VDObjectPool<T>();
        m_ObjectPools[typeof(T).Name] = pool;
        return pool;
    }

    public VDObjectPool<T> GetPool<T>() where T : class => m_ObjectPools.GetValueOrDefault(typeof(T).Name) as VDObjectPool<T>;
    public T Get<T>() where T : class => GetPool<T>()?.Get();
    public void Release<T>(T obj) where T : class => GetPool<T>()?.Release(obj);

    public void DropPool<T>(VDObjectPool<T> pool) where T : class
    {
        if (GetPool<T>() == pool) m_ObjectPools.Remove(typeof(T).Name);
    }
}
