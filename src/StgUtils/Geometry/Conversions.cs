/*
 * Converts vectors to and from arrays, lists and whole numbers, and divides, scales or adjusts
 * them by component. The packing methods multiply by a ratio and cut to short or byte; their
 * counterparts divide by it, so both sides must use the same ratio. The list setters and the
 * small-distance methods change what they are given; the others return new values.
 */
using StageEngine;

namespace StgUtils;

/// <summary>Vectors to and from arrays, and between the plane of the screen and the ground. Arrays that are too short give zero.</summary>
public static class CVector3_Extend
{
    public static Vector2 ToVector2(this Vector3 vv) => new(vv.x, vv.z);
    public static Vector3 ToVector3(this Vector2 vv) => new(vv.x, 0, vv.y);
    public static Vector3 S_ToVector3D(this Vector3 vv, float z) => new(vv.x, 0, vv.y);
    /// <summary>
    /// Floor goes down for negatives too: -0.5 becomes -1, where a plain cast would give 0.
    /// </summary>
    public static Vector3Int ToVector3Int(this Vector3 vv) => new((int)MathF.Floor(vv.x), (int)MathF.Floor(vv.y), (int)MathF.Floor(vv.z));
    /// <summary>
    /// The list pattern also fails on null, which therefore gives zero; elements after the third
    /// are ignored.
    /// </summary>
    public static Vector3 ToVector3(this float[] arr) => arr is [float x, float y, float z, ..] ? new(x, y, z) : Vector3.zero;
    public static Vector3 ToVector3Int(this float[] arr) => arr.ToVector3();
    public static Vector2 ToVector2(this float[] arr) => arr is [float x, float y, ..] ? new(x, y) : Vector2.zero;
    public static Vector3Int ToVector3Int(this int[] arr) => arr is [int x, int y, int z, ..] ? new(x, y, z) : Vector3Int.zero;
    public static Vector2Int ToVector2Int(this int[] arr) => arr is [int x, int y, ..] ? new(x, y) : Vector2Int.zero;

    /// <summary>Two decimals, halves to the even neighbour.</summary>
    public static float[] ToFloatArr(this Vector3 v3) => [Round2(v3.x), Round2(v3.y), Round2(v3.z)];
    /// <summary>
    /// Decimal takes about seven significant digits of the float, so 2.675f counts as 2.675 and
    /// becomes 2.68. NaN, infinities and values beyond decimal's range throw an OverflowException.
    /// </summary>
    internal static float Round2(float value) => (float)Math.Round((decimal)value, 2);

    public static int[] S_ToArray(this Vector3Int fff) => [fff.x, fff.y, fff.z];
    /// <summary>
    /// The cast to int drops the fraction, so 1.239 with ratio 100 gives 123. The product must fit
    /// a short: unchecked, 40000 would come out as -25536.
    /// </summary>
    public static short[] S_ToArray(this Vector3 originPosi, short ratio) =>
    [
        (short)(int)(originPosi.x * ratio),
        (short)(int)(originPosi.y * ratio),
        (short)(int)(originPosi.z * ratio)
    ];
    /// <summary>
    /// Products must lie from 0 to 255; with ratio 10 that means coordinates from 0 to 25.5.
    /// </summary>
    public static byte[] S_ToArray(this Vector3 originPosi, byte ratio) =>
    [
        (byte)(int)(originPosi.x * ratio),
        (byte)(int)(originPosi.y * ratio),
        (byte)(int)(originPosi.z * ratio)
    ];
    /// <summary>
    /// The vector holds floats, so the division keeps fractions: 123 with ratio 100 comes back as
    /// 1.23.
    /// </summary>
    public static Vector3 ToVector3Int(this short[] arr, short ratio) =>
        arr is [short x, short y, short z, ..] ? new Vector3(x, y, z) / ratio : Vector3.zero;
    public static Vector3 ToVector3Int(this byte[] arr, byte ratio) =>
        arr is [byte x, byte y, byte z, ..] ? new Vector3(x, y, z) / ratio : Vector3.zero;

    public static void S_SetVector3(this List<float> list, Vector3 v3)
    {
        list.Clear();
        list.AddRange([v3.x, v3.y, v3.z]);
    }

    /// <summary>
    /// A zero in the divisor gives infinity or NaN in that component, not an exception.
    /// </summary>
    public static Vector3 Except(this Vector3 a, Vector3 d) => new(a.x / d.x, a.y / d.y, a.z / d.z);
    public static Vector2 Except(this Vector2 a, Vector2 d) => new(a.x / d.x, a.y / d.y);
    public static Vector3 Scale(this Vector3 a, float x, float y, float z) => new(a.x * x, a.y * y, a.z * z);

    /// <summary>The part of the direction along its longest axis; all of it when two are equally long.</summary>
    public static Vector3 Axis(this Vector3 a)
    {
        Vector3 unit = a.Normalized;
        float x = Math.Abs(a.x), y = Math.Abs(a.y), z = Math.Abs(a.z);
        // The comparisons are strict, so a tie for the longest axis falls through to the whole
        // unit vector. The part that is kept has its sign and its share of the unit length: (3,
        // -4, 0) gives (0, -0.8, 0).
        return x > y && x > z ? new(unit.x, 0, 0) : y > x && y > z ? new(0, unit.y, 0) : z > x && z > y ? new(0, 0, unit.z) : unit;
    }
}

public static class CVector2_Extend
{
    /// <summary>
    /// Keeps y as y, unlike ToVector3, which lays a Vector2 on the ground with y as z.
    /// </summary>
    public static Vector3[] ToVector3Arr(this Vector2[] arr) => arr == null ? null : Array.ConvertAll(arr, v => new Vector3(v.x, v.y));
    public static float[] ToFloatArr(this Vector2 vv2) => [CVector3_Extend.Round2(vv2.x), CVector3_Extend.Round2(vv2.y)];
    public static Vector2Int ToVector2Int(this Vector2 vv) => new((int)MathF.Floor(vv.x), (int)MathF.Floor(vv.y));
    public static int[] ToIntArr(this Vector2Int vv) => [vv.x, vv.y];
    public static short[] ToShortArr(this Vector2 originPos, short ratio) =>
        [(short)(int)(originPos.x * ratio), (short)(int)(originPos.y * ratio)];
    public static byte[] ToByteArr(this Vector2 originPos, byte ratio) =>
        [(byte)(int)(originPos.x * ratio), (byte)(int)(originPos.y * ratio)];
    public static Vector2 ToVector2(this short[] arr, short ratio) =>
        arr is [short x, short y, ..] ? new Vector2(x, y) / ratio : Vector2.zero;
    public static Vector2 ToVector2(this byte[] arr, byte ratio) => arr is [byte x, byte y, ..] ? new Vector2(x, y) / ratio : Vector2.zero;

    public static void SetVector2(this List<float> list, Vector2 v2)
    {
        list.Clear();
        list.AddRange([v2.x, v2.y]);
    }

    public static Vector2 S_除(this Vector2 a, Vector2 d) => a.Except(d);
}

public static class CVector3_Tools
{
    public static Vector3 SetFixHigh(this Vector3 vv, float ff) => new(vv.x, ff, vv.z);
    public static Vector3Int SetFixHigh(this Vector3Int vv, int ii) => new(vv.x, ii, vv.z);
    public static Vector2 SetFixHigh(this Vector2 vv, int ii) => new(vv.x, ii);
    public static Vector3 SetAddHigh(this Vector3 vv, float ff) => new(vv.x, vv.y + ff, vv.z);
    public static Vector2 SetAddHigh(this Vector2 vv, float ff) => new(vv.x, vv.y + ff);
    public static Vector3 SetFixZ(this Vector3 v3, float z) => new(v3.x, v3.y, z);
    public static Vector3 S_AroundPoint(this Vector3 v3, float radius) => CVector3.S_顶点的周围点(v3, radius);

    const float smallest = 0.001f;

    /// <summary>Moves aside what is too close to have a direction.</summary>
    public static float S_小距离修正(float distance, Transform fixObj)
    {
        if (distance >= smallest) return distance;
        // The move starts from the object's own place in a random ground direction, so the 0.001
        // returned is the true distance when the two points coincided.
        fixObj.Position = fixObj.Position.S_AroundPoint(smallest);
        return smallest;
    }

    public static float S_小距离修正(float distance, ref Vector3 fixObj)
    {
        if (distance >= smallest) return distance;
        // A Vector3 is a value, so the caller sees the move only through the ref.
        fixObj = fixObj.S_AroundPoint(smallest);
        return smallest;
    }

    public static float S_SmallDistanceFix(float distance, Transform fixObj) => S_小距离修正(distance, fixObj);
    public static float S_SmallDistanceFix(float distance, ref Vector3 fixObj) => S_小距离修正(distance, ref fixObj);
    public static _CVector3 ToV(this Vector3 vv) => new(vv);
}

/// <summary>A vector that multiplies by whole numbers.</summary>
public sealed class _CVector3(Vector3 v)
{
    public Vector3 v = v;
    /// <summary>
    /// C# wants an operator declared in the type of one of its operands, hence the wrapper that ToV
    /// makes: (1.5, 2, 3) times (2, 0, 1) is (3, 0, 3).
    /// </summary>
    public static Vector3 operator *(_CVector3 a, Vector3Int b) => a.v.Scale(b.x, b.y, b.z);
}
