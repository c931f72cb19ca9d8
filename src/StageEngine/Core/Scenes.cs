namespace StageEngine;

public enum LoadMode { Single, Additive }

/// <summary>A handle on an open scene; it reads invalid after the unload.</summary>
public readonly struct Scene : IEquatable<Scene>
{
    internal readonly SceneState state;
    internal Scene(SceneState state) => this.state = state;

    public string Name => state?.Name ?? "";
    public bool IsValid => state is { Gone: false };
    /// <summary>False while it is being loaded, although it counts as open.</summary>
    public bool IsLoaded => state is { Gone: false, Lives: true };
    /// <summary>The root objects in order; a list of your own.</summary>
    public List<SceneObject> Roots => state == null ? [] : [.. state.Roots];

    public bool Equals(Scene other) => ReferenceEquals(state, other.state);
    public override bool Equals(object o) => o is Scene s && Equals(s);
    public override int GetHashCode() => state?.GetHashCode() ?? 0;
    public static bool operator ==(Scene a, Scene b) => a.Equals(b);
    public static bool operator !=(Scene a, Scene b) => !a.Equals(b);
    public override string ToString() => Name;
}

/// <summary>Where root objects are at home.</summary>
sealed class SceneState(string name, bool lives)
{
    /// <summary>Root objects that no load or unload touches.</summary>
    public static SceneState Kept { get; private set; } = new("Kept", true);
    /// <summary>Loaded templates: their objects never come to life.</summary>
    public static readonly SceneState Prototypes = new("Templates", false);
    /// <summary>In the order in which they were opened.</summary>
    public static readonly List<SceneState> Open = [new("", true)];
    public static SceneState Active = Open[0];
    /// <summary>The scene whose objects are going through their first steps: what they create belongs to it.</summary>
    public static SceneState BeingBuilt;

    public string Name { get; } = name;
    public bool Lives { get; set; } = lives;
    public bool Gone { get; set; }
    public List<SceneObject> Roots { get; } = [];

    public static SceneState ForNewRoots => BeingBuilt ?? Active;

    public static IEnumerable<SceneState> NewestFirst()
    {
        for (int i = Open.Count - 1; i >= 0; i--) yield return Open[i];
        yield return Kept;
    }

    /// <summary>Whatever is left dies without a last step.</summary>
    public static void Clear()
    {
        foreach (SceneState scene in NewestFirst())
            foreach (SceneObject root in scene.Roots) Destruction.Forget(root);
        Kept = new("Kept", true);
        Open.Clear();
        Open.Add(Active = new("", true));
        BeingBuilt = null;
    }
}

/// <summary>Makes the root objects of a scene, as prototypes that are copied into it.</summary>
public delegate IReadOnlyList<SceneObject> SceneMaker();

/// <summary>A scene on its way in.</summary>
public sealed class SceneLoad : IWaitable
{
    internal SceneLoad(string name, LoadMode mode)
    {
        Mode = mode;
        Scene = new(new SceneState(name, false));
    }

    internal LoadMode Mode { get; }
    /// <summary>Stops at 0.9 until the activation is allowed.</summary>
    public float Progress { get; internal set; }
    public bool AllowActivation { get; set; } = true;
    public bool IsDone { get; internal set; }
    /// <summary>No scene of that name could be built; one that was closed on its way in has not failed.</summary>
    public bool HasFailed { get; internal set; }
    /// <summary>Reads invalid when the load failed, or the scene was closed.</summary>
    public Scene Scene { get; }
}

/// <summary>
/// The open scenes. Loads are finished at the beginning of a frame, so that code
/// inside a scene that goes away can run to its end.
/// </summary>
public static class Scenes
{
    static readonly List<SceneLoad> loads = [];

    /// <summary>Where new root objects go.</summary>
    public static Scene Active
    {
        get => new(SceneState.Active);
        set
        {
            if (value.IsLoaded && SceneState.Open.Contains(value.state)) SceneState.Active = value.state;
            else Platform.Log(LogKind.Error, $"The scene '{value.Name}' is not loaded and can't be the active one.");
        }
    }

    /// <summary>The scene that owns what is made now: the one being built, else the active one.</summary>
    public static Scene OfNewObjects => new(SceneState.ForNewRoots);

    public static int Count => SceneState.Open.Count;
    /// <summary>Of the open scenes and of what is kept across them.</summary>
    public static IEnumerable<SceneObject> AllRoots => SceneState.Open.Append(SceneState.Kept).SelectMany(scene => scene.Roots);
    public static Scene At(int index) => new(SceneState.Open[index]);

    /// <summary>After creation and enabled steps, before first-frame steps.</summary>
    public static event Action<Scene, LoadMode> Loaded;
    /// <summary>Assets that nobody uses may go now.</summary>
    public static event Action UnusedAssetsUnloading;

    /// <summary>Finds a scene by name; null when there is none. Installed by the asset loader.</summary>
    public static Func<string, SceneMaker> Source { get; set; }

    public static bool Has(string name) => Source?.Invoke(name) != null;

    public static void Load(string name, LoadMode mode) => LoadAsync(name, mode);

    public static SceneLoad LoadAsync(string name, LoadMode mode)
    {
        SceneLoad load = new(name, mode);
        SceneState.Open.Add(load.Scene.state);
        loads.Add(load);
        return load;
    }

    /// <summary>At once, with everything in it.</summary>
    public static void Unload(Scene scene)
    {
        if (!scene.IsValid || !SceneState.Open.Remove(scene.state)) return;
        scene.state.Gone = true;
        foreach (SceneObject root in scene.Roots) EngineObject.DestroyNow(root);
        // What the last steps of the others left behind.
        foreach (SceneObject root in scene.Roots) EngineObject.DestroyNow(root);
        if (!ReferenceEquals(SceneState.Active, scene.state)) return;
        SceneState next = SceneState.Open.FindLast(s => s.Lives);
        if (next == null) SceneState.Open.Insert(0, next = new("", true));
        SceneState.Active = next;
    }

    public static void UnloadUnusedAssets() => UnusedAssetsUnloading?.Invoke();

    internal static void FinishLoads()
    {
        for (int i = 0; i < loads.Count;)
        {
            SceneLoad load = loads[i];
            load.Progress = 0.9f;
            if (!load.AllowActivation) { i++; continue; }
            loads.RemoveAt(i);
            if (load.Scene.IsValid) Finish(load);
            load.Progress = 1;
            load.IsDone = true;
        }
    }

    static void Finish(SceneLoad load)
    {
        SceneState state = load.Scene.state;
        SceneObject[] roots = Build(state.Name);
        if (roots == null)
        {
            SceneState.Open.Remove(state);
            state.Gone = true;
            load.HasFailed = true;
            return;
        }
        if (load.Mode == LoadMode.Single)
        {
            SceneState.Active = state;
            foreach (SceneState other in SceneState.Open.ToArray())
                if (other.Lives) Unload(new(other));
        }
        foreach (SceneObject root in roots) root.Transform.Attach(null, state);
        state.Lives = true;
        SceneState before = SceneState.BeingBuilt;
        SceneState.BeingBuilt = state;
        Life.Activate(roots);
        SceneState.BeingBuilt = before;
        Raise(load);
    }

    static SceneObject[] Build(string name)
    {
        try
        {
            if (Source?.Invoke(name) is { } make) return Copying.CopyTogether(make());
            Platform.Log(LogKind.Error, $"There is no scene named '{name}'.");
        }
        catch (Exception e)
        {
            Platform.Log(LogKind.Exception, $"The scene '{name}' could not be built: {e.Message}", e);
        }
        return null;
    }

    static void Raise(SceneLoad load)
    {
        if (Loaded == null) return;
        foreach (Action<Scene, LoadMode> listener in Loaded.GetInvocationList().Cast<Action<Scene, LoadMode>>())
        {
            try { listener(load.Scene, load.Mode); }
            catch (Exception e)
            {
                Platform.Log(LogKind.Exception, $"A listener failed after the scene '{load.Scene.Name}' was loaded: {e.Message}",
                    e);
            }
        }
    }

    internal static void Clear()
    {
        loads.Clear();
        Loaded = null;
        Source = null;
        SceneState.Clear();
    }
}
