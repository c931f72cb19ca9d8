using Matrix4x4 = System.Numerics.Matrix4x4;

namespace StageEngine;

/// <summary>Bounds in x and y, for leaving out early what can't be seen or touched.</summary>
readonly record struct Area(float Left, float Bottom, float Right, float Top)
{
    public static Area Everything => new(float.MinValue, float.MinValue, float.MaxValue, float.MaxValue);
    public static Area Nothing => new(float.MaxValue, float.MaxValue, float.MinValue, float.MinValue);
    public bool IsEmpty => Right <= Left || Top <= Bottom;
    public bool Misses(in Area o) => o.Right < Left || o.Left > Right || o.Top < Bottom || o.Bottom > Top;
    public Area And(in Area o) =>
        new(MathF.Max(Left, o.Left), MathF.Max(Bottom, o.Bottom), MathF.Min(Right, o.Right), MathF.Min(Top, o.Top));
    public Area Or(in Area o) =>
        new(MathF.Min(Left, o.Left), MathF.Min(Bottom, o.Bottom), MathF.Max(Right, o.Right), MathF.Max(Top, o.Top));

    public static Area Of(Rect r) => new(r.xMin, r.yMin, r.xMax, r.yMax);
    public bool Holds(in Area o) => o.Left >= Left && o.Bottom >= Bottom && o.Right <= Right && o.Top <= Top;

    /// <summary>What this matrix makes of it: the bounds of a turned area are larger.</summary>
    public Area Through(in Matrix4x4 m)
    {
        float hw = (Right - Left) / 2, hh = (Top - Bottom) / 2, cx = Left + hw, cy = Bottom + hh;
        float x = cx * m.M11 + cy * m.M21 + m.M41, y = cx * m.M12 + cy * m.M22 + m.M42;
        float w = MathF.Abs(hw * m.M11) + MathF.Abs(hh * m.M21), h = MathF.Abs(hw * m.M12) + MathF.Abs(hh * m.M22);
        return new(x - w, y - h, x + w, y + h);
    }

    /// <summary>The same area seen from inside this matrix; everything where that is turned or flat.</summary>
    public Area Into(in Matrix4x4 m)
    {
        if (m.M12 != 0 || m.M21 != 0 || m.M13 != 0 || m.M23 != 0 || m.M11 <= 0 || m.M22 <= 0) return Everything;
        float x = 1 / m.M11, y = 1 / m.M22;
        return new((Left - m.M41) * x, (Bottom - m.M42) * y, (Right - m.M41) * x, (Top - m.M42) * y);
    }
}

/// <summary>How far an object reaches with all that stands below it. Worked out once, until something there changes.</summary>
static class Reach
{
    public static Area InParent(Transform t)
    {
        Area own = t.reachKnown ? t.reach : Measure(t);
        if (own.Right < own.Left) return own;
        Vector3 at = t.LocalPosition, scale = t.LocalScale;
        if (t.LocalRotation == Quaternion.identity && scale.x >= 0 && scale.y >= 0)
            return new(at.x + own.Left * scale.x, at.y + own.Bottom * scale.y, at.x + own.Right * scale.x, at.y + own.Top * scale.y);
        // Turned or mirrored: wherever the farthest corner may come to lie.
        float x = MathF.Max(MathF.Abs(own.Left), MathF.Abs(own.Right)) * scale.x,
            y = MathF.Max(MathF.Abs(own.Bottom), MathF.Abs(own.Top)) * scale.y;
        float far = MathF.Sqrt(x * x + y * y);
        return new(at.x - far, at.y - far, at.x + far, at.y + far);
    }

    static Area Measure(Transform t)
    {
        Area all = Area.Nothing;
        for (int i = 0; i < t.ChildCount; i++) if (t.Child(i).Object.Active) all = all.Or(InParent(t.Child(i)));
        if (t is UiRect rect)
        {
            if (rect.clip is not null && !(all.Right < all.Left)) all = all.And(Area.Of(rect.LocalRect));
            if (rect.graphic is { } graphic) all = all.Or(graphic.Reach);
        }
        t.reachKnown = true;
        return t.reach = all;
    }
}
