using Matrix4x4 = System.Numerics.Matrix4x4;

namespace StageEngine;

/// <summary>One smooth skin over limbs that melt into each other, made in the pose of the template and bent by its bones.</summary>
public sealed class FleshShape : SkinnedSolid
{
    public List<Limb> Limbs { get; set; } = [];
    /// <summary>The width of the skin's facets; about a third of the thinnest limb's radius.</summary>
    public float Grain { get; set; } = 0.05f;

    readonly record struct Capsule(Vector3 From, Vector3 To, Vector2 Radii, float Melt, int Bone)
    {
        public float Reach => MathF.Max(Radii.x, Radii.y) + Melt;

        public float DistanceTo(Vector3 point)
        {
            Vector3 along = To - From;
            float share = Math.Clamp(Vector3.Dot(point - From, along) / MathF.Max(along.LengthSquared, 1e-12f), 0, 1);
            return (point - From - along * share).Length - float.Lerp(Radii.x, Radii.y, share);
        }
    }

    Transform[] LimbBones => [.. Limbs.Select(limb => limb.Bone).Distinct()];

    protected override void OnCreated()
    {
        Bones = LimbBones;
        // Made now at the latest: later the bones may have moved.
        Mesh = Mesh;
    }

    protected override Mesh MakeMesh()
    {
        if (Limbs.Count == 0) return null;
        Transform[] bones = LimbBones;
        Capsule[] capsules = [.. Limbs.Select(limb => new Capsule(
            Transform.ToLocalPoint(limb.Bone.Position) + limb.FromShift,
            Transform.ToLocalPoint((limb.To == null ? limb.Bone : limb.To).Position) + limb.ToShift,
            limb.Radii, limb.Melt, Array.IndexOf(bones, limb.Bone)))];

        var field = new DistanceField(Around(capsules), Grain);
        foreach (Capsule capsule in capsules) field.Melt(Around([capsule]), capsule.DistanceTo, capsule.Melt);
        Mesh mesh = field.Surface();
        float[] shares = new float[bones.Length];
        foreach (ref SolidVertex vertex in mesh.Vertices.AsSpan()) Weigh(ref vertex, capsules, shares);
        mesh.BindPoses = Array.ConvertAll(bones, Matrix4x4 (bone) => Transform.ToWorld * bone.ToLocal);
        return mesh;
    }

    Bounds Around(Capsule[] capsules)
    {
        Bounds box = Bounds.Around(capsules.SelectMany(capsule => new[] { capsule.From, capsule.To }));
        box.extents += Vector3.one * (capsules.Max(capsule => capsule.Reach) + 3 * Grain);
        return box;
    }

    /// <summary>The nearest limb counts most; one that is a facet or two farther away counts next to nothing.</summary>
    void Weigh(ref SolidVertex vertex, Capsule[] capsules, float[] shares)
    {
        Array.Clear(shares);
        foreach (Capsule capsule in capsules)
            shares[capsule.Bone] = MathF.Max(shares[capsule.Bone], MathF.Exp(-capsule.DistanceTo(vertex.Position) / (0.4f * Grain)));

        Span<ushort> numbers = stackalloc ushort[4];
        Span<float> weights = stackalloc float[4];
        float sum = 0;
        for (int i = 0; i < 4; i++)
        {
            int best = 0;
            for (int bone = 1; bone < shares.Length; bone++)
                if (shares[bone] > shares[best]) best = bone;
            numbers[i] = (ushort)best;
            sum += weights[i] = shares[best];
            shares[best] = 0;
        }
        vertex.Bones = new BoneNumbers(numbers[0], numbers[1], numbers[2], numbers[3]);
        vertex.Weights = new Color(weights[0] / sum, weights[1] / sum, weights[2] / sum, weights[3] / sum);
    }
}
