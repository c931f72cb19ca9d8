using CSUtils;
using StageEngine;

namespace CSNotation;

/// <summary>Copies of templates by key, parked until they are needed again.</summary>
public sealed class PoolMgr
{
    /// <summary>The first of each list is its template.</summary>
    readonly Dictionary<string, List<SceneObject>> poolDic = [];

    public void CreatePool(string key, SceneObject template) => poolDic.TryAdd(key, [template]);

    /// <summary>A new copy stands beside its template.</summary>
    public SceneObject GetObj(string key)
    {
        if (!poolDic.TryGetValue(key, out List<SceneObject> pool))
        {
            CLog.E(nameof(PoolMgr), "错误...请创建");
            return null;
        }
        SceneObject taken = pool.Count > 1 ? pool[1] : EngineObject.Copy(pool[0], pool[0].Transform.Parent);
        pool.Remove(taken);
        taken.Active = true;
        return taken;
    }

    public void PushObj(string key, SceneObject parked)
    {
        if (!poolDic.TryGetValue(key, out List<SceneObject> pool)) return;
        parked.Active = false;
        pool.Add(parked);
    }
}
