namespace StageEngine;

/// <summary>
/// Moves its object by velocity and gravity, once a fixed step. With a <see cref="Collider"/> beside it, it stops at other colliders
/// and slides along them. It neither bounces nor topples. A kinematic body is moved by others only.
/// </summary>
public sealed class Body3D : Component
{
    const float Gravity = -9.81f;
    /// <summary>From how far back the side of a collider that was run into is told.</summary>
    const float StepBack = 0.01f;

    static readonly List<Body3D> all = [];
    /// <summary>What it leans on, and the way out of each.</summary>
    readonly List<(Collider Other, Vector3 Normal)> supports = [];

    static Body3D() => FrameLoop.Beginning += all.Clear;

    public Vector3 Velocity { get; set; }
    /// <summary>Degrees a second about each axis.</summary>
    public Vector3 AngularVelocity { get; set; }
    public bool UseGravity { get; set; } = true;
    public bool IsKinematic { get; set; }
    public bool FreezeRotation { get; set; }
    /// <summary>With which it began the last step, before anything stopped it.</summary>
    public Vector3 ImpactVelocity { get; private set; }

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);

    internal static void StepAll()
    {
        foreach (Body3D body in all)
            if (!body.IsKinematic) body.Move(Time.FixedDelta);
    }

    void Move(float seconds)
    {
        if (UseGravity) Velocity += Vector3.up * (Gravity * seconds);
        ImpactVelocity = Velocity;
        if (!FreezeRotation) Transform.Rotate(AngularVelocity * seconds, true);
        Collider own = Get<Collider>();
        bool isSolid = own != null && own.IsRunning && !own.IsTrigger;
        supports.RemoveAll(support => !isSolid || support.Other == null || !support.Other.IsRunning || !own.Touches(support.Other));
        foreach (var (_, normal) in supports) LeanOn(normal);

        Vector3 from = Transform.Position, way = Velocity * seconds;
        List<Collider> apart = isSolid
            ? Collider.Running.FindAll(other => other.Object != Object && !other.IsTrigger && !own.Touches(other))
            : [];
        Collider HitAt(float share)
        {
            Transform.Position = from + way * share;
            return apart.Find(other => own.Touches(other));
        }
        if (HitAt(1) == null) return;

        float free = 0, blocked = 1;
        for (int i = 0; i < 16; i++)
        {
            float middle = (free + blocked) / 2;
            if (HitAt(middle) == null) free = middle;
            else blocked = middle;
        }
        Collider hit = HitAt(blocked);
        Transform.Position -= way / way.Length * StepBack;
        supports.Add((hit, own.WayFrom(hit)));
        Transform.Position = from + way * blocked;
        LeanOn(supports[^1].Normal);
    }

    void LeanOn(Vector3 normal) => Velocity -= normal * MathF.Min(0, Vector3.Dot(Velocity, normal));
}
