using StageEngine;

namespace StgUtils;

/// <summary>Hands on what touches the colliders that its object has. Where one of the two is a trigger it is an overlap.</summary>
public sealed class CCollisionCheck : Component
{
    /// <summary>The other collider, its point nearest to ours, and how fast its body moves as seen from ours.</summary>
    public readonly record struct Collision(Collider Collider, Vector3 Point, Vector3 RelativeVelocity);

    public Action<Collider> d_OverlapBegin, d_OverlapStay, d_OverlapEnd;
    public Action<Collision> d_ContactBegin, d_ContactStay, d_ContactEnd;

    readonly List<Collider> own = [], heard = [];

    /// <summary>The object may get further colliders at any time.</summary>
    protected override void OnFixedStep()
    {
        own.Clear();
        Object.GetAll(own);
        if (own.SequenceEqual(heard)) return;
        foreach (Collider collider in own.Except(heard).ToArray()) collider.Contact += (other, phase) => Tell(collider, other, phase);
        heard.Clear();
        heard.AddRange(own);
    }

    void Tell(Collider own, Collider other, ContactPhase phase)
    {
        if (this == null) return;
        (Action<Collider> overlap, Action<Collision> contact) = phase switch
        {
            ContactPhase.Began => (d_OverlapBegin, d_ContactBegin),
            ContactPhase.Stays => (d_OverlapStay, d_ContactStay),
            _ => (d_OverlapEnd, d_ContactEnd),
        };
        if (own.IsTrigger || other.IsTrigger) overlap?.Invoke(other);
        else
            contact?.Invoke(
                new(other, other == null ? Transform.Position : other.Nearest(Transform.Position), SpeedOf(other) - SpeedOf(own)));
    }

    static Vector3 SpeedOf(Collider collider) =>
        collider != null && collider.Get<Body3D>() is { } body ? body.ImpactVelocity : Vector3.zero;
}
