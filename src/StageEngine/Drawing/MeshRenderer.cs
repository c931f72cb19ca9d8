namespace StageEngine;

/// <summary>Triangles of one's own. Whoever changes them says nothing: they are read each frame.</summary>
public sealed class MeshRenderer : WorldRenderer, IColored
{
    [NotCopied] public MeshBuilder Mesh { get; set; } = new();
    public Color Color { get; set; } = Color.white;
    public override void Paint(Painter painter)
    {
        if (Mesh.Triangles.Count > 0 && Color.a > 0) painter.Draw(Mesh, Transform.ToWorld, Material, Color);
    }
}
