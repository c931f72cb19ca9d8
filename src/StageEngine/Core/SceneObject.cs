namespace StageEngine;

/// <summary>A named node of a scene that carries components.</summary>
public sealed class SceneObject : EngineObject
{
    internal bool dying;
    Component[] components;
    int componentCount;
    string name;
    bool active = true, isSuspended;

    /// <summary>
    /// Active, at the root of the active scene. A kind of
    /// <see cref="StageEngine.Transform"/> among the components takes the plain one's
    /// place.
    /// </summary>
    public SceneObject(string name = null, params Type[] components) : this(name, SceneState.ForNewRoots, components) { }

    SceneObject(string name, SceneState home, Type[] types)
    {
        this.name = name ?? "New Object";
        components = new Component[2 + types.Length];
        Type transform = types.FirstOrDefault(t => t.IsAssignableTo(typeof(Transform))) ?? typeof(Transform);
        Put(ComponentType.Of(transform).Make());
        if (home == null) return;
        Transform.MoveHome(home);
        Refresh();
        foreach (Type type in types)
            if (type != transform) Add(type);
    }

    /// <summary>A part of a template: belongs to no scene and never comes to life itself, only its copies do.</summary>
    public static SceneObject NewPrototype(string name, params Type[] components) => new(name, SceneState.Prototypes, components);

    /// <summary>A bare object for a copy, at home nowhere yet.</summary>
    internal static SceneObject NewBare(string name, ComponentType transform, int componentCount) => new(name, transform, componentCount);

    SceneObject(string name, ComponentType transform, int componentCount)
    {
        this.name = name;
        components = new Component[componentCount];
        Put(transform.Make());
    }

    public override string Name { get => name; set => name = value ?? ""; }
    public Transform Transform { get; private set; }
    /// <summary>The transform as a UI rectangle, or null when it is a plain one.</summary>
    public UiRect Rect => Transform as UiRect;
    public Scene Scene => new(Transform.Root.home);
    public string Tag { get; set; } = "Untagged";
    /// <summary>0 to 31; for cameras, ray tests and hit filters.</summary>
    public int Layer { get; set; }
    public override bool IsAsset { get => ReferenceEquals(Transform.Root.home, SceneState.Prototypes); set { } }
    internal ReadOnlySpan<Component> Components => new(components, 0, componentCount);

    /// <summary>The object's own flag. Everything below goes on and off with it.</summary>
    public bool Active
    {
        get => active;
        set
        {
            if (active == value || dead) return;
            (active, isSuspended) = (value, false);
            if (!value && !ActiveInScene) Life.LeaveCovered(this);
            Refresh();
            Transform.Parent?.TellChildrenChanged();
        }
    }

    /// <summary>Switches off a root that something covers: what was begun in it waits, and goes on when it is active again.</summary>
    public void Suspend()
    {
        if (!active || dead) return;
        (active, isSuspended) = (false, true);
        if (ActiveInScene) Life.Deactivate(this, isCovered: true);
    }

    /// <summary>Nothing but the cover over its screen keeps it from being active.</summary>
    internal bool IsCovered
    {
        get
        {
            Transform t = Transform;
            while (t.Parent is not null && t.Object.active) t = t.Parent;
            return t.Object.isSuspended && !dying;
        }
    }

    /// <summary>Its own flag and those of all above it.</summary>
    public bool ActiveInScene { get; private set; }
    internal void SetActiveInScene(bool value)
    {
        ActiveInScene = value;
        if (value) StageEngine.Transform.TreeVersion++;
    }
    internal void SetActiveFlag(bool value) => active = value;
    internal bool ShouldBeActive =>
        active
        && !dying
        && (Transform.Parent is null ? Transform.home is { Lives: true } : Transform.Parent.Object.ActiveInScene);

    internal void Refresh()
    {
        if (ShouldBeActive == ActiveInScene) return;
        if (ActiveInScene) Life.Deactivate(this);
        else
        {
            SceneObject self = this;
            Life.Activate(new ReadOnlySpan<SceneObject>(ref self));
        }
    }

    public T Add<T>() where T : Component => (T)Add(typeof(T));

    /// <summary>On an active object the creation and enabled steps run inside the call.</summary>
    public Component Add(Type type)
    {
        if (dead) throw new InvalidOperationException($"'{name}' has been destroyed and takes no {type.Name}.");
        ComponentType kind = ComponentType.Of(type);
        foreach (Type required in kind.Required)
            if (Get(required) is null) Add(required);
        Component c = kind.Make();
        Put(c);
        Life.Begin(c);
        return c;
    }

    /// <summary>Without any step of its life.</summary>
    internal void Put(Component c)
    {
        c.Object = this;
        if (c is Transform t)
        {
            if (Transform is not null) t.TakePlaceOf(Transform);
            Transform = t;
            components[0] = t;
            componentCount = Math.Max(componentCount, 1);
            return;
        }
        if (componentCount == components.Length) Array.Resize(ref components, componentCount * 2);
        components[componentCount++] = c;
    }

    internal void Remove(Component c)
    {
        int at = Array.IndexOf(components, c, 0, componentCount);
        if (at < 0) return;
        // A new array: someone may be going through the old one.
        Component[] rest = new Component[components.Length];
        Array.Copy(components, rest, at);
        Array.Copy(components, at + 1, rest, at, --componentCount - at);
        components = rest;
    }

    /// <summary>The first component of this class, a derived one or an interface; null when there is none.</summary>
    public T Get<T>() where T : class
    {
        foreach (Component c in Components)
            if (c is T found) return found;
        return null;
    }

    public Component Get(Type type)
    {
        foreach (Component c in Components)
            if (type.IsInstanceOfType(c)) return c;
        return null;
    }

    public void GetAll<T>(List<T> into) where T : class
    {
        foreach (Component c in Components)
            if (c is T found) into.Add(found);
    }

    public T GetOrAdd<T>() where T : Component => Get<T>() ?? Add<T>();

    /// <summary>On this object, then below it, depth first.</summary>
    public T GetInChildren<T>(bool inactive = false) where T : class
    {
        if (!inactive && !ActiveInScene) return null;
        T found = Get<T>();
        for (int i = 0; found == null && i < Transform.ChildCount; i++) found = Transform.Child(i).Object.GetInChildren<T>(inactive);
        return found;
    }

    public List<T> GetAllInChildren<T>(bool inactive = false) where T : class
    {
        List<T> all = [];
        GetAllInChildren(all, inactive);
        return all;
    }

    public void GetAllInChildren<T>(List<T> into, bool inactive = false) where T : class
    {
        if (!inactive && !ActiveInScene) return;
        GetAll(into);
        for (int i = 0; i < Transform.ChildCount; i++) Transform.Child(i).Object.GetAllInChildren(into, inactive);
    }

    /// <summary>On this object or the nearest one above.</summary>
    public T GetInParents<T>() where T : class
    {
        for (Transform t = Transform; t is not null; t = t.Parent)
            if (t.Object.Get<T>() is { } found) return found;
        return null;
    }

    /// <summary>Calls a method by name on each component that has it; false when none has.</summary>
    public bool Deliver(string method, object argument = null)
    {
        bool heard = false;
        foreach (Component c in Components)
        {
            try { heard |= c.type.Call(c, method, argument); }
            catch (Exception e)
            {
                heard = true;
                Platform.Log(LogKind.Exception, $"{c.GetType().Name}.{method} on '{name}' failed: {e.GetType().Name}: {e.Message}", e);
            }
        }
        return heard;
    }

    /// <summary>Active objects only, by name or "a/b/c". The newest scene is searched first, objects kept across scenes last.</summary>
    public static SceneObject Find(string nameOrPath)
    {
        if (string.IsNullOrEmpty(nameOrPath)) return null;
        string path = nameOrPath.TrimStart('/');
        int slash = path.IndexOf('/');
        string first = slash < 0 ? path : path[..slash], rest = slash < 0 ? null : path[(slash + 1)..];
        foreach (SceneState scene in SceneState.NewestFirst())
        {
            foreach (SceneObject root in scene.Roots)
                if (root.ActiveInScene && root.name == first && Below(root, rest) is { } found) return found;
            if (nameOrPath[0] == '/') continue;
            foreach (SceneObject root in scene.Roots)
                if (FindBelow(root, first, rest) is { } found) return found;
        }
        return null;
    }

    static SceneObject FindBelow(SceneObject o, string first, string rest)
    {
        if (!o.ActiveInScene) return null;
        for (int i = 0; i < o.Transform.ChildCount; i++)
        {
            SceneObject child = o.Transform.Child(i).Object;
            if (child.ActiveInScene && child.name == first && Below(child, rest) is { } match) return match;
            if (FindBelow(child, first, rest) is { } found) return found;
        }
        return null;
    }

    static SceneObject Below(SceneObject o, string path)
    {
        if (path == null) return o;
        Transform t = o.Transform.Find(path);
        return t is not null && t.Object.ActiveInScene ? t.Object : null;
    }

    /// <summary>On active objects only, newest scene first.</summary>
    public static T FindComponent<T>() where T : class
    {
        foreach (SceneState scene in SceneState.NewestFirst())
            foreach (SceneObject root in scene.Roots)
                if (root.GetInChildren<T>() is { } found) return found;
        return null;
    }

    public static List<T> FindComponents<T>(bool inactive = false) where T : class
    {
        List<T> all = [];
        foreach (SceneState scene in SceneState.NewestFirst())
            foreach (SceneObject root in scene.Roots) root.GetAllInChildren(all, inactive);
        return all;
    }
}
