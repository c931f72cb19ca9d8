namespace StageEngine;

/// <summary>
/// How a surface answers the light. A sheer one is a flat picture as sprites are: it has
/// soft edges, no light falls on it, and it hides nothing.
/// </summary>
public enum Finish { Matte, Satin, Gloss, Metal, Unlit, Sheer }

/// <summary>A lit mesh that hides what lies behind it. Only cameras with <see cref="Camera.SolidLayers"/> see it.</summary>
public class Solid : Component, IColored, IHasMaterials
{
    internal static readonly List<Solid> Running = [];
    Mesh mesh;
    Material material = new("solid");
    Sprite picture;

    static Solid() => FrameLoop.Beginning += Running.Clear;

    [NotCopied]
    public Mesh Mesh
    {
        get => mesh ??= MakeMesh();
        set => mesh = value;
    }

    /// <summary>Never null. Each copy has its own.</summary>
    public Material Material
    {
        get => material;
        set => material = value == null ? new("solid") : value;
    }

    /// <summary>That of its material. A solid that is not opaque is drawn after all others and hides nothing.</summary>
    public Color Color
    {
        get => material.Color;
        set => material.Color = value;
    }

    public Finish Finish { get; set; } = Finish.Satin;

    /// <summary>
    /// Painted over the colour, which shows where the picture is clear. Between corners without any opacity it is cut out instead.
    /// When none is set it is the material's texture.
    /// </summary>
    public Sprite Picture
    {
        get => picture != null ? picture : material.Picture;
        set => picture = value;
    }

    /// <summary>When there are any, they are drawn in place of the whole mesh in its one look.</summary>
    public Surface[] Surfaces { get; set; } = [];

    IEnumerable<Material> IHasMaterials.Materials => Surfaces.Length == 0 ? [material] : Surfaces.Select(surface => surface.Material);

    /// <summary>The box along the world's axes that holds it.</summary>
    public Bounds Bounds => Mesh is null ? new Bounds(Transform.Position, Vector3.zero)
        : Bounds.Around(Mesh.Bounds.Corners().Select(Transform.ToWorldPoint));

    /// <summary>For kinds that know their own form; asked when the mesh is first needed.</summary>
    protected virtual Mesh MakeMesh() => null;

    protected override void OnEnabled() => Running.Add(this);
    protected override void OnDisabled() => Running.Remove(this);

    /// <summary>A template makes its mesh once, for all its copies.</summary>
    protected override void OnCopied(Component source)
    {
        var original = (Solid)source;
        (mesh, picture, material) = (original.Mesh, original.picture, Copy(original.material));
        Surfaces = Array.ConvertAll(original.Surfaces, surface => surface with { Material = Copy(surface.Material) });
    }
}
