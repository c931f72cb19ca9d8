namespace StageEngine;

/// <summary>A stretch of a mesh's <see cref="Mesh.Triangles"/> with a look of its own.</summary>
public readonly record struct Surface(int First, int Count, Color Color, Sprite Picture, Finish Finish)
{
    /// <summary>Drawn after all others, from far to near, for it hides nothing.</summary>
    internal bool IsSheer => Color.a < 1 || Finish == Finish.Sheer;
}
