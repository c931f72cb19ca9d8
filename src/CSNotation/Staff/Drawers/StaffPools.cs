using com.quorble.common;
using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

/// <summary>
/// The pools that staff pieces come from. All layers of a scene share pools by name, but not all mean the same kind of object by it,
/// so none is ever replaced: a pen that finds another kind under a name keeps its own beside it.
/// </summary>
public static class StaffPools
{
    /// <summary>Leaves a pool that is there as it is.</summary>
    public static void Make(string name, int size, Func<SceneObject> template)
    {
        ObjectPool pools = ObjectPool.getInstance();
        if (pools.hasPool(name)) return;
        pools.getPoolRootObject().Active = false;
        SceneObject first = template();
        first.Active = false;
        pools.createPool(name, size, first);
    }

    /// <summary>Makes the pool that <see cref="Take"/> will take from.</summary>
    public static void Make<T>(string name, string spare, int size, Func<SceneObject> template) where T : Component =>
        Make(IsOtherKind<T>(name) ? spare : name, size, template);

    static bool IsOtherKind<T>(string name) where T : Component =>
        ObjectPool.getInstance().templateOf(name) is SceneObject held && (held.Get<T>() == null || NotationPools.Holds(name));

    /// <summary>An object with this component: from the named pool when that holds such, else from the spare one.</summary>
    public static SceneObject Take<T>(string name, string spare, Func<SceneObject> template) where T : Component
    {
        if (IsOtherKind<T>(name)) name = spare;
        // Another layer may have taken the pool along when it went.
        Make(name, 10, template);
        return PanelExtends.clone<SceneObject>(null, true, name);
    }
}
