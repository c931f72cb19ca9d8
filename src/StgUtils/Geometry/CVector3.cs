using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>
/// Arcs, circles, angles and crossings. The ground is the x-z plane with y up; world angles run in degrees from +x towards +z.
/// </summary>
public static partial class CVector3
{
    const string tag = "CVector3";
    public static bool isShowLog = CLogCat.isShowTestLog;
    /// <summary>Points for a second of movement.</summary>
    public const int targetFrameRate = 60;
    const float toRadians = 0.017453292f, pi = 3.1415927f;

    static Vector3 Project(Vector3 v, Vector3 line) =>
        line.LengthSquared < 1e-15f ? Vector3.zero : line * (Vector3.Dot(v, line) / line.LengthSquared);
    static Vector3 Ground(float angle, float radiusX, float radiusZ) =>
        new(MathF.Cos(angle * toRadians) * radiusX, 0, MathF.Sin(angle * toRadians) * radiusZ);

    /// <summary>The shortest rotation of one direction onto another.</summary>
    internal static Quaternion Turn(Vector3 from, Vector3 to)
    {
        Vector3 axis = Vector3.Cross(from, to);
        if (axis.LengthSquared < 1e-12f) axis = Vector3.Cross(from, Math.Abs(from.Normalized.y) < 0.9f ? Vector3.up : Vector3.right);
        return Quaternion.AngleAxis(Vector3.Angle(from, to), axis);
    }

    // Jump arcs

    /// <summary>How far the top of the arc is above the straight line.</summary>
    public static float MaxHigh(Vector3 startPos, Vector3 endPos, float highRatio = 1) =>
        Math.Abs(startPos.x - endPos.x) * highRatio + Math.Abs(startPos.y - endPos.y) * 0.5f * 0.8f;

    public static Vector3 RoleJumpCurrPos(Vector3 startPos, Vector3 endPos, float lerp, float highRatio = 1) =>
        Vector3.Lerp(startPos, endPos, lerp) + Vector3.up * (MaxHigh(startPos, endPos, highRatio) * MathF.Sin(lerp * pi));

    /// <summary>The middles of equal slices of the arc, or its points from start to end.</summary>
    public static Vector3[] RoleJumpHigh(Vector3 startPos, Vector3 endPos, int count, float highRatio = 1, bool isHasStartEndPos = false)
    {
        count = Math.Max(count, 1);
        if (isShowLog) CLog.i(tag, $"RoleJumpHigh..... .........new ArrLength={count}...");
        var points = new Vector3[isHasStartEndPos ? count + 1 : count];
        for (int i = 0; i < count; i++)
            points[i] = RoleJumpCurrPos(startPos, endPos, (i + (isHasStartEndPos ? 0 : 0.5f)) / count, highRatio);
        if (isHasStartEndPos) points[count] = endPos;
        return points;
    }

    public static Vector3[] RoleJump_FixedTime(Vector3 startPos, Vector3 endPos, float time, float highRatio = 1,
        bool isHasStartEndPos = false) =>
        RoleJumpHigh(startPos, endPos, (int)(time * targetFrameRate), highRatio, isHasStartEndPos);

    public static Vector3[] RoleJump_FixedSpeed(Vector3 startPos, Vector3 endPos, float speed, float highRatio = 1,
        bool isHasStartEndPos = false) =>
        RoleJump_FixedTime(startPos, endPos, Vector3.Distance(startPos, endPos) * (1 + highRatio) / speed, highRatio, isHasStartEndPos);

    public static float Clamp(float deltaTime) => Math.Clamp(deltaTime, 0.015f, 0.04f);

    // Circles and angles

    public static Vector3 S_圆形_平面旋转(Vector3 centrePoint, float rediusX, float radiusZ, float angle) =>
        centrePoint + Ground(angle, rediusX, radiusZ);
    public static Vector3[] S_圆形_平面旋转Arr(Vector3 centrePoint, float rediusX, float radiusZ, int number) =>
        [.. Enumerable.Range(0, number).Select(i => S_圆形_平面旋转(centrePoint, rediusX, radiusZ, 360f / number * i))];
    public static Vector3 CircularRotationXZ(float rediusX, float radiusZ, float angle) => Ground(angle, rediusX, radiusZ);
    public static Vector3 S_顶点的周围点(Vector3 core, float radius) => core + Ground(RandomSource.Range(0, 360), radius, radius);

    /// <summary>A fan of points around the core, as far as the target and centred on its direction.</summary>
    public static Vector3[] S_扇形技能Arr(Vector3 core, Vector3 skillTargetPoint, float z单个度数, int skillNumber)
    {
        float radius = Vector3.Distance(core, skillTargetPoint), first = S_向量的世界角度(core, skillTargetPoint) - skillNumber * 0.5f * z单个度数;
        return [.. Enumerable.Range(0, skillNumber).Select(i => core + Ground(first + i * z单个度数, radius, radius))];
    }

    public static float S_向量的世界角度(Vector3 vector) =>
        Vector3.Angle(vector, Vector3.right) is var angle && vector.z < 0 ? 360 - angle : angle;
    public static float S_向量的世界角度(Vector3 core, Vector3 z边点) => S_向量的世界角度(z边点 - core);
    /// <summary>The same on the screen, where +y counts.</summary>
    public static float S_UI方向(Vector3 vv) => Vector3.Angle(vv, Vector3.right) is var angle && vv.y < 0 ? 360 - angle : angle;

    /// <summary>The turn from a to b in the chosen sense.</summary>
    public static float S_GetAngle(Vector3 a, Vector3 b, bool _a向量是否顺时针旋转到b向量, out Vector3 a垂直)
    {
        a垂直 = _a向量是否顺时针旋转到b向量 ? new(a.z, a.y, -a.x) : new(-a.z, a.y, a.x);
        float angle = Vector3.Angle(a, b);
        return Vector3.Angle(a垂直, b) > 90 ? 360 - angle : angle;
    }

    public static bool S_判断向量是否在夹角内(Vector3 a, Vector3 b, bool _a向量是否顺时针旋转到b向量, Vector3 vv) =>
        S_GetAngle(a, b, _a向量是否顺时针旋转到b向量, out _) > S_GetAngle(a, vv, _a向量是否顺时针旋转到b向量, out _);

    // Points beside lines and targets

    public static Vector3 S_Get直线上的垂点(Vector3 z线上A点, Vector3 z线上B点, Vector3 z顶点M) => z线上B点 + Project(z顶点M - z线上B点, z线上A点 - z线上B点);

    /// <summary>At right angles to the line, on the side of the reference point.</summary>
    public static Vector3 S_Get垂直点(Vector3 z线上A点, Vector3 z线上顶点, Vector3 z偏向左右侧产考点, float z距离)
    {
        Vector3 line = z线上顶点 - z线上A点;
        float side = Vector3.Cross(line, z偏向左右侧产考点 - z线上A点).y < 0 ? -1 : 1;
        Vector3 across = new Vector3(line.z, 0, -line.x) * side;
        return z线上A点 + across * (z距离 / across.Length);
    }

    public static Vector3 S_角色_距离点(Vector3 z自身点, Vector3 z参考目标点, float distance) =>
        Vector3.Lerp(z自身点, z参考目标点, distance / Vector3.Distance(z参考目标点, z自身点));

    public static Vector3 S_角色_目标半径点(Vector3 startPos, Vector3 targetPos, int z角度范围, float distance) =>
        targetPos + Ground(S_向量的世界角度(targetPos, startPos) + RandomSource.Range(-z角度范围, z角度范围), distance, distance);

    // Rebounds and crossings

    public static Vector3 S_Rebound(Vector3 velocity, Vector3 normal) => Turn(-velocity, normal) * (normal.Normalized * velocity.Length);
    public static Vector3 S_Rebound2(Vector3 velocity, Vector3 normal) =>
        velocity - normal.Normalized * (2 * Vector3.Dot(velocity, normal.Normalized));

    /// <summary>What keeps a role at the safety distance from a wall, sliding along it with the rest of its speed.</summary>
    public static Vector3 S_GetWallReboundOffect(Vector3 rolePosi, Vector3 hitPoint, Vector3 normal, float safetyDistance, float roleSpeed)
    {
        if (normal.LengthSquared < 1e-10f) return Vector3.zero;
        Vector3 fromWall = new(rolePosi.x - hitPoint.x, rolePosi.y, rolePosi.z - hitPoint.z);
        float missing = safetyDistance - Project(fromWall, normal).Length;
        if (missing <= 0) return Vector3.zero;
        if (roleSpeed < missing) return normal * missing;
        Vector3 along = Vector3.Cross(normal, fromWall).y > 0 ? new(-normal.z, 0, normal.x) : new(normal.z, 0, -normal.x);
        return normal * missing + along * (MathF.Sin(MathF.Acos(missing / roleSpeed)) * roleSpeed);
    }

    /// <summary>1: the segments cross or touch, -1: their lines do, 0: parallel or no segments. Seen from above.</summary>
    public static int S_GetIntersection(Vector3 a, Vector3 b, Vector3 c, Vector3 d, out Vector3 hitPoint)
    {
        hitPoint = Vector3.zero;
        bool abIsPoint = a.x == b.x && a.z == b.z, cdIsPoint = c.x == d.x && c.z == d.z;
        if (abIsPoint || cdIsPoint)
        {
            Platform.Log(LogKind.Log, abIsPoint && cdIsPoint ? (a == c ? "ABCD是同一个点！" : "AB是一个点，CD是一个点，且AC不同！")
                : abIsPoint ? (Side(c, d, a) == 0 ? "A、B是一个点，且在CD线段上！" : "A、B是一个点，且不在CD线段上！")
                : Side(a, b, d) == 0 ? "C、D是一个点，且在AB线段上！" : "C、D是一个点，且不在AB线段上！");
            return 0;
        }
        float e = b.z - a.z, f = b.x - a.x, g = c.x - d.x, h = c.z - d.z, r = e * g - f * h;
        if (r == 0)
        {
            Platform.Log(LogKind.Log, $"线段平行，无交点！____{a}___{b}___{c}___{d}");
            return 0;
        }
        float x = (a.x * e * g + (c.z - a.z) * (f * g) - c.x * f * h) / r;
        float z = (a.z * f * h + (c.x - a.x) * (e * h) - c.z * e * g) / -r;
        hitPoint = new(x, 0, z);
        return Between(x, a.x, b.x) && Between(x, c.x, d.x) && Between(z, a.z, b.z) && Between(z, c.z, d.z) ? 1 : -1;
    }

    static float Side(Vector3 a, Vector3 b, Vector3 point) => (point.x - b.x) * (a.z - b.z) - (point.z - b.z) * (a.x - b.x);
    static bool Between(float value, float a, float b) => (value - a) * (value - b) <= 0;

    /// <summary>The crossing, and how the way to it splits along and across the wall b.</summary>
    public static int S_GetIntersectionInfo(Vector3 a01, Vector3 a02, Vector3 b01, Vector3 b02, out Vector3 hitPoint,
        out Vector3 normal, out Vector3 project)
    {
        normal = project = Vector3.zero;
        int result = S_GetIntersection(a01, a02, b01, b02, out hitPoint);
        if (result != 1) return result;
        project = Project(hitPoint - a01, b02 - b01);
        normal = project - (hitPoint - a01);
        return result;
    }

    /// <summary>Where a role on its way from a01 to a02 goes instead when the wall b is in between.</summary>
    public static int S_WallRebound(Vector3 a01, Vector3 a02, Vector3 b01, Vector3 b02, float safetyDistance,
        float roleFrameSpeed, out Vector3 targetPoint)
    {
        targetPoint = a02;
        int result = S_GetIntersectionInfo(a01, a02, b01, b02, out _, out Vector3 normal, out Vector3 project);
        float gap = safetyDistance - normal.Length;
        if (result == 1 && gap > 0) targetPoint = a01 + project.Normalized * roleFrameSpeed + normal.Normalized * gap;
        return result;
    }

    /// <summary>The ground point under the pointer for a camera above the plane y = 0; far above when there is none.</summary>
    public static Vector3 S_CameraGroundCollsionPoint(Camera camera, bool isAddCameraXzOffect = true)
    {
        int halfWidth = Platform.ScreenWidth / 2, halfHeight = Platform.ScreenHeight / 2;
        float focal = halfHeight / MathF.Tan(camera.FieldOfView * 0.5f * toRadians);
        Vector2 pointer = Touches.PointerPosition - new Vector2(halfWidth, halfHeight);
        float pitch = MathF.Atan(pointer.y / focal) / toRadians + 90 - camera.Transform.LocalEulerAngles.x;
        if (pitch >= 85) return new(0, 2 * Platform.ScreenHeight, 0);
        Vector3 place = camera.Transform.Position;
        Vector3 ground = Quaternion.Euler(0, camera.Transform.EulerAngles.y, 0) * new Vector3(
            pointer.x / focal * (place.y / MathF.Cos(pitch * toRadians)), 0, place.y * MathF.Tan(pitch * toRadians));
        return isAddCameraXzOffect ? ground + new Vector3(place.x, 0, place.z) : ground;
    }
}
