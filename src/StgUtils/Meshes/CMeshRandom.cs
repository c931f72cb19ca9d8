/*
 * Builds one solid out of many small squares strewn over the surfaces inside a box. For each
 * square, Update2 picks a random point on the top of the box, lets S_Physics drop it onto what
 * lies below, and lays a randomly turned square there. The corners are collected in one MeshMaker,
 * and the finished object stands at the centre of the box.
 */
using StageEngine;

namespace StgUtils;

/// <summary>Scatters squares of chance sizes and turns on whatever lies in a box.</summary>
public static class CMeshRandom
{
    public sealed class CParameter
    {
        public Bounds bounds;
        public ushort number = 100;
        public Material material;
        /// <summary>How far each square is lifted off the surface.</summary>
        public float heightOffect = 0.05f;
    }

    public static Solid Update2(CParameter parameter)
    {
        Bounds box = parameter.bounds;
        var maker = new MeshMaker();
        for (int i = 0; i < parameter.number; i++)
        {
            float half = RandomSource.Range(0.3f, 3.5f) / 2;
            Vector3 place = new(RandomSource.Range(box.Min.x, box.Max.x), box.Max.y, RandomSource.Range(box.Min.z, box.Max.z)),
                normal = Vector3.up;
            // The ray is as long as the box is high, so it ends at the bottom. A miss isn't tried
            // again, so there may be fewer squares than asked for.
            if (!S_Physics(ref place, ref normal, box.Size.y)) continue;
            // The right-hand turn applies first: the square spins about the vertical while still
            // flat, and is then tilted onto the surface.
            Quaternion turn = Quaternion.FromToRotation(Vector3.up, normal) * Quaternion.Euler(0, RandomSource.Range(0, 360), 0);
            Vector3 middle = place - box.center + normal * parameter.heightOffect;
            // Maps 0 and 1 to either side of the middle: with half = 1, corner (0, 1) lies at (-1,
            // 0, 1) before turning.
            int Corner(int u, int v) =>
                maker.Add(new SolidVertex(middle + turn * new Vector3(2 * u - 1, 0, 2 * v - 1) * half, normal, new(u, v)));
            maker.AddQuad(Corner(0, 1), Corner(1, 1), Corner(1, 0), Corner(0, 0));
        }
        Solid scattered = new SceneObject(nameof(CMeshRandom)).Add<Solid>();
        (scattered.Transform.Position, scattered.Mesh) = (box.center, maker.ToMesh());
        scattered.Material = parameter.material;
        return scattered;
    }

    /// <summary>Drops the point onto what lies below it, if anything does within the distance.</summary>
    public static bool S_Physics(ref Vector3 originPosition, ref Vector3 normal, float distance)
    {
        if (!new Ray(originPosition, -Vector3.up).Cast(out RayHit hit, distance)) return false;
        (originPosition, normal) = (hit.Point, hit.Normal);
        return true;
    }
}
