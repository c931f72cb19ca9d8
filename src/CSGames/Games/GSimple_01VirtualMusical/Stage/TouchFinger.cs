namespace DravikMusical;

/// <summary>A finger from the frame in which it comes down to that in which it is lifted.</summary>
public sealed class TouchFinger(int id, Vector2 position)
{
    const float LongestTap = 0.2f, FarthestTap = 50;
    static readonly List<PointerHit> hits = [];
    readonly Vector2 start = position;
    readonly double startTime = Time.RealNow;
    readonly int startFrame = Time.Frame;

    public int Id { get; } = id;
    public Vector2 ScreenPosition { get; set; } = position;
    /// <summary>Since the last frame.</summary>
    public Vector2 ScreenDelta { get; set; }
    public bool IsUp { get; set; }
    /// <summary>It came down on an instrument, and holds it wherever it slides.</summary>
    public bool HasPressed { get; set; }
    /// <summary>What it touches of an instrument, if anything.</summary>
    public Transform Part { get; private set; }
    /// <summary>In this frame. Where a finger rests, nothing sounds again when another is lifted.</summary>
    public bool HasReachedPart { get; private set; }
    /// <summary>The button, switch or list on which it came down, if any.</summary>
    public Component StartedOn { get; } = ControlAt(position);

    public bool IsOverGui => ControlAt(ScreenPosition) != null;
    public bool IsTap => IsUp && Time.RealNow - startTime <= LongestTap && Vector2.Distance(start, ScreenPosition) <= FarthestTap;

    public void Touch(Transform part) => (HasReachedPart, Part) = (part != null && part != Part, part);

    /// <summary>Two fingertips that come down together are one tap.</summary>
    public bool IsSecondFingertipOf(TouchFinger first) => first != this
        && PointerDispatcher.AreFingertips((float)(startTime - first.startTime), startFrame - first.startFrame, start - first.start);

    static Component ControlAt(Vector2 point)
    {
        if (PointerDispatcher.Current == null) return null;
        PointerDispatcher.Current.CastAll(point, hits);
        SceneObject top = hits.Count > 0 ? hits[0].Object : null;
        hits.Clear();
        if (top == null) return null;
        return top.GetInParents<Selectable>() is { } control ? control : top.GetInParents<ScrollView>();
    }
}
