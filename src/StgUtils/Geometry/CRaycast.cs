using StageEngine;

namespace StgUtils;

/// <summary>Searches for colliders around a point; the nearest hit comes first.</summary>
public static class CRaycast
{
    public static RayHit[] SearchTarget(Vector3 corePoint, float searchRange) =>
        [.. new Ray(corePoint, Vector3.forward).CastAll(searchRange, radius: searchRange)];

    /// <summary>With rays in all directions, so many degrees apart; a collider counts once for each ray that hits it.</summary>
    public static RayHit[] SearchSphere(Vector3 corePoint, float interval, float searchRange)
    {
        ArgumentOutOfRangeException.ThrowIfNegativeOrZero(interval);
        List<RayHit> hits = [];
        for (float pitch = interval * 0.5f - 90; pitch < 90; pitch += interval)
            for (float yaw = -180; yaw < 180; yaw += Math.Abs(pitch) / interval + interval)
                if (new Ray(corePoint, Quaternion.Euler(pitch, yaw, 0) * Vector3.forward).Cast(out RayHit hit, searchRange)) hits.Add(hit);
        return [.. hits.OrderBy(hit => hit.Distance)];
    }
}
