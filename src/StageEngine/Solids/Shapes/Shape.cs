using Matrix4x4 = System.Numerics.Matrix4x4;

namespace StageEngine;

/// <summary>A solid that makes its mesh from a few numbers, once or in a row. Changing them later changes nothing.</summary>
public abstract class Shape : Solid
{
    public int Copies { get; set; } = 1;
    /// <summary>From one copy to the next: a shift, and degrees about the object's origin.</summary>
    public Vector3 Step { get; set; }
    public Vector3 StepTurn { get; set; }
    /// <summary>A copy at each of these places, in place of a regular row.</summary>
    public Vector3[] Places { get; set; } = [];

    protected abstract void Build(MeshMaker maker);

    protected sealed override Mesh MakeMesh()
    {
        var maker = new MeshMaker();
        Build(maker);
        Mesh one = maker.ToMesh();
        if (Copies == 1 && Places.Length == 0) return one;

        var all = new MeshMaker();
        for (int i = 0; i < (Places.Length > 0 ? Places.Length : Copies); i++)
        {
            Vector3 at = Places.Length > 0 ? Places[i] : Step * i;
            all.Add(one, Matrix4x4.CreateFromQuaternion(Quaternion.Euler(StepTurn * i)) * Matrix4x4.CreateTranslation(at.x, at.y, at.z));
        }
        return all.ToMesh();
    }
}
