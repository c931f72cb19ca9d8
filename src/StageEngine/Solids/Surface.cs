namespace StageEngine;

/// <summary>A stretch of a mesh's <see cref="Mesh.Triangles"/> with a look of its own.</summary>
public readonly record struct Surface(int First, int Count, Material Material, Sprite Picture, Finish Finish)
{
    public Color Color => Material.Color;
    internal Sprite ShownPicture => Picture != null ? Picture : Material.Picture;
    /// <summary>Drawn after all others, from far to near, for it hides nothing.</summary>
    internal bool IsSheer => Color.a < 1 || Finish == Finish.Sheer;
}
