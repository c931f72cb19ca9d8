namespace StageEngine;

/// <summary>Base of world renderers: sprites, meshes, world text, lines, particles.</summary>
public abstract class WorldRenderer : Component, ISorted
{
    public int SortingLayer { get; set; }
    public int Order { get; set; }
    public Material Material { get; set; }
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
