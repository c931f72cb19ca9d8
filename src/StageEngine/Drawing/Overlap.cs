namespace StageEngine;

/// <summary>Hears when the shape on its object begins and ends to overlap another.</summary>
public interface IOverlap
{
    void OnOverlapBegin(OverlapShape other);
    void OnOverlapEnd(OverlapShape other);
}

/// <summary>
/// A flat shape that notices others. Tested once a frame after everything has moved; depth does not count.
/// Switching off, destroying or taking away an object ends its overlaps at once.
/// </summary>
public abstract class OverlapShape : Component
{
    static readonly List<OverlapShape> all = [];
    static readonly List<IOverlap> listeners = [];
    static OverlapShape() => FrameLoop.Beginning += all.Clear;

    readonly List<OverlapShape> touching = [];

    /// <summary>In local units, from the object's place.</summary>
    public Vector2 Offset { get; set; }
    public IReadOnlyList<OverlapShape> Touching => touching;

    /// <summary>A circle round all of it, in the world.</summary>
    internal Vector2 middle;
    internal float reach;
    internal abstract void Update();

    protected override void OnEnabled() => all.Add(this);

    protected override void OnDisabled()
    {
        all.Remove(this);
        while (touching.Count > 0) End(touching[^1]);
    }

    internal static void StepAll()
    {
        for (int i = 0; i < all.Count; i++) all[i].Update();
        // Handlers may switch shapes off, also those that were just looked at.
        for (int i = all.Count - 1; i > 0; i--)
            for (int k = Math.Min(i, all.Count) - 1; k >= 0 && i < all.Count; k--) all[i].Compare(all[k]);
    }

    void Compare(OverlapShape other)
    {
        float near = reach + other.reach;
        bool overlap = (middle - other.middle).LengthSquared <= near * near && Meets(this, other);
        if (overlap == touching.Contains(other)) return;
        if (overlap)
        {
            touching.Add(other);
            other.touching.Add(this);
            Tell(this, other, true);
            if (touching.Contains(other)) Tell(other, this, true);
        }
        else End(other);
    }

    void End(OverlapShape other)
    {
        touching.Remove(other);
        other.touching.Remove(this);
        Tell(this, other, false);
        Tell(other, this, false);
    }

    static void Tell(OverlapShape to, OverlapShape about, bool begins)
    {
        int from = listeners.Count;
        to.Object.GetAll(listeners);
        int end = listeners.Count;
        for (int i = from; i < end; i++)
        {
            try { if (begins) listeners[i].OnOverlapBegin(about); else listeners[i].OnOverlapEnd(about); }
            catch (Exception e)
            {
                Platform.Log(
                    LogKind.Exception,
                    $"{listeners[i].GetType().Name} on '{to.Name}' failed when an overlap {(begins ? "began" : "ended")}: {e.GetType().Name}: {e.Message}",
                    e);
            }
        }
        listeners.RemoveRange(from, end - from);
    }

    static bool Meets(OverlapShape a, OverlapShape b) => (a, b) switch
    {
        (OverlapBox x, OverlapBox y) => !Apart(x, y) && !Apart(y, x),
        (OverlapBox x, OverlapCircle y) => x.DistanceTo(y.middle) <= y.reach,
        (OverlapCircle x, OverlapBox y) => y.DistanceTo(x.middle) <= x.reach,
        _ => true,
    };

    /// <summary>One of the first box's sides has all of the second beyond it.</summary>
    static bool Apart(OverlapBox a, OverlapBox b)
    {
        Vector2 between = b.middle - a.middle;
        return Beyond(a.alongX) || Beyond(a.alongY);

        bool Beyond(Vector2 half)
        {
            float length = half.Length;
            if (length == 0) return false;
            Vector2 way = half / length;
            return MathF.Abs(Vector2.Dot(between, way))
                > length + MathF.Abs(Vector2.Dot(b.alongX, way)) + MathF.Abs(Vector2.Dot(b.alongY, way));
        }
    }
}

/// <summary>A box that turns with its object. Without a size of its own it takes that of the rect or of the picture.</summary>
public sealed class OverlapBox : OverlapShape
{
    internal Vector2 alongX, alongY;

    public Vector2 Size { get; set; }

    internal override void Update()
    {
        System.Numerics.Matrix4x4 m = Transform.ToWorld;
        Rect box = Size != Vector2.zero ? new Rect(-Size.x / 2, -Size.y / 2, Size.x, Size.y)
            : Rect is { } rect ? rect.LocalRect
            : Get<SpriteRenderer>()?.Sprite?.LocalRect ?? default;
        Vector2 at = box.Center + Offset;
        middle = new Vector2(at.x * m.M11 + at.y * m.M21 + m.M41, at.x * m.M12 + at.y * m.M22 + m.M42);
        alongX = new Vector2(m.M11, m.M12) * (box.width / 2);
        alongY = new Vector2(m.M21, m.M22) * (box.height / 2);
        reach = alongX.Length + alongY.Length;
    }

    internal float DistanceTo(Vector2 point)
    {
        Vector2 way = point - middle;
        float x = Outside(alongX), y = Outside(alongY);
        return MathF.Sqrt(x * x + y * y);

        float Outside(Vector2 half)
        {
            float length = half.Length;
            return length == 0 ? 0 : MathF.Max(0, MathF.Abs(Vector2.Dot(way, half) / length) - length);
        }
    }
}

/// <summary>A circle; an uneven scale makes it as large as the larger side.</summary>
public sealed class OverlapCircle : OverlapShape
{
    public float Radius { get; set; } = 0.5f;

    internal override void Update()
    {
        System.Numerics.Matrix4x4 m = Transform.ToWorld;
        middle = new Vector2(Offset.x * m.M11 + Offset.y * m.M21 + m.M41, Offset.x * m.M12 + Offset.y * m.M22 + m.M42);
        reach = Radius * MathF.Sqrt(MathF.Max(m.M11 * m.M11 + m.M12 * m.M12, m.M21 * m.M21 + m.M22 * m.M22));
    }
}
