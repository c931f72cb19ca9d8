/*
 * Turns positions into cell numbers by rounding to the nearest multiple of the bounds' size, and
 * numbers back into cell centres; the bounds' own centre plays no part.
 */
using StageEngine;

namespace StgUtils;

/// <summary>Cells of a fixed size by whole numbers.</summary>
public static class CVector3Region
{
    /// <summary>
    /// MathF.Round takes halves to the even number: with size 2, x = 1 gives cell 0 and x = 3 gives
    /// cell 2.
    /// </summary>
    public static Vector3Int Vector3ToRegionBoxId(Vector3 pos, Bounds bounds) =>
        new((int)MathF.Round(pos.x / bounds.Size.x), (int)MathF.Round(pos.y / bounds.Size.y), (int)MathF.Round(pos.z / bounds.Size.z));
    public static Vector3 RegionBoxIdToVector3(Vector3Int regionBoxId, Bounds bounds) =>
        new(bounds.Size.x * regionBoxId.x, bounds.Size.y * regionBoxId.y, bounds.Size.z * regionBoxId.z);
}
