using System.Numerics;

namespace StageEngine;

/// <summary>Place in the tree and in space. Left-handed: x right, y up, z forward.</summary>
public class Transform : Component
{
    static readonly List<Transform> none = [];

    /// <summary>Grows whenever the order of the active tree may have changed.</summary>
    internal static int TreeVersion { get; set; }
    /// <summary>Where a reader of the tree meets it; kept by drawing, valid while active.</summary>
    internal int treeOrder;
    /// <summary>The scene of a root; null below one.</summary>
    internal SceneState home;
    List<Transform> children = none;
    int siblingHint;
    Vector3 localPosition, localScale = Vector3.one;
    Quaternion localRotation = Quaternion.identity;
    // A valid matrix means that all above are valid too, so that an invalid one never needs to tell those below again.
    Matrix4x4 toWorld = Matrix4x4.Identity;
    bool valid;
    int version;

    public Transform Parent { get; private set; }
    public Transform Root
    {
        get
        {
            Transform t = this;
            while (t.Parent is not null) t = t.Parent;
            return t;
        }
    }
    public int ChildCount => children.Count;
    public Transform Child(int index) => children[index];

    /// <summary>Takes the memory for some children now. For what is made ahead of use.</summary>
    public void MakeRoom(int childCount)
    {
        if (ReferenceEquals(children, none)) children = [];
        children.EnsureCapacity(childCount);
    }

    /// <summary>"a/b/c" below this one, inactive children included; null when missing.</summary>
    public Transform Find(string path)
    {
        if (string.IsNullOrEmpty(path)) return null;
        Transform found = Find(path.AsSpan());
        if (found is null) Missed?.Invoke(this, path);
        return found;
    }

    /// <summary>For a first try that may fail.</summary>
    internal Transform FindQuietly(string path) => string.IsNullOrEmpty(path) ? null : Find(path.AsSpan());

    /// <summary>A child was looked up in vain: how the check of all templates learns what a template lacks.</summary>
    public static event Action<Transform, string> Missed;

    Transform Find(ReadOnlySpan<char> path)
    {
        int slash = path.IndexOf('/');
        ReadOnlySpan<char> first = slash < 0 ? path : path[..slash];
        if (first is "..") return slash < 0 || Parent is null ? Parent : Parent.Find(path[(slash + 1)..]);
        for (int i = 0; i < children.Count; i++)
        {
            if (!first.SequenceEqual(children[i].Object.Name)) continue;
            return slash < 0 ? children[i] : children[i].Find(path[(slash + 1)..]);
        }
        return null;
    }

    /// <summary>
    /// Puts it last under the new parent; null means the root of the scene. Keeps
    /// either its place in the world or its local values.
    /// </summary>
    public void SetParent(Transform parent, bool keepWorld)
    {
        if (parent == null) parent = null;
        if (ReferenceEquals(parent, Parent)) return;
        if (Object.dying || dead) return;
        if (parent is not null && (parent.IsChildOf(this) || parent.Object.dying))
        {
            Platform.Log(
                LogKind.Error,
                $"'{Name}' can't be put under '{parent.Name}', which {(parent.Object.dying ? "is being destroyed" : "stands below it")}.");
            return;
        }
        if (IsAsset != (parent is not null && parent.IsAsset))
        {
            Platform.Log(LogKind.Error, $"'{Name}' was not moved: a template is shared by all, put a copy of it into the scene.");
            return;
        }
        Vector3 position = default, scale = default;
        Quaternion rotation = default;
        if (keepWorld) (position, rotation, scale) = (Position, Rotation, WorldScale);
        Detach();
        Attach(parent, parent is null ? SceneState.ForNewRoots : null);
        if (keepWorld) StandLike(position, rotation, scale);
        Object.Refresh();
    }

    internal void StandLike(Vector3 position, Quaternion rotation, Vector3 scale)
    {
        Rotation = rotation;
        WorldScale = scale;
        Position = position;
    }

    public bool IsChildOf(Transform other)
    {
        for (Transform t = this; t is not null; t = t.Parent)
            if (ReferenceEquals(t, other)) return true;
        return false;
    }

    /// <summary>Clamps: anything beyond the end means last.</summary>
    public int SiblingIndex
    {
        get
        {
            if (Parent is null) return home?.Roots.IndexOf(Object) ?? 0;
            List<Transform> siblings = Parent.children;
            if (siblingHint >= siblings.Count || !ReferenceEquals(siblings[siblingHint], this)) siblingHint = siblings.IndexOf(this);
            return siblingHint;
        }
        set
        {
            int from = SiblingIndex;
            int to = Math.Clamp(value, 0, (Parent?.children.Count ?? home?.Roots.Count ?? 1) - 1);
            if (from == to || from < 0) return;
            TreeVersion++;
            if (Parent is null)
            {
                home.Roots.RemoveAt(from);
                home.Roots.Insert(to, Object);
                return;
            }
            Parent.children.RemoveAt(from);
            Parent.children.Insert(to, this);
            siblingHint = to;
            Parent.ChildrenChanged();
        }
    }
    public void SetFirst() => SiblingIndex = 0;
    public void SetLast() => SiblingIndex = int.MaxValue;

    internal void Detach()
    {
        if (Parent is not null)
        {
            Transform old = Parent;
            old.children.RemoveAt(SiblingIndex);
            Parent = null;
            old.ChildrenChanged();
        }
        else home?.Roots.Remove(Object);
        home = null;
    }

    /// <summary>Without a word to anybody: all of the branch is gone.</summary>
    internal void LetGo() => (Parent, children) = (null, none);

    internal void Attach(Transform parent, SceneState root)
    {
        TreeVersion++;
        Parent = parent;
        if (parent is null) MoveHome(root);
        else
        {
            if (ReferenceEquals(parent.children, none)) parent.children = new(4);
            siblingHint = parent.children.Count;
            parent.children.Add(this);
            parent.ChildrenChanged();
        }
        ParentChanged();
        Invalidate();
    }

    /// <summary>Room for the children of a copy.</summary>
    internal void Reserve(int count)
    {
        if (count > 0) children = new(count);
    }

    internal void MoveHome(SceneState to)
    {
        home?.Roots.Remove(Object);
        home = to;
        if (!ReferenceEquals(to, SceneState.Prototypes)) to.Roots.Add(Object);
    }

    /// <summary>Another kind of transform steps in on the same object.</summary>
    internal void TakePlaceOf(Transform old)
    {
        (home, Parent, siblingHint, children) = (old.home, old.Parent, old.SiblingIndex, old.children);
        foreach (Transform child in children) child.Parent = this;
        if (Parent is not null) Parent.children[siblingHint] = this;
        old.dead = true;
        (localPosition, localRotation, localScale) = (old.localPosition, old.localRotation, old.localScale);
        LocalPositionWritten();
        ParentChanged();
    }

    /// <summary>It has a new parent or none; the local values are still the old ones.</summary>
    protected virtual void ParentChanged() { }
    /// <summary>Children came, went, changed places or were switched on or off.</summary>
    protected virtual void ChildrenChanged() => ForgetReach();
    internal void TellChildrenChanged() => ChildrenChanged();
    /// <summary>Takes over the local values of another transform of the same kind.</summary>
    protected virtual void CopyPlace(Transform from)
    {
        (localPosition, localRotation, localScale) = (from.localPosition, from.localRotation, from.localScale);
        Invalidate();
    }
    internal void TakePlaceFrom(Transform from) => CopyPlace(from);
    /// <summary>Someone moved it, by its local position or by its place in the world.</summary>
    protected virtual void LocalPositionWritten() { }
    /// <summary>Writes the local position without telling anyone; for kinds that work it out themselves.</summary>
    protected void PlaceLocal(Vector3 position)
    {
        localPosition = position;
        Invalidate();
        Parent?.ForgetReach();
    }

    /// <summary>The part of its own plane that this one and everything below it fill, kept by <see cref="Reach"/>.</summary>
    internal Area reach;
    // Known means that it is known of all active ones below too, so that an unknown one never needs to tell those above again.
    internal bool reachKnown;
    internal void ForgetReach()
    {
        for (Transform t = this; t is not null && t.reachKnown; t = t.Parent) t.reachKnown = false;
    }

    /// <summary>The world matrix of this one and of everything below is worked out anew when next asked for.</summary>
    protected void Invalidate()
    {
        if (!valid) return;
        valid = false;
        for (int i = 0; i < children.Count; i++) children[i].Invalidate();
    }

    void Validate()
    {
        if (!valid) WorkOut();
    }

    void WorkOut()
    {
        Vector3 p = localPosition, s = localScale;
        if (localRotation != Quaternion.identity)
        {
            Matrix4x4 local = Matrix4x4.CreateFromQuaternion(localRotation);
            (local.X, local.Y, local.Z, local.W) = (local.X * s.x, local.Y * s.y, local.Z * s.z, new(p.x, p.y, p.z, 1));
            toWorld = Parent is null ? local : local * Parent.World;
        }
        else if (Parent is null) toWorld = new(s.x, 0, 0, 0, 0, s.y, 0, 0, 0, 0, s.z, 0, p.x, p.y, p.z, 1);
        else
        {
            // Most things only stand somewhere, and thousands may move in a frame.
            ref readonly Matrix4x4 above = ref Parent.World;
            toWorld.X = above.X * s.x;
            toWorld.Y = above.Y * s.y;
            toWorld.Z = above.Z * s.z;
            toWorld.W = above.X * p.x + above.Y * p.y + above.Z * p.z + above.W;
        }
        version++;
        valid = true;
    }

    /// <summary>The same without a copy, for those who look at thousands a frame. Read it before anything moves.</summary>
    internal ref readonly Matrix4x4 World { get { Validate(); return ref toWorld; } }
    /// <summary>Row vectors: a local point times this matrix is the world point.</summary>
    public Matrix4x4 ToWorld { get { Validate(); return toWorld; } }
    /// <summary>Grows whenever the world matrix may have changed; lets viewers cache.</summary>
    public int Version { get { Validate(); return version; } }
    /// <summary>From the world to local space; all zero when a scale of zero leaves no way back.</summary>
    public Matrix4x4 ToLocal
    {
        get
        {
            Matrix4x4 m = ToWorld;
            if (Matrix4x4.Invert(m, out Matrix4x4 inverse)) return inverse;
            // Flat pictures are often given a depth of zero: x and y still lead back.
            System.Numerics.Vector3 away = System.Numerics.Vector3.Cross(new(m.M11, m.M12, m.M13), new(m.M21, m.M22, m.M23));
            (m.M31, m.M32, m.M33) = (away.X, away.Y, away.Z);
            if (!Matrix4x4.Invert(m, out inverse)) return default;
            inverse.M13 = inverse.M23 = inverse.M33 = inverse.M43 = 0;
            return inverse;
        }
    }

    public Vector3 LocalPosition
    {
        get => localPosition;
        set
        {
            PlaceLocal(value);
            LocalPositionWritten();
        }
    }
    public Quaternion LocalRotation { get => localRotation; set { localRotation = value; Invalidate(); Parent?.ForgetReach(); } }
    public Vector3 LocalScale { get => localScale; set { localScale = value; Invalidate(); Parent?.ForgetReach(); } }
    /// <summary>Degrees from 0 to 360; turned about z, then x, then y.</summary>
    public Vector3 LocalEulerAngles { get => localRotation.EulerAngles; set => LocalRotation = Quaternion.Euler(value); }

    public Vector3 Position
    {
        get { Matrix4x4 m = ToWorld; return new(m.M41, m.M42, m.M43); }
        set => LocalPosition = Parent is null ? value : Parent.ToLocalPoint(value);
    }
    public Quaternion Rotation
    {
        get => Parent is null ? localRotation : Parent.Rotation * localRotation;
        set => LocalRotation = Parent is null ? value : Quaternion.Inverse(Parent.Rotation) * value;
    }
    public Vector3 EulerAngles { get => Rotation.EulerAngles; set => Rotation = Quaternion.Euler(value); }
    /// <summary>As near as three numbers come when turned parents are scaled unevenly.</summary>
    public Vector3 WorldScale
    {
        get
        {
            Matrix4x4 m = ToWorld * Matrix4x4.CreateFromQuaternion(Quaternion.Inverse(Rotation));
            return new(m.M11, m.M22, m.M33);
        }
        private set
        {
            LocalScale = Vector3.one;
            Vector3 s = WorldScale;
            LocalScale = new(s.x == 0 ? 0 : value.x / s.x, s.y == 0 ? 0 : value.y / s.y, s.z == 0 ? 0 : value.z / s.z);
        }
    }

    public Vector3 Forward { get => Rotation * Vector3.forward; set => Rotation = Quaternion.LookRotation(value, Vector3.up); }
    public Vector3 Right => Rotation * Vector3.right;
    public Vector3 Up => Rotation * Vector3.up;

    public Vector3 ToWorldPoint(Vector3 p) => Through(ToWorld, p, 1);
    public Vector3 ToLocalPoint(Vector3 p) => Through(ToLocal, p, 1);
    /// <summary>Turned only: the length stays.</summary>
    public Vector3 ToWorldDirection(Vector3 d) => Rotation * d;

    static Vector3 Through(in Matrix4x4 m, Vector3 p, float w) => new(
        p.x * m.M11 + p.y * m.M21 + p.z * m.M31 + w * m.M41,
        p.x * m.M12 + p.y * m.M22 + p.z * m.M32 + w * m.M42,
        p.x * m.M13 + p.y * m.M23 + p.z * m.M33 + w * m.M43);

    public void LookAt(Vector3 target)
    {
        Vector3 way = target - Position;
        if (way.LengthSquared > 0) Forward = way;
    }

    public void Rotate(Vector3 degrees, bool world = false)
    {
        Quaternion turn = Quaternion.Euler(degrees);
        if (world) Rotation = turn * Rotation; else LocalRotation = localRotation * turn;
    }

    public void Translate(Vector3 distance, bool world = false) => Position += world ? distance : ToWorldDirection(distance);
}
