// Value types whose full names and field names appear in stored records.
namespace StageEngine;

/// <summary>
/// Equality compares the parts exactly, without tolerance, so two results that should agree may
/// differ by rounding; compare Distance with a small limit instead.
/// </summary>
public struct Vector2(float x, float y) : IEquatable<Vector2>
{
    public float x = x, y = y;
    public static Vector2 zero => default;
    public static Vector2 one => new(1, 1);
    public static Vector2 up => new(0, 1);
    public static Vector2 right => new(1, 0);
    public readonly float Length => MathF.Sqrt(x * x + y * y);
    public readonly float LengthSquared => x * x + y * y;
    /// <summary>
    /// A vector no longer than 1e-5 gives zero, so nothing is divided by zero. (3, 4) has length 5
    /// and gives (0.6, 0.8).
    /// </summary>
    public readonly Vector2 Normalized { get { float l = Length; return l > 1e-5f ? this / l : zero; } }
    public static float Dot(Vector2 a, Vector2 b) => a.x * b.x + a.y * b.y;
    public static float Distance(Vector2 a, Vector2 b) => (a - b).Length;
    /// <summary>
    /// Values of t outside 0 to 1 stop at the ends, so the result never runs past a or b except by
    /// rounding.
    /// </summary>
    public static Vector2 Lerp(Vector2 a, Vector2 b, float t) => a + (b - a) * Math.Clamp(t, 0, 1);
    public static Vector2 operator +(Vector2 a, Vector2 b) => new(a.x + b.x, a.y + b.y);
    public static Vector2 operator -(Vector2 a, Vector2 b) => new(a.x - b.x, a.y - b.y);
    public static Vector2 operator -(Vector2 a) => new(-a.x, -a.y);
    public static Vector2 operator *(Vector2 a, float s) => new(a.x * s, a.y * s);
    public static Vector2 operator *(float s, Vector2 a) => a * s;
    /// <summary>
    /// Part by part, which gives a vector; Dot gives the single number.
    /// </summary>
    public static Vector2 operator *(Vector2 a, Vector2 b) => new(a.x * b.x, a.y * b.y);
    public static Vector2 operator /(Vector2 a, float s) => new(a.x / s, a.y / s);
    public static bool operator ==(Vector2 a, Vector2 b) => a.Equals(b);
    public static bool operator !=(Vector2 a, Vector2 b) => !a.Equals(b);
    /// <summary>
    /// Drops z without a cast in sight, so a Vector3 passed where a Vector2 is expected loses its
    /// depth; the way back sets z to 0.
    /// </summary>
    public static implicit operator Vector2(Vector3 v) => new(v.x, v.y);
    public static implicit operator Vector3(Vector2 v) => new(v.x, v.y, 0);
    public readonly bool Equals(Vector2 o) => x == o.x && y == o.y;
    public override readonly bool Equals(object o) => o is Vector2 v && Equals(v);
    /// <summary>
    /// HashCode.Combine is seeded anew in each process, so this number must not be stored or
    /// compared between runs.
    /// </summary>
    public override readonly int GetHashCode() => HashCode.Combine(x, y);
    public override readonly string ToString() => FormattableString.Invariant($"({x:F2}, {y:F2})");
}

public struct Vector3(float x, float y, float z = 0) : IEquatable<Vector3>
{
    public float x = x, y = y, z = z;
    public static Vector3 zero => default;
    public static Vector3 one => new(1, 1, 1);
    public static Vector3 forward => new(0, 0, 1);
    public static Vector3 up => new(0, 1, 0);
    public static Vector3 right => new(1, 0, 0);
    public readonly float Length => MathF.Sqrt(x * x + y * y + z * z);
    public readonly float LengthSquared => x * x + y * y + z * z;
    public readonly Vector3 Normalized { get { float l = Length; return l > 1e-5f ? this / l : zero; } }
    public static float Dot(Vector3 a, Vector3 b) => a.x * b.x + a.y * b.y + a.z * b.z;
    /// <summary>
    /// The order matters: right crossed with up gives forward (0, 0, 1), and swapping the two gives
    /// the opposite.
    /// </summary>
    public static Vector3 Cross(Vector3 a, Vector3 b) => new(a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x);
    public static float Distance(Vector3 a, Vector3 b) => (a - b).Length;
    /// <summary>Unsigned, in degrees.</summary>
    public static float Angle(Vector3 a, Vector3 b)
    {
        // One root of the product of both squares serves instead of two roots.
        float lengths = MathF.Sqrt(a.LengthSquared * b.LengthSquared);
        // A vector of no length has no direction and gives 0. Rounding can push the quotient just
        // beyond 1, where Acos would return NaN, hence the clamp. (1, 0, 0) and (1, 1, 0) give 1 /
        // 1.414, so 45 degrees.
        return lengths < 1e-15f ? 0 : MathF.Acos(Math.Clamp(Dot(a, b) / lengths, -1, 1)) * (180 / MathF.PI);
    }
    public static Vector3 Lerp(Vector3 a, Vector3 b, float t) => a + (b - a) * Math.Clamp(t, 0, 1);
    public static Vector3 MoveTowards(Vector3 from, Vector3 to, float step)
    {
        Vector3 way = to - from;
        float length = way.Length;
        // Within one step the target itself is returned, so repeated calls end on it exactly. The
        // test for 0 matters when step is negative: it prevents a division by zero once both
        // points are the same.
        return length <= step || length == 0 ? to : from + way / length * step;
    }
    /// <summary>Turns and stretches from one to the other.</summary>
    public static Vector3 Slerp(Vector3 a, Vector3 b, float t)
    {
        t = Math.Clamp(t, 0, 1);
        // Directions and lengths are handled apart: the angle is between the directions, in
        // radians, and the lengths are mixed evenly at the end.
        float la = a.Length, lb = b.Length, angle = Angle(a, b) * (MathF.PI / 180), sin = MathF.Sin(angle);
        // The formula below divides by the sine, which vanishes for parallel and for opposite
        // directions alike, and by both lengths. Those cases go along the straight line, which
        // leads through the origin for opposite vectors.
        if (la < 1e-5f || lb < 1e-5f || sin < 1e-4f) return Lerp(a, b, t);
        // From (1, 0, 0) to (0, 3, 0) at t = 0.5 both weights are 0.707 and the length is 2, which
        // gives (1.41, 1.41, 0).
        return (a / la * MathF.Sin((1 - t) * angle) + b / lb * MathF.Sin(t * angle)) / sin * (la + (lb - la) * t);
    }
    /// <summary>Eases towards the target and arrives in about that many seconds, never beyond it.</summary>
    public static Vector3 SmoothDamp(Vector3 from, Vector3 to, ref Vector3 velocity, float smoothTime, float delta)
    {
        // With no time passed neither the place nor the velocity changes.
        if (delta <= 0) return from;
        // A critically damped spring: a shorter smoothTime makes it stiffer, and the lower limit
        // keeps the division finite.
        float omega = 2 / Math.Max(smoothTime, 0.0001f), x = omega * delta;
        // Stands in for e to the power of -x: at x = 1 it gives 0.3683 instead of 0.3679. It stays
        // between 0 and 1 for positive x, so a long frame cannot make the spring swing out of
        // bounds.
        float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
        // The velocity belongs to the caller, who must keep one for each moving value and pass it
        // again in the next call. From 0 to 10 at rest, with smoothTime 1 and delta 0.5, change
        // and pull are both -10, the velocity becomes 7.37 and the next place 2.63.
        Vector3 change = from - to, pull = (velocity + omega * change) * delta;
        velocity = (velocity - omega * pull) * decay;
        Vector3 next = to + (change + pull) * decay;
        // The product is positive only when next lies beyond the target as seen from the start.
        if (Dot(to - from, next - to) <= 0) return next;
        // Speed left over here would carry the next call away from the target.
        velocity = zero;
        return to;
    }
    public static Vector3 Project(Vector3 v, Vector3 onto)
    {
        float square = onto.LengthSquared;
        // Dividing by the squared length means onto need not have length 1: (3, 4, 0) onto (2, 0,
        // 0) is 6 / 4 times it, so (3, 0, 0). An onto of almost no length gives zero.
        return square < 1e-12f ? zero : onto * (Dot(v, onto) / square);
    }
    public static Vector3 operator +(Vector3 a, Vector3 b) => new(a.x + b.x, a.y + b.y, a.z + b.z);
    public static Vector3 operator -(Vector3 a, Vector3 b) => new(a.x - b.x, a.y - b.y, a.z - b.z);
    public static Vector3 operator -(Vector3 a) => new(-a.x, -a.y, -a.z);
    public static Vector3 operator *(Vector3 a, float s) => new(a.x * s, a.y * s, a.z * s);
    public static Vector3 operator *(float s, Vector3 a) => a * s;
    public static Vector3 operator /(Vector3 a, float s) => new(a.x / s, a.y / s, a.z / s);
    public static bool operator ==(Vector3 a, Vector3 b) => a.Equals(b);
    public static bool operator !=(Vector3 a, Vector3 b) => !a.Equals(b);
    public readonly bool Equals(Vector3 o) => x == o.x && y == o.y && z == o.z;
    public override readonly bool Equals(object o) => o is Vector3 v && Equals(v);
    public override readonly int GetHashCode() => HashCode.Combine(x, y, z);
    public override readonly string ToString() => FormattableString.Invariant($"({x:F2}, {y:F2}, {z:F2})");
}

public struct Vector4(float x, float y, float z, float w) : IEquatable<Vector4>
{
    public float x = x, y = y, z = z, w = w;
    public static Vector4 zero => default;
    public static bool operator ==(Vector4 a, Vector4 b) => a.Equals(b);
    public static bool operator !=(Vector4 a, Vector4 b) => !a.Equals(b);
    public readonly bool Equals(Vector4 o) => x == o.x && y == o.y && z == o.z && w == o.w;
    public override readonly bool Equals(object o) => o is Vector4 v && Equals(v);
    public override readonly int GetHashCode() => HashCode.Combine(x, y, z, w);
    public override readonly string ToString() => FormattableString.Invariant($"({x:F2}, {y:F2}, {z:F2}, {w:F2})");
}

public record struct Vector2Int(int x, int y)
{
    /// <summary>
    /// The field takes the place of the property a positional record would have, so it can be
    /// changed in place, while the equality and hash of the record still use it.
    /// </summary>
    public int x = x, y = y;
    public static Vector2Int zero => default;
    public override readonly string ToString() => $"({x}, {y})";
}

public record struct Vector3Int(int x, int y, int z)
{
    public int x = x, y = y, z = z;
    public static Vector3Int zero => default;
    public override readonly string ToString() => $"({x}, {y}, {z})";
}

/// <summary>Lower left corner and size.</summary>
public record struct Rect(float x, float y, float width, float height)
{
    public float x = x, y = y, width = width, height = height;
    public static Rect zero => default;
    public readonly float xMin => x;
    public readonly float yMin => y;
    /// <summary>
    /// Derived from the width, so with a negative width it lies left of xMin and Contains is false
    /// everywhere.
    /// </summary>
    public readonly float xMax => x + width;
    public readonly float yMax => y + height;
    public readonly Vector2 Size => new(width, height);
    public readonly Vector2 Center => new(x + width / 2, y + height / 2);
    /// <summary>
    /// The left and lower edges belong to the rectangle, the right and upper ones do not, so a
    /// point on the seam of two neighbours is in just one. With (0, 0, 10, 10), the point (0, 0) is
    /// inside and (10, 5) is not.
    /// </summary>
    public readonly bool Contains(Vector2 p) => p.x >= x && p.x < xMax && p.y >= y && p.y < yMax;
    /// <summary>
    /// Rectangles that only touch along an edge do not overlap.
    /// </summary>
    public readonly bool Overlaps(Rect o) => o.xMax > x && o.x < xMax && o.yMax > y && o.y < yMax;
    public override readonly string ToString() =>
        FormattableString.Invariant($"(x:{x:F2}, y:{y:F2}, width:{width:F2}, height:{height:F2})");
}

public struct Bounds(Vector3 center, Vector3 size) : IEquatable<Bounds>
{
    /// <summary>
    /// The constructor takes the full size, but half of it is kept; assign half sizes when setting
    /// extents directly.
    /// </summary>
    public Vector3 center = center, extents = size * 0.5f;
    public readonly Vector3 Size => extents * 2;
    public readonly Vector3 Min => center - extents;
    public readonly Vector3 Max => center + extents;

    /// <summary>The smallest box that holds the points; without any, an empty one at the origin.</summary>
    public static Bounds Around(IEnumerable<Vector3> points)
    {
        // Starts inside out, so the first point replaces both ends.
        Vector3 low = Vector3.one * float.MaxValue, high = -low;
        foreach (Vector3 p in points)
        {
            low = new(MathF.Min(low.x, p.x), MathF.Min(low.y, p.y), MathF.Min(low.z, p.z));
            high = new(MathF.Max(high.x, p.x), MathF.Max(high.y, p.y), MathF.Max(high.z, p.z));
        }
        // Still inside out means there were no points. For (0, 0, 0) and (4, 2, 0) the centre is
        // (2, 1, 0) and the extents are (2, 1, 0).
        return low.x > high.x ? default : new Bounds((low + high) / 2, high - low);
    }

    public readonly Vector3[] Corners()
    {
        // Copied to locals because a lambda in a struct cannot reach the struct's own members. In
        // the index below, the lowest bit chooses x, the next y and the highest z: corner 5 is
        // high x, low y, high z.
        Vector3 low = Min, high = Max;
        return
        [.. Enumerable.Range(0, 8)
            .Select(i => new Vector3(i % 2 == 0 ? low.x : high.x, i % 4 < 2 ? low.y : high.y, i < 4 ? low.z : high.z))];
    }

    public static bool operator ==(Bounds a, Bounds b) => a.Equals(b);
    public static bool operator !=(Bounds a, Bounds b) => !a.Equals(b);
    public readonly bool Equals(Bounds o) => center == o.center && extents == o.extents;
    public override readonly bool Equals(object o) => o is Bounds b && Equals(b);
    public override readonly int GetHashCode() => HashCode.Combine(center, extents);
    public override readonly string ToString() => $"Center: {center}, Extents: {extents}";
}

/// <summary>Red, green, blue and alpha from 0 to 1, not premultiplied.</summary>
public record struct Color(float r, float g, float b, float a = 1)
{
    /// <summary>
    /// BatchPainter.Pack reads these as four floats side by side, so their order and the lack of
    /// other fields must stay.
    /// </summary>
    public float r = r, g = g, b = b, a = a;
    public static Color white => new(1, 1, 1);
    public static Color black => new(0, 0, 0);
    /// <summary>
    /// Alpha is 0 here too, unlike in a colour built from three numbers, whose alpha is 1.
    /// </summary>
    public static Color clear => default;
    public static Color red => new(1, 0, 0);
    public static Color green => new(0, 1, 0);
    public static Color blue => new(0, 0, 1);
    public readonly Color WithAlpha(float alpha) => new(r, g, b, alpha);
    public static Color Lerp(Color a, Color b, float t)
    {
        t = Math.Clamp(t, 0, 1);
        return new(a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t, a.a + (b.a - a.a) * t);
    }
    /// <summary>
    /// Alpha is multiplied like the rest, so tinting with a half transparent colour also halves the
    /// opacity.
    /// </summary>
    public static Color operator *(Color a, Color b) => new(a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a);
    /// <summary>"#RGB", "#RRGGBB" or "#RRGGBBAA", with or without the mark.</summary>
    public static Color Parse(string text)
    {
        string hex = text.TrimStart('#');
        // Each digit is doubled, so "3AF" becomes "33AAFF".
        if (hex.Length == 3) hex = string.Concat(hex.Select(c => new string(c, 2)));
        if (hex.Length == 6) hex += "FF";
        if (hex.Length != 8 || !uint.TryParse(hex, System.Globalization.NumberStyles.HexNumber, null, out uint v))
            throw new FormatException($"'{text}' is not a colour like #33415C");
        // The first pair of digits sits in the highest byte: 33415CFF gives 51, 65, 92 and 255.
        // The bytes then convert to floats on return, 51 to 0.2.
        return new Color32((byte)(v >> 24), (byte)(v >> 16), (byte)(v >> 8), (byte)v);
    }
}

/// <summary>A colour in four bytes, as textures and vertices hold it.</summary>
public record struct Color32(byte r, byte g, byte b, byte a = 255)
{
    /// <summary>
    /// BatchPainter reinterprets a whole value as one uint, so it must stay exactly four bytes.
    /// </summary>
    public byte r = r, g = g, b = b, a = a;
    public static implicit operator Color(Color32 c) => new(c.r / 255f, c.g / 255f, c.b / 255f, c.a / 255f);
    public static implicit operator Color32(Color c) => new(Byte(c.r), Byte(c.g), Byte(c.b), Byte(c.a));
    /// <summary>
    /// The cast cuts off the fraction, so adding a half rounds to the nearest: 0.5 gives 128. The
    /// clamp keeps values outside 0 to 1 from leaving the range of a byte.
    /// </summary>
    static byte Byte(float v) => (byte)(Math.Clamp(v, 0, 1) * 255 + 0.5f);
}

/// <summary>The default value counts as no rotation.</summary>
public struct Quaternion(float x, float y, float z, float w) : IEquatable<Quaternion>
{
    public float x = x, y = y, z = z, w = w;
    /// <summary>
    /// Turns like the default value but is not equal to it, since == compares the stored numbers.
    /// </summary>
    public static Quaternion identity => new(0, 0, 0, 1);
    const float ToRadians = MathF.PI / 180;

    /// <summary>
    /// Calculations go through here, so four zeros act as no rotation instead of an invalid one.
    /// Other values pass as they are, without being brought to length 1.
    /// </summary>
    readonly System.Numerics.Quaternion Inner =>
        x == 0 && y == 0 && z == 0 && w == 0 ? System.Numerics.Quaternion.Identity : new(x, y, z, w);
    public static implicit operator System.Numerics.Quaternion(Quaternion q) => q.Inner;
    public static implicit operator Quaternion(System.Numerics.Quaternion q) => new(q.X, q.Y, q.Z, q.W);

    /// <summary>Degrees; turned about z, then x, then y.</summary>
    public static Quaternion Euler(Vector3 d) =>
        System.Numerics.Quaternion.CreateFromYawPitchRoll(d.y * ToRadians, d.x * ToRadians, d.z * ToRadians);
    public static Quaternion Euler(float x, float y, float z) => Euler(new Vector3(x, y, z));
    public static Quaternion AngleAxis(float degrees, Vector3 axis)
    {
        // CreateFromAxisAngle expects an axis of length 1.
        axis = axis.Normalized;
        return System.Numerics.Quaternion.CreateFromAxisAngle(new(axis.x, axis.y, axis.z), degrees * ToRadians);
    }
    /// <summary>The shortest turn from one direction to another; half a turn about any axis across for opposite ones.</summary>
    public static Quaternion FromToRotation(Vector3 from, Vector3 to)
    {
        (from, to) = (from.Normalized, to.Normalized);
        // One plus the cosine: 2 for equal directions, 1 at a right angle, 0 for opposite ones.
        // Together with the cross product it forms a quaternion of half the angle once normalized:
        // right to up gives (0, 0, 0.707, 0.707), 90 degrees about z.
        float nearness = 1 + Vector3.Dot(from, to);
        // Opposite directions have no cross product to turn about. The helper direction is
        // switched when from lies near the x axis, so that it is never parallel to from.
        if (nearness < 1e-6f) return AngleAxis(180, Vector3.Cross(from, MathF.Abs(from.x) < 0.9f ? Vector3.right : Vector3.up));
        Vector3 axis = Vector3.Cross(from, to);
        return System.Numerics.Quaternion.Normalize(new(axis.x, axis.y, axis.z, nearness));
    }
    /// <summary>Forward points there, up as near as it can.</summary>
    public static Quaternion LookRotation(Vector3 forward, Vector3 up)
    {
        Vector3 f = forward.Normalized, r = Vector3.Cross(up, f);
        // Without a direction there is nothing to look along.
        if (f == Vector3.zero) return identity;
        // Up is parallel to forward or has no length, so another is chosen. Straight up takes (0,
        // 0, -1) and straight down (0, 0, 1), and both give (1, 0, 0) as right.
        if (r.LengthSquared < 1e-10f) r = Vector3.Cross(MathF.Abs(f.y) > 0.9f ? new Vector3(0, 0, -f.y) : Vector3.up, f);
        r = r.Normalized;
        // Up is rebuilt from the other two, since the matrix must have three perpendicular axes of
        // length 1.
        Vector3 u = Vector3.Cross(f, r);
        // System.Numerics multiplies row vectors, so the rows are where right, up and forward end
        // up.
        return System.Numerics.Quaternion.CreateFromRotationMatrix(new(r.x, r.y, r.z, 0, u.x, u.y, u.z, 0, f.x, f.y, f.z, 0, 0, 0, 0, 1));
    }
    /// <summary>Degrees from 0 to 360, as <see cref="Euler(Vector3)"/> takes them.</summary>
    public readonly Vector3 EulerAngles
    {
        get
        {
            // The angles are read from where the axes land, so they describe the same rotation but
            // need not be the numbers given to Euler: (100, 0, 0) comes back as (80, 180, 180).
            Vector3 f = this * Vector3.forward, r = this * Vector3.right, u = this * Vector3.up;
            float pitch = MathF.Asin(Math.Clamp(-f.y, -1, 1));
            // Looking straight up or down, turning and rolling are the same: all of it counts as turning.
            bool steep = MathF.Abs(f.y) > 0.99999f;
            float yaw = steep ? MathF.Atan2(-r.z, r.x) : MathF.Atan2(f.x, f.z);
            float roll = steep ? 0 : MathF.Atan2(r.y, u.y);
            return new(Degrees(pitch), Degrees(yaw), Degrees(roll));
        }
    }
    static float Degrees(float radians)
    {
        float d = radians / ToRadians;
        // Brings negative angles into the range, -90 to 270, while tiny ones that are mere
        // rounding become 0 rather than almost 360.
        if (d < -1e-4f) d += 360;
        return MathF.Abs(d) < 1e-4f ? 0 : d;
    }
    public static Quaternion Slerp(Quaternion a, Quaternion b, float t) => System.Numerics.Quaternion.Slerp(a, b, Math.Clamp(t, 0, 1));
    /// <summary>The turn from one to the other, in degrees.</summary>
    public static float Angle(Quaternion a, Quaternion b)
    {
        // A quaternion and its negative are the same turn, hence the absolute value. Both are
        // expected to have length 1.
        float alike = MathF.Abs(System.Numerics.Quaternion.Dot(a, b));
        // Near 1 the arc cosine is imprecise, and beyond it NaN, so turns under about 0.16 degrees
        // count as none.
        return alike > 0.999999f ? 0 : 2 * MathF.Acos(alike) / ToRadians;
    }

    public static Quaternion Inverse(Quaternion q) => System.Numerics.Quaternion.Inverse(q);
    /// <summary>
    /// The right one turns first: (a * b) * v is a * (b * v).
    /// </summary>
    public static Quaternion operator *(Quaternion a, Quaternion b) => a.Inner * b.Inner;
    public static Vector3 operator *(Quaternion q, Vector3 v)
    {
        var r = System.Numerics.Vector3.Transform(new(v.x, v.y, v.z), q.Inner);
        return new(r.X, r.Y, r.Z);
    }
    public static bool operator ==(Quaternion a, Quaternion b) => a.Equals(b);
    public static bool operator !=(Quaternion a, Quaternion b) => !a.Equals(b);
    /// <summary>
    /// Compares stored numbers, so a quaternion and its negative differ although they turn alike;
    /// use Angle to compare turns.
    /// </summary>
    public readonly bool Equals(Quaternion o) => x == o.x && y == o.y && z == o.z && w == o.w;
    public override readonly bool Equals(object o) => o is Quaternion q && Equals(q);
    public override readonly int GetHashCode() => HashCode.Combine(x, y, z, w);
    public override readonly string ToString() => FormattableString.Invariant($"({x:F3}, {y:F3}, {z:F3}, {w:F3})");
}
