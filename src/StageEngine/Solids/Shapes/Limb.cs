namespace StageEngine;

/// <summary>A tapering capsule of a <see cref="FleshShape"/>. Lengths are in the space of the shape.</summary>
[TemplateField]
public sealed class Limb
{
    /// <summary>It begins at this bone, and moves with it.</summary>
    public Transform Bone;
    /// <summary>Where it ends; at the bone when there is none.</summary>
    public Transform To;
    /// <summary>Added to its beginning and its end.</summary>
    public Vector3 FromShift, ToShift;
    /// <summary>At its beginning and its end.</summary>
    public Vector2 Radii;
    /// <summary>Over this distance it melts into the limbs listed before it.</summary>
    public float Melt;
}
