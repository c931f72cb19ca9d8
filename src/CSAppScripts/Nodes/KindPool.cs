using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>Objects that nobody shows now, by kind. The one given back longest ago is used again first.</summary>
/// <param name="tag">Names the pool in the log.</param>
public sealed class KindPool(string tag)
{
    /// <summary>What new objects of a kind are made from.</summary>
    public readonly Dictionary<string, SceneObject> Templates = [];
    readonly Dictionary<string, Queue<SceneObject>> idle = [];

    /// <param name="make">Makes a new one from the kind's template.</param>
    /// <param name="reused">Told about one that is used again.</param>
    public SceneObject Take(string kind, Func<SceneObject, SceneObject> make, Action<SceneObject> reused = null)
    {
        if (!Templates.TryGetValue(kind, out SceneObject template) || template == null)
        {
            CLog.E(tag, "路径字典中不包含该键");
            return null;
        }
        idle.TryAdd(kind, []);
        if (!idle[kind].TryDequeue(out SceneObject again)) return make(template);
        again.Active = true;
        reused?.Invoke(again);
        return again;
    }

    /// <summary>An object of a kind that nobody asked for stays as it is, which the answer tells.</summary>
    public bool Store(string kind, SceneObject done)
    {
        if (!idle.TryGetValue(kind, out Queue<SceneObject> waiting)) return false;
        waiting.Enqueue(done);
        done.Active = false;
        return true;
    }

    /// <summary>Gives up a kind's objects without destroying them.</summary>
    public IEnumerable<SceneObject> Forget(string kind) => idle.Remove(kind, out Queue<SceneObject> forgotten) ? forgotten : [];
    public void Clear() => idle.Clear();
}
