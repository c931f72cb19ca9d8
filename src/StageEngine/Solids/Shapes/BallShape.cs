namespace StageEngine;

/// <summary>A ball about the origin; the object's scale makes an egg or a lentil of it.</summary>
public sealed class BallShape : Shape
{
    public float Radius { get; set; } = 0.5f;
    public int Sides { get; set; } = 20;

    protected override void Build(MeshMaker maker)
    {
        int rings = Sides / 2;
        maker.AddNet(rings + 1, Sides + 1, (ring, side) =>
        {
            var uv = new Vector2((float)side / Sides, (float)ring / rings);
            Vector3 normal = Quaternion.Euler(90 - uv.y * 180, -uv.x * 360, 0) * Vector3.forward;
            return new SolidVertex(normal * Radius, normal, uv);
        });
    }
}
