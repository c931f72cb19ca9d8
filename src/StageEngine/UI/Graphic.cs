namespace StageEngine;

/// <summary>
/// Something a canvas draws. The mesh is kept in local space and built again only after <see cref="MarkDirty"/>;
/// moving, recolouring and fading cost nothing.
/// </summary>
[Requires(typeof(UiRect))]
public abstract class Graphic : Component, IColored
{
    static readonly List<MeshEffect> effects = [];

    Color color = Color.white;
    MeshBuilder mesh;
    Area meshBounds;
    bool isDirty = true, colorInMesh;

    /// <summary>Meshes built since the start; stands still while things only move, turn, fade or change colour.</summary>
    public static int BuildCount { get; private set; }

    /// <summary>How a widget shows its state (pressed, switched off) without touching the colour that code sets.</summary>
    public Color StateTint = Color.white;

    /// <summary>Its picture is on its way: it is not drawn, but touched as ever.</summary>
    [NotCopied] public bool IsAwaited;

    public Color Color
    {
        get => color;
        set
        {
            if (color == value) return;
            color = value;
            if (colorInMesh) MarkDirty();
        }
    }
    public Material Material { get; set; }
    /// <summary>Transparent graphics are touched all the same.</summary>
    public bool CatchesPointer { get; set; } = true;

    public void MarkDirty()
    {
        isDirty = true;
        Transform.ForgetReach();
    }

    internal override void Die()
    {
        base.Die();
        // It names the pictures that were seen, and somebody may hold a piece of a closed screen for long.
        mesh?.Clear();
    }

    /// <summary>Takes the memory of a usual mesh now, so that the first drawing needs none. For what is made ahead of use.</summary>
    public virtual void MakeRoom() => MakeRoom(1);

    protected void MakeRoom(int quads) => (mesh ??= new MeshBuilder()).MakeRoom(quads);

    /// <summary>Adds the triangles in local space, in white or colours of their own: <see cref="Color"/> is multiplied in later.</summary>
    protected abstract void BuildMesh(MeshBuilder mesh);
    /// <summary>True when <see cref="BuildMesh"/> used <see cref="Color"/> itself.</summary>
    protected virtual bool BuildsInColor => false;
    private protected virtual bool IsStale => false;

    /// <summary>False lets the pointer through at this point.</summary>
    public virtual bool HitFilter(Vector2 screenPoint, Camera camera) => true;
    /// <summary>Gives the rect the size of the picture.</summary>
    public virtual void SetNativeSize() { }
    /// <summary>What a layout gives it when nobody asks for more.</summary>
    internal virtual Vector2 Preferred => Rect.WishedSize;

    protected override void OnEnabled()
    {
        Rect.graphic = this;
        MarkDirty();
        Layout.Changed(Rect);
    }

    protected override void OnDisabled()
    {
        if (ReferenceEquals(Rect.graphic, this)) Rect.graphic = null;
        Transform.ForgetReach();
    }

    internal MeshBuilder Mesh
    {
        get
        {
            if (isDirty || IsStale) Rebuild();
            return mesh;
        }
    }

    void Rebuild()
    {
        isDirty = false;
        BuildCount++;
        mesh ??= new MeshBuilder();
        mesh.Clear();
        BuildMesh(mesh);
        colorInMesh = BuildsInColor;

        Object.GetAll(effects);
        foreach (MeshEffect effect in effects)
        {
            if (!effect.IsRunning) continue;
            if (!colorInMesh) ColorMesh();
            effect.ModifyMesh(mesh);
        }
        effects.Clear();
        meshBounds = BoundsOf(mesh);
        if (!Room.Holds(meshBounds)) Transform.ForgetReach();
    }

    /// <summary>Effects read and replace the colours that will be seen, so these go into the mesh first.</summary>
    void ColorMesh()
    {
        colorInMesh = true;
        for (int i = 0; i < mesh.Vertices.Count; i++)
        {
            Vertex v = mesh.Vertices[i];
            v.Color = (Color)v.Color * color;
            mesh.Vertices[i] = v;
        }
    }

    static Area BoundsOf(MeshBuilder mesh)
    {
        if (mesh.Vertices.Count == 0) return Area.Nothing;
        float left = float.MaxValue, bottom = float.MaxValue, right = float.MinValue, top = float.MinValue;
        foreach (Vertex v in mesh.Vertices)
        {
            left = MathF.Min(left, v.Position.x); right = MathF.Max(right, v.Position.x);
            bottom = MathF.Min(bottom, v.Position.y); top = MathF.Max(top, v.Position.y);
        }
        return new(left, bottom, right, top);
    }

    internal void Paint(Painter painter, float alpha, in Area clip)
    {
        if (IsAwaited || alpha * color.a * StateTint.a <= 0) return;

        System.Numerics.Matrix4x4 toWorld = Rect.ToWorld;
        if (clip.Misses((isDirty ? Room : meshBounds).Through(toWorld))) return;

        MeshBuilder built = Mesh;
        if (built.Vertices.Count == 0) return;
        Color tint = colorInMesh ? StateTint : StateTint * color;
        painter.Draw(built, toWorld, Material, tint.WithAlpha(tint.a * alpha));
    }

    /// <summary>What the mesh stays inside of, told without building it where that is known. Thousands of rows wait unseen.</summary>
    private protected virtual Area Room
    {
        get
        {
            _ = Mesh;
            return meshBounds;
        }
    }

    /// <summary>Where it can be seen or touched.</summary>
    internal Area Reach => isDirty ? Room.Or(Area.Of(Rect.LocalRect)) : Room.Or(Area.Of(Rect.LocalRect)).Or(meshBounds);
}

/// <summary>Changes the triangles of the graphic on the same object.</summary>
public abstract class MeshEffect : Component
{
    public abstract void ModifyMesh(MeshBuilder mesh);
    protected override void OnEnabled() => Rebuild();
    protected override void OnDisabled() => Rebuild();
    protected void Rebuild() { if (Rect?.graphic is { } graphic) graphic.MarkDirty(); }
}
