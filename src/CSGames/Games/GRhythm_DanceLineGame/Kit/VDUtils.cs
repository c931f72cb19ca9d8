/*
 * Copies a template under a parent, resets the copy's local transform and binds it to a new
 * wrapper, whose Init has run before the caller gets it.
 */
namespace DanceLineGame;

public sealed class VDUtils : Singleton<VDUtils>
{
    /// <summary>Wraps a new, hidden copy of a template.</summary>
    public T CreateVD<T>(SceneObject go, SceneObject parentGO) where T : VDComponent, new()
    {
        SceneObject copy = EngineObject.Copy(go, parentGO.Transform);
        // Hidden before it is wrapped; the caller shows it.
        copy.Active = false;
        copy.Transform.LocalScale = Vector3.one;
        copy.Transform.LocalEulerAngles = Vector3.zero;
        copy.Transform.LocalPosition = Vector3.zero;
        return FindAndCreateVD<T>(copy);
    }

    public T FindAndCreateVD<T>(SceneObject go) where T : VDComponent, new()
    {
        var wrapper = new T();
        wrapper.Creat(go);
        return wrapper;
    }
}
