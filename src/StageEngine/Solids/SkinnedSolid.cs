using Matrix4x4 = System.Numerics.Matrix4x4;

namespace StageEngine;

/// <summary>A solid whose corners follow bones, as the mesh's weights and bind poses say.</summary>
public class SkinnedSolid : Solid
{
    public const int MostBones = 48;

    public Transform[] Bones { get; set; } = [];

    /// <summary>From the mesh to the world, for each bone.</summary>
    internal int Pose(Span<Matrix4x4> into)
    {
        int count = Math.Min(Math.Min(Bones.Length, Mesh.BindPoses.Length), into.Length);
        for (int i = 0; i < count; i++) into[i] = Bones[i] == null ? Transform.World : Mesh.BindPoses[i] * Bones[i].World;
        return count;
    }
}
