using Matrix4x4 = System.Numerics.Matrix4x4;

namespace StageEngine;

/// <summary>A solid whose corners follow bones, as the mesh's weights and bind poses say.</summary>
public class SkinnedSolid : Solid
{
    public Transform[] Bones { get; set; } = [];

    /// <summary>From the mesh to the world, for each bone.</summary>
    internal int Pose(ref Matrix4x4[] into)
    {
        int count = Math.Min(Bones.Length, Mesh.BindPoses.Length);
        if (into.Length < count) into = new Matrix4x4[count];
        for (int i = 0; i < count; i++) into[i] = Bones[i] == null ? Transform.World : Mesh.BindPoses[i] * Bones[i].World;
        return count;
    }
}
