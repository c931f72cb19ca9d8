namespace StageEngine;

/// <summary>Between pixels of the screen, the world and the space of a rect.</summary>
public static class UiSpace
{
    public static bool ScreenToLocal(UiRect rect, Vector2 screen, Camera camera, out Vector2 local) =>
        new ScreenRay(screen, camera).Meets(rect, out local, out _);

    public static bool ScreenToWorld(UiRect rect, Vector2 screen, Camera camera, out Vector3 world) =>
        new ScreenRay(screen, camera).Meets(rect, out _, out world);

    public static Vector2 WorldToScreen(Camera camera, Vector3 world) => camera == null ? world : camera.WorldToScreen(world);
}

/// <summary>All points of the world that lie under one pixel. Without a camera a pixel is a world unit.</summary>
readonly struct ScreenRay
{
    readonly Vector3 origin, direction;
    public Vector3 Origin => origin;

    public ScreenRay(Vector2 screen, Camera camera)
    {
        if (camera == null)
        {
            origin = screen;
            direction = Vector3.forward;
            return;
        }
        Ray ray = camera.RayThrough(screen);
        (origin, direction) = (ray.Origin, ray.Direction);
    }

    public bool MeetsBackOf(Transform rect) => Vector3.Dot(direction, rect.Forward) < 0;

    /// <summary>Where the ray goes through the rect's plane; false for one seen edge-on or flattened to nothing.</summary>
    public bool Meets(Transform rect, out Vector2 local, out Vector3 world)
    {
        local = default;
        world = default;
        System.Numerics.Matrix4x4 m = rect.ToWorld;
        Vector3 x = new(m.M11, m.M12, m.M13), y = new(m.M21, m.M22, m.M23), corner = new(m.M41, m.M42, m.M43);
        Vector3 normal = Vector3.Cross(x, y);
        float slope = Vector3.Dot(direction, normal), area = normal.LengthSquared;
        if (area < 1e-20f || MathF.Abs(slope) < 1e-12f) return false;

        world = origin + direction * (Vector3.Dot(corner - origin, normal) / slope);
        Vector3 inside = world - corner;
        local = new(Vector3.Dot(Vector3.Cross(inside, y), normal) / area, Vector3.Dot(Vector3.Cross(x, inside), normal) / area);
        return float.IsFinite(local.x) && float.IsFinite(local.y);
    }
}
