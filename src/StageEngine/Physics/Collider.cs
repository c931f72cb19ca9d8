namespace StageEngine;

/// <summary>A body in space that rays hit. It has no hollows, and pushes nothing away.</summary>
public abstract class Collider : Component
{
    const float Touching = 1e-4f;
    internal static readonly List<Collider> Running = [];
    List<Collider> touched;

    static Collider() => FrameLoop.Beginning += Running.Clear;

    public Vector3 Center { get; set; }
    /// <summary>It stands for a region to enter, not for a thing to run into.</summary>
    public bool IsTrigger { get; set; }

    /// <summary>Once a fixed step for each other collider that it touches or has just left. Costs nothing while nobody listens.</summary>
    public event Action<Collider, ContactPhase> Contact;

    /// <summary>The point of it that is nearest, in the world; a point inside is its own answer.</summary>
    public abstract Vector3 Nearest(Vector3 point);

    public bool Touches(Collider other) => GapTo(other).Length < Touching;

    /// <summary>The direction in which it gets away from the other soonest; zero while they touch.</summary>
    internal Vector3 WayFrom(Collider other) => GapTo(other) is { Length: >= Touching } gap ? -gap / gap.Length : Vector3.zero;

    Vector3 GapTo(Collider other)
    {
        // Going to and fro between two bodies without hollows ends at their nearest points.
        Vector3 mine = Transform.ToWorldPoint(Center), theirs = default;
        for (int i = 0; i < 32; i++)
        {
            theirs = other.Nearest(mine);
            mine = Nearest(theirs);
            if (Vector3.Distance(mine, theirs) < Touching) break;
        }
        return theirs - mine;
    }

    /// <summary>The nearest point of a ball whose radius grows with the object's largest scale.</summary>
    protected Vector3 NearestOfBall(Vector3 middle, float radius, Vector3 point)
    {
        Vector3 scale = Transform.WorldScale;
        radius *= MathF.Max(MathF.Abs(scale.x), MathF.Max(MathF.Abs(scale.y), MathF.Abs(scale.z)));
        return Vector3.MoveTowards(middle, point, radius);
    }

    protected override void OnEnabled() => Running.Add(this);

    protected override void OnDisabled()
    {
        Running.Remove(this);
        touched = null;
    }

    internal static void StepAll()
    {
        for (int i = 0; i < Running.Count; i++)
            if (Running[i].Contact != null) Running[i].TellContacts();
    }

    void TellContacts()
    {
        List<Collider> before = touched ?? [];
        List<Collider> now = touched = Running.FindAll(other => other.Object != Object && Touches(other));
        foreach (Collider other in now) Contact?.Invoke(other, before.Contains(other) ? ContactPhase.Stays : ContactPhase.Began);
        foreach (Collider other in before)
            if (!now.Contains(other)) Contact?.Invoke(other, ContactPhase.Ended);
    }
}
