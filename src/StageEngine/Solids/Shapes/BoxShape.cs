/*
 * Builds a box from six separate nets, one for each direction of the three axes. Neighbouring
 * faces share no corners, so each has its own picture coordinates, and their rounded borders meet
 * halfway round the edge.
 */
namespace StageEngine;

/// <summary>A box about the origin. A picture covers each of its faces.</summary>
public sealed class BoxShape : Shape
{
    const int RoundSteps = 2;

    public Vector3 Size { get; set; } = Vector3.one;
    /// <summary>Radius of the edges.</summary>
    public float Round { get; set; }

    protected override void Build(MeshMaker maker)
    {
        Vector3[] axes = [Vector3.right, Vector3.up, Vector3.forward];
        foreach ((int across, int up, int outward) in (ReadOnlySpan<(int, int, int)>)[(0, 1, 2), (2, 1, 0), (0, 2, 1)])
        {
            AddFace(maker, axes[across], axes[up], axes[outward]);
            AddFace(maker, axes[across], axes[up], -axes[outward]);
        }
    }

    /// <summary>A face with its half of each rounded edge.</summary>
    void AddFace(MeshMaker maker, Vector3 across, Vector3 up, Vector3 outward)
    {
        // At most half the shortest side, so that Inner does not fall below zero.
        float round = MathF.Min(Round, MathF.Min(Size.x, MathF.Min(Size.y, Size.z)) / 2);
        int half = round > 0 ? RoundSteps + 1 : 1;
        float Length(Vector3 axis) => MathF.Abs(Vector3.Dot(axis, Size));
        Vector3 Inner(Vector3 axis) => axis * (Length(axis) / 2 - round);
        // With rounding, the six indices give -1, -0.5, 0, 0, 0.5 and 1: a flat middle between two
        // bent borders. Without it, both give 0.
        float Lean(int i) => (i < half ? i - half + 1 : i - half) / (float)RoundSteps;

        maker.AddNet(half * 2, half * 2, (row, column) =>
        {
            Vector3 normal = (outward + across * Lean(column) + up * Lean(row)).Normalized;
            // The corner of the inner box, pushed out along the normal by the radius.
            Vector3 at = Inner(outward) + Inner(column < half ? -across : across) + Inner(row < half ? -up : up) + normal * round;
            var uv = new Vector2(Vector3.Dot(at, across) / Length(across) + 0.5f, Vector3.Dot(at, up) / Length(up) + 0.5f);
            return new SolidVertex(at, normal, uv);
        });
    }
}
