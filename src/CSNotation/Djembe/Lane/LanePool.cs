using StageEngine;
using StgComm;

namespace CSNotation;

/// <summary>
/// What the two pools of the drum lane share: lists of hidden objects, which stay where they were and leave oldest first.
/// </summary>
public abstract class LanePool : Component
{
    public static SceneObject Template(string name) =>
        MainAssetsManager.Load<SceneObject>(DrumGamePrefabsPathManager.Folder + name, "", true);

    public static void SetObjectParent(SceneObject obj, Transform parentTrans)
    {
        obj.Transform.SetParent(parentTrans, false);
        (obj.Transform.LocalPosition, obj.Transform.LocalEulerAngles, obj.Transform.LocalScale) = (Vector3.zero, Vector3.zero, Vector3.one);
    }

    /// <summary>Null when the list is empty.</summary>
    protected static SceneObject Oldest(Queue<SceneObject> free)
    {
        if (free.TryDequeue(out SceneObject obj)) obj.Active = true;
        return obj;
    }

    protected static SceneObject OldestOrNew(Queue<SceneObject> free, SceneObject template) =>
        free.Count > 0 ? Oldest(free) : Copy(template);

    protected static void Store(Queue<SceneObject> free, SceneObject obj)
    {
        obj.Active = false;
        free.Enqueue(obj);
    }

    protected void Prepare(Queue<SceneObject> free, string templateName, int count)
    {
        SceneObject template = Template(templateName);
        for (int i = 0; i < count; i++)
        {
            SceneObject obj = Copy(template);
            SetObjectParent(obj, Transform);
            Store(free, obj);
        }
    }

    protected static void DestroyAll(Queue<SceneObject> free)
    {
        while (free.TryDequeue(out SceneObject obj))
            if (obj != null) DestroyNow(obj);
    }
}
