/*
 * Creat stores the object with its transforms before it runs Init, so a subclass can look up
 * children there. Per-frame work and cleanup go into OnUpdate and Free.
 */
namespace DanceLineGame;

/// <summary>Wraps one scene object. It is no component of the scene: its owner calls <see cref="Update"/>.</summary>
public class VDComponent
{
    protected SceneObject root;
    protected Transform transRoot;
    protected UiRect rectTransRoot;

    public void Creat(SceneObject go)
    {
        (root, transRoot, rectTransRoot) = (go, go.Transform, go.Rect);
        Init();
    }

    public virtual void Init() { }
    public virtual void OnUpdate() { }
    public virtual void Free() { }
    public void Update() => OnUpdate();

    /// <summary>
    /// Free runs first, while root is still set; afterwards GetRoot gives null.
    /// </summary>
    public void Destroy()
    {
        Free();
        EngineObject.Destroy(root);
        root = null;
    }

    public void ChangeParent(Transform parent) => transRoot.SetParent(parent, false);
    public SceneObject GetRoot() => root;
    public Transform GetTransRoot() => transRoot;
    public UiRect GetRectTransRoot() => rectTransRoot;
}
