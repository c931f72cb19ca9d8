namespace StageEngine;

/// <summary>What is drawn in the world: flat things have one material or none, a solid has one for each of its surfaces.</summary>
public interface IHasMaterials { IEnumerable<Material> Materials { get; } }

/// <summary>Base of flat world renderers: sprites, meshes, world text, lines, particles.</summary>
public abstract class WorldRenderer : Component, ISorted, IHasMaterials
{
    public int SortingLayer { get; set; }
    public int Order { get; set; }
    public Material Material { get; set; }
    IEnumerable<Material> IHasMaterials.Materials => [Material];
    Camera ISorted.OnlyCamera => null;
    public abstract void Paint(Painter painter);

    protected override void OnEnabled() => SortedItems.Add(this);
    protected override void OnDisabled() => SortedItems.Remove(this);

    /// <summary>Each copy sets the values of its material for itself.</summary>
    protected override void OnCopied(Component source)
    {
        if (Material != null) Material = Copy(Material);
    }
}
