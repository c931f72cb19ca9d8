/*
 * Picks a next point for a role by casting lines against colliders. The rebound methods go
 * straight on through Ahead when nothing is hit; otherwise OffWall backs away from the hit, or the
 * last variant slides along it. The three-line variants take their hit from NearestWall.
 */
using StageEngine;

namespace StgUtils;

// Looking ahead for walls, among the colliders of some layers.
public static partial class CVector3
{
    const float Stride = 2, WallGap = 1.5f, FarthestWall = 3;

    public static bool S_射线检测是否碰撞(Vector3 z初始点, Vector3 z目标点) => Ray.Line(z初始点, z目标点, out _);

    /// <summary>A stride ahead, or a stride away from the wall that is there.</summary>
    public static Vector3 S_碰撞反弹点(Transform root, int z碰撞层) =>
        Ray.Line(root.Position, Ahead(root), out RayHit wall, z碰撞层) ? OffWall(root.Position, wall) : Ahead(root);

    public static Vector3 S_碰撞反弹点_三线(Transform z角色, int z碰撞层) =>
        NearestWall(z角色, z碰撞层, out RayHit wall) ? OffWall(z角色.Position, wall) : Ahead(z角色);

    /// <summary>Slides along the wall instead.</summary>
    public static Vector3 S_碰撞反弹点_三线2(Transform z角色, int z碰撞层)
    {
        if (!NearestWall(z角色, z碰撞层, out RayHit wall)) return Ahead(z角色);
        Vector3 back = z角色.Position - wall.Point, across = Project(back, wall.Normal);
        // across - back is the way to the hit without its part into the wall, so the target lies 3
        // along the wall and 1.5 out from it.
        return wall.Point + (across - back).Normalized * 3 + across.Normalized * WallGap;
    }

    static Vector3 Ahead(Transform root) => root.Position + root.Forward * Stride;

    static Vector3 OffWall(Vector3 place, RayHit wall)
    {
        // The projection points from the wall to the side where the place is, whichever way the
        // normal faces.
        Vector3 safe = wall.Point + Project(place - wall.Point, wall.Normal).Normalized * WallGap;
        return place + (safe - place).Normalized * Stride;
    }

    static bool NearestWall(Transform root, int layers, out RayHit nearest)
    {
        // A distance of 3 stands for no hit. The probes are about 1.4, 1.4 and 2.3 long; one
        // longer than 3 would lose its farthest hits.
        nearest = new RayHit { Distance = FarthestWall };
        foreach (Vector3 probe in (Vector3[])[new(1, 0, 1), new(-1, 0, 1), new(0, 0, 2.3f)])
        {
            Vector3 end = root.Position + root.ToWorldDirection(probe);
            if (Ray.Line(root.Position, end, out RayHit hit, layers) && hit.Distance < nearest.Distance) nearest = hit;
        }
        return nearest.Distance < FarthestWall;
    }
}
