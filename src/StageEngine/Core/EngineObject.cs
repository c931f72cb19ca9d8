namespace StageEngine;

/// <summary>Anything that can be destroyed: scene objects, components, assets. A destroyed one equals null.</summary>
/// <remarks>
/// <c>?.</c>, <c>??</c> and <c>is null</c> see the reference only and let destroyed objects through;
/// compare with <c>==</c> instead.
/// </remarks>
public abstract class EngineObject
{
    static int lastId;

    internal bool dead;
    /// <summary>The object that a running copy made of this one.</summary>
    internal EngineObject twin;

    public virtual string Name { get; set; } = "";
    /// <summary>Stays the same after death, so that maps keyed by dead objects can be cleaned later.</summary>
    public int Id { get; } = Interlocked.Increment(ref lastId);

    /// <summary>Loaded and shared by all; only destroyed when the caller allows it. Set by loaders.</summary>
    public virtual bool IsAsset { get; set; }

    /// <summary>
    /// A deep copy in the state of this moment, named "NAME(Clone)". References inside the source point into the copy.
    /// A component brings its whole object along. Without a parent the copy stands at the root of the active scene.
    /// </summary>
    public static T Copy<T>(T source, Transform parent = null, bool keepWorld = false) where T : EngineObject
    {
        if (source == null) throw new ArgumentNullException(nameof(source), "There is nothing to copy, or it has been destroyed.");
        if (source is SceneObject o) return (T)(EngineObject)Copying.Copy(o, o, parent, keepWorld);
        if (source is Component c) return (T)Copying.Copy(c.Object, c, parent, keepWorld);
        EngineObject copy = source.CopyAsset();
        copy.Name = source.Name + "(Clone)";
        return (T)copy;
    }

    /// <summary>At the end of the frame, or of the first one after that many game seconds. Alive until then.</summary>
    public static void Destroy(EngineObject target, float delay = 0)
    {
        if (target == null || !MayDestroy(target, false)) return;
        Destruction.Later(target, delay);
    }

    /// <summary>Its disabled and destroyed steps run inside the call.</summary>
    public static void DestroyNow(EngineObject target, bool allowAssets = false)
    {
        if (target == null || !MayDestroy(target, allowAssets)) return;
        Destruction.Now(target);
    }

    /// <summary>Takes a root object out of its scene: no load, unload or cover touches it any more.</summary>
    public static void KeepAcrossScenes(EngineObject target)
    {
        SceneObject o = target as SceneObject ?? (target as Component)?.Object;
        if (o == null) return;
        if (o.Transform.Parent is not null) Platform.Log(LogKind.Warning, $"'{o.Name}' is not at the root of its scene and goes with it.");
        else if (o.Transform.home.Lives) o.Transform.MoveHome(SceneState.Kept);
    }

    static bool MayDestroy(EngineObject target, bool allowAssets)
    {
        if (allowAssets || !target.IsAsset) return true;
        Platform.Log(LogKind.Error, $"'{target.Name}' is a loaded asset that others share. It was not destroyed.");
        return false;
    }

    /// <summary>A copy of an asset that supports it.</summary>
    protected virtual EngineObject CopyAsset() => throw new NotSupportedException($"A {GetType().Name} can't be copied.");
    /// <summary>An asset frees here what it holds outside managed memory.</summary>
    protected virtual void OnReleased() { }
    internal void Release()
    {
        dead = true;
        OnReleased();
    }

    public static bool operator ==(EngineObject a, EngineObject b)
    {
        if (ReferenceEquals(a, b)) return true;
        if (a is null) return b.dead;
        return b is null && a.dead;
    }
    public static bool operator !=(EngineObject a, EngineObject b) => !(a == b);
    public static implicit operator bool(EngineObject o) => o is not null && !o.dead;
    public override bool Equals(object o) => o is null ? dead : ReferenceEquals(this, o);
    public override int GetHashCode() => Id;
    public override string ToString() => dead ? "null" : $"{Name} ({GetType().Name})";
}

public static class Alive
{
    /// <summary>For owners held as plain objects: false for null and for destroyed engine objects.</summary>
    public static bool IsAlive(this object o) => o != null && !o.Equals(null);
}
